#include "APPS/Fieldor/measurements/Side.h"

namespace fieldor {

double RoundTo5cm(double distance) {
    const double tenths = std::abs(distance) * 10, whole = std::floor(tenths), rest = tenths - whole;
    return (whole + (rest > 0.75 ? 1 : rest > 0.25 ? 0.5 : 0)) / 10;
}

Side SideBetween(const TSetup& setup, const Punkt& from, const Punkt& to, SideOptions options) {
    const double level = GroundDistPkt(setup, from, to);
    Side side{level, AzimuthPkt(from, to), {}, {}};
    if (from.HasHeight() && to.HasHeight()) {
        side.dH = to.H - from.H;
        if (level > 0) side.slope = *side.dH / level * 100;
    }
    if (options.slope)
        side.distance = GridToGroundDist(setup, std::hypot(DistPkt(from, to), side.dH.value_or(0)), (from.X + to.X) / 2,
                                         (from.Y + to.Y) / 2);
    if (options.roundTo5cm) side.distance = RoundTo5cm(side.distance);
    return side;
}

}  // namespace fieldor
