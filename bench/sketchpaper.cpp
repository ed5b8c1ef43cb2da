// links: fieldor_sketch_tools
//
// What one step of the mouse costs on a sketch of 100,000 objects, from the event to the painted window of 1000 × 800
// pixels. Fluid is what stays below 16 ms. The argument is the zoom: 1 shows all objects, 10 a hundredth of them.
#include <benchmark/benchmark.h>

#include "APPS/Fieldor/sketch/model/SketchDrawing.h"
#include "APPS/Fieldor/sketch/tools/ArrowTool.h"
#include "APPS/Fieldor/sketch/tools/LineTool.h"
#include "APPS/Fieldor/sketch/tools/SketchEdits.h"
#include "APPS/Fieldor/sketch/tools/testing/Hand.h"
#include "bench/Process.h"

using namespace fieldor;

namespace {

// 25,000 points 10 metres apart, each with its number, a line to its neighbour and the length of that.
struct Sketch : Hand {
    static constexpr PointXY kMiddle{5.5e6 + 625, 6.5e6 + 1000};  // on a line
    TSetup setup;
    T_Object_List objects;
    T_Viewport view{setup, 96, 96};
    SketchPaper paper{objects, view};
    int steps = 0;

    explicit Sketch(const benchmark::State& state) : Hand(&paper) {
        paper.resize(1000, 800);
        paper.show();
        view.OpisyOn = true;
        SketchDrawing(objects, view).SetSzkic([](SketchCalls& szkic) {
            for (int i = 0; i < 25'000; ++i) {
                const double X = 5.5e6 + i % 125 * 10, Y = 6.5e6 + i / 125 * 10;
                szkic.Pkt(QString::number(i), X, Y, 0, 1);
                szkic.Line(X, Y, X + 10, Y, "10.00");
            }
        });
        view.ZoomAt(1.0 / state.range(0), kMiddle.X, kMiddle.Y);
        paper.Use<ArrowTool>();
        Draw();
    }
    void Draw() {
        paper.ValidateObjects();
        QApplication::processEvents();
    }
    void Wander(Qt::MouseButton held) {
        ++steps;
        Mouse(QEvent::MouseMove, QPointF(450 + steps * 7 % 100, 350 + steps * 3 % 100), held);
        QApplication::processEvents();
    }
};

void Move(benchmark::State& state) {
    Sketch sketch(state);
    for (auto _ : state) sketch.Wander(Qt::NoButton);
}

void Snap(benchmark::State& state) {
    Sketch sketch(state);
    sketch.paper.Snap = SnapLevel::PointsAndLines;
    sketch.paper.Use<LineTool>().AddLinePoint(Sketch::kMiddle.X, Sketch::kMiddle.Y);
    for (auto _ : state) sketch.Wander(Qt::NoButton);
}

void DragAll(benchmark::State& state) {
    Sketch sketch(state);
    MarkObjects(sketch.objects, sketch.view, {0, 0, 1e7, 1e7});
    sketch.Mouse(QEvent::MouseButtonPress, sketch.Pixel(Sketch::kMiddle), Qt::LeftButton, Qt::ShiftModifier);
    sketch.Draw();
    for (auto _ : state) sketch.Wander(Qt::LeftButton);
}

void Pan(benchmark::State& state) {
    Sketch sketch(state);
    sketch.Mouse(QEvent::MouseButtonPress, {500, 400}, Qt::MiddleButton);
    for (auto _ : state) sketch.Wander(Qt::MiddleButton);
}

void Wheel(benchmark::State& state) {
    Sketch sketch(state);
    const double zoom = sketch.view.Enlargement();
    for (auto _ : state) {
        sketch.Wheel({500, 400}, sketch.view.Enlargement() < zoom ? 1 : -1);
        QApplication::processEvents();
    }
}

// Once after the view has come to rest, and after every edit.
void DrawAnew(benchmark::State& state) {
    Sketch sketch(state);
    for (auto _ : state) sketch.Draw();
}

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QApplication> process(argc, argv);
    for (const auto& [name, run] : {std::pair("Move", &Move),
                                    {"Snap", &Snap},
                                    {"DragAll", &DragAll},
                                    {"Pan", &Pan},
                                    {"Wheel", &Wheel},
                                    {"DrawAnew", &DrawAnew}})
        benchmark::RegisterBenchmark(name, run)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);
    process.Run();
}
