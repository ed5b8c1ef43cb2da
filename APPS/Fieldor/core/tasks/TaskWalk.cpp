#include "APPS/Fieldor/core/tasks/TaskWalk.h"

#include "APPS/Fieldor/core/tasks/TaskCatalogue.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Progress.h"

namespace fieldor {

static TaskIds IdsIn(platform::Query& tasks) {
    TaskIds ids;
    for (tasks.Open(); !tasks.Eof(); tasks.Next()) ids.push_back(tasks.Integer(u"ID"));
    return ids;
}

TaskIds AllTasks(platform::Database& job) {
    platform::Query tasks(job, "select ID from MASTER order by ID");
    return IdsIn(tasks);
}

TaskIds AllTasks(platform::Database& job, QStringView type) {
    platform::Query tasks(job, "select ID from MASTER where Type = :type order by ID");
    return IdsIn(tasks.Bind("type", type.toString()));
}

QString TaskCaption(platform::Database& job, std::int64_t id) {
    QString caption = QStringLiteral("Zadanie [%1]").arg(id);
    platform::Query task(job, "select Type, N1 from MASTER where ID = :id");
    task.Bind("id", id).Open();
    if (!task.Eof()) caption += u' ' + TaskTypeName(task.Text(u"Type")) + u' ' + task.Text(u"N1");
    return caption.trimmed();
}

bool WalkTasks(platform::Database& job, const QString& title, const TaskIds& ids,
               const std::function<void(std::int64_t id)>& work) {
    platform::Progress progress(title, std::ssize(ids));
    for (const std::int64_t id : ids) {
        if (!progress.GoOn()) return false;
        try {
            platform::Command task(job);
            work(id);
            task.Commit();
        } catch (const platform::Abort&) {
            return false;
        } catch (const std::exception& e) {
            throw platform::DataError(TaskCaption(job, id) + QStringLiteral(":\n") + QString::fromUtf8(e.what()));
        }
    }
    return true;
}

}  // namespace fieldor
