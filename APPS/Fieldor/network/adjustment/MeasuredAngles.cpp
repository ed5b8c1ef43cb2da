#include "APPS/Fieldor/network/adjustment/MeasuredAngles.h"

#include <algorithm>

namespace fieldor {

using Bundle = MeasuredAngles::Bundle;

const Angle* Bundle::To(const QString& target) const {
    const auto found = std::ranges::find(rays, target, &std::pair<QString, Angle>::first);
    return found == rays.end() ? nullptr : &found->second;
}

MeasuredAngles::MeasuredAngles(const PlaneObservations& observations) {
    for (const AngleObs& a : observations.angles) AddAngleLink(a.station, a.left, a.right, a.angle);
    for (const DirectionSet& set : observations.sets) {
        const DirectionObs* first = nullptr;
        for (const DirectionObs& d : set.directions) {
            if (!d.dir) continue;
            if (first)
                AddAngleLink(set.nr, first->target, d.target, FullCircle(*d.dir - *first->dir));
            else
                first = &d;
        }
    }
}

static Bundle* WithRayTo(std::vector<Bundle>& bundles, const QString& target) {
    const auto found = std::ranges::find_if(bundles, [&](const Bundle& b) { return b.To(target); });
    return found == bundles.end() ? nullptr : &*found;
}

void MeasuredAngles::AddAngleLink(const QString& station, const QString& left, const QString& right, Angle angle) {
    if (left == right) return;  // the horizon was closed
    if (!fIndex.contains(station)) {
        fIndex[station] = fStations.size();
        fStations.emplace_back();
    }
    auto& [bundles, links] = fStations[fIndex[station]];
    links.push_back(fLinks.size());
    fLinks.push_back({station, left, right, angle});

    if (!WithRayTo(bundles, left) && !WithRayTo(bundles, right)) bundles.push_back({station, {{left, Angle()}}});
    Bundle *a = WithRayTo(bundles, left), *b = WithRayTo(bundles, right);
    if (a == b) return;
    if (!b) return a->rays.push_back({right, *a->To(left) + angle}), void();
    if (!a) return b->rays.push_back({left, *b->To(right) - angle}), void();
    const Angle turn = *a->To(left) + angle - *b->To(right);
    for (const auto& [target, direction] : b->rays) a->rays.push_back({target, direction + turn});
    bundles.erase(bundles.begin() + (b - bundles.data()));
}

std::optional<Angle> MeasuredAngles::AngleBetween(const QString& station, const QString& left,
                                                  const QString& right) const {
    const auto at = fIndex.constFind(station);
    if (at == fIndex.constEnd()) return {};
    const auto& [bundles, links] = fStations[*at];
    for (size_t i : links) {
        const Link& link = fLinks[i];
        if (link.left == left && link.right == right) return FullCircle(link.angle);
        if (link.left == right && link.right == left) return FullCircle(-link.angle);
    }
    for (const Bundle& bundle : bundles) {
        const Angle *a = bundle.To(left), *b = bundle.To(right);
        if (a && b) return FullCircle(*b - *a);
    }
    return {};
}

std::vector<Bundle> MeasuredAngles::Bundles() const {
    std::vector<Bundle> all;
    for (const Station& station : fStations) all.insert(all.end(), station.bundles.begin(), station.bundles.end());
    return all;
}

}  // namespace fieldor
