#pragma once
#include <cstdint>

namespace fieldor {

class Session;

// A file that is read again brings measurements that the job has: they stay in their tasks, and what the file has
// beyond that joins them. Its tasks are those behind `lastBefore`. The user decides which data count where they differ:
// he may have corrected the file, or the tasks.
void JoinRepeated(Session& session, std::int64_t lastBefore);

}  // namespace fieldor
