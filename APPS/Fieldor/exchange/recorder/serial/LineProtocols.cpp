// Instruments that send lines until they fall silent. Each line is in the file before it is answered: the instrument
// then forgets it.
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/exchange/recorder/serial/Protocols.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {

constexpr char kMoreLines[] = "?\r\n";

// Each round waits for a whole chunk, gathers its rest, writes it and answers. The result tells
// whether anything came, even if cleaning left nothing of it to write.
bool ReceiveLines(Transfer& t, const LineProtocol& protocol) {
    bool any = false;
    for (;;) {
        if (!t.Await([&] { return protocol.isWhole(t.Received()); }, protocol.limit)) {
            // Silence after data is the normal end. Before any data it leads to the user, if the
            // protocol asks: waiting on sends the starting word again, declining returns false.
            if (any || !protocol.asks) return any;
            if (!t.AsksToWait()) return false;
            t.Send(protocol.again);
            continue;
        }
        t.Pause(protocol.gather);
        const QByteArray chunk = t.Take();
        any = true;
        // The end is sought in the raw chunk, before cleaning, since the position counts its
        // bytes. At 0 nothing of the chunk is written, but the answer below still goes out.
        const qsizetype end = protocol.end(chunk);
        t.Write(protocol.clean(end < 0 ? chunk : chunk.left(end)));
        t.Pause(protocol.beforeAnswer);
        t.Send(protocol.answer);
        if (end >= 0) return true;
    }
}

bool IsAny(const QByteArray& received) { return !received.isEmpty(); }
// The size lets a long block through that has no CR, which would otherwise wait until the limit.
bool IsLine(const QByteArray& received) { return received.contains('\r') || received.size() >= 254; }

bool HasCr(const QByteArray& received) { return received.contains('\r'); }

// Cuts behind the last line end before the mark, so a line begun before the mark goes too. In
// "110001\r\n! ----+" the mark is at 8 and the LF at 7, so 8 bytes stay. Without a line end before
// it the result is 0.
qsizetype MarkEnd(const QByteArray& chunk) {
    const qsizetype mark = chunk.indexOf("! ----+");
    return mark < 0 ? -1 : std::max(chunk.lastIndexOf('\r', mark), chunk.lastIndexOf('\n', mark)) + 1;
}

// A chunk that begins with "@" holds no data, so nothing of it is kept.
qsizetype LeicaEnd(const QByteArray& chunk) { return chunk.trimmed().startsWith('@') ? 0 : MarkEnd(chunk); }

namespace {

// Blocks end with "w"; empty ones are only the instrument's signs of life.
QByteArray WithoutMarks(QByteArray chunk) {
    chunk.replace("w\r", "\r");
    // Trimming serves only to measure; the chunk itself keeps its line ends. "w\r\n" becomes
    // "\r\n", measures 0 and is dropped.
    return chunk.trimmed().size() > 6 ? chunk : QByteArray();
}

// What the instrument puts before the end of each line, its checksum among it, is no part of it.
QByteArray AtsLine(QByteArray chunk) {
    // The cut starts one character before the CR and takes up to ten: "ABC5\r\n" becomes "ABC",
    // and the line end is put back below. Without a CR, or with one in first place, nothing is
    // cut.
    if (const qsizetype end = chunk.indexOf('\r'); end > 0) chunk.remove(end - 1, 10);
    return chunk + "\r\n";
}

// The word that starts the instrument is the same one that ReceiveLines repeats when the user
// waits on. Where it is empty, the instrument has to begin by itself.
bool Start(Transfer& t, const LineProtocol& protocol) {
    t.Open();
    t.Send(protocol.again);
    return ReceiveLines(t, protocol);
}

}  // namespace

bool ImportGeneric(Transfer& t) { return Start(t, {}); }

bool ImportLeica(Transfer& t) {
    return Start(t, {.isWhole = IsLine, .end = LeicaEnd, .clean = WithoutMarks, .answer = kMoreLines});
}

bool ImportGif10(Transfer& t) {
    const auto typed = platform::Prompts::The().Input({}, QStringLiteral("Nr modułu REC (1-14)"), QStringLiteral("1"));
    if (!typed || typed->isEmpty()) return false;
    // Cancelling, an empty answer and a wrong number all end the import before the port is opened.
    const int module = WholeNumber(*typed);
    t.Open();
    t.Status(QStringLiteral("Czekaj..."));
    t.Send("SND" + QByteArray::number(module) + "\r\n");
    t.Pause(100);
    return ReceiveLines(
        t, {.isWhole = IsLine, .end = LeicaEnd, .clean = WithoutMarks, .answer = kAckLine, .beforeAnswer = 700});
}

bool ImportLeicaSprinter(Transfer& t) {
    return Start(t, {.gather = 100,
                     .end = [](const QByteArray& c) -> qsizetype { return c.startsWith('@') ? 0 : -1; },
                     .answer = kMoreLines});
}

// Only the mark ends this transfer, not "@", and the "w" at the end of a block stays in the file.
bool ImportLeica1600(Transfer& t) {
    return Start(t, {.isWhole = [](const QByteArray& r) { return r.contains("w\r\n") || r.size() >= 150; },
                     .end = MarkEnd,
                     .answer = kMoreLines,
                     .limit = kMediumLimit});
}

bool ImportRec500(Transfer& t) {
    // The whole chunk must be "Z\r\n"; a line of data that merely begins with Z doesn't end the
    // transfer.
    return Start(t, {.isWhole = IsLine,
                     .end = [](const QByteArray& c) -> qsizetype { return c == "Z\r\n" ? 0 : -1; },
                     .answer = "B\r\n"});
}

bool ImportPentax(Transfer& t) {
    return Start(t, {.isWhole = HasCr, .answer = kAckLine, .again = QByteArray(1, kEnq)});
}

bool ImportPentaxOld(Transfer& t) { return Start(t, {.gather = 30, .answer = kAckLine, .again = QByteArray(1, kEnq)}); }

bool ImportATS(Transfer& t) {
    // The CR isn't the last byte of a line. The time to gather lets in what follows it, so that
    // AtsLine cuts it off here and it doesn't head the next chunk.
    return Start(t, {.gather = 100,
                     .isWhole = HasCr,
                     .clean = AtsLine,
                     .answer = QByteArray(1, kAck),
                     .again = QByteArray(1, kEnq)});
}

}  // namespace fieldor
