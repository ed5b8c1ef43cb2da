// Data recorders, which are asked for what they shall send.
#include <QStringList>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/exchange/recorder/serial/Protocols.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/CodePage.h"

namespace fieldor {
namespace {

using platform::Prompts;

std::optional<QString> Ask(const QString& title, const QString& prompt, const QString& proposed) {
    return Prompts::The().Input(title, prompt, proposed);
}

// Digits as the letters that the keys of a GRE stand for: 0 is A.
QByteArray GreEncode(const QString& text) {
    QByteArray code = text.toLatin1();
    for (char& c : code) c = char(c + 17);
    return code;
}

// Chooses a file and then a range of its blocks. The file is already requested when the range is
// asked for. False means that the user cancelled or gave a file outside 1 to 5.
bool BeginGre(Transfer& t) {
    const auto file =
        Ask(QStringLiteral("Wybór pliku"), QStringLiteral("Podaj nr pliku GRE (1 do 5)"), QStringLiteral("1"));
    if (!file) return false;
    const int number = WholeNumber(*file);
    if (number < 1 || number > 5) return false;
    // The number follows the same letters as GreEncode, where 1 is B: file 1 is requested with
    // "GDIAOBOO".
    t.Send(QByteArray("GDIAO") + char('A' + number) + "OO\r\n");
    const QString range = QStringLiteral("Zakres transmisji");
    const auto from = Ask(range, QStringLiteral("Zacząć od bloku:"), QStringLiteral("1"));
    if (!from) return false;
    const auto count = Ask(range, QStringLiteral("Ile bloków:"), QStringLiteral("9999"));
    if (!count) return false;
    // With the proposed answers this sends "KEBOGJJJJO".
    t.Send("KE" + GreEncode(*from) + "OG" + GreEncode(*count) + "O\r\n");
    return true;
}

// The list of files ends with the prompt of the recorder, and so does a file.
bool ReceiveGeodat(Transfer& t, const QString& command) {
    t.Open();
    t.Send(command.toLatin1() + "\r\n");
    t.Status(QStringLiteral("Czekaj..."));
    return ReceiveLines(t, {.gather = 50,
                            .isWhole = [](const QByteArray& r) { return IsLine(r) || r.contains('>'); },
                            .end = [](const QByteArray& chunk) -> qsizetype {
                                // Only a first ">" that is also the last byte is the prompt; one
                                // inside the text doesn't end the transfer. The full size is
                                // returned, so the prompt is written too.
                                const qsizetype prompt = chunk.indexOf('>');
                                return prompt >= 0 && prompt == chunk.size() - 1 ? chunk.size() : -1;
                            }});
}

// Each line begins with STX; behind its end stands a checksum.
QByteArray Geodat400Line(QByteArray chunk) {
    // Drops everything up to and including STX. Without one, indexOf gives -1 and nothing is
    // removed.
    chunk.remove(0, chunk.indexOf(kStx) + 1);
    // Removes the CR and up to nine characters behind it, the checksum among them; the line end is
    // then added anew.
    if (const qsizetype end = chunk.indexOf('\r'); end >= 0) chunk.remove(end, 10);
    return chunk + "\r\n";
}

bool ReceiveGeodat400(Transfer& t, const QString& command) {
    t.Open();
    t.Send(command.toLatin1() + "\r\n");
    t.Status(QStringLiteral("Czekaj..."));
    return ReceiveLines(t, {.gather = 100, .isWhole = HasCr, .clean = Geodat400Line, .answer = kAckLine});
}

}  // namespace

bool ImportGRE(Transfer& t) {
    t.Status(QStringLiteral("Czekaj..."));
    t.Open();
    t.Send("a\r\n");
    t.Pause(300);
    t.Send("a\r\n");
    if (!BeginGre(t)) return false;
    // The user has just answered the prompts, so silence isn't followed by another question: it
    // ends the import at once.
    const bool any = ReceiveLines(
        t, {.gather = 600, .isWhole = IsLine, .end = MarkEnd, .answer = kAckLine, .limit = kShortLimit, .asks = false});
    t.Send("O\r\n");
    t.Pause(600);
    return any;
}

bool ImportDL100(Transfer& t) {
    const QByteArray more = QByteArray(1, kAck) + ",R,\r\n";
    // The port is closed while the user is asked and opened afresh for each new wait.
    for (t.Open(); !t.AwaitAny(kLongLimit); t.Open()) {
        t.Close();
        if (!t.AsksToWait({})) return false;
    }
    QByteArray chunk;
    // Data is already there when the loop is entered. Each chunk is written and answered, the last
    // one too, which begins with Z; silence ends the loop as well, and the result is still true.
    do {
        t.Pause(100);
        chunk = t.Take();
        t.Write(chunk);
        t.Send(more);
    } while (!chunk.startsWith('Z') && t.AwaitAny(kLongLimit));
    return true;
}

// Works in two passes: "OIC" or "OMC" fetches the list of files, which is shown to the user, and
// then the same command with "=" and the chosen name fetches the file.
bool ImportGeodatJob(Transfer& t) {
    const bool points = t.Kind() == DataKind::Coordinates;
    const QString command = points ? QStringLiteral("OI") : QStringLiteral("OM");
    if (!ReceiveGeodat(t, command + u'C')) return false;
    const QString heading =
        QStringLiteral("Lista plików %1 z rejestratora:").arg(points ? QStringLiteral("AREA") : QStringLiteral("JOB"));
    QString first;
    {
        const MessageMode batch(t.Mesg(), TMsgType::mtWsad);
        t.Mesg().msg(heading);
        // Reads back what the first pass wrote, so it has to come before BeginFile.
        for (const QString& line : platform::Decode(t.Content()).remove(u'\r').split(u'\n')) {
            t.Mesg().msg(line);
            if (first.isEmpty()) first = line;
        }
    }
    t.BeginFile();  // the list is no data
    // Proposes the first file of the list without the three characters before its name: "01 ABC"
    // gives "ABC".
    const auto file = Ask(QStringLiteral("Komenda inicjująca ") + command, heading, first.mid(3));
    return file && ReceiveGeodat(t, command + u'=' + *file);
}

bool ImportGeodat400(Transfer& t) {
    const bool points = t.Kind() == DataKind::Coordinates;
    // The user types the whole command here, not just the name of a file, and it is sent as it
    // stands.
    const auto command = Ask(
        QStringLiteral("Komenda inicjująca "),
        QStringLiteral("Komenda GEODAT (np.") + (points ? QStringLiteral(" OI=NrAREA)") : QStringLiteral(" OM=NrJOB)")),
        points ? QStringLiteral("OI=0") : QStringLiteral("OM=0"));
    return command && ReceiveGeodat400(t, *command);
}

bool ImportGeodat124(Transfer& t) {
    t.Mesg().msg(QStringLiteral("Wciśnij klawisze f - 1 - ENT na klawiaturze Geodat 124"));
    return ReceiveGeodat400(t, QStringLiteral("OM=0"));
}

namespace {

// One file of the organizer, behind its name. False: it broke off.
bool ReceivePsionFile(Transfer& t) {
    while (t.AwaitAny(kByteLimit)) {
        const char c = t.Take(1)[0];
        if (c == '!') {
            t.Write(".\r\n");
            return true;
        }
        // '&' lies within the range kept below, so it must be tested first. Besides the tab only
        // '$' to 'z' pass; spaces and line ends are dropped. "1&2&!" is written as two lines,
        // followed by a line with a dot.
        if (c == '&')
            t.Write("\r\n");
        else if (c == '\t' || (c > '#' && c < '{'))
            t.Write(QByteArray(1, c));
    }
    return false;
}

}  // namespace

// Files come as ?name#line&line&!, the last one is followed by }.
bool ImportPavexPsion(Transfer& t) {
    t.Open();
    QByteArray name;
    bool started = false;
    while (t.AwaitAny(kByteLimit)) {
        const char c = t.Take(1)[0];
        if (c == '}') return true;
        if (c == '?') {
            started = true;
        } else if (c == '#' && !name.isEmpty()) {
            t.Write(name + "\r\n");
            if (!ReceivePsionFile(t)) return false;
            name.clear();
            // Bytes between two files aren't taken for a name, as the next one has to begin with
            // '?'.
            started = false;
        } else if (started && c >= '.' && c <= 'z') {
            name += c;
        }
    }
    return false;
}

}  // namespace fieldor
