#include "APPS/Fieldor/core/points/windows/PointEntryDialog.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QClipboard>
#include <QFormLayout>
#include <QGridLayout>
#include <QGroupBox>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpression>
#include <QScopedValueRollback>

#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/windows/PickCodeDialog.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/HouseStyle.h"

namespace fieldor {

using platform::DataError;
using platform::ModalResult;

namespace {

const QString kSettings = QStringLiteral("TACHYRA.INI"), kSection = QStringLiteral("DlgChkPkt");
constexpr int kTypeIds = 1;  // a button's id must not be -1
const QString kNewPoint = QStringLiteral("Nowy punkt");

// The attributes of a boundary point and their codes.
const struct {
    const char* name;
    const char16_t* codes;
} kAttributes[] = {
    {"ZRD",
     u"1 Geodezyjne pomiary terenowe poprzedzone ustaleniem przebiegu granic\n"
     u"2 Geodezyjne pomiary terenowe niepoprzedzone ustaleniem przebiegu granic\n"
     u"3 Pomiary fotogrametryczne poprzedzone ustaleniem przebiegu granic i ich sygnalizacją\n"
     u"4 Pomiary fotogrametryczne niepoprzedzone ustaleniem przebiegu granic i ich sygnalizacją\n"
     u"5 Zatwierdzone projekty podziału nieruchomości\n"
     u"6 Scalenia gruntów\n"
     u"7 Digitalizacja mapy lub wektoryzacja automatyczna rastra mapy z jednoczesnym wykorzystaniem wyników "
     u"geodezyjnych pomiarów terenowych\n"
     u"8 Inne"},
    {"BPP", u"1 0.00-0.10\n2 0.11-0.30\n3 0.31-0.60\n4 0.61-1.50\n5 1.51-3.0"},
    {"RZG",
     u"1 działki ewidencyjnej\n2 obrębu ewidencyjnego\n3 jednostki ewidencyjnej\n4 powiatu\n5 województwa\n6 państwa"},
    {"STB",
     u"1 brak informacji\n2 niestabilizowany\n3 znak naziemny\n4 znak naziemny i podziemny\n5 znak podziemny\n"
     u"6 szczegół terenowy I grupy d."},
};

}  // namespace

class TDlgChkpkt::Edit : public QLineEdit {
public:
    std::function<void()> OnEnter, OnLeave, OnDblClick, OnPaste;

protected:
    void keyPressEvent(QKeyEvent* event) override {
        if (!OnPaste || !event->matches(QKeySequence::Paste)) return QLineEdit::keyPressEvent(event);
        platform::Guard(OnPaste);
    }
    void contextMenuEvent(QContextMenuEvent* event) override {
        QMenu* menu = createStandardContextMenu();
        menu->setAttribute(Qt::WA_DeleteOnClose);
        for (QAction* item : menu->actions())
            if (OnPaste && item->text().startsWith(QLineEdit::tr("&Paste"))) {
                item->disconnect(this);
                connect(item, &QAction::triggered, this, [this] { platform::Guard(OnPaste); });
            }
        menu->popup(event->globalPos());
    }
    void focusInEvent(QFocusEvent* event) override {
        QLineEdit::focusInEvent(event);
        if (OnEnter && !ComesBack(*event)) OnEnter();
    }
    void focusOutEvent(QFocusEvent* event) override {
        QLineEdit::focusOutEvent(event);
        if (OnLeave && !ComesBack(*event)) platform::Guard(OnLeave);
    }
    void mouseDoubleClickEvent(QMouseEvent* event) override {
        OnDblClick ? (void)platform::RunCommand(OnDblClick) : QLineEdit::mouseDoubleClickEvent(event);
    }

private:
    // A menu or another window takes the focus for a while: what is marked stays, to be copied or replaced.
    static bool ComesBack(const QFocusEvent& event) {
        return event.reason() == Qt::PopupFocusReason || event.reason() == Qt::ActiveWindowFocusReason;
    }
};

TDlgChkpkt::TDlgChkpkt(Session& session) : fSession(session) {
    setObjectName(QStringLiteral("DlgChkpkt"));
    const platform::IniFile settings(platform::ProgramFile(kSettings));
    nCyfr = settings.ReadInteger(kSection, QStringLiteral("nCyfr"));

    auto* point = new QFormLayout;
    point->setHorizontalSpacing(8);
    Nr = AddEdit(*point, "Nr", QStringLiteral("Numer"));
    X = AddEdit(*point, "X", QStringLiteral("X"));
    Y = AddEdit(*point, "Y", QStringLiteral("Y"));
    H = AddEdit(*point, "H", QStringLiteral("H"));
    PKod = AddEdit(*point, "PKod", QStringLiteral("Kod"));
    Nr->setReadOnly(true);
    Nr->setMaxLength(kKeySize);
    Nr->OnLeave = [this] { CheckNumber(); };
    for (Edit* edit : {X, Y})
        edit->OnEnter = [this, edit] {  // what is typed next replaces all but the proposed beginning
            const int proposed = PodpowiadajCB->isChecked() ? std::min(nCyfr, int(edit->text().size())) : 0;
            edit->setSelection(proposed, int(edit->text().size()) - proposed);
        };
    for (Edit* edit : {X, Y, H}) {
        connect(edit, &QLineEdit::textEdited, this, [this, edit] { Clean(*edit); });
        edit->OnPaste = [edit] { Paste(*edit); };
        edit->OnLeave = [this, edit] { Tidy(*edit); };
    }
    PKod->setMaxLength(kCodeSize);
    PKod->setToolTip(QStringLiteral("Dwuklik=lista kodów"));
    PKod->OnDblClick = [this] { PickCode(); };

    SaveCB = AddCheck("SaveCB", QStringLiteral("Zapisz do bazy"), true);
    HCB = AddCheck("HCB", QStringLiteral("H"), true);
    KodCB = AddCheck("KodCB", QStringLiteral("Kod"), true);
    G5CB = AddCheck("G5CB", QStringLiteral("G5"), false);
    PodpowiadajCB = AddCheck("PodpowiadajCB", QStringLiteral("Podpowiadaj XYH"),
                             settings.ReadBool(kSection, QStringLiteral("Podpowiadaj")));
    connect(PodpowiadajCB, &QCheckBox::clicked, this, [this](bool on) {
        if (on) platform::RunCommand([this] { AskHowManyDigits(); });
    });
    auto* attributes = MakeAttributes();
    attributes->hide();
    connect(G5CB, &QCheckBox::toggled, attributes, &QWidget::setVisible);
    connect(HCB, &QCheckBox::toggled, this, [this, point](bool on) { point->setRowVisible(H, on); });
    connect(KodCB, &QCheckBox::toggled, this, [this, point](bool on) { point->setRowVisible(PKod, on); });

    auto* ok = new QPushButton(QStringLiteral("OK"));
    SetResultOf(ok, ModalResult::Ok);
    auto* cancel = new QPushButton(QStringLiteral("&Anuluj"));
    SetResultOf(cancel, ModalResult::Cancel);

    auto* shown = new QHBoxLayout;
    for (QCheckBox* box : {HCB, KodCB, G5CB}) shown->addWidget(box);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(ok);
    buttons->addWidget(cancel);
    auto* all = new QGridLayout(this);
    all->addLayout(point, 0, 0);
    all->addWidget(MakeTypes(), 0, 1);
    all->addLayout(shown, 1, 0);
    all->addWidget(SaveCB, 1, 1);
    all->addWidget(PodpowiadajCB, 2, 0, 1, 2);
    all->addWidget(attributes, 3, 0, 1, 2);
    all->addLayout(buttons, 4, 0, 1, 2);
    all->setSizeConstraint(QLayout::SetFixedSize);

    SetUpForm(session.Setup(), *this);
    // As in the windows of calculations. Otherwise the Enter after X would store a point without its Y.
    OnKeyDown = [this](const QKeyEvent& event) {
        const QWidget* last = PKod->isVisible() ? PKod : H->isVisible() ? H : Y;
        const bool enter = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
        return enter && focusWidget() != last && dynamic_cast<Edit*>(focusWidget()) && focusNextChild();
    };
    OnShow = [this] { Prepare(); };
    OnClose = [this] { SaveSettings(); };
    OnCloseQuery = [this] { return Result() != ModalResult::Ok || IsDone() || Accept(); };
}

TDlgChkpkt::Edit* TDlgChkpkt::AddEdit(QFormLayout& layout, const char* name, const QString& caption) {
    auto* edit = new Edit;
    edit->setObjectName(QString::fromLatin1(name));
    layout.addRow(caption, edit);
    return edit;
}

QCheckBox* TDlgChkpkt::AddCheck(const char* name, const QString& caption, bool on) {
    auto* box = new QCheckBox(caption, this);
    box->setObjectName(QString::fromLatin1(name));
    box->setChecked(on);
    return box;
}

QWidget* TDlgChkpkt::MakeTypes() {
    auto* box = new QGroupBox(QStringLiteral("Typ"));
    box->setObjectName(QStringLiteral("Typ"));
    auto* layout = new QVBoxLayout(box);
    Typ = new QButtonGroup(this);
    const std::pair<int, const char16_t*> types[] = {
        {0, u"Bez typu"}, {1, u"Osnowa XY"}, {2, u"Osnowa H"}, {3, u"Osnowa XYH"}, {-1, u"Do wyrównania"}};
    for (const auto& [type, caption] : types) {
        auto* button = new QRadioButton(QString::fromUtf16(caption));
        button->setChecked(type == 0);
        Typ->addButton(button, type + kTypeIds);
        layout->addWidget(button);
    }
    return box;
}

QWidget* TDlgChkpkt::MakeAttributes() {
    auto* box = new QWidget(this);
    auto* layout = new QHBoxLayout(box);
    layout->setContentsMargins({});
    for (const auto& attribute : kAttributes) {
        auto* edit = new QLineEdit;
        edit->setObjectName(QString::fromLatin1(attribute.name));
        edit->setToolTip(QString::fromUtf16(attribute.codes));
        layout->addWidget(new QLabel(edit->objectName()));
        layout->addWidget(edit);
        fAttributes.push_back(edit);
    }
    return box;
}

std::optional<Punkt> TDlgChkpkt::Enter(const QString& nr, const QString& kod, Wanted what) {
    const QScopedValueRollback wanted(fWanted, what);
    BackToKnownPoints();
    pkt = {.Nr = PktNrOf(nr), .kod = kod.left(kCodeSize)};
    return ShowModal() == ModalResult::Ok ? std::optional(pkt) : std::nullopt;
}

// Who has typed approximate points goes on with known ones. An adjustment would move these.
void TDlgChkpkt::BackToKnownPoints() {
    if (Typ->checkedId() - kTypeIds < 0) Typ->button(kTypeIds)->setChecked(true);
}

void TDlgChkpkt::EnterMany() {
    BackToKnownPoints();
    Nr->setReadOnly(false);
    SaveCB->hide();
    pkt = {};
    while (ShowModal() == ModalResult::Ok && !IsDone())
        pkt = {.Nr = fSession.Points().NextPktNr(pkt.Nr), .kod = pkt.kod};
    Nr->setReadOnly(true);
    SaveCB->show();
}

// Nothing was typed for the next number.
bool TDlgChkpkt::IsDone() const {
    const bool isNext = !Nr->isReadOnly() && !pkt.Nr.isEmpty() && Nr->text() == pkt.Nr && windowTitle() == kNewPoint;
    const bool isKnown = Typ->checkedId() >= kTypeIds;  // others need no coordinates
    return isNext && isKnown && std::ranges::none_of(std::array{X, Y, H, PKod}, &QLineEdit::isModified);
}

void TDlgChkpkt::Prepare() {
    SaveCB->setChecked(true);
    Nr->setText(pkt.Nr);
    fCheckedNr.clear();
    Nr->setFocusPolicy(Nr->isReadOnly() ? Qt::ClickFocus : Qt::StrongFocus);
    PKod->setText(pkt.kod);
    ShowNumber(false);
    ShowCoordinates({Proposed(OldX1), Proposed(OldY1), PodpowiadajCB->isChecked() ? H->text() : QString()});
    if (Nr->isReadOnly()) return X->setFocus();
    Nr->setFocus();
    Nr->selectAll();
}

QString TDlgChkpkt::Proposed(const QString& last) const {
    return PodpowiadajCB->isChecked() ? last.left(nCyfr) : QString();
}

void TDlgChkpkt::ShowCoordinates(const std::array<QString, 3>& texts) {
    X->setText(texts[0]);
    Y->setText(texts[1]);
    H->setText(texts[2]);
}

void TDlgChkpkt::ShowNumber(bool taken) {
    platform::Tint(*Nr, taken ? QColor(Qt::red) : platform::kMarkerYellow);
    setWindowTitle(taken ? QStringLiteral("Punkt %1 już jest w bazie !!").arg(fCheckedNr) : kNewPoint);
}

// True when other coordinates stand there now: those of the point that has this number; or, once the number turned out
// to be free, no longer those of the last one. What the user typed for a free number stays.
bool TDlgChkpkt::CheckNumber() {
    const QString nr = PktNrOf(Nr->text());
    if (Nr->isReadOnly() || nr == fCheckedNr) return false;
    Nr->setText(fCheckedNr = nr);
    const bool wasTaken = windowTitle() != kNewPoint;
    Punkt stored;
    const bool taken = !nr.isEmpty() && fSession.Points().FindPkt(nr, stored);
    ShowNumber(taken);
    if (taken) {
        const TSetup& setup = fSession.Setup();
        const auto known = [&](bool isKnown, double value, int decimals) {
            return isKnown ? fSession.Format().FloatToStrExact(decimals, value) : QString();
        };
        const bool placed = IsPlaced(setup, stored);
        ShowCoordinates({known(placed, stored.X, setup.ndig), known(placed, stored.Y, setup.ndig),
                         known(stored.HasHeight(), stored.H, setup.ndigh)});
    } else if (wasTaken) {
        if (!X->isModified()) X->setText(Proposed(OldX1));
        if (!Y->isModified()) Y->setText(Proposed(OldY1));
        if (!H->isModified()) H->clear();
    }
    return taken || wasTaken;
}

void TDlgChkpkt::Clean(Edit& edit) {
    const QChar separator = fSession.Format().DecimalSep();
    const int caret = edit.cursorPosition();
    QString text = platform::FirstCell(edit.text()).replace(separator == u'.' ? u',' : u'.', separator);
    text.removeIf([&](QChar c) { return (c < u'0' || c > u'9') && c != u'-' && c != separator; });
    const auto removed = edit.text().size() - text.size();
    if (text == edit.text()) return;
    edit.setText(text);
    edit.setModified(true);
    edit.setCursorPosition(caret - int(removed));
}

// What is pasted is a whole coordinate, and takes the place of the proposed digits too.
void TDlgChkpkt::Paste(Edit& edit) {
    static const QRegularExpression number(QStringLiteral("^-?(\\d+|\\d{1,3}( \\d{3})+)([.,]\\d*)?$"));
    const QString cell =
        platform::FirstCell(QGuiApplication::clipboard()->text()).simplified().replace(QChar(0x2212), u'-');
    if (cell.isEmpty()) return;
    if (!cell.contains(number)) throw DataError(QStringLiteral("\"%1\" nie jest liczbą").arg(cell));
    edit.selectAll();
    edit.insert(QString(cell).remove(u' '));
}

void TDlgChkpkt::Tidy(Edit& edit) {
    const TSetup& setup = fSession.Setup();
    const auto value = platform::ReadNumber(edit.text(), platform::DecimalMark::Either);
    const int decimals = &edit == H ? setup.ndigh : setup.ndig;
    if (!edit.isModified() || !value || platform::RoundAsShown(*value, decimals) != *value) return;
    edit.setText(fSession.Format().FloatToStrRound(decimals, *value));
    edit.setModified(true);
}

void TDlgChkpkt::PickCode() {
    auto& codes = fSession.The<TDlgPickKod>();
    codes.PickKod();
    if (!codes.str.isEmpty()) PKod->setText(codes.str);
}

void TDlgChkpkt::AskHowManyDigits() {
    const auto answer = platform::Prompts::The().Input(
        QStringLiteral("Podpowiedź"), QStringLiteral("Ile cyfr XY podpowiadać?"), QString::number(nCyfr));
    if (!answer) return;
    const auto digits = platform::ReadInt(*answer);
    if (!digits) throw DataError(QStringLiteral("\"%1\" nie jest liczbą całkowitą").arg(*answer));
    nCyfr = std::max(0, *digits);
}

// Also while the proposed beginning of a coordinate stands there as it was.
bool TDlgChkpkt::IsEmpty(const Edit& edit) const {
    const bool isProposal = &edit != H && !edit.isModified() && windowTitle() == kNewPoint;
    return !edit.isVisible() || edit.text().isEmpty() || isProposal;
}

double TDlgChkpkt::Read(Edit& edit) const {
    if (IsEmpty(edit)) return 0;
    const auto value = platform::ReadNumber(edit.text(), platform::DecimalMark::Either);
    if (value) return *value;
    edit.setFocus();
    throw DataError(QStringLiteral("\"%1\" nie jest liczbą").arg(edit.text()));
}

// The one of the last point stays chosen. As a control point of the plane, a benchmark would lie in the origin. As a
// benchmark, a control point without a height would keep the first one that it gets.
int TDlgChkpkt::TypeOfTyped() const {
    constexpr int kPlane = 1, kBenchmark = 2, kBoth = 3;
    const int type = Typ->checkedId() - kTypeIds;
    if (type > 0 && IsEmpty(*X) && IsEmpty(*Y)) return kBenchmark;
    return type == kBoth && IsEmpty(*H) && windowTitle() == kNewPoint ? kPlane : type;
}

void TDlgChkpkt::NeedCoordinates(const Punkt& typed) const {
    for (const auto& [edit, other] : {std::pair{X, Y}, {Y, X}})
        if (IsEmpty(*edit) && !IsEmpty(*other)) {
            edit->setFocus();
            throw DataError(QStringLiteral("Podaj współrzędną ") + edit->objectName());
        }
    const bool isProposedH = windowTitle() == kNewPoint && !H->isModified();
    const bool isSource = fWanted == Wanted::Source;
    if (IsEmpty(*X) && (isSource || ((IsEmpty(*H) || isProposedH) && typed.typ >= 0))) {
        X->setFocus();
        throw DataError(QStringLiteral("Podaj współrzędne punktu"));
    }
    const bool isStored = windowTitle() != kNewPoint && !X->isModified() && !Y->isModified();
    if (isStored) return;  // its position is not what the user changes here
    if (const QString why = fSession.Points().WhatIsWrongWith(typed); !why.isEmpty()) {
        if (isSource) return SaveCB->setChecked(false);
        X->setFocus();
        throw DataError(QStringLiteral("Punkt %1: %2").arg(typed.Nr, why));
    }
    // The corner of a drawing at (0, 0): in the job it would be a point without a position.
    if (isSource && !fSession.Points().IsPlaced(typed)) SaveCB->setChecked(false);
}

// The dialog stays open while the point is not settled.
bool TDlgChkpkt::Accept() {
    if (CheckNumber()) return false;  // the user has not seen these coordinates yet
    const Punkt typed{.Nr = PktNrOf(Nr->text()),
                      .X = Read(*X),
                      .Y = Read(*Y),
                      .H = Read(*H),
                      .kod = PKod->isVisible() ? PKod->text() : QString(),
                      .typ = TypeOfTyped()};
    if (typed.Nr.isEmpty()) {
        Nr->setFocus();
        throw DataError(QStringLiteral("Podaj numer punktu"));
    }
    NeedCoordinates(typed);
    if ((X->isModified() || Y->isModified()) && !Points::IsMeant(fSession.Database(), typed)) {
        X->setFocus();
        return false;
    }
    pkt = typed;
    if (SaveCB->isChecked() && !Store()) return false;
    OldX1 = X->text();
    OldY1 = Y->text();
    return true;
}

// What the user has left of a stored point is not told anew, unless the type names it (1 position, 2 height, 3 and -1
// both): a network that adjusts it goes on doing so.
Heights TDlgChkpkt::Told() const {
    const bool tellsPosition = X->isModified() || Y->isModified() || (pkt.typ & 1);
    const bool tellsHeight = H->isModified() || (pkt.typ & 2);
    return tellsPosition == tellsHeight ? Heights::FromPoint : tellsHeight ? Heights::Alone : Heights::KeepOld;
}

// False when the user refused to change a control point.
bool TDlgChkpkt::Store() {
    Points& points = fSession.Points();
    Punkt told = pkt;
    if (windowTitle() != kNewPoint && Told() == Heights::KeepOld)
        told.H = 0;  // shown, and perhaps that of another point
    const QString nr = points.SavePkt(told, {.heights = Told()});
    if (nr.isEmpty()) return false;
    const int rule = windowTitle() == kNewPoint ? 0 : fSession.Setup().kolizja;
    if (rule == 1 && points.LastSavedPktNr.isEmpty())
        fSession.Mesg().warning(
            QStringLiteral("Punkt %1 pozostał bez zmian: opcja \"Kolizja numeracji\" zostawia stare punkty").arg(nr));
    if (G5CB->isChecked())
        for (const QLineEdit* edit : fAttributes)
            if (!edit->text().isEmpty()) points.SetLastPktField(edit->objectName(), edit->text());
    const Punkt typed = pkt;
    points.FindPkt(nr, pkt);
    if (rule == 2 && !LiesWhereGiven(typed, pkt))
        fSession.Mesg().warning(
            QStringLiteral(
                "Punkt %1 nie ma wpisanych współrzędnych: opcja \"Kolizja numeracji\" uśredniła je ze starymi")
                .arg(nr));
    return true;
}

void TDlgChkpkt::SaveSettings() {
    platform::IniFile settings(platform::ProgramFileToWrite(kSettings));
    settings.WriteInteger(kSection, QStringLiteral("nCyfr"), nCyfr);
    settings.WriteBool(kSection, QStringLiteral("Podpowiadaj"), PodpowiadajCB->isChecked());
    KeepSettings(settings);
}

}  // namespace fieldor
