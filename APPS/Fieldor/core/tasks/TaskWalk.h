#pragma once
#include <functional>
#include <vector>

#include "PLATFORM/data/Database.h"

namespace fieldor {

using TaskIds = std::vector<std::int64_t>;

// All of the job, or those of one type, in their order.
TaskIds AllTasks(platform::Database& job);
TaskIds AllTasks(platform::Database& job, QStringView type);  // "STN"

// How messages name a task: "Zadanie [12] Poligon 1201".
QString TaskCaption(platform::Database& job, std::int64_t id);

// A command over many tasks, one after the other, each done whole or not at all.
//
// The user may stop it, between two tasks or at a question: the tasks done until then stay done, and the result is
// false. Any failure is thrown on with the name of its task, and so takes the whole command back.
bool WalkTasks(platform::Database& job, const QString& title, const TaskIds& ids,
               const std::function<void(std::int64_t id)>& work);

}  // namespace fieldor
