#pragma once
#include <QCheckBox>
#include <QRadioButton>
#include <QSpinBox>

#include "COMMON/CAD/maptools/ElevationTexts.h"
#include "COMMON/CAD/maptools/ToolDialog.h"
#include "COMMON/Misc/controls/FormOwner.h"
#include "COMMON/Misc/controls/ValEdit.h"

namespace cad {

class TMorvelService;

// How the selected elevation texts are to change.
class TTransHfrm : public ToolDialog {
    Q_OBJECT
public:
    TTransHfrm();
    static TTransHfrm& The() { return Kept<TTransHfrm>(); }

    static bool Ask(const std::shared_ptr<misc::IFormOwner>& owner, const TMorvelService& service);
    void ChangeSelection(const TMorvelService& service, const std::function<void()>& beginUndoStep);  // the host's

    ElevationChange Change() const;

private:
    QRadioButton* const RadioButtonDH = New<QRadioButton>("RadioButtonDH", "Translacja rzędnych o stałą wartość: ");
    QRadioButton* const RadioButtonUpd =
        New<QRadioButton>("RadioButtonUpd", "Aktualizacja rzędnych na podstawie tabeli");
    misc::TValEdit* const ValEditDH = New<misc::TValEdit>("ValEditDH");
    QCheckBox* const CheckBoxHRange = New<QCheckBox>("CheckBoxHRange", "Ograniczony zakres rzędnych");
    misc::TValEdit* const ValEditHmin = New<misc::TValEdit>("ValEditHmin");
    misc::TValEdit* const ValEditHmax = New<misc::TValEdit>("ValEditHmax");
    QRadioButton* const RadioButtonOrg = New<QRadioButton>("RadioButtonOrg", "Taka jak oryginalny tekst");
    QRadioButton* const RadioButtonPrecFixed = New<QRadioButton>("RadioButtonPrecFixed", "Ustalona");
    QSpinBox* const SpinEditPrec = New<QSpinBox>("SpinEditPrec");
    QCheckBox* const CheckBox3D = New<QCheckBox>("CheckBox3D", "Zaktualizuj H elementu (dla map 3D)");
};

}  // namespace cad
