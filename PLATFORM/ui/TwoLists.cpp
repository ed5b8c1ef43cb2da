#include "PLATFORM/ui/TwoLists.h"

#include <QDropEvent>
#include <QLabel>
#include <QListView>
#include <QScopeGuard>
#include <algorithm>
#include <numeric>

#include "PLATFORM/data/DataError.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"

namespace platform {
namespace {

constexpr int kGap = 12;  // pixels between groups of buttons

TwoLists::Side Other(TwoLists::Side side) { return side == TwoLists::Source ? TwoLists::Chosen : TwoLists::Source; }

class EntryModel : public QAbstractListModel {
public:
    EntryModel(const QStringList& texts, QObject* parent) : QAbstractListModel(parent), fTexts(texts) {}
    TwoLists::Entries entries;

    void Update(const std::function<void()>& change) {
        beginResetModel();
        const auto end = qScopeGuard([this] { endResetModel(); });
        change();
    }

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(entries.size()); }
    QVariant data(const QModelIndex& index, int role) const override {
        const bool isText = role == Qt::DisplayRole && index.isValid();  // Ctrl+C asks for no entry too
        return isText ? QVariant(fTexts[entries[index.row()]]) : QVariant();
    }
    Qt::ItemFlags flags(const QModelIndex& index) const override {
        return QAbstractListModel::flags(index) | Qt::ItemIsDragEnabled | Qt::ItemIsDropEnabled;
    }
    Qt::DropActions supportedDropActions() const override { return Qt::MoveAction; }

    bool moveRows(const QModelIndex&, int row, int count, const QModelIndex&, int before) override {
        if (!beginMoveRows({}, row, row + count - 1, {}, before)) return false;
        const auto first = entries.begin();
        if (before < row)
            std::rotate(first + before, first + row, first + row + count);
        else
            std::rotate(first + row, first + row + count, first + before);
        endMoveRows();
        return true;
    }

private:
    const QStringList& fTexts;
};

}  // namespace

class TwoLists::List : public QListView {
public:
    explicit List(const QStringList& texts) : lines(new EntryModel(texts, this)), entries(lines->entries) {
        setModel(lines);
        setUniformItemSizes(true);
        setSelectionMode(ExtendedSelection);
    }
    EntryModel* const lines;
    Entries& entries;
    std::vector<QWidget*> commands;  // that need entries here

protected:
    // The dragged entry takes the place of the one under the pointer.
    void dropEvent(QDropEvent* event) override {
        const int from = currentIndex().row(), to = indexAt(event->position().toPoint()).row();
        if (from >= 0 && to >= 0 && lines->moveRow({}, from, {}, to > from ? to + 1 : to))
            selectionModel()->setCurrentIndex(lines->index(to), QItemSelectionModel::ClearAndSelect);
        stopAutoScroll();
        setState(NoState);
    }
};

TwoLists::TwoLists(Description what) : fWhat(std::move(what)), fButtons(new QVBoxLayout) {
    auto* middle = new QVBoxLayout;
    middle->addSpacing(fontMetrics().height() + 4);  // below the titles of the lists
    middle->addStretch();
    middle->addLayout(fButtons);
    middle->addStretch();
    auto* all = new QHBoxLayout(this);
    all->setContentsMargins({});
    all->addLayout(MakeList(Source, "SrcList", fWhat.source), 1);
    all->addLayout(middle);
    all->addLayout(MakeList(Chosen, "DstList", fWhat.chosen), 1);
    fLists[Chosen]->setDragDropMode(QAbstractItemView::InternalMove);
    setFocusProxy(fLists[Source]);

    AddButtons({{"IncludeBtn", ">", "", [this] { MoveMarked(Source); }, true},
                {"IncAllBtn", ">>", "", [this] { MoveAll(Source); }, true},
                {"ExcludeBtn", "<", "", [this] { MoveMarked(Chosen); }},
                {"ExAllBtn", "<<", "", [this] { MoveAll(Chosen); }}});
    for (const char* name : {"ExcludeBtn", "ExAllBtn"})
        fLists[Chosen]->commands.push_back(findChild<QWidget*>(QString::fromLatin1(name)));
    Offer({});
}

QBoxLayout* TwoLists::MakeList(Side side, const char* name, const char* title) {
    List* list = fLists[side] = new List(fTexts);
    list->setObjectName(QString::fromLatin1(name));
    auto* head = new QHBoxLayout;
    head->addWidget(new QLabel(QString::fromUtf8(title)), 1);
    if (fWhat.before)
        head->addWidget(
            new SpeedButton(QStringLiteral("Sort") + list->objectName(), QStringLiteral("Sortuj"), {}, [this, list] {
                const BusyCursor busy;
                Change([&] { std::ranges::stable_sort(list->entries, fWhat.before); });
            }));
    auto* column = new QVBoxLayout;
    column->addLayout(head);
    column->addWidget(list);
    return column;
}

void TwoLists::AddButtons(std::initializer_list<Button> group) {
    if (fButtons->count() > 0) fButtons->addSpacing(kGap);
    for (const Button& b : group) {
        auto* button = new SpeedButton(QString::fromLatin1(b.name), QString::fromUtf8(b.caption),
                                       QString::fromUtf8(b.hint), b.command);
        button->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
        fButtons->addWidget(button);
        if (b.needsSource) fLists[Source]->commands.push_back(button);
    }
}

