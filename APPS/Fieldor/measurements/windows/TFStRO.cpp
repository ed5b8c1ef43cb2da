// The tangents to a circle that run parallel to a line.
#include "APPS/Fieldor/measurements/windows/CircleWindow.h"

namespace fieldor {
namespace {

LineFields LineOf(const TaskValues& task) { return task.Line(1, 2, "F1", "F2"); }

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    return OutcomeOf<'4', '5'>(TangentsAlong(task.Setup(), LineOf(task), {task.Point(3), task.OrZero("F3")}));
}

void Draw(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& t = window.Ms;
    const TSetup& setup = window.Program().Setup();
    const TaskValues task(t, setup);
    szkic.SetPen(Qt::DotLine);
    if (const auto line = LineFromFields(setup, LineOf(task))) {
        szkic.LineAz(line->X, line->Y, line->azimuth);
        for (const int digit : {4, 5})
            if (const auto touching = task.Point(digit)) szkic.LineAz(touching->X, touching->Y, line->azimuth);
    }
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
    .computed = {{"X4"}, {"Y4"}, {"X5"}, {"Y5"}},
    .compute = Compute,
    .results = {{"Nr1", "Pkt.st.1", "X4", "Y4"}, {"Nr2", "Pkt.st.2", "X5", "Y5"}},
    .save = "Zapis punktów",
    .next = kNextCalculation,
    .list = {{"N1", "Początek"}, {"N2", "Koniec"}, {"N3", "Środek"}},
    .report = {{"Styczne do okręgu (równoległe do prostej)"},
               {""},
               {kFrame},
               {"| NUMERY  PUNKTÓW |    WSP. X    |    WSP. Y    |PRZ./OBRÓT/PR. |"},
               {"+-----------------+--------------+--------------+---------------+"},
               {"|Pocz. %10s |%13s |%13s |%14s |", {"N1", "X1", "Y1", "F1"}},
               {"|Kon.  %10s |%13s |%13s |%14s |", {"N2", "X2", "Y2", "F2"}},
               {kLine},
               {"|Okrąg %10s |%13s |%13s |%14s |", {"N3", "X3", "Y3", "F3"}},
               {kLine},
               {"|Pkt.st%10s |%13s |%13s |               |", {"#Nr1", "X4", "Y4"}},
               {"|Pkt.st%10s |%13s |%13s |               |", {"#Nr2", "X5", "Y5"}, true},
               {kFrame}},
    .draw = Draw,
};
const KnownWindow kThis = Known(kStRO);

}  // namespace
}  // namespace fieldor
