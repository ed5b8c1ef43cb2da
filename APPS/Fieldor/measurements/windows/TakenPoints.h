#pragma once
#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

class Session;

// What a row takes from another job, for one of its sides, stays as it lay there. Who corrects it there hears that it
// is to be taken again.
void NoteTaken(platform::Table& row, QStringView side, const QString& folder, const Punkt& point);
// The rows that have them from there, by what the column `numbers` shows. One that is taken again goes to its row.
QHash<QString, std::int64_t> RowsTaken(platform::Table& rows, QStringView numbers, const QString& folder);
void TellMovedThere(Session& session, std::int64_t task);

}  // namespace fieldor
