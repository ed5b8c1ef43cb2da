#include "APPS/Fieldor/core/points/PointGivers.h"

#include <algorithm>

#include "PLATFORM/data/Query.h"

namespace fieldor {

PointGivers::Row PointGivers::RowOf(const PointMaker& maker) {
    const platform::Field* master = maker.row->Find(u"Master");
    return {maker.row->Name(), maker.row->Id(), master ? master->Integer() : maker.row->Id()};
}

void PointGivers::Add(const PointMaker& maker, const QString& nr) {
    if (fReadIn == 0 || fReadIn != fJob.CommandNumber()) return;  // it will be read
    if (const Row row = RowOf(maker); row.id != 0)
        Add(row, nr);
    else
        fHasNewRow = true;
}

void PointGivers::Add(const Row& row, const QString& nr) {
    std::vector<Row>& rows = fRows[nr];
    if (std::ranges::find(rows, row) == rows.end()) rows.push_back(row);
}

// All at first, then those that have come since.
void PointGivers::Read() {
    if (fReadIn != fJob.CommandNumber()) fRows.clear(), fLastRead.clear(), fHasNewRow = false;
    fReadIn = fJob.CommandNumber();
    platform::Query rows(
        fJob,
        "select 'MASTER' as Place, ID, ID as Task, State from MASTER where State is not null and ID > :task union all "
        "select 'DETAIL', ID, Master, State from DETAIL where State is not null and ID > :row and "
        "Master in (select ID from MASTER) order by Place desc, ID");
    rows.Bind("task", fLastRead.value(QStringLiteral("MASTER"))).Bind("row", fLastRead.value(QStringLiteral("DETAIL")));
    for (rows.Open(); !rows.Eof(); rows.Next()) {
        const Row row{rows.Text(u"Place"), rows.Integer(u"ID"), rows.Integer(u"Task")};
        fLastRead[row.table] = row.id;
        for (const Punkt& given : PointsIn(rows.Text(u"State"))) Add(row, given.Nr);
    }
}

const std::vector<PointGivers::Row>& PointGivers::RowsOf(const QString& nr) {
    if (fHasNewRow || fReadIn == 0 || fReadIn != fJob.CommandNumber()) Read();
    return fRows[nr];
}

// Empty: it is gone.
QString PointGivers::StateOf(const Row& row) {
    platform::Query state(fJob, "select State from " + platform::Quoted(row.table) + " where ID = :id");
    state.Bind("id", row.id).Open();
    return state.Eof() ? QString() : state.Text(u"State");
}

QSet<std::int64_t> PointGivers::TasksOf(const QString& nr) {
    QSet<std::int64_t> tasks;
    for (const Row& row : RowsOf(nr)) tasks << row.task;
    return tasks;
}

void PointGivers::ForOthers(
    const PointMaker& than, const QString& nr,
    const std::function<void(const QString& state, const QString& result, const Punkt& given)>& see) {
    for (const Row& row : RowsOf(nr)) {
        const bool isSameRow = row == RowOf(than);
        const QString state = isSameRow ? (*than.row)[u"State"].Text() : StateOf(row);
        for (const auto& [result, given] : PointsIn(state).asKeyValueRange())
            if (given.Nr == nr && !KnowsNothing(given) && !(isSameRow && result == than.result))
                see(state, result, given);
    }
}

std::vector<Punkt> PointGivers::Others(const PointMaker& than, const QString& nr) {
    std::vector<Punkt> others;
    ForOthers(than, nr, [&](const QString&, const QString&, const Punkt& given) { others.push_back(given); });
    return others;
}

std::optional<Punkt> PointGivers::Original(const PointMaker& than, const QString& nr) {
    std::optional<Punkt> original;
    ForOthers(than, nr, [&](const QString& state, const QString& result, const Punkt&) {
        if (!original) original = OriginalIn(state, result);
    });
    return original;
}

Punkt PointGivers::WithoutEarlier(const PointMaker& maker, Punkt given) {
    const std::int64_t task = RowOf(maker).task;
    for (const Row& row : RowsOf(given.Nr))
        if (row.task < task) given = WithoutOwnResult(StateOf(row), given, {});
    return given;
}

}  // namespace fieldor
