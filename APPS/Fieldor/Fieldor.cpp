// The program Fieldor. Its arguments are described in core/shell/CommandLine.cpp.
#include <QApplication>
#include <QIcon>
#include <cstdio>

#include "APPS/Fieldor/Picture.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/shell/CommandLine.h"
#include "APPS/Fieldor/core/shell/CreateJob.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "APPS/Fieldor/sample/SampleJob.h"
#include "COMMON/Misc/settings/ProgramRun.h"
#include "PLATFORM/ui/GuiProgress.h"
#include "PLATFORM/ui/GuiPrompts.h"
#include "PLATFORM/ui/Look.h"

using namespace fieldor;
using platform::Prompts;

namespace {

int Run(QStringList arguments) {
    platform::GuiPrompts prompts;
    Prompts::Use(&prompts);
    const platform::GuiProgress progress;
    const misc::ProgramRun run;
    if (arguments.size() == 3 && arguments[0] == u"-CREATE") {
        const auto made = CreateNamedJob(arguments[1], arguments[2]);
        if (!made) Prompts::The().Tell(made.error(), Prompts::Icon::Error);
        return made ? 0 : 1;
    }
    const bool showsTasks = arguments.value(0) == u"--tasks";
    if (showsTasks) arguments.removeFirst();
    Session session;
    TMainForm main(session);
    if (!main.Start(arguments.size() == 1 ? JobNamedBy(arguments[0]) : QString())) return 0;
    main.showMaximized();
    if (showsTasks) OpenFirstTasks(session, main);
    return QApplication::exec();
}

int MakeSample(const QString& text, const QString& folder) {
    const auto made = MakeSampleJob(text, folder);
    if (!made) qCritical("%s", qUtf8Printable(made.error()));
    return made ? 0 : 1;
}

int PrintUsage(std::FILE* to, int exitCode) {
    std::fputs(kUsage, to);
    return exitCode;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc == 2 && argv[1] == std::string_view("--help")) return PrintUsage(stdout, 0);  // needs no screen
    QApplication app(argc, argv);
    QApplication::setApplicationName(QStringLiteral("Fieldor"));
    QApplication::setWindowIcon(QIcon(QStringLiteral(":/icons/fieldor.svg")));
    platform::UseClassicLook();
    const QStringList arguments = QApplication::arguments().mid(1);
    if (!IsUnderstood(arguments)) return PrintUsage(stderr, 2);
    if (arguments.value(0) == u"--sample") return MakeSample(arguments.value(1), arguments.value(2));
    return arguments.value(0) == u"--picture" ? SavePicture(arguments.value(1), arguments.value(2)) : Run(arguments);
}
