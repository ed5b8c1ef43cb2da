#include "APPS/Fieldor/core/tasks/HandedOver.h"

#include <QCryptographicHash>

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/AdjustmentTasks.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {
namespace {

bool IsNetwork(const QString& results) { return results == u"+PT" || results == u"+PH"; }
// The traverse or line that was made of stations: 12 for "+PT12".
std::int64_t RunOf(const QString& copy) { return copy.mid(3).toLongLong(); }

// What observations depend on, by the type of the task; not what "Oblicz" writes.
const QByteArray kReading =
    "ifnull(m.Typ1, 0) || case m.Type "
    "when 'PLG' then json_array(d.F1, d.F2) "
    "when 'NWT' then json_array(d.F1, d.F2, d.F3) "
    "when 'NWK' then json_array(d.F1, d.Nr2) "
    "when 'NWP' then json_array(d.F1, d.F2, d.F3, d.F5, d.F6, d.X) "
    "when 'STN' then iif(?2 like '+PT%', json_array(d.F1, d.F2, d.F3, d.F5, d.F6), "
    "                                    json_array(m.F1, d.F2, d.F3, d.F4, d.F5, d.F6)) end ";

// For each sight of a station, which may get further ones, otherwise for all rows: the points in their order, by a text
// that changes with what was read.
QVariantMap ReadingsOf(platform::Database& job, const QString& results, std::int64_t task,
                       const QByteArray& which = {}) {
    std::vector<std::pair<QString, QStringList>> readings;
    auto& rows = job.Sql("select m.Type = 'STN', m.N1, m.N2, iif(m.Type like 'NW%', d.Nr1, d.Nr), " + kReading +
                         "from DETAIL d join MASTER m on m.ID = d.Master where m.ID = ?1 " + which + "order by d.ID");
    for (rows.Bind(1, task).Bind(2, QStringView(results)); rows.Step();) {
        if (rows.Integer(0) || readings.empty())
            readings.push_back({{}, {PktNrOf(rows.Text(1)), PktNrOf(rows.Text(2))}});
        readings.back().first += rows.Text(4);
        readings.back().second << PktNrOf(rows.Text(3));
    }
    QVariantMap points;
    for (const auto& [text, of] : readings)
        points[QString::fromLatin1(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5).toBase64())] = of;
    return points;
}

// Which sights of a station were given. A traverse or a line takes its references and other stations.
QByteArray Given(const QString& results, bool all) {
    if (!all) return "and d.Type = 1 ";
    return IsNetwork(results) ? "" : "and (d.Type = 1 or d.Nr in (select N1 from MASTER where Type = 'STN')) ";
}

using Ends = std::pair<QString, QString>;  // from the station
std::vector<Ends> ObservationsOf(platform::Database& job, const QString& results) {
    std::vector<Ends> ends;
    auto& rows = job.Sql(
        "select iif(m.Type = '+KR', m.N1, d.Nr), iif(m.Type = '+KR', d.Nr, d.Nr1) "
        "from DETAIL d join MASTER m on m.ID = d.Master "
        "where iif(?1 = '+PH', m.Type = '+DH', m.Type in ('+KR', '+BK')) "
        "and iif(m.Type = '+KR', d.Type = 1, ifnull(d.Type, 0) <> -1)");
    for (rows.Bind(1, QStringView(results)); rows.Step();)
        ends.emplace_back(PktNrOf(rows.Text(0)), PktNrOf(rows.Text(1)));
    return ends;
}

// Between points of the task as they were then, of which one is another now. It may have been taken out since.
bool HasFormer(const std::vector<Ends>& observations, const QStringList& before, const QStringList& now) {
    return std::ranges::any_of(observations, [&](const Ends& ends) {
        const qsizetype from = before.indexOf(ends.first), to = before.indexOf(ends.second);
        return from >= 0 && to >= 0 && (before[from] != now.value(from) || before[to] != now.value(to));
    });
}

QStringList PointsOf(const QVariantMap& readings) {
    QStringList all;
    for (const QVariant& points : readings) all += points.toStringList();
    return all;
}

// Between points of the task as they were then, and not as they are now. A station has measured only from itself.
QStringList LeftBehind(const std::vector<Ends>& observations, bool isStation, const QVariantMap& before,
                       const QVariantMap& now) {
    const QStringList former = PointsOf(before), current = PointsOf(now);
    const auto has = [&](const QStringList& points, const Ends& ends) {
        return points.contains(ends.first) && points.contains(ends.second) &&
               (!isStation || ends.first == points.front());
    };
    QStringList left;
    for (const Ends& ends : observations)
        if (has(former, ends) && !has(current, ends)) left << ends.first + u'-' + ends.second;
    return left;
}

// From one end to the other. Points beside the line stand elsewhere in another book.
QStringList RouteOf(const QVariantMap& readings) {
    const QStringList points = PointsOf(readings), ends = points.mid(0, 2);
    QStringList between = points.mid(2);
    between.removeIf([&](const QString& nr) { return nr.isEmpty() || ends.contains(nr); });
    between.sort();
    between.removeDuplicates();
    return ends + between;
}

// What levelling lines have given, by their routes. One that was made of another has the same, and the same readings.
QHash<QStringList, QVariantList> LegsByRoute(platform::Database& job, const QString& results) {
    QHash<QStringList, QVariantList> legs;
    if (results != u"+PH") return legs;
    platform::Query line(job, QByteArray("select State from MASTER where State like '%\"") + kGivenLegs + "\"%'");
    for (line.Open(); !line.Eof(); line.Next()) {
        const QString state = line.Text(u"State");
        const QVariantMap readings = StateIn(state, kHandedOver).toMap()[results].toMap();
        legs[RouteOf(readings)] += StateIn(state, kGivenLegs).toList();
    }
    return legs;
}

// A line may give itself whole, later in parts, or have got a point between: its former observations would count beside
// the new ones. They are named as long as they are there. So are those of `others` with its route.
QStringList LeftOfLine(const QString& results, platform::Table& line, QVariantList legs, const QVariantList& others) {
    const QVariantList given = StateOf(line, kGivenLegs).toList() + others;
    auto& observed = line.Data().Sql(
        "select 1 from DETAIL d join MASTER m on m.ID = d.Master "
        "where iif(?4 = '+PH', m.Type = '+DH', m.Type in ('+BK', '+KT')) and ifnull(d.Type, 0) <> -1 "
        "and d.Nr = ?1 and d.Nr1 = ?2 and ifnull(d.Nr2, '') = ?3");
    QStringList left;
    for (const QVariant& leg : given) {
        if (legs.contains(leg)) continue;
        const QStringList points = leg.toStringList();
        const QString target = points.value(2, QStringLiteral(""));  // only an angle has one
        observed.Bind(1, QStringView(points[0])).Bind(2, QStringView(points[1])).Bind(3, QStringView(target));
        const bool isThere = observed.Bind(4, QStringView(results)).Step();
        observed.Reset();
        if (!isThere) continue;
        left << points.join(u'-');
        legs << leg;
    }
    SetStateOf(line, kGivenLegs, legs);
    return left;
}

void TellLeft(Session& session, QStringList left) {
    left.removeDuplicates();
    session.Mesg().warning(
        u"W module Wyrównanie pozostały obserwacje, których przekazane zadania już nie dają. "
        u"Usuń je, jeżeli nie pochodzą z innych pomiarów",
        left);
}

// A traverse in plan has no use for heights.
bool IsInUse(platform::Database& job, const QString& copy) {
    platform::Query line(job,
                         "select ID from MASTER where ID = :id and (:heights = 0 or Type <> 'PLG' "
                         "or json_extract(State, '$.switches.BezH') = 0)");
    line.Bind("id", RunOf(copy)).Bind("heights", std::int64_t(copy.startsWith(u"+PH"))).Open();
    return !line.Eof();
}

// A traverse or a line has only the sights from its points to their neighbours, or from between them.
bool IsLeg(const QStringList& run, const QString& from, const QString& to) {
    bool isLeg = !run.contains(from);
    for (qsizetype i = 1; i < run.size(); ++i)
        isLeg |= (run[i - 1] == from && run[i] == to) || (run[i - 1] == to && run[i] == from);
    return isLeg;
}

}  // namespace

