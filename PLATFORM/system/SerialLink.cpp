#include "PLATFORM/system/SerialLink.h"

namespace platform {

std::expected<void, QString> SerialLink::Open(const SerialSettings& settings) {
    received.clear();
    return OnOpen(settings);
}

void SerialLink::Arrived(const QByteArray& bytes) {
    received += bytes;
    if (OnReceived) OnReceived(bytes.size());
}

}  // namespace platform
