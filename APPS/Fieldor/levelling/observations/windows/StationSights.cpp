#include "APPS/Fieldor/levelling/observations/windows/StationSights.h"

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/DlgWyborSt.h"
#include "APPS/Fieldor/levelling/stations/RecordedStation.h"
#include "PLATFORM/system/Stepping.h"

namespace fieldor {
namespace {

StationSights SightsOfStation(const StationTask& task, bool all, QStringList& doubtful, QStringList& takenAsLevel) {
    const OwnSetup own(task.session.Setup(), task.header);
    const TSetup& setup = task.session.Setup();
    StationSights station{task.Nr(), task.header[u"F1"].Number(), {}};
    const RecordedStation recorded = ReadStation(task);
    doubtful << DoubtfulSights(recorded, all);
    takenAsLevel << SightsTakenAsLevel(recorded, all);
    auto next = recorded.sights.begin();
    task.ForEachRow([&] {
        const RecordedSight& read = *next++;
        if (!all && read.type != StationTask::kReference) return;
        const QString target = PktItem(task.rows[u"Nr"].Text(), StripSpaces(task.rows[u"Nr1"].Text()));
        const TargetReading reading = task.Reading();
        StationSights::Sight sight{target, task.rows[u"Type"].Get(), read.direction, read.distance, {}};
        const auto dh = GetObservedHeightDifference(setup, reading);
        if (dh && GivesHeight(setup, reading)) sight.rise = *dh - *reading.targetHeight;
        station.sights.push_back(std::move(sight));
    });
    return station;
}

// Many instruments don't mark them in their files.
void LeaveOutWithoutReferences(Session& session, std::vector<StationSights>& stations) {
    QStringList lacking;
    std::erase_if(stations, [&](const StationSights& station) {
        if (station.sights.empty()) lacking << station.nr;
        return station.sights.empty();
    });
    session.Mesg().warning(u"Użyj \"Znajdź Nawiązania\", bo nie mają ich stanowiska", lacking);
}

}  // namespace

std::optional<ChosenSights> ChooseSights(Session& session, TDlgImpKier::Kind kind) {
    const TaskIds ids = ChooseStationsToHandOver(session);
    const auto how = ids.empty() ? std::nullopt : session.The<TDlgImpKier>().Ask(kind);
    if (!how) return {};
    ChosenSights chosen{*how, ids, {}};
    Job& job = session.Job();
    QStringList doubtful, takenAsLevel;
    for (const std::int64_t id : platform::Stepping(QStringLiteral("Import pomiarów"), ids))
        if (job.TabSt.GoTo(id))
            chosen.stations.push_back(
                SightsOfStation({session, job.TabSt, job.TabObs}, how->all, doubtful, takenAsLevel));
    if (!how->all) LeaveOutWithoutReferences(session, chosen.stations);
    if (kind == TDlgImpKier::Directions) {
        TellDoubtful(session, doubtful);
        TellTakenAsLevel(session, takenAsLevel);
    }
    return chosen;
}

}  // namespace fieldor
