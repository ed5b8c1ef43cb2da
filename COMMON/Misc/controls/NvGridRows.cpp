/*
 * Works on whole rows and columns of the grid: inserting, deleting, copying, reordering and
 * marking them, and finding the used ones. Methods that change the shape first note the current
 * cell, because the view moves it along with the data, and go back to that place afterwards. Bulk
 * work writes straight into the model's rows and notifies the view once at the end. KeepRows and
 * SetRowsFrom together serve for sorting and filtering.
 */
#include <QTimer>
#include <algorithm>

#include "COMMON/Misc/controls/NvGridModel.h"
#include "PLATFORM/data/Guard.h"

namespace misc {
namespace {

void Run(const std::function<void()>& event) {
    if (event) platform::Guard(event);
}

}  // namespace

void TNvGrid::ClearRow() {
    fModel->rows[Row()] = GridRow();
    fModel->Changed(Row());
}

// The new row takes the place of the current one. The view's current cell moves down with the old
// row, hence the GoTo back to the new row before OnInsRow runs.
void TNvGrid::InsRow() {
    const int column = Col(), row = Row();
    fModel->InsertRow(row);
    GoTo(column, row);
    Run(OnInsRow);
}

void TNvGrid::DelRow() {
    // With the header and a single data row left, the row is only emptied, and OnDelRow isn't
    // called.
    if (RowCount() < 3) return ClearRow();
    const int column = Col(), row = Row();
    fModel->RemoveRow(row);
    // After the last row is deleted, the one above becomes current: with row 4 of 5 gone, four
    // remain and min(4, 3) gives 3.
    GoTo(column, std::min(row, RowCount() - 1));
    Run(OnDelRow);
}

void TNvGrid::DupeRow() {
    InsRow();
    // InsRow made the empty row current, so the original lies right below it. OnInsRow has run by
    // now and saw the row still empty.
    fModel->rows[Row()] = fModel->rows[Row() + 1];
    fModel->Changed(Row());
}

void TNvGrid::InsCol(const QString& header) {
    const int column = Col(), row = Row();
    fModel->InsertColumns(column, 1);
    SetCell(column, 0, header);
    GoTo(column, row);
}

void TNvGrid::DupeCol() {
    const int column = Col();
    InsCol(Cell(column, 0));
    // The original column has moved one to the right. The loop covers the header as well.
    for (auto& row : fModel->rows) row.SetText(column, row.Text(column + 1));
    fModel->AllChanged();
}

void TNvGrid::DelCol() {
    const int column = Col(), row = Row();
    // The last column is emptied and not removed. SetCell then gives its header a format again and
    // notifies the view.
    if (ColCount() < 2) {
        for (auto& each : fModel->rows) each.SetUtf8(column, {});
        return SetCell(column, 0, {});
    }
    fModel->RemoveColumns(column, 1);
    GoTo(std::min(column, ColCount() - 1), row);
}

// Rows are rearranged where they stand: the memory for a second million of them costs more than moving them.
static void CloseRanks(std::span<GridRow> rows, const std::vector<int>& kept) {
    // Needs ascending rows: a place is then never behind the row it takes, and no row still to
    // come is moved. For {2, 4}, 1 swaps with 2, then 2 with 4; the dropped rows end up behind the
    // kept ones.
    for (int place = 1; const int row : kept) std::swap(rows[place++], rows[row]);
}

// Permute needs every row exactly once, so the dropped ones follow: of five rows with {3, 1} named
// comes {0, 3, 1, 2, 4}.
static std::vector<int> WithTheRestBehind(const std::vector<int>& rows, const std::vector<bool>& named) {
    std::vector<int> all{0};  // the header
    all.reserve(named.size());
    all.insert(all.end(), rows.begin(), rows.end());
    for (int row = 1; row < std::ssize(named); ++row)
        if (!named[row]) all.push_back(row);
    return all;
}

// Each place gets the row that `source` names for it, one cycle after another.
static void Permute(std::span<GridRow> rows, std::vector<int> source) {
    // With {0, 3, 1, 2}, row 1 is set aside, place 1 gets row 3, place 3 gets row 2, and place 2
    // gets the one set aside. A finished place names itself in `source`, so later rounds skip it.
    for (int first = 0; first < std::ssize(source); ++first) {
        if (source[first] == first) continue;
        GridRow displaced = std::move(rows[first]);
        int place = first;
        while (source[place] != first) {
            rows[place] = std::move(rows[source[place]]);
            place = std::exchange(source[place], int(place));
        }
        rows[place] = std::move(displaced);
        source[place] = place;
    }
}

void TNvGrid::KeepRows(const std::vector<int>& rows) {
    std::vector<bool> named(RowCount());
    for (const int row : rows) {
        // All rows are checked before the first one moves, so a wrong or repeated number throws
        // with the grid unchanged.
        if (row < 1 || row >= std::ssize(named) || named[row]) throw std::out_of_range("TNvGrid::KeepRows");
        named[row] = true;
    }
    if (std::ranges::is_sorted(rows))
        CloseRanks(fModel->rows, rows);
    else
        Permute(fModel->rows, WithTheRestBehind(rows, named));
    // Drops what lies behind the kept rows; if none were kept, one empty row takes their place.
    SetRowsFrom(int(rows.size()) + 1, {});
}

void TNvGrid::SetRowsFrom(int first, std::vector<GridRow> rows) {
    const int column = Col(), current = Row();
    if (first == 1 && rows.empty()) rows.emplace_back();
    fModel->Resize(first + int(rows.size()));
    std::ranges::move(rows, fModel->rows.begin() + first);
    fModel->AllChanged();
    GoTo(column, std::clamp(current, 1, RowCount() - 1));
}

std::span<const GridRow> TNvGrid::Rows() const { return fModel->rows; }

void TNvGrid::ChangeRows(const std::function<void(std::span<GridRow>)>& change) {
    // The guard notifies the view even when `change` throws halfway. A span can't grow or shrink,
    // so the number of rows stays what the view knows.
    const auto tell = qScopeGuard([this] { fModel->AllChanged(); });
    change(fModel->rows);
}

void TNvGrid::ClearGrid() {
    SetRowCount(2);
    GoTo(Col(), 1);
    ClearRow();
}

bool TNvGrid::RowIsEmpty(int row) const { return fModel->rows[row].From(fRowIndex ? 1 : 0).empty(); }

// Gives 0, the header, when no data row holds anything, so the row after it is always the first
// free one.
int TNvGrid::LastUsedRow() const {
    int row = RowCount() - 1;
    while (row > 0 && RowIsEmpty(row)) --row;
    return row;
}

// Texts in a fixed column 0 don't count here.
bool TNvGrid::IsEmpty() const {
    return std::ranges::all_of(Rows().subspan(1),
                               [this](const GridRow& row) { return row.From(FirstColumn()).empty(); });
}

bool TNvGrid::GoTo1stEmptyRow(bool allowExpand) {
    const int row = LastUsedRow() + 1;
    if (row == RowCount()) {
        if (!allowExpand) return false;
        SetRowCount(row + 1);
    }
    // Tables are filled this way row by row, and scrolling lays out the whole view: once at the end is enough.
    setAutoScroll(false);
    GoTo(Col(), row);
    setAutoScroll(true);
    // Only the first call sets the timer; later ones find the flag set. The scrolling happens when
    // events are next handled and goes to the cell that is current by then.
    if (!std::exchange(fScrollIsDue, true))
        QTimer::singleShot(0, this, [this] {
            fScrollIsDue = false;
            scrollTo(currentIndex());
        });
    return true;
}

// Of columns with the same title, the leftmost is found.
int TNvGrid::ColIndexByTitle(QStringView title) const {
    const QStringList header = Naglowek();
    for (int column = 0; column < header.size(); ++column)
        if (QStringView(header[column]).mid(kFormat).compare(title, Qt::CaseInsensitive) == 0) return column;
    return -1;
}

bool TNvGrid::SetCellByTitle(int row, QStringView title, const QString& text) {
    const int column = ColIndexByTitle(title);
    if (column >= 0) SetCell(column, row < 0 ? Row() : row, text);
    return column >= 0;
}

// -------------------------------------------------------------------------------------------------- selected rows

bool TNvGrid::RowSelected(int row) const { return fModel->rows.at(row < 0 ? Row() : row).selected; }

void TNvGrid::Select(int row, bool on) {
    if (row < 0) row = Row();
    fModel->rows.at(row).selected = on;
    fModel->Changed(row);
}

void TNvGrid::SelectAllRows() {
    for (auto& row : fModel->rows) row.selected = true;
    fModel->AllChanged();
}

void TNvGrid::DeselectAllRows() {
    for (auto& row : fModel->rows) row.selected = false;
    fModel->AllChanged();
}

void TNvGrid::InvertRowsSelection() {
    for (auto& row : fModel->rows) row.selected = !row.selected;
    fModel->AllChanged();
}

// Starts behind the header, which the methods for all rows mark along with the others.
int TNvGrid::SelectedRowCount() const {
    return int(
        std::count_if(fModel->rows.begin() + 1, fModel->rows.end(), [](const auto& row) { return row.selected; }));
}

}  // namespace misc
