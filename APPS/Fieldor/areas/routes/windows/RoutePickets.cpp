#include "APPS/Fieldor/areas/routes/windows/RoutePickets.h"

#include "APPS/Fieldor/areas/routes/windows/RouteBase.h"
#include "APPS/Fieldor/areas/routes/windows/RouteTask.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

// Those of a whole route go on from one task to the next. The ones beyond its end have no place.
static const QByteArray kPickets =
    "with PICKETS as (select DETAIL.F1 as F1, DETAIL.F2 as F2, DETAIL.State as State, MASTER.ID as Task, "
    "substr(DETAIL.Nr, 1, instr(DETAIL.Nr || ',', ',') - 1) as Nr, "
    "case MASTER.Type when 'PGL' then 0 else MASTER.ID end as Element, "
    "case MASTER.Type when 'PGL' then MASTER.F3 when 'KLO' then MASTER.F4 else MASTER.F2 end as Start "
    "from DETAIL join MASTER on MASTER.ID = DETAIL.Master where MASTER.Type in ('PGL', 'TRS', 'KLO', 'LKL') "
    "and DETAIL.F1 is not null and DETAIL.X is not null and DETAIL.Nr <> '') ";

std::optional<RoutePlace> PlaceOnRoute(platform::Database& job, const QString& nr) {
    platform::Query picket(job, kPickets + "select * from PICKETS where instr(:nr, Nr) = 1");
    for (picket.Bind("nr", nr).Open(); !picket.Eof(); picket.Next()) {
        const QString suffix = nr.mid(picket.Text(u"Nr").size());
        if (suffix.isEmpty() || StateIn(picket.Text(u"State"), kOffsets).toMap().contains(suffix))
            return RoutePlace{.chainage = *picket.Number(u"F1"),
                              .element = picket.Integer(u"Element"),
                              .task = picket.Integer(u"Task"),
                              .start = picket.Number(u"Start").value_or(0),
                              .suffix = suffix};
    }
    return {};
}

QString NextOnRoute(platform::Database& job, const RoutePlace& last) {
    platform::Query next(job, kPickets +
                                  "select * from PICKETS where (Task, F1) > (:task, :chainage) and ifnull(F2, 0) = 0 "
                                  "order by Task, F1 limit 1");
    next.Bind("task", last.task).Bind("chainage", last.chainage).Open();
    if (next.Eof() || *next.Number(u"F1") < last.chainage) return {};  // another route
    const bool hasPoint = last.suffix.isEmpty() || StateIn(next.Text(u"State"), kOffsets).toMap().contains(last.suffix);
    return hasPoint ? next.Text(u"Nr") + last.suffix : QString();
}

QString FirstOnRoute(platform::Database& job, RoutePlace picket, double start) {
    platform::Query back(job, kPickets +
                                  "select Task, F1 from PICKETS where (Task, F1) <= (:task, :chainage) "
                                  "order by Task desc, F1 desc");
    back.Bind("task", picket.task).Bind("chainage", picket.chainage).Open();
    for (; !back.Eof() && picket.chainage > start && *back.Number(u"F1") <= picket.chainage; back.Next()) {
        picket.task = back.Integer(u"Task");
        picket.chainage = *back.Number(u"F1");
    }
    picket.chainage = start;
    return NextOnRoute(job, picket);
}

QString NextWithoutHeight(platform::Database& job, double chainage) {
    platform::Query next(job, kPickets +
                                  "select Nr from PICKETS where F1 > :chainage and ifnull(F2, 0) = 0 "
                                  "and Nr not in (select Nr from POINTS where H <> 0) order by Task, F1 limit 1");
    next.Bind("chainage", chainage).Open();
    return next.Eof() ? QString() : next.Text(u"Nr");
}

std::optional<double> HeightOnCurve(platform::Database& job, const QString& nr) {
    platform::Query height(job,
                           "select D.F2 from DETAIL D join MASTER M on M.ID = D.Master "
                           "where M.Type = 'LKP' and instr(D.Nr || ',', :nr || ',') = 1 "
                           "and iif(M.F4 < 0, abs(D.F1 - ifnull(M.F5, 0)), D.F1 - ifnull(M.F5, 0)) "
                           "between 0.01 and M.F1 * abs(M.F3 - M.F2) - 0.01");
    height.Bind("nr", nr).Open();
    return height.Eof() ? std::nullopt : height.Number(u"F2");
}

std::optional<RouteArc> ArcOfRoute(platform::Database& job, const TaskValues& task) {
    const QString centre = PktNrOf(task.Text("N1")), end = PktNrOf(task.Text("N2"));
    if (centre.isEmpty()) return {};
    platform::Table curves(job, QStringLiteral("MASTER"));
    curves.SetRange(QStringLiteral("Type"), QStringLiteral("PGL"));
    curves.Open();
    for (curves.First(); !curves.Eof(); curves.Next()) {
        const TaskValues curve(curves, task.Setup());
        const auto has = [&](const char* column, const QString& nr) { return PktNrOf(curve.Text(column)) == nr; };
        const bool isStart = has("Nr3", end);
        const auto axis =
            has("Nr1", centre) && (isStart || has("Nr4", end)) ? AxisOf(curve) : std::unexpected(QString());
        if (!axis) continue;
        const double from = axis->StartOf(RoutePart::Arc), to = axis->StartOf(RoutePart::Clothoid2);
        const bool isOfRoute = std::abs((isStart ? from : to) - task.OrZero("F2")) <= 2 * kChainageRounding;
        const bool isRight = (axis->Points().turn == Turn::Right) == isStart;
        return RouteArc{.length = to - from,
                        .direction = !isOfRoute ? 0.0
                                     : isStart  ? 1
                                                : -1,
                        .turn = isRight ? Turn::Right : Turn::Left};
    }
    return {};
}

QString DoubtAboutArc(TaskWindow& window) {
    const TaskValues task = window.HeaderValues();
    const auto arc = ArcOfRoute(window.Ms.Data(), task);
    return arc && arc->turn != TurnOf(task)
               ? QStringLiteral("Łuk trasy skręca od tego punktu w drugą stronę. Zmień zwrot")
               : QString();
}

}  // namespace fieldor
