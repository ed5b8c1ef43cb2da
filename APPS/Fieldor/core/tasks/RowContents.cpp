#include "APPS/Fieldor/core/tasks/RowContents.h"

#include "PLATFORM/data/Query.h"

namespace fieldor {

using platform::Database;
using platform::Quoted;
using platform::Statement;

namespace {
QByteArray Marks(qsizetype count) { return QByteArrayList(count, "?").join(", "); }
}  // namespace

QStringList ContentColumns(Database& job, const QString& table) {
    QStringList columns;
    for (const platform::Column& column : job.Columns(table))
        if (!column.isKey && column.name.compare(u"Master", Qt::CaseInsensitive) != 0) columns << column.name;
    return columns;
}

std::vector<RowContents> ReadRows(Database& job, const QString& table, const char* column, std::int64_t key) {
    const QStringList columns = ContentColumns(job, table);
    platform::Query found(job, "select * from " + Quoted(table) + " where " + column + " = :key order by ID");
    std::vector<RowContents> rows;
    for (found.Bind("key", key).Open(); !found.Eof(); found.Next()) {
        RowContents& row = rows.emplace_back();
        for (const QString& name : columns) row[name] = found[name];
    }
    return rows;
}

std::int64_t AddRow(Database& job, const QString& table, const RowContents& contents) {
    QByteArrayList columns;
    for (const auto& [column, value] : contents) columns << Quoted(column);
    Statement& insert =
        job.Sql("insert into " + Quoted(table) +
                (columns.isEmpty() ? QByteArray(" default values")
                                   : " (" + columns.join(", ") + ") values (" + Marks(columns.size()) + ")"));
    job.Writing();
    int i = 0;
    for (const auto& [column, value] : contents) insert.Bind(++i, value);
    insert.Run();
    const std::int64_t id = job.LastId();
    job.Changed(table, id, true);
    return id;
}

void WriteRow(Database& job, const QString& table, std::int64_t id, const RowContents& contents) {
    const QStringList columns = ContentColumns(job, table);
    QByteArrayList sets;
    for (const QString& column : columns) sets << Quoted(column) + " = ?";
    Statement& update = job.Sql("update " + Quoted(table) + " set " + sets.join(", ") + " where ID = ?");
    job.Writing();
    int i = 0;
    for (const QString& column : columns) {
        const auto value = contents.find(column);
        update.Bind(++i, value == contents.end() ? platform::Value() : value->second);
    }
    update.Bind(++i, id).Run();
    job.Changed(table, id, true);
}

void MoveRowsOn(Database& job, const QString& table, const std::vector<std::int64_t>& ids) {
    QByteArrayList names;
    for (const QString& column : ContentColumns(job, table)) names << Quoted(column);
    const QByteArray columns = names.join(", "), from = Quoted(table);
    Statement& move = job.Sql("update " + from + " set (" + columns + ") = (select " + columns + " from " + from +
                              " where ID = ?1) where ID = ?2");
    job.Writing();
    for (size_t i = ids.size() - 1; i > 0; --i) move.Bind(1, ids[i - 1]).Bind(2, ids[i]).Run();
    job.Changed(table, 0, true);
}

}  // namespace fieldor
