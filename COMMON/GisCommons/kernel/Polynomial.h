#pragma once
#include <complex>
#include <span>

namespace gis {

// A conformal map of one plane onto another near a centre: target = offset + Σ c[k]·(scale·(point - centre))^k, where X
// is the real and Y the imaginary part.
template <class Number>
struct ConformalPolynomial {
    using Point = std::complex<Number>;
    Point centre;
    Number scale;
    Point offset;
    std::span<const Point> c;

    Point operator()(Point point) const {
        const Point z = scale * (point - centre);
        Point sum = 0;
        for (std::size_t k = c.size(); k-- > 0;) sum = sum * z + c[k];
        return offset + sum;
    }
};

}  // namespace gis
