// Leica instruments that take commands: they are told what to send.
#include "APPS/Fieldor/exchange/recorder/serial/Protocols.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {

// Text that is no whole number ends the import by the exception. The range isn't looked at here.
int WholeNumber(const QString& typed) {
    const auto number = platform::ReadInt(typed);
    if (!number) throw platform::DataError(QStringLiteral("\"%1\" nie jest liczbą całkowitą").arg(typed));
    return *number;
}

namespace {

// One first sending and up to ten repeats.
constexpr int kMostSends = 11;

// An instrument that doesn't understand answers "@...", and is told again. Any other answer may be the first of the
// data: it stays.
void SendLeicaCommand(Transfer& t, const QByteArray& command) {
    for (int i = 0; i < kMostSends; ++i) {
        // Empties what has come so far, so that the test for "@" sees the answer to this sending
        // and not an older one.
        t.Take();
        t.Send(command + "\r\n");
        // Silence ends the sending just as a good answer does; only "@" leads to a repeat.
        if (!t.AwaitAny(kShortLimit) || !t.Received().startsWith('@')) return;
    }
}

void SendLeicaCommands(Transfer& t, std::initializer_list<const char*> commands) {
    for (const char* command : commands) SendLeicaCommand(t, command);
    t.Take();  // only confirmations
}

// No value means that the user cancelled, and the imports then return false.
std::optional<QString> AskOne(const char* title, const char* prompt) {
    return platform::Prompts::The().Input(QString::fromUtf8(title), QString::fromUtf8(prompt), QStringLiteral("1"));
}

}  // namespace

bool ImportLeica605(Transfer& t) {
    t.Status(QStringLiteral("Czekaj..."));
    t.Open();
    // Settings go through SendLeicaCommands, which drops their confirmations. The RCV command
    // below must go through SendLeicaCommand, which leaves the answer in place, so that
    // ReceiveLines finds the first data there.
    SendLeicaCommands(t, {"c", "CONF/136", "CONF/FORM/2", "CONF/FORM/3"});
    if (t.Kind() == DataKind::Coordinates) {
        SendLeicaCommand(t, "RCV/COORDS");
    } else {
        const auto mask = AskOne("Wybór formatu danych", "Podaj nr maski (1 lub 2)");
        if (!mask) return false;
        SendLeicaCommand(t, "c");
        // The user counts masks from 1, the command from 0: mask 2 is sent as "SET/136/1".
        SendLeicaCommand(t, "SET/136/" + QByteArray::number(WholeNumber(*mask) - 1));
        t.Pause(500);
        SendLeicaCommand(t, "RCV/OBSERV");
    }
    const bool any = ReceiveLines(t, {.end = LeicaEnd, .answer = "?\r\n", .beforeAnswer = 500, .limit = kShortLimit});
    SendLeicaCommands(t, {"c", "c"});
    return any;
}

bool ImportLeica307(Transfer& t) {
    t.Status(QStringLiteral("Czekaj..."));
    t.Open();
    SendLeicaCommands(t, {"c", "c", "FORM/SET/0", "FORM/SET/0"});
    t.Pause(100);
    const auto job = AskOne("Wybór JOB", "Podaj nr JOB (1 do 8)");
    if (!job) return false;
    // Unlike the mask, the number goes out as typed: job 3 gives "JOB/RCV/COORDS/3" for
    // coordinates.
    SendLeicaCommand(t, (t.Kind() == DataKind::Coordinates ? "JOB/RCV/COORDS/" : "JOB/RCV/OBSERV/") +
                            QByteArray::number(WholeNumber(*job)));
    // No end is set here, so silence for the length of the limit is what ends the data.
    const bool any = ReceiveLines(t, {.answer = "?\r\n", .beforeAnswer = 50, .limit = kShortLimit});
    SendLeicaCommands(t, {"c", "c"});
    t.Pause(500);
    return any;
}

}  // namespace fieldor