void HandedOver(Session& session, const QString& results, const TaskIds& tasks, bool all, const GivenLegs& legs) {
    platform::Table task(session.Database(), QStringLiteral("MASTER"));
    task.Open();
    const std::vector<Ends> observations = ObservationsOf(task.Data(), results);
    const QHash<QStringList, QVariantList> given = LegsByRoute(task.Data(), results);
    QStringList left;
    for (const std::int64_t id : tasks) {
        if (!task.GoTo(id)) continue;
        QVariantMap readings = StateOf(task, kHandedOver).toMap();
        const QVariantMap before = readings[results].toMap();
        QVariantMap now = ReadingsOf(task.Data(), results, id, Given(results, all));
        if (!all) {
            const QStringList again = PointsOf(now), seen = PointsOf(ReadingsOf(task.Data(), results, id));
            for (const auto& [reading, points] : before.asKeyValueRange())
                if (const QString nr = points.toStringList().last(); seen.contains(nr) && !again.contains(nr))
                    now[reading] = points;
        }
        left += LeftBehind(observations, task[u"Type"].Text() == u"STN", before, now);
        if (const auto line = legs.find(id); line != legs.end())
            left += LeftOfLine(results, task, line->second, given.value(RouteOf(now)));
        readings[results] = now;
        SetStateOf(task, kHandedOver, readings);
        task.PostIfModified();
    }
    TellLeft(session, left);
}

