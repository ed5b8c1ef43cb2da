#pragma once
#include "PLATFORM/data/Query.h"

namespace fieldor {

// The instrument has placed the point from there. Later stations only look back at it, or have another picket with its
// number.
inline bool HasSightedFirst(platform::Database& job, std::int64_t station, const QString& nr) {
    platform::Query first(job,
                          "select min(Master) as ID from DETAIL where Nr = :nr and Master in "
                          "(select ID from MASTER where Type = 'STN')");
    first.Bind("nr", nr).Open();
    return first.Integer(u"ID") == station;
}

}  // namespace fieldor
