#include "APPS/Fieldor/core/tasks/windows/FollowedPoints.h"

#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

// The height of a benchmark.
static bool MayBeTyped(const MovedPoint& point) { return point.copy.nr->Tag == kLookUpHeight; }

// A task that does without heights hides them.
bool FollowedPoints::IsSeen(const MovedPoint& point) {
    const platform::Field* height = point.copy.h;
    const auto* shown = height ? fWindow.findChild<QWidget*>(QStringLiteral("Edit") + height->Name()) : nullptr;
    return point.inPlan || !shown || shown->isVisibleTo(&fWindow);
}

QStringList FollowedPoints::Take(bool all) {
    if (fWindow.Description().rowsAreTasks) return {};  // each row takes its own
    QStringList numbers;
    for (const MovedPoint& point : fWindow.PointsMoved()) {
        if (!all && MayBeTyped(point)) continue;
        point.Take(fWindow.Program().Setup());
        if (IsSeen(point)) numbers << point.now.Nr;
    }
    return numbers;
}

QStringList FollowedPoints::Numbers(bool all) {
    QStringList numbers = fWindow.MovedInRows();
    if (!fWindow.Description().rowsAreTasks)
        for (const MovedPoint& point : fWindow.PointsMoved())
            if (IsSeen(point) && (all || !MayBeTyped(point))) numbers << point.now.Nr;
    numbers.removeDuplicates();
    return numbers;
}

bool FollowedPoints::Follow(bool all) {
    if (IsBatchWindow(fWindow) || fWindow.Ms.Count() == 0) return false;
    const QStringList numbers = fAskedOf = Numbers(all);
    if (numbers.isEmpty() || !platform::Prompts::The().AskYesNo(fWindow.MovedQuestion(numbers))) return false;
    fAskedOf.clear();  // they may move again
    return platform::Guard([&] {
        Take(all);
        fWindow.ComputeAsBefore();
    });
}

void FollowedPoints::FollowWhileOpen() {
    platform::Table& task = fWindow.Ms;
    if (fWindow.IsUnattended() || IsBatchWindow(fWindow) || fWindow.Description().rowsAreTasks) return;
    if (task.Id() == 0 || !task.CanModify()) return;
    const QStringList moved = Numbers(false);
    if (moved.isEmpty() || moved == fAskedOf) return;
    if (fWindow.Dt.Count() > 0) return void(Follow(false));
    Take(true);  // nothing starts from them yet
    task.PostIfModified();
}

}  // namespace fieldor
