// links: cad_exchange cad_standin_testing
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <sys/resource.h>

#include <QCoreApplication>

#include "COMMON/CAD/exchange/EntityTransfer.h"
#include "COMMON/CAD/model/Document.h"
#include "COMMON/CAD/standin/testing/TestHost.h"
#include "bench/Process.h"

// Related objects go into the stand-in. Ten times as many may take twelve times as long.
namespace {

using namespace cad;

// Lines, each with a height symbol and a text.
Ref<CmDocument> Drawing(int count) {
    const auto document = CmDocument::Create();
    ICadModelEntities& space = *document->Get_ModelSpace();
    for (int i = 0; i + 2 < count; i += 3) {
        const TCadPoint3D p{7'500'000.0 + i % 1000 * 10, 5'500'000.0 + i / 1000 * 10};
        const QString line = u"L%1"_qs.arg(i), symbol = u"S%1"_qs.arg(i);
        space.Add3DPoly(std::array{p, TCadPoint3D{p.X + 5, p.Y + 3}})->Set_Handle(line);
        space.Item(i)->Set_XDataString(u"KOD=SUPW;rodzajPunkt="_qs + symbol);
        space.InsertBlock(p, u"SUPS01"_qs, 1, 1, 1, 0)->Set_Handle(symbol);
        space.AddText(u"w110"_qs, p, 1.5)->Set_XDataString(u"LINK="_qs + line);
    }
    return document;
}

long PageFaults() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_minflt;
}

void Transfer(benchmark::State& state, const standin::Road& road) {
    const standin::TestHost host(road);
    const auto document = Drawing(state.range(0));
    malloc_trim(0);  // else a small run lives in the pages that a large one before it has paid for
    const long before = PageFaults();
    for (auto _ : state)
        if (!CadInsertEntitiesWithRelations(document->Get_ModelSpace())) state.SkipWithError("the transfer failed");
    state.counters["pages an object"] = double(PageFaults() - before) / state.range(0);
}

void Sizes(benchmark::internal::Benchmark* run) {
    run->Arg(10'000)->Arg(100'000)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(Transfer, Acad, standin::kAcad)->Apply(Sizes);
BENCHMARK_CAPTURE(Transfer, Icad, standin::kIcad)->Apply(Sizes);
BENCHMARK_CAPTURE(Transfer, Ustn8, standin::kUstn8)->Apply(Sizes);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QCoreApplication> process(argc, argv);
    process.Run();
}
