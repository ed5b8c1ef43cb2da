#include <gmock/gmock.h>

#include <QCoreApplication>

#include "PLATFORM/testing/OwnFolders.h"

int main(int argc, char** argv) {
    const platform::OwnFolders folders;
    QCoreApplication app(argc, argv);
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
