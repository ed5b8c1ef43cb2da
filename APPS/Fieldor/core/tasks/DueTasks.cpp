#include "APPS/Fieldor/core/tasks/DueTasks.h"

#include <algorithm>
#include <ranges>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

// What each task has taken over from the job, without results of its own: points of its header, the corners of a
// divided plot, and the points that its rows start from. The height of a mere reference doesn't count. A station may
// have got its height after its pickets.
constexpr char kDue[] = R"(
with taken (Task, State, Item, X, Y, H) as (
    select ID, null, N1, X1, Y1, case
        when Type = 'STN' then iif(F1 > 0 and coalesce(Nr4, '') <> '1', coalesce(H1, 0), null)
        when Type in ('TAH', 'NWR') then iif(F1 > 0 and coalesce(Typ2, 0) <> 1, coalesce(H1, 0), null)
        else H1 end from MASTER union all
    select ID, null, N2, X2, Y2, iif(Type = 'TAH' or (Type = 'PLG' and Typ2 <> 2), null, H2) from MASTER union all
    select ID, null, N3, X3, Y3, null from MASTER union all
    select ID, null, N4, X4, Y4, null from MASTER union all
    select m.ID, null, value ->> 0, value ->> 1, value ->> 2, null
    from MASTER m, json_each(nullif(m.State, ''), '$.corners') where m.Type = 'PDZ' union all
    select d.Master, d.State, d.Nr, d.X, d.Y, iif(m.Type = 'STN', null, d.H)
    from DETAIL d join MASTER m on m.ID = d.Master
    where (m.Type in ('FST', 'FS3', 'PLG', 'BUS', 'RZT', 'SRD') or (m.Type = 'STN' and d.Type = 1))
    and coalesce(d.Type, 0) <> -1),
numbered as (select *, substr(Item, 1, instr(Item || ',', ',') - 1) as Nr from taken where X is not null or H is not null),
moved as (
    select t.Task, max(m.Type in ('STN', 'TAH', 'NWR') or abs(t.X - p.X) > 0.001 or abs(t.Y - p.Y) > 0.001) as ForAll
    from numbered t join POINTS p on p.Nr = t.Nr join MASTER m on m.ID = t.Task
    where (abs(t.X - p.X) > 0.001 or abs(t.Y - p.Y) > 0.001 or (p.H <> 0 and abs(t.H - p.H) > 0.001))
    and instr(coalesce(json_extract(nullif(m.State, ''), '$.points'), '') ||
              coalesce(json_extract(nullif(t.State, ''), '$.points'), ''), '"' || t.Nr || '"') = 0 group by t.Task)
select ID, coalesce(json_extract(nullif(State, ''), '$.changed') = 'since', 0) as IsChanged, coalesce(ForAll, 0) as ForAll
from MASTER left join moved on Task = ID where IsChanged or Task is not null order by ID)";

TaskIds DueTasks(platform::Database& job) {
    TaskIds due;
    platform::Query tasks(job, kDue);
    for (tasks.Open(); !tasks.Eof(); tasks.Next()) {
        const std::int64_t id = tasks.Integer(u"ID");
        const std::vector<Share> given = SharesOf(job, id);
        const bool isOnlyHeight = !tasks.Integer(u"IsChanged") && !tasks.Integer(u"ForAll");
        if (isOnlyHeight ? std::ranges::any_of(given, &Share::HasHeight) : !given.empty()) due.push_back(id);
    }
    return due;
}

void TellWhatIsDue(Session& session) {
    constexpr size_t kNamed = 10;
    if (!session.HasJob()) return;
    const TaskIds due = DueTasks(session.Database());
    if (due.empty()) return;
    QStringList text{QStringLiteral("Zmieniły się dane zadań lub punkty, z których wychodzą. Przelicz je ponownie:")};
    for (const std::int64_t task : due | std::views::take(kNamed)) text << TaskCaption(session.Database(), task);
    if (due.size() > kNamed) text << QStringLiteral("i dalsze (%1)").arg(due.size() - kNamed);
    session.Mesg().log(text.join(u'\n'));
}

}  // namespace fieldor
