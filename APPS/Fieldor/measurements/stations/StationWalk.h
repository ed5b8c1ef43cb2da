#pragma once
#include "APPS/Fieldor/core/tasks/TaskWalk.h"
#include "APPS/Fieldor/levelling/stations/Station.h"

namespace fieldor {

// A command of the main menu over recorded stations.
struct StationWalk {
    const char* title;
    const char* message;  // before each station, followed by its number; may be empty
    std::function<void(const StationTask&)> work;
};
// The user hears what has become of their points. False: he has stopped it.
bool WalkStations(Session& session, const TaskIds& stations, const StationWalk& walk);

}  // namespace fieldor
