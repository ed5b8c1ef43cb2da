// links: cad_standin_testing GTest::gtest
// The attribute texts of many elements, written in one batch.
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QTemporaryDir>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/standin/testing/TestHost.h"
#include "bench/Process.h"

namespace {

using namespace cad;

// Touching memory for the first time costs more than the writing. A small batch would find its pages left by the case
// before it, and a large one would not.
void GiveBackFreeMemory() {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}

void WriteBatch(benchmark::State& state, const standin::Road& road, int textSize) {
    const QTemporaryDir folder;
    standin::TestHost host(road);
    host.Save(folder.filePath("plan.dgn"));
    const QString text = u"KOD=BUBD;LINK=12;OPIS="_qs.leftJustified(textSize, u'x');
    QStringList handles, texts;
    for (int i = 0; i < state.range(0); ++i) {
        const standin::Ref point = host.drawing.Add("POINT", {{10, standin::ValueOf({1.0 * i, 2})}});
        handles << (Bridge().IsUstn() ? QString::number(point->handle) : point->Handle());
        texts << text;
    }
    GiveBackFreeMemory();
    for (auto _ : state)
        if (CadWriteElementsXData(kXDataAppName, handles, texts) != 1) state.SkipWithError("not written");
}

void Sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(10'000)->Arg(100'000)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(WriteBatch, acad, standin::kAcad, 300)->Apply(Sizes);
BENCHMARK_CAPTURE(WriteBatch, ustn, standin::kUstn8, 300)->Apply(Sizes);
BENCHMARK_CAPTURE(WriteBatch, sidecar, standin::kUstn8, kLongestXDataText + 1)->Apply(Sizes);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QCoreApplication> process(argc, argv);
    process.Run();
}
