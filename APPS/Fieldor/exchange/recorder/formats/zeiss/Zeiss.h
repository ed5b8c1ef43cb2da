#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Zeiss.
namespace fieldor {

// Elta: three values in fixed columns, each between its mark and its unit.
void ParseZeissR4R5File(const QByteArray& file, FieldImport& book);
void ParseZeissM5File(const QByteArray& file, FieldImport& book);
void ParseZeissEltaCFile(const QByteArray& file, FieldImport& book);

// Recorders, whose files name no unit.
void ParseZeissRec500File(const QByteArray& file, FieldImport& book);
void ParseZeissRec500bFile(const QByteArray& file, FieldImport& book);
void ParseZeissRec200File(const QByteArray& file, FieldImport& book);
void ParseZeissDacFile(const QByteArray& file, FieldImport& book);

// The digital level.
void ParseZeissDiniFile(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
