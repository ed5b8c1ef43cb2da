#pragma once
#include <QComboBox>
#include <QLabel>
#include <QSpinBox>
#include <variant>

#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/MdiFrame.h"
#include "PLATFORM/ui/RadioGroup.h"

namespace fieldor {

class MainNavigator;
class Report;
class Session;
class TFEdytor;
class ToolPalette;

// The window around all others: the menus, the options that are changed most often, and the open job.
class TMainForm : public platform::MdiFrame {
    Q_OBJECT
public:
    explicit TMainForm(Session& session);
    ~TMainForm() override;

    // Opens this job; without one, or if it can't be opened, those that the user chooses. False: none; the program
    // ends.
    bool Start(const QString& folder);
    // Opens this one and puts it first in the list of recent jobs. Throws platform::DataError when it can't be opened.
    // False: a window refused to close.
    bool OpenJob(QString folder);

    void status();           // shows the options again
    void UpdateMenuItems();  // shows which window is active
    TFEdytor& FEdytor();     // the report editor, made at its first use

    // A command by its place in the menus, "&System>&Opcje...".
    QAction* Command(const QString& path) const { return fCommands.value(path); }
    QString PathOf(const QAction& command) const { return fCommands.key(const_cast<QAction*>(&command)); }
    QList<QMenu*> MainMenus() const;  // without those of the window inside

private:
    // The menus as data (MainMenu.cpp)
    struct Window {  // a new one of this class
        const char* name;
    };
    enum class Asks { Nothing, FileToOpen, FileToSave };
    struct Routine {
        const char* name;
        std::vector<const char*> arguments = {};
        Asks asks = Asks::Nothing;
    };
    struct Own {
        void (TMainForm::*run)();
        bool (*isPossible)() = nullptr;
        bool needsJob = true;
        bool needsData = true;  // false: it runs also while a window can't store what was typed
    };
    struct MenuItem {
        const char* caption;
        std::variant<Window, Routine, Own> action;
        const char* shortcut = "";
    };
    struct MenuPart {
        const char* menu;  // "&Punkty>&Import"
        std::vector<MenuItem> items;
    };
    static const std::vector<MenuPart>& MenuParts();
    void BuildMenus();
    QMenu& MenuAt(const QString& path);
    void Run(const MenuItem& item);
    void RunRoutine(const Routine& routine);
    static bool IsPossible(const MenuItem& item);

    // MainForm.cpp
    void BuildSpeedPanel();
    void BuildOptions(QToolBar& panel);
    void BuildStatusBar();
    void SBAutonumeracjaClick();
    std::unique_ptr<Report> MakeReport();
    void SaveOptions();
    void BackUpJob();
    bool LeaveJob();
    void ShowJob();
    void EnableCommands();
    void AddRecentJob(const QString& folder);
    void ShowRecentJobs();
    bool QueryClose();
    void Leave();

    // What the menus run here (MainCommands.cpp)
    void ZmianaObiektu();
    void Opcje();
    void Drukarka();
    void BuforRaportow();
    void Archiwizacja();
    void Edytor();
    void Kalkulator();
    void BiezacyKatalog();
    void NazwaKataloguDoSchowka();
    void Wyjscie();
    void Wpis();
    void ZInnegoObiektu();
    void DodatkowaBaza() { SwitchBase(0); }
    void DodatkowaBaza2() { SwitchBase(1); }
    void SwitchBase(int which);
    void RememberBase();
    void ShowBases();
    void TellKeptBases();
    void TellMovedInBases();
    void ImportPoligonu();
    void WspolrzednePrzyblizone();
    void WyrownajXY() { RunNetworkAdjustment("0"); }
    void WyrownajH() { RunNetworkAdjustment("1"); }
    void RunNetworkAdjustment(const char* network);
    void UporzadkujIkony();
    void NastepneZadanie();
    void PoprzednieZadanie();
    void OProgramie();

    Session& fSession;
    QHash<QString, QAction*> fCommands;
    QHash<QString, QMenu*> fMenus;
    QList<QAction*> fRecentItems;
    QStringList fRecent;
    TFEdytor* fEdytor = nullptr;
    std::int64_t fBackedUp = -1;  // the changes of the open job that the copy of its points has
    bool fSecondBase = false;     // offered once there has been a first one
    bool fRunsRoutine = false;    // its reports belong to no task, whichever window stands in front

    platform::RadioGroup* Kolizja;
    QComboBox* NrStrefy;
    QSpinBox *ndig, *ndigh;
    platform::SpeedButton* SBAutonumeracja;
    ToolPalette* PanelCustomMenu;
    MainNavigator* Navigator;
    QLabel *StatusLine, *JobPanel, *StatusPanel;
};

}  // namespace fieldor
