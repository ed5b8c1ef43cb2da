#include "APPS/Fieldor/measurements/stations/StationWalk.h"

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"

namespace fieldor {

bool WalkStations(Session& session, const TaskIds& stations, const StationWalk& walk) {
    Job& job = session.Job();
    const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
    DeletedResults deleted(session, stations);
    session.Points().LeftAlone.clear();
    const bool isWhole = WalkTasks(job.Database(), QString::fromUtf8(walk.title), stations, [&](std::int64_t id) {
        if (!job.TabSt.GoTo(id)) return;
        if (*walk.message) {
            session.Mesg().msg(QString::fromUtf8(walk.message) + job.TabSt[u"N1"].Text());
            const QString readings = OtherReadings(job.TabSt, session.Setup());
            if (!readings.isEmpty()) session.Mesg().msg(readings + QStringLiteral(" (inaczej niż w opcjach)"));
        }
        const OwnSetup own(session.Setup(), job.TabSt);
        walk.work({session, job.TabSt, job.TabObs});
    });
    TellWhatBecameOfPoints(session);
    TellLeftOfInstruments(session);
    deleted.TellWhichAreBack();
    return isWhole;
}

}  // namespace fieldor
