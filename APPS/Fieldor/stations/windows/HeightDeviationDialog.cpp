#include "APPS/Fieldor/stations/windows/HeightDeviationDialog.h"

#include <QGridLayout>

#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/stations/windows/StationRows.h"
#include "PLATFORM/ui/Bound.h"

namespace fieldor {

TDlgTachOdch::TDlgTachOdch(platform::Table& task) : VLabel(new QLabel(QStringLiteral("Kąt V/dH"))) {
    setObjectName(QStringLiteral("DlgTachOdch"));
    setWindowTitle(QStringLiteral("Dane do obliczenia odchyłek wysokościowych"));
    setWindowFlags(Qt::Dialog);
    VLabel->setObjectName(QStringLiteral("VLabel"));
    auto* grid = new QGridLayout;
    grid->addWidget(VLabel, 0, 1);
    grid->addWidget(new QLabel(QStringLiteral("H celu")), 0, 2);
    for (int i : {0, 1}) {
        const tachymetry::ReferenceColumns& columns = tachymetry::kReferences[i];
        auto* vertical = new platform::BoundEdit(task, columns.vertical.toString());
        auto* caption = new QLabel(QStringLiteral("Nawiązanie %1:").arg(i + 1));
        caption->setBuddy(vertical);
        grid->addWidget(caption, i + 1, 0);
        grid->addWidget(vertical, i + 1, 1);
        grid->addWidget(new platform::BoundEdit(task, columns.targetHeight.toString()), i + 1, 2);
    }
    auto* all = new QVBoxLayout(this);
    all->addLayout(grid);
    AddButtons(*all, {{QStringLiteral("&Zamknij"), platform::ModalResult::Cancel}});
    setMinimumWidth(fontMetrics().horizontalAdvance(windowTitle()) * 3 / 2);  // for its title
    EnterMovesFocus = true;
    TranslateForm(*this);
}

void TDlgTachOdch::Show(int reference) {
    Form::Show();
    findChild<QWidget*>(QStringLiteral("Edit") + tachymetry::kReferences[reference - 1].vertical.toString())
        ->setFocus(Qt::TabFocusReason);
}

}  // namespace fieldor
