#include "APPS/Fieldor/core/points/windows/CollisionByHandDialog.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "APPS/Fieldor/core/points/PointTexts.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {

using platform::ModalResult;

Punkt Shown(Punkt point, const TSetup& setup) {
    point.X = platform::RoundAsShown(point.X, setup.ndig);
    point.Y = platform::RoundAsShown(point.Y, setup.ndig);
    point.H = platform::RoundAsShown(point.H, setup.ndigh);
    return point;
}

struct TDlgKolizjaEx::Choice {
    int row, rows;  // of the result
    const char16_t *caption, *hint;
    void (*apply)(Punkt& result, const Punkt& old, const Punkt& now, const Punkt& mean);
};

const TDlgKolizjaEx::Choice TDlgKolizjaEx::kChoices[] = {
    {0, 2, u"S", u"Zostaw XY starego punktu", [](auto& r, auto& old, auto&, auto&) { r.X = old.X, r.Y = old.Y; }},
    {0, 2, u"N", u"Zapisz XY nowego punktu", [](auto& r, auto&, auto& now, auto&) { r.X = now.X, r.Y = now.Y; }},
    {0, 2, u"U", u"Uśrednij XY", [](auto& r, auto&, auto&, auto& mean) { r.X = mean.X, r.Y = mean.Y; }},
    {2, 1, u"S", u"Zostaw H starego punktu", [](auto& r, auto& old, auto&, auto&) { r.H = old.H; }},
    {2, 1, u"N", u"Zapisz H nowego punktu", [](auto& r, auto&, auto& now, auto&) { r.H = now.H; }},
    {2, 1, u"U", u"Uśrednij H", [](auto& r, auto&, auto&, auto& mean) { r.H = mean.H; }},
    {3, 1, u"S", u"Zostaw kod starego punktu", [](auto& r, auto& old, auto&, auto&) { r.kod = old.kod; }},
    {3, 1, u"N", u"Zapisz kod nowego punktu", [](auto& r, auto&, auto& now, auto&) { r.kod = now.kod; }},
};

TDlgKolizjaEx::TDlgKolizjaEx(Session& session) : fSession(session) {
    setObjectName(QStringLiteral("DlgKolizjaEx"));
    setWindowTitle(QStringLiteral("Kolizja numeracji - ręczny dobór danych"));
    auto* groups = new QHBoxLayout;
    Old = AddGroup(*groups, QStringLiteral("Stary punkt"), {"XOld", "YOld", "HOld", "PKodOld"});
    New = AddGroup(*groups, QStringLiteral("Nowy punkt"), {"XNew", "YNew", "HNew", "PKodNew"});
    Result = AddGroup(*groups, QStringLiteral("Wynik"), {"Xw", "Yw", "Hw", "PKodW"});
    for (const Choice& choice : kChoices) AddChoice(choice);

    auto* print = new QPushButton(QStringLiteral("Raport"));
    print->setToolTip(QStringLiteral("Raport"));
    print->setFocusPolicy(Qt::NoFocus);
    platform::OnClick(print, [this] { Print(); });
    auto* ok = new QPushButton(QStringLiteral("OK"));
    SetResultOf(ok, ModalResult::Ok);
    auto* cancel = new QPushButton(QStringLiteral("&Anuluj"));
    SetResultOf(cancel, ModalResult::Cancel);
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(print);
    buttons->addStretch();
    buttons->addWidget(ok);
    buttons->addWidget(cancel);

    auto* all = new QVBoxLayout(this);
    all->addLayout(groups);
    all->addLayout(buttons);
    SetUpForm(session.Setup(), *this);
    OnShow = [ok] { ok->setFocus(); };
}

TDlgKolizjaEx::Group TDlgKolizjaEx::AddGroup(QBoxLayout& layout, const QString& title,
                                             const std::array<const char*, 4>& names) {
    auto* box = new QGroupBox(title);
    Group group{new QGridLayout(box), {}};
    const char* const captions[] = {"X", "Y", "H", "Kod"};
    for (int row = 0; row < 4; ++row) {
        auto* edit = group.edits[row] = new QLineEdit;
        edit->setObjectName(QString::fromLatin1(names[row]));
        edit->setReadOnly(true);
        edit->setFocusPolicy(Qt::NoFocus);
        edit->setAlignment(row < 3 ? Qt::AlignRight : Qt::AlignLeft);
        edit->setMinimumWidth(edit->fontMetrics().horizontalAdvance(QStringLiteral("00000000.00000")));
        group.grid->addWidget(new QLabel(QString::fromLatin1(captions[row])), row, 0);
        group.grid->addWidget(edit, row, 1);
    }
    layout.addWidget(box);
    return group;
}

void TDlgKolizjaEx::AddChoice(const Choice& choice) {
    auto* button = new QPushButton(QString::fromUtf16(choice.caption));
    button->setToolTip(QString::fromUtf16(choice.hint));
    button->setFixedWidth(button->fontMetrics().horizontalAdvance(u'U') * 3);
    button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::MinimumExpanding);
    const int column = 2 + QStringLiteral("SNU").indexOf(QString::fromUtf16(choice.caption));
    Result.grid->addWidget(button, choice.row, column, choice.rows, 1);
    platform::OnClick(button, [this, apply = choice.apply] {
        const Punkt mean = Averaged(fSession.Setup(), Shown(fOld, fSession.Setup()), Shown(fNew, fSession.Setup()));
        apply(fResult, fOld, fNew, Shown(mean, fSession.Setup()));
        Show(Result, fResult);
    });
}

void TDlgKolizjaEx::Show(const Group& group, const Punkt& point) {
    const PointTexts known(fSession.Format(), point);
    const QString texts[] = {known.X, known.Y, known.H, point.kod};
    for (int row = 0; row < 4; ++row) group.edits[row]->setText(texts[row]);
}

bool TDlgKolizjaEx::Execute(const Punkt& OldPkt, Punkt& NewPkt) {
    fOld = OldPkt;
    fNew = fResult = NewPkt;
    Show(Old, fOld);
    Show(New, fNew);
    Show(Result, fResult);
    if (ShowModal() != ModalResult::Ok) return false;
    NewPkt = fResult;
    return true;
}

void TDlgKolizjaEx::Print() {
    Report& report = fSession.Report();
    const auto line = [&](QStringView format, const Group& group) {
        report.ReportLineFmt(format, {group.edits[0]->text(), group.edits[1]->text(), group.edits[2]->text()});
    };
    report.ReportBegin();
    report.ReportLine(QStringLiteral("Raport z uśrednienia punktów "));
    report.ReportLine({});
    report.ReportLineFmt(u"Nr punktu %s", {fOld.Nr});
    line(u"Współrzędne I : X=%s Y=%s H=%s", Old);
    line(u"Współrzędne II : X=%s Y=%s H=%s", New);
    line(u"Współrzędne uśrednione: X=%s Y=%s H=%s", Result);
    report.ReportEnd();
}

}  // namespace fieldor
