#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// FOIF.
namespace fieldor {

// 670 and 680: records that begin with a letter.
void ParseFoifFile(const QByteArray& file, FieldImport& import);
void ParseFoifOldFile(const QByteArray& file, FieldImport& import);

// 630 and 500: records with names, which differ in their scales.
void ParseFoifStnFile(const QByteArray& file, FieldImport& import);
void ParseFoifExchangeFile(const QByteArray& file, FieldImport& import);

// The coordinates of the 500.
void ParseFoifPointsFile(const QByteArray& file, FieldImport& import);

// Sights of one station.
void ParseFoifTxtFile(const QByteArray& file, FieldImport& import);

}  // namespace fieldor
