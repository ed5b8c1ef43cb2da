#include "PLATFORM/ui/Grid.h"

#include <QApplication>
#include <QClipboard>
#include <QHeaderView>
#include <QKeyEvent>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QScreen>
#include <QScrollBar>
#include <algorithm>
#include <unordered_set>

#include "PLATFORM/ui/BoundChoices.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/GiveUpPress.h"
#include "PLATFORM/ui/HouseStyle.h"

namespace platform {

// What is in sight, as texts. A row is read when it is first painted and forgotten when the table says so.
class GridModel : public QAbstractTableModel {
public:
    explicit GridModel(DataGrid& grid) : QAbstractTableModel(&grid), fGrid(grid) {}

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : fRows; }
    int columnCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(fGrid.fColumns.size());
    }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    bool setHeaderData(int section, Qt::Orientation, const QVariant& hint, int role) override {
        if (role == Qt::ToolTipRole) fHints[section] = hint;
        return role == Qt::ToolTipRole;
    }
    std::int64_t IdSeen(int row) const;

    void Update(int rows) {
        fSeen.clear();
        if (rows > fRows) {
            beginInsertRows({}, fRows, rows - 1);
            fRows = rows;
            endInsertRows();
        } else if (rows < fRows) {
            beginRemoveRows({}, rows, fRows - 1);
            fRows = rows;
            endRemoveRows();
        }
    }
    void ColumnsChanged() {
        beginResetModel();
        fSeen.clear();
        endResetModel();
    }

private:
    struct Shown {
        QString text;
        QColor paper, ink;
        bool bold = false, right = false;
    };
    struct Seen {
        std::int64_t id = 0;
        std::vector<Shown> cells;
    };
    const std::vector<Shown>& Row(int row) const;
    std::vector<Shown> Read() const;

    DataGrid& fGrid;
    int fRows = 0;
    mutable QHash<int, Seen> fSeen;
    QHash<int, QVariant> fHints;  // of the columns' titles
};

std::vector<GridModel::Shown> GridModel::Read() const {
    std::vector<Shown> shown;
    for (const auto& column : fGrid.fColumns) {
        Field& field = (*fGrid.Watched)[column.field];
        GridCell cell{field, field.DisplayText(), {}, {}};
        if (fGrid.OnDrawCell) fGrid.OnDrawCell(cell);
        shown.push_back({cell.text, cell.paper, cell.ink, cell.bold, field.type() != Field::Type::Text});
    }
    return shown;
}

const std::vector<GridModel::Shown>& GridModel::Row(int row) const {
    if (const auto at = fSeen.constFind(row); at != fSeen.constEnd()) return at->cells;
    if (fSeen.size() > 2000) fSeen.clear();
    Seen seen;
    // Painting can't ask or tell: a row that can't be computed shows so, and says why when it is edited.
    try {
        seen.id = fGrid.Watched->IdAt(row);
        fGrid.Watched->Peek(row, [&] { seen.cells = Read(); });
    } catch (...) {
        seen.cells.assign(fGrid.fColumns.size(), {QStringLiteral("?"), {}, {}});
    }
    return fSeen.insert(row, std::move(seen))->cells;
}

// The table may hold other rows already, which the user sees after his next event only.
std::int64_t GridModel::IdSeen(int row) const {
    const auto at = fSeen.constFind(row);
    return at == fSeen.constEnd() ? fGrid.Watched->IdAt(row) : at->id;
}

QVariant GridModel::data(const QModelIndex& index, int role) const {
    if (!fGrid.IsOpen() || !index.isValid() || index.row() >= fRows) return {};  // Ctrl+C asks for no cell too
    if (role != Qt::DisplayRole && role != Qt::BackgroundRole && role != Qt::ForegroundRole && role != Qt::FontRole &&
        role != Qt::TextAlignmentRole)
        return {};
    const Shown& cell = Row(index.row())[index.column()];
    switch (role) {
        case Qt::DisplayRole:
            return cell.text;
        case Qt::BackgroundRole:
            return cell.paper.isValid() ? QVariant(Wash(cell.paper)) : QVariant();
        case Qt::ForegroundRole:
            return cell.ink.isValid() ? QVariant(cell.ink) : QVariant();
        case Qt::TextAlignmentRole:
            return int((cell.right ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignVCenter);
        default: {
            if (!cell.bold) return {};
            QFont font = fGrid.font();
            font.setBold(true);
            return font;
        }
    }
}

QVariant GridModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation == Qt::Horizontal && role == Qt::ToolTipRole) return fHints.value(section);
    if (orientation == Qt::Horizontal)
        return role == Qt::DisplayRole ? QVariant(fGrid.fColumns[section].title) : QVariant();
    if (role != Qt::DisplayRole || !fGrid.IsOpen() || section != fGrid.currentIndex().row()) return {};
    return fGrid.Watched->state() == Table::State::Insert ? QStringLiteral("*") : QStringLiteral("▸");
}

