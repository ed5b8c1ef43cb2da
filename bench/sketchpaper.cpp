// links: fieldor_sketch_tools
//
// What a step of the mouse costs while it drags or zooms a sketch of 100,000 objects, beside drawing all of them.
// Ratios of one run; look at "ratio".
#include <benchmark/benchmark.h>

#include <QApplication>
#include <chrono>

#include "APPS/Fieldor/sketch/model/SketchDrawing.h"
#include "APPS/Fieldor/sketch/tools/SketchPaper.h"

using namespace fieldor;

namespace {

double Seconds(const auto& work) {
    const auto begin = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

void DragAndZoom(benchmark::State& state) {
    TSetup setup;
    T_Object_List objects;
    T_Viewport view(setup, 96, 96);
    SketchPaper paper(objects, view);
    paper.resize(1000, 800);
    SketchDrawing(objects, view).SetSzkic([](SketchCalls& szkic) {
        for (int i = 0; i < 50'000; ++i) szkic.Pkt(QString::number(i), 5.5e6 + i % 250, 6.5e6 + i / 250, 0, 1);
    });
    double steps = 0, all = 0;
    for (auto _ : state) {
        all += Seconds([&] {
            paper.ValidateObjects();
            paper.Picture();
        });
        steps += Seconds([&] {
            paper.MovePicture(5, 5);
            paper.grab();
        });
        steps += Seconds([&] {
            view.Zoom(state.iterations() % 2 ? 1.25 : 0.8);
            paper.ValidateObjects();
            paper.grab();
        });
    }
    state.counters["ratio"] = steps / 2 / all;
}
BENCHMARK(DragAndZoom)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication app(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
