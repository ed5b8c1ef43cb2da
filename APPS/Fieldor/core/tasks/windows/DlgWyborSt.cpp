#include "APPS/Fieldor/core/tasks/windows/DlgWyborSt.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <algorithm>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

using platform::ListBox;
using platform::ModalResult;
using platform::SpeedButton;

namespace {

QString EntryOf(std::int64_t id, const QString& nr) { return QStringLiteral("[%1] %2").arg(id, 3).arg(nr); }

// The number between the brackets.
std::int64_t IdOf(const ListBox& list, int row) {
    const auto* entry = list.item(row);
    return entry ? entry->text().section(u'[', 1).section(u']', 0, 0).toLongLong() : 0;
}

}  // namespace

TDlgWyborSt::TDlgWyborSt(Session& session) : fSession(session) {
    setObjectName(QStringLiteral("DlgWyborSt"));
    setWindowTitle(QStringLiteral("Wybór stanowisk"));
    auto* lists = new QHBoxLayout;
    lists->addWidget(MakeList(SrcList, "SrcList", QStringLiteral("Lista stanowisk: [ID ] Nr"), false));
    SrcList->setSortingEnabled(true);
    auto* buttons = new QVBoxLayout;
    lists->addLayout(buttons);
    lists->addWidget(MakeList(DstList, "DstList", QStringLiteral("Wybrane stanowiska"), true));

    IncludeBtn = MakeButton("IncludeBtn", QStringLiteral(">"), [this] { Move(*SrcList, *DstList); });
    IncAllBtn = MakeButton("IncAllBtn", QStringLiteral(">>"), [this] { MoveAll(*SrcList, *DstList); });
    ExcludeBtn = MakeButton("ExcludeBtn", QStringLiteral("<"), [this] { Move(*DstList, *SrcList); });
    ExAllBtn = MakeButton("ExAllBtn", QStringLiteral("<<"), [this] { MoveAll(*DstList, *SrcList); });
    auto* range = MakeButton("PrzedzialBtn", QStringLiteral("1-7 "), [this] { PrzedzialBtnClick(); });
    platform::SetHint(range, QStringLiteral("Wybór przedziałem ID"));
    buttons->addStretch();
    for (QWidget* button : {IncludeBtn, IncAllBtn, ExcludeBtn, ExAllBtn, range}) buttons->addWidget(button);
    buttons->addStretch();

    auto* rows = new QVBoxLayout(this);
    rows->addLayout(lists);
    AddButtons(*rows, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("Anuluj"), ModalResult::Cancel}});
    resize(420, 300);
    InitCalcForm(session, *this);
    OnShow = [this] { FormShow(); };
}

QWidget* TDlgWyborSt::MakeList(ListBox*& list, const char* name, const QString& caption, bool ordered) {
    auto* side = new QWidget;
    auto* rows = new QVBoxLayout(side);
    rows->setContentsMargins({});
    rows->addWidget(new QLabel(caption));
    list = new ListBox(nullptr, ordered);
    list->setObjectName(QString::fromLatin1(name));
    rows->addWidget(list);
    return side;
}

SpeedButton* TDlgWyborSt::MakeButton(const char* name, const QString& caption, std::function<void()> run) {
    auto* button = new SpeedButton(QString::fromLatin1(name), caption, {}, std::move(run));
    button->setFixedWidth(36);
    return button;
}

int TDlgWyborSt::GetSelectedCnt() const { return Result() == ModalResult::Ok ? DstList->count() : 0; }
std::int64_t TDlgWyborSt::GetSelected(int i) const { return IdOf(*DstList, i); }
std::int64_t TDlgWyborSt::GetSrc(int i) const { return IdOf(*SrcList, i); }

void TDlgWyborSt::FormShow() {
    QStringList there;
    platform::Query stations(fSession.Database(), "select ID, N1 from MASTER where Type = 'STN' order by ID");
    for (stations.Open(); !stations.Eof(); stations.Next())
        there << EntryOf(stations.Integer(u"ID"), stations.Text(u"N1"));
    QStringList chosen = DstList->Lines();
    chosen.removeIf([&](const QString& entry) { return !there.contains(entry); });
    there.removeIf([&](const QString& entry) { return chosen.contains(entry); });
    SrcList->SetLines(there);
    DstList->SetLines(chosen);
    SetButtons();
    findChild<QPushButton*>()->setFocus();  // OK
}

void TDlgWyborSt::SetButtons() {
    for (QWidget* button : {IncludeBtn, IncAllBtn}) button->setEnabled(SrcList->count() > 0);
    for (QWidget* button : {ExcludeBtn, ExAllBtn}) button->setEnabled(DstList->count() > 0);
}

void TDlgWyborSt::SetItem(ListBox& list, int index) {
    list.setFocus();
    list.setCurrentRow(std::clamp(index, 0, std::max(list.count() - 1, 0)));
    SetButtons();
}

// From the last one up: several arrive in reverse order.
void TDlgWyborSt::Move(ListBox& from, ListBox& to) {
    int first = 0;
    for (int row = from.count() - 1; row >= 0; --row)
        if (from.item(row)->isSelected()) {
            to.addItem(from.takeItem(row));
            first = row;
        }
    SetItem(from, first);
}

void TDlgWyborSt::MoveAll(ListBox& from, ListBox& to) {
    while (from.count() > 0) to.addItem(from.takeItem(0));
    SetItem(from, 0);
}

// The stations come in the order of the ranges as they were typed, each range by ascending ID.
void TDlgWyborSt::PrzedzialBtnClick() {
    const auto answer =
        platform::Prompts::The().Input(QStringLiteral("Wybór stanowisk po ID (od do)"),
                                       QStringLiteral("Podaj przedział ID np: 1 10,30 60 lub 2,7,35"), fRanges);
    if (!answer || answer->isEmpty()) return;
    fRanges = *answer;
    for (const QString& item : fRanges.split(u',', Qt::SkipEmptyParts)) {
        const PktRanges range(item);
        std::vector<std::pair<std::int64_t, int>> taken;
        for (int row = 0; row < SrcList->count(); ++row)
            if (const auto id = IdOf(*SrcList, row); range.Contains(QString::number(id))) taken.emplace_back(id, row);
        std::ranges::sort(taken);
        QList<QListWidgetItem*> entries;
        for (const auto& [id, row] : taken) entries << SrcList->item(row);
        for (QListWidgetItem* entry : entries) DstList->addItem(SrcList->takeItem(SrcList->row(entry)));
    }
    SetButtons();
}

std::vector<std::int64_t> ChooseStations(Session& session) {
    auto& dialog = session.The<TDlgWyborSt>();
    if (dialog.ShowModal() != ModalResult::Ok) throw platform::Abort();
    std::vector<std::int64_t> ids;
    for (int i = 0; i < dialog.GetSelectedCnt(); ++i) ids.push_back(dialog.GetSelected(i));
    return ids;
}

}  // namespace fieldor