DataGrid::DataGrid(Table& table, QWidget* parent) : DataGrid(table, {}, parent) {}

DataGrid::DataGrid(Table& table, std::vector<Column> columns, QWidget* parent)
    : QTableView(parent), fModel(new GridModel(*this)) {
    Watch(table);
    setModel(fModel);
    setEditTriggers(NoEditTriggers);
    setSelectionMode(SingleSelection);
    setHorizontalScrollMode(ScrollPerPixel);
    setWordWrap(false);
    setTabKeyNavigation(false);
    horizontalHeader()->setHighlightSections(false);
    horizontalHeader()->setDefaultAlignment(Qt::AlignCenter);
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    setCornerButtonEnabled(false);
    Measure();
    connect(selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] {
        if (fSyncing || selectionMode() == SingleSelection || !IsOpen()) return;
        fMarked.clear();
        for (const QItemSelectionRange& range : selectionModel()->selection())
            for (int row = range.top(); row <= range.bottom(); ++row) fMarked.push_back(Watched->IdAt(row));
    });
    SetColumns(std::move(columns));
}

void DataGrid::SetColumns(std::vector<Column> columns) {
    if (columns.empty() && Watched)
        for (const auto& field : Watched->Fields())
            if (field->Visible) columns.push_back({.field = field->Name(), .width = field->DisplayWidth});
    for (Column& c : columns)
        if (c.title.isEmpty() && Watched) c.title = (*Watched)[c.field].DisplayLabel;
    fColumns = std::move(columns);
    fModel->ColumnsChanged();
    for (size_t i = 0; i < fColumns.size(); ++i) setColumnWidth(int(i), PixelsOf(fColumns[i]));
    Redraw();
}

// Rows as high as a character needs, columns as wide as before in characters.
void DataGrid::Measure() {
    const int before = std::exchange(fCharacter, fontMetrics().horizontalAdvance(u'0'));
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 4);
    verticalHeader()->setFixedWidth(fCharacter * 2 + 4);
    horizontalHeader()->setFont(font());
    if (before > 0 && before != fCharacter)
        for (const Column& c : fColumns) SetWidth(c.field, Width(c.field) * fCharacter / before);
}

QSize DataGrid::sizeHint() const {
    int columns = verticalHeader()->width() + verticalScrollBar()->sizeHint().width() + 2 * frameWidth();
    for (int i = 0; i < int(fColumns.size()); ++i) {
        const bool stretched = horizontalHeader()->stretchLastSection() && i + 1 == int(fColumns.size());
        if (fColumns[i].visible) columns += stretched ? PixelsOf(fColumns[i]) : columnWidth(i);
    }
    return {columns, horizontalHeader()->sizeHint().height() + 20 * verticalHeader()->defaultSectionSize()};
}

void DataGrid::changeEvent(QEvent* event) {
    QTableView::changeEvent(event);
    if (event->type() == QEvent::FontChange && fCharacter > 0) Measure();
}

// Until all its columns are in sight, as far as the desk or the screen has room.
static void WidenWindowOf(DataGrid& grid) {
    QWidget* frame = &grid;
    while (!frame->isWindow() && !qobject_cast<QMdiSubWindow*>(frame)) frame = frame->parentWidget();
    const QRect room = frame->isWindow() ? frame->screen()->availableGeometry() : frame->parentWidget()->rect();
    const int width = std::min(frame->width() + grid.sizeHint().width() - grid.width(), room.width());
    if (width <= frame->width() || frame->isMaximized()) return;
    frame->resize(width, frame->height());
    if (const int last = room.right() + 1 - width; frame->x() > last) frame->move(last, frame->y());
}

