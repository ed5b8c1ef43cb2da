// The station from the directions that it reads to three known points.
#include "APPS/Fieldor/measurements/windows/NewPointWindow.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    return OutcomeOf(ResectedPoint(task.Setup(), {task.Point(1), task.Point(2), task.Point(3)},
                                   {task.Number("F1"), task.Number("F2"), task.Number("F3")}),
                     "X4", "Y4");
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& t = window.Ms;
    TaskSketch sketch(szkic, t);
    szkic.SetPen(Qt::DotLine);
    const TaskValues task = window.HeaderValues();
    const auto station = task.Point(4);
    for (const int known : {1, 2, 3}) {
        sketch.Line(known, 4);
        const QString direction = t[u'F' + QString::number(known)].DisplayText();
        if (const auto to = task.Point(known); station && to)
            szkic.OpisKierunku(station->X, station->Y, to->X, to->Y, direction, UnitOfAngles(task.Setup()));
    }
    window.DrawPoints(szkic);
    szkic.SetPen(Qt::SolidLine);
}

const TaskDescription kWcieciew = {
    .window = "TFWcieciew",
    .code = "WCW",
    .caption = "Wcięcie wstecz",
    .menu = "&Wcięcie wstecz",
    .calcCaption = "&Oblicz",
    .header = {{"Osnowa i pomiar",
                {{"N1", "Punkt 1", kPoint},
                 {"N2", "Punkt 2", kPoint},
                 {"N3", "Punkt 3", kPoint},
                 {"F1", "Kier.1", kAngle},
                 {"F2", "Kier.2", kAngle},
                 {"F3", "Kier.3", kAngle}}}},
    .lines = {"N1 F1", "N2 F2", "N3 F3"},
    .computed = {{"X4"}, {"Y4"}, {"Mp", "mp"}},
    .compute = Compute,
    .results = {{"Nr1", "Pkt wcięty", "X4", "Y4", nullptr, "Mp"}},
    .noNumber = kNoNewNumber,
    .next = kNextIntersection,
    .list = {{"N1", "Pkt 1"}, {"N2", "Pkt 2"}, {"N3", "Pkt 3"}, {"Nr1", "Wynik"}},
    .report = {{"Punkt pomierzony metodą wcięcia wstecz (%s)", {"Nr1"}},
               {""},
               {"mp = %s", {"Mp"}},
               Framed("| NUMERY  PUNKTÓW      |    WSP. X    |    WSP. Y    |   KIERUNEK    |",
                      {{"|Pkt 1 %15s |%13s |%13s |%14s |", {"N1", "X1", "Y1", "F1"}},
                       {"|Pkt 2 %15s |%13s |%13s |%14s |", {"N2", "X2", "Y2", "F2"}},
                       {"|Pkt 3 %15s |%13s |%13s |%14s |", {"N3", "X3", "Y3", "F3"}},
                       {"|Wynik %15s |%13s |%13s |(Punkt wcinany)|", {"#Nr1", "X4", "Y4"}}},
                      "+----------------------+--------------+--------------+---------------|"),
               {""}},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known(kWcieciew);

}  // namespace
}  // namespace fieldor
