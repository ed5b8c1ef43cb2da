#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// SDR, the records with fixed columns of Sokkia. Angles are degrees unless the header says that they have the unit of
// the job.
namespace fieldor {

FieldImport ParseSdr33File(platform::TextReader& file, const TSetup& setup);
FieldImport ParseSdr20File(platform::TextReader& file, const TSetup& setup);

}  // namespace fieldor
