#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/measurements/Intersections.h"

// What the windows for a new point from known ones have in common.
namespace fieldor {

inline constexpr char kNextIntersection[] = "OK, Następne wcięcie ?";
inline constexpr char kNoNewNumber[] = "Pusta nazwa punktu wcinanego";

inline BasePoints BaseOf(const TaskValues& task) { return {task.Point(1), task.Point(2)}; }

// The new point stands in X3, Y3 and Mp, or in X4 and Y4.
inline std::expected<TaskOutcome, QString> OutcomeOf(const NewPointResult& found, const char* x = "X3",
                                                     const char* y = "Y3") {
    if (!found) return std::unexpected(found.error());
    return TaskOutcome{{x, found->point.X}, {y, found->point.Y}, {"Mp", found->mp}};
}

// The known points N1 to N`count`, then the new one.
inline void DrawPoints(SketchCalls& szkic, platform::Table& task, int count, int result) {
    const auto draw = [&](const QString& number, int digit, int type) {
        const QString d = QString::number(digit);
        szkic.PktXY(task[number], task[u'X' + d], task[u'Y' + d], type);
    };
    for (int digit = 1; digit <= count; ++digit) draw(u'N' + QString::number(digit), digit, 1);
    draw(QStringLiteral("Nr1"), result, 0);
}

}  // namespace fieldor
