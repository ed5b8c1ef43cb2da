#include <gmock/gmock.h>

#include <QApplication>
#include <cstdio>

#include "PLATFORM/testing/OwnFolders.h"

// The off-screen platform remarks on every window that it shows.
static void ShowMessage(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    if (text.startsWith(u"This plugin does not support") || text.contains(u"XDG_RUNTIME_DIR")) return;
    std::fprintf(stderr, "%s\n", qUtf8Printable(qFormatLogMessage(type, context, text)));
}

int main(int argc, char** argv) {
    const platform::OwnFolders folders;
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("CUPS_SERVER", "/nowhere");  // tests print into files, also where there is a printer
    qInstallMessageHandler(ShowMessage);
    QApplication app(argc, argv);
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
