// links: fieldor_exchange_points
//
// How much an import of points costs beside storing them, and an export beside reading them. Ratios of one run; look
// at "ratio". "seconds" is the whole import of 100,000 lines.
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QTemporaryDir>
#include <chrono>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/exchange/points/PointText.h"
#include "APPS/Fieldor/exchange/points/PointTextImport.h"
#include "bench/Process.h"

using namespace fieldor;

namespace {

constexpr int kPoints = 100'000;

double Seconds(const auto& work) {
    const auto begin = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

struct EmptyJob {
    QTemporaryDir dir;
    TSetup setup;
    Job job{(CreateJobTables(dir.path()), dir.path())};
    Points points{job, setup};
};

std::vector<Punkt> ManyPoints() {
    std::vector<Punkt> points;
    for (int i = 1; i <= kPoints; ++i) points.push_back({QString::number(i), 5.5e6 + i, 7.5e6 + i, 100, "KOD"});
    return points;
}

// One command each, as the menu runs them.
double Store(EmptyJob& to, const std::vector<Punkt>& points) {
    return Seconds([&] {
        platform::Command command(to.job.Database());
        for (const Punkt& point : points) to.points.SavePkt(point);
        command.Commit();
    });
}

void Exchange(benchmark::State& state) {
    const std::vector<Punkt> points = ManyPoints();
    for (auto _ : state) {
        EmptyJob from, to;
        const double store = Store(from, points);
        QString text;
        const double write = Seconds([&] {
            text = PointFileText(from.job.Database(), from.setup, points, {"%s %s %s %s %s 3", "nxyhk"}).value();
        });
        const double import = Seconds([&] {
            platform::Command command(to.job.Database());
            platform::TextReader file(text);
            if (StorePoints(to.points, ReadPointFile(file, {"nxyhkq"}).points).count != kPoints) std::abort();
            command.Commit();
        });
        state.counters["ratio import"] = import / store;
        state.counters["ratio export"] = write / store;
        state.counters["seconds"] = import;
    }
}
BENCHMARK(Exchange)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QCoreApplication> process(argc, argv);
    process.Run();
}
