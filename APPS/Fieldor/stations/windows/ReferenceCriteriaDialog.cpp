// "Kryteria Rozpoznawania Nawiązań": recorders that don't tell references from pickets leave it to rules.
#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "APPS/Fieldor/core/tasks/windows/ChooseStationsDialog.h"
#include "APPS/Fieldor/stations/References.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

class TDlgKryteriaNaw : public platform::Form {
public:
    explicit TDlgKryteriaNaw(Session& session);
    ReferenceRules Rules(Session& session) const;

private:
    QCheckBox* AddRule(const char* name, const char* caption);
    QLineEdit* AddEdit(const char* name, const char* text, int column);

    QGridLayout* fRules = new QGridLayout;
    QCheckBox *Pom1, *Pom2, *PomOst, *PomBezOdl, *PomKod, *PomNr, *PomWzorzec, *PomStan;
    QLineEdit *Kod, *Poczatek, *Koniec, *Wzorzec;
};

TDlgKryteriaNaw::TDlgKryteriaNaw(Session& session) {
    setObjectName(QStringLiteral("DlgKryteriaNaw"));
    setWindowTitle(QStringLiteral("Kryteria Rozpoznawania Nawiazań"));
    auto* all = new QVBoxLayout(this);
    all->addWidget(new QLabel(QStringLiteral("Kryteria odróżniania nawiązań od pikiet:")));
    all->addWidget(new QLabel(QStringLiteral("Jako nawiązanie należy traktować:")));
    all->addLayout(fRules);

    Pom1 = AddRule("Pom1", "1-szy pomiar na stanowisku");
    Pom2 = AddRule("Pom2", "2-gi pomiar na stanowisku");
    PomOst = AddRule("PomOst", "Ostatni pomiar na stanowisku");
    PomBezOdl = AddRule("PomBezOdl", "Pikiety bez pomiaru odległości");
    PomKod = AddRule("PomKod", "Punkty o kodach:");
    Kod = AddEdit("Kod", "OSJ", 2);
    PomNr = AddRule("PomNr", "Punkty o numerach z przedziału:");
    const int row = fRules->rowCount() - 1;
    fRules->addWidget(new QLabel(QStringLiteral("Od:")), row, 1);
    Poczatek = AddEdit("Poczatek", "", 2);
    fRules->addWidget(new QLabel(QStringLiteral("Do:")), row, 3);
    Koniec = AddEdit("Koniec", "", 4);
    PomWzorzec = AddRule("PomWzorzec", "Punkty o nr wg. wzorca:");
    Wzorzec = AddEdit("Wzorzec", "*", 2);
    PomStan = AddRule("PomStan", "Punkty które są gdzie indziej stanowiskami");

    all->addStretch();
    AddButtons(*all, {{QStringLiteral("OK"), platform::ModalResult::Ok},
                      {QStringLiteral("Anuluj"), platform::ModalResult::Cancel}});
    InitCalcForm(session, *this);
}

QCheckBox* TDlgKryteriaNaw::AddRule(const char* name, const char* caption) {
    auto* rule = new QCheckBox(QString::fromUtf8(caption));
    rule->setObjectName(QString::fromLatin1(name));
    fRules->addWidget(rule, fRules->rowCount(), 0);
    return rule;
}

QLineEdit* TDlgKryteriaNaw::AddEdit(const char* name, const char* text, int column) {
    auto* edit = new QLineEdit(QString::fromLatin1(text));
    edit->setObjectName(QString::fromLatin1(name));
    fRules->addWidget(edit, fRules->rowCount() - 1, column);
    return edit;
}

ReferenceRules TDlgKryteriaNaw::Rules(Session& session) const {
    ReferenceRules rules{.first = Pom1->isChecked(),
                         .second = Pom2->isChecked(),
                         .last = PomOst->isChecked(),
                         .withoutDistance = PomBezOdl->isChecked()};
    if (PomKod->isChecked()) rules.code = Kod->text();
    if (PomNr->isChecked()) rules.range = {Poczatek->text(), Koniec->text()};
    if (PomWzorzec->isChecked()) rules.pattern = Wzorzec->text();
    if (PomStan->isChecked()) rules.numbers = NumbersOfStations(session.Database());
    return rules;
}

const KnownRoutine kThis("TDlgKryteriaNaw", [](const KnownRoutine::Call& call) {
    Session& session = call.session;
    auto& dialog = session.The<TDlgKryteriaNaw>();
    if (dialog.ShowModal() != platform::ModalResult::Ok) return;
    const auto ids = ChooseStations(session);
    const platform::BusyCursor busy;
    const ReferenceRules rules = dialog.Rules(session);
    Job& job = session.Job();
    bool found = false;
    const bool isWhole = WalkTasks(job.Database(), QStringLiteral("Szukanie nawiązań"), ids, [&](std::int64_t id) {
        if (job.TabSt.GoTo(id) && MarkReferences({session, job.TabSt, job.TabObs}, rules)) found = true;
    });
    if (isWhole && !found && !ids.empty())
        session.Mesg().warning(
            QStringLiteral("Nie znaleziono nawiązań. Zaznacz kryterium, które spełniają ich pomiary"));
});

}  // namespace
}  // namespace fieldor
