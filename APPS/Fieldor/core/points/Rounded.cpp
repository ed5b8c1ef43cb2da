#include "APPS/Fieldor/core/points/Rounded.h"

#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/points/PointGivers.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"

namespace fieldor {

// With the metres in place of a height. It may have been rounded before.
void NoteRounded(platform::Database& job, std::int64_t point, const Punkt& before, const Punkt& now, int decimals,
                 PointGivers* tasks) {
    const auto isTyped = [&](const Punkt& place) {
        return tasks && kPointParts[kPartXY].IsIn(tasks->OriginOf({place, point}).others);
    };
    const bool wasTyped = isTyped(before);
    const double within = std::pow(10, -decimals) / 2 + PointPart::kSame + RoundingOf(job, before);
    PointNotes(job).Leave(point, {{.X = now.X, .Y = now.Y, .H = within}}, PointNotes::kRounded);
    if (wasTyped && !isTyped(now))  // the result lies as close
        PointNotes(job).Leave(point, {{.X = now.X, .Y = now.Y}, {NewLayer()}});
}

double RoundingOf(platform::Database& job, const Punkt& stored) {
    if (!HasTable(job, u"LAYERS")) return 0;
    auto& find = job.Sql(
        "select max(H) from LAYERS where Point = (select rowid from POINTS where NrNum = ?1 and Nr = ?2) and "
        "Emptied = ?3 and X = ?4 and Y = ?5");
    find.Bind(1, PktNrNum(stored.Nr)).Bind(2, QStringView(stored.Nr)).Bind(3, PointNotes::kRounded);
    find.Bind(4, stored.X).Bind(5, stored.Y).Step();
    const double within = find.Number(0);
    find.Reset();
    return within;
}

}  // namespace fieldor
