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

// What was read, not what "Oblicz" writes.
const QByteArray kReadings =
    "select m.ID, m.Type = 'STN', ifnull(m.Typ1, 0) || case m.Type when 'PLG' then json_array(d.F1, d.F2) "
    "when 'NWT' then json_array(d.F1, d.F2, d.F3) when 'NWK' then json_array(d.F1, d.Nr2) "
    "when 'NWP' then json_array(d.F1, d.F2, d.F3, d.F5, d.F6, d.X) "
    "else json_array(m.F1, d.F1, d.F2, d.F3, d.F4, d.F5, d.F6, d.F7, d.F8, d.F9) end "
    "from DETAIL d join MASTER m on m.ID = d.Master where m.Type in ";
// Most sights of a station lead to no point of the network.
const QByteArray kObserved =
    " and (m.Type <> 'STN' or d.Nr in (select substr(Nr, 1, instr(Nr || ',', ',') - 1) from "
    "(select Master, Nr from DETAIL union all select Master, Nr1 from DETAIL) "
    "where Master in (select ID from MASTER where Type in ('+KR', '+DH'))))";

Readings ReadingsIn(platform::Database& job, const QString& results, const QByteArray& which = {}) {
    Readings readings;
    const QByteArray types = results == u"+PT" ? "('PLG', 'STN')" : "('NWT', 'NWK', 'NWP', 'STN')";
    auto& rows = job.Sql(kReadings + types + which + " order by d.ID");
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
    QStringList corrected;
    for (const auto& [task, known] : session.The<KnownReadings>().of[results]) {
        const auto isKnown = [&](const auto& readings) { return std::ranges::includes(readings, known); };
        // Tasks get other keys when one is put before them.
        if (now.contains(task) && !isKnown(now[task]) && std::ranges::none_of(now | std::views::values, isKnown))
            corrected << TaskCaption(session.Database(), task);
    }
    return corrected;
}

}  // namespace fieldor
