// links: gis_kernel proj
#include "COMMON/GisCommons/kernel/Bulk.h"

#include <benchmark/benchmark.h>
#include <proj.h>

#include <chrono>
#include <random>

// A million points, converted here and by PROJ on one core. Each line shows how many times as fast we are, and the
// greatest difference between the results in millimetres.
using namespace gis;

namespace {

constexpr char k1992[] = "+proj=tmerc +lon_0=19 +k=0.9993 +x_0=500000 +y_0=-5300000 +ellps=GRS80";
constexpr char k1992To2000[] =
    "+proj=pipeline +step +inv +proj=tmerc +lon_0=19 +k=0.9993 +x_0=500000 +y_0=-5300000 +ellps=GRS80 "
    "+step +proj=tmerc +lon_0=21 +k=0.999923 +x_0=7500000 +ellps=GRS80";

const PlaneSystem& System1992() { return *FindPlaneSystem("1992"); }
const PlaneSystem& System2000() { return *FindPlaneSystem("2000/7"); }

std::vector<GeoPoint> Places() {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> latitude(49, 54.9), longitude(14.1, 24.2);
    std::vector<GeoPoint> places(1000000);
    for (GeoPoint& p : places) p = {latitude(random), longitude(random)};
    return places;
}

// As PROJ takes and gives them: east before north, angles in radians.
struct Columns {
    std::vector<double> x, y;
    double metres = 1;  // in a unit

    explicit Columns(const std::vector<MapPoint>& points) {
        for (const MapPoint& p : points) x.push_back(p.Y), y.push_back(p.X);
    }
    explicit Columns(const std::vector<GeoPoint>& points) : metres(6.4e6) {
        for (const GeoPoint& p : points)
            x.push_back(double(FromDegrees(p.longitude))), y.push_back(double(FromDegrees(p.latitude)));
    }
    double GreatestDifference(const Columns& other) const {
        double greatest = 0;
        for (std::size_t i = 0; i < x.size(); ++i)
            greatest = std::max({greatest, std::abs(x[i] - other.x[i]), std::abs(y[i] - other.y[i])});
        return greatest * metres;
    }
};

template <class Work>
double Seconds(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

template <class To, class From, class Ours>
void Race(benchmark::State& state, const std::vector<From>& points, Ours ours, const char* definition,
          PJ_DIRECTION direction) {
    PJ* projection = proj_create(PJ_DEFAULT_CTX, definition);
    std::vector<To> results(points.size());
    double own = 0, theirs = 0, difference = 0;
    for (auto _ : state) {
        own += Seconds([&] { ours(points, results); });
        Columns c(points);
        theirs += Seconds([&] {
            proj_trans_generic(projection, direction, c.x.data(), sizeof(double), c.x.size(), c.y.data(),
                               sizeof(double), c.y.size(), nullptr, 0, 0, nullptr, 0, 0);
        });
        difference = std::max(difference, Columns(results).GreatestDifference(c));
    }
    proj_destroy(projection);
    state.counters["times_as_fast"] = theirs / own;
    state.counters["difference_mm"] = difference * 1000;
    if (!(difference < 1e-4)) state.SkipWithError("the results differ");
}

std::vector<MapPoint> Map1992() {
    const std::vector<GeoPoint> places = Places();
    std::vector<MapPoint> map(places.size());
    Wgs84ToMap(System1992(), places, map);
    return map;
}

void From1992To2000(benchmark::State& state) {
    const auto ours = [](auto& points, auto& results) { ConvertMap(System1992(), System2000(), points, results); };
    Race<MapPoint>(state, Map1992(), ours, k1992To2000, PJ_FWD);
}
void From1992ToWgs84(benchmark::State& state) {
    const auto ours = [](auto& points, auto& results) { MapToWgs84(System1992(), points, results); };
    Race<GeoPoint>(state, Map1992(), ours, k1992, PJ_INV);
}
void FromWgs84To1992(benchmark::State& state) {
    const auto ours = [](auto& points, auto& results) { Wgs84ToMap(System1992(), points, results); };
    Race<MapPoint>(state, Places(), ours, k1992, PJ_FWD);
}
BENCHMARK(From1992To2000)->Unit(benchmark::kMillisecond);
BENCHMARK(From1992ToWgs84)->Unit(benchmark::kMillisecond);
BENCHMARK(FromWgs84To1992)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
