#pragma once
#include <cstdint>
#include <functional>

#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

namespace fieldor {

// A file that is read again brings measurements that the job has: they stay in their tasks, and what the file has
// beyond that joins them. Its tasks are those behind `lastBefore`. The result says whether the job has a point of the
// file from the same measurements: it may have another number there, as those of the file begin anew each day.
std::function<bool(const PointLine&)> FindRepeated(Session& session, const FieldImport& book, std::int64_t lastBefore);
// Once the points are stored. The user decides which data count where they differ: he may have corrected the file, or
// the tasks.
void JoinRepeated(Session& session);

}  // namespace fieldor
