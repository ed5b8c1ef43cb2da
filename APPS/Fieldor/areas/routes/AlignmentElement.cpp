#include "APPS/Fieldor/areas/routes/AlignmentElement.h"

#include <cmath>
#include <numbers>

namespace fieldor {

namespace {
double Signed(double value, Turn turn) { return turn == Turn::Right ? value : -value; }
}  // namespace

AlignmentElement AlignmentElement::Straight(PointXY from, PointXY to) {
    return {from, AzimuthXY(from.X, from.Y, to.X, to.Y)};
}

AlignmentElement AlignmentElement::Arc(PointXY centre, PointXY start, Turn turn) {
    const Angle outwards = AzimuthXY(centre.X, centre.Y, start.X, start.Y);
    AlignmentElement arc(start, outwards + Angle::FromGon(Signed(100, turn)));
    arc.fCurvature = Signed(1 / DistXY(centre.X, centre.Y, start.X, start.Y), turn);
    return arc;
}

AlignmentElement AlignmentElement::Clothoid(PointXY start, PointXY towards, double length, double radius, Turn turn) {
    AlignmentElement clothoid = Straight(start, towards);
    clothoid.fGrowth = Signed(1 / (length * radius), turn);
    clothoid.fLength = length;
    return clothoid;
}

AlignmentElement::Local AlignmentElement::AxisAt(double l) const {
    if (fCurvature != 0) {
        const double angle = l * fCurvature;
        return {std::sin(angle) / fCurvature, (1 - std::cos(angle)) / fCurvature, angle};
    }
    const double q = l * l * fGrowth, q2 = q * q;  // twice the course
    return {l * (1 - q2 / 40 + q2 * q2 / 3456), l * q * (1. / 6 - q2 / 336 + q2 * q2 / 42240), q / 2};
}

PointXY AlignmentElement::PointAt(const RoutePosition& position) const {
    const Local axis = AxisAt(position.along);
    const double x = axis.x - position.offset * std::sin(axis.course);
    const double y = axis.y + position.offset * std::cos(axis.course);
    const double sine = std::sin(fAzimuth), cosine = std::cos(fAzimuth);
    return {fStart.X + x * cosine - y * sine, fStart.Y + x * sine + y * cosine};
}

RoutePosition AlignmentElement::Project(PointXY point) const {
    const double dX = point.X - fStart.X, dY = point.Y - fStart.Y;
    const double sine = std::sin(fAzimuth), cosine = std::cos(fAzimuth);
    const double x = dX * cosine + dY * sine, y = dY * cosine - dX * sine;
    if (fCurvature != 0) return ProjectOntoArc(x, y);
    if (fGrowth != 0) return ProjectOntoClothoid(x, y);
    return {x, y};
}

RoutePosition AlignmentElement::ProjectOntoArc(double x, double y) const {
    constexpr double kRounding = 0.0005;  // a start that was stored in millimetres is the start, not a full turn
    const double radius = 1 / std::abs(fCurvature), side = fCurvature > 0 ? 1 : -1;
    const double fromCentre = side / fCurvature - side * y;
    double along = std::atan2(x, fromCentre) * radius;
    if (along < -kRounding) along += 2 * std::numbers::pi * radius;
    return {along, side * (radius - std::hypot(x, fromCentre))};
}

RoutePosition AlignmentElement::ProjectOntoClothoid(double x, double y) const {
    // A strongly bent one has several feet: the search begins beside the nearest of these points.
    constexpr int kPieces = 64;
    const double piece = fLength / kPieces;
    int nearest = 0;
    double least = HUGE_VAL;
    for (int i = 0; i <= kPieces; ++i) {
        const Local axis = AxisAt(i * piece);
        const double distance = std::hypot(x - axis.x, y - axis.y);
        if (distance < least) least = distance, nearest = i;
    }
    double from = std::max(nearest - 1, 0) * piece, to = std::min(nearest + 1, kPieces) * piece;
    while (to - from > 1e-6) {
        const double middle = (from + to) / 2;
        const Local axis = AxisAt(middle);
        const double ahead = (x - axis.x) * std::cos(axis.course) + (y - axis.y) * std::sin(axis.course);
        (ahead > 0 ? from : to) = middle;
    }
    const double along = (from + to) / 2;
    const Local axis = AxisAt(along);
    const double right = (y - axis.y) * std::cos(axis.course) - (x - axis.x) * std::sin(axis.course);
    return {along, std::copysign(std::hypot(x - axis.x, y - axis.y), right)};
}

}  // namespace fieldor
