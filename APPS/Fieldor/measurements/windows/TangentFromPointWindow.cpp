// The tangents to a circle from a point.
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/measurements/windows/CircleWindow.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    return OutcomeOf<'3', '4'>(TangentsFrom(task.Setup(), task.Point(2), {task.Point(1), task.OrZero("F1")}));
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    TaskSketch sketch(szkic, window.Ms);
    sketch.Circle(1, u"F1");
    const TaskValues task = window.HeaderValues();
    for (const int digit : {3, 4})
        if (const auto from = task.Point(2), to = task.Point(digit); from && to)
            szkic.Line(from->X, from->Y, to->X, to->Y,
                       window.Program().Format().FloatToStrDist(DistXY(from->X, from->Y, to->X, to->Y)));
    sketch.Point(1, 0);
    sketch.Point(2);
    sketch.Result(u"Nr1", 3);
    sketch.Result(u"Nr2", 4);
}

const TaskDescription kStPO = {
    .window = "TFStPO",
    .code = "SPO",
    .caption = "Styczne do okręgu (z punktu)",
    .menu = "&Styczne",
    .calcCaption = "&Oblicz",
    .header = {{"Okrąg", {{"N1", "Środek", kPoint}, {"F1", "Promień"}}}, {"Styczne", {{"N2", "Punkt", kPoint}}}},
    .lines = {"N1 F1"},
    .computed = {{"X3"}, {"Y3"}, {"X4"}, {"Y4"}},
    .compute = Compute,
    .results = {{"Nr1", "Pkt st.1", "X3", "Y3"}, {"Nr2", "Pkt st.2", "X4", "Y4"}},
    .save = "Zapis punktów",
    .next = kNextCalculation,
    .list = {{"N1", "Środek"}, {"N2", "Punkt"}},
    .report = {{"Styczne do okręgu wychodzące z danego punktu"},
               {""},
               Framed("| NUMERY  PUNKTÓW   |    WSP. X    |    WSP. Y    | PROMIEŃ       |",
                      {{"|Okrąg   %10s |%13s |%13s |%14s |", {"N1", "X1", "Y1", "F1"}},
                       {"|Punkt   %10s |%13s |%13s |               |", {"N2", "X2", "Y2"}},
                       kReportRule,
                       {"|Pkt st. %10s |%13s |%13s |               |", {"#Nr1", "X3", "Y3"}},
                       {"|Pkt st. %10s |%13s |%13s |               |", {"#Nr2", "X4", "Y4"}}}),
               {""}},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known(kStPO);

}  // namespace
}  // namespace fieldor
