// links: fieldor_pointview_windows fieldor_services_windows
//
// The window of points on a job of a million, worked as the user does, in milliseconds until the result is painted.
// It should open and filter within a second, show any page within a frame, and renumber within five seconds.
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QKeyEvent>
#include <QScrollBar>
#include <QTemporaryDir>
#include <numeric>
#include <random>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointview/windows/PointTableWindow.h"
#include "APPS/Fieldor/core/services/windows/MessageLogWindow.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/ui/GuiProgress.h"
#include "PLATFORM/ui/Look.h"
#include "bench/Process.h"

using namespace fieldor;
using namespace Qt::StringLiterals;

namespace {

constexpr int kPoints = 1'000'000, kRenumbered = 100'000, kTasks = 10'000, kRowsOfTask = kRenumbered / kTasks;

// How the points are numbered, and in what order they were stored. The lettered ones (P1, p2, P3) are shuffled too.
enum Kind { InOrder, Shuffled, Lettered };
const char* const kKinds[] = {"InOrder", "Shuffled", "Lettered"};

QString Nr(Kind kind, int i) { return (kind != Lettered ? u""_s : i % 2 ? u"P"_s : u"p"_s) + QString::number(i); }

// Says yes to everything, and to the screening dialog a square kilometre.
class User : public QObject, public platform::Prompts {
public:
    User() {
        Use(this);
        qApp->installEventFilter(this);
    }
    QString Types;

private:
    bool eventFilter(QObject* dialog, QEvent* event) override {
        if (event->type() != QEvent::Show || dialog->objectName() != u"DlgPrzesiewanie") return false;
        for (const auto& [edit, text] :
             {std::pair("X1", "5500000"), {"Y1", "7500000"}, {"X2", "5501000"}, {"Y2", "7501000"}})
            dialog->findChild<QLineEdit*>(edit)->setText(text);
        auto* form = static_cast<platform::Form*>(dialog);
        QMetaObject::invokeMethod(
            form, [form] { form->SetResult(platform::ModalResult::Ok); }, Qt::QueuedConnection);
        return false;
    }
    void OnTell(const QString& text, Icon) override { qFatal("%s", qUtf8Printable(text)); }
    Answer OnAsk(const QString&, Buttons, Icon) override { return Answer::Yes; }
    std::optional<QString> OnInput(const QString&, const QString&, const QString&) override { return Types; }
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return {}; }
};

// Its first 100,000 points have the code KT, and are those of 10,000 tasks.
void Fill(Session& session, Kind kind) {
    std::vector<int> numbers(kPoints);
    std::iota(numbers.begin(), numbers.end(), 1);
    if (kind != InOrder) std::ranges::shuffle(numbers, std::mt19937(1));
    platform::Database& db = session.Database();
    platform::Command command(db);
    for (const int i : numbers)
        session.Points().SavePkt(
            {Nr(kind, i), 5.5e6 + i % 1000 * 3.01, 7.5e6 + i / 1000 * 3.01, 100.123, i <= kRenumbered ? "KT" : "BUD"});
    for (int task = 0; task < kTasks; ++task) {
        QStringList outline;
        for (int row = 1; row <= kRowsOfTask; ++row) outline << Nr(kind, task * kRowsOfTask + row);
        db.Sql("insert into MASTER (Type, N1, N2) values ('TAH', ?1, ?2)")
            .Bind(1, QStringView(outline[0]))
            .Bind(2, QStringView(outline[1]))
            .Run();
        const std::int64_t id = db.LastId();
        for (const QString& nr : outline)
            db.Sql("insert into DETAIL (Master, Nr) values (?1, ?2)")
                .Bind(1, id)
                .Bind(2, QStringView(nr + u",KT"_s))
                .Run();
        db.Sql("insert into AREA (Master, Str) values (?1, ?2)")
            .Bind(1, id)
            .Bind(2, QStringView(outline.join(u',')))
            .Run();
    }
    command.Commit();
}

struct BigJob {
    const Kind kind;
    QTemporaryDir dir;
    Session session;
    TDlgMsg messages{nullptr};
    User user;
    const platform::GuiProgress progress;
    std::unique_ptr<TFPunkty> window;

