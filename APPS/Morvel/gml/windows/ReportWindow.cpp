#include "APPS/Morvel/gml/windows/ReportWindow.h"

#include <QAbstractTableModel>
#include <QClipboard>
#include <QGuiApplication>
#include <QHeaderView>
#include <QLabel>
#include <QPushButton>
#include <QTreeView>
#include <numeric>

#include "APPS/Morvel/gml/ExportRowsToCSV.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/bridge/Views.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace morvel {
namespace {

const std::vector<TEntityError>& Entries() { return ExchangeReport::The().EntList(); }

class TExportRowsToCSVListViewClipboard : TExportRowsToCSV::ISource, TExportRowsToCSV::IResult {
public:
    static void Run(const QAbstractItemModel& list) {
        TExportRowsToCSVListViewClipboard both(list);
        TExportRowsToCSV().Run(both, both);
    }

private:
    explicit TExportRowsToCSVListViewClipboard(const QAbstractItemModel& list) : fList(list) {}

    QStringList DefineFields(TExportRowsToCSV::TOptions&) override {
        for (int column = 0; column < fList.columnCount(); ++column)
            fFields += fList.headerData(column, Qt::Horizontal).toString();
        return fFields;
    }
    bool NextRow(QHash<QString, QString>& values) override {
        for (int column = 0; column < fFields.size(); ++column)
            values[fFields[column]] = fList.index(fRow, column).data().toString();
        return fRow++ < fList.rowCount();
    }
    void AddLine(const QString& line) override { fText += line + u"\r\n"_s; }
    void Finish() override { QGuiApplication::clipboard()->setText(fText); }

    const QAbstractItemModel& fList;
    QStringList fFields;
    QString fText;
    int fRow = 0;
};

QPushButton* AddButton(QBoxLayout& to, const QString& name, const QString& caption, std::function<void()> command) {
    auto* button = new QPushButton(caption);
    button->setObjectName(name);
    platform::OnClick(button, std::move(command));
    to.addWidget(button);
    return button;
}

}  // namespace

// The entries in the order in which they are shown. There may be one for each object of a county.
class TEntityErrorListFrm::Lines : public QAbstractTableModel {
public:
    using QAbstractTableModel::QAbstractTableModel;

    void Load(bool isSorted) {
        beginResetModel();
        fOrder.resize(Entries().size());
        std::iota(fOrder.begin(), fOrder.end(), 0);
        if (isSorted)
            std::ranges::stable_sort(
                fOrder, [](size_t a, size_t b) { return Entries()[a].Desc.localeAwareCompare(Entries()[b].Desc) < 0; });
        endResetModel();
    }
    const TEntityError* At(int row) const {
        return row >= 0 && row < rowCount() && fOrder[row] < Entries().size() ? &Entries()[fOrder[row]] : nullptr;
    }

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(fOrder.size()); }
    int columnCount(const QModelIndex& = {}) const override { return 3; }
    QVariant headerData(int section, Qt::Orientation, int role) const override {
        return role == Qt::DisplayRole ? QStringList{u"Opis"_s, u"Uchwyt"_s, u"ID"_s}.value(section) : QVariant();
    }
    QVariant data(const QModelIndex& index, int role) const override {
        const TEntityError* entry = At(index.row());
        if (!entry) return {};
        if (role == Qt::DisplayRole || role == Qt::ToolTipRole)
            return QStringList{entry->Desc, entry->EntityHandle, entry->EntityID}.value(index.column());
        const bool isRed = role == Qt::BackgroundRole && entry->EntryType == TEntityError::kError;
        return isRed ? QColor(255, 0, 0, 90) : QVariant();  // translucent, for light and dark palettes
    }

private:
    std::vector<size_t> fOrder;
};

TEntityErrorListFrm::TEntityErrorListFrm(QWidget* parent) : Form(parent), fLines(new Lines(this)) {
    setObjectName(u"EntityErrorListFrm"_s);
    setWindowTitle(u"Raport"_s);
    setWindowFlag(Qt::Dialog);  // stays above its parent
    setMinimumSize(499, 272);
    resize(760, 340);
    CreateList();
    CreateMenu();

    fMessage = new QLabel(u"Zawartość została skopiowana do schowka"_s, this);
    fMessage->setObjectName(u"LabelMessage"_s);
    fMessage->hide();
    fMessage->installEventFilter(this);
    fMessageTimer.setSingleShot(true);
    fMessageTimer.callOnTimeout(fMessage, &QLabel::hide);

    auto* bottom = new QHBoxLayout;
    bottom->addWidget(fMessage);
    bottom->addStretch();
    fShow = AddButton(*bottom, u"ButtonShow"_s, u"Pokaż"_s, [this] { ShowSelected(); });
    AddButton(*bottom, u"ButtonFind"_s, u"Szukaj"_s, [this] { FindPicked(); });
    auto* close = new QPushButton(u"Zamknij"_s);
    close->setObjectName(u"ButtonClose"_s);
    connect(close, &QAbstractButton::clicked, this, &Form::Close);
    bottom->addWidget(close);
    auto* all = new QVBoxLayout(this);
    all->addWidget(fList);
    all->addLayout(bottom);

    // Entries come by the thousand: the list follows when their command lets it.
    fRefreshTimer.setSingleShot(true);
    fRefreshTimer.callOnTimeout(this, &TEntityErrorListFrm::Refresh);
    ExchangeReport::The().OnChange = [this] {
        if (!fRefreshTimer.isActive()) fRefreshTimer.start(0);
    };
    Refresh();
}

