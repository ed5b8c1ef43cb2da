#include "COMMON/Misc/controls/NvGrid.h"

#include <QAbstractButton>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QLocale>
#include <QVBoxLayout>
#include <algorithm>

#include "COMMON/Misc/controls/GridCsv.h"
#include "COMMON/Misc/text/Numbers.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace misc {
namespace {

constexpr int kFormat = 5;  // characters before the title
const QString kCsvFilter = u"Pliki tekstowe CSV (*.csv);;Wszystkie pliki (*.*)"_s;

// Files and forms also hold bare titles.
QString WithFormat(const QString& header) {
    const bool has = header.size() >= kFormat && (header[1].isDigit() || header[1] == u' ') &&
                     (header[2] == u'z' || header[2] == u' ');
    return has ? header : u"t    "_s + header;
}

bool HasDigit(const QString& text) {
    return std::ranges::any_of(text, [](QChar c) { return c.isDigit(); });
}

// A text without any digit is no number: it stays, so that nobody takes it for 0.
QString Formatted(const QString& text, const QString& header) {
    const bool number = u"XYZxyzf"_s.contains(header[0]);
    if ((!number && header[0] != u'i') || !HasDigit(text)) return text;
    const double value = StrToFloatLoose(text);
    if (!number) return FloatToStrRoundedInv(value, 0);
    return FloatToStrFixedInv(value, std::max(header[1].digitValue(), 0)).replace(u'.', QLocale().decimalPoint());
}

Qt::Alignment AlignmentOf(const QString& header) {
    const QChar align = header[kFormat - 1];
    return Qt::AlignVCenter | (align == u'l' ? Qt::AlignLeft : align == u'c' ? Qt::AlignHCenter : Qt::AlignRight);
}

void Run(const std::function<void()>& event) {
    if (event) platform::Guard(event);
}

}  // namespace

// The header is its row 0, which views know as their header: their rows are one less.
class TNvGrid::Model : public QAbstractTableModel {
public:
    struct Row {
        QStringList cells;
        bool selected = false;
    };

    explicit Model(TNvGrid& grid) : QAbstractTableModel(&grid), fGrid(grid) {}

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(rows.size()) - 1; }
    int columnCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(rows[0].cells.size());
    }
    QVariant data(const QModelIndex& index, int role) const override {
        return Shown(index.column(), index.row() + 1, role);
    }
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
        if (orientation == Qt::Vertical) return Shown(0, section + 1, role);
        return role == Qt::DisplayRole ? fGrid.DspStr(section, 0) : QVariant();
    }
    Qt::ItemFlags flags(const QModelIndex& index) const override {
        const bool fixed = index.column() == 0 && (fGrid.fFixed || fGrid.fRowIndex);
        return Qt::ItemIsSelectable | Qt::ItemIsEnabled | (fixed ? Qt::NoItemFlags : Qt::ItemIsEditable);
    }
    bool setData(const QModelIndex& index, const QVariant& value, int) override {
        fGrid.Edited(index.column(), index.row() + 1, value.toString());
        return true;
    }

    void Resize(int count) {
        const int before = int(rows.size());
        if (count > before) {
            beginInsertRows({}, before - 1, count - 2);
            rows.resize(count, Row{Blank()});
            endInsertRows();
        } else if (count < before) {
            beginRemoveRows({}, count - 1, before - 2);
            rows.resize(count);
            endRemoveRows();
        }
    }
    void InsertRow(int at) {
        beginInsertRows({}, at - 1, at - 1);
        rows.insert(rows.begin() + at, Row{Blank()});
        endInsertRows();
    }
    void RemoveRow(int at) {
        beginRemoveRows({}, at - 1, at - 1);
        rows.erase(rows.begin() + at);
        endRemoveRows();
    }
    void InsertColumns(int at, int count) {
        beginInsertColumns({}, at, at + count - 1);
        for (Row& row : rows) row.cells.insert(at, count, QString());
        for (int i = 0; i < count; ++i) rows[0].cells[at + i] = WithFormat({});
        endInsertColumns();
    }
    void RemoveColumns(int at, int count) {
        beginRemoveColumns({}, at, at + count - 1);
        for (Row& row : rows) row.cells.remove(at, count);
        endRemoveColumns();
    }
    QStringList Blank() const { return QStringList(rows[0].cells.size()); }

    // After changes of `rows` themselves.
    void Changed(int row) { Changed(row, 0, columnCount() - 1); }
    void Changed(int row, int first, int last) {
        emit dataChanged(index(row - 1, first), index(row - 1, last));
        if (first == 0) emit headerDataChanged(Qt::Vertical, row - 1, row - 1);
    }
    void AllChanged() {
        emit dataChanged(index(0, 0), index(rowCount() - 1, columnCount() - 1));
        emit headerDataChanged(Qt::Vertical, 0, rowCount() - 1);
        emit headerDataChanged(Qt::Horizontal, 0, columnCount() - 1);
    }

    std::vector<Row> rows{{{WithFormat({}), WithFormat({})}}, {{{}, {}}}};

