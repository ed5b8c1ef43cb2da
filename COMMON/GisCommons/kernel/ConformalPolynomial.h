#pragma once
#include "COMMON/GisCommons/kernel/PlaneSystem.h"

namespace gis {

// A map of one plane onto another that keeps angles: offset + c[0] + c[1]·z + c[2]·z² + …, where z is the distance from
// the centre times the scale. X is the real part and Y the imaginary one.
template <class Coefficients>
struct ConformalPolynomial {
    Complex centre;
    Real scale;
    Complex offset;
    Coefficients c;  // an array or a vector of Complex

    Complex Scaled(const PlaneXY& point) const { return scale * (Complex(point.X, point.Y) - centre); }

    PlaneXY operator()(const PlaneXY& point) const {
        const Complex z = Scaled(point);
        Complex sum = 0;
        for (auto k = c.rbegin(); k != c.rend(); ++k) sum = sum * z + *k;
        sum += offset;
        return {sum.real(), sum.imag()};
    }
};

}  // namespace gis
