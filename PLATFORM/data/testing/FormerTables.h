#pragma once
#include "PLATFORM/data/Database.h"
#include "PLATFORM/text/CodePage.h"

namespace platform {

// Writes a table as programs with the former engine left it; the library that does so is not ours. `without` names
// columns that the table of that time lacked.
void WriteFormerTable(Database& from, const QString& table, const QString& file, const QStringList& without = {},
                      CodePage page = CodePage::Dos852);

}  // namespace platform
