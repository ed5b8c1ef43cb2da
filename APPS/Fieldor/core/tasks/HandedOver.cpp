#include "APPS/Fieldor/core/tasks/HandedOver.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>

#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

// By task, numbers that change with what was read: one for each sight of a station, otherwise one for all.
using Readings = std::map<std::int64_t, std::set<size_t>>;

struct KnownReadings {
    explicit KnownReadings(Session&) {}
    std::map<QString, Readings> of = {{QStringLiteral("+PT"), {}}, {QStringLiteral("+PH"), {}}};  // by results
};

struct Network {
    QByteArray observations;  // their types
    QByteArray readings;      // that they depend on, by the type of the task; not what "Oblicz" writes
};
const std::map<QString, Network> kNetworks = {
    {QStringLiteral("+PT"),
     {"('+KR', '+BK')",
      "when 'STN' then json_array(d.F1, d.F2, iif(m.Typ1 = 1, 0, d.F3), d.F5, d.F6) "
      "when 'PLG' then json_array(d.F1, d.F2) "}},
    {QStringLiteral("+PH"),
     {"('+DH')",
      "when 'STN' then json_array(m.F1, d.F2, d.F3, d.F4, d.F5, d.F6) "
      "when 'NWT' then json_array(d.F1, d.F2, d.F3) when 'NWK' then json_array(d.F1, d.Nr2) "
      "when 'NWP' then json_array(d.F1, d.F2, d.F3, d.F5, d.F6, d.X) "}}};

// From where to where; a number may have a code behind a comma. Only a sight of a station to its reference has Type 1,
// and what comes from a line has none.
const QByteArray kObservations =
    "select d.Type, iif(m.Type = '+KR', m.N1, d.Nr) as Start, iif(m.Type = '+KR', d.Nr, d.Nr1) as Target "
    "from DETAIL d join MASTER m on m.ID = d.Master where m.Type in ";
// The points of levelling lines and traverses, in their order.
const QByteArray kPlaces =
    "select ID as Task, 0 as Place, N1 as Nr from MASTER union all select ID, 1e18, N2 from MASTER "
    "union all select Master, ID, ifnull(Nr1, Nr) from DETAIL "
    "where Master in (select ID from MASTER where Type in ('PLG', 'NWT', 'NWK', 'NWP'))";
// The network has an observation of this sight, or one that leads along this line.
const QByteArray kObserved =
    "and iif(m.Type = 'STN', "
    "(m.N1, d.Nr) in (select Start, substr(Target, 1, instr(Target || ',', ',') - 1) from Observed where Type = 1), "
    "m.ID in (select a.Task from Observed o join Places a on a.Nr = o.Start join Places b on b.Nr = o.Target "
    "where o.Type is null and b.Task = a.Task and b.Place > a.Place)) ";

Readings ReadingsIn(platform::Database& job, const QString& results, const QByteArray& which = {}) {
    const Network& network = kNetworks.at(results);
    Readings readings;
    auto& rows = job.Sql("with Observed as (" + kObservations + network.observations + "), Places as (" + kPlaces +
                         ") select m.ID, m.Type = 'STN', ifnull(m.Typ1, 0) || case m.Type " + network.readings +
                         "end as Reading from DETAIL d join MASTER m on m.ID = d.Master where Reading is not null " +
                         which + "order by d.ID");
    while (rows.Step()) {
        std::set<size_t>& known = readings[rows.Integer(0)];
        if (rows.Integer(1))
            known.insert(qHash(rows.Text(2)));
        else
            known = {qHash(rows.Text(2), known.empty() ? 0 : *known.begin())};
    }
    return readings;
}

}  // namespace

void RememberReadings(Session& session) {
    for (auto& [results, known] : session.The<KnownReadings>().of)
        known = ReadingsIn(session.Database(), results, kObserved);
}

void HandedOver(Session& session, const QString& results, const TaskIds& tasks) {
    Readings now = ReadingsIn(session.Database(), results, kObserved);
    for (const std::int64_t task : tasks) session.The<KnownReadings>().of[results][task] = now[task];
}

QStringList CorrectedTasks(Session& session, const QString& results) {
    Readings now = ReadingsIn(session.Database(), results);
    const Readings observed = ReadingsIn(session.Database(), results, kObserved);
    QStringList corrected;
    for (const auto& [task, known] : session.The<KnownReadings>().of[results]) {
        const auto isKnown = [&](const auto& readings) { return std::ranges::includes(readings, known); };
        // Tasks get other keys when one is put before them.
        if (observed.contains(task) && !isKnown(now[task]) && std::ranges::none_of(now | std::views::values, isKnown))
            corrected << TaskCaption(session.Database(), task);
    }
    return corrected;
}

}  // namespace fieldor
