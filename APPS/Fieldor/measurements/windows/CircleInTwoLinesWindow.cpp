// The circle of a given radius that touches two lines.
#include "APPS/Fieldor/measurements/windows/CircleWindow.h"

namespace fieldor {
namespace {

LineFields Line1(const TaskValues& task) { return task.Line(1, 2, "F1", "F2"); }
LineFields Line2(const TaskValues& task) { return task.Line(3, 4, "F3", "F4"); }

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    const auto circle = CircleBetween(task.Setup(), Line1(task), Line2(task), task.OrZero("F5"));
    if (!circle) return std::unexpected(circle.error());
    return TaskOutcome{{"XS", circle->centre.X},      {"YS", circle->centre.Y},      {"XPS1", circle->touching1.X},
                       {"YPS1", circle->touching1.Y}, {"XPS2", circle->touching2.X}, {"YPS2", circle->touching2.Y}};
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& t = window.Ms;
    const TSetup& setup = window.Program().Setup();
    szkic.SetPen(Qt::DotLine);
    DrawConstructed(szkic, setup, Line1(window.HeaderValues()));
    DrawConstructed(szkic, setup, Line2(window.HeaderValues()));
    szkic.SetPen(Qt::SolidLine);
    TaskSketch sketch(szkic, window.Ms);
    sketch.Line(1, 2);
    sketch.Line(4, 3);
    window.DrawPoints(szkic);
    szkic.OkragXY(t[u"XS"], t[u"YS"], t[u"F5"]);
}

const TaskDescription kWpas2r = {
    .window = "TFWpas2r",
    .code = "W2R",
    .caption = "Wpasowane okręgu w dwie proste",
    .menu = "&Wpasowanie",
    .calcCaption = "&Oblicz",
    .header =
        {{"Prosta 1",
          {{"N1", "Początek", kPoint}, {"N2", "Koniec", kPoint}, {"F1", "Przesunięcie"}, {"F2", "Obrót", kAngle}}},
         {"Prosta 2",
          {{"N3", "Początek", kPoint}, {"N4", "Koniec", kPoint}, {"F3", "Przesunięcie"}, {"F4", "Obrót", kAngle}}},
         {"Okrąg", {{"F5", "Promień"}}}},
    .computed = {{"XS"}, {"YS"}, {"XPS1"}, {"YPS1"}, {"XPS2"}, {"YPS2"}},
    .compute = Compute,
    .results = {{"Nr1", "Środek", "XS", "YS"}, {"Nr2", "Pt st.1", "XPS1", "YPS1"}, {"Nr3", "Pt st.2", "XPS2", "YPS2"}},
    .save = "Zapis punktów",
    .next = kNextCalculation,
    .list = {{"N1", "Początek 1"}, {"N2", "Koniec 1"}, {"N3", "Początek 2"}, {"N4", "Koniec 2"}},
    .report = {{"Wpasowanie okręgu w dwie proste"},
               {""},
               Framed("| NUMERY  PUNKTÓW |    WSP. X    |    WSP. Y    |PRZES./OBRÓT   |",
                      {{"|P1    %10s |%13s |%13s |%14s |", {"N1", "X1", "Y1", "F1"}},
                       {"|K1    %10s |%13s |%13s |%14s |", {"N2", "X2", "Y2", "F2"}},
                       kReportRule,
                       {"|P2    %10s |%13s |%13s |%14s |", {"N3", "X3", "Y3", "F3"}},
                       {"|K2    %10s |%13s |%13s |%14s |", {"N4", "X4", "Y4", "F4"}},
                       kReportRule,
                       {"|Środek%10s |%13s |%13s |R %12s |", {"#Nr1", "XS", "YS", "F5"}},
                       {"|Pt st.%10s |%13s |%13s |               |", {"#Nr2", "XPS1", "YPS1"}},
                       {"|Pt st.%10s |%13s |%13s |               |", {"#Nr3", "XPS2", "YPS2"}}}),
               {""}},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known(kWpas2r);

}  // namespace
}  // namespace fieldor
