#include "APPS/Fieldor/measurements/windows/CoordinateSystemsDialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Controls.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

constexpr double kMeridians2000[] = {0, 15, 18, 21, 24};

QComboBox* MakeCombo(const char* name, const QStringList& items) {
    auto* combo = new QComboBox;
    combo->setObjectName(QLatin1String(name));
    combo->addItems(items);
    return combo;
}

QLabel* AddRow(QGridLayout& to, const QString& caption, QWidget* control) {
    auto* label = new QLabel(caption);
    label->setBuddy(control);
    const int row = to.rowCount();
    to.addWidget(label, row, 0);
    to.addWidget(control, row, 1);
    return label;
}

struct Box {
    QGroupBox* frame;
    QGridLayout* grid;
};
Box AddBox(QBoxLayout& to, const char* name, const QString& title = {}) {
    auto* frame = new QGroupBox(title);
    frame->setObjectName(QLatin1String(name));
    auto* grid = new QGridLayout(frame);
    grid->setColumnStretch(1, 1);
    to.addWidget(frame);
    return {frame, grid};
}

}  // namespace

TDlgUklady::TDlgUklady(Session& session) : fSession(session) {
    setObjectName(u"DlgUklady"_s);
    setWindowTitle(u"Parametry transformacji układów"_s);
    const QStringList systems{u"WGS84 BLH"_s, u"WGS84 XYZ"_s,  u"Układ 42 BLH"_s, u"Układ 42 XY"_s, u"Układ 65"_s,
                              u"Układ 92"_s,  u"Układ 2000"_s, u"Krakowski"_s,    u"Warszawa 75"_s, u"Warszawa 25"_s};
    const QStringList zones{u"1"_s, u"2"_s, u"3"_s, u"4"_s, u"5"_s};
    U1 = MakeCombo("U1", systems);
    U2 = MakeCombo("U2", systems);
    Strefa65Src = MakeCombo("Strefa65Src", zones);
    Strefa65Dst = MakeCombo("Strefa65Dst", zones);
    Osiowy = MakeCombo("Osiowy", {u"15"_s, u"21"_s});
    Osiowy2000 = MakeCombo("Osiowy2000", {u"najbliższy"_s, u"15"_s, u"18"_s, u"21"_s, u"24"_s});
    TypKata = MakeCombo("TypKata", {u"DD.MMSS Stopnie.MinutySekundy"_s, u"DD.DDDD Stopnie.Dziesiąte Stopnia"_s});

    auto* all = new QVBoxLayout(this);
    all->setSizeConstraint(QLayout::SetFixedSize);
    auto* systemRows = new QGridLayout;
    systemRows->setColumnStretch(1, 1);
    AddRow(*systemRows, u"Z układu:"_s, U1);
    AddRow(*systemRows, u"Na układ:"_s, U2);
    systemRows->addWidget(
        new platform::SpeedButton(u"SBZamien"_s, u"<>"_s, u"Zamień układy miejscami"_s, [this] { SBZamienClick(); }), 1,
        2, 2, 1);
    all->addLayout(systemRows);

    const Box zoneBox = AddBox(*all, "Strefa65Box", u"Strefa 65"_s);
    Strefa65Box = zoneBox.frame;
    fFromZone = AddRow(*zoneBox.grid, u"Z układu:"_s, Strefa65Src);
    fToZone = AddRow(*zoneBox.grid, u"Na układ:"_s, Strefa65Dst);
    const Box box42 = AddBox(*all, "Osiowy42Box");
    Osiowy42Box = box42.frame;
    AddRow(*box42.grid, u"Południk osiowy układu 42:"_s, Osiowy);
    const Box box2000 = AddBox(*all, "Osiowy2000Box");
    Osiowy2000Box = box2000.frame;
    AddRow(*box2000.grid, u"Południk osiowy ukł. 2000:"_s, Osiowy2000);
    const Box angleBox = AddBox(*all, "KatyBox");
    KatyBox = angleBox.frame;
    AddRow(*angleBox.grid, u"BL:"_s, TypKata);

    DontChangeH = new QCheckBox(u"Nie przeliczaj H "_s);
    DontChangeH->setObjectName(u"DontChangeH"_s);
    all->addWidget(DontChangeH);
    AddDH = new QCheckBox(u"Dodaj do H poprawkę:"_s);
    AddDH->setObjectName(u"AddDH"_s);
    dH = new QLineEdit(u"0"_s);
    dH->setObjectName(u"dH"_s);
    connect(dH, &QLineEdit::textEdited, AddDH, [this] { AddDH->setChecked(fHasSetHeights = true); });
    for (QCheckBox* box : {DontChangeH, AddDH})
        connect(box, &QCheckBox::clicked, this, [this] { fHasSetHeights = true; });
    auto* correction = new QHBoxLayout;
    correction->addWidget(AddDH);
    correction->addWidget(dH);
    correction->addWidget(new QLabel(u"m"_s));
    all->addLayout(correction);
    AddButtons(*all, {{u"OK"_s, platform::ModalResult::Ok}, {u"&Anuluj"_s, platform::ModalResult::Cancel}});

    for (QComboBox* system : {U1, U2}) connect(system, &QComboBox::currentIndexChanged, this, &TDlgUklady::U1Change);
    OnCloseQuery = [this] { return Result() != platform::ModalResult::Ok || MayAccept(); };
    TranslateForm(*this);
}

