#include "PLATFORM/system/Heap.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cstdint>
#include <cstdlib>

namespace platform {
namespace {

std::uintptr_t EndOfHeap() { return reinterpret_cast<std::uintptr_t>(sbrk(0)); }

const std::uintptr_t kBeginOfHeap = EndOfHeap() / getpagesize() * getpagesize();

// By mallopt(3), malloc() maps a large block elsewhere until one of that size (at most 32 MB) has been freed. The next
// one it takes from the heap, and keeps the room afterwards.
void MakeRoom() {
    for (int i = 0; i < 2; ++i) {
        void* volatile block = std::malloc(kHeapPrepared);
        std::free(block);
    }
}

}  // namespace

void PrepareHeap() {
    MakeRoom();  // the advice holds only for what the heap has now
    madvise(reinterpret_cast<void*>(kBeginOfHeap), EndOfHeap() - kBeginOfHeap, MADV_HUGEPAGE);
}

}  // namespace platform
