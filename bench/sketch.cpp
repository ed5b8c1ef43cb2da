// links: fieldor_sketch_model
//
// A sketch of 100,000 objects on a canvas of 1920 × 1080 pixels, with all layers shown. It should be built in under
// 1 s, drawn after any zoom in under 100 ms, and searched under the mouse in under 1 ms.
//
// Map 0: 50,000 points 4 metres apart, with their numbers. Map 1: points 12 metres apart with numbers, each with two
// sides and their lengths, an angle and its value. Map 2: 100,000 heights 4 metres apart. "zoom" is
// terrain per paper in percent; 0 shows the whole sketch.
#include <benchmark/benchmark.h>

#include <QGuiApplication>
#include <QImage>
#include <random>

#include "APPS/Fieldor/sketch/model/SketchDrawing.h"
#include "bench/Process.h"

using namespace fieldor;
using namespace Qt::StringLiterals;

namespace {

// Rows and columns, shaken so that no two sides have the same direction.
std::vector<PointXY> Scattered(int count, int columns, double step) {
    std::mt19937 random;
    std::uniform_real_distribution shake(-step / 4, step / 4);
    std::vector<PointXY> points;
    for (int i = 0; i < count; ++i)
        points.push_back({5.5e6 + i / columns * step + shake(random), 6.5e6 + i % columns * step + shake(random)});
    return points;
}

void Points(SketchCalls& szkic) {
    for (int i = 0; const auto& [X, Y] : Scattered(50'000, 250, 4)) szkic.Pkt(QString::number(++i), X, Y, 0, 1);
}

void Survey(SketchCalls& szkic) {
    constexpr int kColumns = 125, kPoints = 12'500;
    const std::vector<PointXY> points = Scattered(kPoints + kColumns, kColumns, 12);
    for (int i = 0; i < kPoints; ++i) {
        const PointXY &p = points[i], &north = points[i + kColumns];
        const PointXY east = (i + 1) % kColumns ? points[i + 1] : PointXY{p.X, p.Y + 12};
        szkic.Pkt(QString::number(i), p.X, p.Y, 0, i % 2);
        szkic.SetPen(i % 4 ? Qt::SolidLine : Qt::DotLine);
        for (const PointXY& to : {north, east})
            szkic.Line(p.X, p.Y, to.X, to.Y, QString::number(DistXY(p.X, p.Y, to.X, to.Y), 'f', 2));
        szkic.Luk(p.X, p.Y, north.X, north.Y, east.X, east.Y, u"100.1234"_s);
    }
}

void Heights(T_Object_List& objects) {
    for (const auto& [X, Y] : Scattered(100'000, 350, 4))
        objects.Add(std::make_unique<T_Text>(X, Y, platform::Angle(), T_Text::Background::Plain, FontSetup(),
                                             u"101.23"_s, kDrawing, 0));
}

struct Sketch {
    TSetup setup;
    T_Object_List objects;
    T_Viewport view{setup, 96, 96};
    QImage image{1920, 1080, QImage::Format_RGB32};

    explicit Sketch(int map) {
        view.Resize(image.size());
        view.OpisyOn = true;
        if (map == 2) {
            Heights(objects);
            view.SetAllObjects(objects);
        } else {
            SketchDrawing(objects, view).SetSzkic(map == 0 ? Points : Survey);
        }
    }
    void ZoomTo(int percent) {
        if (percent > 0) view.Zoom(percent / 100.0 / view.Enlargement());
    }
    void Draw() {
        image.fill(Qt::white);
        QPainter painter(&image);
        objects.DrawObjects(painter, view);
    }
};

void Build(benchmark::State& state) {
    for (auto _ : state) state.counters["objects"] = Sketch(state.range(0)).objects.Count();
}
BENCHMARK(Build)->ArgName("map")->DenseRange(0, 1)->Unit(benchmark::kMillisecond);

void Redraw(benchmark::State& state) {
    Sketch sketch(state.range(0));
    sketch.ZoomTo(state.range(1));
    for (auto _ : state) {
        sketch.view.Zoom(0.9999);  // no letter has been drawn at this size yet
        sketch.Draw();
    }
}
// Beyond 266 the descriptions are too small; below 166 their letters are shaped one by one; beyond 100 numbers give way
// to each other.
BENCHMARK(Redraw)
    ->ArgNames({"map", "zoom"})
    ->ArgsProduct({{0, 1, 2}, {0, 500, 260, 160, 99, 25, 1}})
    ->Unit(benchmark::kMillisecond);

// What the pointer and a snapping tool ask at one position, together.
void HitAndSnap(benchmark::State& state) {
    Sketch sketch(state.range(0));
    sketch.ZoomTo(state.range(1));
    sketch.Draw();
    std::mt19937 random;
    for (auto _ : state) {
        const QPointF at(random() % 1920, random() % 1080);
        benchmark::DoNotOptimize(sketch.objects.FindItem(sketch.view, at));
        benchmark::DoNotOptimize(sketch.objects.Snap_Free_Point(sketch.view, at));
        benchmark::DoNotOptimize(sketch.objects.Near<T_Line>(sketch.view, at));
    }
}
BENCHMARK(HitAndSnap)->ArgNames({"map", "zoom"})->ArgsProduct({{0, 1}, {0, 99}})->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QGuiApplication> process(argc, argv);
    process.Run();
}
