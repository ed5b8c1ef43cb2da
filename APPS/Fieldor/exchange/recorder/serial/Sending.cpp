/*
 * Sends a file to an instrument in the form that it expects. Most exports go line by line:
 * SendLines follows the settings of a LineSending, while SendAcknowledged waits for an ACK after
 * each line. Topcon and South take numbered blocks of fixed size instead, which are repeated when
 * refused. An answer that fails to come, or a refusal, ends in a DataError thrown by Fail, so Done
 * and its closing message are reached only when the sending went through.
 */
#include "APPS/Fieldor/exchange/recorder/serial/Sending.h"

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/exchange/recorder/serial/Protocols.h"

namespace fieldor {
namespace {

constexpr int kPavexLimit = 12960;
constexpr char kSub = 26;
constexpr QStringView kStartReceiving = u"Włącz funkcję odbioru punktów w instrumencie\ni naciśnij OK";

// The reason is joined on without a space, so the texts passed here bring their own ": ".
[[noreturn]] void Fail(const QString& why) { throw platform::DataError(QStringLiteral("Błąd transmisji") + why); }

[[noreturn]] void FailUnanswered(qsizetype line, qsizetype of) {
    Fail(QStringLiteral(": instrument nie potwierdził linii %1 z %2").arg(line + 1).arg(of));
}

void Done(Transfer& t) {
    t.Pause(10);
    t.Close();
    t.Mesg().msg(QStringLiteral("Koniec"));
}

// Only the empty piece behind the last LF is dropped: "a\r\nb\r\n" gives "a" and "b", while blank
// lines inside the file stay. An empty file gives no lines.
QByteArrayList LinesOf(const QByteArray& file) {
    QByteArrayList lines = file.split('\n');
    if (lines.last().isEmpty()) lines.removeLast();
    for (QByteArray& line : lines)
        if (line.endsWith('\r')) line.chop(1);
    return lines;
}

// Left at its defaults, it sends the lines one after another, without pauses and without waiting
// for an answer.
struct LineSending {
    QStringView advice = {};    // told before the first line
    int before = 0, after = 0;  // pauses around each line
    const char* lineEnd = "\r\n";
    bool (*isAnswer)(const QByteArray& received) = nullptr;  // nullptr: none is awaited
    bool onlyFirstAnswered = false;
    bool mayRefuse = false;  // with an answer that begins with "@"
    QByteArray closing = {};
};

void AwaitAnswer(Transfer& t, const LineSending& how, qsizetype line, qsizetype of) {
    t.Await([&] { return how.isAnswer(t.Received()); }, kByteLimit);
    // Only complete silence fails. Bytes that came within the limit but don't satisfy isAnswer
    // still let the sending go on.
    if (t.Received().isEmpty()) FailUnanswered(line, of);
    if (!how.mayRefuse || !t.Received().trimmed().startsWith('@')) return;
    t.Pause(100);  // for the rest of its word
    Fail(QString::fromLatin1(t.Received().trimmed()));
}

void SendLines(Transfer& t, const QByteArray& file, const LineSending& how) {
    t.Open();
    if (!how.advice.isEmpty()) t.Mesg().msg(how.advice.toString());
    const QByteArrayList lines = LinesOf(file);
    for (qsizetype i = 0; i < lines.size(); ++i) {
        t.Pause(how.before);
        // Removes earlier bytes, so that AwaitAnswer judges what came in reply to this line.
        t.Take();
        t.Send(lines[i] + how.lineEnd);
        t.Pause(how.after);
        if (how.isAnswer && (i == 0 || !how.onlyFirstAnswered)) AwaitAnswer(t, how, i, lines.size());
    }
    t.Send(how.closing);
    Done(t);
}

// False means that no ACK came within the limit. What follows is up to the caller: ExportNikon
// stops there, ExportPentax counts it and goes on.
bool SendAcknowledged(Transfer& t, const QByteArray& line) {
    t.Take();
    t.Send(line + "\r\n");
    return t.Await([&] { return t.Received().contains(kAck); }, kLongLimit);
}
// The first comma belongs to the sum, the second doesn't. For "1" the sum is 49 + 44 = 93, the
// check character is 32 + 29 = 61, '=', and "1,=," is sent.
bool SendDTM400(Transfer& t, const QByteArray& line) {
    const QByteArray checked = line + ',';
    return SendAcknowledged(t, checked + SumCheckChar(checked) + ',');
}
bool SendPentax(Transfer& t, const QByteArray& line) { return SendAcknowledged(t, line + SumCheckChar(line)); }

// A block that the instrument refuses is sent again.
bool SendTopconBlock(Transfer& t, const QByteArray& text, Handshake handshake) {
    constexpr int kMostSends = 4;
    // Only a NAK leads to another sending, four in all. Silence or some other answer returns false
    // at once.
    for (int i = 0; i < kMostSends; ++i) {
        t.Take();
        t.Send(kStx + text + kEtx + "\r\n");
        // Without a handshake no answer is looked at: the pause takes its place and the block
        // counts as accepted.
        if (handshake == Handshake::Off) {
            t.Pause(500);
            return true;
        }
        // Waits for the end of the answer's line rather than for ACK, so that a NAK is noticed
        // without waiting out the limit.
        if (!t.Await([&] { return t.Received().contains('\n'); }, kLongLimit)) return false;
        if (t.Received().contains(kAck)) return true;
        if (!t.Received().contains(kNak)) return false;
    }
    return false;
}

void SendTopconFile(Transfer& t, const QByteArray& file, Handshake handshake) {
    constexpr qsizetype kData = 128;
    for (qsizetype block = 0; block * kData < file.size(); ++block) {
        QByteArray text = file.mid(block * kData, kData);
        // Fills the last block up to 128 characters, with '_' marking the end of the data. A file
        // of 300 bytes leaves 44 for its third block, so '_' and 83 spaces follow. A file of
        // exactly 128 gets neither.
        if (text.size() < kData) text = (text + '_').leftJustified(kData);
        // The number is a single digit and starts over: the eleventh block is '0' again. It is
        // added before the checksum, which therefore covers it.
        text += char('0' + block % 10);
        if (!SendTopconBlock(t, text + TopconChecksum(text), handshake))
            Fail(QStringLiteral(": instrument nie przyjął bloku %1").arg(block + 1));
    }
}

void SendInBlocks(Transfer& t, const QByteArray& header, const QByteArray& file, Handshake handshake) {
    t.Open();
    // The opening block is offered until the instrument takes it. If the user declines to wait on,
    // the export ends without an exception and nothing of the file is sent.
    while (!SendTopconBlock(t, "F00F000", handshake))
        if (!t.AsksToWait(kCheckTheLine.toString())) return;
    if (!header.isEmpty() && !SendTopconBlock(t, header + TopconChecksum(header), handshake))
        Fail(QStringLiteral(": instrument nie przyjął nagłówka"));
    SendTopconFile(t, file, handshake);
    SendTopconBlock(t, QByteArray(1, kEot), handshake);  // all points have come, whatever the answer to this
    Done(t);
}

}  // namespace

// The result lies between 32 and 95, so it is always a printable character. "AB" gives 65 + 66 =
// 131, the remainder 3 and thus '#'. Without quint8 a byte above 127 could count as negative.
char SumCheckChar(QByteArrayView text) {
    unsigned sum = 0;
    for (const char c : text) sum += quint8(c);
    return char(32 + sum % 64);
}

void ExportGeneric(Transfer& t, const QByteArray& file) {
    SendLines(t, file, {.advice = kStartReceiving, .after = 500});
}

void ExportGenericFast(Transfer& t, const QByteArray& file) { SendLines(t, file, {.advice = kStartReceiving}); }

void ExportPavex(Transfer& t, const QByteArray& file) {
    SendLines(t, file,
              {.advice = u"Włącz w Pavex funkcję PC->Workabout\ni naciśnij OK", .before = 500, .lineEnd = "\r"});
}

void ExportLeica307(Transfer& t, const QByteArray& file) {
    SendLines(t, file, {.before = 100, .isAnswer = IsAny, .mayRefuse = true});
}

// Waits for a full line, so a refusal is reported with its text. A line with SUB tells the
// instrument that the file is over.
void ExportLeicaFlexLine(Transfer& t, const QByteArray& file) {
    SendLines(t, file,
              {.isAnswer = [](const QByteArray& received) { return received.contains('\n'); },
               .mayRefuse = true,
               .closing = QByteArray(1, kSub) + "\r\n"});
}

// Just the first line waits for an answer; the others follow at short intervals.
void ExportGeodat(Transfer& t, const QByteArray& file) {
    SendLines(t, file, {.after = 10, .isAnswer = IsAny, .onlyFirstAnswered = true});
}

// The organizer asks for each point with "?".
void ExportPavexPsion(Transfer& t, const QByteArray& file) {
    constexpr int kLinesOfPoint = 4;
    const auto awaitQuestion = [&] {
        if (!t.Await([&] { return t.Received().contains('?'); }, kPavexLimit))
            Fail(QStringLiteral(": Pavex nie odpowiada"));
    };
    t.Open();
    t.Status(QStringLiteral("Włącz w Pavex funkcję importu (czekam 15 sek)"));
    const QByteArrayList lines = LinesOf(file);
    for (qsizetype first = 0; first < lines.size(); first += kLinesOfPoint) {
        awaitQuestion();
        t.Take();
        t.Pause(100);
        // Past the end, value() gives an empty line, so a point is always sent as four. Of six
        // lines the second round sends two and then two empty ones.
        for (int i = 0; i < kLinesOfPoint; ++i) t.Send(lines.value(first + i) + "\r\n");
    }
    for (int i = 0; i < 2; ++i) {
        t.Send("\t1e20\t1e20\t1e20");
        awaitQuestion();
    }
    t.Send("!");
    Done(t);
}

void ExportNikon(Transfer& t, const QByteArray& file) {
    t.Mesg().msg(kStartReceiving.toString());
    t.Open();
    const QByteArrayList lines = LinesOf(file);
    for (qsizetype i = 0; i < lines.size(); ++i) {
        t.Pause(100);
        // The first line that isn't confirmed ends the export, and the message names it.
        if (!SendDTM400(t, lines[i])) FailUnanswered(i, lines.size());
    }
    Done(t);
}

void ExportPentax(Transfer& t, const QByteArray& file) {
    t.Mesg().msg(QStringLiteral("Włacz funkcję COORDINATES RECEIVE w instrumencie"));
    t.Open();
    const QByteArrayList lines = LinesOf(file);
    int lost = 0;
    // An unconfirmed line doesn't stop the others; it is only counted. The error follows after
    // SUB, so the instrument learns of the end in either case.
    for (const QByteArray& line : lines) lost += !SendPentax(t, line);
    t.Send(QByteArray(1, kSub));
    if (lost > 0) Fail(QStringLiteral(": instrument nie potwierdził %1 z %2 punktów").arg(lost).arg(lines.size()));
    Done(t);
}

void EksportTopcon(Transfer& t, const QByteArray& file, Handshake handshake) {
    // The header goes out as a block of its own, ahead of the data, with its checksum added on the
    // way. South passes an empty one, and that block is left out.
    SendInBlocks(t, "TOPCON    +00001.000000100000-000007S", file, handshake);
}

void EksportSouth(Transfer& t, const QByteArray& file, Handshake handshake) { SendInBlocks(t, {}, file, handshake); }

}  // namespace fieldor
