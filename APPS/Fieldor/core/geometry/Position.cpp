#include "APPS/Fieldor/core/geometry/Position.h"

#include <algorithm>

namespace fieldor {

// The azimuth to the first point follows from the two angles. Written with sines and cosines alone, so that an angle
// may be a straight one.
std::optional<PointXY> Resection(const std::array<PointXY, 3>& points, const std::array<Angle, 3>& directions) {
    struct Sight {
        double X, Y, cos, sin;  // the point from the first one, and the angle between them
    };
    const auto sight = [&](int i) {
        const double angle = directions[i].Radians() - directions[0].Radians();
        return Sight{points[i].X - points[0].X, points[i].Y - points[0].Y, std::cos(angle), std::sin(angle)};
    };
    const Sight a = sight(1), b = sight(2);
    const double east = a.cos * b.sin * a.Y - b.cos * a.sin * b.Y + a.sin * b.sin * (b.X - a.X);
    const double north = a.cos * b.sin * a.X - b.cos * a.sin * b.X + a.sin * b.sin * (a.Y - b.Y);

    // Nearer to the circle than any instrument measures, the position is chance.
    constexpr double kMeasurable = 1e-5;
    const double length = std::hypot(east, north), size = std::max(std::hypot(a.X, a.Y), std::hypot(b.X, b.Y));
    if (!(length > kMeasurable * size)) return {};
    const double cos = north / length, sin = east / length;
    const Sight& wide = std::abs(a.sin) > std::abs(b.sin) ? a : b;
    const double distance =
        ((wide.Y * cos - wide.X * sin) * wide.cos - (wide.X * cos + wide.Y * sin) * wide.sin) / wide.sin;
    return PointXY{points[0].X - distance * cos, points[0].Y - distance * sin};
}

std::optional<PositionCorrection> CorrectPosition(std::span<const PositionEquation> equations) {
    double aa = 0, ab = 0, bb = 0, al = 0, bl = 0;
    for (const auto& [a, b, l, error] : equations) {
        const double weight = 1 / (error * error);
        aa += weight * a * a;
        ab += weight * a * b;
        bb += weight * b * b;
        al += weight * a * l;
        bl += weight * b * l;
    }
    const double determinant = aa * bb - ab * ab;
    if (!(determinant > 1e-12 * aa * bb)) return {};
    PositionCorrection result{(al * bb - bl * ab) / determinant, (bl * aa - al * ab) / determinant, 0, 0};
    if (equations.size() <= 2) return result;

    double squares = 0;
    for (const auto& [a, b, l, error] : equations) squares += std::pow((a * result.dX + b * result.dY - l) / error, 2);
    const double m0 = std::sqrt(squares / double(equations.size() - 2));
    result.mX = m0 * std::sqrt(bb / determinant);
    result.mY = m0 * std::sqrt(aa / determinant);
    return result;
}

}  // namespace fieldor