void DataGrid::Redraw() {
    bool hasGrown = false;
    for (int i = 0; i < int(fColumns.size()); ++i) {
        hasGrown |= fColumns[i].visible && isColumnHidden(i);
        setColumnHidden(i, !fColumns[i].visible);
    }
    if (hasGrown && isVisible()) WidenWindowOf(*this);
    horizontalHeader()->viewport()->update();
    Sync();
}

int DataGrid::IndexOf(QStringView field) const {
    const auto at = std::ranges::find_if(
        fColumns, [field](const Column& c) { return field.compare(c.field, Qt::CaseInsensitive) == 0; });
    return at == fColumns.end() ? -1 : int(at - fColumns.begin());
}

DataGrid::Column& DataGrid::operator[](QStringView field) {
    const int at = IndexOf(field);
    if (at < 0) throw DataError("no column " + field.toString().toStdString());
    return fColumns[at];
}

std::vector<GridColumn> DataGrid::ReportColumns() {
    std::vector<GridColumn> columns;
    for (const Column& c : fColumns) columns.push_back({&(*Watched)[c.field], c.title, c.width, c.visible});
    return columns;
}

int DataGrid::Width(QStringView field) {
    const int at = IndexOf(field);
    const bool hidden = isColumnHidden(at);
    if (hidden) setColumnHidden(at, false);
    const int pixels = columnWidth(at);
    if (hidden) setColumnHidden(at, true);
    return pixels;
}

void DataGrid::SetWidth(QStringView field, int pixels) {
    const int at = IndexOf(field);
    setColumnHidden(at, false);
    setColumnWidth(at, pixels);
    setColumnHidden(at, !fColumns[at].visible);
}

QString DataGrid::SelectedField() const {
    const int column = currentIndex().column();
    return column < 0 ? QString() : fColumns[column].field;
}

void DataGrid::SelectField(QStringView field) {
    if (IsOpen()) GoToCell(Watched->Row(), IndexOf(field));
}

void DataGrid::SetMultiSelect(bool on) {
    setSelectionMode(on ? ExtendedSelection : SingleSelection);
    setSelectionBehavior(on ? SelectRows : SelectItems);
}

// Many marks are found in one pass over the rows.
std::vector<int> DataGrid::MarkedPlaces() {
    std::vector<int> places;
    if (!IsOpen()) return places;
    if (fMarked.size() < 16) {
        for (std::int64_t id : fMarked)
            if (const int row = Watched->RowOf(id); row >= 0) places.push_back(row);
        std::ranges::sort(places);
        return places;
    }
    const std::unordered_set<std::int64_t> marked(fMarked.begin(), fMarked.end());
    for (int row = 0; row < Rows(); ++row)
        if (marked.contains(Watched->IdAt(row))) places.push_back(row);
    return places;
}

std::vector<std::int64_t> DataGrid::MarkedRows() {
    std::vector<std::int64_t> ids;
    for (int row : MarkedPlaces()) ids.push_back(Watched->IdAt(row));
    return ids;
}

void DataGrid::MarkRows(std::vector<std::int64_t> keys) {
    fMarked = std::move(keys);
    Sync();
}

// Marks belong to rows, not to places: rows may come and go above them.
void DataGrid::ShowMarks() {
    QItemSelection marks;
    const std::vector<int> places = MarkedPlaces();
    for (size_t from = 0, i = 0; i < places.size(); ++i) {
        if (i + 1 < places.size() && places[i + 1] == places[i] + 1) continue;
        marks.select(fModel->index(places[from], 0), fModel->index(places[i], int(fColumns.size()) - 1));
        from = i + 1;
    }
    selectionModel()->select(marks, QItemSelectionModel::ClearAndSelect);
}

void DataGrid::SetMenu(QMenu* menu) {
    const QKeySequence inserts(Qt::CTRL | Qt::Key_Insert);
    for (QAction* item : menu->actions()) {
        item->setShortcutContext(Qt::WidgetWithChildrenShortcut);
        // Insert alone too: if it did nothing, the next row would be typed over the current one.
        if (item->shortcut() != inserts) continue;
        item->setShortcuts({inserts, Qt::Key_Insert});
        fInserts = item;
    }
    addActions(menu->actions());
    setContextMenuPolicy(Qt::CustomContextMenu);
    connect(this, &QWidget::customContextMenuRequested, menu,
            [this, menu](const QPoint& at) { menu->popup(viewport()->mapToGlobal(at)); });
}

