#include "APPS/Fieldor/core/pointview/windows/PointFilterBar.h"

#include <QLabel>
#include <QMenu>
#include <limits>

#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/pointlist/windows/ColumnValuesDialog.h"
#include "APPS/Fieldor/core/pointlist/windows/PointFilterDialog.h"
#include "APPS/Fieldor/core/pointview/windows/PointTableWindow.h"
#include "APPS/Fieldor/core/services/AskNumber.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

struct FilterEdit : QLineEdit, platform::Typed {
    std::function<void()> Apply;
    void Flush() override {
        if (!isModified()) return;
        setModified(false);
        Apply();
    }
};

}  // namespace

PointFilterBar::PointFilterBar(TFPunkty& window)
    : fWindow(window), DlgColumnFilter(std::make_unique<TDlgPktColumnData>(window.Program())) {
    auto* all = new QHBoxLayout(this);
    all->setContentsMargins(0, 0, 12, 0);
    all->setSpacing(3);
    setObjectName(QStringLiteral("FilterGroupBox"));
    auto* label = new QLabel(QStringLiteral("Filtr:"));
    label->setObjectName(QStringLiteral("Label4"));
    all->addWidget(label);
    using Bar = PointFilterBar;
    FilterNrBtn = AddButton(*all, "FilterNrBtn", "Numer", "Filtrowanie po numerach", nullptr);
    FilterKodBtn = AddButton(*all, "FilterKodBtn", "Kod", "Filtrowanie po kodach", nullptr);
    FilterTypBtn = AddButton(*all, "FilterTypBtn", "Typ", "Filtrowanie po typach", nullptr);
    FilterOtherTypBtn =
        AddButton(*all, "FilterOtherTypBtn", "Inne", "Filtrowanie po dowolnym polu", &Bar::AskCondition);
    PktCloseBtn = AddButton(*all, "PktCloseBtn", "Punkty bliskie", "Punkty bliskie", &Bar::AskCentre);
    PrzesiewanieBtn = AddButton(*all, "PrzesiewanieBtn", "Prostokąt", "Filtrowanie prostokątem", &Bar::AskArea);

    FilterPanel = AddPanel(*FilterNrBtn, "FilterPanel");
    FilterPrzedzial = AddEdit(*FilterPanel, "FilterPrzedzial", "Tylko nr-y z przedziału:   (np. 1 5, 20 28 lub 1,2,5)");
    FilterOperator = new QComboBox;
    FilterOperator->setObjectName(QStringLiteral("FilterOperator"));
    FilterOperator->addItems({QStringLiteral("i"), QStringLiteral("lub")});
    FilterPanel->layout()->addWidget(new QLabel(QStringLiteral("i/lub")));
    FilterPanel->layout()->addWidget(FilterOperator);
    connect(FilterOperator, &QComboBox::activated, this,
            [this] { platform::RunCommand([this] { ReadPanels(); }, this); });
    FilterWzorzec = AddEdit(*FilterPanel, "FilterWzorzec", "wg wzorca np. 12*");
    KodPanel = AddPanel(*FilterKodBtn, "KodPanel");
    FilterKody = AddEdit(*KodPanel, "FilterKody", "Tylko kody:   (np. BUO,BUN)");
    TypyPanel = AddPanel(*FilterTypBtn, "TypyPanel");
    FilterTypy = AddEdit(*TypyPanel, "FilterTypy", "Tylko typy punktów:   (np. 1,2,3,-1)");

    QAction* listed = platform::AddItem(*new QMenu(FilterPrzedzial), QStringLiteral("Punktyzlisty1"),
                                        QStringLiteral("&Punkty z listy"), {}, [this] { TakeListedPoints(); });
    FilterPrzedzial->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(FilterPrzedzial, &QWidget::customContextMenuRequested, this, [this, listed](const QPoint& at) {
        QMenu* menu = FilterPrzedzial->createStandardContextMenu();
        menu->setAttribute(Qt::WA_DeleteOnClose);
        menu->addSeparator();
        menu->addAction(listed);
        menu->popup(FilterPrzedzial->mapToGlobal(at));
    });
}

PointFilterBar::~PointFilterBar() = default;

PointFilterBar::Button* PointFilterBar::AddButton(QBoxLayout& to, const char* name, const char* caption,
                                                  const char* hint, void (PointFilterBar::*turnOn)()) {
    auto* button = new Button(QString::fromLatin1(name), QString::fromUtf8(caption), QString::fromUtf8(hint));
    button->setCheckable(true);
    platform::OnClick(button, [this, button, turnOn] { FiltrClick(*button, turnOn); });
    to.addWidget(button);
    return button;
}

