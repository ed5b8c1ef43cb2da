#pragma once
#include <QRadioButton>

#include "APPS/Morvel/editing/LineClosing.h"
#include "COMMON/CAD/maptools/ToolDialog.h"
#include "COMMON/Misc/controls/ValEdit.h"

namespace morvel {

// Offers the ways to close a line that has just been drawn. Its result is Ok when the element has changed.
class TCloseLineFrm : public cad::ToolDialog {
    Q_OBJECT
public:
    TCloseLineFrm();

    platform::HostValue CadObj;  // another element may take its place
    void Calculate();            // reads it, and enables the ways that apply

private:
    void AddStripControls();
    void Finish(bool isDone);

    cad::TCadPoint3DArray fVertices;
    std::map<Closing, QPushButton*> fButtons;
    QPushButton* const BitBtn6 = New<QPushButton>("BitBtn6", "Jako obiekt wydłużony");
    misc::TValEdit* const EditOffset = New<misc::TValEdit>("EditOffset");
    QRadioButton* const RadioButtonL = New<QRadioButton>("RadioButtonL", "Lewo");
    QRadioButton* const RadioButtonC = New<QRadioButton>("RadioButtonC", "Środek");
    QRadioButton* const RadioButtonR = New<QRadioButton>("RadioButtonR", "Prawo");
};

}  // namespace morvel