int DataGrid::Rows() const { return IsOpen() ? Watched->Count() + (Watched->state() == Table::State::Insert) : 0; }

// Brings rows, place and marks in line with the table. When that can't be read now, the next command will say so.
void DataGrid::Sync() {
    const QScopedValueRollback syncing(fSyncing, true);
    try {
        fModel->Update(Rows());
        const int row = IsOpen() ? Watched->Row() : -1;
        int column = std::max(0, currentIndex().column());
        while (column + 1 < int(fColumns.size()) && isColumnHidden(column)) ++column;
        while (column > 0 && isColumnHidden(column)) --column;
        if (IsOpen() && !IsInNewRow()) fNewRow = 0;
        if (row != currentIndex().row() || (fEditedRow != 0 && fEditedRow != Watched->Id())) EndEdit();
        const bool many = selectionMode() != SingleSelection;
        selectionModel()->setCurrentIndex(fModel->index(row, column),
                                          many ? QItemSelectionModel::NoUpdate : QItemSelectionModel::ClearAndSelect);
        if (many) ShowMarks();
    } catch (const std::exception& e) {
        qWarning("%s", e.what());
    }
    viewport()->update();
    verticalHeader()->viewport()->update();
}

void DataGrid::Changed() { Sync(); }

static DataError RowIsGone() {
    return DataError(QStringLiteral("Ten wiersz ukrył filtr albo usunięto go w innym oknie. Wskaż wiersz ponownie."));
}

bool DataGrid::GoToCell(int row, int column) {
    if (!IsOpen() || column < 0) return false;
    const int from = currentIndex().column();
    // The row that the user sees there: storing the one before, or another program, may move it to another place.
    const bool stays = row == Watched->Row() && row < Rows();
    const std::int64_t id = Watched->IdAt(row);
    const auto leaveCell = [&] {
        if (column != from && from >= 0 && OnColExit) OnColExit();
    };
    const auto leaveRow = [&] {
        if (stays) return;
        Watched->PostIfModified();
        if (id == 0 && Watched->state() != Table::State::Insert) Watched->Append();
        if (id != 0 && !Watched->GoTo(id)) throw RowIsGone();
    };
    // The typed text, and what follows from it, are steps of their own: they stay in a row that can't be stored.
    if (!Guard([this] { StoreCell(); }) || !Guard(leaveCell) || !Guard(leaveRow)) return false;
    fRowAfter = 0;
    EndEdit();
    Sync();  // a new row has a place now
    {
        const QScopedValueRollback syncing(fSyncing, true);
        selectionModel()->setCurrentIndex(fModel->index(currentIndex().row(), column), QItemSelectionModel::NoUpdate);
    }
    Sync();
    if (column != from && OnColEnter) Guard(OnColEnter);
    return true;
}

void DataGrid::Step(int row) {
    if (!GoToCell(row, std::max(0, currentIndex().column()))) return;
    setCurrentIndex(currentIndex());  // where marking with Shift begins
    fMarked = {Watched->IdAt(Watched->Row())};
    Sync();
}

bool DataGrid::MayEdit(int column) const {
    return !ReadOnly && !isColumnHidden(column) && !fColumns[column].readOnly &&
           !(*Watched)[fColumns[column].field].ReadOnly;
}

std::vector<int> DataGrid::EditedColumns() const {
    std::vector<int> columns;
    for (int i = 0; i < int(fColumns.size()); ++i)
        if (MayEdit(i)) columns.push_back(i);
    return columns;
}

