#include "APPS/Pointra/window/MainWindow.h"

#include <QApplication>
#include <QCloseEvent>
#include <QHeaderView>
#include <QStatusBar>
#include <QWindow>

#include "APPS/Pointra/sketch/SketchWindow.h"
#include "COMMON/CAD/bridge/HostObjects.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/GisCommons/application/HalvaneApplication.h"
#include "COMMON/Misc/controls/Styles.h"
#include "COMMON/Misc/projections/windows/ProjectionsWindows.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/settings/InstalledPrograms.h"
#include "COMMON/Misc/settings/windows/FormTranslation.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using platform::Guard;
using platform::Prompts;

namespace pointra {
namespace {

const QString kApplicationTitle = u"Pointra 2024"_s;

QString LastPointsFile() {
    return platform::PathOf(platform::SpecialFolder::LocalUserData) + u"/Halvane/Pointra.grd"_s;
}

QString FindBlocksFolder() {
    const QString own = platform::ProgramFolder() + u"/Blocks/"_s;
    return QDir(own).exists()
               ? own
               : platform::PathOf(platform::SpecialFolder::CommonDocuments) + u"/Halvane/Pointra/Blocks/"_s;
}

}  // namespace

TPnMain::TPnMain(const QStringList& arguments)
    : StringGrid1(*new misc::TNvGrid), DB(StringGrid1), BlocksFolder(FindBlocksFolder()), fOptions(Settings::Load()) {
    setObjectName(u"PnMain"_s);
    misc::RegisterProgramPath();
    if (arguments.isEmpty()) {
        fStartFile = misc::AppIniReadString(u"run"_s, u"defaultfilename"_s);
    } else {
        if (QFileInfo(arguments[0]).isFile()) fStartFile = QFileInfo(arguments[0]).absoluteFilePath();
        cad::CadApplyCommandLine(arguments);
    }
    SetUpGrid();
    BuildMenus();
    BuildToolBars();
    LoadLayout();
    fRecentFiles.InitRecentFiles(*MainMenus().first(),
                                 [this](const QString& path) { RunCommand([&] { OpenRecentFile(path); }); });
    ShowOptions();
    ShowTitle();
    setAcceptDrops(true);
    resize(760, 620);
}

TPnMain::~TPnMain() { delete fSketch; }  // before the table that it shows

void TPnMain::FormShow(bool mayAsk) {
    gis::InitApplicationLanguage(u"Pointra.chm"_s);
    TranslateCaptions();
    misc::THalvaneApplicationStylesUtils::AddVclStyleSelectorMenu(*Item(u"MenuItemView"_s).menu(),
                                                                  &Item(u"MenuItemViewDivider1"_s));
    show();
    RestoreFormStyle();
    // First, since a geographic start file asks for one of these systems.
    if (!mayAsk) fGeoInputSystem = QString();
    RunCommand([=] {
        if (!mayAsk) return;
        misc::EnsureProjectionsSelected(Msg(
            "ProjectionsMsg3",
            "%s uruchomiony po raz pierwszy!#13Po wybraniu \"OK\" wyświetlona zostanie lista krajów. #13Z tej listy "
            "wybierz kraje, z których układów współrzędnych używasz w rysunkach CAD.",
            {u"Pointra"_s}));
    });
    RunCommand([this] { OpenStartFile(); });
}

void TPnMain::TranslateCaptions() {
    misc::Translate(misc::TLanguage::The(), this, u"PnMain"_s);
    const QString number = Msg("msgPointIdShort", "Nr");
    Item(u"MenuItemSwapNrCode"_s).setText(number + u" <-> "_s + Msg("msgPointCodeShort", "&Kod"));
    Item(u"MenuItemSwapNrH"_s).setText(number + u" <-> H"_s);
    StringGrid1.SetCell(0, 0, u"t    "_s + Msg("msgOrdShort", "l.p."));
    StringGrid1.SetCell(kColNr, 0, u"t    "_s + number);
    StringGrid1.SetCell(kColCode, 0, u"t   l"_s + Msg("msgPointCodeShort", "Kod"));
    ShowTitle();
}

void TPnMain::OpenStartFile() {
    if (fStartFile.isEmpty()) {
        if (fOptions.SaveLastPoints) (void)StringGrid1.ReadCSV2(LastPointsFile(), false, true);  // there may be none
    } else if (QFileInfo::exists(fStartFile)) {
        DbLoadGeoPntBase(fStartFile, false);
    }
}

void TPnMain::closeEvent(QCloseEvent* event) {
    StringGrid1.StoreTyped();
    bool closes = !TableModified();
    if (!closes) Guard([&] { closes = Prompts::The().AskToLose(Msg("msgCloseQuery", "Czy na pewno zamknąć?")); });
    event->setAccepted(closes);
    if (closes) FormClose();
}

// Nothing here keeps the window from closing.
void TPnMain::FormClose() {
    try {
        SaveLayout();
        cad::CadReleaseAutomationObjects();
    } catch (const std::exception&) {
    }
    fKept.clear();
    delete std::exchange(fSketch, nullptr);
    Guard([this] {
        if (!fOptions.SaveLastPoints) return void(QFile::remove(LastPointsFile()));
        QDir().mkpath(QFileInfo(LastPointsFile()).path());
        Must(StringGrid1.WriteCSV(LastPointsFile(), false, false));
    });
    Guard(gis::CheckForUpdatesQuietly);
}

void TPnMain::RunCommand(const std::function<void()>& command) {
    StringGrid1.StoreTyped();
    platform::RunCommand(command);
    UpdateItems();
}

// ---------------------------------------------------------------------------------------------------- what it shows

void TPnMain::SetOptions(const Settings& options) {
    fOptions = options;
    ShowOptions();
    fOptions.Save();
}

void TPnMain::ShowOptions() {
    DB.decimals = fOptions.Decimals();
    if (fOptions.GridFontSize > 0) {
        QFont font = StringGrid1.font();
        font.setPointSize(fOptions.GridFontSize);
        StringGrid1.setFont(font);
    }
    const QFontMetrics metrics = StringGrid1.fontMetrics();
    QHeaderView& ordinals = *StringGrid1.verticalHeader();
    ordinals.setMinimumSectionSize(1);
    ordinals.setDefaultSectionSize(fOptions.GridFontSize > 0 ? std::max(fOptions.GridFontSize + 11, metrics.height())
                                                             : metrics.height() + 7);
    const int digits[] = {8, 13, 13 + fOptions.XYprec, 13 + fOptions.XYprec, 9 + fOptions.Zprec};
    for (int column = 0; column < kColCode; ++column)
        StringGrid1.SetColWidth(column, digits[column] * metrics.horizontalAdvance(u'0'));
    SetTopmost(fOptions.StayOnTop);
    UpdateItems();
}

void TPnMain::ShowTitle() {
    const QString file = QFileInfo(CurrentPointFile).fileName();
    setWindowTitle(file.isEmpty() ? kApplicationTitle + u"[*]"_s : file + u"[*] - "_s + kApplicationTitle);
}

void TPnMain::TakeAsSaved(const QString& path) {
    CurrentPointFile = path;
    NoteFileTime();
    fRoundedFiles.remove(QFileInfo(path).canonicalFilePath());
    SetTableModified(false);
    ShowTitle();
}

// The status line tells of the last command only until the table changes.
void TPnMain::SetTableModified(bool on) {
    setWindowModified(on);
    if (on) SetStatus({});
}

void TPnMain::SetStatus(const QString& text) { statusBar()->showMessage(text); }
QString TPnMain::Status() const { return statusBar()->currentMessage(); }

void TPnMain::ToggleSketch() {
    if (fSketch) return fSketch->setVisible(!fSketch->isVisible());
    fSketch = new TSzkicF(DB, this);
    fSketch->installEventFilter(this);
    fSketch->Show();
    RestoreFormStyle();
    fSketch->ZoomAll();
}

// ------------------------------------------------------------------------------------------------ the topmost band

// Through the native window: a widget whose flags change disappears and has to be shown anew.
void TPnMain::SetTopmost(bool on) {
    for (const QWidget* window : std::initializer_list<QWidget*>{fSketch, this})
        if (QWindow* native = window ? window->windowHandle() : nullptr)
            if (native->flags().testFlag(Qt::WindowStaysOnTopHint) != on) native->setFlag(Qt::WindowStaysOnTopHint, on);
}

void TPnMain::SetFormStyleNormal() { SetTopmost(false); }
void TPnMain::RestoreFormStyle() { SetTopmost(fOptions.StayOnTop); }

void TPnMain::AppRestore() {
    if (!fOptions.StayOnTop) raise();
    RestoreFormStyle();
    activateWindow();
}

bool TPnMain::event(QEvent* event) {
    if (event->type() == QEvent::WindowBlocked) SetFormStyleNormal();
    if (event->type() == QEvent::WindowUnblocked || event->type() == QEvent::WindowActivate) RestoreFormStyle();
    if (event->type() == QEvent::StatusTip) return true;  // or the pointer on a menu would wipe a command's report
    return QMainWindow::event(event);
}

}  // namespace pointra
