// links: fieldor_reports_windows fieldor_services_windows
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/reports/ReportWriter.h"
#include "APPS/Fieldor/core/reports/windows/ReportEditorWindow.h"
#include "PLATFORM/text/TextFile.h"
#include "bench/Process.h"

// A table of that many rows is written, shown in the editor and saved. The time should grow with the rows.
static void WriteShowSave(benchmark::State& state) {
    fieldor::TSetup setup;
    setup.DecimalSeparator = u'.';
    const fieldor::Formats formats(setup);
    fieldor::ReportWriter report(setup, formats);
    fieldor::TFEdytor edytor(
        setup, [] { return fieldor::TFEdytor::OpenJob(); }, nullptr);
    report.Desk = [&] { return &edytor; };
    const QTemporaryDir folder;
    for (auto _ : state) {
        report.ReportBegin();
        report.ReportLine(QStringLiteral("Wykaz współrzędnych"));
        report.ReportLine(QStringLiteral("|     Nr     |      X     |      Y     |     H    |  Kod | Uwagi |"));
        for (int i = 1; i <= state.range(0); ++i)
            report.ReportLineFmt(u"|%12s|%12.2f|%12.2f|%10.3f|%6s|%7s|",
                                 {QString::number(i), 5500000 + i * 0.37, 6500000 - i * 0.11, 100 + i * 0.001,
                                  QStringLiteral("G5"), QStringLiteral(" ")});
        report.ReportEnd();
        edytor.grab();
        if (!platform::WriteFile(folder.filePath(QStringLiteral("a.rtf")), edytor.Text().ToRtf()))
            state.SkipWithError("not saved");
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(WriteShowSave)->Arg(5000)->Arg(10000)->Arg(20000)->Unit(benchmark::kMillisecond)->Complexity(benchmark::oN);

int main(int argc, char** argv) {
    const BenchProcess<QApplication> process(argc, argv);
    process.Run();
}