void TDlgUklady::U1Change() {
    const auto from = CoordSystem(U1->currentIndex()), to = CoordSystem(U2->currentIndex());
    const auto either = [&](CoordSystem system) { return from == system || to == system; };
    using enum CoordSystem;
    Strefa65Box->setVisible(either(Uklad65));
    for (QWidget* part : std::initializer_list<QWidget*>{fFromZone, Strefa65Src}) part->setVisible(from == Uklad65);
    for (QWidget* part : std::initializer_list<QWidget*>{fToZone, Strefa65Dst}) part->setVisible(to == Uklad65);
    Osiowy42Box->setVisible((from == Gk42 && to < Krakow) || (to == Gk42 && from < Krakow));
    Osiowy2000Box->setVisible(to == Uklad2000);
    KatyBox->setVisible(either(Blh84) || either(Blh42));
    if (!fHasSetHeights) ProposeHeights();
}

// A correction belongs to the heights of the system that it was typed for. On the way back it is taken off again.
void TDlgUklady::ProposeHeights() {
    const auto from = CoordSystem(U1->currentIndex()), to = CoordSystem(U2->currentIndex());
    const auto isAlike = [](CoordSystem a, CoordSystem b) {
        return (a <= CoordSystem::Blh42) == (b <= CoordSystem::Blh42);
    };
    const bool isWayBack = from != to && from == fShown.to && to == fShown.from;
    const bool isLikeShown = isAlike(from, fShown.from) && isAlike(to, fShown.to);
    DontChangeH->setChecked(fShown.keepHeights || !(isLikeShown || isWayBack));
    AddDH->setChecked(fShown.dH != 0 && (isWayBack || (isLikeShown && from == fShown.from)));
    dH->setText(fSession.Format().FloatToStrH(isWayBack && fShown.dH != 0 ? -fShown.dH : fShown.dH));
}

void TDlgUklady::SBZamienClick() {
    const auto swap = [](QComboBox* a, QComboBox* b) {
        const int index = a->currentIndex();
        a->setCurrentIndex(b->currentIndex());
        b->setCurrentIndex(index);
    };
    swap(U1, U2);
    swap(Strefa65Src, Strefa65Dst);
}

void TDlgUklady::Show(const SystemChange& change) {
    fShown = change;
    fHasSetHeights = false;
    U1->setCurrentIndex(int(change.from));
    U2->setCurrentIndex(int(change.to));
    Strefa65Src->setCurrentIndex(change.options.Zone65From - 1);
    Strefa65Dst->setCurrentIndex(change.options.Zone65To - 1);
    Osiowy->setCurrentIndex(change.options.Meridian42 == 15 ? 0 : 1);
    const auto meridian = std::ranges::find(kMeridians2000, change.options.Meridian2000);
    Osiowy2000->setCurrentIndex(meridian == std::end(kMeridians2000) ? 0 : int(meridian - kMeridians2000));
    TypKata->setCurrentIndex(change.options.DecimalDegrees);
    U1Change();
}

SystemChange TDlgUklady::Chosen() const {
    const double correction = AddDH->isChecked() ? StrToFloatComma(dH->text()) : 0;
    return {.from = CoordSystem(U1->currentIndex()),
            .to = CoordSystem(U2->currentIndex()),
            .options = {.Zone65From = Strefa65Src->currentIndex() + 1,
                        .Zone65To = Strefa65Dst->currentIndex() + 1,
                        .Meridian42 = Osiowy->currentIndex() == 0 ? 15.0 : 21.0,
                        .Meridian2000 = kMeridians2000[Osiowy2000->currentIndex()],
                        .DecimalDegrees = TypKata->currentIndex() == 1},
            .keepHeights = DontChangeH->isChecked(),
            .dH = correction};
}

bool TDlgUklady::MayAccept() {
    if (!AddDH->isChecked() || platform::ReadNumber(dH->text(), platform::DecimalMark::Either)) return true;
    platform::Prompts::The().Tell(u"'%1' nie jest liczbą"_s.arg(dH->text()), platform::Prompts::Icon::Error);
    dH->setFocus();
    return false;
}

std::optional<SystemChange> TDlgUklady::Ask(const SystemChange& now) {
    Show(now);
    if (ShowModal() != platform::ModalResult::Ok) return {};
    return Chosen();
}

}  // namespace fieldor
