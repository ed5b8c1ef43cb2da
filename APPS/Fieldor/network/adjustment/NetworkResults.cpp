#include "APPS/Fieldor/network/adjustment/NetworkResults.h"

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/data/NetworkState.h"
#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/network/adjustment/AdjustedPlaces.h"

namespace fieldor {

using platform::Database;
namespace {

const QString kDetail = QStringLiteral("DETAIL");
constexpr double kSame = 0.0005;  // metres

std::int64_t TaskForResults(Database& job, NetworkKind kind) {
    if (const std::int64_t id = FindResults(job, kind)) return id;
    platform::Table tasks(job, QStringLiteral("MASTER"));
    tasks.Open();
    tasks.Append();
    tasks[u"Type"].Set(ResultsTask(kind));
    StampDate(tasks);
    tasks.Post();
    return tasks.Id();
}

QString StateOfTask(Database& job, std::int64_t task) {
    auto& header = job.Sql("select State from MASTER where ID = ?1");
    const QString state = header.Bind(1, task).Step() ? header.Text(0) : QString();
    header.Reset();
    return state;
}

void WriteRunSummary(Database& job, std::int64_t task, const RunSummary& run, const QSet<QString>& adjustedBefore) {
    job.Writing();
    auto& row = job.Sql("insert into DETAIL (Master, Type, Nr, X, Y, F1, F2) values (?1, ?2, ?3, ?4, ?5, ?6, ?6)");
    row.Bind(1, task).Bind(2, std::int64_t(kFixedPointRow));
    for (const Punkt& point : run.TOsnowaWyr) {
        row.Bind(3, QStringView(point.Nr)).Bind(4, point.X).Bind(5, point.Y);
        row.Bind(6, adjustedBefore.contains(point.Nr) ? platform::Value(0.0) : platform::Value()).Run();
    }
    const QString state = StateWith(StateOfTask(job, task), kAlsoAdjusted, run.alsoAdjusted);
    auto& header = job.Sql(
        "update MASTER set Typ1 = ?2, F1 = ?3, Typ2 = ?4, Typ3 = ?5, F2 = ?6, F3 = ?7, F4 = ?8, State = ?9 "
        "where ID = ?1");
    header.Bind(1, task).Bind(2, std::int64_t(run.kind)).Bind(3, run.m0);
    header.Bind(4, std::int64_t(run.equations)).Bind(5, std::int64_t(run.unknowns)).Bind(6, run.observations);
    header.Bind(7, run.mapKilometre).Bind(8, std::int64_t(run.ofTraverse)).Bind(9, QStringView(state)).Run();
    job.Changed(u"MASTER", task, false);
}

}  // namespace

std::int64_t FindResults(Database& job, NetworkKind kind) {
    auto& find = job.Sql("select min(ID) from MASTER where Type = ?1");
    find.Bind(1, QStringView(ResultsTask(kind))).Step();
    const std::int64_t id = find.Integer(0);
    find.Reset();
    return id;
}

std::int64_t WriteAdjustmentResults(Session& session, NetworkKind kind, const std::vector<Network::Point>& adjusted,
                                    const NetworkPoints& approximate, const RunSummary& run) {
    Database& job = session.Database();
    platform::Command command(job);
    const std::int64_t task = TaskForResults(job, kind);
    AdjustedPlaces last(job, kind);
    QSet<QString> adjustedBefore;
    for (const Punkt& point : run.TOsnowaWyr)
        if (last.Gave(approximate[point.Nr])) adjustedBefore << point.Nr;
    job.Writing();
    job.Sql("delete from DETAIL where Master = ?1").Bind(1, task).Run();
    auto& insert =
        job.Sql("insert into DETAIL (Master, Nr, Nr1, X, Y, F1, F2, Type) values (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8)");
    for (const Network::Point& point : adjusted) {
        const Punkt before = approximate[point.at.Nr];
        const QString key = QString::number(PktNrNum(point.at.Nr));
        job.Writing();
        insert.Bind(1, task)
            .Bind(2, QStringView(point.at.Nr))
            .Bind(3, QStringView(key))
            .Bind(8, std::int64_t(point.yi));
        if (kind == NetworkKind::Plane)
            insert.Bind(4, before.X).Bind(5, before.Y).Bind(6, point.at.X - before.X).Bind(7, point.at.Y - before.Y);
        else
            insert.Bind(4, platform::Value())
                .Bind(5, before.H)
                .Bind(6, platform::Value())
                .Bind(7, point.at.H - before.H);
        insert.Run();
    }
    WriteRunSummary(job, task, run, adjustedBefore);
    // The directions that the sets were compared with were computed from former places.
    if (kind == NetworkKind::Plane)
        job.Sql("update DETAIL set F3 = null where Master in (select ID from MASTER where Type = '+KR')").Run();
    job.Changed(kDetail, 0, true);
    command.Commit();
    return task;
}

void ComputeAccuracyCharacteristics(Session& session, NetworkKind kind, std::int64_t results,
                                    const FactorMatrix& factor, double m0) {
    TMesg& mesg = session.Mesg();
    TSetup& setup = session.Setup();
    mesg.msg(QStringLiteral("CHARAKTERYSTYKA DOKŁADNOŚCI"));
    mesg.msg(QStringLiteral("Przygotowanie danych"));
    if (!(setup.pr_elips > 0)) setup.pr_elips = 1;

    Database& job = session.Database();
    std::vector<std::pair<std::int64_t, int>> rows;
    auto& read = job.Sql("select ID, Type from DETAIL where Master = ?1 and Type is not null");
    read.Bind(1, results);
    while (read.Step()) rows.emplace_back(read.Integer(0), int(read.Integer(1)));

    mesg.msg(QStringLiteral("Zapis wyników"));
    platform::Command command(job);
    auto& write = job.Sql("update DETAIL set F3 = ?2, F4 = ?3, F5 = ?4, F6 = ?5, H = ?6 where ID = ?1");
    for (const auto& [id, unknown] : rows) {
        if (unknown >= factor.Size() || unknown < int(kind == NetworkKind::Plane)) continue;
        job.Writing();
        write.Bind(1, id);
        if (kind == NetworkKind::Plane) {
            const PointAccuracy accuracy = AccuracyOf(factor.OfPair(unknown), m0, setup.pr_elips);
            write.Bind(2, accuracy.mx).Bind(3, accuracy.my).Bind(4, accuracy.A).Bind(5, accuracy.B);
            write.Bind(6, RadToAngle(setup, accuracy.phi));
        } else {
            write.Bind(3, m0 * std::sqrt(factor.Of(unknown)));
            for (int column : {2, 4, 5, 6}) write.Bind(column, platform::Value());
        }
        write.Run();
    }
    job.Changed(kDetail, 0, true);
    command.Commit();
}

double MapKilometre(const TSetup& setup, const RunSummary& run) {
    return run.TOsnowaWyr.empty() ? 0 : GroundToGridDist(setup, 1000, run.TOsnowaWyr[0].X, run.TOsnowaWyr[0].Y);
}

static RunSummary ReadRunFigures(Database& job, std::int64_t task) {
    RunSummary run;
    auto& header =
        job.Sql("select Typ1, F1, Typ2, Typ3, F2, F3, F4 from MASTER where ID = ?1 and Typ1 between 1 and ?2");
    if (!header.Bind(1, task).Bind(2, std::int64_t(RunSummary::Analysis)).Step()) return run;
    run = {RunSummary::Kind(header.Integer(0)),
           header.Number(1),
           int(header.Integer(2)),
           int(header.Integer(3)),
           header.Number(4),
           header.Number(5),
           header.Integer(6) != 0};
    header.Reset();
    return run;
}

static bool HaveObservationsChanged(Database& job, NetworkKind kind, const RunSummary& run) {
    const bool areGone = !run.ofTraverse && StateOfObservations(job, kind) == 0;
    return run.observations != 0 && !areGone && !FindObservations(job, kind, run.observations);
}

static bool HaveFixedPointsMoved(Session& session, NetworkKind kind, const RunSummary& run) {
    const NetworkPoints uncertain = kind == NetworkKind::Plane ? FindUncertainPoints(session) : NetworkPoints();
    return std::ranges::any_of(run.TOsnowaWyr, [&](const Punkt& was) {
        Punkt now;
        if (!session.Points().FindPkt(was.Nr, now)) return false;
        if (kind == NetworkKind::Levelling) return std::abs(now.H - was.Y) > kSame;
        return DistPkt(uncertain.value(was.Nr, now), was) > kSame;  // these were given elsewhere than they now lie
    });
}

bool IsOutdated(Session& session, NetworkKind kind, const RunSummary& run) {
    return HaveObservationsChanged(session.Database(), kind, run) || HaveFixedPointsMoved(session, kind, run) ||
           (run.mapKilometre > 0 && std::abs(run.mapKilometre - MapKilometre(session.Setup(), run)) > kSame);
}

static double Growth(double m0, int equations, int unknowns) {
    return equations > 0 && unknowns < equations ? m0 * std::sqrt(double(equations - unknowns) / equations) : 0;
}

double GrowthOfErrors(Session& session, NetworkKind kind) {
    Database& job = session.Database();
    const auto last = [&](NetworkKind of) { return ReadRunFigures(job, FindResults(job, of)); };
    const RunSummary run = last(kind);
    if (run.kind != RunSummary::Unknown) return Growth(run.m0, run.equations, run.unknowns);
    // Older jobs have the figures in their options only.
    const NetworkKind other = kind == NetworkKind::Plane ? NetworkKind::Levelling : NetworkKind::Plane;
    const TSetup& setup = session.Setup();
    return last(other).kind == RunSummary::Unknown ? Growth(setup.m0, setup.rows, setup.cols) : 0;
}

RunSummary ReadRunSummary(Database& job, std::int64_t task) {
    RunSummary run = ReadRunFigures(job, task);
    auto& rows = job.Sql("select Nr, X, Y from DETAIL where Master = ?1 and Type = ?2 order by ID");
    rows.Bind(1, task).Bind(2, std::int64_t(kFixedPointRow));
    while (rows.Step()) run.TOsnowaWyr.push_back({rows.Text(0), rows.Number(1), rows.Number(2)});
    run.alsoAdjusted = StateIn(StateOfTask(job, task), kAlsoAdjusted).toMap();
    return run;
}

}  // namespace fieldor
