#include "APPS/Fieldor/core/points/windows/PickPointDialog.h"

#include <QHeaderView>
#include <QPushButton>
#include <QScrollBar>
#include <QTableView>
#include <QVBoxLayout>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {

using platform::ModalResult;

TDlgPickPkt::TDlgPickPkt(Session& session) : LookupPkt(session.Database()), Grid(new QTableView) {
    setObjectName(QStringLiteral("DlgPickPkt"));
    setWindowTitle(QStringLiteral("Lista punktów"));
    Grid->setObjectName(QStringLiteral("Grid"));
    Grid->setModel(&LookupPkt);
    Grid->setSelectionBehavior(QAbstractItemView::SelectRows);
    Grid->setSelectionMode(QAbstractItemView::SingleSelection);
    Grid->setVerticalScrollMode(QAbstractItemView::ScrollPerItem);
    Grid->setTabKeyNavigation(false);
    Grid->horizontalHeader()->hide();
    Grid->horizontalHeader()->setStretchLastSection(true);
    Grid->verticalHeader()->hide();
    Grid->verticalHeader()->setDefaultSectionSize(Grid->fontMetrics().height() + 4);
    connect(Grid, &QTableView::doubleClicked, this, [this] { SetResult(ModalResult::Ok); });
    connect(&LookupPkt, &PointList::Completed, this, [this](int rowsBefore) {
        Grid->doItemsLayout();  // the scroll bar knows of the new rows only then
        Grid->verticalScrollBar()->setValue(Grid->verticalScrollBar()->value() + rowsBefore);
    });

    auto* ok = new QPushButton(QStringLiteral("OK"));
    SetResultOf(ok, ModalResult::Ok);
    auto* cancel = new QPushButton(QStringLiteral("&Anuluj"));
    SetResultOf(cancel, ModalResult::Cancel);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(ok);
    buttons->addWidget(cancel);
    auto* all = new QVBoxLayout(this);
    all->addWidget(Grid);
    all->addLayout(buttons);
    resize(280, 480);
    SetUpForm(session.Setup(), *this);
}

bool TDlgPickPkt::PickPkt(platform::Table& tab, const QString& field) {
    const int row = LookupPkt.Begin(PktNrOf(tab[field].Text()));
    OnShow = [this, row] {
        Grid->setFocus();
        Grid->setCurrentIndex(LookupPkt.index(row, 0));
        Grid->scrollTo(Grid->currentIndex(), QAbstractItemView::PositionAtCenter);
    };
    if (ShowModal() != ModalResult::Ok) return false;
    const QString nr = LookupPkt.NrAt(Grid->currentIndex().row());
    if (nr.isEmpty()) return false;
    tab[field].SetDisplayText(nr);
    return true;
}

}  // namespace fieldor
