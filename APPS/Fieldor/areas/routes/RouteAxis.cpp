#include "APPS/Fieldor/areas/routes/RouteAxis.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace fieldor {

std::expected<RouteAxis, QString> RouteAxis::Past(const RouteCurve& curve, double startChainage) {
    const auto points = MainPointsOf(curve);
    if (!points) return std::unexpected(points.error());
    return RouteAxis(curve, *points, startChainage);
}

RouteAxis::RouteAxis(const RouteCurve& curve, const MainPoints& points, double startChainage)
    : fCurve(curve), fPoints(points) {
    // Negative where the curve reaches beyond an end of the route.
    const auto straight = [&](PointXY end, PointXY curveEnd) {
        const PointXY& W = curve.vertex;
        return DistXY(W.X, W.Y, end.X, end.Y) - DistXY(W.X, W.Y, curveEnd.X, curveEnd.Y);
    };
    const double lengths[] = {straight(curve.before, points.clothoidStart), curve.clothoid1, points.arcLength,
                              curve.clothoid2, straight(curve.after, points.clothoidEnd)};
    fBorders[0] = startChainage;
    std::partial_sum(std::begin(lengths), std::end(lengths), fBorders.begin() + 1);
    for (size_t i = 1; i < fBorders.size(); ++i) fBorders[i] += startChainage;
}

RoutePart RouteAxis::PartAt(double chainage) const {
    constexpr double kRounding = 0.005;  // the end as it is printed
    const auto curveBegin = fBorders.begin() + 1, curveEnd = fBorders.end() - 1;
    if (chainage < std::min(fBorders[0], *curveBegin) || chainage > std::max(End(), curveEnd[-1]) + kRounding)
        return RoutePart::Outside;
    return RoutePart(std::upper_bound(curveBegin, curveEnd, chainage) - fBorders.begin());
}

std::optional<PointXY> RouteAxis::PointAt(double chainage, double offset) const {
    const RoutePart part = PartAt(chainage);
    const double right = offset * fCurve.scale;
    const Turn turn = fPoints.turn, back = turn == Turn::Right ? Turn::Left : Turn::Right;
    const auto clothoid = [&](PointXY start, double length, Turn towards) {
        return AlignmentElement::Clothoid(start, fCurve.vertex, length * fCurve.scale, fPoints.radius, towards);
    };
    switch (part) {
        case RoutePart::Outside:
            return {};
        case RoutePart::Straight1:
            return AlignmentElement::Straight(fCurve.before, fCurve.vertex).PointAt({chainage - StartOf(part), right});
        case RoutePart::Clothoid1:
            return clothoid(fPoints.clothoidStart, fCurve.clothoid1, turn)
                .PointAt({(chainage - StartOf(part)) * fCurve.scale, right});
        case RoutePart::Arc:
            return AlignmentElement::Arc(fPoints.centre, fPoints.arcStart, turn)
                .PointAt({chainage - StartOf(part), right});
        case RoutePart::Clothoid2:  // seen from its far end
            return clothoid(fPoints.clothoidEnd, fCurve.clothoid2, back)
                .PointAt({(StartOf(RoutePart::Straight2) - chainage) * fCurve.scale, -right});
        case RoutePart::Straight2:
            return AlignmentElement::Straight(fCurve.vertex, fCurve.after)
                .PointAt({DistXY(fCurve.vertex.X, fCurve.vertex.Y, fCurve.after.X, fCurve.after.Y) - End() + chainage,
                          right});
    }
    return {};
}

namespace {

constexpr double kSamePlace = 0.01;

// Of the main point with which a part begins.
constexpr QStringView kSuffixes[] = {{}, {}, u"-PKP", u"-PŁ", u"-KŁ", u"-KKP"};

// The main point that the way to a picket in `part` has passed.
Picket MainPointBefore(const RouteAxis& axis, RoutePart part) {
    if (part == RoutePart::Outside) part = RoutePart::Straight2;
    return {axis.StartOf(part), kSuffixes[int(part)].toString()};
}

// What stands between two pickets.
std::vector<Picket> PicketsBetween(const RouteAxis& axis, const PicketSteps& steps, double from, double to) {
    std::vector<Picket> pickets;
    const RoutePart part = axis.PartAt(to);
    if (steps.mainPoints && part != axis.PartAt(from)) pickets.push_back(MainPointBefore(axis, part));
    const auto isFree = [&](double chainage) {
        const auto apart = [&](double other) { return std::abs(chainage - other) > kSamePlace; };
        return apart(from) && apart(to) && (pickets.empty() || apart(pickets.front().chainage));
    };
    std::vector<Picket> hundreds;
    for (double h = std::ceil(from / 100) * 100; steps.hundreds && h < to; h += 100)
        if (isFree(h)) hundreds.push_back({h, {}});
    pickets.insert(pickets.end(), hundreds.begin(), hundreds.end());
    std::ranges::sort(pickets, {}, &Picket::chainage);
    return pickets;
}

}  // namespace

std::vector<Picket> PicketsAlong(const RouteAxis& axis, const PicketSteps& steps, double& next) {
    std::vector<Picket> pickets;
    while (next < axis.StartOf(RoutePart::Straight2)) {
        const double from = next;
        pickets.push_back({from, {}});
        next += axis.PartAt(from) == RoutePart::Straight1 ? steps.straight : steps.curve;
        const auto between = PicketsBetween(axis, steps, from, next);
        pickets.insert(pickets.end(), between.begin(), between.end());
    }
    return pickets;
}

bool IsNamedForMainPointElsewhere(const RouteAxis& axis, const QString& nr, double chainage) {
    using enum RoutePart;
    return std::ranges::any_of(std::array{Clothoid1, Arc, Clothoid2, Straight2}, [&](RoutePart part) {
        return nr.endsWith(kSuffixes[int(part)]) && std::abs(chainage - axis.StartOf(part)) > kSamePlace;
    });
}

QString ChainageText(double chainage, bool centimetres) {
    const QString text = QString::number(std::abs(chainage), 'f', 2);
    const QString metres = text.chopped(3).rightJustified(4, u'0');
    return (chainage < 0 ? QStringLiteral("-") : QString()) + metres.chopped(3) + u'+' + metres.right(3) +
           (centimetres ? text.right(3) : QString());
}

}  // namespace fieldor
