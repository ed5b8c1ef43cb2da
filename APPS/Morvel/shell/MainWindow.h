#pragma once
#include <QMainWindow>
#include <QPointer>

#include "APPS/Morvel/base/Workspace.h"

class QLabel;
class QTabWidget;

namespace morvel {

class Palette;
class SettingsPage;
class TablesPage;
class TAtrybutyFrm;
class TGML_ExportFrm;

// The palette that stands beside the CAD program. Its menus are the table of Commands.
class TMorvelFrm : public QMainWindow, private WorkspaceWindow {
    Q_OBJECT
public:
    TMorvelFrm();
    ~TMorvelFrm() override;
    static TMorvelFrm& The();

    bool LoadStartConfiguration();  // false: the user has chosen none
    bool ChooseConfiguration();
    bool LoadConfiguration(const QString& path);  // tells what is wrong
    void ConnectToHost();                         // without one it stays open, and says so
    void OpenFile(const QString& path);           // GML is imported, all else is a point file

    QList<QMenu*> MainMenus() const { return fMenus; }
    TAtrybutyFrm& Attributes() { return *fAttributes; }
    TGML_ExportFrm& ExportWindow();

protected:
    bool event(QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    QWidget* Widget() override { return this; }
    void ShowBusy(bool busy) override;
    void ShowInFront(bool inFront, bool withFocus) override;
    void ShowActiveTemplate() override;
    void ShowDesignPath(const QString& path) override;
    void ShowElement() override;

    void CreateMenus();
    void CreateToolbar();
    void ShowHost();
    void StayOnTop(bool on);
    void SwitchOffToolWindows();

    Workspace fWorkspace{this};
    QTabWidget* fPages;
    Palette* fPalette;
    SettingsPage* fSettings;
    TablesPage* fTables;
    TAtrybutyFrm* fAttributes;
    TGML_ExportFrm* fExport = nullptr;
    QToolBar* fToolbar = nullptr;
    QLabel* fHost;
    QList<QMenu*> fMenus;
    QPointer<QWidget> fFocusBeforeCommand;
    QList<QPointer<QWidget>> fSwitchedOff;
    bool fIsBusy = false, fWantsTop = false, fIsUnderDialog = false;
};

}  // namespace morvel
