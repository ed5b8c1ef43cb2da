/*
 * Joins the table view to its model and steers editing by keys. What the user types goes from the
 * cell's editor through the model to Edited, which formats and stores it and then calls the
 * owner's handler. Enter closes the editor with a hint that closeEditor recognises, and GoOn then
 * opens the next cell. Rows are counted with the header as row 0 here, while the view's own
 * indexes start at the first data row; GoTo, Row and Col translate between them.
 */
#include "COMMON/Misc/controls/NvGrid.h"

#include <QAbstractButton>
#include <QCoreApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QStyledItemDelegate>
#include <QVBoxLayout>
#include <algorithm>

#include "COMMON/Misc/controls/NvGridModel.h"
#include "PLATFORM/data/Guard.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

// Enter ends the editing at once. Qt waits until the program has time, and puts what is typed meanwhile into this cell.
class PromptDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;
    // Takes only Return and Enter and leaves other events to Qt. The text is committed before the
    // editor closes, since closing alone would drop it; the hint SubmitModelCache is what
    // TNvGrid::closeEditor takes for Enter.
    bool eventFilter(QObject* object, QEvent* event) override {
        const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
        auto* editor = qobject_cast<QWidget*>(object);
        if (!editor || (key != Qt::Key_Return && key != Qt::Key_Enter))
            return QStyledItemDelegate::eventFilter(object, event);
        emit commitData(editor);
        emit closeEditor(editor, SubmitModelCache);
        return true;
    }
};

}  // namespace

TNvGrid::TNvGrid(QWidget* parent) : QTableView(parent), fModel(new Model(*this)) {
    setModel(fModel);
    setItemDelegate(new PromptDelegate(this));
    setSelectionMode(SingleSelection);
    setEditTriggers(DoubleClicked | SelectedClicked | AnyKeyPressed | EditKeyPressed);
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 4);
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    for (QHeaderView* header : {verticalHeader(), horizontalHeader()}) header->setHighlightSections(false);

    // The title of the fixed column.
    auto* corner = findChild<QAbstractButton*>();
    auto* title = new QLabel(corner);
    title->setObjectName(u"title"_s);
    title->setAlignment(Qt::AlignCenter);
    title->setAttribute(Qt::WA_TransparentForMouseEvents);
    auto* fill = new QVBoxLayout(corner);
    fill->setContentsMargins({});
    fill->addWidget(title);
    // The corner shows the title of column 0, and each header change refreshes it. Equal minimum
    // and maximum widths mean that a width was fixed; otherwise the column is kept at least as
    // wide as its title and two characters.
    connect(fModel, &QAbstractItemModel::headerDataChanged, title, [this, title] {
        title->setText(DspStr(0, 0));
        QHeaderView& column = *verticalHeader();
        const bool isSet = column.minimumWidth() == column.maximumWidth();  // by SetColWidth()
        if (!isSet) column.setMinimumWidth(title->sizeHint().width() + 2 * fontMetrics().averageCharWidth());
    });
    ShowFixedColumn();
}

// Column 0 appears either as the vertical header or as an ordinary column, never as both. When the
// current cell is hidden by this, or there is none, the first visible column becomes current;
// min() keeps a table of one column in range, and max() turns row 0, which stands for no current
// cell, into 1.
void TNvGrid::ShowFixedColumn() {
    verticalHeader()->setVisible(fFixed);
    setColumnHidden(0, fFixed);
    if (isColumnHidden(Col()) || !currentIndex().isValid())
        GoTo(std::min(FirstColumn(), ColCount() - 1), std::max(Row(), 1));
    fModel->AllChanged();
}

void TNvGrid::SetFixedColumn(bool on) {
    fFixed = on;
    ShowFixedColumn();
}

void TNvGrid::SetRowIndexDisplay(bool on) {
    fRowIndex = on;
    fModel->AllChanged();
}

void TNvGrid::SetRowSelectionDisplayMode(Mark mode) {
    fMark = mode;
    fModel->AllChanged();
}

QStringList TNvGrid::Naglowek() const { return fModel->Cells(0); }

void TNvGrid::SetNaglowek(QStringList header) {
    SetColCount(int(header.size()));
    for (int column = 0; column < header.size(); ++column) fModel->rows[0].SetText(column, WithFormat(header[column]));
    fModel->AllChanged();
}

int TNvGrid::RowCount() const { return int(fModel->rows.size()); }
int TNvGrid::ColCount() const { return fModel->columnCount(); }
// The header and one data row remain, whatever the count.
void TNvGrid::SetRowCount(int count) { fModel->Resize(std::max(count, 2)); }

// Columns come and go at the right end: from 2 to 5, three are inserted at 2; from 5 to 3, two are
// removed at 3. A count of 0 changes nothing, so an empty header leaves the columns as they are.
void TNvGrid::SetColCount(int count) {
    const int before = ColCount();
    if (count > before) fModel->InsertColumns(before, count - before);
    if (count < before && count > 0) fModel->RemoveColumns(count, before - count);
}

// Col() is -1 without a current cell, and that gives an empty text. A row out of range throws.
QString TNvGrid::Cell(int column, int row) const { return column < 0 ? QString() : fModel->rows.at(row).Text(column); }

