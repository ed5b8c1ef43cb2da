// What the main menu prints of chosen stations.
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/ChooseStationsDialog.h"
#include "APPS/Fieldor/stations/StationJournals.h"
#include "APPS/Fieldor/stations/windows/StationWalk.h"

namespace fieldor {
namespace {

using Call = KnownRoutine::Call;

std::vector<RecordedStation> ChooseForAngles(Session& session) {
    auto stations = ReadStations(session, ChooseStationsToHandOver(session));
    QStringList takenAsLevel;
    for (const RecordedStation& station : stations) takenAsLevel << SightsTakenAsLevel(station, false);
    TellTakenAsLevel(session, takenAsLevel);
    return stations;
}

const KnownRoutine kTraverse("PrintTraverseAngleJournal", [](const Call& call) {
    const auto run = ChooseForAngles(call.session);
    if (!run.empty()) PrintTraverseAngleJournal(call.session, run, StartOfTraverse(run));
});

const KnownRoutine kStations("PrintAngleSideJournal", [](const Call& call) {
    const auto stations = ChooseForAngles(call.session);
    if (!stations.empty()) PrintAngleSideJournal(call.session, stations);
});

const KnownRoutine kHeights("PrintReferenceHeightJournal", [](const Call& call) {
    PrintReferenceHeightJournal(call.session, ReadStations(call.session, ChooseStationsToHandOver(call.session)));
});

}  // namespace
}  // namespace fieldor
