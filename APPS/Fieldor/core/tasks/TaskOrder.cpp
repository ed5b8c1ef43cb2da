#include "APPS/Fieldor/core/tasks/TaskOrder.h"

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/data/SharedJob.h"
#include "APPS/Fieldor/core/tasks/HandedOver.h"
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

void KeepFormerKey(Database& job, std::int64_t before, std::int64_t now) {
    Query task(job, "select State from MASTER where ID = :id");
    task.Bind("id", now).Open();
    const QString state = task.Text(u"State");
    QVariantList keys = StateIn(state, kFormerKeys).toList();
    const QVariant key(qlonglong{before});
    if (keys.contains(key)) return;
    keys << key;
    Query(job, "update MASTER set State = :state where ID = :id")
        .Bind("state", StateWith(state, kFormerKeys, keys))
        .Bind("id", now)
        .Execute();
}

}  // namespace

std::int64_t KeyAfterMove(Database& job, std::int64_t id, QVariantList former) {
    if (const QVariant key(qlonglong{id}); !former.contains(key)) former << key;
    // The last one: what was put before it since then may have stood there, too.
    Query tasks(job, "select ID, State from MASTER where State like '%' || :name || '%' order by ID desc");
    for (tasks.Bind("name", QString::fromLatin1(kFormerKeys)).Open(); !tasks.Eof(); tasks.Next())
        if (StateIn(tasks.Text(u"State"), kFormerKeys).toList().mid(0, former.size()) == former)
            return tasks.Integer(u"ID");
    return 0;
}

void TaskOrder::CutTaskRow(Table& tasks) {
    tasks.PostIfModified();
    fCut = tasks.Id();
    fKeysForgotten = tasks.Data().KeysForgotten();
}

std::int64_t TaskOrder::Cut(Database& job) const { return fKeysForgotten == job.KeysForgotten() ? fCut : 0; }

void TaskOrder::InsertTaskRow(Table& tasks) {
    tasks.PostIfModified();
    Database& job = tasks.Data();
    const std::int64_t here = tasks.Id(), cut = Cut(job);
    fCut = 0;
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
    NoteMovedTasks(job);
    WriteRow(job, kTasks, moved.front(), SavedFields);
    if (!SavedFields.empty()) MakeCopy(SavedFields);
    SwapTaskRows(job, cut, moved.front());
    QHash<std::int64_t, std::int64_t> keys;
    if (cut) keys[cut] = moved.front();
    for (size_t i = 1; i < moved.size(); ++i) keys[moved[i - 1]] = moved[i];
    for (const auto& [before, now] : keys.asKeyValueRange()) KeepFormerKey(job, before, now);
    FollowRuns(job, AllTasks(job, u"STN"), [&](std::int64_t run) { return keys.value(run, run); });
    whole.Commit();
    tasks.GoTo(moved.front());
}

}  // namespace fieldor