void DataGrid::GoOn(bool back) {
    if (!IsOpen()) return;
    const std::vector<int> stops = EditedColumns();
    if (stops.empty()) return void(QTableView::focusNextPrevChild(!back));
    const int row = Watched->Row(), column = currentIndex().column();
    if (back) {
        const auto before = std::ranges::lower_bound(stops, column);
        if (before != stops.begin())
            GoToCell(row, *std::prev(before));
        else if (row > 0)
            GoToCell(row - 1, stops.back());
        else
            QTableView::focusNextPrevChild(false);
        return;
    }
    const auto next = std::ranges::upper_bound(stops, column);
    const bool staysInRow = row >= 0 && next != stops.end();
    if (!staysInRow && row + 1 >= Rows() && !MayAppend) return void(QTableView::focusNextPrevChild(true));
    const bool isUnchosen = staysInRow ? IsUnchosen() : IsInNewRow();
    if (GoToCell(staysInRow ? row : row + 1, staysInRow ? *next : stops.front()) && isUnchosen)
        fRowAfter = Watched->Id();
}

void DataGrid::BeginNewRow() {
    if (const auto columns = EditedColumns(); MayAppend && !columns.empty()) GoToCell(Rows(), columns.front());
}

void DataGrid::InsertRow(const std::function<void()>& insert) {
    if (IsInNewRow() && !GoToCell(Watched->Row() + 1, 0)) return;
    if (Watched->state() != Table::State::Insert) insert();
    fNewRow = Watched->Id();
    GoToCell(Watched->Row(), 0);
}

void DataGrid::StoreNewRow() {
    Watched->Post();
    fNewRow = Watched->Id();
}

void DataGrid::CancelRow() {
    EndEdit();
    const bool isNew = Watched->state() == Table::State::Insert;
    Watched->Cancel();
    if (isNew) BeginNewRow();
}

void DataGrid::DeleteRow(const std::function<void()>& erase) {
    if (Watched->state() == Table::State::Insert) return CancelRow();
    const int row = Watched->Row();
    erase();
    if (row == Rows()) BeginNewRow();
}

void DataGrid::BeginEdit(const QString& text) {
    if (IsOpen() && Rows() == 0 && MayAppend && !ReadOnly) GoOn();  // the first row begins with the first key
    if (!text.isEmpty() && !fEditor && fInserts && IsUnchosen()) {
        const int column = currentIndex().column();
        fInserts->trigger();
        if (!IsInNewRow() || !GoToCell(Watched->Row(), column)) return;
    }
    fRowAfter = 0;  // a row that is corrected was chosen

    const QModelIndex cell = currentIndex();
    if (!IsOpen() || !cell.isValid() || !MayEdit(cell.column())) return;
    if (!fEditor) {
        fEditedRow = Watched->Id();
        const Column& column = fColumns[cell.column()];
        if (column.pickList.isEmpty()) {
            auto* edit = new BoundEdit(*Watched, column.field, viewport());
            edit->setFrame(false);
            fEditor = edit;
        } else {
            auto* list = new BoundCombo(*Watched, column.field, column.pickList, {}, viewport());
            list->setFrame(false);
            fEditor = list;
        }
        Editor()->installEventFilter(this);
        fEditor->installEventFilter(this);
        scrollTo(cell);
        PlaceEditor();
        fEditor->show();
    }
    if (!fEditor->hasFocus()) {  // a click may have left it open
        fEditor->setFocus();
        Editor()->selectAll();
    }
    if (!text.isEmpty()) Editor()->insert(text);
}

QLineEdit* DataGrid::Editor() const {
    if (auto* list = qobject_cast<QComboBox*>(fEditor)) return list->lineEdit();
    return qobject_cast<QLineEdit*>(fEditor);
}

void DataGrid::StoreCell() {
    if (auto* editor = dynamic_cast<FieldLink*>(fEditor.data())) editor->Flush();
}

// For a command. What is typed afterwards replaces the number that it has counted with, as in any other cell.
void DataGrid::Flush() {
    StoreCell();
    EndEdit();
}

void DataGrid::EndEdit() {
    if (!fEditor) return;
    fEditedRow = 0;
    QWidget* editor = std::exchange(fEditor, nullptr);
    dynamic_cast<FieldLink&>(*editor).Forget();
    const QWidget* focus = window()->focusWidget();
    const Form* form = Form::Of(this);
    // Right after a dialog the window is not active yet, and only it knows where the focus will return.
    if (editor->isAncestorOf(focus)) setFocus();
    if (focus && form && !form->isAncestorOf(focus)) {
        // The user is in another window of the frame, which will give the focus back to the edit: the grid takes it.
        editor->setFocusProxy(this);
        editor->resize(0, 0);
        connect(qApp, &QApplication::focusChanged, editor, [this, editor] {
            if (!hasFocus()) return;
            editor->setFocusProxy(nullptr);
            editor->deleteLater();
        });
        return;
    }
    editor->hide();
    editor->deleteLater();
}

