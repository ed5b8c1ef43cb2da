#include "APPS/Fieldor/levelling/StaffBook.h"

#include <span>

namespace fieldor {
namespace {

bool HasSights(const StaffStation& station) { return station.ahead >= 0 || !station.sides.empty(); }

// Those on which later heights depend.
std::span<const StaffStation> InnerStations(std::span<const StaffStation> stations) {
    while (!stations.empty() && !HasSights(stations.back())) stations = stations.first(stations.size() - 1);
    return stations.empty() ? stations : stations.first(stations.size() - 1);
}

}  // namespace

std::expected<std::vector<StaffStation>, RowFault> StationsOf(const std::vector<StaffRow>& rows) {
    std::vector<StaffStation> stations;
    for (int i = 0; i < int(rows.size()); ++i) {
        const StaffRow& row = rows[i];
        const bool opens = i == 0 && row.back;  // further down, a back sight comes after the row's forward sight
        if (opens) stations.push_back({*row.back});
        if (row.ahead || row.side) {
            if (stations.empty() || (row.ahead && stations.back().ahead >= 0)) {
                const bool isRowAStation = row.back && !stations.empty() && stations.back().ahead == 0;
                return std::unexpected(RowFault{
                    i, isRowAStation ? QStringLiteral("Odczyty wstecz i w przód w jednej linii są na ten sam punkt. "
                                                      "Pierwszy odczyt wstecz wpisz sam w pierwszej linii")
                                     : QStringLiteral("Brak odczytu wstecz")});
            }
            if (row.ahead)
                stations.back().ahead = i;
            else
                stations.back().sides.push_back(i);
        }
        if (row.back && !opens) stations.push_back({.back = *row.back, .backRow = i});
    }
    for (const StaffStation& station : InnerStations(stations))
        if (!HasSights(station))
            return std::unexpected(RowFault{station.backRow, QStringLiteral("Brak odczytu w przód")});
    return stations;
}

std::vector<int> StationsWithoutForwardSight(const std::vector<StaffStation>& stations) {
    std::vector<int> rows;
    for (const StaffStation& station : InnerStations(stations))
        if (station.ahead < 0) rows.push_back(station.backRow);
    return rows;
}

std::expected<LevelSights, RowFault> SightsOf(const std::vector<StaffRow>& rows) {
    const auto stations = StationsOf(rows);
    if (!stations) return std::unexpected(stations.error());
    LevelSights sights(rows.size());
    int passed = 0;
    for (const StaffStation& station : *stations) {
        for (int row : station.sides) sights[row] = {passed, false, (station.back - *rows[row].side) / 1000};
        if (station.ahead < 0) continue;
        sights[station.ahead] = {passed, true, (station.back - *rows[station.ahead].ahead) / 1000};
        ++passed;
    }
    return sights;
}

std::expected<std::vector<StaffRow>, RowFault> Reversed(const std::vector<StaffRow>& rows, const QString& start) {
    const auto stations = StationsOf(rows);
    if (!stations) return std::unexpected(stations.error());
    std::vector<StaffRow> reversed;  // built from its end
    QString behind = start;
    bool sharesRow = false;  // the turning point behind has both its readings in one
    for (const StaffStation& station : *stations) {
        const bool leadsOn = station.ahead >= 0;
        if (leadsOn && sharesRow)
            reversed.back() = {.nr = behind, .back = reversed.back().back, .ahead = station.back};
        else if (leadsOn)
            reversed.push_back({.nr = behind, .ahead = station.back});
        for (int row : station.sides) reversed.push_back({.nr = rows[row].nr, .side = rows[row].side});
        if (leadsOn)
            reversed.push_back({.back = rows[station.ahead].ahead});
        else if (!station.sides.empty())
            reversed.push_back({.back = station.back});
        if (leadsOn) behind = rows[station.ahead].nr;
        sharesRow = leadsOn && station.ahead > 0 && rows[station.ahead].back;
    }
    std::ranges::reverse(reversed);
    return reversed;
}

double HeightError(int station, std::optional<int> stations) {
    const int fromStart = station + 1;
    return 0.001 * (stations ? std::max(0, std::min(fromStart, *stations - fromStart)) : fromStart);
}

double AllowedMisclosure(double kilometres) { return 0.04 * std::sqrt(kilometres); }

StaffPair ReadingsFor(double dH, int reading) {
    const double higher = reading + std::abs(dH) * 1000;
    return dH < 0 ? StaffPair{double(reading), higher} : StaffPair{higher, double(reading)};
}

}  // namespace fieldor