private:
    QVariant Shown(int column, int row, int role) const {
        switch (role) {
            case Qt::DisplayRole:
                return fGrid.DspStr(column, row);
            case Qt::EditRole:
                return rows[row].cells[column];
            case Qt::TextAlignmentRole:
                return int(AlignmentOf(rows[0].cells[column]));
            case Qt::BackgroundRole:
                return column == 0 && rows[row].selected ? MarkColour() : QVariant();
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
            case Mark::None:
                break;
        }
        return {};
    }

    TNvGrid& fGrid;
};

TNvGrid::TNvGrid(QWidget* parent) : QTableView(parent), fModel(new Model(*this)) {
    setModel(fModel);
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
    connect(fModel, &QAbstractItemModel::headerDataChanged, title, [this, title] { title->setText(DspStr(0, 0)); });
    ShowFixedColumn();
}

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

QStringList TNvGrid::Naglowek() const { return fModel->rows[0].cells; }

void TNvGrid::SetNaglowek(QStringList header) {
    SetColCount(int(header.size()));
    for (QString& title : header) title = WithFormat(title);
    fModel->rows[0].cells = header;
    fModel->AllChanged();
}

int TNvGrid::RowCount() const { return int(fModel->rows.size()); }
int TNvGrid::ColCount() const { return fModel->columnCount(); }
void TNvGrid::SetRowCount(int count) { fModel->Resize(std::max(count, 2)); }

void TNvGrid::SetColCount(int count) {
    const int before = ColCount();
    if (count > before) fModel->InsertColumns(before, count - before);
    if (count < before && count > 0) fModel->RemoveColumns(count, before - count);
}

QString TNvGrid::Cell(int column, int row) const { return fModel->rows.at(row).cells.value(column); }

void TNvGrid::SetCell(int column, int row, const QString& text) {
    fModel->rows.at(row).cells[column] = row == 0 ? WithFormat(text) : text;
    row == 0 ? fModel->AllChanged() : fModel->Changed(row, column, column);
}

QString TNvGrid::DspStr(int column, int row) const {
    if (row == 0) return Cell(column, 0).mid(kFormat);
    if (column == 0 && fRowIndex) return QString::number(row);
    return Formatted(Cell(column, row), Cell(column, 0));
}

void TNvGrid::Edited(int column, int row, const QString& text) {
    const QString& header = fModel->rows[0].cells[column];
    SetCell(column, row, header[2] == u'z' ? Formatted(text, header) : text);
    if (OnSetEditText) platform::Guard([&] { OnSetEditText(column, row); });
}

void TNvGrid::UpdateCol(int column) {
    const QString& header = fModel->rows[0].cells[column];
    if (header[2] != u'z') return;
    for (int row = 1; row < RowCount(); ++row) {
        QString& cell = fModel->rows[row].cells[column];
        cell = Formatted(cell, header);
    }
    fModel->AllChanged();
}

void TNvGrid::GoTo(int column, int row) { setCurrentIndex(fModel->index(row - 1, column)); }