void DataGrid::PlaceEditor() {
    if (fEditor) fEditor->setGeometry(visualRect(currentIndex()));
}
void DataGrid::updateGeometries() {
    QTableView::updateGeometries();
    PlaceEditor();
}
void DataGrid::scrollContentsBy(int dx, int dy) {
    QTableView::scrollContentsBy(dx, dy);
    PlaceEditor();
}

void DataGrid::keyPressEvent(QKeyEvent* event) {
    static const QHash<int, CursorAction> kMoves{
        {Qt::Key_Left, MoveLeft}, {Qt::Key_Right, MoveRight}, {Qt::Key_Home, MoveHome}, {Qt::Key_End, MoveEnd}};
    if (!IsOpen()) return QTableView::keyPressEvent(event);
    if (OnKeyDown) {
        // The typed text is a step of its own: it stays in a row that OnKeyDown can't store.
        const bool leaves = QList<int>{Qt::Key_Return, Qt::Key_Enter, Qt::Key_Tab}.contains(event->key());
        if (leaves && !Guard([this] { Flush(); })) return;
        bool used = false;
        if (!Guard([&] { used = OnKeyDown(*event); }) || used) return;  // a refusal is told once
    }
    const int row = Watched->Row(), rows = Rows();
    const int page = std::max(1, viewport()->height() / std::max(1, verticalHeader()->defaultSectionSize()) - 1);
    const bool control = event->modifiers() & Qt::ControlModifier;
    const bool many = selectionMode() != SingleSelection && (event->modifiers() & Qt::ShiftModifier);
    switch (many ? 0 : event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (ReadOnly && OnDblClick && !control) return void(RunCommand(OnDblClick, this));  // as in other lists
            [[fallthrough]];
        case Qt::Key_Tab:
            return control ? void(QTableView::focusNextPrevChild(true)) : GoOn();
        case Qt::Key_Backtab:
            return control ? void(QTableView::focusNextPrevChild(false)) : GoOn(true);
        case Qt::Key_Up:
            if (row > 0) Step(row - 1);
            return;
        case Qt::Key_Down:
            if (row + 1 < rows || (MayAppend && !ReadOnly)) Step(row + 1);
            return;
        case Qt::Key_PageUp:
            if (row > 0) Step(std::max(0, row - page));
            return;
        case Qt::Key_PageDown:
            if (row + 1 < rows) Step(std::min(rows - 1, row + page));
            return;
        case Qt::Key_Left:
        case Qt::Key_Right:
        case Qt::Key_Home:
        case Qt::Key_End:
            if (selectionMode() != SingleSelection) break;
            if (const QModelIndex to = moveCursor(kMoves.value(event->key()), event->modifiers()); to.isValid())
                GoToCell(to.row(), to.column());
            return;
        case Qt::Key_F2:
            return BeginEdit();
        case Qt::Key_Insert:  // where no command puts a row between others
            if (event->modifiers() & (Qt::ShiftModifier | Qt::ControlModifier)) break;
            return BeginNewRow();
        case Qt::Key_Backspace:
        case Qt::Key_Delete:
            if (control || rows == 0) break;
            BeginEdit();
            if (Editor()) Editor()->del();
            return;
        case Qt::Key_Escape:
            if (Watched->state() == Table::State::Browse) break;
            return void(Guard([this] { CancelRow(); }));
    }
    if (event->matches(QKeySequence::Paste)) return BeginEdit(QGuiApplication::clipboard()->text());
    const QString text = event->text();
    if (!control && !text.isEmpty() && text[0].isPrint()) return BeginEdit(text);
    QTableView::keyPressEvent(event);
}

