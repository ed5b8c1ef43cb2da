#pragma once
#include "APPS/Fieldor/core/tasks/TaskWalk.h"
#include "PLATFORM/data/Table.h"

class QWidget;

// Commands over many tasks: each one is opened in its window, which does the work at the press of a button, and closes.
namespace fieldor {

class Session;

// To what a task asks. Agreeing: to all of it, in work that is taken back. Refusing: nothing is given up for a result,
// and a task that asks for anything else stays as it is.
enum class Answers { OfUser, Agreeing, Refusing };
// One that can't be computed says why. True: it has asked something.
bool PressIn(Session& session, QWidget* owner, platform::Table& list, std::int64_t id, const QString& button,
             Answers answers = Answers::OfUser);

// Somebody has typed a point or two into its header at most, and gone again: it was never computed. What it lacks
// concerns nobody. A transformation may have made points without any row. Of tasks that share their table, the first
// one speaks for all.
bool IsOnlyBegun(platform::Database& job, std::int64_t id);

// Each in its turn (see WalkTasks) but those that hold nothing. False: the user has stopped it.
bool WalkMarked(Session& session, platform::Table& list, const TaskIds& tasks, const QString& title,
                const std::function<void(std::int64_t id)>& press);

}  // namespace fieldor
