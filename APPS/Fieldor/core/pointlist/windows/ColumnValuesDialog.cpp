#include "APPS/Fieldor/core/pointlist/windows/ColumnValuesDialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>

#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/ui/Look.h"

namespace fieldor {

using platform::ModalResult;

TDlgPktColumnData::TDlgPktColumnData(Session& session)
    : List(new QComboBox),
      Value(new QLineEdit),
      Value2(new QLineEdit),
      CaseSensitive(new QCheckBox(QStringLiteral("Małe/duże litery mają znaczenie"))),
      Porownanie(new platform::RadioGroup(
          QStringLiteral("Sposób porównywania"),
          {QStringLiteral("cały tekst dosłownie"), QStringLiteral("wystarczy częściowe dopasowanie"),
           QStringLiteral("w.g. wzorca (uwzględnia znaki: * ?)"), QStringLiteral("mniejsze niż"),
           QStringLiteral("większe niż"), QStringLiteral("różne od"), QStringLiteral("przedział do wartości:")})) {
    setObjectName(QStringLiteral("DlgPktColumnData"));
    setWindowTitle(QStringLiteral("Dane wybranego pola"));
    List->setObjectName(QStringLiteral("List"));
    Value->setObjectName(QStringLiteral("Value"));
    Value2->setObjectName(QStringLiteral("Value2"));
    CaseSensitive->setObjectName(QStringLiteral("CaseSensitive"));
    Porownanie->setObjectName(QStringLiteral("Porownanie"));
    Porownanie->SetItemIndex(0);
    Porownanie->layout()->addWidget(Value2);
    Value2->setEnabled(false);
    connect(Porownanie, &platform::RadioGroup::Chosen, Value2,
            [this](int how) { Value2->setEnabled(how == int(FieldOperator::Between)); });

    auto* all = new QVBoxLayout(this);
    auto* rows = new platform::FieldRows;
    rows->Row({{QStringLiteral("Pole"), List}}).Row({{QStringLiteral("Wartość"), Value}});
    all->addLayout(rows);
    platform::AddGroup(*all, QStringLiteral("Dodatkowe opcje")).Wide(CaseSensitive).Wide(Porownanie);
    AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("Cancel"), ModalResult::Cancel}});
    SetUpForm(session.Setup(), *this);
}

void TDlgPktColumnData::FillList(platform::Table& MS) {
    List->clear();
    for (size_t i = 1; i < MS.Fields().size(); ++i)
        if (const platform::Field& field = *MS.Fields()[i]; field.Visible)
            List->addItem(field.DisplayLabel, field.Name());
    List->setCurrentIndex(std::min(lastIndex, List->count() - 1));
}

FieldCondition TDlgPktColumnData::Chosen() const {
    return {.field = List->currentData().toString(),
            .how = FieldOperator(Porownanie->ItemIndex()),
            .value = Value->text(),
            .value2 = Value2->text(),
            .caseSensitive = CaseSensitive->isChecked()};
}

std::optional<FieldCondition> TDlgPktColumnData::Ask(platform::Table& MS) {
    FillList(MS);
    OnShow = [this] {
        Value->setFocus();
        Value->selectAll();  // that of the last time
    };
    OnCloseQuery = [this, &MS] {
        if (Result() == ModalResult::Ok) Chosen().FieldMatch(MS);  // tells what it can't compare
        return true;
    };
    if (ShowModal() != ModalResult::Ok || List->currentIndex() < 0) return {};
    lastIndex = List->currentIndex();
    return Chosen();
}

}  // namespace fieldor
