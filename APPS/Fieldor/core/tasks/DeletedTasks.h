#pragma once
#include "APPS/Fieldor/core/tasks/TaskWalk.h"
#include "PLATFORM/data/Table.h"

// Rows and tasks are deleted. Their points stay in the job, and the user hears of them.
namespace fieldor {

class Session;

// Of one task.
void DeleteRows(Session& session, platform::Table& rows, const std::vector<std::int64_t>& ids);
// `erase` deletes them.
void DeleteTasks(Session& session, const TaskIds& tasks, const std::function<void()>& erase);

}  // namespace fieldor
