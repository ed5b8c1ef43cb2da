// A new point from the angles measured at two known ones.
#include "APPS/Fieldor/measurements/windows/NewPointWindow.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    return OutcomeOf(AngularIntersection(task.Setup(), BaseOf(task), task.Number("F1"), task.Number("F2")));
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) { DrawForesights(szkic, window, u"F1", u"F2"); }

const TaskDescription kWcieciek = BetweenTwoPoints({
    .window = "TFWcieciek",
    .code = "WCK",
    .caption = "Wcięcie kątowe",
    .menu = "&Wcięcie kątowe",
    .header = {{"Osnowa, patrząc na punkt wcinany",
                {{"N1", "Punkt lewy", kPoint},
                 {"N2", "Punkt prawy", kPoint},
                 {"F1", "Kąt lewy", kAngle},
                 {"F2", "Kąt prawy", kAngle}}}},
    .compute = Compute,
    .report = {{"Punkt pomierzony metodą wcięcia kątowego w przód (%s)", {"Nr1"}},
               {""},
               {"mp = %s", {"Mp"}},
               Framed("| NUMERY  PUNKTÓW |    WSP. X    |    WSP. Y    |   KĄT         |",
                      {{"|Lewy  %10s |%13s |%13s |%14s |", {"N1", "X1", "Y1", "F1"}},
                       {"|Prawy %10s |%13s |%13s |%14s |", {"N2", "X2", "Y2", "F2"}},
                       {"|Wynik %10s |%13s |%13s |(Punkt wcinany)|", {"#Nr1", "X3", "Y3"}}}),
               {""}},
    .draw = DrawSketch,
});
const KnownWindow kThis = Known(kWcieciek);

}  // namespace
}  // namespace fieldor
