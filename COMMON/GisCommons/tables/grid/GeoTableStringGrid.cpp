#include "COMMON/GisCommons/tables/grid/GeoTableStringGrid.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QPointer>

namespace gis {
namespace {

class TitledRows : public GeoTableRows {
public:
    explicit TitledRows(misc::TNvGrid& grid) : fGrid(&grid) {}
    int Count() const override { return fGrid ? fGrid->RowCount() - 1 : 0; }

    TGeoPoint Read(int row) const override {
        misc::GridRow cells;
        for (int column = kColNr; column <= kColCode; ++column) cells.SetText(column, fGrid->Cell(Find(column), row));
        return PointOf(cells);
    }

    bool Write(const TGeoPoint& point) override {
        if (!fGrid) return false;
        const int row = RowFor(point.name);
        const misc::GridRow cells = RowOf(point, {3, 3});
        for (int column = kColNr; column <= kColCode; ++column)
            if (const int own = Find(column); own >= 0) fGrid->SetCell(own, row, cells.Text(column));
        return true;
    }

private:
    int Find(int column) const {
        static const QStringList kTitles[] = {
            {"Nr", "Numer", "Number", "No"}, {"X"}, {"Y"}, {"H", "Z"}, {"Code", "Kod"}};
        for (const QString& title : kTitles[column - kColNr])
            if (const int found = fGrid->ColIndexByTitle(title); found >= 0) return found;
        return -1;
    }

    int RowFor(const QString& name) {
        const int numbers = Find(kColNr);
        for (int row = 1; row <= Count(); ++row)
            if (fGrid->Cell(numbers, row) == name) return row;
        fGrid->GoTo1stEmptyRow(true);
        return fGrid->Row();
    }

    QPointer<misc::TNvGrid> fGrid;
};

}  // namespace

int TStringGridGeoTable::GetCount() const {
    const auto rows = Grid.Rows();
    return rows.size() == 2 && rows[1].From(kColNr).empty() ? 0 : int(rows.size()) - 1;
}

bool TStringGridGeoTable::First() {
    fIndex = 1;
    return GetCount() > 0 && (!Filtered || GetSelected(1) || Next());
}

bool TStringGridGeoTable::Next() {
    for (const int count = GetCount(); fIndex < count;)
        if (++fIndex; !Filtered || GetSelected(fIndex)) return true;
    return false;
}

void TStringGridGeoTable::SetSelected(int index, bool selected) {
    selected ? Grid.SelectRow(index) : Grid.DeselectRow(index);
}

std::optional<TGeoPoint> TStringGridGeoTable::GetPoint() const {
    return fIndex >= 1 && fIndex < Grid.RowCount() ? std::optional(PointOf(Grid.Rows()[fIndex])) : std::nullopt;
}

std::optional<TGeoPoint> TStringGridGeoTable::GetPointByName(const QString& name) {
    const std::string sought = name.toStdString();
    for (const misc::GridRow& row : Grid.Rows().subspan(1, GetCount()))
        if (row.Utf8(kColNr) == sought) return PointOf(row);
    return {};
}

bool TStringGridGeoTable::AddPoint(const TGeoPoint& point) {
    Grid.SetRowsFrom(GetCount() + 1, {RowOf(point, decimals)});
    return true;
}

void TStringGridGeoTable::Write(int column, double value) {
    misc::GridRow cells;
    SetCoordinate(cells, column, value, decimals.Of(column));
    Grid.SetCell(column, fIndex, cells.Text(column));
}

std::unique_ptr<GeoTableRows> TitledColumns(misc::TNvGrid& grid) { return std::make_unique<TitledRows>(grid); }

std::expected<void, QString> ImportFromClipboard(TGeoTable& table) {
    return table.ImportText(QGuiApplication::clipboard()->text());
}

}  // namespace gis
