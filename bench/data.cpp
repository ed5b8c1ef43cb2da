// links: fieldor_points
// What the data layer costs beside bare prepared statements that do the same work in one transaction.
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QFile>
#include <QTemporaryDir>
#include <algorithm>
#include <chrono>
#include <random>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "bench/Process.h"

namespace {

using fieldor::Punkt;
using platform::Command;
using platform::Database;
using platform::Table;

constexpr int kPoints = 1'000'000, kLookUps = 200'000, kStored = 100'000, kRows = 10'000;
constexpr char kFind[] = "select X, Y, H, Code, Type from POINTS where NrNum=?1 and Nr=?2";
constexpr char kInsert[] = "insert into POINTS (NrNum, Nr, X, Y, H, Code, Type, DATA) values (?1,?2,?3,?4,?5,?6,0,?7)";

int MegabytesInUse() {
    QFile status(QStringLiteral("/proc/self/status"));
    if (!status.open(QIODevice::ReadOnly)) return 0;
    for (const QByteArray& line : status.readAll().split('\n'))
        if (line.startsWith("VmRSS")) return line.simplified().split(' ')[1].toInt() / 1024;
    return 0;
}

void InsertBare(sqlite3_stmt* s, int nr) {
    char text[16];
    const int size = snprintf(text, sizeof text, "%d", nr);
    sqlite3_bind_int(s, 1, nr);
    sqlite3_bind_text(s, 2, text, size, SQLITE_STATIC);
    for (int i = 3; i <= 5; ++i) sqlite3_bind_double(s, i, 5.5e6 + nr);
    sqlite3_bind_text(s, 6, "G", 1, SQLITE_STATIC);
    sqlite3_bind_text(s, 7, "2024-05-31", 10, SQLITE_STATIC);
    sqlite3_step(s);
    sqlite3_reset(s);
}

double FindBare(sqlite3_stmt* s, int nr) {
    char text[16];
    const int size = snprintf(text, sizeof text, "%d", nr);
    sqlite3_bind_int(s, 1, nr);
    sqlite3_bind_text(s, 2, text, size, SQLITE_STATIC);
    double sum = 0;
    if (sqlite3_step(s) == SQLITE_ROW) {
        for (int i = 0; i < 3; ++i) sum += sqlite3_column_double(s, i);
        sum += sqlite3_column_bytes(s, 3) + sqlite3_column_int(s, 4);
    }
    sqlite3_reset(s);
    return sum;
}

// One job of a million points for all.
struct BigJob {
    QTemporaryDir folder;
    std::unique_ptr<fieldor::Job> job;
    fieldor::TSetup setup;
    std::unique_ptr<fieldor::Points> points;
    int megabytes = 0;

