#pragma once
#include <QString>

namespace platform {

// A folder for temporary files that only this user can read or write. It outlives the program, since other programs
// may still read from it.
QString TemporaryFolder();

// A new empty file in it that nobody had before: PREFIX, random letters, EXTENSION (with its point). Empty when none
// can be made.
QString NewTemporaryFile(const QString& prefix, const QString& extension);

}  // namespace platform
