#include "APPS/Fieldor/core/data/NetworkState.h"

#include "APPS/Fieldor/core/data/JobTables.h"

#include <QCryptographicHash>

namespace fieldor {
namespace {

double StateOfRows(platform::Statement& rows, int columns) {
    QCryptographicHash hash(QCryptographicHash::Sha1);
    while (rows.Step())
        for (int i = 0; i < columns; ++i) {
            const QString text = rows.Text(i);
            hash.addData(QByteArray::number(rows.IsNull(i)) + text.toUtf8() + '\0');
        }
    constexpr int kExactly = 6;  // bytes that a double keeps
    return double(hash.result().first(kExactly).toHex().toLongLong(nullptr, 16));
}

const QString kPlaneResults = QStringLiteral("+PT");

QByteArray ObservationsOf(const QString& results) {
    return results == kPlaneResults ? "('+BK', '+KT', '+KR', '+AZ', '+NP', '+GP')" : "('+DH')";
}

}  // namespace

double StateOfObservations(platform::Database& job, const QString& results, std::int64_t end) {
    return StateOfRows(
        job.Sql("select m.Type, m.N1, d.Nr, d.Nr1, d.Nr2, d.Type, d.X, d.Y, d.H, d.F1, d.F2, "
                "case m.Type when '+DH' then d.F3 end from DETAIL d join MASTER m on d.Master = m.ID where m.Type in " +
                ObservationsOf(results) + " and d.ID < ?1 order by d.ID")
            .Bind(1, end),
        12);
}

std::int64_t FirstObservation(platform::Database& job, const QString& results) {
    auto& first = job.Sql(
        "select min(d.ID) from DETAIL d join MASTER m on d.Master = m.ID where "
        "iif(m.Type = '+KR', d.Type = 1, d.Type is not -1) and m.Type in " +
        ObservationsOf(results));
    first.Step();
    const std::int64_t id = first.Integer(0);
    first.Reset();
    return id;
}

bool HaveAllComeSince(platform::Database& job, const QString& results, std::int64_t task) {
    auto& row = job.Sql("select min(ID) > ?2 from DETAIL where Master = ?1");
    const std::int64_t first = FirstObservation(job, results);
    row.Bind(1, task).Bind(2, first).Step();
    const bool isOlder = first > 0 && row.Integer(0);
    row.Reset();
    return !isOlder;
}

double StateOfTraverse(platform::Database& job, std::int64_t task) {
    return StateOfRows(job.Sql("select m.N1, m.N2, m.Typ1, d.Nr, d.F1, d.F2 from DETAIL d join MASTER m "
                               "on d.Master = m.ID where m.ID = ?1 order by d.ID")
                           .Bind(1, task),
                       6);
}

// Tasks change their keys when others are put before them: a traverse is known by what it holds.
std::optional<std::int64_t> FindObservations(platform::Database& job, const QString& results, double state) {
    if (state == StateOfObservations(job, results)) return 0;
    if (results != kPlaneResults) return {};
    std::vector<std::int64_t> traverses;
    auto& find = job.Sql("select ID from MASTER where Type = 'PLG'");
    while (find.Step()) traverses.push_back(find.Integer(0));
    const auto found =
        std::ranges::find_if(traverses, [&](std::int64_t task) { return state == StateOfTraverse(job, task); });
    return found == traverses.end() ? std::nullopt : std::optional(*found);
}

bool HasNetworkRoles(platform::Database& job) { return HasTable(job, u"ROLES"); }

void MakeNetworkRoles(platform::Database& job) {
    if (!HasNetworkRoles(job))
        job.Execute(
            "create table ROLES (Point int, Network int, Adjusted int, Type int, A real, B real, "
            "primary key (Point, Network))");
}

bool HasNetworkRole(platform::Database& job, std::int64_t point) {
    if (!HasNetworkRoles(job)) return false;
    auto& role = job.Sql("select 1 from ROLES where Point = ?1");
    const bool hasOne = role.Bind(1, point).Step();
    role.Reset();
    return hasOne;
}

void KeepRole(platform::Database& job, std::int64_t point, int network, int type) {
    MakeNetworkRoles(job);
    job.Writing();
    job.Sql(
           "with now as (select rowid as Point, ifnull(Type, 0) as Type, ifnull(iif(?2 = 0, X, H), 0) as A, "
           "             ifnull(iif(?2 = 0, Y, 0), 0) as B from POINTS where rowid = ?1) "
           "insert or replace into ROLES "
           "select Point, ?2, ifnull((select r.Adjusted from ROLES r where r.Network = ?2 and "
           "       (r.Point, r.Type, r.A, r.B) = (now.Point, now.Type, now.A, now.B)), Type < 0), ?3, A, B from now")
        .Bind(1, point)
        .Bind(2, std::int64_t(network))
        .Bind(3, std::int64_t(type))
        .Run();
}

void KeepAdjusted(platform::Database& job, std::int64_t point, double X, double Y, double H) {
    if (!HasNetworkRoles(job)) return;
    job.Writing();
    job.Sql(
           "update ROLES set (A, B) = (select ifnull(iif(Network = 0, X, H), 0), ifnull(iif(Network = 0, Y, 0), 0) "
           "from POINTS where POINTS.rowid = Point) "
           "where Point = ?1 and Adjusted <> 0 and (A, B) = (iif(Network = 0, ?2, ?4), iif(Network = 0, ?3, 0))")
        .Bind(1, point)
        .Bind(2, X)
        .Bind(3, Y)
        .Bind(4, H)
        .Run();
}

void ForgetNetworkRoles(platform::Database& job, std::int64_t point) {
    if (!HasNetworkRoles(job)) return;
    job.Writing();
    job.Sql("delete from ROLES where Point = ?1").Bind(1, point).Run();
}

SameObservations::SameObservations(platform::Database& job) : fJob(job) {
    struct Run {
        std::int64_t task;
        QString type;
        double state;
    };
    std::vector<Run> runs;
    auto& find = job.Sql("select ID, Type, F2 from MASTER where Type in ('+PT', '+PH') and F2 <> 0");
    while (find.Step()) runs.push_back({find.Integer(0), find.Text(1), find.Number(2)});
    for (const Run& run : runs)
        if (const auto traverse = FindObservations(job, run.type, run.state))
            fKnown.push_back({run.task, run.type, *traverse});
    auto& former = job.Sql(
        "select distinct m.Type, d.F3, d.F4 from DETAIL d join MASTER m on d.Master = m.ID "
        "where m.Type in ('+PT', '+PH') and d.Type < 0 and d.F3 > 0");
    while (former.Step()) fFormer.push_back({former.Text(0), former.Integer(1), former.Number(2), 0});
    for (Former& of : fFormer)
        if (of.end == 0) of.traverse = FindObservations(job, of.type, of.state).value_or(0);
    std::erase_if(fFormer, [&](const Former& of) { return StateNow(of) != of.state; });
}

double SameObservations::StateNow(const Former& of) const {
    return of.traverse ? StateOfTraverse(fJob, of.traverse) : StateOfObservations(fJob, of.type, of.end);
}

void SameObservations::Written() {
    for (const auto& [task, type, traverse] : fKnown) {
        const double state = traverse ? StateOfTraverse(fJob, traverse) : StateOfObservations(fJob, type);
        fJob.Writing();
        fJob.Sql("update MASTER set F2 = ?2 where ID = ?1").Bind(1, task).Bind(2, state).Run();
        fJob.Changed(u"MASTER", task, false);
    }
    for (const Former& of : fFormer) {
        const auto& [type, end, state, traverse] = of;
        const double now = StateNow(of);
        fJob.Writing();
        fJob.Sql(
                "update DETAIL set F4 = ?4 where Type < 0 and F3 = ?2 and F4 = ?3 and "
                "Master in (select ID from MASTER where Type = ?1)")
            .Bind(1, QStringView(type))
            .Bind(2, end)
            .Bind(3, state)
            .Bind(4, now)
            .Run();
    }
}

}  // namespace fieldor
