#pragma once
#include <QString>

namespace fieldor {

class TMesg;

// The folder of the program, and files in it. One that is written lies in a folder of the user's where the program's
// own is read-only; reading finds it there.
QString ExeDir();
QString ProgramDirFile(const QString& name);
QString ProgramDirFileToWrite(const QString& name);

// A file in the folder from which the program was started. Files of the open job are found by Job::File.
QString StartDirFile(const QString& name);

QString FileNameOf(const QString& path);  // what follows the last "\" or "/"

// The copy has the date and the rights of its source.
bool CopyFileKeepDate(const QString& source, const QString& target);

// Copies all files of a folder, without its subfolders. Each failure is told and the rest goes on; false if there was
// any.
bool CopyFolderFiles(const QString& source, const QString& target, TMesg& mesg);

// Files of a copied job may be read-only.
bool ClearFolderAttributes(const QString& folder);

bool DeleteToRecycleBin(const QString& path);  // false: it is still there

// Before a file is rewritten: its present state is kept as the same name with ".BAK". False if that fails; then the
// older backup stays.
bool BackupToBak(const QString& file);

}  // namespace fieldor
