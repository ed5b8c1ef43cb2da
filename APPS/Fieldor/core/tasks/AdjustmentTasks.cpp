#include "APPS/Fieldor/core/tasks/AdjustmentTasks.h"

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {

using platform::Database;
using platform::Query;

namespace {

const QString kTasks = QStringLiteral("MASTER"), kRows = QStringLiteral("DETAIL");

QString PointsMeasured(const RowContents& row) {
    QStringList numbers;
    for (const char* column : {"Nr", "Nr1", "Nr2"})
        if (const auto nr = row.find(QString::fromLatin1(column)); nr != row.end() && !platform::IsNull(nr->second))
            numbers << PktNrOf(platform::ToText(nr->second));
    return numbers.join(u'-');
}

// An angle may have been measured from either of its targets to the other.
QString QuantityOf(const RowContents& row) {
    QStringList numbers = PointsMeasured(row).split(u'-');
    if (numbers.size() == 3) std::sort(numbers.begin() + 1, numbers.end());
    return numbers.join(u'-');
}

// Height differences between the same points, one levelled and one by a station, whose sights have a type: none of them
// corrects the other.
bool AreIndependent(const RowContents& a, const RowContents& b) {
    constexpr int kOff = -1;
    const auto type = [](const RowContents& row) {
        const auto value = row.find(QStringLiteral("Type"));
        return value != row.end() ? platform::ToNumber(value->second) : std::nullopt;
    };
    return type(a) != kOff && type(b) != kOff && type(a).has_value() != type(b).has_value();
}

// The tasks that collect the observations of one kind.
struct Collection {
    QStringList measured;  // columns
    QString name;
};
const std::map<QString, Collection> kCollections = {
    {QStringLiteral("+KT"), {{QStringLiteral("F1")}, QStringLiteral("kąty")}},
    {QStringLiteral("+AZ"), {{QStringLiteral("F1")}, QStringLiteral("azymuty")}},
    {QStringLiteral("+BK"), {{QStringLiteral("F2")}, QStringLiteral("boki")}},
    {QStringLiteral("+DH"), {{QStringLiteral("F3")}, QStringLiteral("przewyższenia")}},
    {QStringLiteral("+GP"), {{QStringLiteral("F1"), QStringLiteral("F2")}, QStringLiteral("wektory")}},
    {QStringLiteral("+NP"), {{}, QStringLiteral("punkty")}}};

}  // namespace

std::vector<RowContents> WithoutKnown(Database& job, const QString& code, const std::vector<RowContents>& observations,
                                      MetObservations& met) {
    if (!kCollections.contains(code)) return observations;
    constexpr double kSame = 1e-6;  // of metres, or of the angle unit
    const auto isSame = [&](const RowContents& a, const RowContents& b) {
        return PointsMeasured(a) == PointsMeasured(b) &&
               std::ranges::all_of(kCollections.at(code).measured, [&](const QString& column) {
                   const auto value = [&](const RowContents& row) {
                       return platform::ToNumber(row.at(column)).value_or(0);
                   };
                   return std::abs(value(a) - value(b)) < kSame;
               });
    };
    const std::int64_t task = OnlyTaskOf(job, code);
    QHash<QString, std::vector<RowContents>> known;
    for (const RowContents& row : ReadRows(job, kRows, "Master", task)) known[QuantityOf(row)].push_back(row);
    std::vector<RowContents> lacking;
    for (const RowContents& row : observations) {
        std::vector<RowContents>& rows = known[QuantityOf(row)];
        const auto same = std::ranges::find_if(rows, [&](const RowContents& other) { return isSame(other, row); });
        if (same == rows.end()) {
            lacking.push_back(row);
        } else {
            rows.erase(same);
            met.same << PointsMeasured(row);
        }
    }
    for (const RowContents& row : lacking)
        if (!std::ranges::all_of(known[QuantityOf(row)],
                                 [&](const RowContents& other) { return AreIndependent(row, other); }))
            met.others << PointsMeasured(row);
    if (code == u"+KT" || code == u"+BK")
        for (const RowContents& row : lacking) met.newFrom << PktNrOf(platform::ToText(row.at(QStringLiteral("Nr"))));
    return lacking;
}

std::int64_t OnlyTaskOf(Database& job, const QString& code) {
    if (!code.startsWith(u'+') || code == u"+KR") return 0;
    Query task(job, "select min(ID) as ID from MASTER where Type = :code");
    task.Bind("code", code).Open();
    return task.Integer(u"ID");
}

bool HasDirections(Database& job, const QString& station, const std::vector<RowContents>& rows) {
    const auto isSame = [](const RowContents& a, const RowContents& b) {
        return std::ranges::all_of(std::array{"Nr", "F1", "F2"}, [&](const char* column) {
            return a.at(QString::fromLatin1(column)) == b.at(QString::fromLatin1(column));
        });
    };
    Query sets(job, "select ID from MASTER where Type = '+KR' and instr(N1 || ',', :station || ',') = 1");
    for (sets.Bind("station", station).Open(); !sets.Eof(); sets.Next()) {
        const std::vector<RowContents> known = ReadRows(job, kRows, "Master", sets.Integer(u"ID"));
        const auto isThere = [&](const RowContents& row) {
            return std::ranges::any_of(known, [&](const RowContents& other) { return isSame(row, other); });
        };
        if (std::ranges::all_of(rows, isThere)) return true;
    }
    return false;
}

QStringList StationsWithDirections(Database& job) {
    QStringList stations;
    Query sets(job, "select N1 from MASTER where Type = '+KR' and ID in (select Master from DETAIL) order by ID");
    for (sets.Open(); !sets.Eof(); sets.Next()) stations << PktNrOf(sets.Text(u"N1"));
    return stations;
}

static QStringList StationsWithAngles(Database& job) {
    QStringList stations;
    Query angles(job,
                 "select distinct d.Nr from DETAIL d join MASTER m on m.ID = d.Master "
                 "where m.Type = '+KT' and ifnull(d.Type, 0) <> -1");
    for (angles.Open(); !angles.Eof(); angles.Next()) stations << PktNrOf(angles.Text(u"Nr"));
    return stations;
}

// The angles of a traverse are mostly made of the same readings as the directions.
static void TellBothAt(Session& session, QStringList stations) {
    const QStringList angles = StationsWithAngles(session.Database());
    const QStringList directions = StationsWithDirections(session.Database());
    stations.removeIf([&](const QString& nr) { return !angles.contains(nr) || !directions.contains(nr); });
    stations.removeDuplicates();
    session.Mesg().warning(
        u"Te stanowiska mają w module Wyrównanie i kierunki, i kąty. Usuń jedne z nich (także boki), jeżeli pochodzą z "
        u"tego samego pomiaru, bo liczą się podwójnie",
        stations);
}

// A file of sides may hold the distances of directions. Stations with angles are named anyway.
static void TellSidesTwice(Session& session, const QStringList& stations) {
    const QStringList named = StationsWithAngles(session.Database());
    QSet<QString> distances;
    QStringList twice;
    Query rows(session.Database(),
               "select m.Type = '+KR' as IsDirection, iif(m.Type = '+KR', m.N1, d.Nr) as Nr, "
               "iif(m.Type = '+KR', d.Nr, d.Nr1) as Target, d.F2 as Length from DETAIL d join MASTER m on m.ID = "
               "d.Master where iif(m.Type = '+KR', d.Type = 1, m.Type = '+BK' and d.Type is not -1) and d.F2 > 0 "
               "order by IsDirection desc");
    for (rows.Open(); !rows.Eof(); rows.Next()) {
        const QString station = PktNrOf(rows.Text(u"Nr")), side = station + u'-' + PktNrOf(rows.Text(u"Target"));
        const QString distance = side + u' ' + platform::FixedNumber(rows.Number(u"Length").value_or(0), 3);
        if (rows.Integer(u"IsDirection"))
            distances << distance;
        else if (distances.contains(distance) && stations.contains(station) && !named.contains(station))
            twice << side;
    }
    session.Mesg().warning(
        u"Te boki są w module Wyrównanie także w kierunkach. Usuń jedne z nich, jeżeli pochodzą z tego samego "
        u"pomiaru, bo liczą się podwójnie",
        twice);
}

void TellMoreDirections(Session& session, const QStringList& stationsBefore, const QStringList& newFrom) {
    QStringList added = StationsWithDirections(session.Database()).mid(stationsBefore.size());
    TellBothAt(session, added + newFrom);
    TellSidesTwice(session, added + newFrom);
    added.removeIf([&](const QString& station) { return !stationsBefore.contains(station); });
    session.Mesg().warning(u"Te stanowiska miały już kierunki, usuń dawne, jeżeli pochodzą z tego samego pomiaru",
                           added);
}

void AddObservations(Session& session, const QString& code, const std::vector<RowContents>& observations) {
    Database& job = session.Database();
    const QString& name = kCollections.at(code).name;
    MetObservations met;
    std::vector<RowContents> added = WithoutKnown(job, code, observations, met);
    std::int64_t task = OnlyTaskOf(job, code);
    if (task == 0 && !added.empty())
        task = AddRow(
            job, kTasks,
            {{QStringLiteral("Type"), code}, {QStringLiteral("DATA"), QDate::currentDate().toString(Qt::ISODate)}});
    for (RowContents& row : added) row[QStringLiteral("Master")] = task;
    for (const RowContents& row : platform::Stepping(QStringLiteral("Import pomiarów"), added)) AddRow(job, kRows, row);
    session.Mesg().warning(QStringLiteral("Pominięto %1, które już są w module Wyrównanie").arg(name), met.same);
    session.Mesg().warning(QStringLiteral("Między tymi punktami były już inne %1. Jeżeli zostały "
                                          "poprawione, usuń je i dodaj jeszcze raz")
                               .arg(name),
                           met.others);
    if (code == u"+BK")
        TellSidesTwice(session, met.newFrom);
    else
        TellBothAt(session, met.newFrom);
}

}  // namespace fieldor
