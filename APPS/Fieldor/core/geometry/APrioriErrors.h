#pragma once
#include "APPS/Fieldor/core/geometry/Plane.h"

// Standard errors that observations are given before anything is computed of them. The options hold either one for
// each kind (`WyrTypBledow` 0) or what they are computed from.
namespace fieldor {

// Metres. Two measurements of one length or height that lie further apart can't both be right: a decimetre is misread
// on a staff, or 1.56 typed as 1.65, and both are a centimetre off.
constexpr double kBlunder = 0.08;
constexpr Angle kAngleBlunder = Angle::FromGon(0.1);

double DistanceErrorAt(const TSetup& setup, double d);
Angle DirectionErrorAt(const TSetup& setup, double d);  // of a sight over d metres

// Of an angle and of an azimuth between points as `Points::FindPlaced` gives them. Where one has no position, the
// error is the constant one.
Angle AngleErrorAt(const TSetup& setup, const std::optional<Punkt>& station, const std::optional<Punkt>& left,
                   const std::optional<Punkt>& right);
Angle AzimuthErrorAt(const TSetup& setup, const std::optional<Punkt>& from, const std::optional<Punkt>& to);

}  // namespace fieldor
