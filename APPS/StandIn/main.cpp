#include "APPS/StandIn/window/HostWindow.h"
#include "PLATFORM/automation/Socket.h"
#include "PLATFORM/ui/GuiPrompts.h"
#include "PLATFORM/ui/Look.h"

namespace {

using namespace cad::standin;

enum ExitCode { kDone = 0, kFailed = 1, kBadUsage = 2, kRunsAlready = 3 };

int Fail(const QString& text, ExitCode code = kFailed) {
    std::fprintf(stderr, "standin: %s\n", qUtf8Printable(text));
    return code;
}

QString ProductKeys() {
    QStringList keys;
    for (const Product& product : Products()) keys << product.key;
    return keys.join(", ");
}

int Serve(ServedHost& host) {
    platform::AutomationServer server(host, &host);
    server.OnCallerGone = [&host] { host.FromUser({Input::Cancel}); };
    if (!server.Listen(platform::SocketPath())) return Fail("Program jest już uruchomiony.", kRunsAlready);
    host.window->show();
    std::printf("ready %s %s\n", qPrintable(host.product.className),
                qPrintable(host.product.ddeService));  // to call it by
    std::fflush(stdout);
    return QApplication::exec();
}

int Run(const Product& product, const QString& file, const QString& picture) {
    if (!picture.isEmpty() && file.isEmpty()) {
        platform::Automation::The().Running(ServedHost::kWindowClass)("SavePicture",
                                                                      QFileInfo(picture).absoluteFilePath());
        return kDone;
    }
    ServedHost host(product);
    if (!file.isEmpty()) host.Open(QFileInfo(file).absoluteFilePath());
    HostWindow window(host);
    host.window = &window;
    if (picture.isEmpty()) return Serve(host);
    window.show();
    window.SavePicture(picture);
    return kDone;
}

}  // namespace

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("DISPLAY") && qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY") &&
        qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM") && QSysInfo::kernelType() == u"linux")
        qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    platform::UseClassicLook();
    platform::GuiPrompts prompts;
    platform::Prompts::Use(&prompts);

    QCommandLineParser parser;
    parser.setApplicationDescription("Zastępuje program CAD.");
    parser.addHelpOption();
    parser.addOption({"as", "Program, który udaje: " + ProductKeys() + '.', "PRODUCT", "acad"});
    parser.addOption(
        {"picture", "Zapisuje obraz okna z plikiem FILE, a bez niego okna już działającego, i kończy.", "PNG"});
    parser.addPositionalArgument("FILE", "Rysunek DXF.", "[FILE]");
    parser.process(application);
    const Product* product = FindProduct(parser.value("as"));
    if (!product || parser.positionalArguments().size() > 1) return Fail(parser.helpText(), kBadUsage);
    try {
        return Run(*product, parser.positionalArguments().value(0), parser.value("picture"));
    } catch (const HostError& error) {
        return Fail(error.what());
    }
}