QWidget* PointFilterBar::AddPanel(Button& button, const char* name) {
    auto* panel = new QWidget(this);
    panel->setObjectName(QString::fromLatin1(name));
    panel->hide();
    (new QHBoxLayout(panel))->setContentsMargins({});
    connect(&button, &QAbstractButton::toggled, panel, &QWidget::setVisible);
    return panel;
}

QLineEdit* PointFilterBar::AddEdit(QWidget& panel, const char* name, const char* caption) {
    auto* edit = new FilterEdit;
    edit->setObjectName(QString::fromLatin1(name));
    edit->setMaxLength(std::numeric_limits<int>::max());  // a list of points may be long
    panel.layout()->addWidget(new QLabel(QString::fromUtf8(caption)));
    panel.layout()->addWidget(edit);
    edit->Apply = [this] { ReadPanels(); };
    connect(edit, &QLineEdit::editingFinished, this, [edit] { platform::Guard([edit] { edit->Flush(); }); });
    return edit;
}

void PointFilterBar::AddPanels(QBoxLayout& to) {
    for (QWidget* panel : {FilterPanel, KodPanel, TypyPanel}) to.addWidget(panel);
}

// `turnOn` asks what the filter needs, and leaves the button up when the user gives it up.
void PointFilterBar::FiltrClick(Button& button, void (PointFilterBar::*turnOn)()) {
    if (button.isChecked() && turnOn) {
        button.setChecked(false);
        (this->*turnOn)();
        if (!button.isChecked()) return;
    }
    const bool isArea = &button == PktCloseBtn || &button == PrzesiewanieBtn;
    if (isArea && button.isChecked()) (&button == PktCloseBtn ? PrzesiewanieBtn : PktCloseBtn)->setChecked(false);
    ReadPanels();
    if (isArea && !button.isChecked()) fWindow.Ms().GoTo(BeforeFilter);
    for (const auto& [switched, first] : {std::pair(FilterNrBtn, FilterPrzedzial), std::pair(FilterKodBtn, FilterKody),
                                          std::pair(FilterTypBtn, FilterTypy)})
        if (switched == &button && button.isChecked()) first->setFocus(Qt::TabFocusReason);  // its text is marked
}

void PointFilterBar::AskCondition() {
    const auto condition = DlgColumnFilter->Ask(fWindow.Ms());
    if (!condition) return;
    fFilter.field = condition;
    FilterOtherTypBtn->setChecked(true);
}

std::optional<double> PointFilterBar::AskRadius(const QString& nr) {
    const auto radius = AskNumber(QStringLiteral("Punkty bliskie ") + nr, QStringLiteral("Podaj promień (w m.)"),
                                  fWindow.Program().Format().FloatToStrDist(r0));
    r0 = radius.value_or(r0);
    return radius;
}

void PointFilterBar::AskCentre() {
    platform::Table& points = fWindow.Ms();
    const auto radius = AskRadius(points[u"Nr"].Text());
    if (!radius) return;
    fFilter.closeTo = {points[u"X"].Number().value_or(0), points[u"Y"].Number().value_or(0), *radius};
    BeforeFilter = points.Id();
    PktCloseBtn->setChecked(true);
}

void PointFilterBar::AskArea() {
    auto& dialog = fWindow.Program().The<TDlgPrzesiewanie>();
    fArea.area = Screening::Rectangle;
    dialog.ShowArea(fArea);
    const bool accepted = dialog.Ask().has_value();
    fArea = dialog.Typed();
    if (!accepted) return;
    fFilter.screening = fArea;
    fFilter.screening->atSeaLevel = true;
    BeforeFilter = fWindow.Ms().Id();
    PrzesiewanieBtn->setChecked(true);
}

void PointFilterBar::ReadPanels() {
    const auto texts = [](const Button* button, const QLineEdit* edit) {
        return button->isChecked() ? std::optional(edit->text()) : std::nullopt;
    };
    fFilter.numbers.reset();
    if (FilterNrBtn->isChecked())
        fFilter.numbers = {FilterPrzedzial->text(), FilterWzorzec->text(), FilterOperator->currentIndex() == 1};
    fFilter.codes = texts(FilterKodBtn, FilterKody);
    fFilter.types = texts(FilterTypBtn, FilterTypy);
    if (!FilterOtherTypBtn->isChecked()) fFilter.field.reset();
    if (!PktCloseBtn->isChecked()) fFilter.closeTo.reset();
    if (!PrzesiewanieBtn->isChecked()) fFilter.screening.reset();
    Apply();
}

void PointFilterBar::TakeListedPoints() {
    QString numbers;
    for (const Punkt& point : fWindow.Program().The<TDlgListPkt>().Choose()) numbers += point.Nr + u',';
    if (numbers.isEmpty()) return;
    FilterPrzedzial->setText(numbers);
    ReadPanels();
}

}  // namespace fieldor
