#pragma once
#include "APPS/Fieldor/areas/Boundary.h"

namespace fieldor {

class MeasuredFrontages;
class Session;

// The points of a boundary with the lengths of its sides, into the open report.
void PrintBoundaryTable(Session& session, std::span<const Punkt> ring);
// And the lengths measured in the field, with their differences.
void PrintBoundaryTableWithFrontages(Session& session, std::span<const Punkt> ring, const MeasuredFrontages& measured);

}  // namespace fieldor
