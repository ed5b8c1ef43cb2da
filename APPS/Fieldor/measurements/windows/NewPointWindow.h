#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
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

// The description of a new point between N1 on the left and N2 on the right, with what was measured there in F1 and F2.
inline TaskDescription BetweenTwoPoints(TaskDescription what) {
    what.calcCaption = "&Oblicz";
    what.lines = {"N1 F1", "N2 F2"};
    what.computed = {{"X3"}, {"Y3"}, {"Mp", "mp"}};
    what.results = {{"Nr1", "Pkt wcięty", "X3", "Y3", nullptr, "Mp"}};
    what.noNumber = kNoNewNumber;
    what.next = kNextIntersection;
    what.list = {{"N1", "Pkt.lewy"}, {"N2", "Pkt.prawy"}, {"Nr1", "Wynik"}};
    return what;
}

// The new point as it was seen from both ends of the base, with the columns of what was measured there.
inline void DrawForesights(SketchCalls& szkic, TaskWindow& window, QStringView left = {}, QStringView right = {}) {
    TaskSketch sketch(szkic, window.Ms);
    szkic.SetPen(Qt::DotLine);
    sketch.Line(1, 3);
    sketch.Line(2, 3);
    szkic.SetPen(Qt::SolidLine);
    sketch.Line(2, 1);
    sketch.AngleAt(1, 3, 2, left);
    sketch.AngleAt(2, 1, 3, right);
    window.DrawPoints(szkic);
}

}  // namespace fieldor
