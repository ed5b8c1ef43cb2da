// links: fieldor_sketch_model
//
// What 100,000 objects of a sketch cost to draw, beside the same texts drawn by the painter alone, and how the time to
// add them grows with their number. Ratios of one run; look at "ratio".
#include <benchmark/benchmark.h>

#include <QGuiApplication>
#include <QImage>
#include <chrono>

#include "APPS/Fieldor/sketch/model/SketchDrawing.h"

using namespace fieldor;

namespace {

constexpr int kPoints = 50'000;

double Seconds(const auto& work) {
    const auto begin = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

struct Sketch {
    TSetup setup;
    T_Object_List objects;
    T_Viewport view{setup, 96, 96};
    SketchDrawing drawing{objects, view};
    QImage image{1000, 800, QImage::Format_RGB32};

    explicit Sketch(int points) {
        view.Resize(image.size());
        drawing.SetSzkic([=](SketchCalls& szkic) {
            for (int i = 0; i < points; ++i) szkic.Pkt(QString::number(i), 5.5e6 + i % 250, 6.5e6 + i / 250, 0, 1);
        });
    }
    void Draw() {
        QPainter painter(&image);
        objects.DrawObjects(painter, view);
    }
};

void DrawAll(benchmark::State& state) {
    Sketch sketch(kPoints);
    double all = 0, bare = 0;
    for (auto _ : state) {
        all += Seconds([&] { sketch.Draw(); });
        bare += Seconds([&] {
            QPainter painter(&sketch.image);
            for (int i = 0; i < kPoints; ++i) painter.drawText(QPointF(i % 1000, i / 1000 * 16), QString::number(i));
        });
    }
    state.counters["ratio"] = all / bare;
}
BENCHMARK(DrawAll)->Unit(benchmark::kMillisecond);

void DrawAHundredth(benchmark::State& state) {
    Sketch sketch(kPoints);
    const double all = Seconds([&] { sketch.Draw(); });
    sketch.view.Zoom(0.1);
    double part = 0;
    for (auto _ : state) part += Seconds([&] { sketch.Draw(); });
    state.counters["ratio"] = part / state.iterations() / all;
}
BENCHMARK(DrawAHundredth)->Unit(benchmark::kMillisecond);

void AddTenTimesAsMany(benchmark::State& state) {
    double few = 0, many = 0;
    for (auto _ : state) {
        few += Seconds([] { Sketch sketch(kPoints / 10); });
        many += Seconds([] { Sketch sketch(kPoints); });
    }
    state.counters["ratio"] = many / few;
}
BENCHMARK(AddTenTimesAsMany)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication app(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
