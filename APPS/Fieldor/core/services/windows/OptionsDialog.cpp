#include "APPS/Fieldor/core/services/windows/OptionsDialog.h"

#include <QComboBox>
#include <QPushButton>
#include <QSlider>
#include <cmath>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/services/windows/FontChoice.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Look.h"

using namespace Qt::StringLiterals;
using platform::AddGroup;
using platform::FieldRows;
using platform::ModalResult;
using platform::OnClick;
using platform::RadioGroup;

namespace fieldor {
namespace {

// A page of two columns.
struct Page {
    QWidget* widget = new QWidget;
    QVBoxLayout *left = new QVBoxLayout, *right = new QVBoxLayout;
    Page() {
        auto* columns = new QHBoxLayout(widget);
        columns->addLayout(left);
        columns->addLayout(right);
    }
    QWidget* Done() {
        left->addStretch();
        right->addStretch();
        return widget;
    }
};

QPushButton* Button(const QString& name, const QString& caption, std::function<void()> command) {
    auto* button = new QPushButton(caption);
    button->setObjectName(name);
    OnClick(button, std::move(command));
    return button;
}

// Controls side by side: an edit and its unit, for example.
QWidget* Beside(std::initializer_list<QWidget*> controls) {
    auto* all = new QWidget;
    auto* row = new QHBoxLayout(all);
    row->setContentsMargins({});
    for (QWidget* control : controls) row->addWidget(control);
    row->addStretch();
    return all;
}

// The dialog keeps its size while the control is hidden.
void KeepPlace(QWidget* control) {
    QSizePolicy policy = control->sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    control->setSizePolicy(policy);
}

QLabel* Label(const char16_t* text) { return new QLabel(QString::fromUtf16(text)); }

QString WithoutBlanks(QString text) { return text.remove(u' ').remove(u'\t'); }

}  // namespace

TDlgOpcje::TDlgOpcje(Session& session) : fSession(session) {
    setObjectName(u"DlgOpcje"_s);
    setWindowTitle(u"Opcje"_s);

    fPages = new QTabWidget;
    fPages->addTab(ProgramPage(), u"Program"_s);
    fPages->addTab(UnitsPage(), u"Jednostki"_s);
    fPages->addTab(ReportsPage(), u"Raporty"_s);
    fPages->addTab(SketchesPage(), u"Szkice"_s);
    fPages->addTab(AdjustmentPage(), u"Wyrównanie"_s);
    fPages->addTab(KeysPage(), u"Klawisze funkc."_s);

    auto* ok = new QPushButton(u"OK"_s);
    ok->setObjectName(u"OKBtn"_s);
    SetResultOf(ok, ModalResult::Ok);
    auto* cancel = new QPushButton(u"&Anuluj"_s);
    SetResultOf(cancel, ModalResult::Cancel);
    auto* standard = Button(u"Button1"_s, u"Zapisz std."_s, [this] { Button1Click(); });
    standard->setToolTip(u"Zapisz opcje jako domyślne\ndla nowych obiektów"_s);

    auto* buttons = new QHBoxLayout;
    buttons->addWidget(standard);
    buttons->addStretch();
    buttons->addWidget(ok);
    buttons->addWidget(cancel);
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(fPages);
    rows->addLayout(buttons);
    rows->setSizeConstraint(QLayout::SetFixedSize);

    platform::SetTabOrderAsLaidOut(*this);
    TranslateForm(*this);
    OnShow = [this] { FormActivate(); };
    OnCloseQuery = [this] {
        if (Result() == ModalResult::Ok) OKBtnClick();
        return true;
    };
}

QWidget* TDlgOpcje::ProgramPage() {
    Page page;
    AddGroup(*page.left, u"Ilość miejsc po przecinku"_s)
        .Row({{u"Dla długości i XY"_s, fOptions.Digits(u"ndig"_s, &TSetup::ndig)}})
        .Row({{u"Dla wysokości H"_s, fOptions.Digits(u"ndigh"_s, &TSetup::ndigh)}})
        .Row({{u"Dla kątów"_s, fOptions.Digits(u"ndigkt"_s, &TSetup::ndigkt)}})
        .Row({{u"Dla powierzchni"_s, fOptions.Digits(u"ndigpl"_s, &TSetup::ndigpl)}})
        .Row({{u"Dla  współczyników\ni współrzędnych BL"_s, fOptions.Digits(u"ndigwsp"_s, &TSetup::ndigwsp)}});
    auto* scale = new QSlider(Qt::Horizontal);
    scale->setRange(10, 20);
    scale->setPageStep(1);
    scale->setTickPosition(QSlider::TicksBelow);
    fOptions.Bind(
        u"FormScale"_s, scale, "value", [](const TSetup& s) { return int(std::lround(s.FormScale * 10)); },
        [](TSetup& s, const QVariant& tenths) { s.FormScale = tenths.toInt() / 10.0; });
    page.left->addWidget(Label(u"Rodzielczość ekranu:"));
    page.left->addWidget(scale);

    kolizja = fOptions.Choice(u"kolizja"_s, u"Przy kolizji numerów pkt:"_s,
                              {u"Zapisz nowy"_s, u"Zostaw stary"_s, u"Uśrednij wsp."_s, u"Pokaż dialog"_s},
                              &TSetup::kolizja, 2);
    page.right->addWidget(kolizja);
    IgnoreEqualXY =
        fOptions.Check(u"IgnoreEqualXY"_s, u"Ignoruj kolizje punktów \nidentycznych"_s, &TSetup::IgnoreEqualXY);
    page.right->addWidget(IgnoreEqualXY);
    page.right->addWidget(fOptions.Choice(u"autonr"_s, u"Automatyczna numeracja:"_s,
                                          {u"Brak"_s, u"W przód"_s, u"Wstecz"_s, u"Pusty nr"_s}, &TSetup::autonr, 2));
    page.right->addWidget(
        fOptions.Check(u"RoundCoordinates"_s, u"Zaokrąglaj  XY przy zapisie do bazy"_s, &TSetup::RoundCoordinates));
    page.right->addWidget(
        fOptions.Check(u"SetColumnSize"_s, u" Zapamiętuj szerokości kolumn w tabelach "_s, &TSetup::SetColumnSize));
    connect(kolizja, &RadioGroup::Chosen, this, &TDlgOpcje::kolizjaClick);
    return page.Done();
}

QWidget* TDlgOpcje::UnitsPage() {
    Page page;
    jk = fOptions.Choice(u"jk"_s, u"Jednostka kąta"_s, {u"Stopnie "_s, u"Grady "_s, u"St. dziesiętne"_s}, &TSetup::jk,
                         3);
    connect(jk, &RadioGroup::Chosen, this, &TDlgOpcje::jkClick);
    page.left->addWidget(jk);
    page.left->addWidget(
        fOptions.Choice(u"jedn_pol"_s, u"Jednostka pól"_s, {u"Metry"_s, u"Ary"_s, u"Hektary"_s}, &TSetup::jedn_pol, 3));
    auto* code = fOptions.Bind(
        u"stdKod"_s, new QLineEdit, "text", [](const TSetup& s) { return s.stdKod; },
        [](TSetup& s, const QVariant& text) { s.stdKod = WithoutBlanks(text.toString()).left(kCodeSize); });
    AddGroup(*page.left, u"Kodowanie"_s)
        .Wide(fOptions.Check(u"autokod"_s, u"Automatyczne kodowanie"_s, &TSetup::autokod))
        .Row({{u"Kod:"_s, code}})
        .Row({{u"Operat:"_s, fOptions.Text(u"stdOperat"_s, &TSetup::stdOperat)}});

    auto* system = new QComboBox;
    system->addItems(SystemNames());
    AddGroup(*page.right, u"Układ"_s)
        .Wide(fOptions.Bind(
            u"NrStrefy"_s, system, "currentIndex", [](const TSetup& s) { return s.nr_strefy; },
            [](TSetup& s, const QVariant& index) { s.nr_strefy = index.toInt(); }));
    AddGroup(*page.right, u"Kąty pionowe"_s)
        .Row({{u"Błąd miejsca zera "_s, fOptions.AngleEdit(u"dm0v"_s, &TSetup::dm0v)}})
        .Wide(fOptions.Choice(u"m0v"_s, u"Miejsce zera"_s, {u"Zenit"_s, u"Horyzont"_s}, &TSetup::m0v, 2));
    page.right->addWidget(fOptions.Check(u"ObliczHt0"_s, u"Obliczaj pikiety z Hcelu równą 0"_s, &TSetup::ObliczHt0));
    AddGroup(*page.right, u"Redukcje i poprawki"_s)
        .Wide(fOptions.Check(u"RedukcjaNPM"_s, u"Stosuj redukcję NPM"_s, &TSetup::RedukcjaNPM))
        .Row({{u"H średnie:"_s, fOptions.Number(u"Hsrednie"_s, &TSetup::Hsrednie, &TSetup::ndigh)}})
        .Wide(fOptions.Check(u"Refrakcja"_s, u"Stosuj popr.za refrakcję"_s, &TSetup::Refrakcja))
        .Row({{u"wsp.refrakcji K:"_s, fOptions.Number(u"KRefrakcji"_s, &TSetup::KRefrakcji, &TSetup::ndig)}});
    return page.Done();
}

QWidget* TDlgOpcje::ReportsPage() {
    Page page;
    const auto memo = [&](const char16_t* caption, const QString& name, QStringList TSetup::*option) {
        auto* lines = fOptions.Lines(name, option);
        lines->setFixedHeight(5 * lines->fontMetrics().lineSpacing());
        page.left->addWidget(Label(caption));
        page.left->addWidget(lines);
    };
    auto* header = new QHBoxLayout;
    header->addWidget(fOptions.Choice(u"Naglowek"_s, u"Nagłówek"_s,
                                      {u"Zawsze"_s, u"1 raz"_s, u"Brak"_s, u"Na każdej st."_s}, &TSetup::naglowek));
    AddGroup(*header, u"Zawartość nagłówka"_s)
        .Wide(fOptions.Check(u"rap_obiekt"_s, u"Nazwa obiektu"_s, &TSetup::rap_obiekt))
        .Wide(fOptions.Check(u"rap_date"_s, u"Data"_s, &TSetup::rap_date))
        .Wide(fOptions.Check(u"rap_czas"_s, u"Czas"_s, &TSetup::rap_czas))
        .Wide(fOptions.Check(u"rap_opis"_s, u"Opis obiektu"_s, &TSetup::rap_opis));
    page.left->addLayout(header);
    memo(u"Tekst do dodrukowania po nagłówku:", u"RapNaglowek"_s, &TSetup::RapNaglowek);
    memo(u"Tekst do dodrukowania w stopce:", u"RapStopka"_s, &TSetup::RapStopka);

    TypRamek = fOptions.Bind(
        u"TypRamek"_s, new RadioGroup(u"Typ ramek"_s, {u"RTF"_s, u"Tekstowe"_s}, 2), "itemIndex",
        [](const TSetup& s) { return s.RTFOutput ? 0 : 1; },
        [](TSetup& s, const QVariant& index) { s.RTFOutput = index.toInt() == 0; });
    connect(TypRamek, &RadioGroup::Chosen, this, &TDlgOpcje::TypRamekClick);
    Ramki = fOptions.Choice(u"Ramki"_s, u"Ramki tabel"_s, {u"Brak"_s, u"Tylko pionowe linie"_s, u"Pełne"_s},
                            &TSetup::Ramki);
    DottedFrames = fOptions.Check(u"DottedFrames"_s, u"Linie ramek przerywane"_s, &TSetup::DottedFrames);
    page.right->addWidget(TypRamek);
    page.right->addWidget(Ramki);
    page.right->addWidget(DottedFrames);
    page.right->addWidget(
        fOptions.Choice(u"LocalBufor"_s, u"Bufor"_s, {u"Wspólny"_s, u"Lokalny"_s}, &TSetup::LocalBufor, 2));
    page.right->addWidget(fOptions.Check(u"DrukDoBufora"_s, u"Druk bezpośrednio do bufora"_s, &TSetup::DrukDoBufora));
    BitBtn2 = Button(u"BitBtn2"_s, u"Marginesy"_s, [this] { PageProperties(); });
    page.right->addWidget(Beside({Button(u"BitBtn1"_s, u"Czcionka"_s, [this] { BitBtn1Click(); }), BitBtn2}));
    return page.Done();
}

QWidget* TDlgOpcje::SketchesPage() {
    Page page;
    AddGroup(*page.left, u"Skala szkiców"_s).Row({{u"1:"_s, fOptions.Whole(u"scale"_s, &TSetup::scale, 1)}});
    AddGroup(*page.left, u"Promień kółek"_s)
        .Row({{u"Promień :"_s, fOptions.Whole(u"FreeRadius"_s, &TSetup::FreeRadius, 0)}});
    page.left->addWidget(fOptions.Check(u"FreeCircle"_s, u"Rysuj kółka"_s, &TSetup::FreeCircle));
    page.left->addWidget(
        fOptions.Check(u"ZoomDirection"_s, u"Zoom kółkiem myszy odwrotnie niż jest"_s, &TSetup::ZoomDirection));

    AddGroup(*page.right, u"Kalibracja drukarki"_s)
        .Wide(Label(u"Współczynnik kalibracji poziomej:"))
        .Wide(fOptions.Factor(u"PrinterCalibX"_s, &TSetup::PrinterCalibX))
        .Wide(Label(u"Współczynnik kalibracji pionowej:"))
        .Wide(fOptions.Factor(u"PrinterCalibY"_s, &TSetup::PrinterCalibY));
    page.right->addWidget(Button(u"Button2"_s, u"Czcionka..."_s, [this] { ChooseFont(fSession.Setup().SzkicFont); }));
    return page.Done();
}

QWidget* TDlgOpcje::AdjustmentPage() {
    Page page;
    WyrTypBledow =
        fOptions.Choice(u"WyrTypBledow"_s, u"Typ błędów"_s, {u"Stałe"_s, u"Wyliczane"_s}, &TSetup::WyrTypBledow);
    connect(WyrTypBledow, &RadioGroup::Chosen, this, &TDlgOpcje::WyrTypBledowClick);
    page.left->addWidget(WyrTypBledow);
    RysujElipsy = fOptions.Check(u"RysujElipsy"_s, u"Rysuj elipsy"_s, &TSetup::rysujElipsy);
    connect(RysujElipsy, &QCheckBox::toggled, this, &TDlgOpcje::RysujElipsyClick);
    page.left->addWidget(RysujElipsy);
    fEllipseScale = Beside({Label(u"w skali 1:"), fOptions.Whole(u"skalaElips"_s, &TSetup::skalaElips, 1)});
    page.left->addWidget(fEllipseScale);

    fAngleUnit = Label(u"g");
    auto& constant = AddGroup(*page.right, u"Błędy pomiaru - stałe"_s);
    constant.Row({{u"Boku"_s, Beside({fOptions.Number(u"md"_s, &TSetup::md, &TSetup::ndig), Label(u"m")})}})
        .Row({{u"Kąta"_s, Beside({fOptions.AngleEdit(u"mk"_s, &TSetup::mk), fAngleUnit})}})
        .Row({{u"Niwel."_s, fOptions.Number(u"mdh"_s, &TSetup::mdh, &TSetup::ndig)}});
    fConstantErrors = constant.parentWidget();

    const auto narrow = [](QWidget* edit) {
        edit->setFixedWidth(edit->fontMetrics().horizontalAdvance(u'0') * 7);
        return edit;
    };
    const auto millimetres = [&](const QString& name, double TSetup::*option) {
        return narrow(fOptions.Number(name, option, nullptr, 1000));
    };
    const auto seconds = [&](const QString& name, double TSetup::*option) {
        return Beside({narrow(fOptions.CentesimalSeconds(name, option)), Label(u"cc")});
    };
    auto& computed = AddGroup(*page.right, u"Dane do wyliczenia błędów pomiaru"_s);
    computed.Row({{u"Błąd centrowania"_s, Beside({millimetres(u"WyrMCentr"_s, &TSetup::WyrMCentr), Label(u"mm")})}})
        .Row({{u"Dokładność pomiaru kierunku"_s, seconds(u"WyrMKier"_s, &TSetup::WyrMKier)}})
        .Row({{u"Dokładność pomiaru azymutu"_s, seconds(u"WyrMAz"_s, &TSetup::WyrMAz)}})
        .Row({{u"Dokładność pomiaru odległości"_s,
               Beside({millimetres(u"WyrMD1"_s, &TSetup::WyrMD1), Label(u"mm +"),
                       millimetres(u"WyrMD2"_s, &TSetup::WyrMD2), Label(u"mm/km")})}});
    fComputedErrors = computed.parentWidget();
    for (QWidget* hidden : {fComputedErrors, fEllipseScale}) KeepPlace(hidden);
    return page.Done();
}

QWidget* TDlgOpcje::KeysPage() {
    Page page;
    auto& keys = AddGroup(*page.left, u"Teksty przyporządkowane klawiszom"_s);
    const std::pair<QString, QString TSetup::*> texts[] = {{u"F3"_s, &TSetup::F3}, {u"F4"_s, &TSetup::F4},
                                                           {u"F5"_s, &TSetup::F5}, {u"F6"_s, &TSetup::F6},
                                                           {u"F7"_s, &TSetup::F7}, {u"F8"_s, &TSetup::F8}};
    for (const auto& [key, option] : texts) keys.Row({{key, fOptions.Text(key, option)}});
    return page.Done();
}

void TDlgOpcje::ShowOptions() { fOptions.Show(fSession.Setup()); }

void TDlgOpcje::FormActivate() {
    ShowOptions();
    BitBtn2->setEnabled(bool(PageProperties));
    kolizjaClick();
    jkClick();
    TypRamekClick();
    WyrTypBledowClick();
    RysujElipsyClick();
}

void TDlgOpcje::OKBtnClick() {
    TSetup edited = fSession.Setup();
    edited.jk = jk->ItemIndex();  // in which the angles are typed
    try {
        fOptions.Store(edited);
    } catch (const OptionControls::Refused& refused) {
        for (int i = 0; i < fPages->count(); ++i)
            if (fPages->widget(i)->isAncestorOf(refused.control)) fPages->setCurrentIndex(i);
        refused.control->setFocus();
        throw;
    }
    // Whole hectares are no areas of plots: a new unit brings the decimals of the register, unless others came with it.
    const TSetup& before = fSession.Setup();
    if (edited.jedn_pol != before.jedn_pol && edited.ndigpl == before.ndigpl) edited.ndigpl = 2 * edited.jedn_pol;
    fSession.Setup() = edited;
    ShowOptions();
    Save(false);
}

// On a CD the changes hold all the same, though nobody can keep them.
void TDlgOpcje::Save(bool inProgramFolder) {
    const auto saved = fSession.SaveOptions(inProgramFolder);
    if (saved) return;
    ShowOptions();  // the unit of stored angles may not change by itself
    fSession.Mesg().error(saved.error() + u"\nZmiany obowiązują tylko do zamknięcia obiektu lub programu."_s);
}

void TDlgOpcje::Button1Click() {
    OKBtnClick();
    Save(true);
}

void TDlgOpcje::kolizjaClick() { IgnoreEqualXY->setEnabled(kolizja->ItemIndex() == 3); }

void TDlgOpcje::jkClick() {
    TSetup other = fSession.Setup();
    other.jk = jk->ItemIndex();
    fOptions.ShowAngles(other);
    fAngleUnit->setText(other.jk == 1 ? u"g"_s : u"°"_s);
}

void TDlgOpcje::TypRamekClick() {
    const bool rtf = TypRamek->ItemIndex() == 0;
    Ramki->setEnabled(rtf);
    DottedFrames->setEnabled(rtf);
}

void TDlgOpcje::WyrTypBledowClick() {
    fConstantErrors->setVisible(WyrTypBledow->ItemIndex() == 0);
    fComputedErrors->setVisible(WyrTypBledow->ItemIndex() == 1);
}

void TDlgOpcje::RysujElipsyClick() { fEllipseScale->setVisible(RysujElipsy->isChecked()); }

void TDlgOpcje::BitBtn1Click() {
    if (ChooseFont(fSession.Setup().EdytorFont) && EditorFontChanged) EditorFontChanged();
}

}  // namespace fieldor
