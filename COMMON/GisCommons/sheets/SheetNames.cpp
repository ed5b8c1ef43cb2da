#include "COMMON/GisCommons/sheets/SheetNames.h"

#include <QRegularExpression>
#include <QSet>
#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

#include "COMMON/GisCommons/sheets/SheetScheme.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

using namespace sheets;
using platform::ReadInt;

// A sheet on the way from the first one of an emblem to the one that it names. Scale 0 stays, whatever follows.
struct Named {
    Sheet sheet{};
    int scale = 0;

    Named Part(int perSide, int numberFromOne, int partScale) const {
        if (scale == 0 || numberFromOne < 1 || numberFromOne > perSide * perSide) return {};
        return {PartOf(sheet, perSide, numberFromOne - 1), partScale};
    }
    Named Quarter(int mark) const { return Part(2, mark >= 1 && mark <= 4 ? mark : 3, scale / 2); }
    Named QuarterByLetter(QChar letter) const { return Quarter(letter.toUpper().unicode() - u'A' + 1); }
};

// Nothing: the emblem is not of this system, and the next is asked. Scale 0: it is, but names no sheet.
using Reading = std::optional<Named>;

Reading Read2000(const QString& typed) {
    if (typed.size() < 6 || typed[0] < u'5' || typed[0] > u'8' || typed[1] != u'.') return {};
    const QString emblem = QString(typed).remove(u' ');
    std::vector<int> fields;
    for (const QString& field : emblem.split(u'.', Qt::SkipEmptyParts)) {
        const auto number = ReadInt(field);
        if (!number) return {};
        fields.push_back(*number);
    }
    if (fields.size() < 3 || fields.size() > 6) return {};

    constexpr int kLengthAt5000 = 10;  // "6.115.27.2"
    Named named{Sheet2000(fields[0], fields[1], fields[2]), 10000};
    if (emblem.size() == kLengthAt5000 && fields.size() == 4) return named.Quarter(fields[3]);
    if (emblem.size() <= kLengthAt5000 || fields.size() < 4) return named;
    named = named.Part(5, fields[3], 2000);
    for (const int mark : std::span(fields).subspan(4)) named = named.Quarter(mark);
    return named;
}

// Strips of 1500 m × 2000 m are counted outwards from the origin, and `side` of them each way make a block.
Sheet BlockOfWarszawa(QStringView pattern, int a, int b, int side) {
    const SheetSize size{side * 1500.0, side * 2000.0};
    const double row = std::ceil(double(a) / side), column = std::ceil(double(b) / side);
    return {
        {(pattern.contains(u'N') ? row : 1 - row) * size.X, (pattern.contains(u'O') ? column - 1 : -column) * size.Y},
        size};
}

Reading SheetOfWarszawa(QStringView pattern, std::span<const int> numbers) {
    if (numbers.size() == 3)
        return Named{BlockOfWarszawa(pattern, numbers[1], numbers[2], 1), 2500}.Part(5, numbers[0], 500);
    const auto strips = numbers.last(4);
    const qint64 side = qint64(strips[1]) - strips[0] + 1;
    if (qint64(strips[3]) - strips[2] + 1 != side || (side != 2 && side != 4 && side != 10)) return {};
    const Named block{BlockOfWarszawa(pattern, strips[0], strips[2], int(side)), 10000};
    if (numbers.size() == 5) return block.Part(5, numbers[0], int(side) * 500);
    return side == 4 ? Reading(block) : std::nullopt;
}

bool ScansWhole(QStringView text, QStringView pattern, std::span<int> numbers) {
    try {
        return ScanEmblemNumbers(text, pattern, numbers) == int(numbers.size());
    } catch (const std::invalid_argument&) {
        return false;
    }
}

