#pragma once
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>

#include "COMMON/CAD/maptools/ToolDialog.h"
#include "COMMON/Misc/controls/ValEdit.h"
#include "PLATFORM/ui/RadioGroup.h"

// The small windows of the editing tools.
namespace morvel {

// Edits HeadLinePrecisionMode and HeadLineSettingsForAll, at once.
class TDistanceLabelSetupFrm : public cad::ToolDialog {
    Q_OBJECT
public:
    TDistanceLabelSetupFrm();

private:
    void ShowSettings();

    QComboBox* const ComboBoxPrecision = New<QComboBox>("ComboBoxPrecision");
    QCheckBox* const CheckBoxDashes = New<QCheckBox>("CheckBoxDashes", "Wąsy");
    QCheckBox* const CheckBoxSetupCfgOverride = New<QCheckBox>("CheckBoxSetupCfgOverride", "Wszystkie");
};

class TTextAutoMoveSetupFrm : public cad::ToolDialog {
    Q_OBJECT
public:
    TTextAutoMoveSetupFrm();
    void Execute();

private:
    QCheckBox* const CheckBoxOnlySelected = New<QCheckBox>("CheckBoxOnlySelected", "Tylko zaznaczone teksty");
    QCheckBox* const CheckBoxAddLeader = New<QCheckBox>("CheckBoxAddLeader", "Kreśl odnośniki w razie potrzeby");
};

class TArcsToPolylinesFrm : public cad::ToolDialog {
    Q_OBJECT
public:
    TArcsToPolylinesFrm();
    void Execute();

private:
    misc::TValEdit* const ValEditArrow = New<misc::TValEdit>("ValEditArrow");
    platform::RadioGroup* const RadioGroupMode;
    QCheckBox* const CheckBoxOnlySelected = New<QCheckBox>("CheckBoxOnlySelected", "Tylko zaznaczone elementy");
    QCheckBox* const CheckBoxConfirm =
        New<QCheckBox>("CheckBoxConfirm", "Po wykonaniu wyświetl pytanie o potwierdzenie zmian");
};

class TAreasFrm : public cad::ToolDialog {
    Q_OBJECT
public:
    TAreasFrm();
    void Analyze();

private:
    void TakeLayerOfPick(QLineEdit& to);

    QLineEdit* const EditLayerLines = New<QLineEdit>("EditLayerLines", "granice");
    QLineEdit* const EditLayerTexts = New<QLineEdit>("EditLayerTexts", "granice");
    QCheckBox* const CheckBoxOnlyWithNumber = New<QCheckBox>("CheckBoxOnlyWithNumber", "Pomiń działki bez numerów");
    QCheckBox* const CheckBoxSetNewNr = New<QCheckBox>(
        "CheckBoxSetNewNr", "Zanumerowanie nowych punktów granicznych (jeśli brak w tabelach współrzędnych):");
    QLineEdit* const Edit1 = New<QLineEdit>("Edit1", "n1");
    QCheckBox* const CheckBoxEwMapaOut = New<QCheckBox>("CheckBoxEwMapaOut", "Twórz plik wsadowy do EwMapy");
};

}  // namespace morvel
