#pragma once
#include <QString>
#include <optional>
#include <string_view>
#include <utility>

#include "PLATFORM/text/Measure.h"
#include "PLATFORM/text/PointFields.h"

namespace platform {

constexpr double kLargestHeight = 10'000;
constexpr double kNational = 100'000;  // no point of a local system lies so far from its origin
constexpr double kThickestTree = 2;    // is a code, not a height

// A line of a text, cut at one of its marks, and what its columns say.
struct PointLine {
    std::string_view text;
    FieldMark mark;
    PointFields fields;
    std::string_view columns;  // a letter for each, as PointTextFormat has them
    std::size_t named = 0;     // the first ones, by the user or by titles; the others are guessed
    std::string_view titles;   // the columns as the text itself names them
    std::string_view number, code;
    std::optional<Measure> X, Y, H;
    std::optional<std::pair<int, int>> digitsAbove;  // of X and Y, in a national system

    bool IsGuessed() const { return named == 0; }
    bool IsCutAtBlanks() const { return mark.kind == FieldMark::Blanks; }
    const PointField& At(std::size_t place) const;  // an empty one behind the last
    const PointField& In(char column) const { return At(columns.find(column)); }
    // Quotes make a text of a number, unless the coordinates have them, too, or a decimal comma needs them.
    std::optional<Measure> NumberAt(std::size_t place) const;
    bool HasHeightAt(std::size_t place) const;  // or a coordinate, but no thickness
    bool HasWordAt(std::size_t place) const;    // neither a number nor a slip in one
    std::pair<int, int> Digits() const;         // of X and Y, before the decimal mark
};

// Whether a point can lie there, in any of the country's systems.
bool CanBePlace(const std::optional<Measure>& X, const std::optional<Measure>& Y);

// What speaks against taking the line for a point; empty: nothing.
QString WhatSpeaksAgainst(const PointLine& line);

bool IsNoValue(std::string_view field);

}  // namespace platform
