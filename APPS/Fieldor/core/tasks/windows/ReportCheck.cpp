#include "APPS/Fieldor/core/tasks/windows/ReportCheck.h"

#include <QScopedValueRollback>
#include <set>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/pointlist/windows/DlgListPkt.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/reports/ReportWriter.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {
namespace {

using Blocks = std::vector<platform::TextBlock>;

struct DeskAside : ReportDesk {
    void ClearText() override {}
    void ShowReport(const ReportText& report) override { reports[task] = report.body; }
    void FileReport(const ReportText& report) override { reports[task] = report.body; }
    std::int64_t task = 0;
    std::map<std::int64_t, Blocks> reports;
};

std::map<std::int64_t, Blocks> ReportsNow(Session& session, const std::set<std::int64_t>& tasks) {
    DeskAside desk;
    auto* writer = dynamic_cast<ReportWriter*>(&session.Report());
    if (!writer || tasks.empty()) return {};
    const QScopedValueRollback<std::function<ReportDesk*()>> here(writer->Desk, [&] { return &desk; });
    const QScopedValueRollback header(session.Setup().naglowek, 2);  // none: the next report may need the only one
    PrintAside(session, {tasks.begin(), tasks.end()}, [&](std::int64_t id) { desk.task = id; });
    return desk.reports;
}

// By the keys that they have, and then by those that they had before they were moved.
std::map<std::int64_t, TaskIds> TasksByKeys(platform::Database& job) {
    std::map<std::int64_t, TaskIds> tasks;
    for (const std::int64_t id : AllTasks(job)) tasks[id].push_back(id);
    platform::Query former(job,
                           "select value, MASTER.ID as Task from MASTER, json_each(nullif(State, ''), '$.formerKeys')");
    for (former.Open(); !former.Eof(); former.Next())
        tasks[former.Integer(u"value")].push_back(former.Integer(u"Task"));
    return tasks;
}

// Where the points of the job lie, and what its tasks have measured: one that was averaged lies elsewhere.
class PointsNow {
public:
    explicit PointsNow(Session& session) : fSession(session) {
        for (const std::int64_t task : AllTasks(session.Database()))
            for (const Share& made : SharesOf(session.Database(), task)) fMeasured.insert(made.Nr, made);
    }

    std::vector<ReportedPoint> operator()(const QString& nr) const {
        Punkt stored;
        if (!fSession.Points().FindPkt(nr, stored)) return {};
        std::vector<ReportedPoint> texts{{fSession.Format(), stored}};
        if (fSession.Points().LiesElsewhere(nr)) return texts;  // the user has corrected it
        for (const Punkt& made : fMeasured.values(nr)) texts.emplace_back(fSession.Format(), made);
        return texts;
    }

private:
    Session& fSession;
    QMultiHash<QString, Punkt> fMeasured;
};

// What the stations of the job have read, in whichever unit a journal shows it.
class ReadingsNow {
public:
    explicit ReadingsNow(Session& session) {
        platform::Query sight(
            session.Database(),
            "select M.N1 as Station, M.F1 as Instrument, M.State as Setup, D.Nr, D.F1, D.F2, D.F3, D.F4 "
            "from MASTER M join DETAIL D on D.Master = M.ID where M.Type = 'STN'");
        for (sight.Open(); !sight.Eof(); sight.Next()) {
            const AngleUnit unit = UnitOfTask(sight.Text(u"Setup"), session.Setup());
            for (const QStringView column : {u"Instrument", u"F1", u"F2", u"F3", u"F4"})
                if (const auto number = sight.Number(column))
                    fRead.insert({PktNrOf(sight.Text(u"Station")), PktNrOf(sight.Text(u"Nr"))}, {unit, *number});
        }
    }

    bool operator()(const QString& station, const QString& target, const QString& reading) const {
        const double shown = platform::ReadNumber(reading, platform::DecimalMark::Either).value_or(0);
        const double lastDigit = std::pow(10, -double(QString(reading).replace(u',', u'.').section(u'.', 1).size()));
        return std::ranges::any_of(fRead.values({station, target}), [&](const auto& read) {
            const auto [unit, number] = read;
            const auto isAngle = [&](AngleUnit as) {
                const Angle difference = AngleToRad(as, shown) - AngleToRad(unit, number);
                return std::abs(difference.Radians()) <= AngleToRad(as, lastDigit).Radians();
            };
            return std::abs(shown - number) <= lastDigit || isAngle(AngleUnit::Dms) || isAngle(AngleUnit::Gon) ||
                   isAngle(AngleUnit::Degrees);
        });
    }

private:
    QMultiHash<std::pair<QString, QString>, std::pair<AngleUnit, double>> fRead;
};

bool IsOfJob(Session& session, const FiledReport& report) {
    return session.HasJob() && report.text.subject.startsWith(session.Job().Folder() + QStringLiteral(" ["));
}

// Holds filed reports against those that their tasks print now.
class ReportCheck {
public:
    ReportCheck(Session& session, const std::vector<FiledReport>& reports) : fSession(session), fReports(reports) {
        FindTasks();
        PrintOtherKinds();
        PrintInAllUnits();
    }

