#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Geodimeter and Geodat: numbered labels with their values, "5=101".
namespace fieldor {

void ParseGeodimeterFile(const QByteArray& file, FieldImport& book);

// The same as one stream, apart by blanks and commas.
void ParseGeodat124File(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
