// The line to the Linux program: messages over standard input and output, each after its length.
#pragma once
#include <atomic>
#include <mutex>
#include <optional>

#include "PLATFORM/automation/windows/VariantWire.h"

namespace platform {

class Line {
public:
    Line();  // from here on it reads
    void Send(const Bytes& message);
    std::optional<Bytes> Take();  // what has come
    bool HasEnded() const { return fHasEnded; }

    const HANDLE arrived = CreateEventW(nullptr, FALSE, FALSE, nullptr);  // something has come, or the line has ended

private:
    void Read();

    std::mutex fMutex;
    std::optional<Bytes> fMessage;
    std::atomic<bool> fHasEnded = false;
};

}  // namespace platform
