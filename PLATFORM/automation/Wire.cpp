#include "PLATFORM/automation/Wire.h"

#include <QDataStream>

#ifdef Q_OS_LINUX
#include <sys/socket.h>
#endif

namespace platform::wire {
namespace {

enum Tag : quint8 { kEmpty, kNull, kBool, kShort, kInt, kLong, kDouble, kText, kArray, kHostObject };  // as in Variant
constexpr int kDeepest = 32;
constexpr quint32 kMostReserved = 1024;  // on the word of the other end

void Write(QDataStream& out, const HostValue& value, Numbering& numbering);

void WriteArray(QDataStream& out, const HostArray& items, Numbering& numbering) {
    out << quint32(items.size());
    for (const HostValue& item : items) Write(out, item, numbering);
}

void Write(QDataStream& out, const HostValue& value, Numbering& numbering) {
    out << quint8(value.v.index());
    std::visit(
        [&]<class T>(const T& content) {
            if constexpr (std::same_as<T, HostArray>) {
                WriteArray(out, content, numbering);
            } else if constexpr (std::same_as<T, Object>) {
                out << (content ? numbering.NumberOf(content) : kDesktop);
            } else if constexpr (!std::same_as<T, std::monostate> && !std::same_as<T, std::nullptr_t>) {
                out << content;
            }
        },
        value.v);
}

template <class T>
T Take(QDataStream& in) {
    T value{};
    in >> value;
    return value;
}

HostValue Read(QDataStream& in, Numbering& numbering, int depth);

HostArray ReadArray(QDataStream& in, Numbering& numbering, int depth) {
    if (depth > kDeepest) in.setStatus(QDataStream::ReadCorruptData);
    HostArray items;
    const auto count = Take<quint32>(in);
    items.reserve(std::min(count, kMostReserved));
    while (items.size() < count && in.status() == QDataStream::Ok) items.push_back(Read(in, numbering, depth + 1));
    return items;
}

HostValue Read(QDataStream& in, Numbering& numbering, int depth) {
    switch (Take<quint8>(in)) {
        case kNull:
            return nullptr;
        case kBool:
            return Take<bool>(in);
        case kShort:
            return Take<qint16>(in);
        case kInt:
            return Take<int>(in);
        case kLong:
            return Take<qint64>(in);
        case kDouble:
            return Take<double>(in);
        case kText: {
            QString text = Take<QString>(in);
            text.squeeze();  // it may be kept for good
            return text;
        }
        case kArray:
            return ReadArray(in, numbering, depth);
        case kHostObject: {
            const auto number = Take<qint64>(in);
            return number == kDesktop ? Object() : numbering.ObjectOf(number);
        }
        default:
            return {};
    }
}

// Past the socket's buffer, whose use costs more system calls than all the rest of a call. Gives how much has gone.
qsizetype WriteAtOnce([[maybe_unused]] QLocalSocket& socket, [[maybe_unused]] QByteArrayView bytes) {
#ifdef Q_OS_LINUX
    if (socket.bytesToWrite() == 0)
        return std::max<qsizetype>(
            0, ::send(socket.socketDescriptor(), bytes.data(), bytes.size(), MSG_DONTWAIT | MSG_NOSIGNAL));
#endif
    return 0;
}

}  // namespace

void Send(QLocalSocket& socket, const HostArray& message, Numbering& numbering) {
    QByteArray bytes;
    QDataStream content(&bytes, QIODevice::WriteOnly);
    WriteArray(content << kArray, message, numbering);
    if (socket.state() != QLocalSocket::ConnectedState) return;
    QByteArray framed;
    QDataStream out(&framed, QIODevice::WriteOnly);
    out << bytes;
    const QByteArrayView rest = QByteArrayView(framed).sliced(WriteAtOnce(socket, framed));
    if (rest.isEmpty()) return;
    socket.write(rest.data(), rest.size());
    socket.flush();
}

std::optional<HostArray> Receive(QLocalSocket& socket, size_t size, Numbering& numbering) {
    if (!socket.isOpen() || socket.bytesAvailable() == 0) return std::nullopt;
    QDataStream in(&socket);
    in.startTransaction();
    const auto bytes = Take<QByteArray>(in);
    if (!in.commitTransaction()) return std::nullopt;

    QDataStream content(bytes);
    HostValue message = Read(content, numbering, 0);
    const auto fields = std::get_if<HostArray>(&message.v);
    if (content.status() == QDataStream::Ok && fields && fields->size() == size) return std::move(*fields);
    socket.abort();
    return std::nullopt;
}

}  // namespace platform::wire
