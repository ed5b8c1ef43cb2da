#include "APPS/Fieldor/core/tasks/AdjustedPoints.h"

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

AdjustedPoints::AdjustedPoints(platform::Database& job) {
    platform::Query seen(job,
                         "with Seen as (select iif(m.Type = '+DH', '+PH', '+PT') as Network, d.Nr, d.Nr1, d.Nr2, m.N1, "
                         "              iif(m.Type = '+KR', d.Type is 1, d.Type is not -1) as TakesPart "
                         "              from DETAIL d join MASTER m on m.ID = d.Master "
                         "              where m.Type in ('+BK', '+KT', '+KR', '+AZ', '+GP', '+DH')) "
                         "select Network, Nr, TakesPart from Seen union select Network, Nr1, TakesPart from Seen union "
                         "select Network, Nr2, TakesPart from Seen union select Network, N1, TakesPart from Seen");
    for (seen.Open(); !seen.Eof(); seen.Next()) {
        const QString point = seen.Text(u"Network") + PktNrOf(seen.Text(u"Nr"));
        fObserved << point;
        if (seen.Integer(u"TakesPart")) fTakingPart << point;
    }
    platform::Query row(job,
                        "select m.Type || d.Nr as Point, m.F4 is 1 as IsOfTraverse, "
                        "m.Typ1 is not 3 and (m.F4 is not 1 or d.Type is not -1) as IsResult "
                        "from DETAIL d join MASTER m on m.ID = d.Master "
                        "where m.Type in ('+PT', '+PH') and d.F2 is not null");
    for (row.Open(); !row.Eof(); row.Next()) {
        const QString point = row.Text(u"Point");
        const bool isObserved = fObserved.contains(point);
        if (isObserved) fAdjusted << point;
        if (row.Integer(u"IsResult") && (isObserved || row.Integer(u"IsOfTraverse"))) fWithResult << point;
    }
}

static QString InNetwork(const QString& nr, size_t part) {
    return (part == kPartXY ? QStringLiteral("+PT") : QStringLiteral("+PH")) + nr;
}

bool AdjustedPoints::Has(const QString& nr, size_t part) const { return fAdjusted.contains(InNetwork(nr, part)); }

bool AdjustedPoints::HasResult(const QString& nr, size_t part) const {
    return fWithResult.contains(InNetwork(nr, part));
}

bool AdjustedPoints::IsObserved(const QString& nr, size_t part) const {
    return fTakingPart.contains(InNetwork(nr, part));
}

Share AdjustedPoints::OwnPartsOf(Share result) const {
    for (const size_t i : {kPartXY, kPartH})
        if (result.layers[i] < 0 || Has(result.Nr, i)) kPointParts[i].Clear(result), result.layers[i] = 0;
    return result;
}

}  // namespace fieldor
