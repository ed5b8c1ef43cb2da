#include "APPS/Fieldor/network/observations/windows/StationSights.h"

#include <algorithm>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/ChooseStationsDialog.h"
#include "APPS/Fieldor/stations/RecordedStation.h"
#include "APPS/Fieldor/stations/StationBook.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Stepping.h"

namespace fieldor {
namespace {

// A misread direction, or exchanged targets.
bool HasContradictions(const RecordedStation& station) {
    QHash<QString, Angle> directions;
    return std::ranges::any_of(station.sights, [&](const RecordedSight& sight) {
        if (sight.type != StationTask::kReference || !sight.direction) return false;
        const QString nr = sight.target.toUpper();
        if (!directions.contains(nr)) directions.insert(nr, *sight.direction);
        const Angle turn = AngleApart(directions.value(nr), *sight.direction);
        const bool isNear = sight.distance && turn.Radians() * *sight.distance <= kBlunder;  // beside its centre, say
        return turn > kAngleBlunder && !isNear;
    });
}

StationSights SightsOfStation(const StationTask& task, bool all, QStringList& turns, QStringList& takenAsLevel,
                              QStringList& contradicted) {
    const TSetup setup = task.Setup();
    StationSights station{task.Nr(), StationHeader(task.header).Hi(), {}};
    const RecordedStation recorded = ReadStation(task);
    turns << recorded.turns;
    takenAsLevel << SightsTakenAsLevel(recorded, all);
    if (HasContradictions(recorded)) contradicted << station.nr;
    auto next = recorded.sights.begin();
    task.ForEachRow([&] {
        const RecordedSight& read = *next++;
        if (!all && read.type != StationTask::kReference) return;
        const QString target =
            PktItem(task.rows[station_book::kTarget].Text(), StripSpaces(task.rows[station_book::kCode].Text()));
        const TargetReading reading = task.Reading();
        StationSights::Sight sight{target, task.rows[u"Type"].Get(), read.direction, read.distance, {}};
        const auto dh = GetObservedHeightDifference(setup, reading);
        if (dh && GivesHeight(setup, reading)) sight.rise = *dh - *reading.targetHeight;
        station.sights.push_back(std::move(sight));
    });
    return station;
}

// Many instruments mark none in their files, or only the first. One direction alone tells no angle, but a height
// difference counts by itself.
bool LacksReferences(platform::Database& job, std::int64_t id, const StationSights& station, TDlgImpKier::Kind kind) {
    QSet<QString> targets;
    for (const StationSights::Sight& sight : station.sights) targets << PktNrOf(sight.target);
    if (targets.size() != 1 || kind != TDlgImpKier::Directions) return targets.isEmpty();
    platform::Query unmarked(job,
                             "select ID from DETAIL where Master = :id and ifnull(Type, 0) = 0 and Nr <> :marked and "
                             "Nr in (select N1 from MASTER where Type = 'STN')");
    unmarked.Bind("id", id).Bind("marked", *targets.begin()).Open();
    return !unmarked.Eof();
}

}  // namespace

std::optional<ChosenSights> ChooseSights(Session& session, TDlgImpKier::Kind kind) {
    const TaskIds ids = ChooseStationsToHandOver(session);
    const auto how = ids.empty() ? std::nullopt : session.The<TDlgImpKier>().Ask(kind);
    if (!how) return {};
    ChosenSights chosen{*how, {}, {}};
    Job& job = session.Job();
    QStringList turns, takenAsLevel, contradicted, lacking;
    for (const std::int64_t id : platform::Stepping(QStringLiteral("Import pomiarów"), ids)) {
        if (!job.TabSt.GoTo(id)) continue;
        StationSights station =
            SightsOfStation({session, job.TabSt, job.TabObs}, how->all, turns, takenAsLevel, contradicted);
        if (!how->all && LacksReferences(session.Database(), id, station, kind)) {
            lacking << station.nr;
            continue;
        }
        chosen.tasks.push_back(id);
        chosen.stations.push_back(std::move(station));
    }
    session.Mesg().warning(u"Użyj \"Znajdź Nawiązania\", bo brakuje ich na stanowiskach", lacking);
    if (kind == TDlgImpKier::Directions) {
        TellTurns(session, turns);
        session.Mesg().warning(u"Popraw stanowiska, na których kierunki na ten sam punkt się wykluczają", contradicted);
        TellTakenAsLevel(session, takenAsLevel);
    }
    return chosen;
}

}  // namespace fieldor
