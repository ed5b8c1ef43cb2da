#pragma once
#include <QString>

namespace platform {

enum class SpecialFolder {
    Documents,
    UserData,       // of the user, on all his machines
    LocalUserData,  // of the user on this machine
    CommonData,     // of all users
    CommonDocuments,
    System,
    SystemPrograms,
    Programs,
    CommonPrograms,
};

// All paths have no separator at their end.
QString PathOf(SpecialFolder folder);

// The folder of the running program: what came with it stands there. SetProgramFolder is for tests.
QString ProgramFolder();
void SetProgramFolder(const QString& folder);

// Where the program keeps what it writes for itself: its own folder, or the user's where that is read-only.
QString WritableProgramFolder();

// A file of the program to be read: the user's own one if there is one, else the one that came with the program.
QString ProgramFile(const QString& name);

// The same file to be changed. Where only the read-only one exists, the user first gets a copy of it.
QString ProgramFileToWrite(const QString& name);

}  // namespace platform
