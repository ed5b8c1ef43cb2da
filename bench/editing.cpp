// links: morvel_exports cad_maptools morvel_testing
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QTemporaryDir>

#include "APPS/Morvel/base/testing/TestMorvel.h"
#include "APPS/Morvel/editing/Parcels.h"
#include "APPS/Morvel/editing/Searches.h"
#include "APPS/Morvel/editing/TextSpreading.h"
#include "APPS/Morvel/exports/EwMapa.h"
#include "APPS/Morvel/exports/Tango.h"
#include "COMMON/CAD/maptools/ElevationTexts.h"
#include "COMMON/CAD/standin/core/Shapes.h"
#include "PLATFORM/system/Shell.h"
#include "bench/Process.h"

// Morvel's commands for a whole drawing, from reading it in the stand-in to their result. Ten times as many entities
// may take fifteen times as long.
namespace {

using namespace cad::standin;

// Parcels side by side, each with its number and two heights that lie on each other.
void DrawMap(Drawing& drawing, int count) {
    const int side = int(std::sqrt(count / 4));
    for (int i = 0; i < count / 4; ++i) {
        const Point p{7'500'000.0 + i % side * 20, 5'500'000.0 + i / side * 20};
        drawing.Add("LWPOLYLINE", RectangleGroups(p, {p.x + 20, p.y + 20}))->Set(8, "EGDE");
        drawing.Add("TEXT", {{8, "EGDE_opis"}, {10, ValueOf({p.x + 5, p.y + 12})}, {40, 1.0}, {1, QString::number(i)}});
        for (int twice = 0; twice < 2; ++twice)
            drawing.Add("TEXT", {{8, "OTRN_opis"}, {10, ValueOf({p.x + 8, p.y + 5})}, {40, 1.0}, {1, "101.25"}});
    }
}

void Command(benchmark::State& state, const std::function<void(const QString& file)>& command) {
    morvel::TestMorvel morvel(kAcad);
    DrawMap(morvel.host.drawing, state.range(0));
    morvel.host.drawing.selection = morvel.host.drawing.entities;
    const QTemporaryDir folder;
    for (auto _ : state) command(folder.filePath("export"));
}

void Duplicates(const QString&) { morvel::SelectDuplicates({}, false); }
void Spreading(const QString&) { morvel::TextAutoMoveRun(false, true); }
void EwMapa(const QString& file) { morvel::EwMapaExport(file, "_"); }
void Tango(const QString& file) { morvel::TANGOExport(file, {}); }

void Areas(const QString&) {
    morvel::AreaOptions options{"EGDE", "EGDE_opis", true, false, "n1"};
    morvel::ComputeParcelAreas(options);
}

void Elevations(const QString&) {
    bool moveToHeight = false;
    const auto shift = [](double, double, double, QString& text, double&) {
        const auto changed = cad::ChangedElevation(text, {.Shift = 0.17}, {});
        if (changed) text = changed->Text;
        return changed.has_value();
    };
    cad::ChangeSelectedElevations(shift, false, moveToHeight, [] {});
}

void Sizes(benchmark::internal::Benchmark* run) {
    run->Arg(10'000)->Arg(100'000)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(Command, Duplicates, Duplicates)->Apply(Sizes);
BENCHMARK_CAPTURE(Command, Spreading, Spreading)->Apply(Sizes);
BENCHMARK_CAPTURE(Command, Areas, Areas)->Apply(Sizes);
BENCHMARK_CAPTURE(Command, Elevations, Elevations)->Apply(Sizes);
BENCHMARK_CAPTURE(Command, EwMapa, EwMapa)->Apply(Sizes);
BENCHMARK_CAPTURE(Command, Tango, Tango)->Apply(Sizes);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QCoreApplication> process(argc, argv);
    platform::UseLauncher([](auto&&...) { return true; });
    process.Run();
}
