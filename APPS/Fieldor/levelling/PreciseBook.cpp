#include "APPS/Fieldor/levelling/PreciseBook.h"

namespace fieldor {
namespace {

using Reading = std::optional<double>;

Reading Less(Reading a, Reading b) { return a && b ? Reading(*a - *b) : Reading(); }
Reading Mean(Reading a, Reading b) { return a && b ? (*a + *b) / 2 : a ? a : b; }

}  // namespace

std::optional<double> PreciseRow::Difference(double unitsPerMetre) const {
    const Reading mean = Mean(Less(back, ahead), Less(back2, ahead2));
    return mean ? Reading(*mean / unitsPerMetre) : mean;
}

std::optional<double> PreciseRow::SeriesDifference(double unitsPerMetre) const {
    const Reading difference = Less(Less(back2, ahead2), Less(back, ahead));
    return difference ? Reading(*difference / unitsPerMetre) : difference;
}

std::optional<double> UnitsPerMetre(std::optional<double> resolution) {
    constexpr double units[] = {100000, 200000, 20000, 10000, 1000};
    const int i = int(resolution.value_or(-1));
    return i >= 0 && i < int(std::size(units)) ? std::optional(units[i]) : std::nullopt;
}

double AllowedMisclosure(int stations, std::optional<double> resolution) {
    const bool precise = resolution == 0 || resolution == 1;
    return std::sqrt(stations * (precise ? 50 : 100) / 1000.0) * (precise ? 4 : 20) / 1000;
}

std::vector<std::optional<double>> SeriesDifferences(const std::vector<PreciseRow>& rows, double unitsPerMetre) {
    std::vector<std::optional<double>> differences;
    PreciseRow station;
    for (PreciseRow row : rows) {
        if (row.IsSide())  // read like a forward sight
            row = {row.nr, station.back, row.side, {}, station.back2, row.side2, {}};
        else if (row.back || row.back2)
            station = row;
        differences.push_back(row.SeriesDifference(unitsPerMetre));
    }
    return differences;
}

std::expected<LevelSights, RowFault> SightsOf(const std::vector<PreciseRow>& rows, double unitsPerMetre) {
    LevelSights sights(rows.size());
    const PreciseRow* station = nullptr;
    int stations = 0;
    for (int i = 0; i < int(rows.size()); ++i) {
        const PreciseRow& row = rows[i];
        if (row.IsSide()) {
            const auto difference =
                station ? Mean(Less(station->back, row.side), Less(station->back2, row.side2)) : Reading();
            if (!difference) return std::unexpected(RowFault{i, QStringLiteral("Brak odczytu wstecz")});
            sights[i] = {stations - 1, false, *difference / unitsPerMetre};
        } else if (const auto difference = row.Difference(unitsPerMetre)) {
            sights[i] = {stations++, true, *difference};
            station = &row;
        } else if (row.back || row.ahead || row.back2 || row.ahead2) {
            if (row.back || row.back2)
                return std::unexpected(RowFault{i, QStringLiteral("Brak odczytu w przód"),
                                                row.back ? precise_row::kAhead : precise_row::kAhead2});
            return std::unexpected(RowFault{i, QStringLiteral("Brak odczytu wstecz"),
                                            row.ahead ? precise_row::kBack : precise_row::kBack2});
        }
    }
    return sights;
}

}  // namespace fieldor
