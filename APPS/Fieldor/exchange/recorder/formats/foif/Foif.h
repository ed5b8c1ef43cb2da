#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// FOIF.
namespace fieldor {

// 670 and 680: records that begin with a letter.
void ParseFoifFile(const QByteArray& file, FieldImport& book);
void ParseFoifOldFile(const QByteArray& file, FieldImport& book);

// 630 and 500: records with names, which differ in their scales.
void ParseFoifStnFile(const QByteArray& file, FieldImport& book);
void ParseFoifExchangeFile(const QByteArray& file, FieldImport& book);

// The coordinates of the 500.
void ParseFoifPointsFile(const QByteArray& file, FieldImport& book);

// Sights of one station.
void ParseFoifTxtFile(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
