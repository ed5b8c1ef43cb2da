#include "APPS/Fieldor/core/pointlist/windows/DlgListPkt.h"

#include <QLabel>
#include <QListView>
#include <QPushButton>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointlist/windows/DlgPrzesiewanie.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/text/TextReader.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"

namespace fieldor {

using platform::DataError;
using platform::ModalResult;
using platform::Prompts;

void PointEntries::Update(const std::function<void()>& change) {
    beginResetModel();
    const auto end = qScopeGuard([this] { endResetModel(); });
    change();
}

QVariant PointEntries::data(const QModelIndex& index, int role) const {
    return role == Qt::DisplayRole ? QVariant(fPoints[index.row()].Nr) : QVariant();
}

// Entries are dropped between others, never into one.
Qt::ItemFlags PointEntries::flags(const QModelIndex& index) const {
    if (!index.isValid()) return Qt::ItemIsDropEnabled;
    return Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsDragEnabled | Qt::ItemNeverHasChildren;
}

bool PointEntries::moveRows(const QModelIndex&, int row, int count, const QModelIndex&, int to) {
    if (!beginMoveRows({}, row, row + count - 1, {}, to)) return false;
    const auto first = fPoints.begin();
    if (to < row)
        std::rotate(first + to, first + row, first + row + count);
    else
        std::rotate(first + row, first + row + count, first + to);
    endMoveRows();
    return true;
}

TDlgListPkt::TDlgListPkt(Session& session) : fSession(session) {
    setObjectName(QStringLiteral("DlgListPkt"));
    setWindowTitle(QStringLiteral("Wybór punktów"));
    auto* all = new QVBoxLayout(this);
    auto* lists = new QHBoxLayout;
    all->addLayout(lists);
    MakeList(*lists, fSource, "SrcList", QStringLiteral("Lista punktów:"));
    auto* buttons = new QVBoxLayout;
    lists->addLayout(buttons);
    MakeList(*lists, fChosen, "DstList", QStringLiteral("Wybrane punkty"));
    fChosen.list->setDragDropMode(QAbstractItemView::InternalMove);
    MakeButtons(*buttons);
    MakeMenu();
    AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    resize(480, 460);
    SetUpForm(session.Setup(), *this);
    OnShow = [this] {
        if (!NieZBazy) Load();
        ShowButtons();
        fSource.list->setFocus();
    };
}

void TDlgListPkt::MakeList(QBoxLayout& to, Side& side, const char* name, const QString& title) {
    side.list = new QListView;
    side.list->setObjectName(QString::fromLatin1(name));
    side.list->setModel(&side.entries);
    side.list->setUniformItemSizes(true);
    side.list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    auto* head = new QHBoxLayout;
    head->addWidget(new QLabel(title));
    head->addStretch();
    head->addWidget(new platform::SpeedButton(QStringLiteral("Sort") + side.list->objectName(),
                                              QStringLiteral("Sortuj"), QStringLiteral("Wg. numerów"),
                                              [this, &side] { Change([&] { PointChoice::Sort(side.points); }); }));
    auto* column = new QVBoxLayout;
    column->addLayout(head);
    column->addWidget(side.list);
    to.addLayout(column, 1);
}

void TDlgListPkt::MakeButtons(QBoxLayout& to) {
    const auto add = [&](const char* name, const char* caption, const char* hint, std::function<void()> command) {
        auto* button = new QPushButton(QString::fromUtf8(caption));
        button->setObjectName(QString::fromLatin1(name));
        platform::SetHint(button, QString::fromUtf8(hint));
        platform::OnClick(button, std::move(command));
        to.addWidget(button);
        return button;
    };
    to.addStretch();
    fSource.commands = {add("IncludeBtn", ">", "", [this] { MoveMarked(fSource, fChosen); }),
                        add("IncAllBtn", ">>", "", [this] { MoveAll(fSource, fChosen); })};
    fChosen.commands = {add("ExcludeBtn", "<", "", [this] { MoveMarked(fChosen, fSource); }),
                        add("ExAllBtn", "<<", "", [this] { MoveAll(fChosen, fSource); })};
    to.addSpacing(12);
    fSource.commands.push_back(add("RangeBtn", "1-7 ", "Wybór przedziałem", [this] { SelectRanges(); }));
    fSource.commands.push_back(add("PatternBtn", "12*", "Wybór wg. wzorca", [this] { SelectPattern(); }));
    add("CodeBtn", "kod", "Wybór wg. kodu punktu", [this] { SelectCode(); });
    add("TypeBtn", "typ", "Wybór wg. typu punktu", [this] { SelectType(); });
    to.addSpacing(12);
    fScreening = add("ScreeningBtn", "Przesiewanie...", "", [this] { Screen(); });
    add("HeightsBtn", "Zakres H", "", [this] { ScreenHeights(); });
    to.addStretch();
}

void TDlgListPkt::MakeMenu() {
    struct Item {
        const char *caption, *shortcut;
        std::function<void()> command;
    };
    const Item items[] = {
        {">", "Ctrl+Ins", [this] { MoveMarked(fSource, fChosen); }},
        {"<", "Ctrl+Del", [this] { MoveMarked(fChosen, fSource); }},
        {">>", "Shift+Ins", [this] { MoveAll(fSource, fChosen); }},
        {"<<", "Shift+Del", [this] { MoveAll(fChosen, fSource); }},
        {"przedział", "", [this] { SelectRanges(); }},
        {"wzorzec", "", [this] { SelectPattern(); }},
        {"Zapis wyboru do pliku", "", [this] { SaveChoice(); }},
        {"Odczyt wyboru z pliku", "", [this] { ReadChoice(); }},
    };
    auto* menu = new QMenu(this);
    for (const Item& item : items)
        platform::AddItem(*menu, {}, QString::fromUtf8(item.caption), QString::fromLatin1(item.shortcut), item.command);
    addActions(menu->actions());
    for (QListView* list : {fSource.list, fChosen.list}) {
        list->setContextMenuPolicy(Qt::CustomContextMenu);
        connect(list, &QWidget::customContextMenuRequested, menu,
                [menu, list](const QPoint& at) { menu->popup(list->viewport()->mapToGlobal(at)); });
    }
}

// --- for callers

std::vector<Punkt> TDlgListPkt::Choose() {
    return ShowModal() == ModalResult::Ok ? fChoice.chosen : std::vector<Punkt>();
}

std::vector<Punkt> TDlgListPkt::ChooseFrom(std::vector<Punkt> points) {
    const auto restore = qScopeGuard([this, before = std::exchange(fChoice, {std::move(points), {}})]() mutable {
        Change([&] { fChoice = std::move(before); });
        NieZBazy = false;
        fScreening->show();
    });
    NieZBazy = true;
    fScreening->hide();
    return Choose();
}

void TDlgListPkt::Load() {
    Change([this] { fChoice.Load(AllPoints(fSession.Database())); });
}

void TDlgListPkt::ClearSelection() {
    Change([this] { fChoice.chosen.clear(); });
}

void TDlgListPkt::MakeSelected(const QStringList& numbers) {
    Load();
    Change([&] { fChoice.Choose(numbers); });
}

void TDlgListPkt::WybierzListePkt(const QString& ranges) {
    if (ranges.isEmpty()) return;
    Load();
    Select([wanted = PktRanges(ranges)](const Punkt& p) { return wanted.Contains(p.Nr); });
}

bool TDlgListPkt::GetFirst(QString& nr) {
    cntr = 0;
    if (fChoice.chosen.empty()) return false;
    nr = fChoice.chosen.front().Nr;
    return true;
}

bool TDlgListPkt::GetNext(QString& nr) {
    if (++cntr >= fChoice.chosen.size()) return false;
    nr = fChoice.chosen[cntr].Nr;
    return true;
}

// --- moving

void TDlgListPkt::Change(const std::function<void()>& change) {
    fSource.entries.Update([&] { fChosen.entries.Update(change); });
    ShowButtons();
}

void TDlgListPkt::ShowButtons() {
    for (const Side* side : {&fSource, &fChosen})
        for (QWidget* button : side->commands) button->setEnabled(!side->points.empty());
}

void TDlgListPkt::MoveMarked(Side& from, Side& to) {
    std::vector<bool> marked(from.points.size());
    for (const QModelIndex& index : from.list->selectionModel()->selectedIndexes()) marked[index.row()] = true;
    const int first = int(std::ranges::find(marked, true) - marked.begin());
    if (first == int(marked.size())) return;
    Change([&] {
        size_t i = 0;
        PointChoice::Move(from.points, to.points, [&](const Punkt&) { return marked[i++]; });
    });
    from.list->setCurrentIndex(from.entries.index(std::min(first, int(from.points.size()) - 1)));
    to.list->scrollToBottom();
}

void TDlgListPkt::MoveAll(Side& from, Side& to) {
    Change([&] { PointChoice::MoveAll(from.points, to.points); });
}

void TDlgListPkt::Select(const PointChoice::Test& moves) {
    Change([&] { PointChoice::Move(fChoice.source, fChoice.chosen, moves); });
}

// What the user answers, proposed again the next time. False: cancelled or empty.
static bool AskFor(QString& text, const QString& title, const QString& prompt) {
    const auto answer = Prompts::The().Input(title, prompt, text);
    if (!answer || answer->isEmpty()) return false;
    text = *answer;
    return true;
}

void TDlgListPkt::SelectRanges() {
    if (!AskFor(fRanges, QStringLiteral("Wybór punktów od do"),
                QStringLiteral("Podaj przedział np: 1 10,30 60 lub 2,7,35")))
        return;
    Select([wanted = PktRanges(fRanges)](const Punkt& p) { return wanted.Contains(p.Nr); });
}

void TDlgListPkt::SelectPattern() {
    if (!AskFor(fPattern, QStringLiteral("Wybór punktów wg. wzorca"), QStringLiteral("Podaj wzorzec np: 12* lub *a")))
        return;
    Select([this](const Punkt& p) { return MatchPattern(p.Nr, fPattern); });
}

void TDlgListPkt::SelectCode() {
    if (!AskFor(fCode, QStringLiteral("Wybór punktów wg. kodu punktu"), QStringLiteral("Podaj kod (lub wzorzec z *)")))
        return;
    Select([this](const Punkt& p) { return MatchPattern(p.kod, fCode); });
}

void TDlgListPkt::SelectType() {
    QString text = fType;
    if (!AskFor(text, QStringLiteral("Wybór punktów wg. typu punktu"), QStringLiteral("Podaj typ (0,1,2,..)"))) return;
    const auto type = platform::ReadInt(text);
    if (!type) throw DataError(QStringLiteral("\"%1\" nie jest liczbą całkowitą").arg(text));
    fType = text;
    Select([&](const Punkt& p) { return p.typ == *type; });
}

// --- narrowing both lists

void TDlgListPkt::Screen() {
    const auto wanted = fSession.The<TDlgPrzesiewanie>().Ask();
    if (!wanted) return;
    Load();
    Change([&] { fChoice.Keep([&](const Punkt& p) { return wanted->przesiane(fSession.Setup(), p); }); });
}

static std::optional<double> AskForHeight(const QString& prompt) {
    const auto text = Prompts::The().Input(QStringLiteral("Przesiewanie po H"), prompt, QStringLiteral("0"));
    if (!text) return {};
    const auto height = platform::ReadNumber(*text, platform::DecimalMark::Either);
    if (!height) throw DataError(QStringLiteral("\"%1\" nie jest liczbą").arg(*text));
    return height;
}

void TDlgListPkt::ScreenHeights() {
    const auto least = AskForHeight(QStringLiteral("Podaj minimalne H"));
    if (!least) return;
    const auto most = AskForHeight(QStringLiteral("Podaj maksymalne H"));
    if (!most) return;
    Change([&] { fChoice.Keep([&](const Punkt& p) { return p.H > *least && p.H < *most; }); });
}

// --- choices in files: a number in each line

void TDlgListPkt::SaveChoice() {
    Prompts::FileQuestion question{.title = QStringLiteral("Zapisz jako"),
                                   .folder = fSession.Job().Folder(),
                                   .filter = QStringLiteral("Pliki tekstowe (*.txt);;Wszystkie pliki (*)"),
                                   .extension = QStringLiteral("txt")};
    const auto file = Prompts::The().SaveFile(question);
    if (!file) return;
    QString lines;
    for (const Punkt& point : fChoice.chosen) lines += point.Nr + u'\n';
    if (const auto saved = platform::WriteTextFile(*file, lines); !saved) throw DataError(saved.error());
}

void TDlgListPkt::ReadChoice() {
    Prompts::FileQuestion question{.title = QStringLiteral("Otwórz"),
                                   .folder = fSession.Job().Folder(),
                                   .filter = QStringLiteral("Pliki tekstowe (*.txt);;Wszystkie pliki (*)")};
    const auto path = Prompts::The().OpenFile(question);
    if (!path) return;
    auto file = platform::TextReader::Open(*path);
    if (!file) throw DataError(file.error().Message());
    QStringList numbers;
    while (!file->AtEnd()) numbers << file->ReadLine();
    Change([&] {
        PointChoice::MoveAll(fChoice.chosen, fChoice.source);
        fChoice.Choose(numbers);
    });
}

void DeletePointList(Session& session) {
    const std::vector<Punkt> points = session.The<TDlgListPkt>().Choose();
    platform::Table& table = session.Job().TablePkt;
    for (const Punkt& point : points)
        if (table.FindKey({{u"NrNum", PktNrNum(point.Nr)}, {u"Nr", point.Nr}})) table.Delete();
}

}  // namespace fieldor
