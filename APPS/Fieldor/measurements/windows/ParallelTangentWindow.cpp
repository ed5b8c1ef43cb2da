// The tangents to a circle that run parallel to a line.
#include "APPS/Fieldor/measurements/windows/CircleWindow.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    return OutcomeOf<'4', '5'>(TangentsAlong(task.Setup(), LineOf(task), CircleOf(task)));
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    const TaskValues task = window.HeaderValues();
    szkic.SetPen(Qt::DotLine);
    if (const auto line = LineFromFields(task.Setup(), LineOf(task))) {
        szkic.LineAz(line->X, line->Y, line->azimuth);
        for (const int digit : {4, 5})
            if (const auto touching = task.Point(digit)) szkic.LineAz(touching->X, touching->Y, line->azimuth);
    }
    szkic.SetPen(Qt::SolidLine);
    DrawLineAndCircle(szkic, window.Ms);
}

const TaskDescription kStRO = {
    .window = "TFStRO",
    .code = "SRO",
    .caption = "Styczne do okręgu (równoległe do prostej)",
    .menu = "&Styczne",
    .calcCaption = "&Oblicz",
    .header =
        {{"Prosta",
          {{"N1", "Początek", kPoint}, {"N2", "Koniec", kPoint}, {"F1", "Przesunięcie"}, {"F2", "Obrót", kAngle}}},
         {"Okrąg", {{"N3", "Środek", kPoint}, {"F3", "Promień"}}}},
    .lines = {"N3 F3"},
    .computed = {{"X4"}, {"Y4"}, {"X5"}, {"Y5"}},
    .compute = Compute,
    .results = {{"Nr1", "Pkt.st.1", "X4", "Y4"}, {"Nr2", "Pkt.st.2", "X5", "Y5"}},
    .save = "Zapis punktów",
    .next = kNextCalculation,
    .list = {{"N1", "Początek"}, {"N2", "Koniec"}, {"N3", "Środek"}},
    .report =
        LineAndCircleReport("Styczne do okręgu (równoległe do prostej)", "|Pkt.st%10s |%13s |%13s |               |",
                            "|Pkt.st%10s |%13s |%13s |               |"),
    .draw = DrawSketch,
};
const KnownWindow kThis = Known(kStRO);

}  // namespace
}  // namespace fieldor
