#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Leica and Wild, and the makers that write their formats.
namespace fieldor {

// GSI of total stations and recorders. Stations begin with the coordinates of the instrument or with a code: "OCUPAR"
// (88) and the number of the station, "RE" (77) before a reference.
void ParseLeicaGsiFile(const QByteArray& file, FieldImport& book);

// TCM 1100: GSI without codes; the first sight of a station is its reference.
void ParseLeicaTcmFile(const QByteArray& file, FieldImport& book);

// IDEX: blocks whose header names their columns.
void ParseLeicaIdexFile(const QByteArray& file, FieldImport& book);

// The report of the TPS 1200, with sections of points, stations and measurements.
void ParseLeicaTpsFile(const QByteArray& file, FieldImport& book);

// Digital levels.
void ParseLeicaLevelGsiFile(const QByteArray& file, FieldImport& book);
void ParseSprinterDataloaderFile(const QByteArray& file, FieldImport& book);
void ParseStonexLevelFile(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
