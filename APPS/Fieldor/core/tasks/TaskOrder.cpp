#include "APPS/Fieldor/core/tasks/TaskOrder.h"

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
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

// What named the cut task names `here` from now on, and what named `here` or a later one names the next one.
void SwapTaskRows(Database& job, std::int64_t cut, std::int64_t here) {
    const struct {
        QByteArray table, column, rows = "true";
    } references[] = {{"DETAIL", "Master"}, {"AREA", "Master"}, {"MASTER", "F3", "Type = 'TRF'"}};
    for (const auto& [table, column, rows] : references)
        Query(job, "update " + table + " as old set " + column + " = case when " + column +
                       " = :cut then :here else (select min(ID) from MASTER where ID > old." + column + ") end where " +
                       rows + " and (" + column + " = :cut or " + column +
                       " in (select ID from MASTER where ID >= :here))")
            .Bind("cut", cut ? Value(cut) : Value())
            .Bind("here", here)
            .Execute();
}

}  // namespace

void TaskOrder::CutTaskRow(Table& tasks) {
    tasks.PostIfModified();
    fCut = tasks.Id();
}

void TaskOrder::InsertTaskRow(Table& tasks) {
    tasks.PostIfModified();
    Database& job = tasks.Data();
    const std::int64_t here = tasks.Id(), cut = std::exchange(fCut, 0);
    if (here && here == cut) return;  // it is there
    Command whole(job, Command::Whole);
    if (const auto waiting = ReadRows(job, kTasks, "ID", cut); !waiting.empty()) {
        SavedFields = waiting.front();
        Query(job, "delete from MASTER where ID = :id").Bind("id", cut).Execute();
    }
    std::vector<std::int64_t> moved;
    if (here) moved = TasksFrom(job, here);
    moved.push_back(AddRow(job, kTasks, {}));
    MoveRowsOn(job, kTasks, moved);
    WriteRow(job, kTasks, moved.front(), SavedFields);
    if (!SavedFields.empty()) MakeCopy(SavedFields);
    SwapTaskRows(job, cut, moved.front());
    whole.Commit();
    tasks.GoTo(moved.front());
}

}  // namespace fieldor
