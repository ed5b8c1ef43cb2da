#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Raw files whose lines begin with the name of their record: STN, XYZ, BS, FS, SS, HV.
namespace fieldor {

// Topcon GTS-500 to 800, GPT-6000. Angles have the unit of the job.
FieldImport ParseTopconGts7File(platform::TextReader& file, const TSetup& setup);

// South, Kolida, Horizon: angles are packed degrees. The two differ in which of them comes first.
FieldImport ParseTopconStnFileVFirst(platform::TextReader& file, const TSetup& setup);
FieldImport ParseTopconStnFileHzFirst(platform::TextReader& file, const TSetup& setup);

}  // namespace fieldor
