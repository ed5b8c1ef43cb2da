// links: fieldor_shell fieldor_taskmanager fieldor_measurements_windows
//
// What the user waits for in the task manager, the task list and the point list, from the click until the window is
// painted: milliseconds of processor time, for a job and for one ten times as large.
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QTemporaryDir>
#include <QTimer>
#include <ctime>

#include "APPS/Fieldor/core/data/JobFolders.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "APPS/Fieldor/core/taskmanager/TaskImport.h"
#include "APPS/Fieldor/core/tasks/windows/ChooseTask.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Look.h"
#include "bench/Process.h"

using namespace fieldor;
using platform::DataGrid;
using platform::Prompts;

namespace {

// Says yes, and types what it was told to.
struct User : Prompts {
    QString types;
    User() { Use(this); }
    ~User() override { Use(nullptr); }
    void OnTell(const QString& text, Icon icon) override {
        if (icon == Icon::Error) qFatal("%s", qUtf8Printable(text));
    }
    Answer OnAsk(const QString&, Buttons, Icon) override { return Answer::Yes; }
    std::optional<QString> OnInput(const QString&, const QString&, const QString&) override { return types; }
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return QStringList(types); }
};

struct Program {
    benchmark::State& state;
    const QByteArray size = QByteArray::number(qint64(state.range(0)));
    QTemporaryDir dir;
    const bool isOwnFolder = (platform::SetProgramFolder(dir.path()), qputenv("HOME", dir.path().toUtf8()));
    User user;
    Session session;
    TMainForm main{session};

    explicit Program(benchmark::State& s) : state(s) {
        main.show();
        main.OpenJob(CreateJob(dir.path(), "obiekt").value());
    }
    // `sql` reads the numbers i from 1 to the size from n.
    void Fill(const QByteArray& sql) {
        session.Database().Execute("with recursive n(i) as (select 1 union all select i + 1 from n where i < " + size +
                                   ") " + sql);
    }
    // Every second one is a line with ten offsets, the others are crossings of lines.
    void FillTasks() {
        Fill(
            "insert into MASTER (Type, N1, N2, N3, N4, Nr1, X1, Y1, X2, Y2, X3, Y3, X4, Y4, Operat) "
            "select iif(i % 2, 'DOM', 'PPR'), 'a', 'b', 'c', 'd', 'w' || i, 1, 1, 99, 99, 1, 99, 99, 1, 'P.1' from n");
        Fill(
            "insert into DETAIL (Master, Nr, F1, F2) select i, i * 10 + key, key, 2 "
            "from n, json_each('[0,1,2,3,4,5,6,7,8,9]') where i % 2");
        for (const Punkt& p : {Punkt{"a", 1, 1}, Punkt{"b", 99, 99}, Punkt{"c", 1, 99}, Punkt{"d", 99, 1}})
            session.Points().SavePkt(p);
    }
    void Time(const char* name, const std::function<void()>& work) {
        const std::clock_t begin = std::clock();
        work();
        for (int round = 0; round < 2; ++round) QApplication::processEvents();  // tables tell, then windows paint
        state.counters[name] = 1000.0 * double(std::clock() - begin) / CLOCKS_PER_SEC;
    }
    void Press(const char* name, QWidget& window, const QString& command, const QString& typed = {}) {
        user.types = typed;
        QApplication::processEvents();
        Time(name, [&] {
            if (auto* button = window.findChild<QAbstractButton*>(command)) return button->click();
            for (QAction* item : window.findChildren<QAction*>())
                if (item->objectName() == command || item->text() == command) return item->trigger();
            qFatal("no %s", qUtf8Printable(command));
        });
    }
    // `show` opens a modal window, in which `work` is done.
    void InDialog(const std::function<void()>& show, const std::function<void(QWidget&)>& work) {
        const std::clock_t begin = std::clock();
        QTimer::singleShot(0, [&] {
            QApplication::processEvents();
            state.counters["open"] = 1000.0 * double(std::clock() - begin) / CLOCKS_PER_SEC;
            QWidget* dialog = QApplication::activeModalWidget();
            work(*dialog);
            dialog->close();
        });
        platform::RunCommand(show);
    }
    // Guards against timing a command that did nothing.
    void Expect(const char* table, std::int64_t rows) {
        platform::Query count(session.Database(), QByteArray("select count(*) as n from ") + table);
        count.Open();
        if (count.Integer(u"n") != rows) state.SkipWithError(table);
    }
    QWidget& OpenManager() { return *OpenWindow(session, &main, "TManagerZadan"); }
};

