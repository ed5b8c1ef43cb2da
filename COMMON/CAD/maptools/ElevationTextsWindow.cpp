#include "COMMON/CAD/maptools/ElevationTextsWindow.h"

#include <QGroupBox>
#include <QLabel>

#include "COMMON/CAD/maptools/MorvelService.h"

namespace cad {
namespace {

void EnableWith(QAbstractButton* choice, std::initializer_list<QWidget*> controls) {
    for (QWidget* control : controls) {
        control->setEnabled(choice->isChecked());
        QObject::connect(choice, &QAbstractButton::toggled, control, &QWidget::setEnabled);
    }
}

}  // namespace

TTransHfrm::TTransHfrm() : ToolDialog("TransHfrm", "Translacja, zaokrąglanie, aktualizacja rzędnych") {
    const auto addGroup = [this](const char* name, const char* title) {
        auto* group = New<QGroupBox>(name, title);
        fColumn->addWidget(group);
        return new QVBoxLayout(group);
    };
    QBoxLayout* operation = addGroup("RadioGroupOperation", "Rodzaj operacji");
    AddRow({RadioButtonDH, ValEditDH}, operation);
    AddRow({RadioButtonUpd}, operation);
    auto *minimum = New<QLabel>("Label1", "H min:"), *maximum = New<QLabel>("Label2", "H max:");
    AddRow({CheckBoxHRange});
    AddRow({minimum, ValEditHmin, maximum, ValEditHmax});
    QBoxLayout* precision = addGroup("GroupBoxElevationPrecision", "Precyzja rzędnej");
    AddRow({RadioButtonOrg}, precision);
    AddRow({RadioButtonPrecFixed, SpinEditPrec, nullptr}, precision);
    AddRow({CheckBox3D});
    AddStartAndCancel();

    RadioButtonDH->setChecked(true);
    RadioButtonOrg->setChecked(true);
    ValEditDH->SetValue(0);
    for (const auto& [edit, value] : {std::pair(ValEditHmin, 0), {ValEditHmax, 1000}}) {
        edit->SetPrecision(2);
        edit->SetValue(value);
    }
    SpinEditPrec->setRange(1, 3);
    SpinEditPrec->setValue(2);
    EnableWith(RadioButtonDH, {ValEditDH});
    EnableWith(CheckBoxHRange, {minimum, ValEditHmin, maximum, ValEditHmax});
    EnableWith(RadioButtonPrecFixed, {SpinEditPrec});
    ValEditDH->setFocus();
}

ElevationChange TTransHfrm::Change() const {
    ElevationChange change;
    if (RadioButtonDH->isChecked()) change.Shift = ValEditDH->Value();
    if (CheckBoxHRange->isChecked()) change.Range.emplace(ValEditHmin->Value(), ValEditHmax->Value());
    if (RadioButtonPrecFixed->isChecked()) change.Decimals = SpinEditPrec->value();
    return change;
}

bool TTransHfrm::Ask(const std::shared_ptr<misc::IFormOwner>& owner, const TMorvelService& service) {
    TTransHfrm& window = The();
    if (owner && owner->Owner() && !window.parent()) window.setParent(owner->Owner(), window.windowFlags());
    window.RadioButtonUpd->setEnabled(service.CoordFilesEnabled());
    if (!window.RadioButtonUpd->isEnabled()) window.RadioButtonDH->setChecked(true);
    return window.ShowModal() == platform::ModalResult::Ok;
}

void TTransHfrm::ChangeSelection(const TMorvelService& service, const std::function<void()>& beginUndoStep) {
    bool moveToHeight = CheckBox3D->isChecked();
    ChangeSelectedElevations(std::bind_front(&TMorvelService::TranslateSingleH, &service), RadioButtonUpd->isChecked(),
                             moveToHeight, beginUndoStep);
    CheckBox3D->setChecked(moveToHeight);
}

}  // namespace cad
