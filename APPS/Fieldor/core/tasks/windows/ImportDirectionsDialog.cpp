#include "APPS/Fieldor/core/tasks/windows/ImportDirectionsDialog.h"

#include <QFormLayout>

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "PLATFORM/data/DataError.h"

namespace fieldor {

using platform::ModalResult;

TDlgImpKier::TDlgImpKier(Session& session) : fSession(session) {
    setObjectName(QStringLiteral("DlgImpKier"));
    setWindowTitle(QStringLiteral("Import pomiarów"));
    auto* all = new QVBoxLayout(this);
    const auto check = [&](const char* name, const char* caption) {
        auto* box = new QCheckBox(QString::fromUtf8(caption));
        box->setObjectName(QString::fromLatin1(name));
        connect(box, &QCheckBox::toggled, this, &TDlgImpKier::UsredniajClick);
        all->addWidget(box);
        return box;
    };
    const auto group = [&](const char* name) {
        auto* box = new QGroupBox(QStringLiteral("Max dopuszczalne różnice"));
        box->setObjectName(QString::fromLatin1(name));
        new QFormLayout(box);
        all->addWidget(box);
        return box;
    };
    Typ = new platform::RadioGroup(QStringLiteral("Zasięg importu"),
                                   {QStringLiteral("Tylko nawiązania"), QStringLiteral("Wszystkie pomiary")});
    Typ->setObjectName(QStringLiteral("Typ"));
    Typ->SetItemIndex(0);
    all->addWidget(Typ);
    Usredniaj = check("Usredniaj", "Uśredniaj pomiary na te same pkt.");
    MaxGroup = group("MaxGroup");
    MaxDHz = AddLimit(*MaxGroup, "MaxDHz", "Kierunków:", 0.002, 4);
    MaxDD = AddLimit(*MaxGroup, "MaxDD", "Odległ:", 0.02, 2);
    WagujCB = check("WagujCB", "Waguj przewyższenia");
    MaxDhGroup = group("MaxDhGroup");
    MaxDh = AddLimit(*MaxDhGroup, "MaxDh", "Przewyższeń:", 0.01, 3);
    all->addStretch();
    AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("Anuluj"), ModalResult::Cancel}});
    InitCalcForm(session, *this);
    OnCloseQuery = [this] {
        if (Result() == ModalResult::Ok) TakeChoice();
        return true;
    };
}

QLineEdit* TDlgImpKier::AddLimit(QGroupBox& group, const char* name, const char* caption, double limit, int decimals) {
    auto* edit = new QLineEdit(fSession.Format().FloatToStrRound(decimals, limit));
    edit->setObjectName(QString::fromLatin1(name));
    static_cast<QFormLayout*>(group.layout())->addRow(QString::fromUtf8(caption), edit);
    return edit;
}

void TDlgImpKier::UsredniajClick() {
    MaxGroup->setVisible(Usredniaj->isChecked());
    MaxDhGroup->setVisible(Usredniaj->isChecked() && fKind == HeightDifferences);
}

double TDlgImpKier::LimitIn(QLineEdit& edit) {
    if (const auto limit = platform::ReadNumber(edit.text(), platform::DecimalMark::Either)) return *limit;
    edit.setFocus(Qt::TabFocusReason);
    throw platform::DataError(QStringLiteral("'%1' nie jest liczbą").arg(edit.text()));
}

// A text that is no number keeps the dialog open.
void TDlgImpKier::TakeChoice() {
    fChosen = {.all = Typ->ItemIndex() == 1, .average = Usredniaj->isChecked()};
    fChosen.weighted = fKind == HeightDifferences && WagujCB->isChecked();
    if (!fChosen.average) return;
    fChosen.maxDHz = LimitIn(*MaxDHz);
    fChosen.maxDD = LimitIn(*MaxDD);
    if (fKind == HeightDifferences) fChosen.maxDh = LimitIn(*MaxDh);
}

std::optional<ObservationImport> TDlgImpKier::Ask(Kind kind) {
    fKind = kind;
    Usredniaj->setChecked(false);
    WagujCB->setVisible(kind == HeightDifferences);
    UsredniajClick();
    return ShowModal() == ModalResult::Ok ? std::optional(fChosen) : std::nullopt;
}

}  // namespace fieldor
