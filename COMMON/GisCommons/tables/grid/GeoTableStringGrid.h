#pragma once
#include "COMMON/GisCommons/tables/GeoTable.h"
#include "COMMON/GisCommons/tables/PointRow.h"
#include "COMMON/Misc/controls/NvGrid.h"

namespace gis {

// The points in a grid whose columns are those of PointColumn. The cursor is the table's own, not the grid's.
class TStringGridGeoTable : public TAbstractIndexedSelectableGeoTable {
public:
    explicit TStringGridGeoTable(misc::TNvGrid& grid) : Grid(grid) {}

    misc::TNvGrid& Grid;
    bool Filtered = true;  // First() and Next() visit only the selected rows
    Decimals decimals;     // of what is written from now on

    bool First() override;
    bool Next() override;
    bool Last() override { return false; }
    bool Prior() override { return false; }
    void Delete() override {}
    void Clear() override {}
    int GetIndex() const override { return fIndex; }
    void SetIndex(int index) override { fIndex = index; }
    int GetCount() const override;  // a single empty row is none
    bool IsEmpty() const override { return Grid.IsEmpty(); }
    bool GetSelected(int index) const override { return Grid.RowSelected(index); }
    void SetSelected(int index, bool selected) override;

    std::optional<TGeoPoint> GetPoint() const override;
    std::optional<TGeoPoint> GetPointByName(const QString& name) override;  // the cursor stays
    bool AddPoint(const TGeoPoint& point) override;

    // Cells of the row at the cursor.
    void SetPtName(const QString& name) { Grid.SetCell(kColNr, fIndex, name); }
    void SetPtCode(const QString& code) { Grid.SetCell(kColCode, fIndex, code); }
    void SetPtN(double value) { Write(kColX, value); }
    void SetPtE(double value) { Write(kColY, value); }
    void SetPtZ(double value) { Write(kColH, value); }

private:
    void Write(int column, double value);

    int fIndex = 1;
};

// For TGeoTable::NvGrid: any grid, whose columns are found by their titles. A point replaces the one of its number.
std::unique_ptr<GeoTableRows> TitledColumns(misc::TNvGrid& grid);

std::expected<void, QString> ImportFromClipboard(TGeoTable& table);

}  // namespace gis
