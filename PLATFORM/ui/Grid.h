#pragma once
#include <QComboBox>
#include <QLineEdit>
#include <QMenu>
#include <QPointer>
#include <QTableView>
#include <functional>
#include <vector>

#include "PLATFORM/data/GridColumn.h"
#include "PLATFORM/data/Table.h"

namespace platform {

class GridModel;

// One cell about to be painted. The table's fields read as those of its row, so a handler may colour a cell by any of
// them, or replace its text.
struct GridCell {
    Field& field;
    QString text;
    QColor paper, ink;  // invalid: the usual ones
    bool bold = false;
};

// Rows and columns of a table, edited in place. The grid's row is the table's row. Enter and Tab go on to the next
// cell; going down from the last row begins a new one. Only the rows in sight are read.
class DataGrid : public QTableView, public Table::Watcher {
    Q_OBJECT
public:
    struct Column {
        QString field;
        QString title = {};  // empty: the field's label, or its name
        int width = 10;      // characters
        bool visible = true;
        bool readOnly = false;
        QStringList pickList = {};
    };

    // Without columns of its own it shows the table's visible fields.
    explicit DataGrid(Table& table, QWidget* parent = nullptr);
    DataGrid(Table& table, std::vector<Column> columns, QWidget* parent = nullptr);

    void SetColumns(std::vector<Column> columns);
    const std::vector<Column>& Columns() const { return fColumns; }
    int IndexOf(QStringView field) const;     // -1: no such column
    Column& operator[](QStringView field);    // Redraw() after changes
    void Redraw();                            // titles and visibility
    std::vector<GridColumn> ReportColumns();  // what a report prints, as shown
    int Width(QStringView field);             // pixels, of hidden columns too
    void SetWidth(QStringView field, int pixels);

    QString SelectedField() const;
    void SelectField(QStringView field);
    void SetMultiSelect(bool on);
    std::vector<std::int64_t> MarkedRows();  // keys, from the top
    void MarkRows(std::vector<std::int64_t> keys);
    void SetMenu(QMenu* menu);  // of the right button; its shortcuts work in the grid
    bool ReadOnly = false, MayAppend = true;

    // Run in the command guard. An exception in OnColExit or in storing the row keeps the user in the cell.
    std::function<void()> OnEnter, OnExit, OnColEnter, OnColExit, OnDblClick;
    std::function<bool(QKeyEvent&)> OnKeyDown;  // true: used up
    std::function<void(GridCell&)> OnDrawCell;

    void Changed() override;

    // Leaves the cell for another one as the user does. False: something was refused, the grid stays.
    bool GoToCell(int row, int column);
    void GoOn(bool back = false);  // to the next cell that can be edited
    // The user is still typing the row that he has begun, though it may be stored by now.
    bool IsInNewRow() { return Watched->Id() == fNewRow; }
    void StoreNewRow();
    // Of the user, who goes on typing. What he types next must not take the place of a stored row: so one row after the
    // other comes between those that were there, a new row is only emptied, and where the last one was he finds a new
    // one. `insert` puts an empty row before the current one.
    void InsertRow(const std::function<void()>& insert);
    void DeleteRow(const std::function<void()>& erase);
    void CancelRow();
    void BeginEdit(const QString& text = {});
    QLineEdit* Editor() const;  // of the cell being edited

    QSize sizeHint() const override;  // all columns and some twenty rows

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void changeEvent(QEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void updateGeometries() override;
    void scrollContentsBy(int dx, int dy) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    bool focusNextPrevChild(bool) override { return false; }
    void currentChanged(const QModelIndex& now, const QModelIndex& before) override;

private:
    friend class GridModel;
    int PixelsOf(const Column& column) const { return column.width * fCharacter + 8; }
    bool IsOpen() const { return Watched && Watched->IsOpen(); }
    int Rows() const;
    bool MayEdit(int column) const;
    std::vector<int> EditedColumns() const;
    void BeginNewRow();
    bool IsUnchosen() { return fRowAfter != 0 && Watched->Id() == fRowAfter; }
    void Flush() override;
    void StoreCell();
    void EndEdit();
    void PlaceEditor();
    void Leave();
    void Sync();
    void Measure();
    void ShowMarks();
    std::vector<int> MarkedPlaces();
    void Step(int row);

    GridModel* fModel;
    std::vector<Column> fColumns;
    QPointer<QWidget> fEditor;    // a bound edit or combo box
    std::int64_t fEditedRow = 0;  // its key, unless the row is new
    std::int64_t fNewRow = 0;     // that is being typed; 0: it isn't stored yet
    std::int64_t fRowAfter = 0;   // to which Enter has led from a new one
    QPointer<QAction> fInserts;   // the command that puts a row between others
    bool fSyncing = false, fInside = false;
    int fCharacter = 0;  // pixels
    std::vector<std::int64_t> fMarked;
};

}  // namespace platform