void Manager(benchmark::State& state) {
    Program p(state);
    p.FillTasks();
    for (auto _ : state) {
        p.Time("open", [&] { p.OpenManager(); });
        QWidget& window = *p.main.ActiveChild();
        auto& grid = *window.findChild<DataGrid*>();
        p.Press("mark_kind", window, "Zannaczzadaniategotypu1");
        p.Time("step_with_marks", [&] { grid.GoToCell(2, 0); });
        p.Press("filter", window, "Filtrujpozaznaczonych1");
        p.Press("unfilter", window, "Usufiltr1");
        p.Press("unmark", window, "SBUnselect");
        p.Press("find", window, "FindSB", "w" + p.size);
        p.Press("cut", window, "Wytnijwiersz1");
        grid.GoToCell(0, 0);
        p.Press("insert_first", window, "Wstawwiersz1");
        p.Press("file_points", window, "NadajpikietomnrOperatu1");
        auto* import = new TaskImport(p.session, static_cast<TaskList&>(window), p.dir.filePath("obiekt"));
        import->Show();
        p.Press("mark_all", *import, "SBSelectAll");
        p.Press("import_all", *import, "BitBtn2");
        p.Expect("MASTER", 2 * state.range(0));
        import->Close();
        p.Press("mark_all", window, "SBSelectAll");
        p.Press("delete_all", window, "SBClear");
        p.Expect("MASTER", 0);
    }
}

void Batch(benchmark::State& state) {
    Program p(state);
    p.FillTasks();
    QWidget& window = p.OpenManager();
    for (auto _ : state) {
        p.Press("mark_all", window, "SBSelectAll");
        p.Press("recalculate_all", window, "SBCalc");
        p.Expect("POINTS", 4 + state.range(0) / 2 * 11);
        p.Press("print_all", window, "PrintBtn");
    }
}

void ListOfOneKind(benchmark::State& state) {
    Program p(state);
    p.FillTasks();
    p.session.Database().Execute("update MASTER set Type = 'DOM'");
    for (auto _ : state)
        p.InDialog(
            [&] {
                TDlgOpenZad(p.session, "DOM", {{"Nr1", "Wynik"}}).ShowModal();
            },
            [&](QWidget& list) {
                p.Press("find", list, "FindBtn", "w" + p.size);
                p.Press("copy", list, "CopyBtn");
                p.Press("delete", list, "DeleteBtn");
                p.Press("mark_all", list, "SelectAll1");
            });
}

void PointList(benchmark::State& state) {
    Program p(state);
    p.Fill("insert into POINTS (NrNum, Nr, X, Y, H, Code) select i, i, i, i, i, iif(i % 7, 'BUD', 'KT') from n");
    const QString file = p.dir.filePath("wybor.txt");
    for (auto _ : state)
        p.InDialog([&] { p.session.The<TDlgListPkt>().Choose(); },
                   [&](QWidget& list) {
                       p.Press("code", list, "CodeBtn", "KT");
                       p.Press("range", list, "RangeBtn", "1 500,7000 9000");
                       list.findChild<QAbstractItemView*>("SrcList")->selectAll();
                       p.Press("move_marked", list, "IncludeBtn");
                       p.Press("sort", list, "SortDstList");
                       p.Press("write", list, "Zapis wyboru do pliku", file);
                       p.Press("read", list, "Odczyt wyboru z pliku", file);
                       p.Press("all_back", list, "ExAllBtn");
                       p.Press("all", list, "IncAllBtn");
                   });
    QTimer::singleShot(0, [] {
        static_cast<platform::Form*>(QApplication::activeModalWidget())->SetResult(platform::ModalResult::Ok);
    });
    p.Time("open_and_delete_all", [&] { platform::RunCommand([&] { DeletePointList(p.session); }); });
    p.Expect("POINTS", 0);
}

BENCHMARK(Manager)->Arg(1'000)->Arg(10'000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(ListOfOneKind)->Arg(1'000)->Arg(10'000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(Batch)->Arg(100)->Arg(1'000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(PointList)->Arg(100'000)->Arg(1'000'000)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QApplication> process(argc, argv);
    platform::UseClassicLook();
    process.Run();
}
