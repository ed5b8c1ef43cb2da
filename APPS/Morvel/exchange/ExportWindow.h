#pragma once
#include "PLATFORM/ui/Form.h"

class QCheckBox;
class QComboBox;
class QDateEdit;
class QLineEdit;
class QListWidget;
class QRadioButton;
class QSpinBox;

namespace morvel {

// The choices of a GML export. It is kept between exports, and they with it.
class TGML_ExportFrm : public platform::Form {
    Q_OBJECT
public:
    explicit TGML_ExportFrm(QWidget* parent = nullptr);

    void Execute();  // asks, and exports unless the user cancels

private:
    QWidget* CreateSettingsPage();
    QWidget* CreateAdvancedPage();
    void FormShow();
    bool FormCloseQuery();
    void EnableControls();
    QStringList ChosenBases() const;
    void SetWriterSettings() const;

    QListWidget* CheckListBoxBaseSelect;
    QCheckBox *CheckBoxRedakcyjne, *CheckBoxDiff, *CheckBoxCoverProc, *CheckBoxDiffWithoutOldUnchanged,
        *CheckBoxExportOnlyVisibleLayers, *CheckBoxEksportBezAtrybutow, *CheckBoxGM_ParseOldEntities,
        *CheckBoxRemoveDuplicateVertices, *CheckBoxJednakowaData, *CheckBoxRoundCoords;
    QWidget* fSource;
    QLineEdit* EditOldPath;
    QDateEdit* DateEditJednakowaData;
    QSpinBox* SpinEditCoordPrecision;
    QComboBox* ComboBoxGmlType;
    QRadioButton* RadioButtonGeoCS;
    QStringList fOfferedBases;  // of the list's lines
};

}  // namespace morvel
