// A new point from its distances to two known ones.
#include "APPS/Fieldor/measurements/windows/NewPointWindow.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    return OutcomeOf(LinearIntersection(task.Setup(), BaseOf(task), task.OrZero("F1"), task.OrZero("F2")));
}

void SBChangeSidesClick(TaskWindow& window) {
    platform::Table& task = window.Ms;
    for (const auto& [left, right] : {std::pair(u"N1", u"N2"), std::pair(u"F1", u"F2")}) {
        const platform::Value before = task[left].Get();
        task[left].Set(task[right].Get());
        task[right].Set(before);
    }
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    TaskSketch sketch(szkic, window.Ms);
    sketch.Line(1, 3, u"F1");
    sketch.Line(2, 3, u"F2");
    window.DrawPoints(szkic);
}

const TaskDescription kWcieciel = BetweenTwoPoints({
    .window = "TFWcieciel",
    .code = "WCL",
    .caption = "Wcięcie liniowe",
    .menu = "&Wcięcie liniowe",
    .header = {{"Osnowa, patrząc z punktu wcinanego",
                {{"N1", "Punkt lewy", kPoint},
                 {"N2", "Punkt prawy", kPoint},
                 {"F1", "Odległość lewa"},
                 {"F2", "Odległość prawa"}},
                {{"SBChangeSides", "<>", "Zamień lewy z prawym", SBChangeSidesClick}}}},
    .compute = Compute,
    .report = {{"Punkt pomierzony metodą wcięcia liniowego (%s)", {"Nr1"}},
               {""},
               {"mp = %s", {"Mp"}},
               Framed("| NUMERY  PUNKTÓW      |    WSP. X    |    WSP. Y    |   ODLEGŁOŚĆ   |",
                      {{"|Lewy  %15s |%13s |%13s |%14s |", {"N1", "X1", "Y1", "F1"}},
                       {"|Prawy %15s |%13s |%13s |%14s |", {"N2", "X2", "Y2", "F2"}},
                       {"|Wynik %15s |%13s |%13s |(Punkt wcinany)|", {"#Nr1", "X3", "Y3"}}}),
               {""}},
    .draw = DrawSketch,
});
const KnownWindow kThis = Known(kWcieciel);

}  // namespace
}  // namespace fieldor
