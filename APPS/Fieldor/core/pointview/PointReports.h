#pragma once
#include <span>

#include "APPS/Fieldor/core/pointview/PointView.h"

namespace fieldor {

class Report;

// Reports of chosen points, each whole from ReportBegin to ReportEnd. Of one that is not in view there is only the
// number.
void ReportInTwoColumns(Report& report, const Formats& format, platform::Table& view, std::span<const Punkt> points,
                        bool withHeights);
void ReportHeightDifferences(Report& report, const Formats& format, platform::Table& view,
                             std::span<const Punkt> points);

// The official form for boundary points: a point stands in the row of its number's last digit, missing numbers leave
// their rows empty.
void ReportBoundaryForm(Report& report, const TSetup& setup, std::span<const ViewPoint> points);

}  // namespace fieldor
