#include "APPS/Fieldor/levelling/CompassLeg.h"

#include <cmath>

namespace fieldor {

CompassStep StepOf(const TSetup& setup, const CompassLeg& leg, PointXY at) {
    const double d = GroundToGridDist(setup, leg.distance, at.X, at.Y);
    if (leg.kind == CompassLeg::HeightDifference) return {d, leg.vertical + leg.above};
    const Angle V = VertAngleToElev(setup, leg.vertical);
    const double v = V.Radians(), D = leg.kind == CompassLeg::Slope ? d * std::cos(v) : d;
    return {D, D * std::tan(v) + CurvRefrCorr(setup, V, D) + leg.above};
}

}  // namespace fieldor
