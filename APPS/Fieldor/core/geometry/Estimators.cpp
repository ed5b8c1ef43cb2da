#include "APPS/Fieldor/core/geometry/Estimators.h"

#include <algorithm>
#include <cmath>

namespace fieldor {
namespace {

bool AreApart(const Sight& a, const Sight& b) {
    const double angle = (a.direction - b.direction).Radians();
    return (a.X != b.X || a.Y != b.Y) && std::remainder(angle, 2 * std::numbers::pi) != 0;
}

// A point seen from the first one, turned back by the angle between the sights to both.
struct Seen {
    double dX, dY, sine;
    Seen(const Sight& first, const Sight& other) {
        const double angle = (other.direction - first.direction).Radians();
        const double X = other.X - first.X, Y = other.Y - first.Y, cosine = std::cos(angle);
        sine = std::sin(angle);
        dX = X * cosine + Y * sine;
        dY = Y * cosine - X * sine;
    }
};

}  // namespace

// By the part of b that stands at right angles to a: solved as normal equations, a weak intersection would lose half of
// its digits.
std::optional<PointCorrection> LeastSquares(std::span<const PointEquation> equations) {
    double aa = 0, ab = 0, al = 0, bb = 0;
    for (const auto& [a, b, l] : equations) {
        aa += a * a;
        ab += a * b;
        al += a * l;
        bb += b * b;
    }
    if (aa == 0) return {};
    double rest = 0, restL = 0;  // of b, without its part along a
    for (const auto& [a, b, l] : equations) {
        const double r = b - ab / aa * a;
        rest += r * r;
        restL += r * l;
    }
    if (!(rest > 1e-18 * bb)) return {};

    PointCorrection c;
    c.dY = restL / rest;
    c.dX = (al - ab * c.dY) / aa;
    double squares = 0;
    for (const auto& [a, b, l] : equations) {
        const double v = a * c.dX + b * c.dY - l;
        squares += v * v;
    }
    const double redundant = std::max(1.0, double(equations.size()) - 2);
    c.m0 = std::sqrt(squares / redundant);
    c.mx = c.m0 * std::sqrt(1 / aa + ab / aa * ab / aa / rest);
    c.my = c.m0 * std::sqrt(1 / rest);
    return c;
}

// With t the azimuth and r the length of the sight to the first point, each of the others, (dX, dY) from the first and
// turned back by the angle s between the two sights, gives r·sin s = dY·cos t - dX·sin t. Two of these give t.
std::optional<PointXY> Resection(const std::array<Sight, 3>& sights) {
    const auto& [first, second, third] = sights;
    if (!AreApart(first, second) || !AreApart(first, third) || !AreApart(second, third)) return {};
    const Seen p(first, second), q(first, third);
    const double north = p.dX * q.sine - q.dX * p.sine, east = p.dY * q.sine - q.dY * p.sine;
    const double length = std::hypot(north, east);
    // On the circle both vanish, but for readings rounded to 0.0001 gon.
    if (length <= 3e-6 * (std::hypot(p.dX, p.dY) + std::hypot(q.dX, q.dY))) return {};
    const Seen& surer = std::abs(p.sine) > std::abs(q.sine) ? p : q;
    const double r = (surer.dY * north - surer.dX * east) / length / surer.sine;
    return PointXY{first.X - r * north / length, first.Y - r * east / length};
}

std::optional<SimilarityParams> FitSimilarityTransform(std::span<const PointXY> local,
                                                       std::span<const PointXY> reference) {
    const size_t n = std::min(local.size(), reference.size());
    if (n < 2) return {};
    SimilarityParams fit{CentreOf(local.first(n)), CentreOf(reference.first(n)), 0, 0};
    double squares = 0;
    for (size_t i = 0; i < n; ++i) {
        const double dx = local[i].X - fit.from.X, dy = local[i].Y - fit.from.Y;
        const double dX = reference[i].X - fit.to.X, dY = reference[i].Y - fit.to.Y;
        squares += dx * dx + dy * dy;
        fit.a += dx * dX + dy * dY;
        fit.b += dx * dY - dy * dX;
    }
    if (squares == 0) return {};
    fit.a /= squares;
    fit.b /= squares;
    return fit;
}

PointXY ApplySimilarityTransform(const SimilarityParams& s, PointXY p) {
    const double x = p.X - s.from.X, y = p.Y - s.from.Y;
    return {s.to.X + s.a * x - s.b * y, s.to.Y + s.b * x + s.a * y};
}

}  // namespace fieldor
