#include "APPS/Fieldor/core/pointview/windows/PointColumnsToShowDialog.h"

#include <QCheckBox>
#include <QComboBox>

#include "PLATFORM/ui/Look.h"

namespace fieldor {

using platform::ModalResult;

TDlgPkt2Col::TDlgPkt2Col(Session&)
    : List1(new QComboBox), List2(new QComboBox), Exchange(new QCheckBox(QStringLiteral("Zamień kolumny"))) {
    setObjectName(QStringLiteral("DlgPkt2Col"));
    setWindowTitle(QStringLiteral("Wybór kolumn"));
    List1->setObjectName(QStringLiteral("List1"));
    List2->setObjectName(QStringLiteral("List2"));
    Exchange->setObjectName(QStringLiteral("Exchange"));
    auto* rows = new platform::FieldRows;
    rows->Row({{QStringLiteral("Kolumna źródłowa"), List1}}).Row({{QStringLiteral("Kolumna docelowa:"), List2}});
    rows->Wide(Exchange);
    auto* all = new QVBoxLayout(this);
    all->addLayout(rows);
    AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("Anuluj"), ModalResult::Cancel}});
}

std::optional<TDlgPkt2Col::Choice> TDlgPkt2Col::Ask(const platform::Table& points) {
    for (QComboBox* list : {List1, List2}) {
        list->clear();
        for (size_t i = 1; i < points.Fields().size(); ++i)
            list->addItem(points.Fields()[i]->DisplayLabel, points.Fields()[i]->Name());
        list->setCurrentIndex(-1);
    }
    if (ShowModal() != ModalResult::Ok || List1->currentIndex() < 0 || List2->currentIndex() < 0) return {};
    return Choice{List1->currentData().toString(), List2->currentData().toString(), Exchange->isChecked()};
}

}  // namespace fieldor
