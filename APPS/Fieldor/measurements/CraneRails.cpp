/*
 * Fits straight lines to the stations of a crane track and tells from them where the rails lie and
 * how far they must be raised. FitRails goes first, as PlaceOfRails needs its line of summed
 * lengths to find a station's misclosure. Heights take a path of their own: the extremes of all
 * stations go through HighestOf into LiftOf.
 */
#include "APPS/Fieldor/measurements/CraneRails.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace fieldor {
namespace {

using Value = std::optional<double>;

double Sum(const RailStation& s) { return *s.a + *s.r + *s.b; }

// The least-squares line. Nothing when all points stand at one place.
std::optional<RailLine> FitLine(std::span<const std::pair<double, double>> points) {
    double meanX = 0, meanY = 0, Sxx = 0, Sxy = 0;
    for (const auto& [x, y] : points) {
        meanX += x / double(points.size());
        meanY += y / double(points.size());
    }
    for (const auto& [x, y] : points) {
        Sxx += (x - meanX) * (x - meanX);
        Sxy += (x - meanX) * (y - meanY);
    }
    constexpr double kOnePlace = 1e-9;
    if (Sxx < kOnePlace) return {};
    return RailLine{Sxy / Sxx, meanY - Sxy / Sxx * meanX};
}

const Value& Greater(const Value& a, const Value& b) { return a && b ? std::max(a, b) : a ? a : b; }
// An empty optional compares as less than any number, so std::min alone would let a missing value
// win.
const Value& Less(const Value& a, const Value& b) { return a && b ? std::min(a, b) : a ? a : b; }

Value Difference(const Value& a, const Value& b) { return a && b ? Value(*a - *b) : Value(); }

}  // namespace

std::expected<RailFit, QString> FitRails(std::span<const RailStation> stations) {
    const std::unexpected tooFew(QStringLiteral("Za mało pełnych pomiarów (a,r,b)"));
    std::vector<std::pair<double, double>> points;
    for (const RailStation& s : stations)
        if (s.IsComplete()) points.emplace_back(s.x, Sum(s));
    const auto between = FitLine(points);
    if (points.size() < 2 || !between) return tooFew;

    points.clear();
    double squares = 0;
    for (const RailStation& s : stations) {
        if (!s.IsComplete()) continue;
        const double v = between->At(s.x) - Sum(s);
        squares += v * v;
        // Each length takes a third of the misclosure. With a = 1, r = 10, b = 1.03 and 12.06 on
        // the line, v is 0.03 and the middle lies at 1.01 + 10.01 / 2 = 6.015.
        points.emplace_back(s.x, *s.a + v / 3 + (*s.r + v / 3) / 2);
    }
    const double n = double(points.size());
    // The second fit has the same chainages as the first, so it exists whenever that one does. Two
    // points lie exactly on their line and leave n - 2 = 0, which must not become a divisor.
    return RailFit{*between, *FitLine(points), n > 2 ? std::sqrt(squares / ((n - 2) * n)) : 0};
}

RailPlace PlaceOfRails(const RailStation& s, const RailLine& between) {
    const double L = between.At(s.x);
    RailPlace place;
    if (s.IsComplete()) place.V = L - Sum(s);
    // Stays 0 for an incomplete station, whose two lengths are then used as they are.
    const double share = place.V.value_or(0) / 3;
    if (s.a)
        place.Yl = *s.a + share;
    else if (s.r && s.b)
        place.Yl = L - *s.r - *s.b;
    if (s.b)
        place.Yp = L - *s.b - share;
    else if (s.r && s.a)
        place.Yp = *s.a + *s.r;
    return place;
}

RailExtremes ExtremesOf(std::span<const RailStation> stations) {
    RailExtremes e;
    for (const RailStation& s : stations)
        e = {Greater(e.MaxHl, s.Hl), Greater(e.MaxHp, s.Hp), Less(e.MinHl, s.Hl), Less(e.MinHp, s.Hp)};
    return e;
}

RailPair HighestOf(const RailExtremes& e, RailHeights kind, bool sameLevel) {
    // The higher a rail, the less is read on it.
    const bool readings = kind == RailHeights::Readings;
    const RailPair each = readings ? RailPair{e.MinHl, e.MinHp} : RailPair{e.MaxHl, e.MaxHp};
    if (!sameLevel) return each;
    const Value both = readings ? Less(each.left, each.right) : Greater(each.left, each.right);
    return {both, both};
}

RailPair LiftOf(const RailStation& s, const RailPair& highest, RailHeights kind) {
    // A reading of 1.262 where the highest point reads 1.250 gives a lift of 0.012.
    if (kind == RailHeights::Readings) return {Difference(s.Hl, highest.left), Difference(s.Hp, highest.right)};
    return {Difference(highest.left, s.Hl), Difference(highest.right, s.Hp)};
}

}  // namespace fieldor
