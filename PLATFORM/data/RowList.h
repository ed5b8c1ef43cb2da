#pragma once
#include <functional>

#include "PLATFORM/data/Database.h"

namespace platform {

// Which rows a table shows, and in what order: their keys, read when they are needed and again after changes.
class RowList {
public:
    using Keys = std::vector<std::int64_t>;
    RowList(Database& db, const QString& table) : fDb(db), fTable(table) {}

    void SetOrder(const QByteArray& columns);
    // Only rows that have this value there. A range may require one, and the master of the rows another.
    enum Condition { kRange, kMaster };
    void Require(Condition condition, const QString& column, const Value& v);
    std::function<void(Keys& rows)> KeepAccepted;  // the filter, if there is any

    // As they were read last. BringUpToDate() reads what was changed since: false if nothing was.
    int Count() const { return int(fKeys.size()); }
    std::int64_t operator[](int at) const { return at >= 0 && at < Count() ? fKeys[at] : 0; }
    int IndexOf(std::int64_t id) const;  // -1: not here
    bool BringUpToDate();
    bool IsFresh() const { return fState == Fresh; }
    bool IsOfThisCommand() const { return fReadIn == fDb.CommandNumber(); }

    // Selects the keys of the rows that also fulfil `condition`, whose values are the first ones to bind.
    Statement& Select(const QByteArray& condition) const { return Select(condition, {}, fOrder); }
    Statement& Select(const QByteArray& condition, const QByteArray& columns, const QByteArray& order) const;

    void Forget();
    void Outdate() { fState = Unknown; }
    void RowChanged(std::int64_t id, bool rows);  // `rows`: which ones there are, or their order; `id` 0: many of them
    void RowAdded(std::int64_t id);
    void RowDeleted(int at);
    bool DependsOn(std::uint64_t columns) const { return columns & fColumns; }  // by their place in the file

private:
    void FindColumns();
    void Read();
    void ReadAdded();
    Keys InOrder() const;
    bool FilterDoubtful();

    Database& fDb;
    const QString fTable;
    std::pair<QString, Value> fRequired[2];  // a column without a name requires nothing
    QByteArray fOrder;
    std::uint64_t fColumns = 0;  // those that decide which rows there are and in what order

    Keys fKeys;
    enum { Unknown, Grown, Fresh } fState = Unknown;  // grown: since they were read, rows only came at their end
    Keys fDoubtful;                                   // changed since then: the filter must look at them again
    std::uint64_t fReadIn = 0;                        // the command that read them, or found them right
};

}  // namespace platform
