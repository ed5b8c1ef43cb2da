#include "APPS/Fieldor/core/tasks/windows/ChooseStationsDialog.h"

#include <QPushButton>
#include <QScopedValueRollback>
#include <QSet>

#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

using platform::ModalResult;
using platform::TwoLists;

TDlgWyborSt::TDlgWyborSt(Session& session)
    : fSession(session),
      fLists(new TwoLists({.source = "Lista stanowisk: [ID ] Nr",
                           .chosen = "Wybrane stanowiska",
                           .sourceKeepsOrder = true,
                           .lastFirst = true})) {
    setObjectName(QStringLiteral("DlgWyborSt"));
    setWindowTitle(QStringLiteral("Wybór stanowisk"));
    fLists->AddButtons({{"PrzedzialBtn", "1-7 ", "Wybór przedziałem ID", [this] { PrzedzialBtnClick(); }}});
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(fLists);
    AddButtons(*rows, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("Anuluj"), ModalResult::Cancel}});
    resize(420, 300);
    InitCalcForm(session, *this);
    OnShow = [this] { FormShow(); };
    OnCloseQuery = [this] {
        if (Result() == ModalResult::Ok) fLists->NeedChosen();
        return true;
    };
}

int TDlgWyborSt::GetSelectedCnt() const {
    return Result() == ModalResult::Ok ? int(fLists->In(TwoLists::Chosen).size()) : 0;
}
std::int64_t TDlgWyborSt::GetSelected(int i) const { return IdAt(TwoLists::Chosen, i); }
std::int64_t TDlgWyborSt::GetSrc(int i) const { return IdAt(TwoLists::Source, i); }

std::int64_t TDlgWyborSt::IdAt(TwoLists::Side side, int i) const {
    const TwoLists::Entries& entries = fLists->In(side);
    return size_t(i) < entries.size() ? fIds[entries[i]] : 0;
}

void TDlgWyborSt::FormShow() {
    const bool isSameJob = std::exchange(fJobNumber, fSession.JobNumber()) == fSession.JobNumber();
    // They still were, if since then the user has only looked at what he might delete.
    const bool areAll = fLists->In(TwoLists::Source).empty() || (fWereAll && !fLists->LeftOut().isEmpty());
    fWereAll = isSameJob && !fIds.empty() && areAll;
    if (!isSameJob) fLists->Offer({});  // another job has stations of the same numbers
    std::vector<std::int64_t> chosen;
    QSet<std::int64_t> leftOut;
    for (const int entry : fLists->In(TwoLists::Chosen)) chosen.push_back(fIds[entry]);
    for (const int entry : fLists->In(TwoLists::Source)) leftOut << fIds[entry];
    platform::Query stations(fSession.Database(), "select ID, N1 from MASTER where Type = 'STN' order by ID");
    stations.Open();
    QStringList entries;
    QHash<std::int64_t, QString> entryOf;
    for (fIds.clear(); !stations.Eof(); stations.Next()) {
        fIds.push_back(stations.Integer(u"ID"));
        entries << QStringLiteral("[%1] %2").arg(fIds.back(), 3).arg(stations.Text(u"N1"));
        entryOf.insert(fIds.back(), entries.back());
    }
    QStringList again;  // in their order, also those whose numbers were corrected
    for (const std::int64_t id : chosen) again << entryOf.value(id);
    fLists->Offer({});
    fLists->Offer(entries);
    fLists->Choose(again);
    fLists->ChooseIf([&](int i) { return OffersAll ? !leftOut.contains(fIds[i]) : fWereAll && OffersLater; });
    fLists->Propose();
    findChild<QPushButton*>()->setFocus();  // OK
}

// The stations come in the order of the ranges as they were typed, each range by ascending ID.
void TDlgWyborSt::PrzedzialBtnClick() {
    const auto answer =
        platform::Prompts::The().Input(QStringLiteral("Wybór stanowisk po ID (od do)"),
                                       QStringLiteral("Podaj przedział ID np: 1 10,30 60 lub 2,7,35"), fRanges);
    if (!answer || answer->isEmpty()) return;
    fRanges = *answer;
    const auto isPoint = [](const QString&) { return false; };  // "3-8" can't be an ID
    for (const QString& item : fRanges.split(u',', Qt::SkipEmptyParts))
        fLists->ChooseIf(
            [this, range = PktRanges(item, isPoint)](int i) { return range.Contains(QString::number(fIds[i])); });
}

static std::vector<std::int64_t> ChooseIn(TDlgWyborSt& dialog) {
    if (dialog.ShowModal() != ModalResult::Ok) throw platform::Abort();
    std::vector<std::int64_t> ids;
    for (int i = 0; i < dialog.GetSelectedCnt(); ++i) ids.push_back(dialog.GetSelected(i));
    return ids;
}

std::vector<std::int64_t> ChooseStations(Session& session) { return ChooseIn(session.The<TDlgWyborSt>()); }

std::vector<std::int64_t> ChooseStationsOfPickets(Session& session) {
    struct OfPickets {
        explicit OfPickets(Session& session) : dialog(session) { dialog.OffersAll = true; }
        TDlgWyborSt dialog;
    };
    auto& dialog = session.The<OfPickets>().dialog;
    const auto ids = ChooseIn(dialog);
    TellLeftOut(session.Mesg(), u"Nie wybrano stanowisk", dialog.LeftOut());
    return ids;
}

std::vector<std::int64_t> ChooseStationsToDelete(Session& session) {
    const QScopedValueRollback onlyFormer(session.The<TDlgWyborSt>().OffersLater, false);
    return ChooseStations(session);
}

std::vector<std::int64_t> ChooseStationsToHandOver(Session& session) {
    const auto ids = ChooseStations(session);
    const auto& dialog = session.The<TDlgWyborSt>();
    TellLeftOut(session.Mesg(), u"Nie wybrano stanowisk", dialog.LeftOut());
    TellLeftOut(session.Mesg(),
                u"Wybrano także stanowiska z poprzedniego wyboru. Jeżeli są zbędne, powtórz polecenie bez nich",
                dialog.AddedTo());
    return ids;
}

}  // namespace fieldor
