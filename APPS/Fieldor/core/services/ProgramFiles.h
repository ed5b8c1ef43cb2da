#pragma once
#include <QString>

namespace fieldor {

// A file in the folder of the program. One that is written lies in a folder of the user's where the program's own is
// read-only; reading finds it there.
QString ProgramDirFile(const QString& name);
QString ProgramDirFileToWrite(const QString& name);

// A file in the folder from which the program was started. Files of the open job are found by Job::File.
QString StartDirFile(const QString& name);

// Files of a copied job may be read-only.
bool ClearFolderAttributes(const QString& folder);

// Before a file is rewritten: its present state is kept as the same name with ".BAK". False if that fails; then the
// older backup stays.
bool BackupToBak(const QString& file);

}  // namespace fieldor
