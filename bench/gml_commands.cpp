// links: morvel_exchange cad_bridge_windows
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <unistd.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QProcess>

#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/exchange/GmlExchange.h"
#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/CAD/bridge/State.h"
#include "COMMON/CAD/bridge/windows/BridgeSession.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "bench/GeneratedMap.h"
#include "bench/Process.h"

// Morvel's import and export of GML as the user gives them, with the stand-in running as a program beside it. Ten times
// as many objects may take twelve times as long, in under 1 GB. "CPU" is Morvel's alone; "unseen s" is the longest time
// in which the progress was not shown and the work could not be stopped.
namespace {

using namespace generated_map;

struct Host {
    const char *Product, *Option;
};

class Process {
public:
    explicit Process(qint64 id) : fFolder("/proc/" + QString::number(id) + '/') {}

    double Seconds() const {
        const QStringList fields = Read("stat").section(')', -1).split(' ');
        return (fields.value(12).toDouble() + fields.value(13).toDouble()) / sysconf(_SC_CLK_TCK);
    }
    int PeakMegabytes() const { return Read("status").section("VmHWM:", 1).section("kB", 0, 0).toInt() / 1024; }
    void ForgetPeak() const {
        if (QFile file(fFolder + "clear_refs"); file.open(QIODevice::WriteOnly)) file.write("5");
    }

private:
    QString Read(const char* name) const {
        QFile file(fFolder + name);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QString();
    }
    const QString fFolder;
};

class User : public platform::Prompts, public platform::Progress::Display {
public:
    User() { Use(this); }
    ~User() override { Use(nullptr); }

    double LongestUnseen = 0;
    QStringList Told;

private:
    void Begin() override { fSinceSeen.start(); }
    void End() override { Look(); }
    bool Show(const platform::Progress&) override {
        Look();
        return true;
    }
    void Look() { LongestUnseen = std::max(LongestUnseen, fSinceSeen.restart() / 1000.0); }

    void OnTell(const QString& text, Icon) override { Told << text; }
    Answer OnAsk(const QString& question, Buttons, Icon) override { return Told << question, Answer::No; }
    std::optional<QString> OnInput(const QString&, const QString&, const QString&) override { return {}; }
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return {}; }

    QElapsedTimer fSinceSeen;
};

// Morvel beside a host with an empty drawing.
class Desk {
public:
    explicit Desk(const Host& host) {
        fHost.start(STANDIN_PROGRAM, {"--as", host.Product});
        if (!fHost.waitForReadyRead()) qFatal("The stand-in does not start.");
        ChangeBridge().DialogsAllowed = false;
        CadApplyCommandLine({host.Option});
        fWorkspace.LoadConfiguration(QFileInfo("APPS/Morvel/program/Mapa zasadnicza 500 '2021.cfg").absoluteFilePath())
            .value();
    }
    ~Desk() {
        fHost.kill();
        fHost.waitForFinished();
    }

    // `told`: all that the user should be told or asked.
    void Measure(benchmark::State& state, const QStringList& told, const std::function<void()>& command) {
        const Process own(getpid()), host(fHost.processId());
        malloc_trim(0);
        own.ForgetPeak();
        host.ForgetPeak();
        fUser.LongestUnseen = 0;
        const double before = host.Seconds();
        for (auto _ : state) command();
        state.counters = {{"peak MB", own.PeakMegabytes()},
                          {"host MB", host.PeakMegabytes()},
                          {"host CPU s", host.Seconds() - before},
                          {"unseen s", fUser.LongestUnseen}};
        for (const TEntityError& entry : ExchangeReport::The().EntList()) fUser.Told << entry.Desc;
        if (fUser.Told != told) state.SkipWithError(qUtf8Printable("told: " + fUser.Told.mid(0, 3).join(' ')));
    }

private:
    QProcess fHost;
    User fUser;
    BridgeSession fBridge;
    Workspace fWorkspace;
};

int MembersIn(const QString& path) {
    QFile file(path);
    int count = 0;
    for (file.open(QIODevice::ReadOnly); !file.atEnd();) count += file.readLine().count("</gml:featureMember>");
    return count;
}

void Import(benchmark::State& state, const Host& host) {
    const QString path = FileOf(state.range());
    Desk(host).Measure(state, {}, [&] { ImportGml(path); });
}

void Export(benchmark::State& state, const Host& host) {
    const QString path = FileOf(state.range()), written = kFolder.filePath("out.gml");
    Desk desk(host);
    ImportGml(path);
    desk.Measure(state, {"Eksport GML: Zakończono."},
                 [&] { ExportGml({.Path = written, .Bases = ",GESUT,BDOT500,"}); });
    if (MembersIn(written) != MembersIn(path)) state.SkipWithError("objects were lost or added");
}

void Sizes(benchmark::internal::Benchmark* run) {
    run->Arg(10'000)->Arg(100'000)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
}

constexpr Host kAcad{"acad", "/cad:12"}, kUstn8{"ustn8", "/cad:2"};
BENCHMARK_CAPTURE(Import, Acad, kAcad)->Apply(Sizes);
BENCHMARK_CAPTURE(Export, Acad, kAcad)->Apply(Sizes);
BENCHMARK_CAPTURE(Import, Ustn8, kUstn8)->Apply(Sizes);
BENCHMARK_CAPTURE(Export, Ustn8, kUstn8)->Apply(Sizes);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QApplication> process(argc, argv);
    platform::SetProgramFolder(kFolder.path());
    QFile::copy("COMMON/Misc/projections/program/Projections.csv", kFolder.filePath("Projections.csv"));
    process.Run();
}