void TwoLists::SetMenu(QMenu* menu) {
    addActions(menu->actions());
    setContextMenuPolicy(Qt::CustomContextMenu);
    connect(this, &QWidget::customContextMenuRequested, menu,
            [this, menu](const QPoint& at) { menu->popup(mapToGlobal(at)); });
}

const TwoLists::Entries& TwoLists::In(Side side) const { return fLists[side]->entries; }

QStringList TwoLists::Texts(Side side) const {
    QStringList texts;
    for (const int entry : In(side)) texts << fTexts[entry];
    return texts;
}

void TwoLists::NeedChosen() const {
    if (In(Chosen).empty())
        throw DataError(QStringLiteral("Nic nie wybrano: lista \"%1\" jest pusta")
                            .arg(QString::fromUtf8(fWhat.chosen).remove(u':')));
}

void TwoLists::Propose() { fProposed = In(Chosen); }

QStringList TwoLists::LeftOut() const {
    return !fProposed.empty() && In(Chosen) == fProposed ? Texts(Source) : QStringList();
}

QStringList TwoLists::AddedTo() const {
    Entries proposed = fProposed;
    std::ranges::sort(proposed);
    QStringList stayed;
    for (const int entry : In(Chosen))
        if (std::ranges::binary_search(proposed, entry)) stayed << fTexts[entry];
    const bool isWhole = std::ssize(proposed) == stayed.size() && std::ssize(In(Chosen)) > stayed.size();
    return isWhole && !In(Source).empty() ? stayed : QStringList();
}

// Shown once, however much changes.
void TwoLists::Change(const std::function<void()>& change) {
    fLists[Source]->lines->Update([&] { fLists[Chosen]->lines->Update(change); });
    for (const List* list : fLists)
        for (QWidget* button : list->commands) button->setEnabled(!list->entries.empty());
}

void TwoLists::Offer(QStringList texts) {
    const QStringList before = Texts(Chosen);
    Change([&] {
        fTexts = std::move(texts);
        fLists[Chosen]->entries.clear();
        Entries& source = fLists[Source]->entries;
        source.resize(fTexts.size());
        std::iota(source.begin(), source.end(), 0);
    });
    Choose(before);
}

void TwoLists::Move(Side from, const Test& moves, bool lastFirst) {
    Entries staying, moving;
    for (const int entry : In(from)) (moves(entry) ? moving : staying).push_back(entry);
    if (lastFirst) std::ranges::reverse(moving);
    Change([&] {
        fLists[from]->entries = std::move(staying);
        Entries& to = fLists[Other(from)]->entries;
        to.insert(to.end(), moving.begin(), moving.end());
        if (from == Chosen && fWhat.sourceKeepsOrder) std::ranges::sort(to);
    });
}

void TwoLists::MarkNext(Side side, int row) {
    List& list = *fLists[side];
    list.setFocus();
    list.setCurrentIndex(list.lines->index(std::min(row, list.lines->rowCount() - 1)));
}

// What stands where the first moved one stood is marked next.
void TwoLists::MoveMarked(Side from) {
    const QItemSelection marks = fLists[from]->selectionModel()->selection();
    if (marks.isEmpty()) return MarkNext(from, 0);
    std::vector<bool> marked(fTexts.size());
    int first = marks.first().top();
    for (const QItemSelectionRange& range : marks) {
        first = std::min(first, range.top());
        for (int row = range.top(); row <= range.bottom(); ++row) marked[In(from)[row]] = true;
    }
    Move(
        from, [&](int entry) { return bool(marked[entry]); }, fWhat.lastFirst);
    MarkNext(from, first);
    if (from == Source || !fWhat.sourceKeepsOrder) fLists[Other(from)]->scrollToBottom();
}

void TwoLists::MoveAll(Side from) {
    Move(from, [](int) { return true; });
    MarkNext(from, 0);
}

void TwoLists::ChooseIf(const Test& wanted) {
    std::erase_if(fProposed, wanted);  // these are chosen anew
    Move(Source, wanted);
}

// Of equal texts the first one goes first.
void TwoLists::Choose(const QStringList& texts) {
    if (texts.isEmpty()) return;
    QMultiHash<QString, int> places;  // gives back first what was put in last
    places.reserve(texts.size());
    for (int place = int(texts.size()); place-- > 0;) places.insert(texts[place], place);
    constexpr int kMissing = -1;
    Entries found(texts.size(), kMissing), staying;
    for (const int entry : In(Source))
        if (places.contains(fTexts[entry]))
            found[places.take(fTexts[entry])] = entry;
        else
            staying.push_back(entry);
    std::erase(found, kMissing);
    Change([&] {
        fLists[Source]->entries = std::move(staying);
        Entries& chosen = fLists[Chosen]->entries;
        chosen.insert(chosen.end(), found.begin(), found.end());
    });
}

void TwoLists::Add(const QString& text) {
    Change([&] {
        fLists[Chosen]->entries.push_back(int(fTexts.size()));
        fTexts << text;
    });
}

void TwoLists::Keep(const Test& stays) {
    Change([&] {
        for (List* list : fLists) std::erase_if(list->entries, std::not_fn(stays));
    });
}

}  // namespace platform
