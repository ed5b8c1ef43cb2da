#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/BroughtPoints.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

namespace {
struct OutdatedStations {
    bool ofTraverses = false;  // which "Przelicz" computes, and then names their pickets
    bool others = false;       // "Oblicz Pikiety" leaves them where they lie
    bool sighted = false;      // or computed freely, not by a network: stations have commands for that
};
}  // namespace

static OutdatedStations StationsAmong(Session& session, const Outdated& outdated) {
    OutdatedStations found;
    const QStringList toAdjust = AdjustedFromFormer(session, kPartXY);
    // A network settles its stations, also before its results are stored.
    platform::Query stations(
        session.Database(),
        "with Given as (select Nr, MASTER.Type from DETAIL join MASTER on MASTER.ID = Master where Nr is not null and "
        "(MASTER.Type in ('PLG', 'BUS') or (MASTER.Type = '+PT' and DETAIL.F2 is not null))) "
        "select N1, N1 in (select Nr from Given where Type <> '+PT') as IsOfTraverse, "
        "N1 in (select Nr from Given) as IsAdjusted from MASTER where Type = 'STN'");
    for (stations.Open(); !stations.Eof(); stations.Next()) {
        const QString nr = PktNrOf(stations.Text(u"N1"));
        if (!outdated.points.contains(nr)) continue;
        (stations.Integer(u"IsOfTraverse") ? found.ofTraverses : found.others) = true;
        found.sighted |= outdated.sighted.contains(nr) && !stations.Integer(u"IsAdjusted") && !toAdjust.contains(nr);
    }
    return found;
}

// A transformation has moved the others in their place, and the user has kept these from it: control points, say. Those
// that were in the second system before lie among the others, and would not where it has put them. Nor does anything
// await those that have got there under new numbers.
static QStringList LeftInFirstSystem(Session& session, const QStringList& points) {
    constexpr double kFarFromOthers = 10;  // times as far as where the transformation has put the point
    const QSet<QString> among(points.begin(), points.end());
    std::vector<Punkt> moved;
    for (const QString& nr : BroughtFromOtherSystem(session) & among)
        session.Points().FindPkt(nr, moved.emplace_back());
    QSet<QString> left;
    platform::Query tasks(session.Database(), "select State from MASTER where Type in ('TRF', 'TRU')");
    for (tasks.Open(); !tasks.Eof() && !moved.empty(); tasks.Next())
        for (const auto& [before, made] : MovedPointsIn(tasks.Text(u"State"))) {
            Punkt now;
            const auto belongsThere = [&](const Punkt& other) {
                return kFarFromOthers * DistXY(made.X, made.Y, other.X, other.Y) <
                       DistXY(now.X, now.Y, other.X, other.Y);
            };
            if (before.Nr == made.Nr && among.contains(made.Nr) && session.Points().FindPkt(made.Nr, now) &&
                kPointParts[kPartXY].Agree(before, now, PointPart::kConfirmed) &&
                std::ranges::all_of(moved, belongsThere))
                left << made.Nr;
        }
    return SortedNumbers((left - BroughtUnderNewNumbers(session)).values());
}

// Before points go into a file, into a drawing or onto paper.
static const KnownRoutine kTellOutdated(QStringLiteral("TellOutdated"), [](const KnownRoutine::Call& call) {
    Session& session = call.session;
    // What the tasks would compute from a mixture of both systems says nothing.
    if (const QStringList left = LeftInFirstSystem(session, call.arguments); !left.isEmpty())
        return session.Mesg().warning(ForBox(NamePoints(u"Punkty leżą w dwóch układach: sprzed transformacji i po "
                                                        u"niej. Przelicz transformacją także punkty",
                                                        left)) +
                                      QStringLiteral(". Potem powtórz to polecenie"));
    const auto outdated = OutdatedAmong(session, call.arguments);
    if (!outdated)
        return session.Mesg().log(QStringLiteral("Nie sprawdzono, czy współrzędne wynikają z obecnych danych"));
    if (outdated->points.isEmpty()) return;
    const OutdatedStations stations = StationsAmong(session, *outdated);
    QString advice = HowToCompute(!stations.ofTraverses && (stations.others || outdated->awaitStations));
    if (stations.sighted)
        advice.prepend(QStringLiteral("Użyj \"Oblicz Stanowiska\", dla swobodnych \"Stanowiska Swobodne\".\n"));
    if (!outdated->unstored.isEmpty()) advice.prepend(outdated->unstored + u'\n');
    if (!outdated->leftToUser.isEmpty())
        advice += QStringLiteral(". Potem jeszcze:\n%1\nNa koniec użyj ponownie \"Przelicz\"")
                      .arg(outdated->leftToUser.join(u'\n'));
    session.Mesg().warning(
        ForBox(NamePoints(u"Z obecnych danych wynikają inne współrzędne lub kody punktów", outdated->points)) + u'\n' +
        advice + QStringLiteral(". Potem powtórz to polecenie"));
});

}  // namespace fieldor
