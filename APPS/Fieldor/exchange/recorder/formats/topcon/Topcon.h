#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Topcon, and the instruments that copy its formats.
namespace fieldor {

// GTS-100 to 310, GPT-2000 and 3000, GTS-6, South: fields that begin with "_" and the letter of their kind.
void ParseTopconGtsFile(const QByteArray& file, FieldImport& book);
void ParseTopconFc2File(const QByteArray& file, FieldImport& book);
void ParseTopconFcte1File(const QByteArray& file, FieldImport& book);

// GTS-500 to 800, GPT-6000: lines that begin with the name of their record: STN, XYZ, BS, FS, SS, HV.
void ParseTopconGts7File(const QByteArray& file, FieldImport& book);

// The same of South, Kolida and Horizon, in packed degrees. The two differ in which angle comes first.
void ParseTopconStnFileVFirst(const QByteArray& file, FieldImport& book);
void ParseTopconStnFileHzFirst(const QByteArray& file, FieldImport& book);

// SSS: chainages and offsets from measuring lines, and points.
void ParseOffsetsFile(const QByteArray& file, FieldImport& book);

// Digital levels: DL-100, and those of South and Kolida.
void ParseTopconLevelFile(const QByteArray& file, FieldImport& book);
void ParseLevelDlFile(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
