#pragma once
#include <vector>

#include "APPS/Fieldor/core/services/Formats.h"

namespace fieldor {

// The points that the table shows, a line for each one with the texts of all visible fields.
QString ExportPoints(platform::Table& points, const Formats& format);

// The same, divided by codes among the databases of the state: the name and the text of each file.
std::vector<std::pair<QString, QString>> ExportByCodePattern(platform::Table& points, const Formats& format);

}  // namespace fieldor
