#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/services/Counted.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/network/adjustment/ApproxNetwork.h"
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

// A point that is to be adjusted gets what it lacks: that is no collision. At an approximate value a fixed one would
// stand fixed, too. The adjustment finds what that lacks.
void Complete(Points& points, const Punkt& computed) {
    const auto set = [&](QStringView field, double value) {
        if (value != 0) points.SetPktField(computed.Nr, field, QString::number(value, 'f', 6));
    };
    set(u"X", computed.X);
    set(u"Y", computed.Y);
    set(u"H", computed.H);
}

// Returns the fixed points among them.
QStringList Store(Session& session, const Approximation& result) {
    QStringList fixed;
    const auto codes = CodesInObservations(session);
    platform::Command command(session.Database());
    for (Punkt point : platform::Stepping(QStringLiteral("Współrzędne przybliżone"), result.computed)) {
        if (Punkt stored{point.Nr}; Points::FindIn(session.Database(), stored)) {
            if (stored.typ < 0)
                Complete(session.Points(), point);
            else
                fixed << point.Nr;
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
    return fixed;
}

void StoreAndTell(Session& session, NetworkKind network, const Approximation& result, const QString& missing) {
    TMesg& mesg = session.Mesg();
    const int count = int(result.computed.size()) + int(result.missing.size());
    const QString name =
        network == NetworkKind::Plane ? QStringLiteral("Sieć XY: ") : QStringLiteral("Sieć niwelacyjna: ");
    mesg.msg(name + QStringLiteral("Do obliczenia: ") + Counted(count, kPoints));
    if (count == 0) return;
    if (const QStringList fixed = Store(session, result); !fixed.isEmpty())
        mesg.msg(NamePoints(u"Punkty stałe, których brakujące wartości wyznaczy wyrównanie", fixed));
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