void FollowRuns(platform::Database& job, const TaskIds& stations,
                const std::function<std::int64_t(std::int64_t run)>& now) {
    for (const std::int64_t id : stations) {
        platform::Query station(job, "select State from MASTER where ID = :id");
        station.Bind("id", id).Open();
        const QString state = station.Text(u"State");
        const QVariantMap before = StateIn(state, kHandedOver).toMap();
        QVariantMap after;
        for (const auto& [copy, readings] : before.asKeyValueRange())
            if (IsNetwork(copy))
                after[copy] = readings;
            else if (const std::int64_t run = now(RunOf(copy)))
                after[copy.left(3) + QString::number(run)] = readings;
        if (after == before) continue;
        platform::Query(job, "update MASTER set State = :state where ID = :id")
            .Bind("state", StateWith(state, kHandedOver, after.isEmpty() ? QVariant() : after))
            .Bind("id", id)
            .Execute();
    }
}

void DeleteHandedOver(Session& session, const TaskIds& tasks, const std::function<void()>& erase) {
    platform::Database& job = session.Database();
    struct Copy {
        QString name;
        bool isStation;
        QVariantMap before;
    };
    std::vector<Copy> copies;
    for (const std::int64_t id : tasks) {
        platform::Query task(job, "select Type, State from MASTER where ID = :id");
        task.Bind("id", id).Open();
        if (task.Eof()) continue;  // another program deleted it
        const QVariantMap handedOver = StateIn(task.Text(u"State"), kHandedOver).toMap();
        for (const auto& [name, readings] : handedOver.asKeyValueRange())
            copies.push_back({name, task.Text(u"Type") == u"STN", readings.toMap()});
    }
    erase();
    QStringList left, lines;
    for (const auto& [name, isStation, before] : copies)
        if (IsNetwork(name))
            left += LeftBehind(ObservationsOf(job, name), isStation, before, {});
        else if (IsInUse(job, name))
            lines << TaskCaption(job, RunOf(name));
    TellLeft(session, left);
    lines.removeDuplicates();
    if (!lines.isEmpty())
        session.Mesg().warning(
            QStringLiteral("Te zadania mają jeszcze pomiary skasowanych stanowisk: %1. Jeżeli były błędne, skasuj je i "
                           "utwórz na nowo")
                .arg(lines.join(QStringLiteral(", "))));
}

