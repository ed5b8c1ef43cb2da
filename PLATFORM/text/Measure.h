#pragma once
#include <QChar>
#include <optional>
#include <string_view>

#include "PLATFORM/text/Numbers.h"

namespace platform {

// A number as people, instruments and spreadsheets write it, with the places behind its decimal mark: "101" is a number
// of a point, "101.25" was measured.
struct Measure {
    double value = 0;
    int decimals = 0;
    char mark = 0;  // the decimal one
};

// Understands thousands apart ("5 796 218,90", "5,796,218.90"), a typographic minus, and a zone that stands before its
// coordinate ("7 483453.27"). Refuses what a narrow spreadsheet column has shortened ("5,79622E+06").
std::optional<Measure> ReadMeasure(std::string_view utf8, DecimalMark mark = DecimalMark::Either);

}  // namespace platform
