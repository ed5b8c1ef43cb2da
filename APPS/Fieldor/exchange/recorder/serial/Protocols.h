#pragma once
#include "APPS/Fieldor/exchange/recorder/serial/Transfer.h"

// How instruments send their data.
namespace fieldor {

constexpr char kStx = 2, kEtx = 3, kEot = 4, kEnq = 5, kAck = 6, kNak = 21;
constexpr char kAckLine[] = "\x06\r\n";
constexpr QStringView kCheckTheLine =
    u"1. Sprawdź połączenie\n2. Uruchom funkcję transmisji w instrumencie\n3. Naciśnij OK";

bool IsAny(const QByteArray& received);
bool IsLine(const QByteArray& received);
bool HasCr(const QByteArray& received);
// How much of a chunk comes before the last word of a Leica; -1: it goes on. Some end with "@" too.
qsizetype MarkEnd(const QByteArray& chunk);
qsizetype LeicaEnd(const QByteArray& chunk);

struct LineProtocol {
    int gather = 0;  // milliseconds in which the rest of a line may come
    bool (*isWhole)(const QByteArray& received) = IsAny;
    // How much of a chunk comes before the instrument's last word; -1: it goes on.
    qsizetype (*end)(const QByteArray& chunk) = [](const QByteArray&) -> qsizetype { return -1; };
    QByteArray (*clean)(QByteArray chunk) = [](QByteArray chunk) { return chunk; };
    QByteArray answer = {};
    int beforeAnswer = 0;
    QByteArray again = {};  // starts an instrument, also when the user has decided to wait on
    int limit = kLongLimit;
    bool asks = true;  // whether to wait on for an instrument that has sent nothing yet
};
// From an instrument that was started. It ends when the instrument says so or falls silent.
bool ReceiveLines(Transfer& transfer, const LineProtocol& protocol);

int WholeNumber(const QString& typed);  // throws DataError when it is none

bool ImportGeneric(Transfer& transfer);
bool ImportLeica(Transfer& transfer);
bool ImportGif10(Transfer& transfer);
bool ImportLeicaSprinter(Transfer& transfer);
bool ImportLeica1600(Transfer& transfer);
bool ImportRec500(Transfer& transfer);
bool ImportPentax(Transfer& transfer);
bool ImportPentaxOld(Transfer& transfer);
bool ImportATS(Transfer& transfer);
bool ImportLeica605(Transfer& transfer);
bool ImportLeica307(Transfer& transfer);
bool ImportGRE(Transfer& transfer);
bool ImportDL100(Transfer& transfer);
bool ImportGeodatJob(Transfer& transfer);
bool ImportGeodat400(Transfer& transfer);
bool ImportGeodat124(Transfer& transfer);
bool ImportPavexPsion(Transfer& transfer);
bool ImportSCR2(Transfer& transfer);
bool ImportSet4C(Transfer& transfer);
QByteArray TopconChecksum(QByteArrayView text);  // three digits
bool ImportTopcon(Transfer& transfer);

}  // namespace fieldor
