#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/services/Counted.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/levelling/adjustment/ApproxNetwork.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/Format.h"

namespace fieldor {
namespace {

// Observations may name a point together with its code.
QHash<QString, QString> CodesInObservations(Session& session) {
    auto& items = session.Database().Sql(
        "with own as (select d.Nr, d.Nr1, d.Nr2, m.N1, m.Type from DETAIL d join MASTER m on d.Master = m.ID "
        "             where m.Type in ('+BK', '+KT', '+KR', '+DH')) "
        "select Nr from own where Nr like '%,%' union select Nr1 from own where Nr1 like '%,%' and Type <> '+KR' "
        "union select Nr2 from own where Nr2 like '%,%' and Type = '+KT' "
        "union select N1 from own where N1 like '%,%' and Type = '+KR'");
    QHash<QString, QString> codes;
    while (items.Step()) codes[PktNrOf(items.Text(0))] = PktKodOf(items.Text(0));
    return codes;
}

bool IsInJob(Points& points, const QString& nr) { return !points.GetPktField(nr, u"Nr").isEmpty(); }

// A point of the job only receives what it lacks: that is no collision, whatever the rule for existing numbers. What it
// has already stays fixed in the other network.
void Complete(Session& session, NetworkKind network, const Punkt& computed) {
    Points& points = session.Points();
    Punkt stored;
    points.FindPkt(computed.Nr, stored);
    if (stored.typ > 0 && computed.HasHeight())
        return session.Mesg().msg(
            QStringLiteral("Punkt osnowy %1 nie ma wysokości: wyznaczy ją wyrównanie").arg(computed.Nr));
    const bool isFixed =
        stored.typ > 0 || (network == NetworkKind::Plane ? stored.HasHeight() : points.IsPlaced(stored));
    const auto set = [&](QStringView field, double value) {
        if (value != 0) points.SetPktField(computed.Nr, field, QString::number(value, 'f', 6));
    };
    NetworkRoles(session).Change(computed.Nr, network, true, [&] {
        set(u"X", computed.X);
        set(u"Y", computed.Y);
        set(u"H", computed.H);
        if (!isFixed) points.SetPktType(computed.Nr, computed.typ);
        return computed.Nr;
    });
    if (stored.typ == 0 && !isFixed)
        session.Mesg().warning(
            QStringLiteral("Uwaga! Punkt %1 ma teraz wartości przybliżone i nie jest już punktem stałym")
                .arg(computed.Nr));
}

void Store(Session& session, NetworkKind network, const Approximation& result) {
    const auto codes = CodesInObservations(session);
    platform::Command command(session.Database());
    for (Punkt point : platform::Stepping(QStringLiteral("Współrzędne przybliżone"), result.computed)) {
        if (IsInJob(session.Points(), point.Nr)) {
            Complete(session, network, point);
            continue;
        }
        point.kod = codes.value(point.Nr);
        if (Punkt elsewhere; point.HasHeight() && session.Points().FindPkt(point.Nr, elsewhere)) {
            point.X = elsewhere.X;
            point.Y = elsewhere.Y;
        }
        session.Points().SavePkt(point);
    }
    command.Commit();
}

void StoreAndTell(Session& session, NetworkKind network, const Approximation& result, const QString& missing) {
    TMesg& mesg = session.Mesg();
    const int count = int(result.computed.size()) + int(result.missing.size());
    const QString name =
        network == NetworkKind::Plane ? QStringLiteral("Sieć XY: ") : QStringLiteral("Sieć niwelacyjna: ");
    mesg.msg(name + QStringLiteral("Do obliczenia: ") + Counted(count, kPoints));
    if (count == 0) return;
    Store(session, network, result);
    mesg.msg(QStringLiteral("Koniec"));
    if (result.missing.isEmpty()) return;
    mesg.msg(missing);
    for (const QString& nr : result.missing) mesg.msg(platform::Format(u"%-10s ", {nr}));
}

}  // namespace

void ComputeApproxCoordinates(Session& session) {
    const PlaneObservations observations = ReadPlaneObservations(session);
    StoreAndTell(session, NetworkKind::Plane,
                 ApproxCoordinates(session.Setup(), observations, FindPointsOf(session, observations)),
                 QStringLiteral("Nie obliczono XY punktów:"));
}

void ComputeApproxHeights(Session& session) {
    const HeightDiffs observations = ReadHeightDiffs(session);
    StoreAndTell(session, NetworkKind::Levelling, ApproxHeights(observations, FindPointsOf(session, observations)),
                 QStringLiteral("Nie obliczono H punktów:"));
}

}  // namespace fieldor
