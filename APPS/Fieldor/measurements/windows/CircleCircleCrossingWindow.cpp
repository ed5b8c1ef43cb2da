// Where two circles meet.
#include "APPS/Fieldor/measurements/windows/CircleWindow.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    return OutcomeOf<'3', '4'>(
        CirclesMeet(task.Setup(), {task.Point(1), task.OrZero("F1")}, {task.Point(2), task.OrZero("F2")}));
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    TaskSketch sketch(szkic, window.Ms);
    sketch.Circle(1, u"F1");
    sketch.Circle(2, u"F2");
    sketch.Point(1, 0);
    sketch.Point(2, 0);
    sketch.Result(u"Nr1", 3);
    sketch.Result(u"Nr2", 4);
}

const TaskDescription kPrzecoo = {
    .window = "TFPrzecoo",
    .code = "POO",
    .caption = "Przecięcie dwóch okręgów",
    .menu = "&Przecięcie",
    .calcCaption = "&Oblicz",
    .header = {{"Okrąg 1", {{"N1", "Środek", kPoint}, {"F1", "Promień"}}},
               {"Okrąg 2", {{"N2", "Środek", kPoint}, {"F2", "Promień"}}}},
    .lines = {"N1 F1", "N2 F2"},
    .computed = {{"X3"}, {"Y3"}, {"X4"}, {"Y4"}},
    .compute = Compute,
    .results = {{"Nr1", "Przec.1", "X3", "Y3"}, {"Nr2", "Przec.2", "X4", "Y4"}},
    .save = "Zapis punktów",
    .next = kNextCrossing,
    .list = {{"N1", "Środek 1"}, {"N2", "Środek 2"}},
    .report = TwoCirclesReport("Przecięcie dwóch okręgów", "|Przec.1 %10s |%13s |%13s |               |",
                               "|Przec.2 %10s |%13s |%13s |               |"),
    .draw = DrawSketch,
};
const KnownWindow kThis = Known(kPrzecoo);

}  // namespace
}  // namespace fieldor
