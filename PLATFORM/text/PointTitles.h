#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// Between blanks, it may be but a word of the title before.
inline constexpr char kUnknownTitle = '?';
// "H projektowana", where no other title speaks of a height.
inline constexpr char kSomeHeight = 'h';

// What the titles of a table say of its columns, by the letters of PointTextFormat: "Lp.", "Nr pkt", "Y", "X" are
// "PNYX". Empty when these are no titles of a table with points. Between blanks a title may have several words.
std::string ColumnsByTitles(const std::vector<std::string_view>& titles, bool partedByBlanks);

}  // namespace platform
