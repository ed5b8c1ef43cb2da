#pragma once
#include <cstdint>
#include <functional>

#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

namespace fieldor {

struct Repeated {
    // Whether the job has a point of the file from the same measurements: it may have another number there, as those of
    // the file begin anew each day. None: it has none of these measurements.
    std::function<bool(const PointLine&)> isInJob = {};
    bool takesFile = false;
};

// A file that is read again brings measurements that the job has: they stay in their tasks, and what the file has
// beyond that joins them. Its tasks are those behind `lastBefore`. Where the data differ, the user decides which count:
// he may have corrected the file, or the tasks.
Repeated FindRepeated(Session& session, const FieldImport& book, std::int64_t lastBefore);
void JoinRepeated(Session& session, const Repeated& repeated);  // once the points are stored

}  // namespace fieldor
