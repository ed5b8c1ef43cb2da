#pragma once
#include <QString>
#include <expected>

namespace fieldor {

// A file in the folder of the program. One that is written lies in a folder of the user's where the program's own is
// read-only; reading finds it there.
QString ProgramDirFile(const QString& name);
QString ProgramDirFileToWrite(const QString& name);

// A file in the folder from which the program was started. Files of the open job are found by Job::File.
QString StartDirFile(const QString& name);

// Files of a copied job may be read-only.
bool ClearFolderAttributes(const QString& folder);

// Before a file is rewritten: its present state is kept as the same name with ".BAK". If that fails, the older
// backup stays.
std::expected<void, QString> BackupToBak(const QString& file);

}  // namespace fieldor
