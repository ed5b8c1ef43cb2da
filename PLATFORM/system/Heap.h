#pragma once
#include <cstddef>

namespace platform {

inline constexpr std::size_t kHeapPrepared = 30 << 20;

// A hint that the main thread is about to make, and keep, small objects of some kHeapPrepared bytes in all. The system
// then gives that memory in huge pages; in small ones, getting it can cost more than building a model in it. What stays
// unused costs nothing.
void PrepareHeap();

}  // namespace platform
