// Known points as chainages and offsets from a circular arc.
#include <numbers>

#include "APPS/Fieldor/areas/routes/windows/RouteBase.h"
#include "APPS/Fieldor/areas/routes/windows/RoutePickets.h"
#include "APPS/Fieldor/areas/routes/windows/SteppedWindow.h"
#include "APPS/Fieldor/areas/routes/windows/TurnWindow.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

// The offset is positive outside the circle, whichever way the arc turns.
TaskOutcome Project(const TaskValues& task, const TaskValues& row) {
    const auto base = RouteBaseOf(task);
    const auto X = row.Number("X"), Y = row.Number("Y");
    if (!base || !X || !Y) return {{"F1", {}}, {"F2", {}}};
    const auto arc = AlignmentElement::Arc(base->first, base->second, TurnOf(task));
    const double along = arc.Project({*X, *Y}).along * base->length / base->planeLength;
    const double fromCentre = GroundDistXY(task.Setup(), base->first.X, base->first.Y, *X, *Y);
    return {{"F1", task.OrZero("F2") + along}, {"F2", fromCentre - base->length}};
}

const TaskDescription kOkragRzut = {
    .window = "TFOkragRzut",
    .code = "RZL",
    .caption = "Rzutowanie punktów na  łuk kołowy",
    .menu = "&Łuk",
    .header = {{"Łuk",
                {{"N1", "Środek okręgu", kPoint},
                 {"N2", "Początek łuku", kPoint},
                 {"F2", "Kilometraż punktu pocz."},
                 kArcTurn}}},
    .defaults = {{"Typ1", 0}},
    .computed = {{"R"}},
    .compute = CheckArc,
    .rows = WithOffsetsOutside(kProjectedRows),
    .computeRow = Project,
    .rowNumber = "Nr",
    .rowsKnown = true,
    .list = {{"N1", "Środek"}, {"N2", "Pkt.pocz"}},
    .report = {{"Rzutowanie punktów na łuk kołowy"},
               {"Środek okręgu: $%5s  $X=%7s $Y=%7s", {"N1", "X1", "Y1"}},
               {"Początek łuku: $%5s  $X=%7s $Y=%7s", {"N2", "X2", "Y2"}},
               {"Promień łuku:  %s", {"R"}},
               {.text = "Kilometraż początku łuku: %s", .columns = {"F2"}, .when = HasStartChainage<'2'>},
               kArcOffsets,
               kReportGrid},
    .draw = DrawArc,
};

QString DoubtAboutWay(TaskWindow& window) {
    const QString turn = DoubtAboutArc(window);
    const auto arc = ArcOfRoute(window.Ms.Data(), window.HeaderValues());
    if (!turn.isEmpty() || !arc || arc->direction >= 0) return turn;
    return QStringLiteral("Kilometraż trasy od tego punktu maleje, a bieżące rosną. Podaj drugi koniec łuku");
}

class TFOkragRzut : public TurnWindow<TaskWindow, DoubtAboutWay> {
    using TurnWindow::TurnWindow;

    // Beyond the arc of a route, the circle is not its axis.
    TaskOutcome CalcRow(const TaskValues& task, const TaskValues& row) override {
        constexpr double kRounding = 0.05;
        TaskOutcome projected = Project(task, row);
        const auto chainage = projected[0].second;
        const auto arc = ArcOfRoute(Ms.Data(), task);
        if (!arc || !chainage) return projected;
        const double along = *chainage - task.OrZero("F2");
        const double circle = 2 * std::numbers::pi * RouteBaseOf(task)->length;  // one just before the start ends it
        if (along > arc->length + kRounding && along < circle - kRounding) projected[1].second.reset();
        return projected;
    }
};
const KnownWindow kThis = Known<TFOkragRzut>(kOkragRzut);

}  // namespace
}  // namespace fieldor
