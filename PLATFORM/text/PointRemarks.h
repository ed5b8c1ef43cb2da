#pragma once
#include <string_view>

// Lines between points that say nothing of one: headings, sums, remarks, frames.
namespace platform {

// Frames of tables, and what spreadsheets write for an empty row.
bool IsRule(std::string_view line);
// "1;2;3;4" below the titles, as printed lists have it.
bool IsNumbering(std::string_view line);
// "Strona 2 z 12", "Działka 123/5", "Razem: 5", but not "Rp 118", which may be a point.
bool IsProse(std::string_view line);
// Too many or too exact numbers for a remark. Areas, versions and what a colon explains don't count.
bool HoldsCoordinates(std::string_view line);

}  // namespace platform
