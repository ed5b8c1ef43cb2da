// Points set out on a clothoid.
#include "APPS/Fieldor/areas/routes/windows/SettingOutWindow.h"
#include "APPS/Fieldor/areas/routes/windows/TurnWindow.h"

namespace fieldor {
namespace {

std::optional<PointXY> ComputeClothoidPoint(const TaskValues& task, double chainage, double offset) {
    const auto clothoid = ClothoidOf(task);
    if (!clothoid) return {};
    const PointXY start = *task.Point(1);
    return clothoid->PointAt(
        {std::abs(chainage - task.OrZero("F4")), GroundToGridDist(task.Setup(), offset, start.X, start.Y)});
}

constexpr SettingOut kClothoid = {.chainages = {"F3", "F4"},
                                  .pointAt = ComputeClothoidPoint,
                                  .length = [](const TaskValues& task) { return task.OrZero("F1"); },
                                  .tooLong = "Przekroczono długość klotoidy"};

const TaskDescription kKloto = {
    .window = "TFKloto",
    .code = "KLO",
    .caption = "Tyczenie punktów na klotoidzie",
    .menu = "&Klotoida",
    .header = {{"Klotoida",
                {{"N1", "Początek klotoidy", kPoint},
                 {"N2", "Kierunek stycznej", kPoint},
                 {"F1", "Długość klotoidy"},
                 {"F2", "Promień krzywizny w końcu klotoidy"},
                 {"F3", "Krok bieżącej"},
                 {"F4", "Kilometraż początku klotoidy"},
                 kClothoidTurn}}},
    .starts = {"N1", "N2"},
    .defaults = {{"Typ1", 0}},
    .compute = CheckClothoid,
    .rows = kSettingOutRows,
    .rowNumber = "Nr",
    .rowPoint = kRoutePoint,
    .list = {{"N1", "Pkt.pocz"}, {"N2", "Styczna"}},
    .buttons = {kOffsetPoints},
    .report = ClothoidReport("Obliczenie punktów na klotoidzie"),
    .draw = DrawClothoid,
};
const KnownWindow kThis = Known<TurnWindow<SettingOutOf<kClothoid>, DoubtAboutClothoid>>(kKloto);

}  // namespace
}  // namespace fieldor
