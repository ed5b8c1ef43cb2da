#include "COMMON/CAD/standin/core/MirroredArc.h"

#include <cmath>

namespace cad::standin {

bool TurnUpright(Record& arc) {
    if (arc.kind != u"ARC" || arc.PointAt(210).z >= 0) return false;
    const auto mirrored = [&](int code) { return std::fmod(540 - arc.Get(code, 0.0).Number(), 360); };
    const double start = mirrored(51), end = mirrored(50);
    const Point centre = arc.PointAt(10);
    arc.Set(10, ValueOf({-centre.x, centre.y, -centre.z}));
    arc.Set(50, start);
    arc.Set(51, end);
    arc.Remove(210);
    return true;
}

}  // namespace cad::standin