// Keys of the cell being edited: those that leave it belong to the grid.
bool DataGrid::eventFilter(QObject* object, QEvent* event) {
    if (!fEditor || (object != fEditor && object != Editor())) return QTableView::eventFilter(object, event);
    switch (event->type()) {
        case QEvent::ShortcutOverride: {
            const QKeySequence keys(static_cast<QKeyEvent*>(event)->keyCombination());
            if (std::ranges::none_of(actions(), [&](QAction* a) { return a->shortcut() == keys; })) return false;
            event->ignore();  // the menu's, though an edit knows it too
            return true;
        }
        case QEvent::MouseButtonDblClick:
            if (!OnDblClick || Editor()->text().contains(u' ')) return false;  // one of several words is marked
            RunCommand(OnDblClick, this);
            return true;
        case QEvent::FocusOut:  // the editor stores its text first
            QMetaObject::invokeMethod(this, &DataGrid::Leave, Qt::QueuedConnection);
            return false;
        case QEvent::KeyPress:
            break;
        default:
            return false;
    }
    auto* key = static_cast<QKeyEvent*>(event);
    switch (key->key()) {
        case Qt::Key_Escape:
            EndEdit();
            return true;
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_Tab:
        case Qt::Key_Backtab:
        case Qt::Key_Up:
        case Qt::Key_Down:
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
            keyPressEvent(key);
            return true;
        default:
            return false;
    }
}

void DataGrid::mousePressEvent(QMouseEvent* event) {
    const QModelIndex cell = indexAt(event->pos());
    if (cell.isValid() && cell == currentIndex() && hasFocus() && event->button() == Qt::LeftButton &&
        !event->modifiers() && selectionMode() == SingleSelection)
        return BeginEdit();
    if (!cell.isValid() || !IsOpen()) return QTableView::mousePressEvent(event);
    // The view stands still until the click is done: the next row would come below the mouse and take it.
    setAutoScroll(false);
    const auto scrollAgain = qScopeGuard([this] { setAutoScroll(true); });
    const std::int64_t id = fModel->IdSeen(cell.row());
    const int row = id == 0 ? cell.row() : Watched->RowOf(id);
    if (row < 0) Guard([] { throw RowIsGone(); });
    if (row < 0 || !GoToCell(row, cell.column())) return GiveUpPress();  // its menu would be for another row
    if (indexAt(event->pos()).row() == currentIndex().row()) return QTableView::mousePressEvent(event);
    selectionModel()->select(currentIndex(), selectionCommand(currentIndex(), event));  // its row has moved
}

// Only marks are drawn with the mouse.
void DataGrid::mouseMoveEvent(QMouseEvent* event) {
    if (selectionMode() != SingleSelection) QTableView::mouseMoveEvent(event);
}

// The view moved by itself, to mark rows: the table follows.
void DataGrid::currentChanged(const QModelIndex& now, const QModelIndex& before) {
    QTableView::currentChanged(now, before);
    if (fSyncing || !IsOpen() || !now.isValid() || now.row() == Watched->Row()) return;
    const bool gone = Guard([this] { StoreCell(); }) && Guard([&] { Watched->GoToRow(now.row()); });
    if (!gone) QMetaObject::invokeMethod(this, &DataGrid::Sync, Qt::QueuedConnection);
}

void DataGrid::mouseDoubleClickEvent(QMouseEvent* event) {
    if (!indexAt(event->pos()).isValid()) return;
    if (OnDblClick)
        RunCommand(OnDblClick, this);
    else
        BeginEdit();
}

void DataGrid::focusInEvent(QFocusEvent* event) {
    QTableView::focusInEvent(event);
    // Keys that were typed ahead can lead out and in again before Leave() has its turn.
    const bool fromOutside = event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason;
    if (std::exchange(fInside, true) && !fromOutside) return;
    if (OnEnter) Guard(OnEnter);
}

void DataGrid::focusOutEvent(QFocusEvent* event) {
    QTableView::focusOutEvent(event);
    QMetaObject::invokeMethod(this, &DataGrid::Leave, Qt::QueuedConnection);
}

// The focus went elsewhere: out of the grid, or only into its editor, a menu or a dialog?
void DataGrid::Leave() {
    const QWidget* focus = window()->focusWidget();
    if (!fInside || !focus || focus == this || isAncestorOf(focus) || qobject_cast<const QMenuBar*>(focus)) return;
    fInside = false;
    EndEdit();
    if (OnExit) Guard(OnExit);
}

}  // namespace platform
