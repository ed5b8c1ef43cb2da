#pragma once
#include "APPS/Fieldor/core/taskmanager/TaskList.h"
#include "APPS/Fieldor/core/tasks/TaskWalk.h"

namespace fieldor {

// The tasks of another job, to be copied into the open one. Closes with its task manager.
class TaskImport : public TaskList {
    Q_OBJECT
public:
    TaskImport(Session& session, TaskList& manager, const QString& folder);

private:
    bool AnglesAccepted(const TSetup& other);
    void CopyTasks();
    void NamePointsElsewhere(const TaskIds& copied);
};

}  // namespace fieldor
