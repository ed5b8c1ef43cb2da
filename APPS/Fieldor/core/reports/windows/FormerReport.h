#pragma once
#include "APPS/Fieldor/core/reports/ReportWriter.h"

namespace fieldor {

// Whether the printed report has other data than its task would print now. Columns that only one of them shows can't be
// compared, and more digits are no other data.
bool IsFormerOf(const ReportText& now, const std::vector<platform::TextBlock>& printed);

}  // namespace fieldor
