// The main window's grid, and the frame of the commands that work on its rows.
#include <QApplication>
#include <QComboBox>
#include <QHeaderView>
#include <QToolBar>
#include <QWheelEvent>

#include "APPS/Pointra/core/Systems.h"
#include "APPS/Pointra/sketch/SketchWindow.h"
#include "APPS/Pointra/window/MainWindow.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace pointra {

void TPnMain::SetUpGrid() {
    misc::TNvGrid& grid = StringGrid1;
    grid.setObjectName(u"StringGrid1"_s);
    grid.SetNaglowek({"t    l.p.", "t    Nr", "t    X", "t    Y", "t    H", "t   lKod"});
    grid.SetRowIndexDisplay(true);
    grid.SetRowSelectionDisplayMode(misc::TNvGrid::Mark::WholeRow);
    grid.RowCountChanging = true;
    grid.setAlternatingRowColors(true);
    grid.setFrameShape(QFrame::NoFrame);
    grid.setWordWrap(false);
    grid.horizontalHeader()->setStretchLastSection(true);
    grid.viewport()->installEventFilter(this);
    setCentralWidget(&grid);
    grid.setFocus();
    SetStatus({});

    grid.OnInsRow = grid.OnDelRow = [this] { SetTableModified(); };
    grid.OnSetEditText = [this](int, int) { SetTableModified(); };
    grid.OnEnter = [this] { AutoComplete(); };
    connect(&grid, &QTableView::clicked, this, [this] { SetStatus({}); });
    for (const auto click : {&QHeaderView::sectionPressed, &QHeaderView::sectionDoubleClicked})
        connect(grid.verticalHeader(), click, this, [this](int section) { ClickOrdinal(section + 1); });
}

void TPnMain::ClickOrdinal(int row) {
    const bool range = QApplication::keyboardModifiers().testFlag(Qt::ShiftModifier) && fMouseSelectionRow > 0 &&
                       fMouseSelectionRow < row;
    StringGrid1.ChangeRows([&](std::span<GridRow> rows) {
        for (int each = range ? fMouseSelectionRow + 1 : row; each <= row; ++each) rows[each].selected ^= true;
    });
    if (!range) fMouseSelectionRow = row;
}

void TPnMain::AutoComplete() {
    const int column = StringGrid1.Col(), row = StringGrid1.Row();
    if (!IsChecked(u"MenuItemAutoComplete"_s) || row < 2 || column == kColCode) return;
    const QString above = StringGrid1.Cell(column, row - 1), typed = StringGrid1.Cell(column, row);
    const QString completed = column != kColNr                      ? CompletedCoordinate(above, typed)
                              : typed.isEmpty() && !above.isEmpty() ? misc::IncrementNumberInText(above)
                                                                    : typed;
    if (completed == typed) return;
    StringGrid1.SetCell(column, row, completed);
    SetTableModified();
}

bool TPnMain::eventFilter(QObject* object, QEvent* event) {
    if (object == fSketch && (event->type() == QEvent::Show || event->type() == QEvent::Hide))
        Item(u"MenuItemSketch"_s).setChecked(event->type() == QEvent::Show);
    if (event->type() != QEvent::Wheel || object != StringGrid1.viewport()) return false;
    // The wheel moves the current row, so that a sketch that traces it follows.
    const QPoint turn = static_cast<QWheelEvent*>(event)->angleDelta();
    if (turn.y() == 0) return false;
    StringGrid1.GoTo(StringGrid1.Col(),
                     std::clamp(StringGrid1.Row() + (turn.y() > 0 ? -1 : 1), 1, StringGrid1.RowCount() - 1));
    return true;
}

// ------------------------------------------------------------------------------------------------ commands on rows

RowNumbers TPnMain::Rows(Scope scope) const {
    const TableRows table = Table();
    const bool all = scope == Scope::All || (scope == Scope::SelectedOrAll && StringGrid1.SelectedRowCount() == 0);
    RowNumbers rows;
    for (int row = 1, count = DB.GetCount(); row <= count; ++row)
        if (all || table[row].selected) rows.push_back(row);
    return rows;
}

gis::TStringGridGeoTable& TPnMain::Points(Scope scope) {
    DB.Filtered = scope == Scope::Selected || (scope == Scope::SelectedOrAll && StringGrid1.SelectedRowCount() > 0);
    return DB;
}

int TPnMain::ColumnOfTexts() const { return StringGrid1.Col() == kColNr ? kColNr : kColCode; }

