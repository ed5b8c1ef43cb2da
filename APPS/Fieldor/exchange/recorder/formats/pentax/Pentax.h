#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Pentax.
namespace fieldor {

// A tag and its value in each line. They differ in the tags of stations and targets; AUX numbers its lines.
void ParsePentaxDc1FileStaTags(const QByteArray& file, FieldImport& book);
void ParsePentaxDc1FileStsTags(const QByteArray& file, FieldImport& book);
void ParsePentaxAuxFile(const QByteArray& file, FieldImport& book);

// A station or a sight in each line.
void ParsePentaxAtsFile(const QByteArray& file, FieldImport& book);
void ParsePowerTopoExportFile(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
