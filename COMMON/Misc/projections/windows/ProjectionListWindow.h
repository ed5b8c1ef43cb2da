#pragma once
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "PLATFORM/ui/Form.h"

class QLineEdit;
class QListWidget;
class QListWidgetItem;
class QPushButton;
class QToolButton;

namespace misc {

// "Zarządzanie układami współrzędnych": which systems the programs offer, and in what order. The filter "#" shows only
// those that are enabled.
class TProjectionsFrm : public platform::Form {
    Q_OBJECT
public:
    explicit TProjectionsFrm(const QString& filter = {});
    bool Changed = false;  // the list was saved

protected:
    void changeEvent(QEvent* event) override;

private:
    void AddTools(QMenu& menu);
    void Reload();  // from the file
    void Fill();
    void ShowSystem(QListWidgetItem& item);
    void UpdateButtons();
    void Move(int by);
    void EnableAll(bool on);
    void SelectByCountry();
    void EditFile();
    void RestoreDefaults();
    void Save();

    TProjectionsManager& fManager = TProjectionsManager::The();
    QListWidget* CheckListBoxProjections;
    QLineEdit* EditFilterText;
    QToolButton *BtnUp, *BtnDown;
    QPushButton* ButtonOK;
};

}  // namespace misc