void TNvGrid::SetCell(int column, int row, const QString& text) {
    if (column < 0 || column >= ColCount()) throw std::out_of_range("TNvGrid::SetCell");
    fModel->rows.at(row).SetText(column, row == 0 ? WithFormat(text) : text);
    // The header holds the format of its column, so a change there can alter how every row is
    // shown.
    row == 0 ? fModel->AllChanged() : fModel->Changed(row, column, column);
}

// The header loses its format prefix: "X3  rEasting" is shown as "Easting". Data cells are
// formatted by the header of their column, except for the row numbers, which are not stored at
// all.
QString TNvGrid::DspStr(int column, int row) const {
    if (row == 0) return Cell(column, 0).mid(kFormat);
    if (column == 0 && fRowIndex) return QString::number(row);
    return Formatted(Cell(column, row), Cell(column, 0));
}

// The model's setData ends here. With z as third character of the header, the text is rounded to
// its shown form before the comparison, so typing a number that is shown alike neither stores it
// nor calls OnSetEditText.
void TNvGrid::Edited(int column, int row, const QString& text) {
    const QString header = Cell(column, 0);
    const QString stored = header[2] == u'z' ? Formatted(text, header) : text;
    if (stored == Cell(column, row)) return;
    SetCell(column, row, stored);
    if (OnSetEditText) platform::Guard([&] { OnSetEditText(column, row); });
}

void TNvGrid::UpdateCol(int column) {
    const QString header = Cell(column, 0);
    if (header[2] != u'z') return;
    // Writes to the rows directly: SetCell would notify the view once for each row.
    for (int row = 1; row < RowCount(); ++row) fModel->rows[row].SetText(column, Formatted(Cell(column, row), header));
    fModel->AllChanged();
}

void TNvGrid::GoTo(int column, int row) { setCurrentIndex(fModel->index(row - 1, column)); }

int TNvGrid::ColWidth(int column) const {
    return column == 0 && fFixed ? verticalHeader()->width() : columnWidth(column);
}

void TNvGrid::SetColWidth(int column, int pixels) {
    // A fixed width sets minimum and maximum alike, by which the title's handler in the
    // constructor knows to leave it.
    if (column == 0 && fFixed)
        verticalHeader()->setFixedWidth(pixels);
    else
        setColumnWidth(column, pixels);
}

// ------------------------------------------------------------------------------------------------------------ keys

void TNvGrid::keyPressEvent(QKeyEvent* event) {
    const bool changing = RowCountChanging && event->modifiers() == Qt::ControlModifier;
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (event->key() == Qt::Key_F5) {
        InvertRowSelection();
        // Steps down after marking, so that repeated F5 marks row after row; the last row is not
        // left.
        GoTo(Col(), std::min(Row() + 1, RowCount() - 1));
    } else if (changing && event->key() == Qt::Key_W) {
        InsRow();
    } else if (changing && event->key() == Qt::Key_K) {
        DelRow();
    } else if (enter && state() != EditingState) {
        edit(currentIndex());
    } else {
        // The row has to exist before the view handles the key, which then moves into it.
        if (event->key() == Qt::Key_Down && RowCountChanging && Row() == RowCount() - 1) SetRowCount(RowCount() + 1);
        QTableView::keyPressEvent(event);
    }
}

// A click on the current cell opens it once no second click has come. What is typed before that is meant for it, too,
// and would otherwise search for another row and go on there.
bool TNvGrid::edit(const QModelIndex& cell, EditTrigger trigger, QEvent* event) {
    if (QTableView::edit(cell, trigger, event)) return true;
    if (trigger != AnyKeyPressed || !QTableView::edit(cell, DoubleClicked, nullptr)) return false;
    // The key that opened the editor goes to it as well, or the first character typed would be
    // lost.
    QCoreApplication::sendEvent(indexWidget(cell), event);
    return true;
}

void TNvGrid::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) {
    // The view gives the same hint when the current row has changed meanwhile.
    const bool isEnter = hint == QAbstractItemDelegate::SubmitModelCache && editor == indexWidget(currentIndex());
    // Tab goes on to the next row, as Enter does: what is typed next would replace this cell's text.
    const bool isAtEnd = Row() == RowCount() - 1 && Col() == ColCount() - 1;
    // The view looks for the next cell while closing, so the new row must be there before.
    if (hint == QAbstractItemDelegate::EditNextItem && isAtEnd && RowCountChanging) SetRowCount(RowCount() + 1);
    QTableView::closeEditor(editor, hint);
    if (!isEnter) return;
    if (OnEnter) platform::Guard(OnEnter);
    GoOn();
}

// Commits and closes without a hint, so the current cell stays where it is and OnEnter isn't
// called. Without an open editor nothing happens.
void TNvGrid::StoreTyped() {
    QWidget* editor = state() == EditingState ? indexWidget(currentIndex()) : nullptr;
    if (!editor) return;
    commitData(editor);
    closeEditor(editor, QAbstractItemDelegate::NoHint);
}

// Goes one cell to the right, or from the last column to the first editable one of the next row:
// with three columns and column 0 fixed, from column 2 of row 4 to column 1 of row 5. In the last
// row of a table that can't grow, it starts again in the same row.
void TNvGrid::GoOn() {
    if (Col() < ColCount() - 1) {
        GoTo(Col() + 1, Row());
    } else {
        if (Row() == RowCount() - 1 && RowCountChanging) SetRowCount(RowCount() + 1);
        GoTo(FirstColumn(), std::min(Row() + 1, RowCount() - 1));
    }
    edit(currentIndex());
}

}  // namespace misc
