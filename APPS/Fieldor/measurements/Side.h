#pragma once
#include "APPS/Fieldor/core/geometry/Reductions.h"

namespace fieldor {

// The way from one point of the job to another.
struct Side {
    double distance;  // terrain metres
    Angle azimuth;
    std::optional<double> dH;     // only between two known heights
    std::optional<double> slope;  // percent
};

struct SideOptions {
    bool slope = false;  // the distance in space, where both heights are known
    bool roundTo5cm = false;
};

Side SideBetween(const TSetup& setup, const Punkt& from, const Punkt& to, SideOptions options = {});

// Exactly half way takes the lower step.
double RoundTo5cm(double distance);

}  // namespace fieldor
