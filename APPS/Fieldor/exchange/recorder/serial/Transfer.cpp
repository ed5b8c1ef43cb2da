#include "APPS/Fieldor/exchange/recorder/serial/Transfer.h"

#include "APPS/Fieldor/core/services/Mesg.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Clock.h"

namespace fieldor {

using platform::Clock;
using platform::DataError;

Transfer::Transfer(platform::SerialLink& link, const Order& order, TMesg& mesg)
    : OnStatus([](const QString&) {}), fLink(link), fOrder(order), fMesg(mesg), fFile(order.file) {
    if (!order.file.isEmpty()) BeginFile();
}

Transfer::~Transfer() { Close(); }

void Transfer::BeginFile() {
    fFile.close();
    if (!fFile.open(QIODevice::ReadWrite | QIODevice::Truncate | QIODevice::Unbuffered)) throw FileError(fFile);
}

QByteArray Transfer::Content() {
    fFile.seek(0);
    return fFile.readAll();  // leaves it at its end
}

QByteArray Transfer::Take(qsizetype count) {
    const QByteArray first = fLink.received.left(count);
    fLink.received.remove(0, count);
    return first;
}

void Transfer::Open() {
    if (const auto opened = fLink.Open(fOrder.settings); !opened)
        throw DataError(fOrder.settings.port + QStringLiteral(": ") + opened.error());
}

void Transfer::Send(const QByteArray& bytes) {
    if (!bytes.isEmpty() && !fLink.Write(bytes)) throw DataError(QStringLiteral("Błąd transmisji"));
}

void Transfer::Write(const QByteArray& bytes) {
    if (fFile.write(bytes) != bytes.size()) throw FileError(fFile);
}

void Transfer::Pause(int milliseconds) {
    Await([] { return false; }, milliseconds);
}

bool Transfer::Await(const std::function<bool()>& done, int milliseconds) {
    const bool came = Clock::The().WaitUntil([&] { return fCancelled || done(); }, milliseconds);
    if (fCancelled) throw platform::Abort();
    return came;
}

bool Transfer::AsksToWait(const QString& advice) {
    return !fMesg.errorAsk((QStringLiteral("Brak komunikacji z instrumentem\n") + advice).trimmed());
}

bool Receive(Transfer& transfer, ReceiveRoutine routine) {
    bool whole = false;
    const auto keep = [&] {
        transfer.Close();
        transfer.Write(transfer.Take());
        if (!whole && transfer.Written() > 0)
            transfer.Mesg().warning(QStringLiteral(
                "Transmisja została przerwana. To, co odebrano, jest w pliku ~trans.odb: można je wczytać "
                "przyciskiem \"Odczyt z dysku\"."));
    };
    try {
        whole = routine(transfer);
    } catch (const platform::Abort&) {
        keep();
        throw;
    } catch (const DataError&) {
        keep();
        throw;
    }
    keep();
    return whole;
}

}  // namespace fieldor
