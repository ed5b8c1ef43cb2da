#include "APPS/Fieldor/areas/AreaAdjustment.h"

#include <algorithm>
#include <map>
#include <numeric>

#include "APPS/Fieldor/areas/Boundary.h"

namespace fieldor {
namespace {

// What a plot takes of `rest` when its fair share is `share`, both in units of the last decimal: at least one unit.
std::int64_t Taken(double share, std::int64_t rest) {
    auto taken = std::int64_t(platform::RoundAsShown(share, 0));
    if (taken == 0 && share != 0) taken = share > 0 ? 1 : -1;
    return std::abs(taken) > std::abs(rest) ? rest : taken;
}

struct Neighbours {
    const Punkt *first = nullptr, *second = nullptr;
    void Add(const Punkt& p) {
        if (!first)
            first = &p;
        else if (!second && p.Nr != first->Nr)
            second = &p;
    }
    double Diagonal() const { return second ? DistPkt(*first, *second) : 0; }
};

using Side = std::pair<const Punkt*, const Punkt*>;

std::vector<Side> WithoutShared(const std::vector<Side>& sides) {
    QHash<BoundarySide, int> count;
    for (const auto& [from, to] : sides) ++count[SideOf(from->Nr, to->Nr)];
    std::vector<Side> outer;
    for (const Side& side : sides)
        if (std::exchange(count[SideOf(side.first->Nr, side.second->Nr)], 2) != 2) outer.push_back(side);
    return outer;
}

// A road has one side along several plots, and lacks their corners there.
std::vector<Side> SplitAtCorners(const std::vector<Side>& sides) {
    constexpr double kOnSide = 0.02;  // coordinates are rounded
    std::vector<const Punkt*> corners;
    for (const auto& [from, to] : sides) corners.insert(corners.end(), {from, to});
    std::ranges::sort(corners, {}, &Punkt::X);
    std::vector<Side> pieces;
    for (const auto& [from, to] : sides) {
        const auto [low, high] = std::minmax(from->X, to->X);
        std::vector<const Punkt*> between;
        for (auto p = std::ranges::lower_bound(corners, low - kOnSide, {}, &Punkt::X);
             p != corners.end() && (*p)->X <= high + kOnSide; ++p)
            if (SnapToSegment((*p)->X, (*p)->Y, from->X, from->Y, to->X, to->Y, kOnSide) &&
                DistPkt(**p, *from) > kOnSide && DistPkt(**p, *to) > kOnSide)
                between.push_back(*p);
        std::ranges::sort(between, {}, [&from](const Punkt* p) { return DistPkt(*from, *p); });
        between.push_back(to);
        const Punkt* last = from;
        for (const Punkt* p : between)
            if (p->Nr != last->Nr) pieces.emplace_back(std::exchange(last, p), p);
    }
    return pieces;
}

}  // namespace

std::vector<double> AdjustAreas(std::span<const double> areas, double total, const AreaScale& scale) {
    const double unit = std::pow(10.0, scale.decimals);
    const auto units = [&](double area) { return std::int64_t(std::llround(scale.RoundArea(area) * unit)); };
    std::vector<std::int64_t> adjusted;
    for (const double area : areas) adjusted.push_back(units(area));
    const std::int64_t sum = std::accumulate(adjusted.begin(), adjusted.end(), std::int64_t(0));
    if (sum == 0) return {areas.begin(), areas.end()};

    std::vector<size_t> order(areas.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [&](size_t i) { return adjusted[i]; });
    const std::int64_t difference = units(total) - sum;
    std::int64_t rest = difference;
    for (const size_t i : order) {
        if (rest == 0) break;
        const std::int64_t taken = Taken(double(difference) * double(adjusted[i]) / double(sum), rest);
        adjusted[i] += taken;
        rest -= taken;
    }
    adjusted[order[0]] += rest;

    std::vector<double> result;
    for (const std::int64_t area : adjusted) result.push_back(double(area) / unit);
    result[order[0]] += total - double(units(total)) / unit;  // a total with more decimals
    return result;
}

double AllowedAreaDeviation(std::span<const std::vector<Punkt>> plots, double mp) {
    std::vector<Side> sides;
    for (const std::vector<Punkt>& ring : plots)
        for (size_t i = 0; i < ring.size(); ++i) {
            const Punkt &from = ring[i], &to = ring[(i + 1) % ring.size()];
            if (from.Nr != to.Nr) sides.emplace_back(&from, &to);
        }
    std::map<QString, Neighbours> corners;
    for (const auto& [from, to] : WithoutShared(SplitAtCorners(WithoutShared(sides)))) {
        corners[from->Nr].Add(*to);
        corners[to->Nr].Add(*from);
    }
    double squares = 0;
    for (const auto& [nr, neighbours] : corners) squares += std::pow(neighbours.Diagonal(), 2);
    return mp * std::sqrt(squares / 8);
}

}  // namespace fieldor
