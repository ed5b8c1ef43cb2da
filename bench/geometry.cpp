// links: cad_geometry
#include "COMMON/CAD/geometry/OffsetPolyline.h"
#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/Polygonizer.h"

#include <benchmark/benchmark.h>

#include <cmath>

// Every line shows its size; the last lines (BigO, RMS) tell whether the time grows faster than n log n.
using namespace cad;

namespace {

constexpr TCadPoint3D kOrigin{5500000, 7500000};

// The boundaries of square parcels, one segment each, drawn parcel by parcel.
std::vector<std::pair<TCadPoint3D, TCadPoint3D>> LooseBoundaries(std::int64_t count) {
    const int side = int(std::sqrt(count / 2.0));
    constexpr double kParcel = 31.57;
    const auto corner = [&](int x, int y) { return TCadPoint3D{x * kParcel, y * kParcel}.Add(kOrigin); };
    std::vector<std::pair<TCadPoint3D, TCadPoint3D>> segments;
    for (int x = 0; x <= side; ++x)
        for (int y = 0; y <= side; ++y) {
            if (y < side) segments.emplace_back(corner(x, y), corner(x, y + 1));
            if (x < side) segments.emplace_back(corner(x + 1, y), corner(x, y));
        }
    return segments;
}

// A winding road, its edges a metre apart from vertex to vertex.
TCadPoint3DArray Road(std::int64_t count) {
    TCadPoint3DArray left, right;
    for (int i = 0; i < count / 2; ++i) {
        const TCadPoint3D center = TCadPoint3D{i * 1.0, 40 * std::sin(i * 0.02)}.Add(kOrigin);
        const double across = std::atan(0.8 * std::cos(i * 0.02)) + 1.5707963267948966;
        left.push_back(TCadPoint3D{3 * std::cos(across), 3 * std::sin(across)}.Add(center));
        right.push_back(TCadPoint3D{-3 * std::cos(across), -3 * std::sin(across)}.Add(center));
    }
    left.insert(left.end(), right.rbegin(), right.rend());
    return left;
}

void Polygons(benchmark::State& state) {
    const auto segments = LooseBoundaries(state.range(0));
    for (auto _ : state) {
        TNvPolygonizer builder;
        for (const auto& [from, to] : segments) builder.AddVector(from, to);
        builder.CreatePolygons();
        if (builder.ResultPolygonsList().empty()) state.SkipWithError("no polygons");
    }
    state.SetComplexityN(state.range(0));
}

void Offset(benchmark::State& state) {
    const auto road = Road(state.range(0));
    for (auto _ : state)
        if (!OffsetPolyline(road, true, 1)) state.SkipWithError("no parallel");
    state.SetComplexityN(state.range(0));
}

void CentreLine(benchmark::State& state) {
    const auto road = Road(state.range(0));
    for (auto _ : state)
        if (TPointListTools::ComputeCenterLine(road).Count() == 0) state.SkipWithError("no centre line");
    state.SetComplexityN(state.range(0));
}

void Sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(10000)->Arg(100000)->Arg(200000)->Unit(benchmark::kMillisecond)->Complexity(benchmark::oNLogN);
}

}  // namespace

BENCHMARK(Polygons)->Apply(Sizes);
BENCHMARK(Offset)->Apply(Sizes);
BENCHMARK(CentreLine)->Apply(Sizes);
BENCHMARK_MAIN();
