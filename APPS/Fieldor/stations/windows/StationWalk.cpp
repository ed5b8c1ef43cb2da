#include "APPS/Fieldor/stations/windows/StationWalk.h"

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/stations/StationBook.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

bool WalkStations(Session& session, const TaskIds& stations, const StationWalk& walk) {
    Job& job = session.Job();
    const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
    session.Points().TakeLeft();
    const bool isWhole = WalkTasks(job.Database(), QString::fromUtf8(walk.title), stations, [&](std::int64_t id) {
        if (!job.TabSt.GoTo(id)) return;
        if (*walk.message) {
            session.Mesg().msg(QString::fromUtf8(walk.message) + job.TabSt[station_book::kStation].Text());
            const QString readings = OtherReadings(job.TabSt, session.Setup());
            if (!readings.isEmpty()) session.Mesg().msg(readings + QStringLiteral(" (inaczej niż w opcjach)"));
        }
        walk.work({session, job.TabSt, job.TabObs});
    });
    TellWhatBecameOfPoints(session);
    return isWhole;
}

void TellMovedReferences(Session& session, QStringList references) {
    references.removeDuplicates();
    session.Mesg().warning(
        u"Te nawiązania wyznaczono z innych stanowisk i leżą jeszcze w dawnym miejscu. Użyj \"Oblicz Stanowiska\" i "
        u"ponownie \"Oblicz Pikiety\"",
        references);
}

QString StartOfTraverse(const std::vector<RecordedStation>& run) {
    const RecordedStation& first = run.front();
    const QString found = FindOtherReference(first, run.size() > 1 ? run[1].nr : QString());
    if (!found.isEmpty()) return found;
    const auto typed = platform::Prompts::The().Input(
        QStringLiteral("Tworzenie poligonu"),
        QStringLiteral("Brak nawiązania początkowego na stanowisku %1\r\nPodaj numer punktu nawiązania:")
            .arg(first.nr));
    if (!typed) throw platform::Abort();
    return PktNrOf(*typed);
}

}  // namespace fieldor
