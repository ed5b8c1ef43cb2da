#pragma once
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

namespace fieldor {

// A calculation with rows: points by direction and distance from a station, oriented to the north.
inline TaskOutcome PolarPoint(const TaskValues& header, const TaskValues& row) {
    const auto station = header.Point(1);
    const auto distance = row.Number("F2");
    if (!station || !distance) return {};
    const double az = row.AngleOrZero("F1").Radians();
    return {{"X", station->X + *distance * std::cos(az)}, {"Y", station->Y + *distance * std::sin(az)}};
}

inline const TaskDescription kPolar = {
    .window = "TFTachim",
    .code = "TAH",
    .caption = "Biegunowe",
    .menu = "&Biegunowe",
    .header = {{"Stanowisko",
                {{"N1", "Stanowisko", kPointXYH}, {"F1", "Wys. instr.", kHeight}, {"Typ2", "Bez H", kCheck}}}},
    .compute = [](const TaskValues& header) -> std::expected<TaskOutcome, QString> {
        if (!header.Point(1)) return std::unexpected(QStringLiteral("Brak współrzędnych stanowiska "));
        return TaskOutcome();
    },
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
             {"F1", "Kier.Hz", kAngle},
             {"F2", "Odległ."},
             {"F4", "Hcelu", kHeight},
             {"X", "X", kDist, true},
             {"Y", "Y", kDist, true}},
    .computeRow = PolarPoint,
    .rowNumber = "Nr",
    .rowPoint = TaskResult{"Nr", "", "X", "Y"},
    .inherit = {"F4"},
    .list = {{"N1", "Stanowisko"}},
    .report = {{"Stanowisko:$%s", {"N1"}}, kReportGrid},
};

// The header of a levelling line.
inline const TaskDescription kLevelling = {
    .window = "TFNiwelTech",
    .code = "NWT",
    .caption = "Niwelacja",
    .menu = "&Niwelacja",
    .header = {{"Repery",
                {{"N1", "Reper pocz.", kBenchmark},
                 {"H1", "H Pocz.", kHeight},
                 {"N2", "Reper końc.", kBenchmark},
                 {"H2", "H Końc.", kHeight}}}},
    .first = "H1",
};

struct PolarWindow : TaskFixture {
    PolarWindow() {
        [[maybe_unused]] static const KnownWindow known[] = {Known(kPolar), Known(kLevelling)};
        AddPoints({{"1", 100, 200, 50}, {"2", 300, 400}});
    }
};

}  // namespace fieldor