    ReportState StateOf(const FiledReport& report) {
        if (report.text.subject.isEmpty()) return ReportState::Present;  // what the user has written himself
        if (!IsOfJob(fSession, report)) return ReportState::OfOtherJob;
        if (KeyIn(report) && !TaskOf(report)) return ReportState::OfDeletedTask;
        return IsPresent(report) ? ReportState::Present : ReportState::Former;
    }

private:
    std::int64_t KeyIn(const FiledReport& report) const {  // 0: of no task
        return IsOfJob(fSession, report) ? report.text.subject.section(u'[', -1).chopped(1).toLongLong() : 0;
    }

    // Of tasks that have had its key, it is the one that prints the same, or otherwise a report of its kind.
    void FindTasks() {
        std::map<std::int64_t, TaskIds> tasksByKeys;
        if (fSession.HasJob()) tasksByKeys = TasksByKeys(fSession.Database());
        std::set<std::int64_t> all;
        for (const FiledReport& report : fReports) {
            const TaskIds& tasks = tasksByKeys[KeyIn(report)];
            all.insert(tasks.begin(), tasks.end());
        }
        fPrinted.push_back(ReportsNow(fSession, all));
        for (const FiledReport& report : fReports) {
            const std::int64_t key = KeyIn(report);
            const auto isPrinted = [&](std::int64_t task) { return IsPrintedBy(task, report); };
            const TaskIds& tasks = tasksByKeys[key];
            const auto best = std::ranges::max_element(tasks, {}, isPrinted);
            const bool isDeleted = best == tasks.end() || (*best != key && !isPrinted(*best).has_value());
            fTasks[&report] = isDeleted ? 0 : *best;
        }
    }

    std::int64_t TaskOf(const FiledReport& report) const { return fTasks.at(&report); }  // 0: none

    // As one of those that the task has printed. Nothing: there is none.
    std::optional<bool> IsPrintedBy(std::int64_t task, const FiledReport& report) const {
        std::optional<bool> same;
        for (const auto& printed : fPrinted)
            if (const auto found = printed.find(task); found != printed.end() && same != true)
                same = SaysTheSame(report.text.body, found->second);
        return same;
    }
    std::optional<bool> IsPrinted(const FiledReport& report) const { return IsPrintedBy(TaskOf(report), report); }

    std::set<std::int64_t> TasksThatDiffer() const {
        std::set<std::int64_t> tasks;
        for (const FiledReport& report : fReports)
            if (IsPrinted(report) == false) tasks.insert(TaskOf(report));
        return tasks;
    }

    void PrintOtherKinds() {
        ReportKind& kind = fSession.The<ReportKind>();
        const QScopedValueRollback first(kind.wanted);
        while (!kind.haveNext.empty()) {
            std::set<std::int64_t> tasks = TasksThatDiffer();
            std::erase_if(tasks, [have = std::exchange(kind.haveNext, {})](auto task) { return !have.contains(task); });
            ++kind.wanted;
            fPrinted.push_back(ReportsNow(fSession, tasks));
        }
    }

    // Angles between points are shown in that of today.
    void PrintInAllUnits() {
        const std::set<std::int64_t> tasks = TasksThatDiffer();
        for (const int unit : {0, 1, 2}) {
            const QScopedValueRollback shown(fSession.Setup().jk);
            if (std::exchange(fSession.Setup().jk, unit) != unit) fPrinted.push_back(ReportsNow(fSession, tasks));
        }
    }

    bool IsPresent(const FiledReport& report) {
        const auto isPrinted = IsPrinted(report);
        if (!isPrinted && !fPoints) fPoints.emplace(fSession);
        if (isPrinted ? !*isPrinted : HasFormerPoints(report.text.body, *fPoints)) return false;
        if (const std::int64_t task = TaskOf(report))
            return FindCorrectedResults(fSession, {task}).IsEmpty() &&
                   DeletedResults(fSession, {task}).Numbers().isEmpty();
        if (!fReadings) fReadings.emplace(fSession);
        return !HasFormerReadings(report.text.body, *fReadings);
    }

    Session& fSession;
    const std::vector<FiledReport>& fReports;
    std::map<const FiledReport*, std::int64_t> fTasks;
    std::vector<std::map<std::int64_t, Blocks>> fPrinted;  // by task
    std::optional<PointsNow> fPoints;
    std::optional<ReadingsNow> fReadings;
};

}  // namespace

std::vector<ReportState> CheckReports(Session& session, const std::vector<FiledReport>& reports) {
    ReportCheck check(session, reports);
    std::vector<ReportState> states;
    for (const FiledReport& report : reports) states.push_back(check.StateOf(report));
    return states;
}

void TellOutdatedIn(Session& session, const std::function<void()>& show) {
    if (!session.HasJob()) return show();
    PointUse use;
    {
        const QScopedValueRollback watching(session.Points().Use, &use);
        show();
    }
    std::vector<Punkt> shown;
    for (const QString& nr : SortedNumbers(use.lookedUp.values())) shown.push_back({.Nr = nr});
    TellOutdated(session, shown);
}

}  // namespace fieldor
