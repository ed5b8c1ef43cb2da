#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Target and Hi-Target.
namespace fieldor {

// ZTS 120: a station or a sight in each line.
void ParseHiTargetFile(const QByteArray& file, FieldImport& book);

// ZTS 320 and 360: a line names the target, the next one has its readings.
void ParseHiTarget2File(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
