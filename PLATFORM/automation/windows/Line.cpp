#include "PLATFORM/automation/windows/Line.h"

#include <thread>

namespace platform {
namespace {

constexpr DWORD kLastCallMs = 1000;

bool ReadWhole(uint8_t* to, size_t size) {
    for (DWORD got = 0; size > 0; to += got, size -= got)
        if (!ReadFile(GetStdHandle(STD_INPUT_HANDLE), to, DWORD(size), &got, nullptr) || got == 0) return false;
    return true;
}

}  // namespace

// In a thread of its own, so that the end of the input also ends a call that hangs.
Line::Line() { std::thread(&Line::Read, this).detach(); }

void Line::Read() {
    for (uint8_t size[4]; ReadWhole(size, 4);) {
        Bytes message(size[0] << 24 | size[1] << 16 | size[2] << 8 | size[3]);
        if (!ReadWhole(message.data(), message.size())) break;
        {
            const std::lock_guard lock(fMutex);
            fMessage = std::move(message);
        }
        SetEvent(arrived);
    }
    fHasEnded = true;
    SetEvent(arrived);
    Sleep(kLastCallMs);
    ExitProcess(0);
}

std::optional<Bytes> Line::Take() {
    const std::lock_guard lock(fMutex);
    return std::exchange(fMessage, std::nullopt);
}

void Line::Send(const Bytes& message) {
    const size_t size = message.size();
    Bytes framed{uint8_t(size >> 24), uint8_t(size >> 16), uint8_t(size >> 8), uint8_t(size)};
    framed.insert(framed.end(), message.begin(), message.end());
    const uint8_t* from = framed.data();
    size_t left = framed.size();
    for (DWORD gone = 0; left > 0; from += gone, left -= gone)
        if (!WriteFile(GetStdHandle(STD_OUTPUT_HANDLE), from, DWORD(left), &gone, nullptr)) ExitProcess(0);
}

}  // namespace platform
