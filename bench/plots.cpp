// links: fieldor_shell fieldor_areas_windows fieldor_exchange_points_windows fieldor_observations_windows
//
// Plots into a large job, and the editors of observations, from the click until the window is painted: milliseconds of
// processor time.
#include <benchmark/benchmark.h>

#include <QAbstractButton>
#include <QApplication>
#include <QTemporaryDir>
#include <QTimer>
#include <ctime>

#include "APPS/Fieldor/core/data/JobFolders.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/TextFile.h"
#include "bench/Process.h"

using namespace fieldor;

namespace {

// Says yes, and names one file.
struct Program : platform::Prompts {
    benchmark::State& state;
    QTemporaryDir dir;
    const QString file = dir.filePath("dzialki.txt");
    const bool isOwnFolder = (platform::SetProgramFolder(dir.path()), qputenv("HOME", dir.path().toUtf8()));
    Session session;
    TMainForm main{session};

    explicit Program(benchmark::State& s) : state(s) {
        Use(this);
        main.show();
        main.OpenJob(CreateJob(dir.path(), "obiekt").value());
        session.Setup().kolizja = kOverwrite;
        Fill(100'000,
             "insert into POINTS (NrNum, Nr, X, Y) select i, i, 1000 + i / 300 * 10, 1000 + i % 300 * 10 from n");
    }
    ~Program() override { Use(nullptr); }

    void OnTell(const QString& text, Icon icon) override {
        if (icon == Icon::Error) qFatal("%s", qUtf8Printable(text));
    }
    Answer OnAsk(const QString&, Buttons, Icon) override { return Answer::Yes; }
    std::optional<QString> OnInput(const QString&, const QString&, const QString&) override { return {}; }
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return QStringList(file); }

    // `sql` reads the numbers i from 1 to `count` from n.
    void Fill(qint64 count, const QByteArray& sql) {
        session.Database().Execute("with recursive n(i) as (select 1 union all select i + 1 from n where i < " +
                                   QByteArray::number(count) + ") " + sql);
    }
    // Opens the window and gives the command, which must leave so many rows.
    void Time(const char* window, const char* command, const QByteArray& rowsFrom, qint64 rows) {
        const std::clock_t begin = std::clock();
        OpenWindow(session, &main, window)->findChild<QAction*>(command)->trigger();
        for (int round = 0; round < 2; ++round) QApplication::processEvents();
        state.counters[command] = 1000.0 * double(std::clock() - begin) / CLOCKS_PER_SEC;
        platform::Query count(session.Database(), "select count(*) as n from " + rowsFrom);
        count.Open();
        if (count.Integer(u"n") != rows) state.SkipWithError(command);
    }
    // Presses these buttons of the next dialog, and then of the one after it.
    void InDialogs(std::vector<std::vector<const char*>> dialogs) {
        QTimer::singleShot(0, [this, dialogs] {
            auto* dialog = static_cast<platform::Form*>(QApplication::activeModalWidget());
            for (const char* button : dialogs.front()) dialog->findChild<QAbstractButton*>(button)->click();
            for (auto* button : dialog->findChildren<QAbstractButton*>())
                if (button->text().remove(u'&') == "OK") button->click();
            if (dialogs.size() > 1) InDialogs({dialogs.begin() + 1, dialogs.end()});
        });
    }
};

// Squares between the points of the job.
void ImportPlots(benchmark::State& state) {
    const int plots = int(state.range(0));
    QString ewmapa, swde, gml = "<gml:FeatureCollection xmlns:gml='g' xmlns:egb='e'>";
    for (int plot = 0; plot < plots; ++plot) {
        const int first = plot / 298 * 300 + plot % 298 + 1;
        ewmapa += QString("e%1\n0 0\n4\n").arg(plot);
        swde += "RO,,G5DZE,,,11;\nGL;\nK,+;\n";
        gml += QString(
                   "<gml:featureMember><egb:EGB_DzialkaEwidencyjna><egb:idDzialki>g%1</egb:idDzialki>"
                   "<egb:geometria><gml:posList>")
                   .arg(plot);
        for (const int i : {first, first + 300, first + 301, first + 1}) {
            const int X = 1000 + i / 300 * 10, Y = 1000 + i % 300 * 10;
            ewmapa += QString("%1 %2 %3 0 T\n").arg(i).arg(X).arg(Y);
            swde += QString("P,G,%1,%2,;\n").arg(X).arg(Y);
            gml += QString("%1 %2 ").arg(X).arg(Y);
        }
        ewmapa += '\n';
        swde += QString("GX;\nD,G5IDD,D,s%1;\nX;\n").arg(plot);
        gml += "</gml:posList></egb:geometria></egb:EGB_DzialkaEwidencyjna></gml:featureMember>\n";
    }
    gml += "</gml:FeatureCollection>";
    Program p(state);
    for (auto _ : state)
        for (int done = 0;
             const auto& [command, text] :
             {std::pair("ImportEWMAAP1", ewmapa), {"ImportSWDEdziaki1", swde}, {"ImportGMLdziaki1", gml}}) {
            platform::WriteTextFile(p.file, text).value();
            p.Time("TFPole", command, "MASTER where Type = 'PL1'", done += plots);
            p.main.CloseChildren();
        }
}

// Everything was measured twice.
void AverageObservations(benchmark::State& state) {
    const qint64 rows = state.range(0);
    Program p(state);
    p.session.Database().Execute(
        "insert into MASTER (ID, Type, N1, Typ1, Typ2) values (1, '+BK', null, 0, 0), (2, 'STN', '1', 1, 1)");
    p.Fill(rows, "insert into DETAIL (Master, Nr, Nr1, F2) select 1, 1, 1 + (i + 1) / 2, 100 from n");
    p.Fill(rows, "insert into DETAIL (Master, Type, Nr, F1, F2) select 2, 1, 1 + (i + 1) / 2, 50, 100 from n");
    for (auto _ : state) {
        p.Time("TFEditWyr:ShowBoki", "Usrednij1", "DETAIL where Master = 1 and Type is null", rows / 2);
        p.main.CloseChildren();
        p.InDialogs({{"IncAllBtn"}, {"Usredniaj"}});
        p.Time("TFEditWyrKier", "Import1", "DETAIL where Master > 2", rows / 2);
    }
}

BENCHMARK(ImportPlots)->Arg(1'000)->Arg(10'000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(AverageObservations)->Arg(1'000)->Arg(10'000)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QApplication> process(argc, argv);
    process.Run();
}
