#include "PLATFORM/system/Heap.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cstdint>
#include <cstdlib>

namespace platform {

// The advice outlasts the block, which malloc() parts among the next requests. By mallopt(3), it maps a large block
// outside of the heap until one of that size (at most 32 MB) has been freed: hence twice.
void PrepareHeap() {
    for (int i = 0; i < 2; ++i) {
        void* const block = std::malloc(kHeapPrepared);
        if (!block) return;
        const std::uintptr_t page = reinterpret_cast<std::uintptr_t>(block) / getpagesize() * getpagesize();
        madvise(reinterpret_cast<void*>(page), kHeapPrepared, MADV_HUGEPAGE);
        std::free(block);
    }
}

}  // namespace platform