Reading ReadWarszawa(const QString& typed) {
    static constexpr QStringView kWithRanges[] = {u"%dN%dX%dO%dX%d", u"%dS%dX%dO%dX%d", u"%dS%dX%dW%dX%d",
                                                  u"%dN%dX%dW%dX%d", u"N%dX%dO%dX%d",   u"S%dX%dO%dX%d",
                                                  u"S%dX%dW%dX%d",   u"N%dX%dW%dX%d"};
    static constexpr QStringView kPlain[] = {u"%dN%dO%d", u"%dS%dO%d", u"%dS%dW%d", u"%dN%dW%d"};
    using Patterns = std::span<const QStringView>;
    const QString emblem = typed.toUpper().replace(u'-', u'X');
    for (const QStringView pattern : typed.contains(u'-') ? Patterns(kWithRanges) : Patterns(kPlain)) {
        std::vector<int> numbers(pattern.count(u'%'));
        if (ScansWhole(emblem, pattern, numbers)) return SheetOfWarszawa(pattern, numbers);
    }
    return {};
}

// North-west corners of the blocks of a hundred sheets of 1:1000. One block has two hundreds.
constexpr Place kGromnikBlocks[] = {{55000, 80000}, {55000, 88000}, {55000, 96000}, {50000, 80000},  {50000, 88000},
                                    {50000, 96000}, {45000, 80000}, {45000, 88000}, {45000, 96000},  {40000, 88000},
                                    {40000, 96000}, {60000, 80000}, {60000, 80000}, {50000, 104000}, {45000, 104000},
                                    {60000, 88000}, {55000, 72000}, {50000, 72000}};
constexpr SheetSize kGromnikBlock{5000, 8000};
constexpr int kGromnikSheets = 100 * int(std::size(kGromnikBlocks));

Reading ReadGromnik(const QString& typed) {
    if (typed.contains(u'.') || typed.size() > 5) return {};
    const QChar last = typed.back().toUpper();
    const bool hasLetter = last >= u'A' && last <= u'D';
    const auto number = platform::ReadNumber(typed.chopped(hasLetter), platform::DecimalMark::Comma);
    if (!number || *number > kGromnikSheets) return {};
    if (std::nearbyint(*number) < 1) return Named{};
    const int index = int(std::nearbyint(*number)) - 1;
    const Named sheet = Named{{kGromnikBlocks[index / 100], kGromnikBlock}, 10000}.Part(10, index % 100 + 1, 1000);
    return hasLetter ? sheet.QuarterByLetter(last) : sheet;
}

int RomanNumber(const QString& numeral) {  // 0 for none from I to XXV
    static const QStringList kUnits{"", "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX"};
    for (int number = 1; number <= 25; ++number)
        if (numeral == QString(number / 10, u'X') + kUnits[number % 10]) return number;
    return 0;
}

Named PartOfSzczecin(const Named& first, const QString& rest) {
    static const QRegularExpression kByLetter(u"^([A-D])(?:-(\\d{2,}))?$"_s), kByNumeral(u"^([IVX]+)(?: ([a-d]))?$"_s);
    if (const auto match = kByLetter.match(rest); match.hasMatch()) {
        const Named quarter = first.QuarterByLetter(rest[0]);
        return match.capturedLength(2) ? quarter.Part(10, match.captured(2).toInt(), 500) : quarter;
    }
    const auto match = kByNumeral.match(rest);
    const Named part = first.Part(5, RomanNumber(match.captured(1)), 2000);
    return match.capturedLength(2) ? part.QuarterByLetter(rest.back()) : part;
}

Reading ReadSzczecin(const QString& emblem) {
    static const QRegularExpression kForm(u"^(\\d{1,2})-(1|0[1-3])(?: (.*))?$"_s);
    const auto match = kForm.match(emblem);
    const int strip = match.captured(1).toInt();
    if (strip < 5 || strip > 12) return {};
    const int column = match.capturedLength(2) == 1 ? 0 : match.captured(2).toInt();
    const Named first{{{strip * 5000.0, 100000 - 8000.0 * column}, {5000, 8000}}, 10000};
    return match.capturedLength(3) ? PartOfSzczecin(first, match.captured(3)) : first;
}

