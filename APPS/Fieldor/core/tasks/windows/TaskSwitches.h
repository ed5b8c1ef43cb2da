#pragma once
#include <QList>
#include <functional>

#include "PLATFORM/ui/Grid.h"

class QCheckBox;

namespace fieldor {

struct TaskCommand;
class TaskWindow;

// All named check boxes and check items of a window that are bound to no column, described or not. Each is kept with
// the task.
class TaskSwitches {
public:
    static constexpr char kIsOption[] = "isOption";  // the property of one that shows an option of the program instead

    explicit TaskSwitches(TaskWindow& window) : fWindow(window) {}
    void Describe(const TaskCommand& what, std::function<bool()> isOn) { fDescribed.push_back({what, isOn}); }
    bool IsOn(const char* name) const;  // one of the description
    QList<QObject*> All() const;
    void ShowColumns(platform::DataGrid& grid) const;

    void Keep();                                   // each change, from now on
    void Record();                                 // all of them
    void Turn();                                   // as the task now shown was computed
    void Follow();                                 // however the window came to another task
    bool HaveChangedSince(const QString& stored);  // the state of the stored task, but for those that only show columns

private:
    struct Described {
        const TaskCommand& what;
        std::function<bool()> isOn;
    };
    void Turned(const QObject& control);
    bool OnlyShows(const QObject& control) const;
    bool WasTurnedOver(const QObject& control);

    TaskWindow& fWindow;
    std::vector<Described> fDescribed;
    std::vector<std::pair<QObject*, bool>> fKept;  // with how a new window has them
    std::int64_t fTurnedFor = 0;                   // a task
    bool fTurning = false;
};

// For a window that shows one task and is no TaskWindow, once its tables are open: the box takes the state that the
// task has kept for it, and the task keeps each change. `show` is called now and after each change.
void KeepWithTask(QCheckBox& box, platform::Table& task, const std::function<void(bool on)>& show);

}  // namespace fieldor
