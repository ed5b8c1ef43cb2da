// links: pointra_commands pointra_window
//
// Pointra's window with 100,000 and with 1,000,000 points, worked by its menu, until the result is painted. Opening
// should take at most 6 times as long as BareNumbers and stay below 600 MB, transforming half as long as Cs2cs, and a
// million at most 15 times as long as 100,000.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <QtWidgets>
#include <charconv>
#include <random>

#include "APPS/Pointra/sketch/SketchWindow.h"
#include "APPS/Pointra/window/MainWindow.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/TextFile.h"
#include "bench/Process.h"

using namespace pointra;

namespace {

struct Agreeing : platform::Prompts {
    void OnTell(const QString& text, Icon) override { qFatal("%s", qUtf8Printable(text)); }
    Answer OnAsk(const QString&, Buttons, Icon) override { return Answer::Ok; }
    std::optional<QString> OnInput(const QString&, const QString&, const QString&) override { return {}; }
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return {}; }
};

// A point for every 100 m², in no order; some numbers occur twice. Without `named`: only X, Y and H.
QString PointFile(int count, bool named = true) {
    const QString path = QDir::home().filePath(QString("points%1-%2.txt").arg(count).arg(named));
    if (QFile::exists(path)) return path;
    std::mt19937 random(1);
    std::uniform_real_distribution<double> along(0, 10 * std::sqrt(count));
    QByteArray text;
    for (int i = 0; i < count; ++i) {
        if (named) text += QByteArray::number(random() % (count * 20)) + ' ';
        for (const double base : {5796000, 7483000}) text += QByteArray::number(base + along(random), 'f', 3) + ' ';
        text += QByteArray::number(100 + i % 9000 / 1e3, 'f', 3) + (named ? " OSP\r\n" : "\n");
    }
    Must(platform::WriteFile(path, text));
    return path;
}

void BareNumbers(benchmark::State& state) {
    const QString path = PointFile(state.range());
    for (auto _ : state) {
        QFile file(path);
        file.open(QIODevice::ReadOnly);
        const QByteArray text = file.readAll();
        for (const char* at = text.begin(); at < text.end(); ++at) {
            double value = 0;
            at = std::from_chars(at, text.end(), value).ptr;
            benchmark::DoNotOptimize(value);
        }
    }
}

void Cs2cs(benchmark::State& state) {
    const QString path = PointFile(state.range(), false);
    for (auto _ : state) {
        QProcess cs2cs;
        cs2cs.setStandardOutputFile(QProcess::nullDevice());
        cs2cs.start("cs2cs", {"-f", "%.2f", "EPSG:2178", "EPSG:2180", path});
        if (!cs2cs.waitForFinished(-1)) state.SkipWithError("cs2cs is not installed");
    }
}

void Measure(benchmark::State& state, void (*work)(TPnMain&)) {
    for (auto _ : state) {
        state.PauseTiming();
        auto main = std::make_unique<TPnMain>();
        main->FormShow();
        const QString path = PointFile(state.range());
        if (work) main->DbLoadGeoPntBase(path, false);
        QApplication::processEvents();
        state.ResumeTiming();
        work ? work(*main) : main->OpenChosenFile(path, false);
        QApplication::processEvents();
        state.PauseTiming();
        main.reset();
        state.ResumeTiming();
    }
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peakMB"] = usage.ru_maxrss / 1024;
}

void GiveWithDialog(TPnMain& main, const char* item, std::function<void(QWidget&)> fill) {
    QTimer::singleShot(0, [fill] {
        QWidget& dialog = *QApplication::activeModalWidget();
        fill(dialog);
        dialog.findChild<QPushButton*>("ButtonOK")->click();
    });
    main.Item(item).trigger();
}

void Transform(TPnMain& main) {
    GiveWithDialog(main, "MenuItemTransform",
                   [](QWidget& dialog) { dialog.findChild<QComboBox*>("ComboBoxDstCS")->setCurrentText("1992"); });
}
void Sort(TPnMain& main) { main.Item("MenuItemSort").trigger(); }
void Duplicates(TPnMain& main) {
    GiveWithDialog(main, "MenuItemCheckPoints", [](QWidget&) {});
}
void Near(TPnMain& main) {
    GiveWithDialog(main, "MenuItemCheckPoints", [](QWidget& dialog) {
        dialog.findChild<QRadioButton*>("RadioButtonCheckCoord")->click();
        dialog.findChild<QLineEdit*>("ValEditCheckCoordDist")->setText("0,5");
    });
}
void DeleteEverySecond(TPnMain& main) {
    main.Item("MenuItemEverySecond").trigger();
    main.Item("MenuItemDeleteSelected").trigger();
}
void Sketch(TPnMain& main) {
    main.ToggleSketch();
    main.Sketch()->grab();
}

void Sizes(benchmark::internal::Benchmark* b) {
    b->Arg(100'000)->Arg(1'000'000)->Iterations(3)->Unit(benchmark::kMillisecond);
}

BENCHMARK(BareNumbers)->Apply(Sizes);
BENCHMARK_CAPTURE(Measure, Open, nullptr)->Apply(Sizes);
BENCHMARK(Cs2cs)->Arg(1'000'000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Measure, Transform, Transform)->Apply(Sizes);
BENCHMARK_CAPTURE(Measure, Sort, Sort)->Apply(Sizes);
BENCHMARK_CAPTURE(Measure, Duplicates, Duplicates)->Apply(Sizes);
BENCHMARK_CAPTURE(Measure, Near, Near)->Apply(Sizes);
BENCHMARK_CAPTURE(Measure, DeleteEverySecond, DeleteEverySecond)->Apply(Sizes);
BENCHMARK_CAPTURE(Measure, Sketch, Sketch)->Apply(Sizes);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QApplication> process(argc, argv);
    platform::SetProgramFolder(QApplication::applicationDirPath() + "/../bin");
    Agreeing user;
    platform::Prompts::Use(&user);
    process.Run();
}
