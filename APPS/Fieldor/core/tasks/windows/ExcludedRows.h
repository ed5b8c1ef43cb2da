#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"

namespace fieldor {

// Rows that the user leaves out of a calculation have -1 in their column TYPE. They are grey, and reports skip them.
inline bool IsExcluded(platform::Table& rows) { return rows[u"TYPE"].Integer() == -1; }
void PaintExcluded(platform::DataGrid& grid);
void ExcludeRow(TaskWindow& window);  // the current one, or takes it back

}  // namespace fieldor