    explicit BigJob(Kind kind) : kind(kind) {
        platform::SetProgramFolder(dir.path());
        CreateJobTables(dir.path());
        session.OpenJob(dir.path());
        session.Mesg().dlg = &messages;
        session.Setup().showInne = session.Setup().showTyp = true;
        Fill(session, kind);
        Open();
    }
    void Open() {
        window = std::make_unique<TFPunkty>(session, nullptr);
        window->resize(1920, 1080);
        window->Show();
        Paint();
    }
    void Paint() {
        QApplication::processEvents();  // the grid follows the table
        QApplication::processEvents();
    }
    void Press(const char* button) {
        window->findChild<QAbstractButton*>(button)->click();
        Paint();
    }
    void Type(const char* name, const QString& text) {
        auto* edit = window->findChild<QLineEdit*>(name);
        edit->selectAll();
        edit->insert(text);
        emit edit->editingFinished();
        Paint();
    }
};

void Open(benchmark::State& state, BigJob& job) {
    for (auto _ : state) job.Open();
    state.counters["rows"] = job.window->Grid().model()->rowCount();
}

// A page that was never read, by the scroll bar.
void Scroll(benchmark::State& state, BigJob& job) {
    std::mt19937 random(1);
    for (auto _ : state) {
        job.window->Grid().verticalScrollBar()->setValue(int(random() % kPoints));
        job.Paint();
    }
}

void PageDown(benchmark::State& state, BigJob& job) {
    job.window->Ms().GoToRow(kPoints - 20'000);
    job.Paint();
    for (auto _ : state) {
        QKeyEvent key(QEvent::KeyPress, Qt::Key_PageDown, Qt::NoModifier);
        QApplication::sendEvent(&job.window->Grid(), &key);
        job.Paint();
    }
}

void FindNumber(benchmark::State& state, BigJob& job) {
    std::mt19937 random(1);
    for (auto _ : state) {
        job.user.Types = Nr(job.kind, int(random() % kPoints) + 1);
        job.Press("FindBtn");
    }
}

// Without an edit the button asks what it needs.
auto Filter(const char* button, const char* edit = nullptr, const QString& text = {}) {
    return [=](benchmark::State& state, BigJob& job) {
        job.user.Types = u"500"_s;
        if (edit) job.Press(button);
        for (auto _ : state) edit ? job.Type(edit, text) : job.Press(button);
        state.counters["rows"] = job.window->Grid().model()->rowCount();
        job.Press(button);
    };
}

// For these two there is no limit: they can be stopped.
void ShiftAll(benchmark::State& state, BigJob& job) {
    job.user.Types = u"0.5"_s;
    for (auto _ : state) job.window->findChild<QAction*>("Dodaniedx1")->trigger();
    job.Paint();
}

void ListClosePoints(benchmark::State& state, BigJob& job) {
    job.user.Types = u"0.5"_s;
    for (auto _ : state) job.window->findChild<QAction*>("Raportpunktwbliskich1")->trigger();
}

// From the click to the new numbers in the grid, with the list of changes in the message window.
void Renumber(benchmark::State& state, BigJob& job) {
    job.Press("FilterKodBtn");
    job.Type("FilterKody", u"KT"_s);
    job.user.Types = u"2000001"_s;
    for (auto _ : state) job.Press("SBNum");
    platform::Statement& changed = job.session.Database().Sql("select count(*) from DETAIL where Nr glob '2??????,KT'");
    while (changed.Step()) state.counters["rows"] = changed.Number(0);
}

const struct {
    const char* name;
    std::function<void(benchmark::State&, BigJob&)> run;
    int times = 1;
} kCases[] = {
    {"Open", Open},
    {"Scroll", Scroll, 200},
    {"PageDown", PageDown, 200},
    {"FindNumber", FindNumber, 5},
    {"FilterNumbers", Filter("FilterNrBtn", "FilterPrzedzial", u"1000 900000,P1 P5"_s)},
    {"FilterCode", Filter("FilterKodBtn", "FilterKody", u"BU*"_s)},
    {"FilterRectangle", Filter("PrzesiewanieBtn")},
    {"FilterCircle", Filter("PktCloseBtn")},
    {"ShiftAll", ShiftAll},
    {"ListClosePoints", ListClosePoints},
    {"Renumber", Renumber},
};

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QApplication> process(argc, argv);
    platform::UseClassicLook();
    std::unique_ptr<BigJob> job;
    for (const Kind kind : {InOrder, Shuffled, Lettered})
        for (const auto& c : kCases)
            benchmark::RegisterBenchmark((c.name + std::string("/") + kKinds[kind]).c_str(),
                                         [&, kind](benchmark::State& state) {
                                             if (!job || job->kind != kind) {
                                                 job.reset();
                                                 job = std::make_unique<BigJob>(kind);
                                             }
                                             c.run(state, *job);
                                         })
                ->Iterations(c.times)
                ->Unit(benchmark::kMillisecond);
    process.Run();
}
