#pragma once
#include <QCheckBox>
#include <QRadioButton>
#include <QTabWidget>

#include "COMMON/CAD/bridge/windows/SmallWindows.h"

namespace cad {

// The settings of the bridge as the registry has them. It loads and saves through the bridge's state, so it is shown by
// ShowCadSettingsDialog, which puts the running settings back.
class TTandemcplFrm : public BridgeForm {
    Q_OBJECT
public:
    TTandemcplFrm();
    ~TTandemcplFrm() override;

    // Keeps the sheet of this platform, and with ShowOtherSheets those of all that the program offers.
    void ShowSheetByCAD(TCadPlatformCode CadType, int CadVersion, bool ShowOtherSheets);

    bool ConfigIsChanged = false;

private:
    class Sheet;

    QWidget* NewGeneralSheet();
    void WatchForChanges();
    void SetChanged(bool changed);
    void MovePlatform(int by);
    void EnableMoveButtons();
    void Load();
    void Save();

    QTabWidget* const fPages = Named("PageControl1", new QTabWidget);
    QRadioButton* const fAutoDetect =
        Named("RadioButtonAutoDetectPlatform", new QRadioButton("Rozpoznaj automatycznie uruchomioną platformę CAD"));
    QRadioButton* const fAskUser =
        Named("RadioButtonShowSelectPlatformDialog", new QRadioButton("Wyświetl okno wyboru platformy CAD"));
    QListWidget* const fOrder = Named("ListBoxCads", new QListWidget);
    QPushButton* const fUp = Named("ButtonPrefCADup", new QPushButton("Przesuń w górę"));
    QPushButton* const fDown = Named("ButtonPrefCADdown", new QPushButton("Przesuń w dół"));
    QLabel* const fModeInfo = Named("LabelModeInfo", new QLabel);
    QCheckBox* const fAutoSettings = Named("CheckBoxUseAutoSettings", new QCheckBox("użyj ustawień automatycznych"));
    QPushButton* const fOk = NewButton("BitBtn1", "OK", platform::ModalResult::Ok);
    std::vector<std::unique_ptr<Sheet>> fSheets;
};

}  // namespace cad
