#include "APPS/Fieldor/core/points/windows/DlgPickPkt.h"

#include <QHeaderView>
#include <QPushButton>
#include <QVBoxLayout>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/ui/Grid.h"

namespace fieldor {

using platform::ModalResult;

TDlgPickPkt::TDlgPickPkt(Session& session) : LookupPkt(session.Database(), QStringLiteral("POINTS")) {
    setObjectName(QStringLiteral("DlgPickPkt"));
    setWindowTitle(QStringLiteral("Lista punktów"));
    LookupPkt.Stored(QStringLiteral("NrNum")).Visible = false;
    LookupPkt.Stored(QStringLiteral("Nr")).DisplayWidth = 25;
    LookupPkt.SetOrder("NrNum, Nr");
    LookupPkt.ReadOnly = true;

    auto* grid = new platform::DataGrid(LookupPkt);
    grid->setObjectName(QStringLiteral("Grid"));
    grid->ReadOnly = true;
    grid->setSelectionBehavior(QAbstractItemView::SelectRows);
    grid->horizontalHeader()->setStretchLastSection(true);
    auto* ok = new QPushButton(QStringLiteral("OK"));
    SetResultOf(ok, ModalResult::Ok);
    auto* cancel = new QPushButton(QStringLiteral("&Anuluj"));
    SetResultOf(cancel, ModalResult::Cancel);
    grid->OnDblClick = [this] { SetResult(ModalResult::Ok); };

    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(ok);
    buttons->addWidget(cancel);
    auto* all = new QVBoxLayout(this);
    all->addWidget(grid);
    all->addLayout(buttons);
    resize(280, 480);
    OnShow = [grid] { grid->setFocus(); };
}

bool TDlgPickPkt::PickPkt(platform::Table& tab, const QString& field) {
    LookupPkt.Open();
    const QString nr = PktNrOf(tab[field].Text());
    LookupPkt.FindKey({{u"NrNum", PktNrNum(nr)}, {u"Nr", nr}});
    if (ShowModal() != ModalResult::Ok || LookupPkt.Count() == 0) return false;
    tab[field].Set(LookupPkt[u"Nr"].Text());
    return true;
}

}  // namespace fieldor
