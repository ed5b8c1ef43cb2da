#include "APPS/Fieldor/areas/routes/windows/RouteParametersDialog.h"

#include <QFormLayout>

#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "PLATFORM/data/DataError.h"

namespace fieldor {

using platform::ModalResult;

TDlgTrasa::TDlgTrasa(Session& session) : fSession(session) {
    setObjectName(QStringLiteral("DlgTrasa"));
    setWindowTitle(QStringLiteral("Parametry trasy"));
    auto* all = new QVBoxLayout(this);
    auto* form = new QFormLayout;
    all->addLayout(form);
    const auto edit = [&](const char* name, const char* caption, const char* value) {
        auto* made = new QLineEdit(QString::fromLatin1(value));
        made->setObjectName(QString::fromLatin1(name));
        form->addRow(QString::fromUtf8(caption), made);
        return made;
    };
    const auto check = [&](const char* name, const char* caption) {
        auto* box = new QCheckBox(QString::fromUtf8(caption));
        box->setObjectName(QString::fromLatin1(name));
        all->addWidget(box);
        return box;
    };
    Km = edit("Km", "Kilometraż początku trasy: ", "0");
    KrokP = edit("KrokP", "Odstęp pikiet na prostych ", "20");
    KrokL = edit("KrokL", "Odstęp pikiet na łukach:", "10");
    Numeracja =
        new platform::RadioGroup(QStringLiteral("Sposób numeracji pikiet:"),
                                 {QStringLiteral("po kolei, począwszy od: "), QStringLiteral("jak kilometraż")});
    Numeracja->setObjectName(QStringLiteral("Numeracja"));
    Numeracja->SetItemIndex(0);
    form->addRow(Numeracja);
    NrPocz = edit("NrPocz", "Pierwszy numer:", "1");
    DoCm = check("DoCm", "do cm. np. 1+115.25");
    DodajPKGL = check("DodajPKGL", "dodaj punkty główne łuku");
    DodajHektom = check("DodajHektom", "dodaj punkty w pełnych setkach (hektometrażowe)");
    all->addWidget(new QLabel(QStringLiteral(
        "Pikiety sięgają końca ostatniego łuku. Dalsze wpisz\nprzy nim na karcie \"Punkty pośrednie\"")));
    all->addStretch();
    AddButtons(*all, {{QStringLiteral("&OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    InitCalcForm(session, *this);
    OnCloseQuery = [this] {
        if (Result() == ModalResult::Ok) TakeChoice();
        return true;
    };
}

double TDlgTrasa::NumberIn(QLineEdit& edit) {
    if (const auto number = platform::ReadNumber(edit.text(), platform::DecimalMark::Either)) return *number;
    edit.setFocus(Qt::TabFocusReason);
    throw platform::DataError(QStringLiteral("'%1' nie jest liczbą").arg(edit.text()));
}

double TDlgTrasa::StepIn(QLineEdit& edit) {
    const double step = NumberIn(edit);
    if (step > 0) return step;
    edit.setFocus(Qt::TabFocusReason);
    throw platform::DataError(QStringLiteral("Odstęp musi być większy od zera"));
}

// What can't be used keeps the dialog open.
void TDlgTrasa::TakeChoice() {
    fChosen = {.steps = {.start = NumberIn(*Km),
                         .straight = StepIn(*KrokP),
                         .curve = StepIn(*KrokL),
                         .mainPoints = DodajPKGL->isChecked(),
                         .hundreds = DodajHektom->isChecked()},
               .numberedByChainage = Numeracja->ItemIndex() == 1,
               .centimetres = DoCm->isChecked(),
               .firstNumber = StripSpaces(NrPocz->text())};
    if (fChosen.firstNumber.isEmpty()) fChosen.firstNumber = QStringLiteral("1");
}

// The first one behind which there is room for a route.
static QString FirstFreeNumber(platform::Database& job) {
    constexpr std::int64_t kRoom = 1000;
    std::int64_t free = 1;
    auto& numbers = job.Sql("select NrNum from POINTS where Nr = cast(NrNum as text) and NrNum > 0 order by NrNum");
    while (numbers.Step() && numbers.Integer(0) - free < kRoom) free = numbers.Integer(0) + 1;
    numbers.Reset();
    return QString::number(free);
}

std::optional<Staking> TDlgTrasa::Ask(double start, const QString& formerNumber) {
    const bool isChainage = formerNumber.contains(u'+');
    if (!formerNumber.isEmpty()) Numeracja->SetItemIndex(isChainage);  // the pickets keep their points
    if (isChainage) DoCm->setChecked(formerNumber.contains(u'.'));
    if (!formerNumber.isEmpty() && !isChainage)
        NrPocz->setText(formerNumber);
    else if (Punkt taken; fSession.Points().FindPkt(NrPocz->text(), taken))
        NrPocz->setText(FirstFreeNumber(fSession.Database()));
    Km->setText(fSession.Format().FloatToStrDist(start));
    return ShowModal() == ModalResult::Ok ? std::optional(fChosen) : std::nullopt;
}

}  // namespace fieldor
