// links: fieldor_terrain gmp mpfr
#include <CGAL/Delaunay_triangulation_2.h>
#include <CGAL/Exact_predicates_inexact_constructions_kernel.h>
#include <CGAL/Projection_traits_xy_3.h>
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <numbers>

#include "APPS/Fieldor/areas/terrain/TerrainModel.h"
#include "PLATFORM/system/Random.h"

// VolumeOfAll takes no longer than VolumeByCgal, finds the same, and needs less than 200 MB.
// Each of the two passes of VolumeInBoundary takes at most twice as long. Editor/50000 takes at most 15 times
// as long as Editor/5000.
using namespace fieldor;
using namespace fieldor::terrain;

namespace {

constexpr int kMillion = 1000000;

TerrainPoint Ground(double x, double y) {
    return {5796000 + x, 7483000 + y, 9 + 4 * std::sin(x / 70) * std::cos(y / 50)};
}

std::vector<TerrainPoint> Scattered(std::int64_t count) {
    platform::Random random(1);
    std::vector<TerrainPoint> points(count);
    for (TerrainPoint& p : points) {
        const double x = 1000 * random.Uniform();
        p = Ground(x, 1000 * random.Uniform());
    }
    return points;
}

void Measure(benchmark::State& state, const Ring& ogr) {
    TTriangulation T{Scattered(kMillion)};
    std::string label;
    for (auto _ : state) {
        if (!PrepareSurface(T, ogr)) state.SkipWithError("no surface");
        label = std::to_string(IterateVolume(T, ogr).vol) + " m3";
    }
    state.SetLabel(label);
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peak MB"] = usage.ru_maxrss / 1024.0;
}

void VolumeOfAll(benchmark::State& state) { Measure(state, {}); }

void VolumeInBoundary(benchmark::State& state) {
    Ring ogr;
    for (int i = 0; i < 1000; ++i) {
        const double angle = i * std::numbers::pi / 500, radius = 400 + 80 * std::sin(9 * angle);
        ogr.push_back(Ground(500 + radius * std::cos(angle), 500 + radius * std::sin(angle)));
    }
    Measure(state, ogr);
}

void VolumeByCgal(benchmark::State& state) {
    using Kernel = CGAL::Exact_predicates_inexact_constructions_kernel;
    std::vector<Kernel::Point_3> points;
    for (const TerrainPoint& p : Scattered(kMillion)) points.emplace_back(p.x, p.y, p.z);
    for (auto _ : state) {
        const CGAL::Delaunay_triangulation_2<CGAL::Projection_traits_xy_3<Kernel>> mesh(points.begin(), points.end());
        double volume = 0;
        for (const auto face : mesh.finite_face_handles()) {
            const auto &a = face->vertex(0)->point(), &b = face->vertex(1)->point(), &c = face->vertex(2)->point();
            volume += Turn({a.x(), a.y()}, {b.x(), b.y()}, {c.x(), c.y()}) * (a.z() + b.z() + c.z()) / 6;
        }
        state.SetLabel(std::to_string(volume) + " m3");
    }
}

// "Podział obszaru na trójkąty", then "Oblicz wszystko".
void Editor(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        T_Object_List model;
        for (const TerrainPoint& p : Scattered(state.range(0))) AddModelPoint(model, {"1", p.x, p.y, p.z}, "9.00", {});
        state.ResumeTiming();
        TTriangulation T = LoadModelIntoTriangulation(model).T;
        IterateVolume(T, {});
        AddConnections(model, SidesOf(T));
        LabelVolumes(model, T, {});
        if (!TrianglesFromConnections(T, model)) state.SkipWithError("connections cross");
        state.SetLabel(std::to_string(T.CountVolume({}).vol) + " m3");
        LabelVolumes(model, T, {});
    }
}

}  // namespace

BENCHMARK(VolumeOfAll)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(VolumeInBoundary)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(VolumeByCgal)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(Editor)->Arg(5000)->Arg(50000)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
