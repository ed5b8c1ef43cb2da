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

bool HasTask(Session& session, std::int64_t id) {
    platform::Query task(session.Database(), "select 1 from MASTER where ID = :id");
    task.Bind("id", id).Open();
    return !task.Eof();
}

// Where the points of the job lie, and what its tasks have measured: one that was averaged lies elsewhere.
class PointsNow {
public:
    explicit PointsNow(Session& session) : fSession(session) {
        platform::Query tasks(session.Database(), "select ID from MASTER");
        for (tasks.Open(); !tasks.Eof(); tasks.Next())
            for (const Share& made : SharesOf(session.Database(), tasks.Integer(u"ID")))
                fMeasured.insert(made.Nr, made);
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

}  // namespace

std::vector<ReportState> CheckReports(Session& session, const std::vector<FiledReport>& reports) {
    const auto taskOf = [&](const FiledReport& report) {  // 0: none
        return IsOfJob(session, report) ? report.text.subject.section(u'[', -1).chopped(1).toLongLong() : 0;
    };
    std::set<std::int64_t> tasks;
    for (const FiledReport& report : reports)
        if (const std::int64_t task = taskOf(report); task && HasTask(session, task)) tasks.insert(task);
    std::vector now{ReportsNow(session, tasks)};
    const auto saysTheSame = [&](const FiledReport& report) {
        std::optional<bool> same;
        for (const auto& printed : now)
            if (const auto found = printed.find(taskOf(report)); found != printed.end() && same != true)
                same = SaysTheSame(report.text.body, found->second);
        return same;
    };
    const auto others = [&] {
        std::set<std::int64_t> tasks;
        for (const FiledReport& report : reports)
            if (saysTheSame(report) == false) tasks.insert(taskOf(report));
        return tasks;
    };
    ReportKind& kind = session.The<ReportKind>();
    const QScopedValueRollback first(kind.wanted);
    while (!kind.haveNext.empty()) {
        std::set<std::int64_t> tasks = others();
        std::erase_if(tasks, [have = std::exchange(kind.haveNext, {})](auto task) { return !have.contains(task); });
        ++kind.wanted;
        now.push_back(ReportsNow(session, tasks));
    }
    kind.wanted = 0;
    const std::set<std::int64_t> rest = others();
    for (const int unit : {0, 1, 2}) {  // angles between points are shown in that of today
        const QScopedValueRollback shown(session.Setup().jk);
        if (std::exchange(session.Setup().jk, unit) != unit) now.push_back(ReportsNow(session, rest));
    }
    std::optional<PointsNow> points;
    std::optional<ReadingsNow> readings;
    const auto stateOf = [&](const FiledReport& report) {
        if (report.text.subject.isEmpty()) return ReportState::Present;  // what the user has written himself
        if (!IsOfJob(session, report)) return ReportState::OfOtherJob;
        const std::int64_t task = taskOf(report);
        if (task && !tasks.contains(task)) return ReportState::OfDeletedTask;
        auto holds = saysTheSame(report);
        if (!holds && !points) points.emplace(session);
        if (!holds) holds = !HasFormerPoints(report.text.body, *points);
        if (!task && !readings) readings.emplace(session);
        if (!task && *holds) holds = !HasFormerReadings(report.text.body, *readings);
        if (task && *holds) holds = FindCorrectedResults(session, {task}).IsEmpty();
        if (task && *holds) holds = DeletedResults(session, {task}).Numbers().isEmpty();
        return *holds ? ReportState::Present : ReportState::Former;
    };
    std::vector<ReportState> states;
    std::ranges::transform(reports, std::back_inserter(states), stateOf);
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
