#pragma once
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/tasks/TaskWalk.h"
#include "PLATFORM/data/Table.h"

// Rows and tasks are deleted. Their points stay in the job, and the user hears of them.
namespace fieldor {

class Session;

// Of one task.
void DeleteRows(Session& session, platform::Table& rows, const std::vector<std::int64_t>& ids);
// Of rows that have just been deleted.
void TellPointsOfDeletedRows(Session& session, const std::vector<Share>& deleted);
// The results of a network, which are about to be deleted, or replaced by a run in which some points are `nowFixed`.
// The others go on knowing their observations and the fixed ones: the user may never store what the run gives them.
void LeaveAdjusted(Session& session, std::int64_t results, const QStringList& nowFixed = {});
// `erase` deletes them. Points that the remaining tasks give elsewhere are named: a mean may hold deleted measurements.
void DeleteTasks(Session& session, const TaskIds& tasks, const std::function<void()>& erase);

}  // namespace fieldor
