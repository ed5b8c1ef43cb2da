// Known points as chainages and offsets from a clothoid.
#include "APPS/Fieldor/areas/routes/windows/RouteBase.h"
#include "APPS/Fieldor/areas/routes/windows/TurnWindow.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

TaskOutcome Project(const TaskValues& task, const TaskValues& row) {
    const auto clothoid = ClothoidOf(task);
    const auto X = row.Number("X"), Y = row.Number("Y");
    if (!clothoid || !X || !Y) return {{"F1", {}}, {"F2", {}}};
    const RoutePosition position = clothoid->Project({*X, *Y});
    // Beyond its ends, no offset leads to the point.
    constexpr double kRounding = 0.05;
    const PointXY back = clothoid->PointAt(position);
    const bool isBeside = DistXY(back.X, back.Y, *X, *Y) < kRounding;
    const double offset = GridToGroundDist(task.Setup(), position.offset, *X, *Y);
    return {{"F1", task.OrZero("F4") + position.along}, {"F2", isBeside ? std::optional(offset) : std::nullopt}};
}

// Whoever projects onto a clothoid that leaves an arc walks against the route.
std::vector<TaskReportLine> ProjectionReport() {
    std::vector<TaskReportLine> lines = ClothoidReport("Rzutowanie punktów na klotoidę");
    lines.insert(lines.end() - 1, {"Bieżące rosną od początku klotoidy ku łukowi"});  // before the grid
    return lines;
}

const TaskDescription kKlotoRzut = {
    .window = "TFKlotoRzut",
    .code = "RZK",
    .caption = "Rzutowanie punktów na  klotoidę",
    .menu = "&Klotoida",
    .header = {{"Klotoida",
                {{"N1", "Początek klotoidy", kPoint},
                 {"N2", "Kierunek stycznej", kPoint},
                 {"F1", "Długość klotoidy"},
                 {"F2", "Promień krzywizny w końcu klotoidy"},
                 {"F4", "Kilometraż początku klotoidy"},
                 kClothoidTurn}}},
    .defaults = {{"Typ1", 0}},
    .compute = CheckClothoid,
    .rows = kProjectedRows,
    .computeRow = Project,
    .rowNumber = "Nr",
    .rowsKnown = true,
    .list = {{"N1", "Pkt.pocz"}, {"N2", "Styczna"}},
    .report = ProjectionReport(),
    .draw = DrawClothoid,
};
const KnownWindow kThis = Known<TurnWindow<TaskWindow, DoubtAboutClothoid>>(kKlotoRzut);

}  // namespace
}  // namespace fieldor
