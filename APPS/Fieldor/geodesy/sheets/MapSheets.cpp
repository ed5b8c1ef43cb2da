/*
 * Names the map sheet that holds a point, and finds the extent of a sheet from its name.
 * SheetName() hands the point to the naming function of its system. For 1965, 2000 and Kraków that
 * function finds the first sheet by row and column, and WayToSheet() supplies the marks of the
 * smaller ones; 1992 is named by degrees, Warszawa by strips counted from the origin.
 * SheetCorners() goes the other way for 1965 and 2000, with FollowWay() reading what stands behind
 * the first sheet. Points and names that don't fit give an empty result.
 */
#include "APPS/Fieldor/geodesy/sheets/MapSheets.h"

#include <algorithm>
#include <cmath>

#include "APPS/Fieldor/geodesy/ConvertCoords.h"
#include "COMMON/GisCommons/sheets/SheetScheme.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

using namespace gis::sheets;

// 1:5000 and 1:2000 both divide a sheet of 1:10000 and both begin with a dot. Only the mark tells
// them apart: one digit in 343.111.1, two in 343.111.01.
constexpr Division k1965[] = {{50000, 100000, 2, u".", u"1234"}, {25000, 50000, 2, u"", u"1234"},
                              {10000, 25000, 2, u"", u"1234"},   {2000, 10000, 5, u".", u""},
                              {5000, 10000, 2, u".", u"1234"},   {1000, 2000, 2, u"", u"1234"},
                              {500, 1000, 2, u".", u"1234"}};
constexpr Division kKrakow[] = {{1000, 2000, 2, u"", u"ABCD"}, {500, 1000, 2, u"-", u"1234"}};

constexpr Scheme kScheme1965{100000, kFirstSize1965, k1965};
constexpr Scheme kSchemeKrakow{2000, {1000, 1600}, kKrakow};

QString Name1965(int zone, int scale, const Place& point) {
    const auto [row, column] = Locate1965(zone, point);
    // The name has one digit each for row and column, and Find1965() reads it that way.
    if (row < 0 || row > 9 || column < 0 || column > 9) return {};
    return u"%1%2%3"_s.arg(zone).arg(row).arg(column) +
           WayToSheet(kScheme1965, scale, Sheet1965(zone, row, column), point);
}

QString Name2000(int scale, const Place& point) {
    const int zone = int(std::floor(point.Y / 1e6));
    const auto [row, column] = Locate2000(zone, point);
    // These limits keep the first part at the eight characters that Find2000() expects; column 6
    // is padded to 06.
    if (zone < 5 || zone > 8 || row < 100 || row > 999 || column < 0 || column > 99) return {};
    return u"%1.%2.%3"_s.arg(zone).arg(row).arg(column, 2, 10, QChar(u'0')) +
           WayToSheet(kScheme2000, scale, Sheet2000(zone, row, column), point);
}

QString Name1992(const Place& point) {
    const auto place =
        ConvertCoords(CoordSystem::Uklad92, CoordSystem::Blh84, {point.X, point.Y}, {.DecimalDegrees = true});
    if (!place) return {};
    // Keeps a point on a border meridian from slipping west when the conversion returns slightly
    // less than 18°: (18 + 1e-9) / 6 still rounds down to 3, and 3 + 31 = 34.
    constexpr double kRounding = 1e-9;  // degrees
    const double zone = std::floor((place->Y + kRounding) / 6) + 31;
    return (place->X > 52 + kRounding ? u"N"_s : u"M"_s) + QString::number(std::clamp(int(zone), 33, 35));
}

// The side of a cell in which 5 × 5 sheets lie, as a multiple of the cell of 1:500.
int CellWarszawa(int scale) { return scale == 1000 ? 2 : scale == 2000 ? 4 : scale == 5000 ? 10 : 1; }

// Strips run outwards from the origin; a cell of several is written as their range.
QString StripsWarszawa(double distance, double width, int cell) {
    // For 7600 m, strips of 1500 m and a cell of 2: int(7600 / 3000) = 2, then 2 * 2 + 1 = 5,
    // written 5-6.
    const int first = int(std::abs(distance) / (width * cell)) * cell + 1;
    return cell == 1 ? QString::number(first) : u"%1-%2"_s.arg(first).arg(first + cell - 1);
}

QString NameWarszawa(int scale, const Place& point) {
    constexpr SheetSize kCell{1500, 2000};
    const int cell = CellWarszawa(scale);
    const SheetSize size = SheetSizeWarszawa(scale);
    const auto outwards = [&](double distance, double side) {
        // Counts sheets away from the axis within their cell, 0 to 4; min() catches a quotient
        // that rounds up to 5.
        return std::min(4, int(std::fmod(std::abs(distance), 5 * side) / side));
    };
    const int row = outwards(point.X, size.X), column = outwards(point.Y, size.Y);
    // Numbers run row by row from the north-west of the cell, but outwards() counts from the axes,
    // so rows are reversed in the north and columns in the west. At 1:500 the point (17200, 13000)
    // has row 2 and column 2: (4 - 2) * 5 + 2 + 1 = 13.
    const int number = (point.X < 0 ? row : 4 - row) * 5 + (point.Y < 0 ? 4 - column : column) + 1;
    return QString::number(number) + u' ' + QChar(point.X < 0 ? 'S' : 'N') + StripsWarszawa(point.X, kCell.X, cell) +
           QChar(point.Y < 0 ? 'W' : 'O') + StripsWarszawa(point.Y, kCell.Y, cell);
}

