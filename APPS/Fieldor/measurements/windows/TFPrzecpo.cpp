// Where a line meets a circle.
#include "APPS/Fieldor/measurements/windows/CircleWindow.h"
#include "APPS/Fieldor/measurements/windows/LineOffset.h"

namespace fieldor {
namespace {

LineFields LineOf(const TaskValues& task) { return task.Line(1, 2, "F1", "F2"); }

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    return OutcomeOf<'4', '5'>(LineMeetsCircle(task.Setup(), LineOf(task), {task.Point(3), task.OrZero("F3")}));
}

void Draw(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& t = window.Ms;
    const TSetup& setup = window.Program().Setup();
    szkic.SetPen(Qt::DotLine);
    DrawConstructed(szkic, setup, LineOf(TaskValues(t, setup)));
    szkic.SetPen(Qt::SolidLine);
    szkic.LineXY(t[u"X1"], t[u"Y1"], t[u"X2"], t[u"Y2"]);
    szkic.OkragXY(t[u"X3"], t[u"Y3"], t[u"F3"]);
    DrawPoint(szkic, t, "N1", u'1', 1);
    DrawPoint(szkic, t, "N2", u'2', 1);
    DrawPoint(szkic, t, "N3", u'3', 0);
    DrawPoint(szkic, t, "Nr1", u'4', 0);
    DrawPoint(szkic, t, "Nr2", u'5', 0);
}

constexpr char kFrame[] = "+---------------------------------------------------------------+";
constexpr char kLine[] = "|---------------------------------------------------------------|";

const TaskDescription kPrzecpo = {
    .window = "TFPrzecpo",
    .code = "PPO",
    .caption = "Przecięcie prostej i okręgu",
    .menu = "&Przecięcie",
    .calcCaption = "&Oblicz",
    .header = {{"Prosta",
                {{"N1", "Początek", kPoint}, {"N2", "Koniec", kPoint}, {"F1", "Przesunięcie"}, {"F2", "Obrót", kAngle}},
                {{"PunktBtn", "Przez punkt...", "Przez punkt...",
                  [](TaskWindow& w) { PassThrough(w, LineOf(TaskValues(w.Ms, w.Program().Setup())), "F1"); }}}},
               {"Okrąg", {{"N3", "Środek", kPoint}, {"F3", "Promień"}}}},
    .computed = {{"X4"}, {"Y4"}, {"X5"}, {"Y5"}},
    .compute = Compute,
    .results = {{"Nr1", "Prz.1", "X4", "Y4"}, {"Nr2", "Prz.2", "X5", "Y5"}},
    .save = "Zapis punktów",
    .next = kNextCrossing,
    .list = {{"N1", "Początek"}, {"N2", "Koniec"}, {"N3", "Środek"}},
    .report = {{"Przecięcie prostej i okręgu"},
               {""},
               {kFrame},
               {"| NUMERY  PUNKTÓW |    WSP. X    |    WSP. Y    |PRZ./OBRÓT/PR. |"},
               {"+-----------------+--------------+--------------+---------------+"},
               {"|Pocz. %10s |%13s |%13s |%14s |", {"N1", "X1", "Y1", "F1"}},
               {"|Kon.  %10s |%13s |%13s |%14s |", {"N2", "X2", "Y2", "F2"}},
               {kLine},
               {"|Okrąg %10s |%13s |%13s |%14s |", {"N3", "X3", "Y3", "F3"}},
               {kLine},
               {"|Prz.1 %10s |%13s |%13s |               |", {"#Nr1", "X4", "Y4"}},
               {"|Prz.2 %10s |%13s |%13s |               |", {"#Nr2", "X5", "Y5"}, true},
               {kFrame}},
    .draw = Draw,
};
const KnownWindow kThis = Known(kPrzecpo);

}  // namespace
}  // namespace fieldor
