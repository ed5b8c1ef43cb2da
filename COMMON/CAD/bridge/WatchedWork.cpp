#include "COMMON/CAD/bridge/WatchedWork.h"

#include <QCoreApplication>

#include "COMMON/CAD/bridge/ElementHelpers.h"

namespace cad {
namespace {

HostColumn Delete(const HostColumn& elements) {
    if (!Bridge().IsUstn()) return elements("Delete");
    return elements.Each(TryOr(HostValue(), UstnActiveModel))("RemoveElement", elements);
}

}  // namespace

using platform::Progress;

HostStage::HostStage(const QString& title, qint64 steps) {
    if (HostWorkIsWatched) fProgress.emplace(title, steps);
}

void HostStage::Step(qsizetype steps) {
    for (; fProgress && steps > 0; --steps) fProgress->Step();
}

void ForEachRun(const QString& title, qsizetype count, const std::function<void(qsizetype, qsizetype)>& work) {
    HostStage stage(title, count);
    for (qsizetype from = 0; from < count; from += kLongestRun) {
        const qsizetype size = std::min(kLongestRun, count - from);
        stage.Step(size);
        work(from, size);
    }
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
    const Connection connection;
    const QStringList newestFirst(handles.rbegin(), handles.rend());
    qsizetype kept = 0;
    for (qsizetype from = 0; from < handles.size(); from += kLongestRun) {
        CadShowCommandPrompt({}, u"Usuwam wczytane obiekty, pozostało: %1"_qs.arg(handles.size() - from));
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
        const HostColumn elements = CadGetElementsByHandles(newestFirst.mid(from, kLongestRun));
        kept += elements.size() - Delete(elements).Count();
    }
    CadShowCommandPrompt({}, u"Przerwano."_qs);
    if (kept == 0) return;
    throw std::runtime_error(
        u"Przerwano, ale z rysunku nie udało się usunąć wczytanych obiektów: %1"_qs.arg(kept).toStdString());
}

}  // namespace cad