Reading Read1965(const QString& typed) {
    static const QRegularExpression kForm(u"^[1-5]\\d{2,}$"_s);
    const QString digits = typed.trimmed().remove(u'.').remove(u'_').remove(u'-');
    if (!kForm.match(digits).hasMatch()) return {};
    const auto digit = [&](int i) { return digits[i].digitValue(); };
    Named named{Sheet1965(digit(0), digit(1), digit(2)), 100000};
    for (int i = 3; i < 6 && i < digits.size(); ++i) named = named.Quarter(digit(i));
    if (digits.size() >= 6) named.scale = 10000;  // a quarter of 1:25000
    if (digits.size() == 7) return named.Quarter(digit(6));
    if (digits.size() >= 8) named = named.Part(5, 10 * digit(6) + digit(7), 2000);
    for (int i = 8; i < 10 && i < digits.size(); ++i) named = named.Quarter(digit(i));
    return named;
}

constexpr QStringView kGromnik = u"lokalny Gromnik";

constexpr struct {
    QStringView system;
    Reading (*read)(const QString& emblem);
} kGrammars[] = {{u"2000", Read2000},
                 {u"lokalny Warszawa", ReadWarszawa},
                 {kGromnik, ReadGromnik},
                 {u"lokalny Szczecin", ReadSzczecin},
                 {u"1965", Read1965}};

struct Window {
    double minX, maxX, minY, maxY;

    bool Holds(const Place& p) const { return p.X >= minX && p.X < maxX && p.Y >= minY && p.Y < maxY; }
};

bool HasScale(const Scheme& scheme, int scale) {
    return scale == scheme.scale || std::ranges::count(scheme.divisions, scale, &Division::scale) > 0;
}

std::optional<QString> NameInGromnik(int scale, const Place& point) {
    if (!Window{37500, 56750, 78800, 104800}.Holds(point)) return {};
    for (int hundred = int(std::size(kGromnikBlocks)) - 1; hundred >= 0; --hundred) {
        const Sheet block{kGromnikBlocks[hundred], kGromnikBlock};
        const auto [north, west] = block.corner;
        if (!Window{north - block.size.X, north, west, west + block.size.Y}.Holds(point)) continue;
        SheetSystemName() = kGromnik.toString();
        const int number = NumberOfPart(block, 10, point);
        const QString name = QString::number(100 * hundred + number + 1);
        if (scale == 500) return name + QChar(u'a' + NumberOfPart(PartOf(block, 10, number), 2, point));
        return scale == 1000 ? name : QString();
    }
    return {};
}

std::optional<QString> NameIn2000(int scale, const Place& point) {
    if (!Window{5200000, 6100000, 5000000, 8600000}.Holds(point)) return {};
    const int zone = int(point.Y / 1e6);
    SheetSystemName() = u"2000/%1"_s.arg(zone);
    const auto [row, column] = Locate2000(zone, point);
    if (column < 0 || !HasScale(kScheme2000, scale)) return QString();
    return u"%1.%2.%3"_s.arg(zone).arg(row, 3, 10, QChar(u'0')).arg(column, 2, 10, QChar(u'0')) +
           WayToSheet(kScheme2000, scale, Sheet2000(zone, row, column), point);
}

std::optional<QString> NameIn1965(int scale, const Place& point) {
    static constexpr Division kDivisions[] = {{50000, 100000, 2, u".", u"1234"}, {25000, 50000, 2, u"", u"1234"},
                                              {10000, 25000, 2, u"", u"1234"},   {2000, 10000, 5, u".", u""},
                                              {5000, 10000, 2, u".", u"1234"},   {1000, 2000, 2, u"", u"1234"},
                                              {500, 1000, 2, u"", u"1234"}};
    static constexpr Scheme kScheme{100000, kFirstSize1965, kDivisions};
    static constexpr std::pair<int, Window> kZones[] = {{3, {5840000, 6160000, 3260000, 3729000}},
                                                        {4, {5423000, 5811000, 3510000, 3879000}},
                                                        {2, {5641000, 5975000, 4430000, 4770000}},
                                                        {1, {5280000, 5666000, 4410000, 4860000}},
                                                        {5, {600000, 1000000, 128000, 768000}}};
    for (const auto& [zone, window] : kZones) {
        if (!window.Holds(point)) continue;
        const auto [row, column] = Locate1965(zone, point);
        if (row < 0 || row > 9 || column < 0 || column > 9) continue;
        SheetSystemName() = u"1965/%1"_s.arg(zone);
        if (!HasScale(kScheme, scale)) return QString();
        return u"%1%2%3"_s.arg(zone).arg(row).arg(column) +
               WayToSheet(kScheme, scale, Sheet1965(zone, row, column), point);
    }
    return {};
}

