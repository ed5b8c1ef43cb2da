#include "APPS/Fieldor/areas/windows/PlotListDialog.h"

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/ui/Controls.h"

namespace fieldor {

using platform::ModalResult;
using platform::SpeedButton;

TDlgArea::TDlgArea(Session& session) : fSession(session), Dt(session.Database(), QStringLiteral("MASTER"), this) {
    setObjectName(QStringLiteral("DlgArea"));
    setWindowTitle(QStringLiteral("Lista działek"));
    for (const char* column : {"ID", "N1", "F1", "Typ2"}) Dt.Stored(QString::fromLatin1(column));
    Dt.SetRange(QStringLiteral("Type"), QStringLiteral("PL1"));
    ShowPlotAreas(session, Dt);

    Grid = new platform::DataGrid(Dt, {{.field = QStringLiteral("N1"), .title = QStringLiteral("Nr dz."), .width = 12},
                                       {.field = QStringLiteral("F1"), .title = QStringLiteral("Pole"), .width = 14}});
    Grid->setObjectName(QStringLiteral("Grid"));
    Grid->ReadOnly = true;
    Grid->SetMultiSelect(true);
    Grid->OnDblClick = [this] { SetResult(ModalResult::Ok); };

    auto* all = new QVBoxLayout(this);
    auto* tools = new QHBoxLayout;
    tools->addWidget(new SpeedButton(QStringLiteral("FindSB"), QStringLiteral("Szukaj"),
                                     QStringLiteral("Szukaj wg. numeru działki"), [this] { Find(); }));
    tools->addWidget(new SpeedButton(QStringLiteral("SBSelectAll"), QStringLiteral("Wszystkie"),
                                     QStringLiteral("Zaznacz wszystko"), [this] { SelectAll(); }));
    tools->addStretch();
    all->addLayout(tools);
    all->addWidget(Grid, 1);
    AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    OnClose = [this] {
        fChosen = Grid->MarkedRows();
        if (fChosen.empty()) fChosen = {Dt.Id()};
    };
    Dt.Open();
    TranslateForm(*this);
    resize(340, 420);
}

void TDlgArea::Find() {
    const auto nr = platform::Prompts::The().Input(QStringLiteral("Szukaj działki"), QStringLiteral("Podaj nr działki"),
                                                   Dt[kPlotNr].Text());
    if (!nr) return;
    if (!Dt.FindKey({{kPlotNr, *nr}})) {
        Dt.First();
        return fSession.Mesg().error(QStringLiteral("Nie znaleziono"));
    }
    if (Grid->MarkedRows().size() <= 1) Grid->MarkRows({Dt.Id()});  // a click before has marked another plot
}

void TDlgArea::SelectAll() {
    std::vector<std::int64_t> all;
    for (int row = 0; row < Dt.Count(); ++row) all.push_back(Dt.IdAt(row));
    Grid->MarkRows(std::move(all));
}

std::vector<TDzialka> TDlgArea::Choose() {
    if (ShowModal() != ModalResult::Ok) return {};
    std::vector<TDzialka> plots;
    for (const std::int64_t id : fChosen)
        if (auto plot = FindPlotById(fSession, id)) plots.push_back(std::move(*plot));
    return plots;
}

}  // namespace fieldor
