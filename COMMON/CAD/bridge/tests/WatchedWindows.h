#pragma once
#include <QDir>

#include "COMMON/CAD/bridge/BridgeWindows.h"
#include "COMMON/CAD/standin/testing/TestHost.h"
#include "COMMON/Misc/settings/TempFiles.h"
#include "PLATFORM/system/TemporaryFiles.h"
#include "PLATFORM/testing/Print.h"

namespace cad::standin {

// Notes the windows that the bridge would show, each of which the user cancels.
struct WatchedWindows : BridgeWindows {
    WatchedWindows() { Use(this); }
    ~WatchedWindows() override { Use(nullptr); }
    int ShowWait(const Wait& wait) override { return shown << "wait: " + wait.timeoutText, 0; }
    bool ShowNotRunning() override { return shown << "not running", false; }
    void ShowPrompt(const QString& text) override { prompts << text; }

    QStringList shown, prompts;
};

// What would stay in the temporary folder after the program's end, but for the last macro, which the host may read.
inline QStringList LeftOverFiles() {
    misc::PurgeNewTempFiles();
    QStringList files = QDir(platform::TemporaryFolder()).entryList(QDir::Files);
    files.removeIf([](const QString& name) { return name.startsWith("nvustnc."); });
    return files;
}

inline Ref AddLineTo(Drawing& drawing, Point from, Point to) {
    return drawing.Add("LINE", {{10, ValueOf(from)}, {11, ValueOf(to)}});
}

}  // namespace cad::standin
