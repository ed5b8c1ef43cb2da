#pragma once
#include <QString>

#include "PLATFORM/text/CodePage.h"

namespace fieldor {

// Turns a closed job into what a former version would have left in its folder. `oldest`: without the columns that were
// added later.
void MakeFormer(const QString& job, bool oldest = false, platform::CodePage page = platform::CodePage::Dos852);

}  // namespace fieldor
