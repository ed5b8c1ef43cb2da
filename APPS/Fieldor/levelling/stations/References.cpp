#include "APPS/Fieldor/levelling/stations/References.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/levelling/stations/FreeStation.h"
#include "APPS/Fieldor/levelling/stations/Series.h"

namespace fieldor {

bool ReferenceRules::Hold(int row, int count, const QString& item, const QString& kod, double distance) const {
    const QString nr = PktNrOf(item);
    const auto place = PktNrNum(nr);
    return (first && row == 0) || (second && row == 1) || (last && row == count - 1) ||
           (withoutDistance && distance == 0) || (code && (kod == *code || PktKodOf(item) == *code)) ||
           (range && place >= PktNrNum(range->first) && place <= PktNrNum(range->second)) ||
           (pattern && !pattern->isEmpty() && MatchPattern(nr, *pattern)) || (numbers && numbers->contains(nr));
}

bool MarkReferences(const StationTask& task, const ReferenceRules& rules) {
    platform::Table& rows = task.rows;
    const int count = rows.Count();
    int row = 0;
    bool has = false;
    task.ForEachRow([&] {
        if (!rules.Hold(row++, count, rows[u"Nr"].Text(), rows[u"Nr1"].Text(), rows[u"F2"].Number().value_or(0)))
            return;
        rows[u"Type"].Set(int(StationTask::kReference));
        rows.PostIfModified();
        has = true;
    });
    return has;
}

}  // namespace fieldor
