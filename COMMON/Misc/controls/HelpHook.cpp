#include "COMMON/Misc/controls/HelpHook.h"

#include <QDir>
#include <QFileInfo>

#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Shell.h"

using namespace Qt::StringLiterals;

namespace misc {

THvHtmlHelpHook::THvHtmlHelpHook()
    : Viewer(QFileInfo(platform::PathOf(platform::SpecialFolder::System)).path() + u"/hh.exe"_s) {}

bool THvHtmlHelpHook::OnHelp(int topic) {
    if (!QFileInfo::exists(Viewer)) return platform::OpenFile(HelpFile);
    CloseViewer();
    QStringList arguments;
    if (topic != 0) arguments << u"-mapid"_s << QString::number(topic);
    fProcess.setWorkingDirectory(QFileInfo(HelpFile).path());
    fProcess.start(Viewer, arguments << u"ms-its:"_s + QDir::toNativeSeparators(HelpFile));
    return fProcess.waitForStarted();
}

void THvHtmlHelpHook::CloseViewer() {
    constexpr int kPatience = 1000;
    if (fProcess.state() == QProcess::NotRunning) return;
    fProcess.terminate();  // asks its windows to close
    if (!fProcess.waitForFinished(kPatience)) fProcess.kill();
    fProcess.waitForFinished(kPatience);
}

}  // namespace misc
