/*
 * Holds the grid's rows, header included, and presents them to Qt's views. A view's row is one
 * less than the index in `rows`, and column 0 is also given out as the vertical header. The model
 * stores raw texts and asks the grid for the shown ones; edits go back to the grid, which formats
 * them. Changes in the number of rows or columns have to go through the methods here, which
 * announce them to the views; code that writes into `rows` itself calls Changed or AllChanged
 * afterwards.
 */
#pragma once
#include "COMMON/Misc/controls/ColumnFormat.h"
#include "COMMON/Misc/controls/NvGrid.h"

namespace misc {

// The header is its row 0, which views know as their header: their rows are one less.
class TNvGrid::Model : public QAbstractTableModel {
public:
    explicit Model(TNvGrid& grid) : QAbstractTableModel(&grid), fGrid(grid) {}

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(rows.size()) - 1; }
    int columnCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : columns; }
    QVariant data(const QModelIndex& index, int role) const override {
        return Shown(index.column(), index.row() + 1, role);
    }
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
        // The vertical header gets column 0 through the same path as cells, so alignment and mark
        // colour show there, too.
        if (orientation == Qt::Vertical) return Shown(0, section + 1, role);
        return role == Qt::DisplayRole ? fGrid.DspStr(section, 0) : QVariant();
    }
    Qt::ItemFlags flags(const QModelIndex& index) const override {
        // Row numbers are computed, so column 0 can't be edited while it shows them, even when it
        // isn't fixed.
        const bool fixed = index.column() == 0 && (fGrid.fFixed || fGrid.fRowIndex);
        return Qt::ItemIsSelectable | Qt::ItemIsEnabled | (fixed ? Qt::NoItemFlags : Qt::ItemIsEditable);
    }
    bool setData(const QModelIndex& index, const QVariant& value, int) override {
        fGrid.Edited(index.column(), index.row() + 1, value.toString());
        return true;
    }

    // `count` includes the header, while Qt is told view rows: from 3 to 5, rows 2 to 3 are
    // inserted; from 5 to 3, rows 2 to 3 are removed. An equal count announces nothing.
    void Resize(int count) {
        const int before = int(rows.size());
        if (count > before) {
            beginInsertRows({}, before - 1, count - 2);
            rows.resize(count);
            endInsertRows();
        } else if (count < before) {
            beginRemoveRows({}, count - 1, before - 2);
            rows.resize(count);
            endRemoveRows();
        }
    }
    // `at` counts the header, so it must be 1 or more; the new row takes this place and pushes the
    // former one down.
    void InsertRow(int at) {
        beginInsertRows({}, at - 1, at - 1);
        rows.insert(rows.begin() + at, GridRow());
        endInsertRows();
    }
    void RemoveRow(int at) {
        beginRemoveRows({}, at - 1, at - 1);
        rows.erase(rows.begin() + at);
        endRemoveRows();
    }
    void InsertColumns(int at, int count) {
        beginInsertColumns({}, at, at + count - 1);
        // New header cells get the format of an empty title, as the grid reads the format from the
        // header's first characters. Data cells start empty.
        const std::string title = WithFormat({}).toStdString();
        for (GridRow& row : rows) row.InsertCells(at, count, &row == &rows[0] ? title : std::string());
        // The count changes between begin and end, since the views ask for it again as soon as the
        // end is announced.
        columns += count;
        endInsertColumns();
    }
    void RemoveColumns(int at, int count) {
        beginRemoveColumns({}, at, at + count - 1);
        for (GridRow& row : rows) row.RemoveCells(at, count);
        columns -= count;
        endRemoveColumns();
    }
    QStringList Cells(int row) const { return rows[row].Texts(columns); }

    // After changes of `rows` themselves.
    void Changed(int row) { Changed(row, 0, columnCount() - 1); }
    // For data rows only: row 0 would give the invalid view row -1. Column 0 may stand in the
    // vertical header, which listens to a signal of its own.
    void Changed(int row, int first, int last) {
        emit dataChanged(index(row - 1, first), index(row - 1, last));
        if (first == 0) emit headerDataChanged(Qt::Vertical, row - 1, row - 1);
    }
    // Tells of new contents, not of a new shape. The signal for the vertical header also refreshes
    // the title in the corner.
    void AllChanged() {
        emit dataChanged(index(0, 0), index(rowCount() - 1, columnCount() - 1));
        emit headerDataChanged(Qt::Vertical, 0, rowCount() - 1);
        emit headerDataChanged(Qt::Horizontal, 0, columnCount() - 1);
    }

    int columns = 2;
    std::vector<GridRow> rows{GridRow{"t    ", "t    "}, GridRow()};

private:
    QVariant Shown(int column, int row, int role) const {
        switch (role) {
            case Qt::DisplayRole:
                return fGrid.DspStr(column, row);
            case Qt::EditRole:
                // The editor opens with the stored text, which may have more decimals than the
                // cell shows.
                return rows[row].Text(column);
            case Qt::TextAlignmentRole:
                return int(AlignmentOf(rows[0].Text(column)));
            case Qt::BackgroundRole:
                // An empty variant leaves the view's usual background. Except with WholeRow, only
                // column 0 carries the mark.
                return (column == 0 || fGrid.fMark == Mark::WholeRow) && rows[row].selected ? MarkColour() : QVariant();
            default:
                return {};
        }
    }
    QVariant MarkColour() const {
        switch (fGrid.fMark) {
            case Mark::Shadow:
                return fGrid.palette().brush(QPalette::Mid);
            case Mark::Red:
                return QBrush(Qt::red);
            case Mark::Green:
                return QBrush(Qt::green);
            case Mark::WholeRow:
                return QBrush(QColor(217, 70, 239, 70));  // shines through: for light and dark palettes
            case Mark::None:
                break;
        }
        return {};
    }

    TNvGrid& fGrid;
};

}  // namespace misc
