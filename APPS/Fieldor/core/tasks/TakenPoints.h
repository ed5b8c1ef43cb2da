#pragma once
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

// What tasks have taken over of points, a row each, with X, Y and H as they were then. Of the results of an adjustment,
// those are the fixed points.
class TakenPoints : public platform::Query {
public:
    // Which points are looked for. One whose number another point may have taken over is either.
    enum LookFor { Corrected, Deleted, Either };
    // `tasks`: a condition on MASTER. Stands on the first row.
    TakenPoints(platform::Database& job, LookFor what, const QByteArray& tasks = {});

    std::int64_t Task() const { return Integer(u"Task"); }
    QString Nr() const { return PktNrOf(Text(u"Nr")); }
    bool KnowsPlace() const { return Number(u"X") || Number(u"H"); }
    bool IsResult() const;  // of the very task that has taken it over
};

}  // namespace fieldor
