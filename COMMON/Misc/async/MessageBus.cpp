#include "COMMON/Misc/async/MessageBus.h"

namespace misc {

TMessageBus::Handle TMessageBus::Add(const QString& topic, Proc proc) {
    fReceivers.emplace(++fLast, Receiver{topic, std::move(proc)});
    return fLast;
}

void TMessageBus::Deliver(const QString& topic, const std::any& object) {
    for (auto next = fReceivers.begin(); next != fReceivers.end();) {
        const auto [handle, receiver] = *next;  // a copy: it may unsubscribe itself
        if (receiver.enabled && receiver.topic == topic) receiver.proc(object);
        next = fReceivers.upper_bound(handle);
    }
}

void TMessageBus::Unsubscribe(const std::vector<Handle>& handles) {
    for (const Handle handle : handles) Unsubscribe(handle);
}

bool TMessageBus::GetEnabled(Handle handle) const {
    const auto found = fReceivers.find(handle);
    return found != fReceivers.end() && found->second.enabled;
}

void TMessageBus::SetEnabled(Handle handle, bool enabled) {
    if (const auto found = fReceivers.find(handle); found != fReceivers.end()) found->second.enabled = enabled;
}

TMessageBus& GetMessageBus() {
    static TMessageBus bus;
    return bus;
}

}  // namespace misc
