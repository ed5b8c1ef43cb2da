#pragma once
#include <functional>

class QCheckBox;
namespace platform {
class Table;
}

namespace fieldor {

// For a window that shows one task and is no TaskWindow, once its tables are open: the box takes the state that the
// task has kept for it, and the task keeps each change. `show` is called now and after each change.
void KeepWithTask(QCheckBox& box, platform::Table& task, const std::function<void(bool on)>& show);

}  // namespace fieldor
