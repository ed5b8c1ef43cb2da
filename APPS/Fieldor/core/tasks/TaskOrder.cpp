#include "APPS/Fieldor/core/tasks/TaskOrder.h"

#include "PLATFORM/data/Query.h"

namespace fieldor {

using platform::Command;
using platform::Database;
using platform::Query;
using platform::Table;
using platform::Value;

namespace {

const QString kTasks = QStringLiteral("MASTER");

std::vector<std::int64_t> TasksFrom(Database& job, std::int64_t id) {
    std::vector<std::int64_t> ids;
    Query tasks(job, "select ID from MASTER where ID >= :id order by ID");
    for (tasks.Bind("id", id).Open(); !tasks.Eof(); tasks.Next()) ids.push_back(tasks.Integer(u"ID"));
    return ids;
}

}  // namespace

void TaskOrder::CutTaskRow(Table& tasks) {
    tasks.PostIfModified();
    const std::int64_t id = tasks.Id();
    const auto found = ReadRows(tasks.Data(), kTasks, "ID", id);
    if (found.empty()) return;
    tasks.Delete();
    fTask = found.front();
    fWaiting = id;
}

void TaskOrder::InsertTaskRow(Table& tasks) {
    tasks.PostIfModified();
    Database& job = tasks.Data();
    Command whole(job, Command::Whole);
    std::vector<std::int64_t> moved;
    if (const std::int64_t here = tasks.Id()) moved = TasksFrom(job, here);
    moved.push_back(AddRow(job, kTasks, {}));
    MoveRowsOn(job, kTasks, moved);
    WriteRow(job, kTasks, moved.front(), fTask);
    for (const QByteArray table : {"DETAIL", "AREA"})
        Query(job, "update " + table +
                       " set Master = case when Master = :waiting then :here"
                       " else (select min(ID) from MASTER where ID > " +
                       table +
                       ".Master) end"
                       " where Master = :waiting or Master in (select ID from MASTER where ID >= :here)")
            .Bind("waiting", fWaiting ? Value(fWaiting) : Value())
            .Bind("here", moved.front())
            .Execute();
    whole.Commit();
    fWaiting = 0;
    tasks.GoTo(moved.front());
}

}  // namespace fieldor
