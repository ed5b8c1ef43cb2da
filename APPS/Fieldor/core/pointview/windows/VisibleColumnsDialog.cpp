#include "APPS/Fieldor/core/pointview/windows/VisibleColumnsDialog.h"

#include <QListWidget>

#include "PLATFORM/ui/Controls.h"

namespace fieldor {

using platform::ModalResult;
using platform::SpeedButton;

TDlgPktColumns::TDlgPktColumns() : List(new QListWidget) {
    setObjectName(QStringLiteral("DlgPktColumns"));
    setWindowTitle(QStringLiteral("Widoczność kolumn"));
    List->setObjectName(QStringLiteral("List"));
    auto* marks = new QHBoxLayout;
    marks->addWidget(new SpeedButton(QStringLiteral("SBSelectAll2"), QStringLiteral("☑"),
                                     QStringLiteral("Zaznacz wszystko"), [this] { CheckAll(true); }));
    marks->addWidget(new SpeedButton(QStringLiteral("SBUnselectAll2"), QStringLiteral("☐"),
                                     QStringLiteral("Wyłącz wszystko"), [this] { CheckAll(false); }));
    marks->addStretch();
    auto* all = new QVBoxLayout(this);
    all->addWidget(List);
    all->addLayout(marks);
    AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    resize(260, 430);
}

void TDlgPktColumns::CheckAll(bool on) {
    for (int i = 0; i < List->count(); ++i) List->item(i)->setCheckState(on ? Qt::Checked : Qt::Unchecked);
}

bool TDlgPktColumns::Ask(std::vector<Line>& lines) {
    for (const Line& line : lines)
        (new QListWidgetItem(line.column, List))->setCheckState(line.shown ? Qt::Checked : Qt::Unchecked);
    if (ShowModal() != ModalResult::Ok) return false;
    for (int i = 0; i < List->count(); ++i) lines[i].shown = List->item(i)->checkState() == Qt::Checked;
    return true;
}

}  // namespace fieldor
