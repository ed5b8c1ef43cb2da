#pragma once
#include "APPS/Fieldor/core/reports/FormerReports.h"

namespace fieldor {

class Session;

// What has become of these reports. Their tasks print them once more for that, which nobody sees and which is taken
// back.
std::vector<ReportState> CheckReports(Session& session, const std::vector<FiledReport>& reports);

// Names the points that `show` looks up and that are due: reports only change once these are computed (see
// TellOutdated).
void TellOutdatedIn(Session& session, const std::function<void()>& show);

}  // namespace fieldor
