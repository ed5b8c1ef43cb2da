#include "APPS/Fieldor/core/tasks/HandedOver.h"

#include <QCryptographicHash>
#include <QSet>

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {
namespace {

// What observations depend on, by the type of the task; not what "Oblicz" writes.
const QByteArray kReading =
    "ifnull(m.Typ1, 0) || case m.Type "
    "when 'PLG' then json_array(d.F1, d.F2) "
    "when 'NWT' then json_array(d.F1, d.F2, d.F3) "
    "when 'NWK' then json_array(d.F1, d.Nr2) "
    "when 'NWP' then json_array(d.F1, d.F2, d.F3, d.F5, d.F6, d.X) "
    "when 'STN' then iif(?2 = '+PT', json_array(d.F1, d.F2, d.F3, d.F5, d.F6), "
    "                                json_array(m.F1, d.F2, d.F3, d.F4, d.F5, d.F6)) end ";

// A text for each sight of a station, which may get further ones; otherwise one for all rows.
QStringList ReadingsOf(platform::Database& job, const QString& results, std::int64_t task,
                       const QByteArray& which = {}) {
    QStringList readings;
    auto& rows = job.Sql("select m.Type = 'STN', " + kReading +
                         "from DETAIL d join MASTER m on m.ID = d.Master where m.ID = ?1 " + which + "order by d.ID");
    for (rows.Bind(1, task).Bind(2, QStringView(results)); rows.Step();) {
        if (rows.Integer(0) || readings.isEmpty()) readings << QString();
        readings.last() += rows.Text(1);
    }
    for (QString& text : readings)
        text = QString::fromLatin1(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5).toBase64());
    return readings;
}

// The network has an observation between points of this task. It may have been taken out since.
bool IsObserved(platform::Database& job, const QString& results, std::int64_t task) {
    QSet<QString> points;
    auto& own = job.Sql("select N1, N2 from MASTER where ID = ?1 union select Nr, Nr1 from DETAIL where Master = ?1");
    for (own.Bind(1, task); own.Step();) points << PktNrOf(own.Text(0)) << PktNrOf(own.Text(1));
    auto& observations = job.Sql(
        "select d.Nr, iif(m.Type = '+KR', m.N1, d.Nr1) from DETAIL d join MASTER m on m.ID = d.Master "
        "where iif(?1 = '+PH', m.Type = '+DH', m.Type in ('+KR', '+BK')) "
        "and iif(m.Type = '+KR', d.Type = 1, ifnull(d.Type, 0) <> -1)");
    bool any = false;
    for (observations.Bind(1, QStringView(results)); observations.Step();)
        any |= points.contains(PktNrOf(observations.Text(0))) && points.contains(PktNrOf(observations.Text(1)));
    return any;
}

}  // namespace

void HandedOver(Session& session, const QString& results, const TaskIds& tasks) {
    platform::Table task(session.Database(), QStringLiteral("MASTER"));
    task.Open();
    for (const std::int64_t id : tasks) {
        if (!task.GoTo(id)) continue;
        QVariantMap readings = StateOf(task, kHandedOver).toMap();
        readings[results] = ReadingsOf(task.Data(), results, id, "and (m.Type <> 'STN' or d.Type = 1) ");  // references
        SetStateOf(task, kHandedOver, readings);
        task.PostIfModified();
    }
}

QStringList CorrectedTasks(Session& session, const QString& results) {
    platform::Database& job = session.Database();
    QStringList corrected;
    platform::Query task(job, QByteArray("select ID, State from MASTER where State like '%\"") + kHandedOver + "\"%'");
    for (task.Open(); !task.Eof(); task.Next()) {
        const std::int64_t id = task.Integer(u"ID");
        const QStringList before = StateIn(task.Text(u"State"), kHandedOver).toMap()[results].toStringList();
        const QStringList now = ReadingsOf(job, results, id);
        const bool isSame = std::ranges::all_of(before, [&](const QString& reading) { return now.contains(reading); });
        if (!isSame && IsObserved(job, results, id)) corrected << TaskCaption(job, id);
    }
    return corrected;
}

}  // namespace fieldor
