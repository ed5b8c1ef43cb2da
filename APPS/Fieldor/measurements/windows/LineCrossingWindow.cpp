// Where two lines meet.
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/measurements/LineCrossing.h"
#include "APPS/Fieldor/measurements/windows/LineOffset.h"

namespace fieldor {
namespace {

LineFields BaseLine(const TaskValues& task) { return task.Line(1, 2, "F1", "F2"); }
LineFields CuttingLine(const TaskValues& task) { return task.Line(3, 4, "F3", "F4"); }

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    const auto point = CrossLines(task.Setup(), BaseLine(task), CuttingLine(task));
    if (!point) return std::unexpected(point.error());
    return TaskOutcome{{"X5", point->X}, {"Y5", point->Y}};
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    const TaskValues task = window.HeaderValues();
    const TSetup& setup = window.Program().Setup();
    window.DrawPoints(szkic);
    szkic.SetPen(Qt::DotLine);
    const auto crossing = task.Point(5);
    for (const auto& fields : {BaseLine(task), CuttingLine(task)})
        if (const auto line = LineFromFields(setup, fields); line && crossing)
            szkic.Line(line->X, line->Y, crossing->X, crossing->Y);
    szkic.SetPen(Qt::SolidLine);
    TaskSketch sketch(szkic, window.Ms);
    sketch.Line(1, 2);
    sketch.Line(4, 3);
}

const TaskDescription kPrzecpr = {
    .window = "TFPrzecpr",
    .code = "PPR",
    .caption = "Przecięcie prostych",
    .menu = "&Przecięcie prostych",
    .calcCaption = "&Oblicz",
    .header = {{"Prosta podstawowa",
                {{"N1", "Pocz. prostej", kPoint},
                 {"N2", "Koniec prostej", kPoint},
                 {"F1", "Przesunięcie"},
                 {"F2", "Obrót", kAngle}},
                {{"PunktBtn", "Przez punkt...", "Przez punkt...", Call<&ShiftedLines::PassThrough<0>>}}},
               {"Prosta tnąca",
                {{"N3", "Pocz. prostej", kPoint},
                 {"N4", "Koniec prostej", kPoint},
                 {"F3", "Przesunięcie"},
                 {"F4", "Obrót", kAngle}},
                {{"PunktBtn1", "Przez punkt...", "Przez punkt...", Call<&ShiftedLines::PassThrough<1>>}}}},
    .computed = {{"X5"}, {"Y5"}},
    .compute = Compute,
    .results = {{"Nr1", "Pkt przecięcia", "X5", "Y5"}},
    .noNumber = "Pusty numer punktu",
    .next = "OK, Następne przecięcie ?",
    .mayStopAsking = true,
    .keep = {"N1", "N2", "F1", "F2"},
    .list = {{"N1", "Początek 1"}, {"N2", "Koniec 1"}, {"N3", "Początek 2"}, {"N4", "Koniec 2"}, {"Nr1", "Wynik"}},
    .report = {{"Przecięcie prostych (Punkt %s)", {"#Nr1"}},
               {""},
               Framed("|   |  NR  PUNKTÓW |    WSP. X    |    WSP. Y    |PRZESUN./OBRÓT |",
                      {{"|P1 |   %10s |%13s |%13s |%14s |", {"N1", "X1", "Y1", "F1"}},
                       {"|K1 |   %10s |%13s |%13s |%14s |", {"N2", "X2", "Y2", "F2"}},
                       kReportRule,
                       {"|P2 |   %10s |%13s |%13s |%14s |", {"N3", "X3", "Y3", "F3"}},
                       {"|K2 |   %10s |%13s |%13s |%14s |", {"N4", "X4", "Y4", "F4"}},
                       kReportRule,
                       {"|W  |   %10s |%13s |%13s |               |", {"#Nr1", "X5", "Y5"}}},
                      "+------------------+--------------+--------------+---------------+")},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known<ShiftedLines>(kPrzecpr);

}  // namespace
}  // namespace fieldor
