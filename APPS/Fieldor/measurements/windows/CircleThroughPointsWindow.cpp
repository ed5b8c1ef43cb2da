// The circle through three points.
#include "APPS/Fieldor/measurements/windows/CircleWindow.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    const auto circle = CircleThrough(task.Setup(), {task.Point(1), task.Point(2), task.Point(3)});
    if (!circle) return std::unexpected(circle.error());
    return TaskOutcome{{"X4", circle->centre->X}, {"Y4", circle->centre->Y}, {"F1", circle->radius}};
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    window.DrawPoints(szkic);
    TaskSketch(szkic, window.Ms).Circle(4, u"F1");
}

const TaskDescription kWpas3p = {
    .window = "TFWpas3p",
    .code = "W3P",
    .caption = "Wpasowanie okręgu w trzy punkty",
    .menu = "&Wpasowanie",
    .calcCaption = "&Oblicz",
    .header = {{"Punkty na okręgu",
                {{"N1", "Punkt 1", kPoint},
                 {"N2", "Punkt 2", kPoint},
                 {"N3", "Punkt 3", kPoint},
                 {"F1", "Promień", kDist, true}}}},
    .computed = {{"X4"}, {"Y4"}},
    .compute = Compute,
    .anyway =
        [](const TaskValues&) {
            return TaskOutcome{{"F1", {}}};
        },
    .results = {{"Nr1", "Środek", "X4", "Y4"}},
    .noNumber = "Pusta nazwa punktu wcinanego",
    .next = kNextCalculation,
    .list = {{"N1", "Pkt 1"}, {"N2", "Pkt 2"}, {"N3", "Pkt 3"}},
    .report = {{"Wpasowanie okręgu w trzy punkty"},
               {""},
               Framed("| NUMERY  PUNKTÓW |    WSP. X    |    WSP. Y    |   PROMIEŃ     |",
                      {{"|Pkt 1 %10s |%13s |%13s |               |", {"N1", "X1", "Y1"}},
                       {"|Pkt 2 %10s |%13s |%13s |               |", {"N2", "X2", "Y2"}},
                       {"|Pkt 3 %10s |%13s |%13s |               |", {"N3", "X3", "Y3"}},
                       {"|Środek%10s |%13s |%13s |%14s |", {"#Nr1", "X4", "Y4", "F1"}}},
                      "+-----------------+--------------+--------------+---------------|"),
               {""}},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known(kWpas3p);

}  // namespace
}  // namespace fieldor
