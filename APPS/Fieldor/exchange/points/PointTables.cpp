#include "APPS/Fieldor/exchange/points/PointTables.h"

#include <QHash>

#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "APPS/Fieldor/geodesy/sheets/MapSheets.h"

namespace fieldor {
namespace {

QString FrameOf(QString title) {
    for (QChar& c : title) c = c == u'|' ? u'+' : u'-';
    return title;
}

}  // namespace

PointTable PrintTableHeader(const QString& columns) {
    PointTable table;
    for (const QChar c : columns) {
        const PointLetter* letter = FindPointLetter(c);
        table.title += u'|' + (letter ? QString::fromUtf8(letter->heading) : QString(13, u' '));
        const bool isDms = letter && letter->value == PointLetter::Value::Dms;
        table.row += QLatin1String(isDms ? "|%13s" : "|%12s ");
    }
    table.title += u'|';
    table.row += u'|';
    table.frame = FrameOf(table.title);
    return table;
}

PointTable PrintTableHeader(const QString& columns, const QString& row) {
    if (row.isEmpty()) return PrintTableHeader(columns);
    PointTable table{.row = row};
    if (!row.contains(u'|')) return table;
    const QString blanks(5, u' ');
    table.title = u'|';
    for (const QChar letter : columns) table.title += blanks + letter.toUpper() + blanks + u'|';
    table.frame = FrameOf(table.title);
    return table;
}

std::vector<SheetPoints> SplitBySheets(int system, int scale, const std::vector<Punkt>& points) {
    std::vector<SheetPoints> sheets;
    QHash<QString, size_t> places;
    for (const Punkt& point : points) {
        const QString sheet = SheetName(system, scale, point.X, point.Y);
        if (!places.contains(sheet)) {
            places.insert(sheet, sheets.size());
            sheets.push_back({sheet, {}});
        }
        sheets[places[sheet]].points.push_back(point);
    }
    return sheets;
}

}  // namespace fieldor