int TNvGrid::ColWidth(int column) const {
    return column == 0 && fFixed ? verticalHeader()->width() : columnWidth(column);
}

void TNvGrid::SetColWidth(int column, int pixels) {
    if (column == 0 && fFixed)
        verticalHeader()->setFixedWidth(pixels);
    else
        setColumnWidth(column, pixels);
}

// ------------------------------------------------------------------------------------------------ rows and columns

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
    GoTo(Col(), row);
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

// ----------------------------------------------------------------------------------------------------------- files

std::expected<void, QString> TNvGrid::ReadCSV2(const QString& path, bool replaceHeader, bool replaceExistData) {
    auto lines = ReadCsvFile(path);
    if (!lines) return std::unexpected(lines.error());
    const int before = fRowIndex ? 1 : 0;
    int columns = replaceHeader && replaceExistData && !lines->empty() ? 1 : ColCount();
    for (const QStringList& line : *lines) columns = std::max(columns, int(line.size()) + before);
    SetColCount(columns);

    if (replaceExistData) ClearGrid();
    int row = replaceExistData && replaceHeader ? 0 : LastUsedRow() + 1;
    SetRowCount(std::max(row + int(lines->size()), RowCount()));
    for (const QStringList& line : *lines) {
        QStringList& cells = fModel->rows[row].cells;
        for (int i = 0; i < line.size(); ++i) cells[i + before] = row == 0 ? WithFormat(line[i]) : line[i];
        ++row;
    }
    SetRowCount(row);
    fModel->AllChanged();
    return {};
}

std::expected<void, QString> TNvGrid::WriteCSV(const QString& path, bool addHeader, bool addFmtInfo) const {
    const int before = fRowIndex ? 1 : 0;
    if (ColCount() == before) return {};
    std::vector<QStringList> lines;
    for (int row = addHeader ? 0 : 1; row < RowCount(); ++row) {
        lines.push_back(fModel->rows[row].cells.mid(before));
        if (row == 0 && !addFmtInfo)
            for (QString& title : lines[0]) title.remove(0, kFormat);
    }
    return WriteCsvFile(path, lines);
}

void TNvGrid::ImportDlg2(bool replaceHeader, bool replaceExistData) {
    Prompts::FileQuestion question{.title = u"Otwórz"_s, .filter = kCsvFilter};
    const auto path = Prompts::The().OpenFile(question);
    if (!path) return;
    if (const auto read = ReadCSV2(*path, replaceHeader, replaceExistData); !read)
        Prompts::The().Tell(read.error(), Prompts::Icon::Error);
}

void TNvGrid::ExportDlg(bool addHeader, bool addFmtInfo) {
    Prompts::FileQuestion question{.title = u"Zapisz jako"_s, .filter = kCsvFilter, .extension = u"csv"_s};
    const auto path = Prompts::The().SaveFile(question);
    if (!path) return;
    if (const auto written = WriteCSV(*path, addHeader, addFmtInfo); !written)
        Prompts::The().Tell(written.error(), Prompts::Icon::Error);
}

// ------------------------------------------------------------------------------------------------------------ keys

void TNvGrid::keyPressEvent(QKeyEvent* event) {
    const bool changing = RowCountChanging && event->modifiers() == Qt::ControlModifier;
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (event->key() == Qt::Key_F5) {
        InvertRowSelection();
        GoTo(Col(), std::min(Row() + 1, RowCount() - 1));
    } else if (changing && event->key() == Qt::Key_W) {
        InsRow();
    } else if (changing && event->key() == Qt::Key_K) {
        DelRow();
    } else if (enter && state() != EditingState) {
        edit(currentIndex());
    } else {
        if (event->key() == Qt::Key_Down && RowCountChanging && Row() == RowCount() - 1) SetRowCount(RowCount() + 1);
        QTableView::keyPressEvent(event);
    }
}

void TNvGrid::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) {
    QTableView::closeEditor(editor, hint);
    if (hint == QAbstractItemDelegate::SubmitModelCache) GoOn();  // Enter
}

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