    BigJob() {
        const int before = MegabytesInUse();
        fieldor::CreateJobTables(folder.path());
        {
            Database db(fieldor::JobFile(folder.path()));
            db.Sql("begin").Run();
            sqlite3_stmt* insert = db.Sql(kInsert).Handle();
            for (int i = 1; i <= kPoints; ++i) InsertBare(insert, i);
            db.Sql("commit").Run();
        }
        job = std::make_unique<fieldor::Job>(folder.path());
        points = std::make_unique<fieldor::Points>(*job, setup);
        Punkt point;
        for (int i = 1; i <= kPoints; i += 7) points->FindPkt(QString::number(i), point);
        megabytes = MegabytesInUse() - before;
    }
    Database& Db() { return job->Database(); }
    void Do(const char* sql) { Db().Execute(sql); }
};

BigJob& Big() {
    static BigJob big;
    return big;
}

template <class F>
double Milliseconds(F&& work) {
    const auto begin = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
}

// Both in turn, so that a busy machine slows both; the quickest run of each counts.
template <class Bare, class Ours>
void Compare(benchmark::State& state, Bare&& bare, Ours&& ours) {
    double bareTime = 1e9, ourTime = 1e9;
    for (auto _ : state) {
        bareTime = std::min(bareTime, Milliseconds(bare));
        ourTime = std::min(ourTime, Milliseconds(ours));
    }
    state.counters["bare_ms"] = bareTime;
    state.counters["ours_ms"] = ourTime;
    state.counters["ratio"] = ourTime / bareTime;
}

void LookUp(benchmark::State& state) {
    BigJob& big = Big();
    std::mt19937 random(1);
    std::vector<int> asked(kLookUps);
    for (int& nr : asked) nr = int(random() % kPoints) + 1;
    std::vector<QString> texts;
    for (int nr : asked) texts.push_back(QString::number(nr));
    Compare(
        state,
        [&] {
            big.Db().Sql("begin").Run();
            sqlite3_stmt* find = big.Db().Sql(kFind).Handle();
            double sum = 0;
            for (int nr : asked) sum += FindBare(find, nr);
            benchmark::DoNotOptimize(sum);
            big.Db().Sql("commit").Run();
        },
        [&] {
            Command command(big.Db());
            double sum = 0;
            for (const QString& nr : texts) {
                Punkt point;
                big.points->FindPkt(nr, point);
                sum += point.X + point.Y + point.H;
            }
            benchmark::DoNotOptimize(sum);
            command.Commit();
        });
    state.counters["job_MB"] = big.megabytes;
}

void Store(benchmark::State& state) {
    BigJob& big = Big();
    const int first = 3'000'000;
    const auto clean = [&] { big.Do("delete from POINTS where NrNum >= 3000000"); };
    double bareTime = 1e9, ourTime = 1e9;
    for (auto _ : state) {
        bareTime = std::min(bareTime, Milliseconds([&] {
                                big.Db().Sql("begin immediate").Run();
                                sqlite3_stmt* find = big.Db().Sql(kFind).Handle();
                                sqlite3_stmt* insert = big.Db().Sql(kInsert).Handle();
                                for (int i = first; i < first + kStored; ++i) {
                                    FindBare(find, i);
                                    InsertBare(insert, i);
                                }
                                big.Db().Sql("commit").Run();
                            }));
        clean();
        ourTime = std::min(ourTime, Milliseconds([&] {
                               Command command(big.Db());
                               for (int i = first; i < first + kStored; ++i)
                                   big.points->SavePkt({.Nr = QString::number(i), .X = 1, .Y = 2, .H = 3, .kod = "G"});
                               command.Commit();
                           }));
        clean();
    }
    state.counters["bare_ms"] = bareTime;
    state.counters["ours_ms"] = ourTime;
    state.counters["ratio"] = ourTime / bareTime;
}

// A window that shows the table: it reads what is in sight whenever it is told to.
struct Window : Table::Watcher {
    Table rows;
    explicit Window(Database& db) : rows(db, QStringLiteral("DETAIL")) {
        rows.SetRange(QStringLiteral("Master"), platform::Value(std::int64_t(1)));
        rows.Open();
        Watch(rows);
    }
    void Changed() override {
        for (int row = 0; row < 30; ++row) rows.Peek(row, [&] { benchmark::DoNotOptimize(rows[u"F1"].Number()); });
    }
};

void CalculateRows(benchmark::State& state) {
    Database& db = Big().Db();
    db.Execute("delete from DETAIL");
    db.Execute("insert into MASTER (ID, Type) values (1, 'TAH') on conflict do nothing");
    db.Execute(
        "with recursive n(i) as (select 1 union all select i + 1 from n where i < 10000) "
        "insert into DETAIL (ID, Master, Nr, F1, F2) select i, 1, i, i * 0.01, 50 from n");
    Window windows[] = {Window(db), Window(db), Window(db)};
    Table task(db, QStringLiteral("MASTER")), rows(db, QStringLiteral("DETAIL"));
    task.Open();
    task.GoTo(1);
    rows.SetMaster(task, QStringLiteral("Master"));
    for (const char* column : {"ID", "Master", "Nr", "F1", "F2", "X", "Y", "H"}) rows.Stored(column);
    rows.Calculated("mp");
    rows.CalcFields = [&] { rows[u"mp"].Set(0.01 * rows[u"F2"].Number().value_or(0)); };
    rows.Open();
    double round = 0;
    Compare(
        state,
        [&] {
            ++round;
            db.Sql("begin immediate").Run();
            sqlite3_stmt* read = db.Sql("select ID, Master, Nr, F1, F2, X, Y, H from DETAIL where rowid=?1").Handle();
            sqlite3_stmt* write = db.Sql("update DETAIL set X=?1, Y=?2, H=?3 where rowid=?4").Handle();
            for (int i = 1; i <= kRows; ++i) {
                sqlite3_bind_int(read, 1, i);
                sqlite3_step(read);
                const double f1 = sqlite3_column_double(read, 3), f2 = sqlite3_column_double(read, 4);
                benchmark::DoNotOptimize(sqlite3_column_text(read, 2));
                sqlite3_reset(read);
                sqlite3_bind_double(write, 1, f2 * std::cos(f1 + round));
                sqlite3_bind_double(write, 2, f2 * std::sin(f1 + round));
                sqlite3_bind_double(write, 3, f1 + round + 0.01 * f2);
                sqlite3_bind_int(write, 4, i);
                sqlite3_step(write);
                sqlite3_reset(write);
            }
            db.Sql("commit").Run();
        },
        [&] {
            ++round;
            Command command(db);
            for (rows.First(); !rows.Eof(); rows.Next()) {
                const double f1 = *rows[u"F1"].Number(), f2 = *rows[u"F2"].Number();
                rows.Edit();
                rows[u"X"].Set(f2 * std::cos(f1 + round));
                rows[u"Y"].Set(f2 * std::sin(f1 + round));
                rows[u"H"].Set(f1 + round + *rows[u"mp"].Number());
                rows.Post();
            }
            command.Commit();
            QCoreApplication::processEvents();  // the windows are painted
        });
}

BENCHMARK(LookUp)->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK(Store)->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK(CalculateRows)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QCoreApplication> process(argc, argv);
    process.Run();
}
