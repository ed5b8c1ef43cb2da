// A line that touches two circles, on the sides that the signs of the radii choose.
#include "APPS/Fieldor/measurements/windows/CircleWindow.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    return OutcomeOf<'3', '4'>(
        TangentOfBoth(task.Setup(), {task.Point(1), task.OrZero("F1")}, {task.Point(2), task.OrZero("F2")}));
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& t = window.Ms;
    const TaskValues task(t, window.Program().Setup());
    if (const auto centre = task.Point(1)) szkic.Okrag(centre->X, centre->Y, std::abs(task.OrZero("F1")));
    if (const auto centre = task.Point(2)) szkic.Okrag(centre->X, centre->Y, std::abs(task.OrZero("F2")));
    DrawPoint(szkic, t, "N1", u'1', 0);
    DrawPoint(szkic, t, "N2", u'2', 0);
    DrawPoint(szkic, t, "Nr1", u'3', 0);
    DrawPoint(szkic, t, "Nr2", u'4', 0);
    szkic.LineXY(t[u"X3"], t[u"Y3"], t[u"X4"], t[u"Y4"]);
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
