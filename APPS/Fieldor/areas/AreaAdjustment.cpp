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
    QHash<BoundarySide, int> count;
    std::vector<std::pair<const Punkt*, const Punkt*>> sides;
    for (const std::vector<Punkt>& ring : plots)
        for (size_t i = 0; i < ring.size(); ++i) {
            const Punkt &from = ring[i], &to = ring[(i + 1) % ring.size()];
            if (from.Nr != to.Nr && ++count[SideOf(from.Nr, to.Nr)] == 1) sides.emplace_back(&from, &to);
        }
    std::map<QString, Neighbours> corners;
    for (const auto& [from, to] : sides) {
        if (count[SideOf(from->Nr, to->Nr)] == 2) continue;
        corners[from->Nr].Add(*to);
        corners[to->Nr].Add(*from);
    }
    double squares = 0;
    for (const auto& [nr, neighbours] : corners) squares += std::pow(neighbours.Diagonal(), 2);
    return mp * std::sqrt(squares / 8);
}

}  // namespace fieldor
