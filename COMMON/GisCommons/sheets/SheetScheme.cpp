#include "COMMON/GisCommons/sheets/SheetScheme.h"

#include <algorithm>
#include <cmath>

#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace gis::sheets {
namespace {

// North-west corners of the sheets 11.
constexpr Place kZones1965[] = {
    {5640000, 4416000}, {5960000, 4416000}, {6120000, 3328000}, {5760000, 3584000}, {960000, 192000}};
constexpr double kBottom2000 = 4920000, kLeft2000 = 332000;

const Division& DivisionTo(const Scheme& scheme, int scale) {
    return *std::ranges::find(scheme.divisions, scale, &Division::scale);
}

// The scale whose sheets serve the one asked. Those of 1:5000 serve only their own.
int SheetScale(const Scheme& scheme, int asked) {
    if (asked >= scheme.scale) return scheme.scale;
    const auto serves = [&](const Division& d) {
        return asked == 5000 ? d.scale == 5000 : d.scale <= asked && d.of > asked && d.scale != 5000;
    };
    const auto found = std::ranges::find_if(scheme.divisions, serves);
    return found == scheme.divisions.end() ? scheme.divisions.back().scale : found->scale;
}

QString Mark(const Division& d, int number) {
    if (d.marks.isEmpty()) return u"%1"_s.arg(number + 1, 2, 10, QChar(u'0'));
    return d.marks[number];
}

// The other way round, from the beginning of a text.
std::optional<int> TakeNumber(const Division& d, QStringView& text) {
    const qsizetype length = d.marks.isEmpty() ? 2 : 1;
    if (!text.startsWith(d.before) || text.size() < d.before.size() + length) return {};
    const QStringView mark = text.sliced(d.before.size(), length);
    const qsizetype number = d.marks.isEmpty() ? platform::ReadInt(mark).value_or(0) - 1 : d.marks.indexOf(mark);
    if (number < 0 || number >= d.perSide * d.perSide) return {};
    text = text.sliced(d.before.size() + length);
    return int(number);
}

Sheet Descend(const Scheme& scheme, int scale, const Sheet& first, const Place& point, QString& way) {
    if (scale == scheme.scale) return first;
    const Division& d = DivisionTo(scheme, scale);
    const Sheet outer = Descend(scheme, d.of, first, point, way);
    const int number = NumberOfPart(outer, d.perSide, point);
    way += d.before;
    way += Mark(d, number);
    return PartOf(outer, d.perSide, number);
}

}  // namespace

Sheet Sheet1965(int zone, int row, int column) {
    const auto [height, width] = kFirstSize1965;
    const Place origin = kZones1965[zone - 1];
    return {{origin.X - (row - 1.0) * height, origin.Y + (column - 1.0) * width}, kFirstSize1965};
}

Sheet Sheet2000(int zone, int row, int column) {
    const auto [height, width] = kFirstSize2000;
    return {{kBottom2000 + (row + 1.0) * height, zone * 1e6 + kLeft2000 + column * width}, kFirstSize2000};
}

RowAndColumn Locate1965(int zone, const Place& point) {
    const Place origin = kZones1965[zone - 1];
    return {int(std::floor((origin.X - point.X) / kFirstSize1965.X)) + 1,
            int(std::floor((point.Y - origin.Y) / kFirstSize1965.Y)) + 1};
}

RowAndColumn Locate2000(int zone, const Place& point) {
    return {int(std::floor((point.X - kBottom2000) / kFirstSize2000.X)),
            int(std::floor((point.Y - zone * 1e6 - kLeft2000) / kFirstSize2000.Y))};
}

Sheet PartOf(const Sheet& sheet, int perSide, int number) {
    const SheetSize size{sheet.size.X / perSide, sheet.size.Y / perSide};
    const int row = number / perSide, column = number % perSide;
    return {{sheet.corner.X - row * size.X, sheet.corner.Y + column * size.Y}, size};
}

int NumberOfPart(const Sheet& sheet, int perSide, const Place& point) {
    // A point on the border of the sheet stays in it.
    const auto place = [&](double distance, double side) {
        return std::clamp(int(std::floor(distance / side * perSide)), 0, perSide - 1);
    };
    return place(sheet.corner.X - point.X, sheet.size.X) * perSide + place(point.Y - sheet.corner.Y, sheet.size.Y);
}

SheetSize SizeOfSheets(const Scheme& scheme, int scale) {
    SheetSize size = scheme.size;
    for (int s = SheetScale(scheme, scale); s != scheme.scale;) {
        const Division& d = DivisionTo(scheme, s);
        size = {size.X / d.perSide, size.Y / d.perSide};
        s = d.of;
    }
    return size;
}

QString WayToSheet(const Scheme& scheme, int scale, const Sheet& first, const Place& point) {
    QString way;
    Descend(scheme, SheetScale(scheme, scale), first, point, way);
    return way;
}

std::optional<Sheet> FollowWay(const Scheme& scheme, Sheet sheet, QStringView way) {
    for (int scale = scheme.scale; !way.isEmpty();) {
        std::optional<int> number;
        const auto d = std::ranges::find_if(scheme.divisions, [&](const Division& division) {
            if (division.of == scale) number = TakeNumber(division, way);
            return number.has_value();
        });
        if (!number) return {};
        sheet = PartOf(sheet, d->perSide, *number);
        scale = d->scale;
    }
    return sheet;
}

}  // namespace gis::sheets
