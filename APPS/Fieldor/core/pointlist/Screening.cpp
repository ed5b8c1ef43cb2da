#include "APPS/Fieldor/core/pointlist/Screening.h"

#include <algorithm>

#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/services/Setup.h"

namespace fieldor {

bool Screening::IsInside(const TSetup& setup, const Punkt& point) const {
    switch (area) {
        case Rectangle:
            return x1 == x2 || y1 == y2 ||
                   (IsPlaced(setup, point) && point.X >= x1 && point.X <= x2 && point.Y >= y1 && point.Y <= y2);
        case Circle:
            return r == 0 ||
                   (IsPlaced(setup, point) && (atSeaLevel ? GroundDistSys(setup.nr_strefy, x1, y1, point.X, point.Y)
                                                          : GroundDistXY(setup, x1, y1, point.X, point.Y)) <= r);
        default:
            return true;
    }
}

bool Screening::przesiane(const TSetup& setup, const Punkt& point) const {
    if (digitsOnly && !std::ranges::all_of(point.Nr, [](QChar c) { return c >= u'0' && c <= u'9'; })) return false;
    return IsInside(setup, point) && (!code || MatchPattern(point.kod, *code));
}

}  // namespace fieldor
