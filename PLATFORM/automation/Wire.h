#pragma once
#include <QLocalSocket>

#include "PLATFORM/automation/Automation.h"

// What both ends of the socket speak. Every message is one array.
namespace platform::wire {

using Object = std::shared_ptr<HostObject>;

// Objects travel as numbers. Number 0 is the desktop, whose members are those of Automation and HostWindows,
// and HostCallCarrier::Answer.
struct Numbering {
    virtual ~Numbering() = default;
    virtual qint64 NumberOf(const Object& object) = 0;
    virtual Object ObjectOf(qint64 number) = 0;
};
inline constexpr qint64 kDesktop = 0;

enum CallField { kReleased, kObject, kAccess, kMember, kArguments, kOutBits, kCallSize };
enum ReplyField { kOutcome, kResult, kFilled, kReplySize };  // the result of a failure is its text
inline constexpr int kSuccess = -1;                          // an outcome; the others are HostError::Kind

// An array of values that are moved into it, where braces would copy them.
HostArray MessageOf(auto... fields) {
    HostArray message(sizeof...(fields));
    auto next = message.begin();
    ((*next++ = std::move(fields)), ...);
    return message;
}

void Send(QLocalSocket& socket, const HostArray& message, Numbering& numbering);

// Nothing until a message has arrived whole. One that is no array of `size` values closes the socket.
std::optional<HostArray> Receive(QLocalSocket& socket, size_t size, Numbering& numbering);

}  // namespace platform::wire
