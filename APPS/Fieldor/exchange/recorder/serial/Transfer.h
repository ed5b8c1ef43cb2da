#pragma once
#include <QFile>
#include <functional>

#include "APPS/Fieldor/exchange/recorder/Parsers.h"
#include "PLATFORM/system/SerialLink.h"

namespace fieldor {

class TMesg;

// One transfer from an instrument into a file, or to an instrument, for the protocols. Everything that ends it early is
// thrown: a line that fails or a full disk as DataError, the user's Cancel() as Abort.
class Transfer {
public:
    struct Order {
        platform::SerialSettings settings;
        QString file;  // written anew; empty: nothing is received
        DataKind kind = DataKind::Observations;
    };
    Transfer(platform::SerialLink& link, const Order& order, TMesg& mesg);
    ~Transfer();  // closes the port
    Transfer(const Transfer&) = delete;

    DataKind Kind() const { return fOrder.kind; }
    TMesg& Mesg() { return fMesg; }
    std::function<void(const QString&)> OnStatus;
    void Status(const QString& text) { OnStatus(text); }
    void Cancel() { fCancelled = true; }

    void Open();
    void Close() { fLink.Close(); }
    void Send(const QByteArray& bytes);
    const QByteArray& Received() const { return fLink.received; }
    QByteArray Take() { return std::exchange(fLink.received, {}); }
    QByteArray Take(qsizetype count);
    void Write(const QByteArray& bytes);  // on the disk when it returns
    qint64 Written() const { return fFile.size(); }
    QByteArray Content();  // of the file so far
    void BeginFile();      // empty again

    // The window goes on working meanwhile.
    void Pause(int milliseconds);
    bool Await(const std::function<bool()>& done, int milliseconds);  // false: the time is over
    bool AwaitAny(int milliseconds) {
        return Await([this] { return !Received().isEmpty(); }, milliseconds);
    }

    // Nothing comes. False: the user gives up.
    bool AsksToWait(const QString& advice = QStringLiteral("Czekać dalej ?"));

private:
    platform::SerialLink& fLink;
    const Order fOrder;
    TMesg& fMesg;
    QFile fFile;
    bool fCancelled = false;
};

// How long an instrument may be silent, in milliseconds.
constexpr int kLongLimit = 6912, kMediumLimit = 4320, kShortLimit = 1728, kByteLimit = 17280;

// True: something was received, as far as the instrument sent it.
using ReceiveRoutine = bool (*)(Transfer& transfer);
ReceiveRoutine FindReceiveRoutine(QByteArrayView name);  // nullptr: nobody knows that name

// Runs a protocol. Whatever ends it, all that has come is in the file; when the transfer broke off, the user is told.
bool Receive(Transfer& transfer, ReceiveRoutine routine);

}  // namespace fieldor
