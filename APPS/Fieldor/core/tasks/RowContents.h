#pragma once
#include <map>

#include "PLATFORM/data/Database.h"

// Rows of tasks and of their tables, as what they hold beside their key and the task they belong to. Rows keep their
// order by keeping their keys; it is the contents that move.
namespace fieldor {

using RowContents = std::map<QString, platform::Value>;  // by column

QStringList ContentColumns(platform::Database& job, const QString& table);

// Those whose `column` (ID, Master) holds the key, in their order.
std::vector<RowContents> ReadRows(platform::Database& job, const QString& table, const char* column, std::int64_t key);

// `contents` may also name the task, as "Master". Returns the new key.
std::int64_t AddRow(platform::Database& job, const QString& table, const RowContents& contents);
void WriteRow(platform::Database& job, const QString& table, std::int64_t id, const RowContents& contents);

// Every row but the first takes over what the one before it holds.
void MoveRowsOn(platform::Database& job, const QString& table, const std::vector<std::int64_t>& ids);

}  // namespace fieldor
