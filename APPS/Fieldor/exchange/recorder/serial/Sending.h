#pragma once
#include "APPS/Fieldor/exchange/recorder/serial/Transfer.h"

// How instruments take a file of points. "Koniec" is said only when all of it has gone: an instrument that refuses or
// falls silent is a DataError.
namespace fieldor {

using SendRoutine = void (*)(Transfer& transfer, const QByteArray& file);

// These can't know whether anybody listens.
void ExportGeneric(Transfer& transfer, const QByteArray& file);
void ExportGenericFast(Transfer& transfer, const QByteArray& file);
void ExportPavex(Transfer& transfer, const QByteArray& file);

// These are answered.
void ExportLeica307(Transfer& transfer, const QByteArray& file);
void ExportLeicaFlexLine(Transfer& transfer, const QByteArray& file);
void ExportGeodat(Transfer& transfer, const QByteArray& file);
void ExportPavexPsion(Transfer& transfer, const QByteArray& file);  // four lines for each point
void ExportNikon(Transfer& transfer, const QByteArray& file);
void ExportPentax(Transfer& transfer, const QByteArray& file);  // offers every point, also after a refusal

// In blocks. Without the handshake, each is followed by a pause in place of the instrument's answer.
enum class Handshake { Off, On };
void EksportTopcon(Transfer& transfer, const QByteArray& file, Handshake handshake);
void EksportSouth(Transfer& transfer, const QByteArray& file, Handshake handshake);

char SumCheckChar(QByteArrayView text);

}  // namespace fieldor
