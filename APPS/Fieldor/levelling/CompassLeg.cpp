#include "APPS/Fieldor/levelling/CompassLeg.h"

#include <cmath>

namespace fieldor {

CompassStep StepOf(const TSetup& setup, const CompassLeg& leg, PointXY at) {
    const auto onMap = [&](double level) { return GroundToGridDist(setup, level, at.X, at.Y); };
    if (leg.kind == CompassLeg::HeightDifference) return {onMap(leg.distance), leg.vertical + leg.above};
    const Angle V = VertAngleToElev(setup, leg.vertical);
    const double v = V.Radians(), level = leg.kind == CompassLeg::Slope ? leg.distance * std::cos(v) : leg.distance;
    return {onMap(level), level * std::tan(v) + CurvRefrCorr(setup, V, level) + leg.above};
}

}  // namespace fieldor
