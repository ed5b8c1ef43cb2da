// The program Pointra.
//
//     pointra [POINTS [OPTIONS OF THE CAD BRIDGE]]
//     pointra --picture FILE [POINTS]                draws its main window and the sketch into a file
#include <QApplication>
#include <QPainter>

#include "APPS/Pointra/sketch/SketchWindow.h"
#include "APPS/Pointra/window/MainWindow.h"
#include "COMMON/CAD/bridge/windows/BridgeSession.h"
#include "COMMON/GisCommons/application/HalvaneApplication.h"
#include "COMMON/GisCommons/cloud/CloudClip.h"
#include "COMMON/Misc/controls/HelpHook.h"
#include "COMMON/Misc/controls/Styles.h"
#include "COMMON/Misc/settings/ProgramRun.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/ui/GuiProgress.h"
#include "PLATFORM/ui/GuiPrompts.h"
#include "PLATFORM/ui/Icons.h"
#include "PLATFORM/ui/Look.h"

using namespace pointra;

namespace {

int Run(const QStringList& arguments) {
    platform::GuiPrompts prompts;
    platform::Prompts::Use(&prompts);
    const platform::GuiProgress progress;
    const misc::ProgramRun run;
    cad::BridgeSession bridge;
    std::optional<TPnMain> main;
    const bool started = platform::Guard([&] {
        gis::CloudUserKey();  // closes its file to others, also in a run that never uses the cloud
        main.emplace(arguments);
    });
    if (!started) return 1;
    bridge.SetMainWindow(&*main);
    main->FormShow();
    misc::THvHtmlHelpHook help;
    help.HelpFile = gis::HelpPath();
    return QApplication::exec();
}

int SavePicture(const QString& file, const QStringList& arguments) {
    TPnMain main(arguments);
    main.resize(640, 620);
    main.FormShow(false);
    main.ToggleSketch();
    main.Sketch()->resize(760, main.height());
    QApplication::processEvents();
    main.Sketch()->ZoomAll();

    QPixmap picture(main.width() + main.Sketch()->width(), main.height());
    QPainter(&picture).drawPixmap(0, 0, main.grab());
    QPainter(&picture).drawPixmap(main.width(), 0, main.Sketch()->grab());
    if (picture.save(file)) return 0;
    qCritical("Can't write %s", qUtf8Printable(file));
    return 1;
}

}  // namespace

int main(int argc, char** argv) {
    QApplication app(argc, argv);
    QApplication::setApplicationName(QStringLiteral("Pointra"));
    QApplication::setApplicationVersion(QStringLiteral("24.1"));
    platform::UseClassicLook();
    misc::THalvaneApplicationStylesUtils::TrySetActiveStyle();
    QApplication::setWindowIcon(platform::Icon("points"));
    const QStringList arguments = QApplication::arguments().mid(1);
    return arguments.value(0) == u"--picture" ? SavePicture(arguments.value(1), arguments.mid(2)) : Run(arguments);
}
