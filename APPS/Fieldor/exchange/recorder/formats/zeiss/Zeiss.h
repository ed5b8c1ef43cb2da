#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Zeiss.
namespace fieldor {

// Elta: three values in fixed columns, each between its mark and its unit.
void ParseZeissR4R5File(const QByteArray& file, FieldImport& import);
void ParseZeissM5File(const QByteArray& file, FieldImport& import);
void ParseZeissEltaCFile(const QByteArray& file, FieldImport& import);

// Recorders, whose files name no unit.
void ParseZeissRec500File(const QByteArray& file, FieldImport& import);
void ParseZeissRec500bFile(const QByteArray& file, FieldImport& import);
void ParseZeissRec200File(const QByteArray& file, FieldImport& import);
void ParseZeissDacFile(const QByteArray& file, FieldImport& import);

// The digital level.
void ParseZeissDiniFile(const QByteArray& file, FieldImport& import);

}  // namespace fieldor
