#pragma once
#include <QTableView>
#include <expected>
#include <functional>
#include <span>
#include <vector>

#include "COMMON/Misc/text/GridRow.h"
#include "PLATFORM/data/Typed.h"

namespace misc {

// A table of texts that the user edits. Rows and columns are counted as in files and settings: row 0 is the header, and
// cells are named column first. Each header cell begins with the format of its column, five characters before the title
// ("X3  rEasting"):
//     1  X Y Z x y z f: a number; i: an integer; else text
//     2  decimals
//     3  z: an edited number is stored as it is shown
//     5  l, c, else aligned to the right
class TNvGrid : public QTableView, public platform::Typed {
    Q_OBJECT
public:
    explicit TNvGrid(QWidget* parent = nullptr);

    QStringList Naglowek() const;
    void SetNaglowek(QStringList header);  // one column for each; titles without a format are those of texts

    int RowCount() const;
    int ColCount() const;
    void SetRowCount(int count);
    void SetColCount(int count);
    QString Cell(int column, int row) const;
    void SetCell(int column, int row, const QString& text);
    QString DspStr(int column, int row) const;  // as it is shown
    int Row() const { return currentIndex().row() + 1; }
    int Col() const { return currentIndex().column(); }
    void GoTo(int column, int row);
    int ColWidth(int column) const;
    void SetColWidth(int column, int pixels);

    bool RowCountChanging = false;     // keys may add and delete rows
    void SetFixedColumn(bool on);      // column 0 stays in sight and isn't edited; so it is at first
    void SetRowIndexDisplay(bool on);  // column 0 shows the row's number and holds nothing
    bool RowIndexDisplay() const { return fRowIndex; }
    enum class Mark { None, Shadow, Red, Green, WholeRow };
    void SetRowSelectionDisplayMode(Mark mode);  // the colour of selected rows in column 0

    // They work on the current row or column.
    void ClearRow();
    void InsRow();
    void DelRow();  // the only data row is just cleared
    void DupeRow();
    void InsCol(const QString& header);
    void DelCol();
    void DupeCol();

    // Puts the data rows, with their marks, into this order; those that are not named go. Each is named once at most.
    void KeepRows(const std::vector<int>& rows);

    // For work on many rows. Rows()[0] is the header; the view learns of a change once, when `change` has ended.
    std::span<const GridRow> Rows() const;
    void ChangeRows(const std::function<void(std::span<GridRow>)>& change);
    void SetRowsFrom(int first, std::vector<GridRow> rows);  // in place of all from `first` on
    void StoreTyped();                                       // ends the editing of a cell
    void Flush() override { StoreTyped(); }
    void ClearGrid();  // one empty data row stays
    bool IsEmpty() const;
    bool GoTo1stEmptyRow(bool allowExpand);  // the one after the last row that holds anything
    void UpdateCol(int column);              // stores its numbers as they are shown, if its format says so

    // Rows that the user marked for commands; -1: the current one.
    bool RowSelected(int row = -1) const;
    void SelectRow(int row = -1) { Select(row, true); }
    void DeselectRow(int row = -1) { Select(row, false); }
    void InvertRowSelection(int row = -1) { Select(row, !RowSelected(row)); }
    void SelectAllRows();
    void DeselectAllRows();
    void InvertRowsSelection();  // of all
    int SelectedRowCount() const;

    int ColIndexByTitle(QStringView title) const;  // whatever the letter case; -1: none
    bool SetCellByTitle(int row, QStringView title, const QString& text);

    // Text files of GridCsv.h. What can't be read changes nothing.
    std::expected<void, QString> ReadCSV(const QString& path) { return ReadCSV2(path, true, true); }
    std::expected<void, QString> ReadCSV2(const QString& path, bool replaceHeader, bool replaceExistData);
    std::expected<void, QString> WriteCSV(const QString& path, bool addHeader, bool addFmtInfo) const;
    // Ask for the file, and tell what went wrong.
    void ImportDlg() { ImportDlg2(true, true); }
    void ImportDlg2(bool replaceHeader, bool replaceExistData);
    void ExportDlg(bool addHeader, bool addFmtInfo);

    // Run in the command guard.
    std::function<void()> OnInsRow, OnDelRow;
    std::function<void(int column, int row)> OnSetEditText;  // after the user changed a cell
    std::function<void()> OnEnter;                           // Enter ended the editing; before the next cell is entered

protected:
    void keyPressEvent(QKeyEvent* event) override;
    using QTableView::edit;
    bool edit(const QModelIndex& cell, EditTrigger trigger, QEvent* event) override;
    void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;

private:
    class Model;
    void ShowFixedColumn();
    void Edited(int column, int row, const QString& text);
    int FirstColumn() const { return fFixed ? 1 : 0; }
    bool RowIsEmpty(int row) const;
    int LastUsedRow() const;
    void Select(int row, bool on);
    void GoOn();

    Model* fModel;
    bool fFixed = true, fRowIndex = false, fScrollIsDue = false;
    Mark fMark = Mark::None;
};

}  // namespace misc
