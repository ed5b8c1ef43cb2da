#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Nikon: fields apart by commas.
namespace fieldor {

// Records with numbers for their kinds.
void ParseNikonDtm300File(const QByteArray& file, FieldImport& book);
void ParseNikonDtm400File(const QByteArray& file, FieldImport& book);

// Records with names; comments give the units and the order of the coordinates.
void ParseNikonRawFile(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
