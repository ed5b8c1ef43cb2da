// The program Morvel.
#include <QApplication>
#include <QFileInfo>
#include <QPainter>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include "APPS/Morvel/shell/MainWindow.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/CAD/bridge/Views.h"
#include "COMMON/CAD/bridge/windows/BridgeSession.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/GisCommons/application/HalvaneApplication.h"
#include "COMMON/Misc/controls/HelpHook.h"
#include "COMMON/Misc/controls/Styles.h"
#include "COMMON/Misc/projections/windows/ProjectionsWindows.h"
#include "COMMON/Misc/settings/InstalledPrograms.h"
#include "COMMON/Misc/settings/ProgramRun.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/GuiProgress.h"
#include "PLATFORM/ui/GuiPrompts.h"
#include "PLATFORM/ui/Look.h"

using namespace Qt::StringLiterals;
using namespace cad;
using namespace morvel;

namespace {

constexpr char kUsage[] =
    "morvel [--picture PNG] [USTN7 | USTNXM | /cad:N and the other options of the bridge] [FILE...]\n"
    "  FILE       a GML file to import, or a point file to attach\n"
    "  --picture  saves the windows, with that of the stand-in host, and ends\n";

// Nobody is there to answer while a picture is made.
class PrintedPrompts : public platform::Prompts {
    void OnTell(const QString& text, Icon) override { qWarning("%s", qUtf8Printable(text)); }
    Answer OnAsk(const QString& question, Buttons, Icon icon) override {
        OnTell(question, icon);
        return Answer::No;
    }
    std::optional<QString> OnInput(const QString&, const QString&, const QString&) override { return {}; }
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return {}; }
};

void ChooseHost(const QStringList& options) {
    SetSupportedPlatforms({kCadUstn7, kCadUstn8, kCadAcad, kCadIcad});
    const QuietBridge quiet;  // the main window connects next, and tells
    if (options.isEmpty()) return;
    CadAssumePlatform(options[0] == u"USTN7" ? kCadUstn7 : kCadUstn8, options[0] == u"USTNXM" ? kUstnXm : 0);
    CadApplyCommandLine(options);
}

// Not the host's extent: objects without a place stand at its origin.
void ShowWholeMap() {
    constexpr double kMargin = 4;
    const auto map = CadReadAllElements();
    if (const auto box = map ? map->GetBoundingBox() : std::nullopt)
        CadZoomWindow(box->Min.Y - kMargin, box->Min.X - kMargin, box->Max.Y + kMargin, box->Max.X + kMargin);
}

bool SavePicture(TMorvelFrm& window, const QString& path) {
    const QTemporaryDir folder;
    const QString hostFile = folder.filePath(u"host.png"_s);
    Try([&] { platform::Automation::The().Running(u"StandIn.Window"_s)("SavePicture", hostFile); });
    QApplication::processEvents();
    const QImage host(hostFile), palette = window.grab().toImage();
    constexpr int kGap = 8;
    QImage both(palette.width() + (host.isNull() ? 0 : kGap + host.width()), std::max(palette.height(), host.height()),
                QImage::Format_RGB32);
    both.fill(Qt::darkGray);
    QPainter painter(&both);
    painter.drawImage(0, 0, palette);
    painter.drawImage(palette.width() + kGap, 0, host);
    return painter.end() && both.save(path);
}

struct Running {
    BridgeSession bridge;
    TMorvelFrm window;
};
std::optional<Running> running;

}  // namespace

// Creates the main window, unless there is one, and shows it. False when the user chooses no configuration.
extern "C" Q_DECL_EXPORT bool nvaRun() {
    if (!running) {
        running.emplace();
        running->bridge.SetMainWindow(&running->window);
        bool isConfigured = false;
        platform::RunCommand([&] { isConfigured = running->window.LoadStartConfiguration(); });
        if (!isConfigured) running.reset();
    }
    if (running) running->window.show();
    return running.has_value();
}

namespace {

int Run(const QStringList& arguments, const QString& picture) {
    QStringList options, files;
    for (const QString& argument : arguments) (QFileInfo(argument).isFile() ? files : options) << argument;

    if (!nvaRun()) return picture.isEmpty() ? 0 : 1;
    const auto closing = qScopeGuard([] { running.reset(); });
    TMorvelFrm& window = running->window;
    std::optional<QuietBridge> quiet;
    if (!picture.isEmpty()) quiet.emplace();
    platform::RunCommand([&] {
        misc::RegisterProgramPath();
        ChooseHost(options);
        window.ConnectToHost();
        if (picture.isEmpty()) misc::EnsureProjectionsSelected(u"Wybierz układy współrzędnych, w których pracujesz."_s);
        for (const QString& file : files) window.OpenFile(file);
        if (!files.isEmpty() && Bridge().LinkOk) ShowWholeMap();
    });
    if (!picture.isEmpty()) return SavePicture(window, picture) ? 0 : 1;
    const int result = QApplication::exec();
    platform::RunCommand(gis::CheckForUpdatesQuietly);
    return result;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc == 2 && argv[1] == std::string_view("--help")) return std::fputs(kUsage, stdout) < 0;
    QApplication app(argc, argv);
    QApplication::setApplicationName(u"Morvel"_s);
    QApplication::setApplicationVersion(QStringLiteral("24.1"));
    platform::UseClassicLook();
    misc::THalvaneApplicationStylesUtils::TrySetActiveStyle();
    gis::InitApplicationLanguage(u"Morvel.chm"_s);
    misc::THvHtmlHelpHook help;
    help.HelpFile = gis::HelpPath();

    const QStringList arguments = QApplication::arguments().mid(1);
    const QString picture = arguments.value(0) == u"--picture" ? arguments.value(1) : QString();
    platform::GuiPrompts asked;
    PrintedPrompts printed;
    platform::Prompts::Use(picture.isEmpty() ? static_cast<platform::Prompts*>(&asked) : &printed);
    const platform::GuiProgress progress;
    const misc::ProgramRun run;
    return Run(arguments.mid(picture.isEmpty() ? 0 : 2), picture);
}
