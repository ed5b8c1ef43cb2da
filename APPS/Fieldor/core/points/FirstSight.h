#pragma once
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

struct SightedFrom {
    std::int64_t task = 0;
    QString station;
};

// The instrument has placed the point from there. Later stations only look back at it, or have another picket with its
// number.
inline SightedFrom FirstSightOf(platform::Database& job, const QString& nr) {
    platform::Query first(job,
                          "select ID, N1 from MASTER where ID = (select min(Master) from DETAIL where Nr = :nr and "
                          "Master in (select ID from MASTER where Type = 'STN'))");
    first.Bind("nr", nr).Open();
    if (first.Eof()) return {};
    return {first.Integer(u"ID"), PktNrOf(first.Text(u"N1"))};
}

}  // namespace fieldor
