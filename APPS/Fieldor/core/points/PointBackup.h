#pragma once
#include <QString>
#include <expected>

#include "PLATFORM/data/Database.h"

namespace fieldor {

// All points as lines of text, "number X Y H code", readable without this program. The file that it replaces is kept
// with the extension BAK. A job without points writes nothing. The error is the system's.
std::expected<void, QString> WritePointBackup(platform::Database& job, const QString& file);

}  // namespace fieldor
