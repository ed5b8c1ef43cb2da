#pragma once
#include "APPS/Fieldor/core/geometry/Reductions.h"

namespace fieldor {

// What was measured from one point of a compass traverse to the next. Tasks store the kinds by these numbers.
struct CompassLeg {
    enum Kind : int { Slope, Horizontal, HeightDifference };  // any other stored number counts as Horizontal
    Kind kind;
    double distance;
    double vertical;   // a reading of the vertical circle in the unit of the job, or the height difference
    double above = 0;  // how much higher the instrument stood than what it aimed at
};

struct CompassStep {
    double D, Dh;
};
// `at`: where lengths are brought to the map plane.
CompassStep StepOf(const TSetup& setup, const CompassLeg& leg, PointXY at);

}  // namespace fieldor
