#include "APPS/Fieldor/core/tasks/TaskStore.h"

#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {
namespace {

using platform::Database;
using platform::Query;
using platform::Quoted;
using platform::Table;

// What a row holds beside its key and the task it belongs to.
QByteArrayList Contents(Database& job, const QString& table) {
    QByteArrayList columns;
    for (const platform::Column& column : job.Columns(table))
        if (!column.isKey && column.name.compare(u"Master", Qt::CaseInsensitive) != 0) columns << Quoted(column.name);
    return columns;
}

void CopyRows(Database& job, const QString& table, std::int64_t from, std::int64_t to) {
    const QByteArray columns = Contents(job, table).join(", ");
    Query(job, "insert into " + Quoted(table) + " (Master, " + columns + ") select :to, " + columns + " from " +
                   Quoted(table) + " where Master = :from order by ID")
        .Bind("to", to)
        .Bind("from", from)
        .Execute();
}

// The task of `rows`, stored by now.
std::int64_t TaskOf(Table& rows) {
    Table& tasks = *rows.Master();
    if (tasks.state() == Table::State::Insert) tasks.Post();
    return tasks.Id();
}

std::int64_t AddRow(Table& rows, const std::map<QString, platform::Value>& contents) {
    QByteArray columns = "Master", marks = ":Master";
    for (const auto& [column, value] : contents) {
        columns += ", " + Quoted(column);
        marks += ", :" + column.toUtf8();
    }
    Query insert(rows.Data(), "insert into " + Quoted(rows.Name()) + " (" + columns + ") values (" + marks + ")");
    insert.Bind("Master", TaskOf(rows));
    for (const auto& [column, value] : contents) insert.Bind(column.toUtf8(), value);
    insert.Execute();
    return rows.Data().LastId();
}

}  // namespace

std::int64_t CopyTask(Database& job, std::int64_t id) {
    const QByteArray columns = Contents(job, QStringLiteral("MASTER")).join(", ");
    Query(job, "insert into MASTER (" + columns + ") select " + columns + " from MASTER where ID = :id")
        .Bind("id", id)
        .Execute();
    const std::int64_t copy = job.LastId();
    for (const char* table : {"DETAIL", "AREA"}) CopyRows(job, QString::fromLatin1(table), id, copy);
    return copy;
}

std::vector<TaskPoint> TaskPoints(Table& tasks) {
    std::vector<TaskPoint> points;
    for (const char* digit : {"1", "2", "3", "4"}) {
        const auto column = [&](const char* letter) {
            platform::Field* field = tasks.Find(QString::fromLatin1(letter) + QString::fromLatin1(digit));
            return field && !field->IsCalculated() ? field : nullptr;
        };
        platform::Field* nr = column("N");
        if (nr && nr->Tag == kLookUp) points.push_back({nr, column("X"), column("Y"), column("H")});
        if (nr && nr->Tag == kLookUpHeight) points.push_back({nr, nullptr, nullptr, column("H")});
    }
    return points;
}

void TaskPoint::Take(const Punkt& point) const {
    if (x) x->Set(point.X);
    if (y) y->Set(point.Y);
    if (h && point.HasHeight()) h->Set(point.H);
}

void DeleteTask(Database& job, std::int64_t id) {
    for (const char* sql : {"delete from DETAIL where Master = :id", "delete from AREA where Master = :id",
                            "delete from MASTER where ID = :id"})
        Query(job, sql).Bind("id", id).Execute();
}

void ClearTableAsk(Table& table) {
    if (table.Count() == 0 || !platform::Prompts::The().AskYesNo(QStringLiteral("Skasować wszystkie dane z tabeli ?")))
        return;
    const platform::ControlsDisabled still(table);
    for (table.Last(); table.Count() > 0;) table.Delete();
}

void RefreshTaskPoints(Session& session, Table& tasks) {
    for (const TaskPoint& copy : TaskPoints(tasks)) {
        Punkt point;
        if (copy.nr->Text().trimmed().isEmpty() || !session.Points().FindPkt(copy.nr->Text(), point)) continue;
        const auto differs = [](const platform::Field* field, double value) {
            return field && std::abs(field->Number().value_or(0) - value) > 0.001;
        };
        const bool moved = differs(copy.x, point.X) || differs(copy.y, point.Y);
        if (!moved && !(point.HasHeight() && differs(copy.h, point.H))) continue;
        if (!session.Setup().RefreshPoints &&
            !platform::Prompts::The().AskYesNo(
                QStringLiteral("Współrzędne punktu %1 zmieniły się, odświeżyć ?").arg(copy.nr->Text())))
            continue;
        copy.Take(point);
        tasks.Post();
    }
}

void TaskRowClipboard::CutDetailRow(Table& rows) {
    rows.PostIfModified();
    Query row(rows.Data(), "select * from " + Quoted(rows.Name()) + " where ID = :id");
    row.Bind("id", rows.Id()).Open();
    if (row.Eof()) return;
    fRow.clear();
    for (const platform::Column& column : rows.Data().Columns(rows.Name()))
        if (!column.isKey && column.name.compare(u"Master", Qt::CaseInsensitive) != 0)
            fRow[column.name] = row[column.name];
    rows.Delete();
}

void TaskRowClipboard::InsertDetailRow(Table& rows) {
    rows.PostIfModified();
    const std::int64_t here = rows.Id();
    if (here == 0) return rows.Append();

    Database& job = rows.Data();
    std::vector<std::int64_t> moved;
    Query later(job, "select ID from " + Quoted(rows.Name()) + " where Master = :task and ID >= :here order by ID");
    for (later.Bind("task", TaskOf(rows)).Bind("here", here).Open(); !later.Eof(); later.Next())
        moved.push_back(later.Integer(u"ID"));
    moved.push_back(AddRow(rows, {}));

    const QByteArray columns = Contents(job, rows.Name()).join(", "), table = Quoted(rows.Name());
    platform::Statement& move = job.Sql("update " + table + " set (" + columns + ") = (select " + columns + " from " +
                                        table + " where ID = ?1) where ID = ?2");
    for (size_t i = moved.size() - 1; i > 0; --i) move.Bind(1, moved[i - 1]).Bind(2, moved[i]).Run();

    QByteArrayList values;
    for (const platform::Column& column : job.Columns(rows.Name()))
        if (columns.contains(Quoted(column.name))) values << Quoted(column.name) + " = :" + column.name.toUtf8();
    Query fill(job, "update " + table + " set " + values.join(", ") + " where ID = :here");
    for (const auto& [column, value] : std::exchange(fRow, {})) fill.Bind(column.toUtf8(), value);
    fill.Bind("here", here).Execute();
    rows.GoTo(here);
}

void TaskRowClipboard::PasteDetailRow(Table& rows) {
    rows.PostIfModified();
    rows.GoTo(AddRow(rows, fRow));
}

}  // namespace fieldor
