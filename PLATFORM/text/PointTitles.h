#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace platform {

inline constexpr char kUnknownTitle = '?';
// "H projektowana", where no other title speaks of a height.
inline constexpr char kSomeHeight = 'h';

// Puts the words of a line together that are one title. Where two blanks part the titles, as in "PointID  Feature Code
// North", one blank stands inside them.
void JoinTitles(std::vector<std::string_view>& words);

// What the titles of a table say of its columns, by the letters of PointTextFormat: "Lp.", "Nr pkt", "Y", "X" are
// "PNYX". Empty when these are no titles of a table with points.
std::string ColumnsByTitles(const std::vector<std::string_view>& titles);

}  // namespace platform
