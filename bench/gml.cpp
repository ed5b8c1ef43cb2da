// links: morvel_gml
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <sys/resource.h>

#include <QCoreApplication>
#include <QProcess>

#include "APPS/Morvel/gml/GmlReader.h"
#include "bench/GeneratedMap.h"
#include "bench/Process.h"

// GML and the model, without a host. Read may take no longer than OgrInfo under "Time", which for ogrinfo is its
// processor time. The reader works on two threads, so this needs a quiet machine.
namespace {

using namespace generated_map;

Ref<CmEntities> Imported(const QString& path, bool isSource = false) {
    const auto map = std::make_shared<CmEntities>();
    ImportBaseMapGml(path, map, GmCreateImportRules(Templates()).rules, 1, 1, isSource, {}, kGmlNotDetectedYet, 500);
    return map;
}

rusage Usage(int who) {
    rusage usage;
    getrusage(who, &usage);
    return usage;
}

double SecondsOfChildren() {
    const rusage u = Usage(RUSAGE_CHILDREN);
    return u.ru_utime.tv_sec + u.ru_stime.tv_sec + (u.ru_utime.tv_usec + u.ru_stime.tv_usec) / 1e6;
}

// Else the small map would fit into memory that an earlier run has touched, and only the large one pay for new pages.
void StartCold() { malloc_trim(0); }

void Read(benchmark::State& state) {
    const QString path = FileOf(state.range());
    StartCold();
    for (auto _ : state) {
        TCadModelGmlReader reader(std::make_shared<CmEntities>());
        reader.gmlCsNotChecked = false;
        reader.ReadFile(path);
    }
}

void OgrInfo(benchmark::State& state) {
    const QString path = FileOf(state.range());
    for (auto _ : state) {
        const double before = SecondsOfChildren();
        QProcess process;
        process.start("ogrinfo", {"-ro", "-al", "-so", "-oo", "DOWNLOAD_SCHEMA=NO", path});
        if (!process.waitForFinished(-1) || process.exitCode() != 0) return state.SkipWithError("ogrinfo failed");
        state.SetIterationTime(SecondsOfChildren() - before);
    }
}

void Import(benchmark::State& state) {
    const QString path = FileOf(state.range());
    StartCold();
    for (auto _ : state) Imported(path);
    state.counters["peak MB"] = Usage(RUSAGE_SELF).ru_maxrss / 1024;
}

void Export(benchmark::State& state) {
    const auto map = Imported(FileOf(state.range()));
    StartCold();
    for (auto _ : state) Write(kFolder.filePath("out.gml"), map);
    state.counters["peak MB"] = Usage(RUSAGE_SELF).ru_maxrss / 1024;
}

void ExportDifference(benchmark::State& state) {
    const auto map = Imported(FileOf(state.range()));
    StartCold();
    for (auto _ : state) Write(kFolder.filePath("out.gml"), map, Imported(FileOf(state.range()), true));
    state.counters["peak MB"] = Usage(RUSAGE_SELF).ru_maxrss / 1024;
}

void Sizes(benchmark::internal::Benchmark* b) {
    b->Arg(10'000)->Arg(100'000)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK(Read)->Apply(Sizes);
BENCHMARK(OgrInfo)->Apply(Sizes)->UseManualTime();
BENCHMARK(Import)->Apply(Sizes);
BENCHMARK(Export)->Apply(Sizes);
BENCHMARK(ExportDifference)->Apply(Sizes);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QCoreApplication> process(argc, argv);
    process.Run();
}
