// Topcon sends blocks: STX, 128 characters, a digit that counts them, a checksum of three digits, ETX.
#include "APPS/Fieldor/exchange/recorder/serial/Protocols.h"
#include "PLATFORM/data/DataError.h"

namespace fieldor {

QByteArray TopconChecksum(QByteArrayView text) {
    int sum = 0;
    for (char c : text) sum ^= quint8(c);
    return QByteArray::number(sum).rightJustified(3, '0');
}

namespace {

constexpr qsizetype kData = 128, kChecked = kData + 1, kChecksum = 3;

bool IsSound(const QByteArray& block) {
    return block.size() > kChecked + kChecksum &&
           block.mid(1 + kChecked, kChecksum) == TopconChecksum(QByteArrayView(block).sliced(1, kChecked));
}

QByteArray TakeBlock(Transfer& t) {
    const QByteArray received = t.Take();
    return received.mid(std::max<qsizetype>(received.indexOf(kStx), 0));
}

bool Begin(Transfer& t) {
    for (;;) {
        t.Open();
        t.Pause(100);
        t.Send(QByteArray(1, kEnq) + "\r\n");
        t.Pause(100);
        if (t.Await([&] { return t.Received().contains(kEtx); }, kLongLimit)) return true;
        t.Close();
        if (!t.AsksToWait(kCheckTheLine.toString())) return false;
    }
}

}  // namespace

bool ImportTopcon(Transfer& t) {
    if (!Begin(t)) return false;
    for (QByteArray block = TakeBlock(t);; block = TakeBlock(t)) {
        if (block.contains(kEot)) {
            t.Send(kAckLine);
            t.Write(block);
            return true;
        }
        t.Pause(100);
        const bool sound = IsSound(block);
        if (sound) t.Write(block.mid(1, kData));
        t.Send(QByteArray(1, sound ? kAck : kNak) + "\r\n");
        if (!t.Await([&] { return t.Received().contains(kEtx) || t.Received().contains(kEot); }, kLongLimit))
            throw platform::DataError(QStringLiteral("Błąd transmisji"));
    }
}

}  // namespace fieldor
