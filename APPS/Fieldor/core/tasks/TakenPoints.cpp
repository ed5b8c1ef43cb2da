#include "APPS/Fieldor/core/tasks/TakenPoints.h"

#include <algorithm>

#include "APPS/Fieldor/core/points/PointMaker.h"

namespace fieldor {
namespace {

// Whether a task uses the height that its header has taken over for N#, or its rows (# = 0). Some were told to leave
// heights out, and those of references only serve a check.
constexpr char kUsesHeight[] =
    "case Type when 'STN' then coalesce(Nr4, '') <> '1' "
    "when 'TAH' then coalesce(Typ2, 0) <> 1 and (# = 1 or # = 2 and X4 is not null or # = 3 and Y4 is not null) "
    "when 'PLG' then (# = 0 or Typ2 = 2) and not coalesce(json_extract(State, '$.switches.BezH'), 0) "
    "when 'ODL' then coalesce(json_extract(State, '$.switches.SkosneCB') or "
    "                         json_extract(State, '$.switches.Spadki1'), 1) "
    "when 'MBI' then coalesce(json_extract(State, '$.switches.CB3D'), 1) "
    "when 'RZT' then coalesce(json_extract(State, '$.switches.CB3D'), 1) "
    "when 'PNS' then 0 when 'RZK' then 0 when 'RZL' then 0 when 'PL1' then 0 else 1 end";

// Without rows, the tasks of some types have computed nothing from it yet.
constexpr char kTakenInHeader[] =
    "select ID as Task, State, N# as Nr, X# as X, Y# as Y, iif(@, H#, null) as H from MASTER "
    "where :deleted or Type not in ('DOM', 'TAH', 'RZT', 'MBI') or ID in (select Master from DETAIL)";

QByteArrayList InHeaders() {
    QByteArrayList taken;
    for (const char* digit : {"1", "2", "3", "4"})
        taken << QByteArray(kTakenInHeader).replace("@", kUsesHeight).replace("#", digit);
    return taken;
}

QByteArrayList InRows() {
    const QByteArray heightOfRow = QByteArray("iif((select @ from MASTER where ID = Master), H, null)")
                                       .replace("@", kUsesHeight)
                                       .replace("#", "0");
    return {"select Master, null, Nr, X, Y, " + heightOfRow +
                " from DETAIL where Type = 1 and Master in "
                "(select ID from MASTER where Type = 'STN' and X1 is not null)",
            // Pickets of a station without a height have none either.
            "select ID, State, N1, null, null, 0 from MASTER where X1 is not null and H1 is null and F1 > 0 and "
            "(Type = 'STN' and coalesce(Nr4, '') <> '1' or Type in ('TAH', 'NWR') and coalesce(Typ2, 0) <> 1)",
            // The given points of rows, unless another row has put them there or a file has brought them (F4).
            "select t.ID, coalesce(r.State, t.State), r.Nr, r.X, r.Y, " + heightOfRow +
                " from DETAIL r join MASTER t on t.ID = r.Master "
                "where (t.Type in ('SRD', 'FST', 'FS3', 'RZT', 'MBI', 'PNS', 'RZK', 'RZL', 'PL1') or "
                "(:corrected and (t.Type in ('PLG', 'BUS') or t.Type in ('TRF', 'TRU') and r.F4 is null))) "
                "and coalesce(r.Type, 0) <> -1 "
                "and iif((r.Master, r.Nr) in (select Master, Nr1 from DETAIL where Nr1 is not null), 0, 1)"};
}

// Those of which a transformation has made new points without rows.
const QByteArrayList kTransformed = {
    "select MASTER.ID, null, json_extract(value, '$[3]'), nullif(json_extract(value, '$[5]'), 0), "
    "nullif(json_extract(value, '$[6]'), 0), nullif(json_extract(value, '$[7]'), 0) "
    "from MASTER, json_each(State, '$.points') where :corrected and MASTER.Type in ('TRF', 'TRU') "
    "and json_array_length(value) > 7 and json_extract(value, '$[3]') <> json_extract(value, '$[4]') "
    "and json_extract(value, '$[4]') in (select Nr from POINTS)"};

// Those through which the cuts of a division and the lines of a crossing are led.
const QByteArrayList kLedThrough = {
    "select Master, null, json_extract(State, '$.through[0]'), json_extract(State, '$.through[2]'), "
    "json_extract(State, '$.through[3]'), null from DETAIL "
    "where Master in (select ID from MASTER where Type = 'PDZ') "
    "and round(json_extract(State, '$.through[1]'), 3) = round(F2, 3)",
    "select MASTER.ID, null, json_extract(value, '$[3]'), json_extract(value, '$[4]'), "
    "json_extract(value, '$[5]'), null from MASTER, json_each(State, '$.through') where MASTER.Type in "
    "('PPR', 'PPO') "
    "and round(json_extract(value, '$[0]'), 3) in (round(F1, 3), round(F3, 3))"};

const QByteArrayList kFitPoints = {
    // Those that the job has given, in the system of the results.
    "select Master, null, Nr1, F1, F2, null from DETAIL "
    "where Master in (select ID from MASTER where Type = 'TRP') and coalesce(Type, 0) <> -1 and "
    "json_extract(State, '$.fromJob.F1[0]') = F1",
    // And in the first one. A transformation may have taken them to the others since, but not where
    // "Transformacja układów" has made them.
    "select r.Master, null, r.Nr, r.X, r.Y, null from DETAIL r join POINTS p on p.Nr = r.Nr "
    "where :corrected and r.Master in (select ID from MASTER where Type = 'TRP') and "
    "coalesce(r.Type, 0) <> -1 and json_extract(r.State, '$.fromJob.X[0]') = r.X and "
    "(abs(p.X - r.F1) + abs(p.Y - r.F2) > 0.01 * (abs(r.X - r.F1) + abs(r.Y - r.F2)) or exists "
    "(select 1 from DETAIL c where c.Nr1 = r.Nr and c.Nr <> r.Nr and abs(c.F1 - p.X) < 0.01 and "
    "c.Master in (select ID from MASTER where Type = 'TRU')))"};

// Compared points whose mean is stored, unless they were typed or came from another job. The comparison names deleted
// ones itself.
const QByteArrayList kCompared = {
    "select Master, State, Nr, X, Y, H from DETAIL where Master in (select ID from MASTER where Type = 'PXY') "
    "and :corrected and coalesce(NR2, json_extract(State, '$.points.Nr')) is not null and "
    "abs(cast(json_extract(State, '$.Nr') as real) - coalesce(X, H)) < 0.001",
    "select Master, State, Nr1, F1, F2, F6 from DETAIL "
    "where Master in (select ID from MASTER where Type = 'PXY') and :corrected and coalesce(NR2, "
    "json_extract(State, '$.points.Nr')) is not null and "
    "abs(cast(json_extract(State, '$.Nr1') as real) - coalesce(F1, F6)) < 0.001"};

const QByteArrayList kFixedInNetworks = {
    "select Master, null, Nr, X, Y, null from DETAIL "
    "where Master in (select ID from MASTER where Type = '+PT') group by Nr having max(Type) = -1",
    "select Master, null, Nr, null, null, Y from DETAIL "
    "where Master in (select ID from MASTER where Type = '+PH') group by Nr having max(Type) = -1"};

QByteArray AllTaken() {
    return (InHeaders() + InRows() + kTransformed + kLedThrough + kFitPoints + kCompared + kFixedInNetworks)
        .join(" union all ");
}

QByteArray TakenBy(const QByteArray& tasks) {
    if (tasks.isEmpty()) return AllTaken();
    return "select * from (" + AllTaken() + ") where Task in (select ID from MASTER where " + tasks + ')';
}

}  // namespace

TakenPoints::TakenPoints(platform::Database& job, LookFor what, const QByteArray& tasks) : Query(job, TakenBy(tasks)) {
    Bind("corrected", what != Deleted).Bind("deleted", what != Corrected).Open();
}

bool TakenPoints::IsResult() const {
    return std::ranges::any_of(PointsIn(Text(u"State")), [nr = Nr()](const Punkt& made) { return made.Nr == nr; });
}

}  // namespace fieldor
