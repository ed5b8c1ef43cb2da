// Memory cards of Sokkia, which their reader sends block by block.
#include "APPS/Fieldor/exchange/recorder/serial/Protocols.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {
namespace {

constexpr int kBlockSize = 256, kFirstBlock = 12, kLastBlock = 0xFFFFF / kBlockSize, kEmptyBytes = 30;

void SendScr2(Transfer& t, const QByteArray& command) {
    int sum = 1280;
    for (char c : command) sum -= quint8(c);
    t.Send(command + QByteArray::number(sum, 16).toUpper().rightJustified(2, '0') + "\r\n");
}

// What follows the words of the answer. The data may hold commas too, so the last one counts only without these words.
QByteArray DataOf(const QByteArray& block) {
    constexpr QByteArrayView kFound = ",Y,00";
    const qsizetype at = block.indexOf(kFound);
    return block.mid(at < 0 ? block.lastIndexOf(',') + 1 : at + kFound.size() + 1);
}

void RequestBlock(Transfer& t, int block) {
    const QByteArray address = QByteArray::number(block * kBlockSize, 16).toUpper().rightJustified(5, '0');
    SendScr2(t, kStx + ("0100MR,BLK," + address) + ",00" + kEtx);
}

// `store` gets what stands before ETX; false: that was the last block. The reader answers every request, so that its
// silence in the middle of a card is a broken line.
bool ReceiveCard(Transfer& t, int from, int to, bool (*store)(Transfer& t, const QByteArray& block)) {
    t.Open();
    for (int block = from; block <= to; ++block) {
        RequestBlock(t, block);
        while (!t.Await([&] { return t.Received().contains(kEtx); }, kMediumLimit)) {
            if (block > from) throw platform::DataError(QStringLiteral("Błąd transmisji"));
            if (!t.AsksToWait()) return false;
        }
        const QByteArray answer = t.Take();
        if (!store(t, answer.left(answer.indexOf(kEtx)))) break;
    }
    return true;
}

}  // namespace

bool ImportSCR2(Transfer& t) {
    return ReceiveCard(t, kFirstBlock, kLastBlock, [](Transfer& to, const QByteArray& block) {
        to.Write(DataOf(block));
        return !block.contains(QByteArray(kEmptyBytes, '\0'));
    });
}

bool ImportSet4C(Transfer& t) {
    const auto ask = [](const char* prompt, const char* proposed) {
        return platform::Prompts::The().Input(QStringLiteral("Zakres transmisji"), QString::fromUtf8(prompt),
                                              QString::fromLatin1(proposed));
    };
    const auto from = ask("Zacząć od bloku:", "11");
    if (!from) return false;
    const auto to = ask("Zakończyć na bloku:", "500");
    if (!to) return false;
    return ReceiveCard(t, WholeNumber(*from), WholeNumber(*to), [](Transfer& file, const QByteArray& block) {
        if (block.contains(",N,")) return false;
        file.Write((block.contains(",Y,00") ? DataOf(block) : QByteArray(block)).replace(" ", "\r\n"));
        return true;
    });
}

}  // namespace fieldor
