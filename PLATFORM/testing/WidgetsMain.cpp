#include <gmock/gmock.h>

#include <QApplication>

#include "PLATFORM/testing/OwnFolders.h"

int main(int argc, char** argv) {
    const platform::OwnFolders folders;
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication app(argc, argv);
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
