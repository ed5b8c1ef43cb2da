#pragma once
#include <QStringList>
#include <functional>
#include <optional>

#include "PLATFORM/system/Progress.h"

// Reading or filling a whole drawing takes minutes, where the same functions serve one element in no time. So they show
// their progress only to a caller who asks for it, and who is ready for platform::Progress::Stopped:
//
//     const platform::Progress progress("Eksport GML");
//     const QScopedValueRollback watched(HostWorkIsWatched, true);
//     const auto entities = CadReadAllElements();
namespace cad {

inline bool HostWorkIsWatched = false;

// A loop of such work. It does nothing unless that is watched.
class HostStage {
public:
    explicit HostStage(const QString& title, qint64 steps = 0);
    void Step(qsizetype steps = 1);  // throws Stopped

private:
    std::optional<platform::Progress> fProgress;
};

// So many elements go through the host together (platform::HostColumn): through COM in half a second.
inline constexpr qsizetype kLongestRun = 32;

// A stage of `count` steps, taken a run at a time.
void ForEachRun(const QString& title, qsizetype count, const std::function<void(qsizetype from, qsizetype size)>& work);

// While the host works by itself. The user may ask to stop, which the next step obeys.
void ShowWatchedWait();

// Does `work`. If that is stopped, the elements that `handles` names by then, the oldest first, leave the drawing.
// Where the host keeps some, a std::runtime_error says so in place of Stopped.
void TakeBackIfStopped(const QStringList& handles, const std::function<void()>& work);
void TakeBack(const QStringList& handles);

}  // namespace cad