// Even steps of at most `largest`, from just inside one end to just inside the other.
std::vector<double> Samples(double from, double to, double largest) {
    constexpr double kFarthest = 9e6;  // no system has sheets beyond it, or below 0
    const double inside = std::min(1e-3, std::abs(to - from) / 4);
    const double first = std::clamp(std::min(from, to) + inside, 0.0, kFarthest);
    const double last = std::clamp(std::max(from, to) - inside, 0.0, kFarthest);
    const int steps = std::max(1, int(std::ceil((last - first) / largest)));
    std::vector<double> samples;
    for (int i = 0; i <= steps; ++i) samples.push_back(std::lerp(first, last, double(i) / steps));
    return samples;
}

}  // namespace

QString& SheetSystemName() {
    static QString name;
    return name;
}

MapSheet ParseMapSheetName(const QString& emblem) {
    SheetSystemName().clear();
    if (emblem.isEmpty()) return {};
    for (const auto& grammar : kGrammars) {
        const Reading named = grammar.read(emblem);
        if (!named) continue;
        if (named->scale == 0) break;
        SheetSystemName() = grammar.system.toString();
        const auto& [corner, size] = named->sheet;
        return {corner.X - size.X, corner.Y, size.X, size.Y, named->scale};
    }
    return {};
}

QString MapSheetNameAtPoint(int scale, double X, double Y) {
    SheetSystemName().clear();
    for (const auto nameIn : {NameInGromnik, NameIn2000, NameIn1965})
        if (const auto name = nameIn(scale, {X, Y})) return *name;
    return {};
}

QString MapSheetNamesInRectangle(int scale, double X1, double Y1, double X2, double Y2) {
    constexpr int kLargestScale = 500;
    if (scale < kLargestScale || X1 == X2 || Y1 == Y2 || !std::isfinite(X1 + Y1 + X2 + Y2)) return {};
    // Both steps are shorter than any sheet of the scale.
    const std::vector<double> rows = Samples(X1, X2, 0.245 * scale), columns = Samples(Y1, Y2, 0.39 * scale);
    platform::Progress progress(u"Wyszukiwanie arkuszy"_s, rows.size());
    QStringList names;
    QSet<QString> known{QString()};
    for (const double X : rows) {
        progress.Step();
        for (const double Y : columns)
            if (const QString name = MapSheetNameAtPoint(scale, X, Y); !known.contains(name)) {
                known << name;
                names << name;
            }
    }
    return names.join(u',');
}

QString StripCommonSheetPrefix(const QString& emblem, const QString& reference) {
    const qsizetype dot = emblem.lastIndexOf(u'.');
    return dot >= 0 && reference.startsWith(emblem.first(dot)) ? emblem.sliced(dot + 1) : emblem;
}

int ScanEmblemNumbers(QStringView text, QStringView pattern, std::span<int> numbers) {
    const auto isOfNumber = [](QChar c) { return c == u'+' || c == u'-' || (c >= u'0' && c <= u'9'); };
    int stored = 0;
    for (qsizetype i = 0; i + 1 < pattern.size() && stored < int(numbers.size()); ++i) {
        if (pattern[i] == u' ') continue;
        if (pattern[i] != u'%') {
            const qsizetype found = text.indexOf(pattern[i]);
            if (found < 0) break;
            text = text.sliced(found + 1);
            continue;
        }
        ++i;
        while (text.startsWith(u' ')) text = text.sliced(1);
        const qsizetype length = std::ranges::find_if_not(text, isOfNumber) - text.begin();
        if (length == 0) break;
        const auto number = ReadInt(text.first(length));
        if (!number) throw std::invalid_argument("Nieprawidłowa liczba w godle mapy");
        numbers[stored++] = *number;
        text = text.sliced(length);
    }
    return stored;
}

}  // namespace gis
