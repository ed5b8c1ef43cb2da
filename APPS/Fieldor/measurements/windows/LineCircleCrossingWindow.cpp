// Where a line meets a circle.
#include "APPS/Fieldor/measurements/windows/CircleWindow.h"
#include "APPS/Fieldor/measurements/windows/LineOffset.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    return OutcomeOf<'4', '5'>(LineMeetsCircle(task.Setup(), LineOf(task), CircleOf(task)));
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    const TSetup& setup = window.Program().Setup();
    szkic.SetPen(Qt::DotLine);
    DrawConstructed(szkic, setup, LineOf(window.HeaderValues()));
    szkic.SetPen(Qt::SolidLine);
    DrawLineAndCircle(szkic, window.Ms);
}

const TaskDescription kPrzecpo = {
    .window = "TFPrzecpo",
    .code = "PPO",
    .caption = "Przecięcie prostej i okręgu",
    .menu = "&Przecięcie",
    .calcCaption = "&Oblicz",
    .header = {{"Prosta",
                {{"N1", "Początek", kPoint}, {"N2", "Koniec", kPoint}, {"F1", "Przesunięcie"}, {"F2", "Obrót", kAngle}},
                {{"PunktBtn", "Przez punkt...", "Przez punkt...", Call<&ShiftedLines::PassThrough<0>>}}},
               {"Okrąg", {{"N3", "Środek", kPoint}, {"F3", "Promień"}}}},
    .lines = {"N3 F3"},
    .computed = {{"X4"}, {"Y4"}, {"X5"}, {"Y5"}},
    .compute = Compute,
    .results = {{"Nr1", "Prz.1", "X4", "Y4"}, {"Nr2", "Prz.2", "X5", "Y5"}},
    .save = "Zapis punktów",
    .next = kNextCrossing,
    .list = {{"N1", "Początek"}, {"N2", "Koniec"}, {"N3", "Środek"}},
    .report = LineAndCircleReport("Przecięcie prostej i okręgu", "|Prz.1 %10s |%13s |%13s |               |",
                                  "|Prz.2 %10s |%13s |%13s |               |"),
    .draw = DrawSketch,
};
const KnownWindow kThis = Known<ShiftedLines>(kPrzecpo);

}  // namespace
}  // namespace fieldor
