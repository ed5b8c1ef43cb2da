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
    fModel->rows[Row()] = {fModel->Blank()};
    fModel->Changed(Row());
}

void TNvGrid::InsRow() {
    const int column = Col(), row = Row();
    fModel->InsertRow(row);
    GoTo(column, row);
    Run(OnInsRow);
}

void TNvGrid::DelRow() {
    if (RowCount() < 3) return ClearRow();
    const int column = Col(), row = Row();
    fModel->RemoveRow(row);
    GoTo(column, std::min(row, RowCount() - 1));
    Run(OnDelRow);
}

void TNvGrid::DupeRow() {
    InsRow();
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
    for (auto& row : fModel->rows) row.cells[column] = row.cells[column + 1];
    fModel->AllChanged();
}

void TNvGrid::DelCol() {
    const int column = Col(), row = Row();
    if (ColCount() < 2) {
        for (auto& each : fModel->rows) each.cells[column].clear();
        return SetCell(column, 0, {});
    }
    fModel->RemoveColumns(column, 1);
    GoTo(std::min(column, ColCount() - 1), row);
}

void TNvGrid::KeepRows(const std::vector<int>& rows) {
    const int column = Col(), current = Row();
    std::vector<Model::Row> kept{fModel->rows[0]};
    for (const int row : rows) kept.push_back(fModel->rows.at(row));
    if (rows.empty()) kept.push_back({fModel->Blank()});
    fModel->Resize(int(kept.size()));
    fModel->rows = std::move(kept);
    fModel->AllChanged();
    GoTo(column, std::clamp(current, 1, RowCount() - 1));
}

void TNvGrid::ClearGrid() {
    SetRowCount(2);
    GoTo(Col(), 1);
    ClearRow();
}

bool TNvGrid::RowIsEmpty(int row) const {
    const QStringList& cells = fModel->rows[row].cells;
    return std::all_of(cells.begin() + (fRowIndex ? 1 : 0), cells.end(), [](const QString& c) { return c.isEmpty(); });
}

int TNvGrid::LastUsedRow() const {
    int row = RowCount() - 1;
    while (row > 0 && RowIsEmpty(row)) --row;
    return row;
}

bool TNvGrid::IsEmpty() const {
    return std::all_of(fModel->rows.begin() + 1, fModel->rows.end(), [this](const Model::Row& row) {
        return std::all_of(row.cells.begin() + FirstColumn(), row.cells.end(),
                           [](const QString& c) { return c.isEmpty(); });
    });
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
    if (!std::exchange(fScrollIsDue, true))
        QTimer::singleShot(0, this, [this] {
            fScrollIsDue = false;
            scrollTo(currentIndex());
        });
    return true;
}

int TNvGrid::ColIndexByTitle(QStringView title) const {
    const QStringList& header = fModel->rows[0].cells;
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

int TNvGrid::SelectedRowCount() const {
    return int(
        std::count_if(fModel->rows.begin() + 1, fModel->rows.end(), [](const auto& row) { return row.selected; }));
}

}  // namespace misc
