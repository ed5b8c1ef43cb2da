// A new point from its distances to two known ones and the angle between them, adjusted.
#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/measurements/windows/NewPointWindow.h"

namespace fieldor {
namespace {

CombinedSights SightsOf(const TaskValues& task) {
    return {task.OrZero("F1"), task.OrZero("F2"), task.Number("F4"),
            task.Number("F3"), task.OrZero("X4"), task.OrZero("Y4")};
}

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    const BasePoints base = BaseOf(task);
    const CombinedSights sights = SightsOf(task);
    const auto found = CombinedIntersection(task.Setup(), base, sights);
    if (!found) return std::unexpected(found.error());
    const auto correction = [&](double measured, const PointXY& to) {
        return measured - GroundDistXY(task.Setup(), to.X, to.Y, found->point.X, found->point.Y);
    };
    return TaskOutcome{{"X3", found->point.X},
                       {"Y3", found->point.Y},
                       {"Dx", found->mx},
                       {"Dy", found->my},
                       {"mp", found->mp()},
                       {"dl", correction(sights.toLeft, *base.left)},
                       {"dp", correction(sights.toRight, *base.right)}};
}

// Also while the distances don't fit it.
TaskOutcome MeasuredAngle(const TaskValues& task) {
    if (!task.Number("F3")) return {};
    return {{"Kat", RadToAngle(task.Setup(), AngleBetween(task.Setup(), SightsOf(task)))}};
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    TaskSketch sketch(szkic, window.Ms);
    sketch.Line(1, 3, u"F1");
    sketch.Line(2, 3, u"F2");
    sketch.AngleAt(3, 1, 2, u"Kat");
    window.DrawPoints(szkic);
}

const TaskDescription kWcieciem = {
    .window = "TFWcieciem",
    .code = "WCM",
    .caption = "Wcięcie kombinowane",
    .menu = "&Wcięcie kombinowane",
    .calcCaption = "&Oblicz",
    .header = {{"Osnowa, patrząc z punktu wcinanego",
                {{"N1", "Punkt lewy", kPoint},
                 {"N2", "Punkt prawy", kPoint},
                 {"F1", "Odl.lewa"},
                 {"F2", "Odl.prawa"},
                 {"F4", "Kier. lewy", kAngle},
                 {"F3", "Kier. prawy", kAngle},
                 {"X4", "Błąd boku"},
                 {"Y4", "Błąd kąta", kAngle}}}},
    .lines = {"N1 F1 F4", "N2 F2 F3", "Dx Dy mp"},
    .defaults = {{"X4", 0.02}, {"Y4", 0.002}},
    .computed =
        {{"X3"}, {"Y3"}, {"Kat", "Wyliczony kąt:", kAngle}, {"Dx", "mx"}, {"Dy", "my"}, {"mp", "mp"}, {"dl"}, {"dp"}},
    .compute = Compute,
    .anyway = MeasuredAngle,
    .results = {{"Nr1", "Pkt wcięty", "X3", "Y3", nullptr, "mp"}},
    .noNumber = kNoNewNumber,
    .next = kNextIntersection,
    .list = {{"N1", "Pkt.lewy"}, {"N2", "Pkt.prawy"}, {"Nr1", "Wynik"}},
    .report = {{"Punkt pomierzony metodą wcięcia kombinowanego kątowo-liniowego (%s)", {"Nr1"}},
               {"Błędy pomiaru: boku: %s  kąta: %s", {"X4", "Y4"}},
               {"Poprawki boków po wyrównaniu: dl = %s dp = %s", {"dl", "dp"}},
               {"Błędy współrzędnych po wyrównaniu: mx = %s my = %s mp=%s", {"Dx", "Dy", "mp"}},
               {""},
               Framed("| NUMERY  PUNKTÓW |   WSP. X    |   WSP. Y    |ODLEGŁOŚĆ | KIERUNEK |",
                      {{"|Lewy  %10s |%12s |%12s |%9s |%9s |", {"N1", "X1", "Y1", "F1", "F4"}},
                       {"|Prawy %10s |%12s |%12s |%9s |%9s |", {"N2", "X2", "Y2", "F2", "F3"}},
                       {"|Wynik %10s |%12s |%12s |          |          |", {"#Nr1", "X3", "Y3"}}},
                      "+-------------------------------------------------------------------+"),
               {""}},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known(kWcieciem);

}  // namespace
}  // namespace fieldor
