#include "PLATFORM/data/Query.h"

#include <cmath>

#include "PLATFORM/data/Table.h"

namespace platform {
namespace {

// Has its own database, so that neither locks nor a command taken back in the job reach it.
struct Memory {
    Database data{QStringLiteral(":memory:")};
};

class MemoryTable : private Memory, public Table {
public:
    explicit MemoryTable(const QByteArray& columns) : Table(data, QStringLiteral("Answer")) {
        data.Execute("create table Answer (" + columns + ")");
    }
};

}  // namespace

Query& Query::Bind(const QByteArray& name, const Value& value) {
    const int index = sqlite3_bind_parameter_index(fStatement.Handle(), (':' + name).constData());
    if (index == 0) throw std::logic_error("no value :" + name.toStdString() + " in " + fSql.toStdString());
    fStatement.Bind(index, value);
    return *this;
}

void Query::Open() {
    fColumns.clear();
    fValues.clear();
    fAt = 0;
    const int columns = sqlite3_column_count(fStatement.Handle());
    for (int i = 0; i < columns; ++i)
        fColumns.push_back(QString::fromUtf8(sqlite3_column_name(fStatement.Handle(), i)));
    while (fStatement.Step())
        for (int i = 0; i < columns; ++i) fValues.push_back(fStatement.Column(i));
}

const Value& Query::operator[](QStringView column) const {
    for (size_t i = 0; i < fColumns.size(); ++i)
        if (IsSameName(fColumns[i], column)) return fValues.at(fAt * fColumns.size() + i);
    throw std::logic_error("no column " + column.toString().toStdString() + " in " + fSql.toStdString());
}

std::int64_t Query::Integer(QStringView column, std::int64_t whenEmpty) const {
    const auto number = Number(column);
    return number ? std::llround(*number) : whenEmpty;
}

std::unique_ptr<Table> Query::ToTable() {
    Open();
    QByteArrayList columns, marks;
    for (size_t i = 0; i < fColumns.size(); ++i) {
        columns << Quoted(fColumns[i]) + ' ' + sqlite3_column_decltype(fStatement.Handle(), int(i));
        marks << "?";
    }
    auto table = std::make_unique<MemoryTable>(columns.join(", "));
    Command command(table->Data());
    table->Data().Writing();
    Statement& insert = table->Data().Sql("insert into Answer values (" + marks.join(", ") + ")");
    for (size_t at = 0; at < fValues.size(); at += fColumns.size()) {
        for (size_t i = 0; i < fColumns.size(); ++i) insert.Bind(int(i) + 1, fValues[at + i]);
        insert.Run();
    }
    command.Commit();
    return table;
}

int Query::Execute() {
    fDb.Writing();
    const int before = sqlite3_total_changes(fDb.Handle());
    fStatement.Run();
    fDb.AllChanged();
    return sqlite3_total_changes(fDb.Handle()) - before;
}

}  // namespace platform
