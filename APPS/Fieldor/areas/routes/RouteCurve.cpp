#include "APPS/Fieldor/areas/routes/RouteCurve.h"

#include <cmath>
#include <numbers>

namespace fieldor {
namespace {

// Of one clothoid, counted from its start along the tangent and at right angles to it.
struct ClothoidElements {
    double x = 0, y = 0;   // its end
    double centre, shift;  // the centre of the arc lies `centre` metres on and radius + shift aside

    ClothoidElements(double turn, double length, double radius) {
        if (length > 0) {
            const auto clothoid = AlignmentElement::Clothoid({0, 0}, {1, 0}, length, radius, Turn::Right);
            const PointXY end = clothoid.PointAt({length, 0});
            x = end.X;
            y = end.Y;
        }
        centre = x - radius * std::sin(turn);
        shift = radius * std::cos(turn) + y - radius;
    }
};

// How much of the turn each clothoid takes.
std::pair<double, double> TurnsOfClothoids(const RouteCurve& curve, double turn) {
    if (!curve.arc) return {curve.clothoid1 / (2 * curve.radius), curve.clothoid2 / (2 * curve.radius)};
    const double all = curve.clothoid1 + 2 * *curve.arc + curve.clothoid2;
    return {turn * curve.clothoid1 / all, turn * curve.clothoid2 / all};
}

// One tangent of the curve, seen from its far end towards the vertex.
class Tangent {
public:
    Tangent(PointXY from, PointXY vertex, double length, double side)
        : fLine(AlignmentElement::Straight(from, vertex)),
          fStart(DistXY(from.X, from.Y, vertex.X, vertex.Y) - length),
          fSide(side) {}
    PointXY At(double x, double y) const { return fLine.PointAt({fStart + x, fSide * y}); }

private:
    AlignmentElement fLine;
    double fStart, fSide;
};

}  // namespace

std::expected<MainPoints, QString> MainPointsOf(const RouteCurve& curve) {
    const auto tooLong = std::unexpected(QStringLiteral("Za długa klotoida"));
    const PointXY &W = curve.vertex, &from = curve.before, &to = curve.after;
    const double between = AngleXY(W.X, W.Y, to.X, to.Y, from.X, from.Y).Radians();
    const double turn = std::abs(std::numbers::pi - between);
    const double side = between < std::numbers::pi ? 1 : -1;

    // The turn leaves one length to the arc. Coordinates and lengths are rounded.
    const double arc = curve.radius * turn - (curve.clothoid1 + curve.clothoid2) / 2;
    if (curve.arc && std::abs(*curve.arc - arc) > 0.1 + arc / 1000)
        return std::unexpected(
            QStringLiteral("Długość łuku nie pasuje do kąta zwrotu, powinna wynosić %1").arg(arc, 0, 'f', 2));

    const auto [turn1, turn2] = TurnsOfClothoids(curve, turn);
    if (!(turn > turn1 + turn2)) return tooLong;
    const double R = curve.radius * curve.scale;
    const ClothoidElements first(turn1, curve.clothoid1 * curve.scale, R);
    const ClothoidElements second(turn2, curve.clothoid2 * curve.scale, R);

    const double common = R * std::tan(turn / 2), sine = std::sin(turn), tangent = std::tan(turn);
    const double length1 = common + first.centre - first.shift / tangent + second.shift / sine;
    const double length2 = common + second.centre + first.shift / sine - second.shift / tangent;
    if (!curve.arc && length1 < first.x) return tooLong;

    const Tangent in(from, W, length1, side), out(to, W, length2, -side);
    MainPoints points{.centre = in.At(first.centre, R + first.shift),
                      .clothoidStart = in.At(0, 0),
                      .arcStart = in.At(first.x, first.y),
                      .arcMiddle = {},
                      .arcEnd = out.At(second.x, second.y),
                      .clothoidEnd = out.At(0, 0),
                      .turn = side > 0 ? Turn::Right : Turn::Left,
                      .deflection = Angle::FromRadians(turn),
                      .radius = R,
                      .arcLength = 0};
    const PointXY &P1 = points.arcStart, &P2 = points.arcEnd;
    points.arcLength = 2 * R * std::asin(std::min(1.0, DistXY(P1.X, P1.Y, P2.X, P2.Y) / (2 * R)));
    points.arcMiddle = AlignmentElement::Arc(points.centre, P1, points.turn).PointAt({points.arcLength / 2, 0});
    return points;
}

}  // namespace fieldor
