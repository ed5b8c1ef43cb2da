// A line that touches two circles, on the sides that the signs of the radii choose.
#include "APPS/Fieldor/measurements/windows/CircleWindow.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    return OutcomeOf<'3', '4'>(
        TangentOfBoth(task.Setup(), {task.Point(1), task.OrZero("F1")}, {task.Point(2), task.OrZero("F2")}));
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    const TaskValues task = window.HeaderValues();
    if (const auto centre = task.Point(1)) szkic.Okrag(centre->X, centre->Y, std::abs(task.OrZero("F1")));
    if (const auto centre = task.Point(2)) szkic.Okrag(centre->X, centre->Y, std::abs(task.OrZero("F2")));
    TaskSketch sketch(szkic, window.Ms);
    sketch.Point(1, 0);
    sketch.Point(2, 0);
    sketch.Result(u"Nr1", 3);
    sketch.Result(u"Nr2", 4);
    sketch.Line(3, 4);
}

const TaskDescription kStoo = {
    .window = "TFStoo",
    .code = "SOO",
    .caption = "Styczna do dwóch okręgów",
    .menu = "&Styczna",
    .calcCaption = "&Oblicz",
    .header = {{"Okrąg 1", {{"N1", "Środek", kPoint}, {"F1", "Promień (+ lewa, - prawa)"}}},
               {"Okrąg 2", {{"N2", "Środek", kPoint}, {"F2", "Promień (+ lewa, - prawa)"}}}},
    .lines = {"N1 F1", "N2 F2"},
    .computed = {{"X3"}, {"Y3"}, {"X4"}, {"Y4"}},
    .compute = Compute,
    .results = {{"Nr1", "Stycz.1", "X3", "Y3"}, {"Nr2", "Stycz.2", "X4", "Y4"}},
    .save = "Zapis punktów",
    .next = kNextCalculation,
    .list = {{"N1", "Środek 1"}, {"N2", "Środek 2"}},
    .report = TwoCirclesReport("Styczna do dwóch okręgów", "|Stycz.1 %10s |%13s |%13s |               |",
                               "|Stycz.2 %10s |%13s |%13s |               |"),
    .draw = DrawSketch,
};
const KnownWindow kThis = Known(kStoo);

}  // namespace
}  // namespace fieldor
