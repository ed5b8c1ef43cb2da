#pragma once
#include "APPS/Fieldor/stations/RecordedStation.h"

// The field journals that are handed in with a traverse or a height run, each a report of its own.
namespace fieldor {

// Angles from the point behind to the one ahead, and sides. `start`: the reference behind the first station.
void PrintTraverseAngleJournal(Session& session, const std::vector<RecordedStation>& run, const QString& start);
// The references of each station by itself.
void PrintAngleSideJournal(Session& session, const std::vector<RecordedStation>& stations);
// Height differences between neighbours, measured both ways. Tells what is missing; the report then ends there.
void PrintReferenceHeightJournal(Session& session, const std::vector<RecordedStation>& run);

}  // namespace fieldor
