#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"

namespace fieldor {

// "Przez punkt...": shifts the line of a task so that it passes through a point of the job that the user names.
// `offset`: the column of the line's shift.
void PassThrough(TaskWindow& window, const LineFields& line, const char* offset);

}  // namespace fieldor
