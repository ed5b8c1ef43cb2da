#include "APPS/Fieldor/core/points/windows/CollisionDialog.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>

#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/windows/CollisionByHandDialog.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/HouseStyle.h"

namespace fieldor {

using platform::ModalResult;

namespace {

QLabel* ValueLabel(const QString& name) {
    auto* label = new QLabel;
    label->setObjectName(name);
    label->setTextFormat(Qt::PlainText);
    platform::Tint(*label, platform::kMarkerYellow);
    label->setContentsMargins(4, 2, 4, 2);
    label->setMinimumWidth(label->fontMetrics().horizontalAdvance(QStringLiteral("-0000000.000")));
    label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    return label;
}

}  // namespace

TDlgKolizja::TDlgKolizja(Session& session) : fSession(session) {
    setObjectName(QStringLiteral("DlgKolizja"));
    setWindowTitle(QStringLiteral("Kolizja numeracji punktów"));
    setWindowFlags(Qt::WindowStaysOnTopHint | Qt::CustomizeWindowHint | Qt::WindowTitleHint);

    Nr = ValueLabel(QStringLiteral("Nr"));
    Nr->setAlignment(Qt::AlignCenter);
    dx = ValueLabel(QStringLiteral("dx"));
    dy = ValueLabel(QStringLiteral("dy"));
    dh = ValueLabel(QStringLiteral("dh"));
    Warn = new QLabel(QStringLiteral("Punkt osnowy !"));
    Warn->setObjectName(QStringLiteral("Warn"));
    Warn->setStyleSheet(QStringLiteral("color: #e53935; font-weight: bold"));
    Warn->setAlignment(Qt::AlignCenter);
    QSizePolicy keepsPlace = Warn->sizePolicy();
    keepsPlace.setRetainSizeWhenHidden(true);
    Warn->setSizePolicy(keepsPlace);
    All = new QCheckBox(QStringLiteral("Wszystkie"));
    All->setObjectName(QStringLiteral("All"));

    auto* left = new QVBoxLayout;
    left->addWidget(new QLabel(QStringLiteral("W bazie jest już")), 0, Qt::AlignHCenter);
    left->addWidget(new QLabel(QStringLiteral("punkt o numerze")), 0, Qt::AlignHCenter);
    left->addWidget(Nr);
    left->addWidget(Warn);
    auto* differences = new QGroupBox(QStringLiteral("Różnica współrz."));
    auto* rows = new QFormLayout(differences);
    rows->addRow(QStringLiteral("dx = "), dx);
    rows->addRow(QStringLiteral("dy = "), dy);
    rows->addRow(QStringLiteral("dh = "), dh);
    left->addWidget(differences);
    auto* compose = new QPushButton(QStringLiteral("XY?"));
    compose->setToolTip(QStringLiteral("Wyświetl współrzędne"));
    compose->setFocusPolicy(Qt::NoFocus);
    platform::OnClick(compose, [this] { Compose(); });
    left->addWidget(compose);

    auto* right = new QVBoxLayout;
    const std::pair<const char16_t*, Rule> choices[] = {{u"&Zapisz nowy", SaveNew},
                                                        {u"Zostaw &stary", KeepOld},
                                                        {u"&Uśrednij       ", Average},
                                                        {u"&Nowy numer", NewNumber},
                                                        {u"&Autonumer   ", AutoNumber}};
    for (const auto& [caption, rule] : choices) {
        auto* button = new QPushButton(QString::fromUtf16(caption));
        platform::OnClick(button, [this, rule = rule] { Choose(rule); });
        right->addWidget(button);
    }
    right->addWidget(All);
    right->addStretch();
    auto* stop = new QPushButton(QStringLiteral("Przerwij"));
    stop->setToolTip(QStringLiteral("Przerwij"));
    stop->setFocusPolicy(Qt::NoFocus);
    SetResultOf(stop, ModalResult::Abort);
    right->addWidget(stop);

    auto* both = new QHBoxLayout(this);
    both->addLayout(left);
    both->addLayout(right);
    both->setSizeConstraint(QLayout::SetFixedSize);

    SetUpForm(session.Setup(), *this);
    OnShow = [this] {
        All->setChecked(false);
        All->setFocus();
    };
    OnKeyDown = [this](QKeyEvent& key) {
        if (key.key() != Qt::Key_Escape) return false;
        SetResult(ModalResult::Abort);
        return true;
    };
}

CollisionAnswer TDlgKolizja::Ask(const Punkt& old, const Punkt& now) {
    setpkt(old, now);
    if (ShowModal() != ModalResult::Ok) throw platform::Abort();
    if (All->isChecked()) ApplyToAll(now);
    CollisionAnswer answer;
    answer.insert = getnewpkt(answer.point);
    answer.averages = fRule == Average;
    if (pktold.Nr != old.Nr) answer.kept = pktold.Nr;
    return answer;
}

void TDlgKolizja::setpkt(const Punkt& o, const Punkt& n) {
    pktold = o;
    pktnew = n;
    insert = false;
    calcDx();
}

bool TDlgKolizja::getnewpkt(Punkt& n) const {
    n = pktnew;
    return insert;
}

// The differences of the values as the user sees them, or those that the old point would get for the first time.
void TDlgKolizja::calcDx() {
    const Formats& format = fSession.Format();
    const Punkt now = Shown(Completed(fSession.Setup(), pktnew, pktold), fSession.Setup()),
                old = Shown(pktold, fSession.Setup());
    const auto show = [](QLabel* label, bool isGiven, bool isKnown, const QString& difference, const QString& first) {
        label->setText(!isGiven ? QString() : isKnown ? difference : first);
    };
    const bool hasPlace = HasPosition(fSession.Setup(), pktold), getsPlace = HasPosition(fSession.Setup(), pktnew);
    Nr->setText(pktold.Nr);
    show(dx, getsPlace, hasPlace, format.FloatToStrXY(now.X - old.X),
         QStringLiteral("nowe X ") + format.FloatToStrXY(now.X));
    show(dy, getsPlace, hasPlace, format.FloatToStrXY(now.Y - old.Y),
         QStringLiteral("nowe Y ") + format.FloatToStrXY(now.Y));
    show(dh, pktnew.HasHeight(), pktold.HasHeight(), format.FloatToStrH(now.H - old.H),
         QStringLiteral("nowe H ") + format.FloatToStrH(now.H));
    Warn->setVisible(pktold.typ > 0);
}

void TDlgKolizja::Choose(Rule rule) {
    fRule = rule;
    if (Settle(rule)) SetResult(ModalResult::Ok);
}

// False while the user has still to decide.
bool TDlgKolizja::Settle(Rule rule) {
    insert = false;
    switch (rule) {
        case SaveNew:
            return true;
        case KeepOld:
            pktnew.Nr.clear();
            return true;
        case Average:
            pktnew = Averaged(fSession.Setup(), pktold, pktnew);
            return true;
        case NewNumber:
            return AskNumber();
        case AutoNumber:
            pktnew = Completed(fSession.Setup(), pktnew, pktold);  // it may be another height at the same place
            pktnew.Nr = fSession.Points().FreePktNr(pktold.Nr);
            insert = true;
    }
    return true;
}

// A number that is taken too is compared with its own point.
bool TDlgKolizja::AskNumber() {
    const auto typed = platform::Prompts::The().Input(QStringLiteral("Nowy numer"), QStringLiteral("Numer"));
    const QString nr = StripSpaces(typed.value_or(QString()));
    if (nr.isEmpty()) return false;
    if (const QString why = WhatIsWrongWithNumber(nr); !why.isEmpty())
        throw platform::DataError(QStringLiteral("Punkt %1: %2").arg(nr, why));
    pktnew.Nr = nr;
    Punkt taken;
    insert = !fSession.Points().FindPkt(nr, taken);
    if (!insert) setpkt(taken, pktnew);
    return insert;
}

void TDlgKolizja::Compose() {
    Punkt settled = Completed(fSession.Setup(), pktnew, pktold);
    if (!fSession.The<TDlgKolizjaEx>().Execute(pktold, settled)) return;
    // What stays the old point's is not told anew: a network that adjusts it goes on doing so.
    if (settled.X == pktold.X && settled.Y == pktold.Y) settled.X = settled.Y = 0;
    if (settled.H == pktold.H) settled.H = 0;
    pktnew = settled;
    insert = false;
    fRule = NewNumber;  // the next one is composed by hand too
    SetResult(ModalResult::Ok);
}

// For the running command only: it must never find its way into the stored options.
void TDlgKolizja::ApplyToAll(const Punkt& now) {
    auto& forAll = fSession.Points().ForAll;
    if (!forAll.ifOne && !forAll.ifOther) platform::AtCommandEnd([&forAll] { forAll = {}; });
    (MayBeOne(pktold, now) ? forAll.ifOne : forAll.ifOther) = CollisionRule(fRule);
}

}  // namespace fieldor