static TaskIds FindCorrected(platform::Database& job, const QString& results) {
    const std::vector<Ends> observations = ObservationsOf(job, results);
    TaskIds corrected;
    platform::Query task(job, QByteArray("select ID, State from MASTER where State like '%\"") + kHandedOver + "\"%'");
    for (task.Open(); !task.Eof(); task.Next()) {
        const std::int64_t id = task.Integer(u"ID");
        const QVariantMap before = StateIn(task.Text(u"State"), kHandedOver).toMap()[results].toMap();
        const QVariantMap now = ReadingsOf(job, results, id);
        const bool isCorrected = std::ranges::any_of(before.keys(), [&](const QString& reading) {
            const QStringList points = before[reading].toStringList(), current = now[reading].toStringList();
            return points != current && HasFormer(observations, points, current);
        });
        if (isCorrected) corrected.push_back(id);
    }
    return corrected;
}

QStringList CorrectedTasks(Session& session, const QString& results) {
    platform::Database& job = session.Database();
    QStringList corrected;
    for (const std::int64_t id : FindCorrected(job, results)) corrected << TaskCaption(job, id);
    return corrected;
}

QStringList WhatIsCorrected(Session& session, const QString& results) {
    QStringList lines = CorrectedTasks(session, results);
    if (!lines.isEmpty())
        lines.prepend(QStringLiteral(
            "Uwaga! W tych zadaniach zmieniono pomiary lub numery punktów, a potem nie przekazano ich do modułu "
            "Wyrównanie. Jeżeli obserwacje nie są tam poprawione, przekaż je ponownie:"));
    return lines;
}

void TellCorrectedTasks(Session& session, const QString& results) {
    const QStringList corrected = WhatIsCorrected(session, results);
    if (!corrected.isEmpty()) session.Mesg().warning(corrected.join(u'\n'));
}

QString ReadingsOfCorrected(platform::Database& job, const QString& results) {
    QStringList readings;
    for (const std::int64_t id : FindCorrected(job, results)) readings += ReadingsOf(job, results, id).keys();
    if (readings.isEmpty()) return {};
    const QByteArray all = readings.join(u' ').toLatin1();
    return QString::fromLatin1(QCryptographicHash::hash(all, QCryptographicHash::Md5).toHex());
}

bool RestsOnFormer(platform::Database& job, const QString& results) {
    const QString corrected = ReadingsOfCorrected(job, results);
    if (corrected.isEmpty()) return false;
    platform::Query runs(job, "select State from MASTER where Type = :results");
    for (runs.Bind("results", results).Open(); !runs.Eof(); runs.Next())
        if (StateIn(runs.Text(u"State"), kNamedAsCorrected).toString() == corrected) return false;
    return true;
}

QStringList RestingOnFormer(Session& session, std::int64_t task) {
    platform::Database& job = session.Database();
    platform::Query state(job, "select State from MASTER where ID = :id");
    state.Bind("id", task).Open();
    QStringList resting;
    const QVariantMap copies = StateIn(state.Text(u"State"), kHandedOver).toMap();
    for (const auto& [copy, readings] : copies.asKeyValueRange()) {
        const QVariantMap before = readings.toMap(), now = ReadingsOf(job, copy, task);
        QStringList run = PointsOf(ReadingsOf(job, copy, RunOf(copy)));  // both ends, then those between
        if (run.size() > 2) run.move(1, run.size() - 1);
        const auto isFormer = [&](const QString& r) {
            const QStringList points = before[r].toStringList();
            return points != now[r].toStringList() && IsLeg(run, points.first(), points.last());
        };
        if (std::ranges::none_of(before.keys(), isFormer)) continue;
        const std::int64_t results = OnlyTaskOf(job, copy);
        if (results && RestsOnFormer(job, copy) && CorrectedTasks(session, copy).contains(TaskCaption(job, task)))
            resting << TaskCaption(job, results);
        else if (IsInUse(job, copy))
            resting << TaskCaption(job, RunOf(copy));
    }
    resting.removeDuplicates();
    return resting;
}

}  // namespace fieldor
