#pragma once
#include <QByteArray>

namespace platform {

class Database;

// Runs the SQL statements of a text one after the other and stops at the first that fails. A statement ends with a line
// that starts with ";"; the last one may do without.
void RunScript(Database& db, const QByteArray& text);

}  // namespace platform
