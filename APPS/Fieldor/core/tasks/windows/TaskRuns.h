#pragma once
#include "APPS/Fieldor/core/tasks/TaskWalk.h"
#include "PLATFORM/ui/Grid.h"

// What the lists of tasks do with the marked ones.
namespace fieldor {

class Session;

TaskIds MarkedTasks(platform::DataGrid& list);  // without any marks: the current one

// Each task is opened in its window, which does the work and closes, in a walk (see WalkTasks). What the windows have
// to say is collected in the message window, and what they must ask is asked, both under the name of the task. A task
// that can't be opened or computed says so there, and the next one follows.
//
// Known points that have moved are taken over, and those that the task has made follow, without questions. A point that
// others have changed since stays, and is named. So do tasks that rest on each other in a circle: each time they would
// move each other's points further.
void RecalculateTasks(Session& session, QWidget& owner, platform::DataGrid& list);
// Of these points, the numbers of those that would lie elsewhere, or have another code, if all tasks were computed now.
// The tasks are, and it is taken back. Nothing: it can't be told, as the job can't be written to now, or the user has
// stopped it.
struct Outdated {
    QStringList points;
    QString unstored;            // which newest results of networks the user has to store before
    QStringList leftToUser;      // what tasks say that he has to compute himself
    bool awaitStations = false;  // "Przelicz" leaves some of them to "Oblicz Pikiety"
    QSet<QString> sighted;       // from stations that lie elsewhere now, or see others there, and what rests on these
};
std::optional<Outdated> OutdatedAmong(Session& session, const QStringList& points);
// Each as its button "Raport" would do it now, without the user, and taken back. `begin` hears whose report comes next.
void PrintAside(Session& session, const TaskIds& tasks, const std::function<void(std::int64_t id)>& begin);
// Into the report buffer.
void PrintTasks(Session& session, QWidget& owner, platform::DataGrid& list);

// Asks for a new text of the current task.
void EditTaskText(platform::Table& tasks, QStringView column, const QString& title, const QString& prompt);
void CommentTask(platform::Table& tasks);

}  // namespace fieldor
