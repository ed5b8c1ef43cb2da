// links: fieldor_adjustment
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

#include "APPS/Fieldor/network/adjustment/Adjustment.h"
#include "APPS/Fieldor/network/adjustment/ApproxNetwork.h"

namespace {

using namespace fieldor;

// side x side points with directions to three neighbours of each and distances to two of them; a few are fixed.
struct Grid {
    NetworkPoints points;
    PlaneObservations observations;
    Grid(int side, bool shuffled);
};

Grid::Grid(int side, bool shuffled) {
    const auto nr = [&](int row, int column) { return QString::number(row * side + column); };
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column)
            points[nr(row, column)] = {nr(row, column),
                                       5e6 + 100 * row,
                                       6e6 + 110 * column + 7 * row,
                                       0,
                                       {},
                                       row % 20 == 0 && column % 20 == 0 ? 1 : -1};
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column) {
            const Punkt station = points[nr(row, column)];
            DirectionSet set{station.Nr, StanT{station, row * side + column + 1, {}}, {}};
            for (const auto& [down, right] : {std::pair{0, 1}, {1, 0}, {1, 1}}) {
                if (row + down == side || column + right == side) continue;
                const Punkt target = points[nr(row + down, column + right)];
                const double d = down && right ? 0 : DistPkt(station, target) + 0.002;
                set.directions.push_back({target.Nr,
                                          {},
                                          AzimuthPkt(station, target),
                                          Angle::FromRadians(2e-5),
                                          {station.Nr, target.Nr, d, 0.003}});
            }
            observations.sets.push_back(set);
        }
    if (shuffled) std::ranges::shuffle(observations.sets, std::mt19937(1));
}

void Adjust(benchmark::State& state) {
    const Grid grid(int(state.range(0)), state.range(1));
    const Network network = *BuildPlaneNetworkEquations({}, grid.observations, grid.points);
    for (auto _ : state) {
        const auto result = AdjustNetwork(network);
        if (!result) return state.SkipWithError("not solved");
        double sum = 0;
        for (const Network::Point& point : result->points) sum += AccuracyOf(result->factor.OfPair(point.yi), 1, 1).A;
        benchmark::DoNotOptimize(sum);
    }
    state.counters["points"] = double(state.range(0) * state.range(0));
}
// From two edges, a row after the other.
void Approximate(benchmark::State& state) {
    const Grid grid(int(state.range(0)), state.range(1));
    const int side = int(state.range(0));
    NetworkPoints known = grid.points;
    known.removeIf([side](NetworkPoints::iterator point) {
        const int place = point.key().toInt();
        return place >= side && place % side != side - 1;
    });
    for (auto _ : state)
        if (ApproxCoordinates({}, grid.observations, known).missing.size() >
            1)  // the far corner has two distances only
            state.SkipWithError("points are missing");
}
BENCHMARK(Approximate)
    ->ArgNames({"side", "shuffled"})
    ->Args({22, 0})
    ->Args({45, 0})
    ->Args({45, 1})
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

BENCHMARK(Adjust)
    ->ArgNames({"side", "shuffled"})
    ->Args({22, 0})
    ->Args({45, 0})
    ->Args({45, 1})
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

}  // namespace
BENCHMARK_MAIN();
