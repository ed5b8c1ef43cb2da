// links: fieldor_shell fieldor_measurements_windows fieldor_exchange_points_windows
//
// Commands over many rows and points, through their windows, in processor time.
//   Rows:        "ratio" is the time for 100,000 rows or points over that for 10,000; at most 12.
//   TextImport:  "ratio" is the import of 1,000,000 points over bare prepared statements that read, insert and index
//                them; at most 1.5. "peak_MB" is the memory of the whole program by then; under 250.
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <sys/resource.h>

#include <QApplication>
#include <QFile>
#include <QLineEdit>
#include <QTemporaryDir>
#include <QTimer>
#include <charconv>
#include <ctime>
#include <fstream>

#include "APPS/Fieldor/core/data/JobFolders.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "PLATFORM/data/LargeCache.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/GuiProgress.h"
#include "PLATFORM/ui/Look.h"
#include "bench/Process.h"

using namespace fieldor;
using platform::Form;
using platform::Prompts;

namespace {

double Seconds(const std::function<void()>& work) {
    const std::clock_t begin = std::clock();
    work();
    for (int round = 0; round < 2; ++round) QApplication::processEvents();  // tables tell, then windows paint
    return double(std::clock() - begin) / CLOCKS_PER_SEC;
}

// Says yes, and chooses one file.
struct User : Prompts {
    QString file;
    User() { Use(this); }
    ~User() override { Use(nullptr); }
    void OnTell(const QString& text, Icon icon) override {
        if (icon != Icon::Information) qFatal("%s", qUtf8Printable(text));
    }
    Answer OnAsk(const QString&, Buttons, Icon) override { return Answer::Yes; }
    std::optional<QString> OnInput(const QString&, const QString&, const QString& text) override { return text; }
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return QStringList(file); }
};

struct Program {
    QTemporaryDir dir;
    const bool isOwnFolder = (platform::SetProgramFolder(dir.path()), qputenv("HOME", dir.path().toUtf8()));
    User user;
    const platform::GuiProgress progress;
    Session session;
    TMainForm main{session};

    Program() {
        main.show();
        main.OpenJob(CreateJob(dir.path(), "obiekt").value());
    }
    // Lines "Nr X Y H" and `code`, in shuffled order.
    void WritePoints(std::int64_t count, const char* code) {
        user.file = dir.filePath("punkty.txt");
        std::ofstream file(user.file.toStdString());
        for (std::int64_t i = 0; i < count; ++i) {
            const std::int64_t nr = i * 618'041 % count + 1;
            file << nr << ' ' << 5780000 + nr % 9973 << ".25 " << 7490000 + nr % 9967 << ".75 101.125" << code << '\n';
        }
    }
    // In the next modal window.
    static void InDialog(std::function<void(QWidget&)> work) {
        QTimer::singleShot(0, [work] {
            auto* dialog = static_cast<Form*>(QApplication::activeModalWidget());
            work(*dialog);
            dialog->SetResult(platform::ModalResult::Ok);
        });
    }
    Form& OpenTask(const char* code, const QByteArray& columns, const QByteArray& values) {
        session.Database().Execute("insert into MASTER (ID, Type, " + columns + ") values (1, '" + code + "', " +
                                   values + ")");
        Form& window = *OpenFormByType(session, &main, code, 1);
        QApplication::processEvents();
        return window;
    }
    // Guards against timing a command that did nothing.
    void Expect(const char* table, std::int64_t rows) {
        platform::Query count(session.Database(), QByteArray("select count(*) as n from ") + table);
        count.Open();
        if (count.Integer(u"n") != rows) qFatal("%s has %lld rows", table, qlonglong(count.Integer(u"n")));
    }
};

double MassEntry(int rows) {
    Program p;
    p.session.Database().Execute("with recursive n(i) as (select 1 union all select i + 1 from n where i < " +
                                 QByteArray::number(rows) +
                                 ") insert into POINTS (NrNum, Nr, X, Y) select i, i, i, i % 1000 from n");
    Form& window = p.OpenTask("MBI", "N1, N2", "1, 2");
    p.InDialog([](QWidget& list) { list.findChild<QAbstractButton*>("IncAllBtn")->click(); });
    const double seconds = Seconds([&] { window.findChild<QAbstractButton*>("SBMas")->click(); });
    p.Expect("DETAIL", rows);
    return seconds;
}

double RowImport(int rows) {
    Program p;
    p.WritePoints(rows, "");
    Form& window = p.OpenTask("TRU", "Typ1, Typ2", "6, 5");
    const double seconds = Seconds([&] { window.findChild<QAction*>("ImportXYH1")->trigger(); });
    p.Expect("DETAIL", rows);
    return seconds;
}

