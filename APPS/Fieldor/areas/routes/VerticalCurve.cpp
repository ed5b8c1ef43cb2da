#include "APPS/Fieldor/areas/routes/VerticalCurve.h"

#include <cmath>

namespace fieldor {

double VerticalCurve::TangentLength() const { return radius / 2 * std::abs(gradeAfter - gradeBefore); }

double VerticalCurve::VertexOrdinate() const {
    const double t = TangentLength();
    return t * t / (2 * radius);
}

double VerticalCurve::HeightAt(double f) const {
    const double bend = gradeBefore >= gradeAfter ? -1 : 1;  // a crest or a sag
    return startHeight + gradeBefore * f + bend * f * f / (2 * radius);
}

}  // namespace fieldor
