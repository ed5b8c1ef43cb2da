#include "APPS/Fieldor/areas/routes/VerticalCurve.h"

#include <algorithm>
#include <cmath>

namespace fieldor {

double VerticalCurve::TangentLength() const { return radius / 2 * std::abs(gradeAfter - gradeBefore); }

double VerticalCurve::VertexOrdinate() const {
    const double t = TangentLength();
    return t * t / (2 * radius);
}

double VerticalCurve::HeightAt(double f) const {
    const double bend = gradeBefore >= gradeAfter ? -1 : 1;  // a crest or a sag
    const double curved = std::clamp(f, 0.0, 2 * TangentLength());
    return startHeight + gradeBefore * std::min(f, curved) + bend * curved * curved / (2 * radius) +
           gradeAfter * std::max(f - curved, 0.0);
}

}  // namespace fieldor
