#include "APPS/Fieldor/areas/routes/RouteAxis.h"

#include <QRegularExpression>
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

// Parts without a length have none of their own.
std::vector<Picket> MainPointsAfter(const RouteAxis& axis, double start) {
    using enum RoutePart;
    std::vector<Picket> points;
    for (const RoutePart part : {Clothoid1, Arc, Clothoid2, Straight2}) {
        const double chainage = axis.StartOf(part);
        const bool isEmpty = part != Straight2 && axis.StartOf(RoutePart(int(part) + 1)) - chainage < kSamePlace;
        if (chainage > start && !isEmpty) points.push_back({chainage, kSuffixes[int(part)].toString()});
    }
    return points;
}

}  // namespace

PicketWalk::PicketWalk(double start) : next(start), hundred(std::ceil((start + kSamePlace) / 100) * 100) {}

std::vector<Picket> PicketsAlong(const RouteAxis& axis, const PicketSteps& steps, PicketWalk& walk) {
    const double end = axis.StartOf(RoutePart::Straight2);
    std::vector<Picket> pickets;
    if (steps.mainPoints) pickets = MainPointsAfter(axis, steps.start);
    while (walk.next < end) {
        const bool isStart = walk.next == steps.start;  // which has its point
        if (!isStart) pickets.push_back({walk.next, {}});
        walk.next += isStart || axis.PartAt(walk.next) == RoutePart::Straight1 ? steps.straight : steps.curve;
    }
    const auto isFree = [&](double chainage) {
        return std::ranges::none_of(pickets,
                                    [&](const Picket& p) { return std::abs(p.chainage - chainage) <= kSamePlace; });
    };
    for (; steps.hundreds && walk.hundred <= end; walk.hundred += 100)
        if (isFree(walk.hundred)) pickets.push_back({walk.hundred, {}});
    std::ranges::stable_sort(pickets, {}, &Picket::chainage);
    return pickets;
}

QString ChainageText(double chainage, bool centimetres) {
    const QString text = QString::number(std::abs(chainage), 'f', 2);
    const QString metres = text.chopped(3).rightJustified(4, u'0');
    return (chainage < 0 ? QStringLiteral("-") : QString()) + metres.chopped(3) + u'+' + metres.right(3) +
           (centimetres ? text.right(3) : QString());
}

static QRegularExpressionMatch ChainageIn(const QString& nr) {
    static const QRegularExpression form(QStringLiteral(R"(^-?\d+\+\d{3,}(\.\d\d)?(?![\d.]))"));
    return form.match(nr);
}

bool NamesChainage(const QString& nr, double chainage) {
    const auto found = ChainageIn(nr);
    const double precision = found.hasCaptured(1) ? 0.01 : 1;
    return found.hasMatch() && std::abs(found.captured().remove(u'+').toDouble() - chainage) < precision;
}

QString NumberAt(const QString& nr, double chainage) {
    const auto found = ChainageIn(nr);
    if (!found.hasMatch()) return nr;
    return ChainageText(chainage, found.hasCaptured(1)) + nr.mid(found.capturedLength());
}

QString WithoutMainPoint(QString nr) {
    for (const QStringView mainPoint : kSuffixes) nr.remove(mainPoint.toString());
    return nr;
}

}  // namespace fieldor
