#include "APPS/Fieldor/core/points/PointGivers.h"

#include "PLATFORM/data/Query.h"

namespace fieldor {

void PointGivers::Read() {
    fRows.clear();
    fReadIn = fJob.CommandNumber();
    platform::Query rows(fJob,
                         "select 'MASTER' as Place, ID, State from MASTER where State is not null union all "
                         "select 'DETAIL', ID, State from DETAIL where State is not null and "
                         "Master in (select ID from MASTER) order by Place desc, ID");
    for (rows.Open(); !rows.Eof(); rows.Next())
        for (const Punkt& given : PointsIn(rows.Text(u"State")))
            fRows[given.Nr].emplace_back(rows.Text(u"Place"), rows.Integer(u"ID"));
}

std::vector<Punkt> PointGivers::Others(const PointMaker& than, const QString& nr) {
    if (fReadIn == 0 || fReadIn != fJob.CommandNumber()) Read();
    std::vector<Punkt> others;
    for (const auto& [table, id] : fRows.value(nr)) {
        const bool isSameRow = table == than.row->Name() && id == than.row->Id();
        platform::Query row(fJob, "select State from " + platform::Quoted(table) + " where ID = :id");
        row.Bind("id", id).Open();
        if (row.Eof()) continue;
        const QString state = isSameRow ? (*than.row)[u"State"].Text() : row.Text(u"State");
        for (const auto& [result, given] : PointsIn(state).asKeyValueRange())
            if (given.Nr == nr && !KnowsNothing(given) && !(isSameRow && result == than.result))
                others.push_back(given);
    }
    return others;
}

}  // namespace fieldor
