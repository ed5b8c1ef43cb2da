#include "PLATFORM/data/RowList.h"

#include <algorithm>

#include "PLATFORM/data/PolishOrder.h"

namespace platform {
namespace {

// Rows of a key, `leading` other columns and a text. Those with the same leading columns follow each other, and are put
// in the order of their texts.
RowList::Keys SortedByLastText(Statement& rows, int leading) {
    struct Row {
        std::string text;
        std::int64_t id;
    };
    RowList::Keys ids;
    std::vector<Row> run;
    const auto endRun = [&] {
        const auto before = [](const Row& a, const Row& b) { return ComparePolish(a.text, b.text) < 0; };
        if (!std::ranges::is_sorted(run, before)) std::ranges::stable_sort(run, before);
        for (const Row& row : run) ids.push_back(row.id);
        run.clear();
    };
    std::vector<Value> ofRun(leading);
    while (rows.Step()) {
        for (int i = 0; i < leading; ++i)
            if (Value now = rows.Column(1 + i); now != ofRun[i]) {
                endRun();
                ofRun[i] = std::move(now);
            }
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(rows.Handle(), 1 + leading));
        run.push_back({text ? text : "", rows.Integer(0)});
    }
    endRun();
    return ids;
}

}  // namespace

void RowList::SetOrder(const QByteArray& columns) {
    fOrder.clear();
    for (const QByteArray& part : columns.split(',')) {
        const QByteArrayList words = part.simplified().split(' ');
        for (const Column& column : fDb.Columns(fTable)) {
            if (column.name.compare(QString::fromUtf8(words[0]), Qt::CaseInsensitive) != 0) continue;
            fOrder += Quoted(column.name) + (column.type == Column::Type::Text ? " collate polish" : "");
            fOrder += (words.value(1).toLower() == "desc" ? " desc" : "") + QByteArray(", ");
        }
    }
    FindColumns();
}

void RowList::Require(Condition condition, const QString& column, const Value& v) {
    const bool isOtherColumn = fRequired[condition].first != column;
    fRequired[condition] = {column, v};
    isOtherColumn ? FindColumns() : Forget();
}

void RowList::FindColumns() {
    Forget();
    fColumns = 0;
    const std::vector<Column>& columns = fDb.Columns(fTable);
    for (size_t i = 0; i < columns.size(); ++i) {
        const auto isColumn = [&](const auto& r) { return IsSameName(r.first, columns[i].name); };
        if (std::ranges::any_of(fRequired, isColumn) || fOrder.contains(Quoted(columns[i].name)))
            fColumns |= std::uint64_t(1) << i;
    }
}

Statement& RowList::Select(const QByteArray& condition, const QByteArray& columns, const QByteArray& order) const {
    static const char* const names[] = {":range", ":master"};
    QByteArrayList conditions;
    if (!condition.isEmpty()) conditions << condition;
    for (const Condition c : {kRange, kMaster})
        if (!fRequired[c].first.isEmpty()) conditions << Quoted(fRequired[c].first) + '=' + names[c];
    QByteArray sql = "select rowid" + columns + " from " + Quoted(fTable);
    if (!conditions.isEmpty()) sql += " where " + conditions.join(" and ");
    Statement& s = fDb.Sql(sql + " order by " + order + "rowid");
    for (const Condition c : {kRange, kMaster})
        if (const int index = sqlite3_bind_parameter_index(s.Handle(), names[c])) s.Bind(index, fRequired[c].second);
    return s;
}

int RowList::IndexOf(std::int64_t id) const {
    const auto at = fOrder.isEmpty() ? std::ranges::lower_bound(fKeys, id) : std::ranges::find(fKeys, id);
    return at != fKeys.end() && *at == id ? int(at - fKeys.begin()) : -1;
}

bool RowList::BringUpToDate() {
    const bool isKnown = IsFresh() && fDoubtful.empty();
    if (!isKnown && !(IsFresh() && FilterDoubtful())) Read();
    fReadIn = fDb.CommandNumber();
    return !isKnown;
}

void RowList::Forget() {
    fKeys = {};
    fDoubtful = {};
    fState = Unknown;
}

void RowList::RowChanged(std::int64_t id, bool rows) {
    if (rows || (KeepAccepted && id == 0))
        fState = Unknown;
    else if (KeepAccepted && IsFresh())
        fDoubtful.push_back(id);
}

// Reading all keys again after each new row would make the adding of many rows quadratic.
void RowList::RowAdded(std::int64_t id) {
    const bool isAtEnd = fOrder.isEmpty() && !KeepAccepted && (fKeys.empty() || id > fKeys.back());
    fState = fState != Unknown && isAtEnd ? Grown : Unknown;
}

void RowList::RowDeleted(int at) {
    if (at >= 0 && at < Count()) fKeys.erase(fKeys.begin() + at);
    if (!IsFresh()) fState = Unknown;
}

void RowList::Read() {
    if (fState == Grown) return ReadAdded();
    if (KeepAccepted && !fDb.InCommand()) {  // each look-up by itself would take and release the file's lock
        Command reading(fDb);
        Read();
        return reading.Commit();
    }
    Keys rows = InOrder();
    if (KeepAccepted) KeepAccepted(rows);
    fKeys = std::move(rows);
    fDoubtful = {};
    fState = Fresh;
}

void RowList::ReadAdded() {
    Statement& added = Select("rowid>?1");
    added.Bind(1, fKeys.empty() ? std::numeric_limits<std::int64_t>::min() : fKeys.back());
    while (added.Step()) fKeys.push_back(added.Integer(0));
    fState = Fresh;
}

// No index knows the Polish order, and the engine's own sorting takes seconds for a million rows. So a text at the end
// of the order is read as an index has it, which is nearly right.
RowList::Keys RowList::InOrder() const {
    if (const QByteArray polish = " collate polish, "; fOrder.endsWith(polish)) {
        const QByteArray terms = fOrder.chopped(polish.size());
        const QByteArray columns = ", " + QByteArray(terms).replace(" desc,", ",");
        return SortedByLastText(Select({}, columns, terms + ", "), int(terms.count(',')));
    }
    Keys rows;
    Statement& s = Select({});
    while (s.Step()) rows.push_back(s.Integer(0));
    return rows;
}

// Looks again only at the rows that were changed. False: one that wasn't shown belongs here now, in an unknown place.
bool RowList::FilterDoubtful() {
    Keys doubtful = std::exchange(fDoubtful, {});
    std::ranges::sort(doubtful);
    doubtful.erase(std::ranges::unique(doubtful).begin(), doubtful.end());
    Keys accepted = doubtful;
    KeepAccepted(accepted);
    size_t shown = 0;
    std::erase_if(fKeys, [&](std::int64_t id) {
        if (!std::ranges::binary_search(doubtful, id)) return false;
        const bool stays = std::ranges::binary_search(accepted, id);
        shown += stays;
        return !stays;
    });
    return shown == accepted.size();
}

}  // namespace platform
