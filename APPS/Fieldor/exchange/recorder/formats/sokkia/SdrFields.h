#pragma once
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"

// What the SDR files of total stations and of levels share.
namespace fieldor {

// Some instruments write the next field's sign into the blanks behind a number.
QStringView SdrFieldValue(QStringView line, raw::Span field);

// Record 00. Remarks when it names another format than `expected`, unless that is empty.
void ReadSdrHeader(FieldImport& book, QStringView line, QStringView expected);

}  // namespace fieldor
