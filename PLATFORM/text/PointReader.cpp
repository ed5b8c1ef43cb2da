#include "PLATFORM/text/PointReader.h"

#include <algorithm>

#include "PLATFORM/text/PointRemarks.h"
#include "PLATFORM/text/PointTitles.h"

using namespace Qt::StringLiterals;
using std::string_view;

namespace platform {
namespace {

QString Shown(string_view text) { return QString::fromUtf8(QByteArrayView(text)); }
bool HoldsDigit(string_view text) { return text.find_first_of("0123456789") != text.npos; }

std::vector<FieldMark> MarksOf(const PointTextFormat& format) {
    using enum FieldMark::Kind;
    if (format.separator == " " && format.joined) return {{Blanks}};
    if (!format.separator.empty()) return {{Text, format.separator, format.joined}};
    std::vector<FieldMark> marks{{Text, ";"}, {Text, "\t"}, {Text, "|"}, {Text, ", "}, {Blanks}, {Text, ","}};
    if (!format.columns.empty()) marks.push_back({Anything, format.mark == DecimalMark::Comma ? ":;|" : ",:;|"});
    return marks;
}

}  // namespace

PointReader::PointReader(PointTextFormat format) : fFormat(std::move(format)), fMarks(MarksOf(fFormat)) {}

std::expected<const PointText*, ReadError> PointReader::Read(string_view line) {
    ++fLineNumber;
    if (IsRule(line) || (!fColumns.empty() && fInHeading && IsNumbering(line))) return nullptr;
    Wrong wrong{u"za mało pól"_s};
    for (const FieldMark& mark : fMarks) {
        if (!Cut(line, mark)) continue;
        NameColumns();
        if (const Taken taken = TakeValues(); !taken) {
            if (wrong.field == 0) wrong = taken.error();  // of the strongest mark
            if (fLine.X && fLine.Y) break;                // no other mark makes the line clearer
            continue;
        }
        const QString against = IsExact() ? QString() : WhatSpeaksAgainst(fLine);
        if (against.isEmpty()) return Point();
        return ReadWords(line, {against});
    }
    return ReadWords(line, wrong);
}

std::expected<void, ReadError> PointReader::Finish() const {
    const QString question = fDoubts.Question();
    if (question.isEmpty()) return {};
    return std::unexpected(ReadError{question});
}

const PointText* PointReader::Point() {
    const auto& [X, Y, H] = std::tie(fLine.X, fLine.Y, fLine.H);
    const PointFields& fields = fLine.fields;
    RememberColumns();
    if (X && Y && std::min(X->value, Y->value) >= kNational) fLine.digitsAbove = fLine.Digits();
    fInHeading = fInHeading && !X && !Y && !H;
    if (!IsExact()) fDoubts.Note(fLine, fLineNumber);
    const auto value = [](const auto& measure) { return measure ? std::optional(measure->value) : std::nullopt; };
    fPoint.number = fLine.number, fPoint.code = fLine.code;
    fPoint.X = value(X), fPoint.Y = value(Y), fPoint.H = value(H);
    fPoint.decimals = std::max(X ? X->decimals : 0, Y ? Y->decimals : 0);
    fPoint.fields.clear();
    if (IsNamed())
        for (const PointField& field : fields) fPoint.fields.push_back(field.text);
    return &fPoint;
}

// --- fields

bool PointReader::Cut(string_view line, const FieldMark& mark) {
    if (mark.kind == FieldMark::Text && !line.contains(mark.text)) return false;
    if (mark.kind == FieldMark::Anything && IsProse(line)) return false;
    const string_view text = Trimmed(line);
    // Between tabs, an empty field counts.
    const bool hasBlanks = text.find_first_of(" \t") != text.npos && !line.starts_with('\t') && !line.contains("\t\t");
    if (mark.kind == FieldMark::Blanks && !hasBlanks && !IsExact() && fFormat.columns.size() != 1) return false;
    // A comma that a blank follows leaves the others to the decimals, one before quotes parts.
    if (mark.text == "," && !IsExact() && !line.contains(",\"") &&
        (fFormat.mark == DecimalMark::Comma || (line.contains(", ") && !line.contains('.'))))
        return false;
    // "| 101 | 1.25 | 2.50 |": the outer marks part nothing, unless a column is named for what stands before the first.
    const bool hasColumnBefore =
        fFormat.columns.starts_with('P') && std::size_t(std::ranges::count(text, '|')) <= fFormat.columns.size();
    const bool isFramed =
        mark.text == "|" && text.starts_with('|') && text.ends_with('|') && !IsExact() && !hasColumnBefore;
    fLine.text = line;
    fLine.mark = mark;
    fLine.fields.Cut(isFramed ? text.substr(1, text.size() - 2) : line, mark);
    return !fLine.fields.empty();
}

PointReader::Taken PointReader::TakeValues() {
    fLine.number = fLine.code = {};
    fLine.X = fLine.Y = fLine.H = std::nullopt;
    const string_view columns = fLine.columns;
    const PointFields& fields = fLine.fields;
    if (!IsExact() && !FitColumns()) return std::unexpected(Wrong{u"pola nie pasują do kolumn"_s});
    for (std::size_t i = 0; i < std::min(fields.size(), columns.size()); ++i) {
        const auto& [text, quoted, begin, end, number] = fields[i];
        const char column = columns[i];
        if (column == 'N') fLine.number = text;
        // Without a title for it, the code is the first text under an unknown one.
        const bool mayBeCode = column == kUnknownTitle && !columns.contains('K') && fLine.code.empty() &&
                               !(number && number->decimals > 0);
        if ((column == 'K' || mayBeCode) && (IsExact() || quoted || text != "-")) fLine.code = text;
        auto* const measure = column == 'X' ? &fLine.X : column == 'Y' ? &fLine.Y : column == 'H' ? &fLine.H : nullptr;
        if (!measure || IsNoValue(text)) continue;
        *measure = fFormat.mark == DecimalMark::Either ? number : ReadMeasure(text, fFormat.mark);
        // "5796218,90 7483453,27" isn't parted by its commas.
        const bool isCut =
            fLine.mark.text == "," && !quoted && text.find_first_of(" \t") != text.npos && !text.contains('.');
        if (!*measure || isCut)
            return std::unexpected(Wrong{u"Błędny format liczby [%1]"_s.arg(Shown(text)), int(i) + 1});
        constexpr double kNoHeight = -9999;  // as instruments and terrain models write it
        if (column == 'H' && (*measure)->value == kNoHeight && !IsExact()) measure->reset();
    }
    return CheckIsPoint();
}

PointReader::Taken PointReader::CheckIsPoint() {
    const string_view columns = fLine.columns;
    const bool hasPlace = fLine.X || fLine.Y || fLine.H;
    if (!hasPlace && columns.find_first_of("XYH") != columns.npos) {
        // "Sporządził: Jan Nowak;;;", as spreadsheets fill up the rows above and below a table, is none.
        const bool isNumber = fLine.In('N').quoted || (HoldsDigit(fLine.number) && !fLine.number.contains(' '));
        const std::size_t least = IsNamed() && !IsExact() ? columns.find_first_of("XYH") + 1 : columns.size();
        if (fLine.fields.size() < least || (fLine.code.empty() && !isNumber))
            return std::unexpected(Wrong{u"za mało pól"_s});
    }
    if (IsExact()) return {};
    // Quotes say that one is missing.
    const char missing = fLine.X ? 'Y' : 'X';
    if (fLine.X.has_value() != fLine.Y.has_value() && columns.contains(missing) && !fLine.In(missing).quoted)
        return std::unexpected(Wrong{u"Błędny format liczby []"_s, int(columns.find(missing)) + 1});
    // Programs that call the easting X are understood where the size tells it.
    if (!IsNamed() && !CanBePlace(fLine.X, fLine.Y)) std::swap(fLine.X, fLine.Y);
    return {};
}

// --- titles and remarks

// Any other line should have been a point.
std::expected<const PointText*, ReadError> PointReader::ReadWords(string_view line, const Wrong& asPoint) {
    const auto refuse = [&](const Wrong& wrong) {
        return std::unexpected(ReadError{wrong.what, fLineNumber, wrong.field});
    };
    if (Trimmed(line).starts_with('#') || Trimmed(line).starts_with("//")) return nullptr;
    const bool isProse = IsProse(line);
    if (HoldsCoordinates(line) || !(isProse || fInHeading || !HoldsDigit(line))) return refuse(asPoint);
    if (IsExact()) return nullptr;
    if (const auto titled = TakeTitles(line); !titled) return refuse(titled.error());
    if (isProse || !IsNamed() || !fColumns.empty() || !HoldsDigit(line)) return nullptr;
    return refuse(asPoint);
}

string_view TakeLine(string_view& text) {
    const string_view line(text.begin(), std::ranges::find_if(text, [](char c) { return c == '\n' || c == '\r'; }));
    text.remove_prefix(line.size());
    text.remove_prefix(text.starts_with("\r\n") ? 2 : text.empty() ? 0 : 1);
    return line;
}

}  // namespace platform
