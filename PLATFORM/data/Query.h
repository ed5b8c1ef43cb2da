#pragma once
#include <memory>
#include <vector>

#include "PLATFORM/data/Database.h"

namespace platform {

class Table;

// A statement with named values (":Master"). The answer is read whole, so nobody is locked out while it is used.
//
//     Query rows(db, "select Nr, F1 from DETAIL where Master = :Master order by ID");
//     for (rows.Bind("Master", id).Open(); !rows.Eof(); rows.Next()) use(rows.Text("Nr"), rows.Number("F1"));
class Query {
public:
    Query(Database& db, const QByteArray& sql) : fDb(db), fSql(sql), fStatement(db.Handle(), sql) {}

    Query& Bind(const QByteArray& name, const Value& value);

    void Open();  // stands on the first row
    void First() { fAt = 0; }
    void Next() { ++fAt; }
    bool Eof() const { return fAt >= Count(); }
    int Count() const { return fColumns.empty() ? 0 : int(fValues.size() / fColumns.size()); }

    const Value& operator[](QStringView column) const;  // whatever the letter case
    std::optional<double> Number(QStringView column) const { return ToNumber((*this)[column]); }
    std::int64_t Integer(QStringView column, std::int64_t whenEmpty = 0) const;
    QString Text(QStringView column) const { return ToText((*this)[column]); }

    // Runs a statement that changes rows and returns how many. Open tables show it.
    int Execute();

    // The answer as a table in memory, which can be edited like any other and vanishes with its last use. Nothing of
    // it goes back to where it came from.
    std::unique_ptr<Table> ToTable();

private:
    Database& fDb;
    QByteArray fSql;
    Statement fStatement;
    std::vector<QString> fColumns;
    std::vector<Value> fValues;  // row by row
    int fAt = 0;
};

}  // namespace platform
