/*
 * Walks the tree of divisions by which a sheet is cut into smaller ones. WayToSheet() goes down
 * from the first sheet to the wanted scale and writes the mark of each part that holds the point;
 * FollowWay() reads such marks and cuts the sheet accordingly. Both number parts from 0 and take
 * their corner and size from PartOf(). A scale from outside must pass through SheetScale() first,
 * since DivisionTo() dereferences what it finds without a check.
 */
#include "APPS/Fieldor/geodesy/sheets/SheetScheme.h"

#include <algorithm>
#include <cmath>

#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

const Division& DivisionTo(const Scheme& scheme, int scale) {
    return *std::ranges::find(scheme.divisions, scale, &Division::scale);
}

// The scale whose sheets serve the one asked. Those of 1:5000 serve only their own.
int SheetScale(const Scheme& scheme, int asked) {
    if (asked >= scheme.scale) return scheme.scale;
    // A scale between two divisions gets the more detailed one: where 10000 is cut into 2000,
    // asking for 3000 gives 2000. Below the last division the last one serves, so the list must
    // not be empty.
    const auto serves = [&](const Division& d) {
        return asked == 5000 ? d.scale == 5000 : d.scale <= asked && d.of > asked && d.scale != 5000;
    };
    const auto found = std::ranges::find_if(scheme.divisions, serves);
    return found == scheme.divisions.end() ? scheme.divisions.back().scale : found->scale;
}

Sheet PartOf(const Sheet& sheet, const Division& d, int number) {
    const SheetSize size{sheet.size.X / d.perSide, sheet.size.Y / d.perSide};
    const int row = number / d.perSide, column = number % d.perSide;
    // X falls as rows go south: number 2 of a 2 × 2 division is row 1, column 0, the south-west
    // part.
    return {{sheet.corner.X - row * size.X, sheet.corner.Y + column * size.Y}, size};
}

int NumberOfPart(const Sheet& sheet, const Division& d, const PointXY& point) {
    // A point on the border of the sheet stays in it.
    const auto place = [&](double distance, double side) {
        // On an inner border the part to the south or east wins: half the side gives floor(0.5 *
        // 2) = 1.
        return std::clamp(int(std::floor(distance / side * d.perSide)), 0, d.perSide - 1);
    };
    return place(sheet.corner.X - point.X, sheet.size.X) * d.perSide + place(point.Y - sheet.corner.Y, sheet.size.Y);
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
    // An unreadable number becomes 0 - 1 and is refused below, just as 00 is. The text is
    // shortened only on success, so another division can still try it.
    const qsizetype number = d.marks.isEmpty() ? platform::ReadInt(mark).value_or(0) - 1 : d.marks.indexOf(mark);
    if (number < 0 || number >= d.perSide * d.perSide) return {};
    text = text.sliced(d.before.size() + length);
    return int(number);
}

Sheet Descend(const Scheme& scheme, int scale, const Sheet& first, const PointXY& point, QString& way) {
    if (scale == scheme.scale) return first;
    const Division& d = DivisionTo(scheme, scale);
    // The outer sheet has to come first: its marks precede this one in the name, and the part is
    // cut from it.
    const Sheet outer = Descend(scheme, d.of, first, point, way);
    const int number = NumberOfPart(outer, d, point);
    way += d.before;
    way += Mark(d, number);
    return PartOf(outer, d, number);
}

}  // namespace

SheetSize SizeOfSheets(const Scheme& scheme, int scale) {
    SheetSize size = scheme.size;
    // Climbs from the wanted scale to the first sheets. A first sheet of 5000 by 8000 m cut by 5,
    // 2 and 2 ends at 250 by 400 m.
    for (int s = SheetScale(scheme, scale); s != scheme.scale;) {
        const Division& d = DivisionTo(scheme, s);
        size = {size.X / d.perSide, size.Y / d.perSide};
        s = d.of;
    }
    return size;
}

QString WayToSheet(const Scheme& scheme, int scale, const Sheet& first, const PointXY& point) {
    QString way;
    Descend(scheme, SheetScale(scheme, scale), first, point, way);
    return way;
}

std::optional<Sheet> FollowWay(const Scheme& scheme, Sheet sheet, QStringView way) {
    for (int scale = scheme.scale; !way.isEmpty();) {
        std::optional<int> number;
        const auto d = std::ranges::find_if(scheme.divisions, [&](const Division& division) {
            // The first division that can read the text wins. Where two share a scale and an
            // opening, the longer mark must be listed first: a one-sign division would take the
            // first 1 of .11 and leave the other unread.
            if (division.of == scale) number = TakeNumber(division, way);
            return number.has_value();
        });
        if (!number) return {};
        sheet = PartOf(sheet, *d, *number);
        scale = d->scale;
    }
    return sheet;
}

}  // namespace fieldor