// The axes of this system point south and west.
QString NameKrakow(int scale, const Place& point) {
    constexpr Place kOrigin{53000, -329600};
    constexpr int kColumns = 50;
    const Place turned{-point.X, -point.Y};
    const auto [height, width] = kSchemeKrakow.size;
    const int row = int(std::floor((kOrigin.X - turned.X) / height));
    const int column = int(std::floor((turned.Y - kOrigin.Y) / width));
    // Each row has 50 numbers, so row 22 and column 24 make 1124. A column of 50 or more would
    // take a number from the next row.
    if (row < 0 || column < 0 || column >= kColumns) return {};
    const Sheet first{{kOrigin.X - row * height, kOrigin.Y + column * width}, kSchemeKrakow.size};
    return QString::number(row * kColumns + column) + WayToSheet(kSchemeKrakow, scale, first, turned);
}

std::optional<Sheet> Find1965(QStringView name) {
    if (name.size() < 3) return {};
    const int zone = name[0].digitValue(), row = name[1].digitValue(), column = name[2].digitValue();
    if (zone < 1 || zone > 5 || row < 0 || column < 0) return {};
    return FollowWay(kScheme1965, Sheet1965(zone, row, column), name.sliced(3));
}

std::optional<Sheet> Find2000(QStringView name) {
    constexpr qsizetype kLength = 8;  // "6.135.27"
    if (name.size() < kLength || name[1] != u'.' || name[5] != u'.') return {};
    const auto zone = platform::ReadInt(name.first(1)), row = platform::ReadInt(name.sliced(2, 3)),
               column = platform::ReadInt(name.sliced(6, 2));
    if (!zone || *zone < 5 || *zone > 8 || !row || !column) return {};
    return FollowWay(kScheme2000, Sheet2000(*zone, *row, *column), name.sliced(kLength));
}

}  // namespace

QString SheetName(int System, int Scale, double X, double Y) {
    constexpr double kFarthest = 1e8;  // no system reaches that far
    // The negated test also refuses NaN, and the limit keeps the later conversions to int in
    // range.
    if (!(std::abs(X) < kFarthest && std::abs(Y) < kFarthest)) return {};
    switch (System) {
        case 1:
        case 2:
        case 3:
        case 4:
        case 5:
            return Name1965(System, Scale, {X, Y});
        case 6:
            return Name1992({X, Y});
        case 7:
            return Name2000(Scale, {X, Y});
        case 8:
            return NameWarszawa(Scale, {X, Y});
        case 9:
            return NameKrakow(Scale, {X, Y});
        default:
            return {};
    }
}

std::optional<SheetExtent> SheetCorners(int System, QStringView Name) {
    // Only ASCII digits pass, while digitValue() would also accept those of other scripts. An
    // empty name passes here and fails the length checks later.
    const auto fits = [](QChar c) { return c == u'.' || (c >= u'0' && c <= u'9'); };
    if (!std::ranges::all_of(Name, fits)) return {};
    std::optional<Sheet> sheet;
    if (System >= 1 && System <= 5) sheet = Find1965(Name);
    if (System == 7) sheet = Find2000(Name);
    if (!sheet) return {};
    const auto& [corner, size] = *sheet;
    // The corner is the north-west one, where X is largest and Y smallest.
    return SheetExtent{corner.X - size.X, corner.Y, corner.X, corner.Y + size.Y};
}

SheetSize SheetSize1965(int Scale) { return SizeOfSheets(kScheme1965, Scale); }

SheetSize SheetSize1992(int Scale) {
    // A scale that isn't listed, 1:10000 among them, gets the square of 4700 m.
    switch (Scale) {
        case 25000:
            return {9700, 9700};
        case 50000:
            return {18500, 18500};
        case 100000:
            return {37000, 37000};
        case 200000:
            return {74000, 74000};
        case 500000:
            return {220000, 222000};
        case 1000000:
            return {430000, 445000};
        default:
            return {4700, 4700};
    }
}

SheetSize SheetSizeWarszawa(int Scale) {
    // NameWarszawa() uses the same sizes, so name and grid agree: 1:5000 has a cell of 10, hence
    // 3000 by 4000 m.
    const int cell = CellWarszawa(Scale);
    return {300.0 * cell, 400.0 * cell};
}

PointXY SheetOrigin1965(int Zone) {
    const Place corner = Sheet1965(Zone, 1, 1).corner;
    return {corner.X, corner.Y};
}

}  // namespace fieldor
