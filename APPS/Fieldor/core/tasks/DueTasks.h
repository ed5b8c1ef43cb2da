#pragma once
#include <QSet>

#include "APPS/Fieldor/core/tasks/TaskWalk.h"

namespace fieldor {

class Session;

// Tasks that would give other points now: those that were changed since they were computed, and those for which a point
// that they start from, orient themselves by or end on lies elsewhere than they have it.
TaskIds DueTasks(platform::Database& job);

// Names them in one line of the log.
void TellWhatIsDue(Session& session);

}  // namespace fieldor
