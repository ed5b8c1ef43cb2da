#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// What Topcon's recorders write, and instruments that copy them. Angles have the unit of the job.
namespace fieldor {

// GTS-100 to 310, GPT-2000 and 3000, GTS-6, South: fields that begin with "_" and the letter of their kind.
FieldImport ParseTopconGtsFile(platform::TextReader& file, const TSetup& setup);
FieldImport ParseTopconFc2File(platform::TextReader& file, const TSetup& setup);
FieldImport ParseTopconFcte1File(platform::TextReader& file, const TSetup& setup);

}  // namespace fieldor
