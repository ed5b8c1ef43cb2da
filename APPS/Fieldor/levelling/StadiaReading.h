#pragma once
#include <optional>

#include "PLATFORM/text/Angle.h"

namespace fieldor {

// A staff read at the three hairs of the telescope, in millimetres.
struct StadiaReading {
    std::optional<double> upper, middle, lower;
    // Metres. Any two hairs tell it; 0: there is only one.
    double Distance() const;
    // Along an inclined sight. The staff stands plumb, so the hairs take in more of it than of one square to the sight.
    double SlopeDistance(platform::Angle elevation) const;
};

}  // namespace fieldor
