#pragma once
#include <expected>

#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/levelling/LevelLine.h"
#include "APPS/Fieldor/levelling/RowFault.h"

// Heights from vertical angles and slope distances.
namespace fieldor {

struct VerticalSight {
    double reading;  // of the vertical circle, in the unit of the job
    double slope;
    double target;  // its height above the point
};
// How much higher the point lies than the instrument.
double RiseOf(const TSetup& setup, const VerticalSight& sight);

// The line that a task holds leg by leg. Legs that weren't measured may follow the last one; before it they fail, since
// nothing is known of the heights behind them. One without a number is an empty row.
struct Leg {
    QString nr;
    std::optional<double> dH;
};
std::expected<LevelSights, RowFault> SightsOf(const std::vector<Leg>& legs);

}  // namespace fieldor
