// links: fieldor_stations_windows
//
// "Oblicz" in the windows of a station with 10,000 pickets, from the click until the points are on the disk and the
// grid is painted again. Each must take less than a second.
#include <benchmark/benchmark.h>

#include <QAbstractButton>
#include <QApplication>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "bench/Process.h"

using namespace fieldor;
using namespace Qt::StringLiterals;

namespace {

constexpr int kPickets = 10'000;

// Its pickets are read in, and none is computed yet.
struct Station {
    QTemporaryDir dir;
    Session session;
    std::unique_ptr<TaskWindow> window;

    Station() {
        platform::SetProgramFolder(dir.path());
        CreateJobTables(dir.path());
        session.OpenJob(dir.path());
        session.Setup().kolizja = kOverwrite;
        session.Setup().nr_strefy = kSystem2000;
        session.Setup().Refrakcja = true;
        session.Points().SavePkt({u"S"_s, 5550000, 7500000, 200});
        session.Points().SavePkt({u"N"_s, 5550300, 7500100, 203});
        window.reset(&dynamic_cast<TaskWindow&>(*OpenWindow(session, nullptr, u"TFTachim"_s)));
        platform::Guard([this] { ReadIn(); });
        QApplication::processEvents();
    }

    void ReadIn() {
        platform::Table &header = window->Ms, &rows = window->Dt;
        header[u"N1"].Set(u"S"_s);
        header[u"F1"].Set(1.55);
        header[u"N2"].Set(u"N"_s);
        header.Post();
        window->DuringExport = true;
        for (int i = 1; i <= kPickets; ++i) {
            rows.Append();
            rows[u"Nr"].Set(QString::number(i) + u",KT"_s);
            rows[u"F1"].Set(i * 0.0399);
            rows[u"F2"].Set(10 + i % 290 * 1.01);
            rows[u"F3"].Set(97 + i % 60 * 0.1);
            rows[u"F4"].Set(1.8);
            rows.Post();
        }
        window->DuringExport = false;
    }

    void Compute() {
        window->findChild<QAbstractButton*>(u"SBCalc"_s)->click();
        QApplication::processEvents();
    }

    int PicketsAbove(double H) {
        platform::Statement& count = session.Database().Sql("select count(*) from POINTS where MP > 0 and H > ?1");
        count.Bind(1, H).Step();
        const int pickets = int(count.Integer(0));
        count.Reset();
        return pickets;
    }
};

void NewPoints(benchmark::State& state) {
    Station station;
    for (auto _ : state) station.Compute();
    if (station.PicketsAbove(0) != kPickets) state.SkipWithError("not all points were stored");
}

// The instrument's height and the orientation were wrong, so every row and every point changes.
void OverOldPoints(benchmark::State& state) {
    Station station;
    station.Compute();
    station.window->Ms[u"F1"].Set(1001.55);
    station.window->Ms[u"F2"].Set(12.3456);
    for (auto _ : state) station.Compute();
    if (station.PicketsAbove(1000) != kPickets) state.SkipWithError("not all points were moved");
}

// As an instrument has recorded it.
struct Recorded {
    struct Willing : platform::Prompts {
        Answer OnAsk(const QString&, Buttons, Icon) override { return Answer::Yes; }
        void OnTell(const QString&, Icon) override {}
        std::optional<QString> OnInput(const QString&, const QString&, const QString&) override { return {}; }
        std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return {}; }
    } user;
    QTemporaryDir dir;
    Session session;
    std::unique_ptr<TaskWindow> window;

    Recorded() {
        platform::Prompts::Use(&user);
        platform::SetProgramFolder(dir.path());
        CreateJobTables(dir.path());
        session.OpenJob(dir.path());
        session.Setup().kolizja = kOverwrite;
        session.Points().SavePkt({u"S"_s, 5550000, 7500000, 200});
        session.Points().SavePkt({u"N"_s, 5550300, 7500100, 203});
        auto& job = session.Database();
        job.Execute("insert into MASTER (ID, Type, N1, F1, Typ1, Typ2) values (1, 'STN', 'S', 1.55, 0, 0)");
        job.Execute("insert into DETAIL (Master, Nr, Type, F1, F3) values (1, 'N', 1, 0, 100)");
        job.Execute(
            "insert into DETAIL (Master, Nr, Nr1, Type, F1, F2, F3, F4) with recursive n(i) as (select 1 union all "
            "select i + 1 from n where i < " +
            QByteArray::number(kPickets) +
            ") select 1, i, 'KT', 0, i * 0.0399, 10 + i % 290 * 1.01, 97 + i % 60 * 0.1, 1.8 from n");
        window.reset(dynamic_cast<TaskWindow*>(OpenFormByType(session, nullptr, u"STN"_s, 1)));
        QApplication::processEvents();
    }
    ~Recorded() { platform::Prompts::Use(nullptr); }

    void Compute() {
        window->findChild<QAbstractButton*>(u"SBCalc"_s)->click();
        QApplication::processEvents();
    }
};

void RecordedPoints(benchmark::State& state) {
    Recorded station;
    if (state.range(0)) station.Compute();
    if (state.range(0)) station.window->Ms[u"F1"].Set(1001.55);
    for (auto _ : state) station.Compute();
    platform::Statement& count = station.session.Database().Sql("select count(*) from POINTS where MP > 0 and H > ?1");
    count.Bind(1, state.range(0) ? 1000.0 : 0.0).Step();
    if (count.Integer(0) != kPickets) state.SkipWithError("not all points were stored");
    count.Reset();
}

void Once(benchmark::internal::Benchmark* run) {
    run->Iterations(1)->Repetitions(5)->DisplayAggregatesOnly()->UseRealTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK(NewPoints)->Apply(Once);
BENCHMARK(OverOldPoints)->Apply(Once);
BENCHMARK(RecordedPoints)->ArgName("overOld")->Arg(0)->Arg(1)->Apply(Once);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QApplication> process(argc, argv);
    process.Run();
}