TEntityErrorListFrm::~TEntityErrorListFrm() { ExchangeReport::The().OnChange = {}; }

void TEntityErrorListFrm::CreateList() {
    fList = new QTreeView(this);
    fList->setObjectName(u"ListView"_s);
    fList->setModel(fLines);
    fList->setRootIsDecorated(false);
    fList->setUniformRowHeights(true);
    fList->setColumnWidth(0, 330);
    fList->setColumnWidth(1, 165);
    connect(fList->selectionModel(), &QItemSelectionModel::currentChanged, this, &TEntityErrorListFrm::EnableCommands);
}

void TEntityErrorListFrm::CreateMenu() {
    auto* menu = new QMenu(this);
    fCopyId = platform::AddItem(*menu, u"MenuCopyId"_s, u"Kopiuj ID do schowka"_s, {}, [this] { CopyId(); });
    platform::AddItem(*menu, u"MenuCopyAll"_s, u"Kopiuj zawartość do schowka"_s, {}, [this] { CopyAll(); });
    platform::AddItem(*menu, u"MenuSort"_s, u"Sortuj"_s, {}, [this] { Sort(); });
    fList->addActions(menu->actions());
    fList->setContextMenuPolicy(Qt::ActionsContextMenu);
}

void TEntityErrorListFrm::Refresh() {
    fLines->Load(false);
    Select(0);
}

void TEntityErrorListFrm::Sort() {
    fLines->Load(true);
    Select(0);
}

void TEntityErrorListFrm::Select(int row) {
    fList->setCurrentIndex(fLines->index(row, 0));
    fList->scrollTo(fList->currentIndex(), QAbstractItemView::PositionAtCenter);
    EnableCommands();
}

const TEntityError* TEntityErrorListFrm::Selected() const { return fLines->At(fList->currentIndex().row()); }

void TEntityErrorListFrm::EnableCommands() {
    fShow->setEnabled(Selected());
    fCopyId->setEnabled(Selected() && !Selected()->EntityID.isEmpty());
}

void TEntityErrorListFrm::ShowSelected() {
    if (!Selected()) return;
    const TEntityError entry = *Selected();
    if (entry.EntityHandle.isEmpty())
        cad::CadZoomToPoint(entry.Desc, entry.y, entry.x, 0);
    else
        cad::CadZoomToElementAndSelect(entry.EntityHandle);
}

void TEntityErrorListFrm::FindPicked() {
    double north = 0, east = 0;
    QString handle;
    cad::CadPickElementPoint(u"Wskaż obiekt do odszukania w raporcie:"_s, north, east, handle);
    if (handle.isEmpty()) return;
    const bool isOfReference = !cad::Bridge().LastPick.ModelReference.isEmpty();  // another object has its handle here
    for (int row = 0; !isOfReference && fLines->At(row); ++row) {
        if (fLines->At(row)->EntityHandle != handle) continue;
        Select(row);
        activateWindow();
        return fList->setFocus();
    }
    platform::Prompts::The().Tell(u"Brak obiektu w raporcie (np. niezmodyfikowany obiekt z importu)"_s);
}

void TEntityErrorListFrm::CopyId() {
    if (!Selected() || Selected()->EntityID.isEmpty()) return Say(u"Brak wartości pola ID"_s);
    QGuiApplication::clipboard()->setText(Selected()->EntityID);
    Say(u"Wartość ID została skopiowana do schowka"_s);
}

void TEntityErrorListFrm::CopyAll() {
    TExportRowsToCSVListViewClipboard::Run(*fLines);
    Say(u"Zawartość została skopiowana do schowka"_s);
}

void TEntityErrorListFrm::Say(const QString& message) {
    fMessage->setText(message);
    fMessage->show();
    fMessageTimer.start(5000);
}

bool TEntityErrorListFrm::eventFilter(QObject* object, QEvent* event) {
    // It must outlast the first click of a double one.
    if (object == fMessage && event->type() == QEvent::MouseButtonPress) fMessageTimer.start(300);
    if (object == fMessage && event->type() == QEvent::MouseButtonDblClick) Close();
    return Form::eventFilter(object, event);
}

}  // namespace morvel
