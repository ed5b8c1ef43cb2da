#include "APPS/Fieldor/core/tasks/AdjustedPoints.h"

#include "APPS/Fieldor/core/points/PointParts.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

AdjustedPoints::AdjustedPoints(platform::Database& job) {
    platform::Query row(
        job,
        "with Seen as (select d.Nr, d.Nr1, d.Nr2, m.N1 from DETAIL d join MASTER m on m.ID = d.Master "
        "              where m.Type in ('+BK', '+KT', '+KR', '+AZ', '+GP', '+DH')) "
        "select m.Type || d.Nr as Point from DETAIL d join MASTER m on m.ID = d.Master "
        "where m.Type in ('+PT', '+PH') and coalesce(d.Type, 0) <> -1 and d.Nr in (select Nr from Seen union "
        "      select Nr1 from Seen union select Nr2 from Seen union select N1 from Seen)");
    for (row.Open(); !row.Eof(); row.Next()) fPoints << row.Text(u"Point");
}

bool AdjustedPoints::Has(const QString& nr, size_t part) const {
    return fPoints.contains((part == kPartXY ? QStringLiteral("+PT") : QStringLiteral("+PH")) + nr);
}

Share AdjustedPoints::OwnPartsOf(Share result) const {
    for (const size_t i : {kPartXY, kPartH})
        if (result.layers[i] < 0 || Has(result.Nr, i)) kPointParts[i].Clear(result), result.layers[i] = 0;
    return result;
}

}  // namespace fieldor
