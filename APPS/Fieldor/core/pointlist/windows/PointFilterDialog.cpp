#include "APPS/Fieldor/core/pointlist/windows/PointFilterDialog.h"

#include <QCheckBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/points/windows/PickCodeDialog.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/geodesy/sheets/MapSheets.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Look.h"

namespace fieldor {

using platform::ModalResult;

namespace {

std::optional<double> NumberIn(const QLineEdit* edit) {
    return platform::ReadNumber(edit->text(), platform::DecimalMark::Either);
}

// A double click chooses from the list of codes.
class CodeEdit : public QLineEdit {
public:
    std::function<void()> OnDblClick;

protected:
    void mouseDoubleClickEvent(QMouseEvent*) override { platform::RunCommand(OnDblClick); }
};

}  // namespace

TDlgPrzesiewanie::TDlgPrzesiewanie(Session& session)
    : fSession(session),
      Przesiewanie(new platform::RadioGroup(
          QStringLiteral("Przesiewanie geometryczne"),
          {QStringLiteral("Brak"), QStringLiteral("Prostokąt"), QStringLiteral("Okręgiem")}, 3)) {
    setObjectName(QStringLiteral("DlgPrzesiewanie"));
    setWindowTitle(QStringLiteral("Przesiewanie punktów"));
    Przesiewanie->setObjectName(QStringLiteral("Przesiewanie"));
    Przesiewanie->SetItemIndex(Screening::Everywhere);
    connect(Przesiewanie, &platform::RadioGroup::Chosen, this, [this] { ShowGroups(); });
    X1 = MakeEdit("X1");
    Y1 = MakeEdit("Y1");
    X2 = MakeEdit("X2");
    Y2 = MakeEdit("Y2");
    R = MakeEdit("R");
    min = MakePoint("min", *X1, *Y1);
    max = MakePoint("max", *X2, *Y2);
    promien = new QGroupBox;
    promien->setObjectName(QStringLiteral("promien"));
    (new platform::FieldRows(promien))->Row({{QStringLiteral("Promień"), R}});

    MakeSheet();
    auto* all = new QVBoxLayout(this);
    for (QWidget* part : std::initializer_list<QWidget*>{Przesiewanie, min, max, promien, GodloGB})
        all->addWidget(part);
    MakeOthers(*all);
    AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    all->setSizeConstraint(QLayout::SetFixedSize);
    ShowGroups();
    SetUpForm(session.Setup(), *this);
    OnCloseQuery = [this] {
        if (Result() != ModalResult::Ok) return true;
        if (Godlo->isVisibleTo(this) && Godlo->isModified() && !Godlo->text().isEmpty()) TakeSheet();
        CheckNumbers();
        return true;
    };
}

QLineEdit* TDlgPrzesiewanie::MakeEdit(const char* name) {
    auto* edit = new QLineEdit(QStringLiteral("0"));
    edit->setObjectName(QString::fromLatin1(name));
    return edit;
}

QGroupBox* TDlgPrzesiewanie::MakePoint(const char* name, QLineEdit& x, QLineEdit& y) {
    auto* group = new QGroupBox;
    group->setObjectName(QString::fromLatin1(name));
    auto* row = new QHBoxLayout(group);
    for (QLineEdit* edit : {&x, &y}) {
        row->addWidget(new QLabel(edit->objectName().left(1)));
        row->addWidget(edit);
    }
    auto* find = new QPushButton(QStringLiteral("Nr"));
    platform::SetHint(find, QStringLiteral("Wyszukiwanie XY po numerze"));
    platform::OnClick(find, [this, &x, &y] { TakePoint(x, y); });
    row->addWidget(find);
    return group;
}

void TDlgPrzesiewanie::MakeSheet() {
    GodloGB = new QGroupBox(QStringLiteral("Godło arkusza:"));
    GodloGB->setObjectName(QStringLiteral("GodloGB"));
    Godlo = new QLineEdit;
    Godlo->setObjectName(QStringLiteral("Godlo"));
    auto* find = new QPushButton(QStringLiteral("Wylicz XY"));
    platform::OnClick(find, [this] { TakeSheet(); });
    auto* row = new QHBoxLayout(GodloGB);
    row->addWidget(Godlo);
    row->addWidget(find);
}

void TDlgPrzesiewanie::MakeOthers(QBoxLayout& to) {
    NumOnly = new QCheckBox(QStringLiteral("Tylko punkty o numerach nie zawierających liter"));
    NumOnly->setObjectName(QStringLiteral("NumOnly"));
    to.addWidget(NumOnly);
    KodOnly = new QCheckBox(QStringLiteral("Tylko punkty o kodzie:"));
    KodOnly->setObjectName(QStringLiteral("KodOnly"));
    auto* code = new CodeEdit;
    code->OnDblClick = [this, code] {
        code->selectAll();
        fSession.The<TDlgPickKod>().PickKod();
    };
    Kod = code;
    Kod->setObjectName(QStringLiteral("Kod"));
    Kod->setEnabled(false);
    platform::SetHint(Kod, QStringLiteral("Dwuklik=lista kodów"));
    connect(KodOnly, &QCheckBox::toggled, Kod, &QWidget::setEnabled);
    auto* row = new QHBoxLayout;
    row->addWidget(KodOnly);
    row->addWidget(Kod);
    to.addLayout(row);
}

void TDlgPrzesiewanie::ShowGroups() {
    const int area = Przesiewanie->ItemIndex();
    min->setVisible(area != Screening::Everywhere);
    min->setTitle(area == Screening::Circle ? QStringLiteral("Środek") : QStringLiteral("Minimum"));
    max->setVisible(area == Screening::Rectangle);
    max->setTitle(QStringLiteral("Maksimum"));
    promien->setVisible(area == Screening::Circle);
    GodloGB->setVisible(area == Screening::Rectangle);
}

void TDlgPrzesiewanie::TakePoint(QLineEdit& x, QLineEdit& y) {
    const auto nr = platform::Prompts::The().Input(QStringLiteral("XY"), QStringLiteral("Podaj numer punktu"));
    if (!nr) return;
    Punkt point;
    if (!fSession.Points().FindPkt(*nr, point)) return fSession.Mesg().error(QStringLiteral("Brak punktu"));
    if (!fSession.Points().IsPlaced(point)) return fSession.Mesg().error(NoPosition(fSession.Setup(), point.Nr));
    x.setText(fSession.Format().FloatToStrXY(point.X));
    y.setText(fSession.Format().FloatToStrXY(point.Y));
}

void TDlgPrzesiewanie::TakeSheet() {
    const auto sheet = SheetCorners(fSession.Setup().nr_strefy, Godlo->text());
    if (!sheet) throw platform::DataError(QStringLiteral("Niepoprawne godło"));
    const std::pair<QLineEdit*, double> corners[] = {
        {X1, sheet->Xmin}, {Y1, sheet->Ymin}, {X2, sheet->Xmax}, {Y2, sheet->Ymax}};
    for (const auto& [edit, value] : corners) edit->setText(fSession.Format().FloatToStrRound(2, value));
    Godlo->setModified(false);  // whoever changes the corners now means these
}

void TDlgPrzesiewanie::ShowArea(const Screening& area) {
    Przesiewanie->SetItemIndex(area.area);
    const std::pair<QLineEdit*, double> values[] = {
        {X1, area.x1}, {Y1, area.y1}, {X2, area.x2}, {Y2, area.y2}, {R, area.r}};
    for (const auto& [edit, value] : values) edit->setText(fSession.Format().FloatToStrXY(value));
}

void TDlgPrzesiewanie::CheckNumbers() const {
    for (QLineEdit* edit : {X1, Y1, X2, Y2, R}) {
        if (!edit->isVisibleTo(this) || NumberIn(edit)) continue;
        edit->setFocus();
        edit->selectAll();
        throw platform::DataError(QStringLiteral("\"%1\" nie jest liczbą").arg(edit->text()));
    }
}

Screening TDlgPrzesiewanie::Typed() const {
    const auto number = [](const QLineEdit* edit) { return NumberIn(edit).value_or(0); };
    Screening wanted{
        Screening::Area(Przesiewanie->ItemIndex()), number(X1), number(Y1), number(X2), number(Y2), number(R)};
    wanted.digitsOnly = NumOnly->isChecked();
    if (KodOnly->isChecked()) wanted.code = Kod->text();
    return wanted;
}

std::optional<Screening> TDlgPrzesiewanie::Ask() {
    if (ShowModal() != ModalResult::Ok) return {};
    return Typed();
}

}  // namespace fieldor
