#include "APPS/Fieldor/core/points/PointStarts.h"

#include <QJsonDocument>
#include <algorithm>

#include "APPS/Fieldor/core/points/Outline.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

void PointStarts::Add(const Punkt& start, const QString& result) {
    fStarts[result] << QJsonArray{start.Nr, start.X, start.Y, start.H};
}

QString PointStarts::Of(const QString& result) const {
    QJsonArray starts = fStarts.value({});
    for (const QJsonValue& own : fStarts.value(result)) starts << own;
    if (starts.isEmpty()) return {};
    return QString::fromUtf8(QJsonDocument(starts).toJson(QJsonDocument::Compact));
}

static Punkt StartIn(const platform::Query& taken) { return PointInRow(taken, PktNrOf(taken.Text(u"Nr"))); }

void ForEachStart(platform::Database& job, std::int64_t task,
                  const std::function<void(const Punkt& start, bool isStation)>& look) {
    QByteArrayList known{
        "select State, N1 as Nr, X1 as X, Y1 as Y, H1 as H, Type in ('STN', 'TAH', 'NWR') as IsStation from MASTER "
        "where ID = :task"};
    for (const char* digit : {"2", "3", "4"})
        known << QByteArray("select State, N#, X#, Y#, H#, 0 from MASTER where ID = :task").replace("#", digit);
    known << "select d.State, d.Nr, d.X, d.Y, d.H, 0 from MASTER m join DETAIL d on d.Master = m.ID where m.ID = :task "
             "and iif(m.Type = 'STN', d.Type = 1, m.Type in ('PLG', 'BUS', 'FST', 'FS3', 'SRD'))";
    platform::Query taken(job, known.join(" union all "));
    for (taken.Bind("task", task).Open(); !taken.Eof(); taken.Next()) {
        const Punkt start = StartIn(taken);
        const auto isStart = [&](const Share& result) { return result.Nr == start.Nr; };
        if (!start.Nr.isEmpty() && std::ranges::none_of(PointsIn(taken.Text(u"State")), isStart))
            look(start, taken.Integer(u"IsStation") != 0);
    }
}

// What a station of known height looks back to only orients it.
static void AddStartsOfAll(platform::Database& job, std::int64_t task, PointStarts& starts) {
    bool hasHeight = false;
    ForEachStart(job, task, [&](Punkt start, bool isStation) {
        if (hasHeight) start.H = 0;
        starts.Add(start);
        hasHeight = hasHeight || isStation;
    });
    platform::Query divided(job, "select Str from AREA where Master = :task");
    QStringList corners;
    for (divided.Bind("task", task).Open(); !divided.Eof(); divided.Next())
        ReadPointList(divided.Text(u"Str"), corners);
    for (const QString& nr : corners)
        if (Punkt corner{nr}; Points::FindIn(job, corner)) starts.Add({nr, corner.X, corner.Y});
}

// Of tasks whose rows each make a new point of known ones: a transformation, say.
static void AddOwnStarts(platform::Database& job, std::int64_t task, PointStarts& starts) {
    platform::Query rows(job,
                         "with Row as (select d.*, m.Type as Kind from MASTER m join DETAIL d on d.Master = m.ID where "
                         "             m.ID = :task) "
                         "select State, Nr, X, Y, H from Row where Kind = 'PXY' or "
                         "       Kind in ('TRF', 'TRU') and F4 is null union all "
                         "select State, Nr1, F1, F2, F6 from Row where Kind = 'PXY'");
    for (rows.Bind("task", task).Open(); !rows.Eof(); rows.Next())
        for (const Share& result : PointsIn(rows.Text(u"State"))) starts.Add(StartIn(rows), result.Nr);
    platform::Query header(job, "select State from MASTER where ID = :task");
    for (header.Bind("task", task).Open(); !header.Eof(); header.Next())  // a new task has none yet
        for (const auto& [before, now] : MovedPointsIn(header.Text(u"State")))
            if (before.Nr != now.Nr) starts.Add(before, now.Nr);
}

PointStarts StartsOf(platform::Database& job, std::int64_t task) {
    PointStarts starts;
    AddStartsOfAll(job, task, starts);
    AddOwnStarts(job, task, starts);
    return starts;
}

}  // namespace fieldor
