#include "COMMON/CAD/codes/TextAlignment.h"

#include <algorithm>
#include <array>

namespace cad {
namespace {

// clang-format off
constexpr std::array<TextAlignment, 12> kAlignments = {{
    { 0, u"L",  u"L",  u"L",   2, -1, u"leftdescender",   0, 0, 7},
    { 1, u"C",  u"S",  u"C",   8, -1, u"centerdescender", 1, 0, 8},
    { 2, u"R",  u"P",  u"R",  14, 11, u"rightdescender",  2, 0, 9},
    { 6, u"LT", u"LG", u"TL",  0,  3, u"lefttop",         0, 3, 1},
    { 7, u"CT", u"SG", u"TC",  6, -1, u"centertop",       1, 3, 2},
    { 8, u"RT", u"PG", u"TR", 12,  9, u"righttop",        2, 3, 3},
    { 9, u"LC", u"LS", u"ML",  1,  4, u"leftcenter",      0, 2, 4},
    {10, u"CC", u"SS", u"MC",  7, -1, u"centercenter",    1, 2, 5},
    {11, u"RC", u"PS", u"MR", 13, 10, u"rightcenter",     2, 2, 6},
    {12, u"LB", u"LD", u"BL", 16, -1, u"leftbottom",      0, 1, 7},
    {13, u"CB", u"SD", u"BC", 20, -1, u"centerbottom",    1, 1, 8},
    {14, u"RB", u"PD", u"BR", 24, -1, u"rightbottom",     2, 1, 9},
}};
// clang-format on

QString Name(int alignment, QStringView TextAlignment::*column, const QString& ifUnknown) {
    const TextAlignment* row = FindTextAlignment(alignment);
    return row ? (row->*column).toString() : ifUnknown;
}

template <typename Fits>
int CodeOfRow(Fits fits, int ifNone) {
    const auto row = std::ranges::find_if(kAlignments, fits);
    return row == kAlignments.end() ? ifNone : row->Code;
}

}  // namespace

const TextAlignment* FindTextAlignment(int code) {
    const auto row = std::ranges::find(kAlignments, code, &TextAlignment::Code);
    return row == kAlignments.end() ? nullptr : &*row;
}

QString AlignmentToCode(int alignment) { return Name(alignment, &TextAlignment::Letters, u"LB"_qs); }
QString AlignmentToPolishCode(int alignment) { return Name(alignment, &TextAlignment::PolishLetters, u"LD"_qs); }
QString AlignmentToVerticalFirstCode(int alignment) { return Name(alignment, &TextAlignment::VerticalFirst, u"L"_qs); }

int AlignmentToUstnJustification(int alignment) {
    const TextAlignment* row = FindTextAlignment(alignment);
    return row ? row->UstnJustification : 0;
}

int UstnJustificationToAlignment(int justification) {
    if (justification < 0) return 0;
    const auto fits = [&](const TextAlignment& row) {
        return row.UstnJustification == justification || row.UstnParagraph == justification;
    };
    return CodeOfRow(fits, 0);
}

int AlignmentFromText(const QString& text) {
    const auto fits = [&](const TextAlignment& row) {
        return text == row.Letters || text == row.PolishLetters || text == QString::number(row.UstnJustification);
    };
    return CodeOfRow(fits, kUnknownAlignment);
}

}  // namespace cad