bool TPnMain::MayFill(int column, const RowNumbers& rows) const {
    const auto filled = std::ranges::count_if(rows, [&](int row) { return !Table()[row].Utf8(column).empty(); });
    return filled == 0 ||
           Prompts::The().AskToLose(
               Msg("msgOverwriteColumnQuery", "Kolumna \"%s\" ma już wartości w %s wierszach. Czy je zastąpić?",
                   {QStringList{u"Nr"_s, u"X"_s, u"Y"_s, u"H"_s, u"Kod"_s}[column - kColNr], QString::number(filled)}));
}

void TPnMain::TellLeftOut(const RowNumbers& written) const {
    RowNumbers left = Rows();
    std::erase_if(
        left, [&](int row) { return std::ranges::binary_search(written, row) || Table()[row].From(kColNr).empty(); });
    if (!left.empty())
        Warn(Msg("msgPointsNotExported", "Pominięto punkty, których nie można zapisać w tym formacie: %s",
                 {NamesOf(Table(), left)}));
}

void TPnMain::ChangeRows(const QString& title, const RowNumbers& rows, const std::function<void(GridRow&)>& change) {
    platform::Progress progress(title, std::ssize(rows));
    RowChanges changes;
    changes.reserve(rows.size());
    for (const int row : rows) {
        progress.Step();
        change(changes.emplace_back(row, Table()[row]).second);
    }
    Apply(std::move(changes));
}

void TPnMain::Apply(RowChanges changes) {
    bool changed = false;
    StringGrid1.ChangeRows([&](std::span<GridRow> rows) {
        for (auto& [row, contents] : changes) {
            changed = changed || rows[row].From(kColNr) != contents.From(kColNr);
            rows[row] = std::move(contents);
        }
    });
    if (changed) SetTableModified();
}

void TPnMain::DeleteRows(const RowNumbers& rows) {
    if (rows.empty()) return;
    std::vector<bool> goes(Table().size());
    for (const int row : rows) goes[row] = true;
    RowNumbers kept = Rows(Scope::All);
    std::erase_if(kept, [&](int row) { return goes[row]; });
    StringGrid1.KeepRows(kept);
    SetTableModified();
}

int TPnMain::SelectionMode() const {
    return IsChecked(u"MenuItemModeDeselect"_s) ? kDeselect : IsChecked(u"MenuItemModeInvert"_s) ? kInvert : kSelect;
}

void TPnMain::ApplySelectionMode(const RowNumbers& rows) {
    const int mode = SelectionMode();
    StringGrid1.ChangeRows([&](std::span<GridRow> table) {
        for (const int row : rows) table[row].selected = mode == kInvert ? !table[row].selected : mode == kSelect;
    });
}

void TPnMain::SelectWhere(const std::function<bool(int row)>& meets) {
    RowNumbers rows = Rows(Scope::All);
    platform::Progress progress(Msg("msgSelectingPoints", "Wybieranie punktów"), std::ssize(rows));
    std::erase_if(rows, [&](int row) { return progress.Step(), !meets(row); });
    ApplySelectionMode(rows);
    SetStatus(Msg("msgPointsMeetCriteria", "Kryteria spełniło %s punktów.", {QString::number(rows.size())}));
}

// ------------------------------------------------------------------------------------------------------- searching

void TPnMain::ToggleSearch() {
    auto* bar = findChild<QToolBar*>(u"ToolbarSearch"_s);
    const bool opens = bar->isHidden();
    bar->setVisible(opens);
    SetStatus(opens ? Msg("msgSearchingTable", "Przeszukiwanie tabeli") : QString());
    opens ? fEditFind->setFocus() : StringGrid1.setFocus();
}

void TPnMain::DoFindText(const QString& number) {
    if (fEditFind->findText(number) < 0) {
        fEditFind->insertItem(0, number);
        fEditFind->setCurrentIndex(0);
        fSearchRow = 0;
    }
    const std::string sought = number.toStdString();
    const TableRows table = Table();
    while (++fSearchRow < std::ssize(table)) {
        if (table[fSearchRow].Utf8(kColNr) != sought) continue;
        StringGrid1.GoTo(kColNr, fSearchRow);
        return SetStatus(Msg("msgSearchingTable", "Przeszukiwanie tabeli"));
    }
    fSearchRow = 0;
    SetStatus(Msg("msgSearchingTableCompleted", "Zakończono przeszukiwanie tabeli"));
}

}  // namespace pointra
