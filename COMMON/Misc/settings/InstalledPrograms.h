#pragma once
#include <QString>

namespace misc {

// Whole paths; empty when there is no such program.

// A program of this suite by its file name ("Pointra.exe", also where programs have no extension): the place that it
// wrote down at its last start, else the newest one among the installed programs.
QString FindInstalledProgram(const QString& fileName);

// Writes down the folder of the running program, so that the others find it; under another name when one is given.
void RegisterProgramPath(const QString& name = {});

QString GetPointraExePath();  // the one beside the running program comes first

// A CAD program that an ini file in the shared application folders describes; the newest file decides.
QString FindRegisteredCadAppPath(const QString& shortName);

}  // namespace misc
