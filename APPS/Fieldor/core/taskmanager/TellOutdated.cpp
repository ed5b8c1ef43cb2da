#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

// Stations that others have sighted, or that were computed freely: "Oblicz Pikiety" leaves them where they lie.
static bool MoveStations(Session& session, const QStringList& outdated) {
    platform::Query stations(
        session.Database(),
        "select N1 from MASTER where Type = 'STN' and N1 not in (select Nr from DETAIL where Nr is "
        "not null and Master in (select ID from MASTER where Type in ('PLG', 'BUS')))");
    for (stations.Open(); !stations.Eof(); stations.Next())
        if (outdated.contains(PktNrOf(stations.Text(u"N1")))) return true;
    return false;
}

// Before points go into a file, into a drawing or onto paper.
static const KnownRoutine kTellOutdated(QStringLiteral("TellOutdated"), [](const KnownRoutine::Call& call) {
    Session& session = call.session;
    const auto outdated = OutdatedAmong(session, call.arguments);
    if (!outdated)
        return session.Mesg().log(QStringLiteral("Nie sprawdzono, czy współrzędne wynikają z obecnych danych"));
    if (outdated->points.isEmpty()) return;
    QString advice = HowToComputeAll(session);
    if (MoveStations(session, outdated->points))
        advice.prepend(QStringLiteral("Użyj \"Oblicz Stanowiska\", dla swobodnych \"Stanowiska Swobodne\".\n"));
    if (!outdated->leftToUser.isEmpty())
        advice += QStringLiteral(". Potem jeszcze:\n%1\nNa koniec użyj ponownie \"Przelicz\"")
                      .arg(outdated->leftToUser.join(u'\n'));
    session.Mesg().warning(
        ForBox(NamePoints(u"Z obecnych danych wynikają inne współrzędne lub kody punktów", outdated->points)) + u'\n' +
        advice + QStringLiteral(". Potem powtórz to polecenie"));
});

}  // namespace fieldor
