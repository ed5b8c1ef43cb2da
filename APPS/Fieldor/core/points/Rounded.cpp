#include "APPS/Fieldor/core/points/Rounded.h"

#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/points/PointGivers.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"

namespace fieldor {

// With the unit in place of a height.
void NoteRounded(platform::Database& job, std::int64_t point, const Punkt& place, int decimals) {
    PointGivers(job).Leave(point, {{.X = place.X, .Y = place.Y, .H = std::pow(10, -decimals)}}, PointGivers::kRounded);
}

// What it was computed from may have been rounded, too. Who corrects a digit moves it more.
double RoundingOf(platform::Database& job, const Punkt& stored) {
    constexpr double kUnits = 0.9;
    if (!HasTable(job, u"LAYERS")) return 0;
    auto& find = job.Sql(
        "select max(H) from LAYERS where Point = (select rowid from POINTS where NrNum = ?1 and Nr = ?2) and "
        "Emptied = ?3 and X = ?4 and Y = ?5");
    find.Bind(1, PktNrNum(stored.Nr)).Bind(2, QStringView(stored.Nr)).Bind(3, PointGivers::kRounded);
    find.Bind(4, stored.X).Bind(5, stored.Y).Step();
    const double unit = find.Number(0);
    find.Reset();
    return kUnits * unit;
}

}  // namespace fieldor
