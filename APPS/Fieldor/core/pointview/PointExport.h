#pragma once
#include <vector>

#include "APPS/Fieldor/core/services/Formats.h"

namespace fieldor {

// Whether the files show X or Y. Points without a position are left out of them then.
bool HoldsPositions(platform::Table& points);

// The points that the table shows, a line for each one with the texts of all visible fields.
QString ExportPoints(platform::Table& points, const Formats& format);

// The same, divided by codes among the databases of the state: the name and the text of each file.
std::vector<std::pair<QString, QString>> ExportByCodePattern(platform::Table& points, const Formats& format);
bool BelongsToDatabase(const QString& code);  // to any of them

}  // namespace fieldor
