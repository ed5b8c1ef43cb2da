#pragma once
#include "APPS/Fieldor/core/tasks/TaskWalk.h"
#include "APPS/Fieldor/stations/RecordedStation.h"

// What the commands of the main menu over recorded stations have in common.
namespace fieldor {

struct StationWalk {
    const char* title;
    const char* message;  // before each station, followed by its number; may be empty
    std::function<void(const StationTask&)> work;
};
// The user hears what has become of their points. False: he has stopped it.
bool WalkStations(Session& session, const TaskIds& stations, const StationWalk& walk);

// They were placed from a station that gives them another place now. The user has to compute them first.
void TellMovedReferences(Session& session, QStringList references);

// The reference behind the first station, typed when it has none. Throws Abort when the user cancels.
QString StartOfTraverse(const std::vector<RecordedStation>& run);

}  // namespace fieldor
