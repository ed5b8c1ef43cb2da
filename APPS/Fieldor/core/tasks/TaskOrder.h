#pragma once
#include "APPS/Fieldor/core/tasks/RowContents.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// Moves tasks to another place of the list, which shows them by their keys: a task that is cut out and inserted takes
// the key of the one it is put before, and all later ones move on by one, with their rows and plots.
// A transformation goes on referring to its own parameters.
class TaskOrder {
public:
    // It stays where it is until it is inserted elsewhere, so that nothing can lose it.
    void CutTaskRow(platform::Table& tasks);
    std::int64_t Cut() const { return fCut; }  // 0: none waits

    // Before the current task, or as the last one where there is none. What was moved, inserted once more, is a second
    // task, without rows. Before anything was cut: an empty one.
    void InsertTaskRow(platform::Table& tasks);

private:
    RowContents SavedFields;
    std::int64_t fCut = 0;
};

}  // namespace fieldor
