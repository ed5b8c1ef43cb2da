#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"

namespace fieldor {

// Before points go into a file, into a drawing or onto paper.
static const KnownRoutine kComputeChanged(QStringLiteral("ComputeDueTasks"),
                                          [](const KnownRoutine::Call& call) { ComputeDueTasks(call.session); });

}  // namespace fieldor
