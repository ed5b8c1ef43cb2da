#include "COMMON/CAD/bridge/WatchedWork.h"

#include <QCoreApplication>

#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"

namespace cad {

using platform::Progress;

HostStage::HostStage(const QString& title, qint64 steps) {
    if (HostWorkIsWatched) fProgress.emplace(title, steps);
}

void HostStage::Step() {
    if (fProgress) fProgress->Step();
}

void ShowWatchedWait() {
    if (HostWorkIsWatched) std::ignore = Progress(TalkingToHostMessage()).GoOn();
}

void TakeBackIfStopped(const QStringList& handles, const std::function<void()>& work) {
    try {
        work();
    } catch (const Progress::Stopped&) {
        TakeBack(handles);
        throw;
    }
}

// A progress that is stopped shows nothing more, so the host's prompt line counts down.
void TakeBack(const QStringList& handles) {
    constexpr qsizetype kBetweenPrompts = 1000;
    const Connection connection;
    for (qsizetype left = handles.size(); left > 0; --left) {
        if (left % kBetweenPrompts == 0) {
            CadShowCommandPrompt({}, u"Usuwam wczytane obiekty, pozostało: %1"_qs.arg(left));
            QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
        }
        CadDeleteElement(CadGetElementByHandle(handles[left - 1]));
    }
    CadShowCommandPrompt({}, u"Przerwano."_qs);
}

}  // namespace cad