// From the system 2000 to 1992, without rows: "Masowo" stores the points, "Do pliku" writes them.
double Conversion(Program& p, int points, const char* button) {
    p.session.Database().Execute("with recursive n(i) as (select 1 union all select i + 1 from n where i < " +
                                 QByteArray::number(points) +
                                 ") insert into POINTS (NrNum, Nr, X, Y) "
                                 "select i, i, 5780000 + i % 9973, 7490000 + i % 9967 from n");
    Form& window = p.OpenTask("TRU", "Typ1, Typ2", "6, 5");
    QTimer user;  // takes all points, then gives the new ones a suffix
    user.callOnTimeout([&user] {
        auto* dialog = qobject_cast<Form*>(QApplication::activeModalWidget());
        if (!dialog) return;
        if (auto* all = dialog->findChild<QAbstractButton*>("IncAllBtn")) all->click();
        if (auto* numbering = dialog->findChild<platform::RadioGroup*>("OpcjeNr")) {
            numbering->SetItemIndex(4);
            dialog->findChild<QLineEdit*>("Przyrostek")->setText("t");
            user.stop();
        }
        dialog->SetResult(platform::ModalResult::Ok);
    });
    user.start();
    malloc_trim(0);  // or only the larger run would pay for getting its memory from the system
    return Seconds([&] { window.findChild<QAbstractButton*>(button)->click(); });
}

double ConversionIntoJob(int points) {
    Program p;
    const double seconds = Conversion(p, points, "SBMas");
    p.Expect("POINTS", 2 * points);
    return seconds;
}

double ConversionIntoFile(int points) {
    Program p;
    p.user.file = p.dir.filePath("wyniki.txt");
    const double seconds = Conversion(p, points, "SBPlik");
    if (QFile(p.user.file).size() < 20 * points) qFatal("the file lacks points");
    return seconds;
}

void Rows(benchmark::State& state, double (*command)(int rows)) {
    for (auto _ : state) {
        const double few = command(10'000), many = command(100'000);
        state.counters["seconds"] = many;
        state.counters["ratio"] = many / few;
    }
}

void BareImport(platform::Database& job, const QString& path) {
    const platform::LargeCache cache(job);
    platform::Command command(job);
    job.Writing();
    auto& insert = job.Sql("insert into POINTS (NrNum, Nr, X, Y, H, Code) values (?1, ?1, ?2, ?3, ?4, ?5)");
    std::ifstream file(path.toStdString());
    for (std::string line; std::getline(file, line);) {
        const char *at = line.data(), *end = at + line.size();
        std::int64_t nr = 0;
        at = std::from_chars(at, end, nr).ptr + 1;
        insert.Bind(1, nr);
        for (const int column : {2, 3, 4}) {
            double value = 0;
            at = std::from_chars(at, end, value).ptr + 1;
            insert.Bind(column, value);
        }
        sqlite3_bind_text(insert.Handle(), 5, at, int(end - at), SQLITE_STATIC);
        insert.Run();
    }
    command.Commit();
}

void TextImport(benchmark::State& state) {
    constexpr int kPoints = 1'000'000;
    for (auto _ : state) {
        Program p;
        p.WritePoints(kPoints, " KOD");
        p.InDialog([](QWidget& dialog) { dialog.findChild<platform::RadioGroup*>("TypDanych")->SetItemIndex(2); });
        const double own = Seconds([&] { p.main.Command("&Punkty>&Import>&Tekstowy")->trigger(); });
        p.Expect("POINTS", kPoints);
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        p.main.OpenJob(CreateJob(p.dir.path(), "drugi").value());
        malloc_trim(0);  // or only the first of the two would pay for getting its memory from the system
        const double bare = Seconds([&] { BareImport(p.session.Database(), p.user.file); });
        p.Expect("POINTS", kPoints);
        state.counters["seconds"] = own;
        state.counters["ratio"] = own / bare;
        state.counters["peak_MB"] = double(usage.ru_maxrss) / 1024;
    }
}

BENCHMARK(TextImport)->Iterations(1)->Unit(benchmark::kMillisecond);  // first: the peak is that of the process
BENCHMARK_CAPTURE(Rows, mass_entry, MassEntry)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rows, import, RowImport)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rows, conversion_into_job, ConversionIntoJob)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rows, conversion_into_file, ConversionIntoFile)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QApplication> process(argc, argv);
    platform::UseClassicLook();
    process.Run();
}
