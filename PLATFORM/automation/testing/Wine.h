#pragma once
#include <gmock/gmock.h>

#include <QProcess>

namespace platform {

// The programs of Windows that a test starts, and hostlink.exe, by which it reaches them. They end with the tests.
// Processes that share the folder of Wine run one after the other: RESOURCE_LOCK wine.
struct Wine : testing::Environment {
    static inline const QString kPrograms = WINDOWS_PROGRAMS "/";

    void SetUp() override {
        qputenv("HOSTLINK", WINDOWS_PROGRAMS "/hostlink.exe");
        qputenv("WINEPREFIX", WINDOWS_PROGRAMS "/../wine");
        qputenv("WINEDEBUG", "-all");
        qputenv("LC_ALL", "C.UTF-8");  // as which Wine reads its arguments
        qunsetenv("WSL_DISTRO_NAME");
    }
    void TearDown() override { QProcess::execute("wineserver", {"--kill"}); }
};

}  // namespace platform
