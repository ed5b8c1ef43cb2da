// links: gis_transform
// Points converted at once beside the same points one by one, and a choice of systems that was made before.
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QTemporaryDir>
#include <chrono>

#include "COMMON/GisCommons/transform/Transformation.h"
#include "COMMON/Misc/projections/ProjectionsFile.h"
#include "bench/Process.h"

namespace {

constexpr int kPoints = 100'000;

double Seconds(const auto& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void Convert(benchmark::State& state, const QString& name) {
    std::vector<gis::MapPoint> points;
    for (int i = 0; i < kPoints; ++i) points.push_back({500000 + i % 1000 * 100.0, 400000 + i / 1000 * 100.0});
    std::vector<gis::GeoPoint> places(kPoints);
    double single = 0, together = 0, first = 0, again = 0;
    for (auto _ : state) {
        std::optional<gis::Transformation> way;
        first += Seconds([&] { way = gis::Transformation::Between(name, name); });
        again += Seconds([&] { way = gis::Transformation::Between(name, name); });
        single += Seconds([&] {
            for (const auto& p : points) benchmark::DoNotOptimize(way->SourceToGeographic(p.X, p.Y));
        });
        together += Seconds([&] { way->SourceToGeographic(points, places); });
    }
    state.counters["one by one / together"] = single / together;
    state.counters["s for 1000000"] = together / double(state.iterations()) * 1e6 / kPoints;
    state.counters["first choice / next"] = first / again;
}
BENCHMARK_CAPTURE(Convert, national, QStringLiteral("1992"))->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Convert, database, QStringLiteral("mine"))->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QCoreApplication> process(argc, argv);
    const QTemporaryDir home;
    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
    misc::ProjectionsFile file;
    file.Entries.push_back({{.Name = QStringLiteral("mine"),
                             .Proj4definition = QStringLiteral(
                                 "+proj=tmerc +lat_0=0 +lon_0=19 +k=0.9993 +x_0=500000 +y_0=-5300000 +ellps=GRS80 "
                                 "+towgs84=0,0,0,0,0,0,0 +units=m +no_defs")},
                            {}});
    QDir(home.path()).mkpath(QStringLiteral("Halvane/Projections"));
    if (!file.Write(home.filePath(QStringLiteral("Halvane/Projections/Projections.csv")))) return 1;
    process.Run();
}
