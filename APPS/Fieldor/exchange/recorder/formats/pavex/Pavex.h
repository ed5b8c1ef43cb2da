#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// The field program Pavex: fields apart by tabs. "$" marks references and turning points.
namespace fieldor {

void ParsePavexWorkaboutFile(const QByteArray& file, FieldImport& book);
void ParsePavexTchFile(const QByteArray& file, FieldImport& book);
void ParsePavexSidesFile(const QByteArray& file, FieldImport& book);
void ParsePavexLevelFile(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
