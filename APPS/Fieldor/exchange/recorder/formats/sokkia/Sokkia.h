#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Sokkia, and the recorders made for its instruments.
namespace fieldor {

// SDR: records with fixed columns, whose header names the units and the order of the coordinates. Without it, the
// angles of SDR33 and SDR20 are degrees.
void ParseSdr33File(const QByteArray& file, FieldImport& book);
void ParseSdr20File(const QByteArray& file, FieldImport& book);
void ParseSdrVariantFile(const QByteArray& file, FieldImport& book);

// Fields apart by commas or blanks.
void ParseSokkiaRawFile(const QByteArray& file, FieldImport& book);
void ParseToposetPxtFile(const QByteArray& file, FieldImport& book);
void ParseToposetSdr1File(const QByteArray& file, FieldImport& book);

// Digital levels: SDL30, and SDL1X in two formats.
void ParseSokkiaLevelCsvFile(const QByteArray& file, FieldImport& book);
void ParseSokkiaLevelBFile(const QByteArray& file, FieldImport& book);
void ParseSokkiaLevelSdr20File(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
