#include "APPS/Morvel/shell/MainWindow.h"

#include <QApplication>
#include <QCloseEvent>
#include <QDir>
#include <QLabel>
#include <QMenuBar>
#include <QMimeData>
#include <QScreen>
#include <QStatusBar>
#include <QTabWidget>
#include <QToolBar>
#include <QWindow>

#include "APPS/Morvel/base/CommandTable.h"
#include "APPS/Morvel/exchange/ExportWindow.h"
#include "APPS/Morvel/exchange/GmlExchange.h"
#include "APPS/Morvel/shell/AttributeWindow.h"
#include "APPS/Morvel/shell/Pages.h"
#include "APPS/Morvel/shell/Palette.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/exchange/SelectionEdits.h"
#include "COMMON/Misc/controls/Styles.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Look.h"

using namespace Qt::StringLiterals;
using namespace platform;

namespace morvel {
namespace {

const QString kStartup = u"STARTUP"_s;
const char* const kDefaultConfigurations[] = {"Mapa zasadnicza 500 '2021.cfg", "Mapa zasadnicza 500 '2015.cfg",
                                              "K1-98-500.cfg"};

const std::pair<Menu, const char*> kMenuBar[] = {
    {Menu::File, "&Plik"},       {Menu::Drafting, "&Kreślenie"}, {Menu::Labels, "&Opisy"}, {Menu::Editing, "&Edycja"},
    {Menu::Services, "&Usługi"}, {Menu::Tools, "&Narzędzia"},    {Menu::Help, "Pomo&c"}};

void FillMenu(QMenu& menu, Menu which) {
    QHash<QString, QMenu*> submenus{{QString(), &menu}};
    for (const auto& group : Commands::Of(which)) {
        if (!menu.isEmpty()) menu.addSeparator();
        for (const MenuCommand& row : group) {
            QMenu*& holder = submenus[row.Submenu];
            if (!holder) holder = menu.addMenu(row.Submenu);
            AddItem(*holder, row.Name, row.Caption, row.Shortcut, row.Run);
        }
    }
}

QString InWords(const std::exception& failure) {
    const auto* host = dynamic_cast<const HostError*>(&failure);
    if (!host) return QString::fromUtf8(failure.what());
    if (host->kind == HostError::Gone) return u"Utracono połączenie z programem CAD."_s;
    return host->kind == HostError::Busy ? u"Program CAD jest zajęty."_s : u"Program CAD nie wykonał polecenia."_s;
}

QString StartConfiguration() {
    if (const QString last = misc::AppIniReadString(kStartup, u"config"_s); QFileInfo(last).isFile()) return last;
    for (const char* name : kDefaultConfigurations)
        if (const QString path = ProgramFolder() + u'/' + name; QFileInfo::exists(path)) return path;
    return {};
}

}  // namespace

TMorvelFrm::TMorvelFrm()
    : fPages(new QTabWidget),
      fPalette(new Palette),
      fSettings(new SettingsPage([this] {
          fWorkspace.ApplyConfiguration();
          StayOnTop(fWorkspace.Config.AlwaysOnTop);
      })),
      fTables(new TablesPage),
      fAttributes(new TAtrybutyFrm(this)),
      fHost(new QLabel) {
    ShowDesignPath({});
    setAcceptDrops(true);
    resize(430, 680);
    move(screen()->availableGeometry().topLeft());  // the rest of the screen is the drawing's
    fPages->addTab(fPalette, u"Obiekty"_s);
    fPages->addTab(fTables, u"Współrzędne"_s);
    fPages->addTab(fSettings, u"Ustawienia"_s);
    connect(fPages, &QTabWidget::currentChanged, fTables, &TablesPage::Fill);
    setCentralWidget(fPages);
    fHost->setObjectName(u"LabelHost"_s);
    fHost->setIndent(6);
    statusBar()->addWidget(fHost);
    CreateMenus();
    CreateToolbar();
    ShowHost();
    fPalette->setFocus();
    RememberPlacement(*this, u"MorvelFrm"_s);
    OnCommandError([](const std::exception& failure) { Prompts::The().Tell(InWords(failure), Prompts::Icon::Error); });
}

// The tools' windows go while the workspace that they use is still there.
TMorvelFrm::~TMorvelFrm() {
    OnCommandError(nullptr);
    delete takeCentralWidget();
    while (Form* form = findChild<Form*>({}, Qt::FindDirectChildrenOnly)) delete form;
}

TMorvelFrm& TMorvelFrm::The() { return dynamic_cast<TMorvelFrm&>(*Morvel().Window().Widget()); }

void TMorvelFrm::CreateMenus() {
    for (const auto& [which, caption] : kMenuBar) {
        QMenu& menu = *fMenus.emplace_back(menuBar()->addMenu(caption));
        if (which == Menu::File) {
            FillMenu(*menu.addMenu(u"&Import"_s), Menu::Import);
            FillMenu(*menu.addMenu(u"&Eksport"_s), Menu::Export);
        }
        FillMenu(menu, which);
        if (which == Menu::File)
            misc::THalvaneApplicationStylesUtils::AddVclStyleSelectorMenu(menu, menu.actions().end()[-2]);
        menu.menuAction()->setVisible(!menu.isEmpty());
    }
}

void TMorvelFrm::CreateToolbar() {
    fToolbar = addToolBar(u"Narzędzia"_s);
    fToolbar->setMovable(false);
    fToolbar->toggleViewAction()->setVisible(false);
    for (const auto& group : Commands::Of(Menu::Toolbar)) {
        const bool isFirst = fToolbar->actions().isEmpty();
        if (!isFirst) fToolbar->addSeparator();
        for (const MenuCommand& row : group) {
            auto* button = new SpeedButton(row.Name, row.Caption, row.Caption, row.Run);
            if (!isFirst) button->setToolButtonStyle(Qt::ToolButtonIconOnly);  // the palette is narrow
            fToolbar->addWidget(button);
        }
    }
}

TGML_ExportFrm& TMorvelFrm::ExportWindow() {
    if (!fExport) fExport = new TGML_ExportFrm(this);
    return *fExport;
}

bool TMorvelFrm::LoadStartConfiguration() {
    const QString path = misc::AppIniReadBool(kStartup, u"showcfgdialog"_s) ? QString() : StartConfiguration();
    return (!path.isEmpty() && LoadConfiguration(path)) || ChooseConfiguration();
}

bool TMorvelFrm::ChooseConfiguration() {
    Prompts::FileQuestion question{
        .title = u"Wybierz konfigurację"_s, .folder = ProgramFolder(), .filter = u"Konfiguracje (*.cfg)"_s};
    while (const auto path = Prompts::The().OpenFile(question))
        if (LoadConfiguration(*path)) {
            misc::AppIniWriteString(kStartup, u"config"_s, *path);
            return true;
        }
    return false;
}

bool TMorvelFrm::LoadConfiguration(const QString& path) {
    if (const auto loaded = fWorkspace.LoadConfiguration(path); !loaded) {
        Prompts::The().Tell(loaded.error(), Prompts::Icon::Error);
        return false;
    }
    fPalette->Fill();
    fSettings->Fill();
    StayOnTop(fWorkspace.Config.AlwaysOnTop);
    return true;
}

void TMorvelFrm::ConnectToHost() {
    if (const cad::Connection connection; connection) {
        fWorkspace.GetActiveDesignPath();
        if (fWorkspace.Config.TextDialogBox) cad::UstnSetTextEditorPreference(true);
    }
    ShowHost();
}

void TMorvelFrm::OpenFile(const QString& path) {
    if (path.endsWith(u".gml", Qt::CaseInsensitive) || path.endsWith(u".xml", Qt::CaseInsensitive))
        return ImportGml(path);
    fPages->setCurrentWidget(fTables);
    fTables->Attach(path);
}

void TMorvelFrm::ShowHost() {
    const cad::TCadBridgeState& bridge = cad::Bridge();
    fHost->setText(bridge.LinkOk ? u"Połączono: "_s + cad::PlatformCodeToShortName(bridge.CadType)
                                 : u"Brak połączenia z programem CAD"_s);
}

void TMorvelFrm::ShowBusy(bool busy) {
    if (busy) fFocusBeforeCommand = QApplication::focusWidget();
    fIsBusy = busy;
    for (QWidget* part : std::initializer_list<QWidget*>{menuBar(), fToolbar, fPages, fAttributes})
        part->setDisabled(busy);
    if (busy) {
        statusBar()->clearMessage();
        SwitchOffToolWindows();
    } else {
        for (const QPointer<QWidget>& window : std::exchange(fSwitchedOff, {}))
            if (window) window->setEnabled(true);
    }
    if (!busy && fFocusBeforeCommand) std::exchange(fFocusBeforeCommand, nullptr)->setFocus();
    if (busy)
        fHost->setText(u"Polecenie trwa w programie CAD..."_s);
    else
        ShowHost();
}

// Else one of them could start a second command inside the first. Those that the command opens are its own.
void TMorvelFrm::SwitchOffToolWindows() {
    for (QWidget* window : QApplication::topLevelWidgets()) {
        const bool isTool = window->windowType() == Qt::Window || window->windowType() == Qt::Tool ||
                            window->windowType() == Qt::Dialog;
        if (!isTool || window == this || window == fAttributes || !window->isVisible() || !window->isEnabled() ||
            window->isModal())
            continue;
        fSwitchedOff << window;
        window->setEnabled(false);
    }
}

// The widget's own flag would hide the window for the change.
void TMorvelFrm::StayOnTop(bool on) {
    fWantsTop = on;
    if (windowHandle())
        windowHandle()->setFlag(Qt::WindowStaysOnTopHint, on && !fIsUnderDialog);
    else
        setWindowFlag(Qt::WindowStaysOnTopHint, on);
}

void TMorvelFrm::ShowInFront(bool inFront, bool withFocus) {
    StayOnTop(inFront && fWorkspace.Config.AlwaysOnTop);
    if (inFront && withFocus) activateWindow();
}

void TMorvelFrm::ShowActiveTemplate() { fPalette->ShowActiveTemplate(); }
void TMorvelFrm::ShowElement() { fAttributes->ShowElement(); }

void TMorvelFrm::ShowDesignPath(const QString& path) {
    const QString program = (u"Morvel "_s + QApplication::applicationVersion()).trimmed();
    setWindowTitle(path.isEmpty() ? program : program + u" - "_s + QFileInfo(path).fileName());
}

// On top, the window would hide the dialog that it waits for.
bool TMorvelFrm::event(QEvent* event) {
    if (event->type() == QEvent::WindowBlocked || event->type() == QEvent::WindowUnblocked) {
        fIsUnderDialog = event->type() == QEvent::WindowBlocked;
        StayOnTop(fWantsTop);
    }
    return QMainWindow::event(event);
}

void TMorvelFrm::closeEvent(QCloseEvent* event) { event->setAccepted(!fIsBusy && Form::CloseAll()); }

void TMorvelFrm::dragEnterEvent(QDragEnterEvent* event) {
    event->setAccepted(!fIsBusy && event->mimeData()->hasUrls());
}

void TMorvelFrm::dropEvent(QDropEvent* event) {
    for (const QUrl& url : event->mimeData()->urls())
        if (url.isLocalFile()) RunCommand([&] { OpenFile(url.toLocalFile()); });
}

}  // namespace morvel
