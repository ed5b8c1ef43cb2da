#include "APPS/Fieldor/core/points/PointLayers.h"

namespace fieldor {

// Also where the clock of another computer was ahead.
static std::int64_t LayerAbove(std::int64_t highest) { return std::max(NewLayer(), highest + 1); }

PointLayers::PointLayers(std::int64_t point, const Punkt& stored, const Share& own, std::vector<Share> others,
                         double rounding)
    : fPoint(point), fStored(stored), fOwn(own), fOthers(std::move(others)), fRounding(rounding) {
    for (const size_t i : {kPartXY, kPartH}) {
        if (!kPointParts[i].IsIn(fOwn)) fOwn.layers[i] = 0;
        Guess(i);
        LeaveOutCleared(i);
    }
    std::erase_if(fOthers, KnowsNothing);
    const bool isAlone = std::ranges::all_of(fOthers, &Share::isGone);
    for (const size_t i : {kPartXY, kPartH}) Find(i);
    if (!KnowsNothing(fFound)) fOthers.push_back(fFound);
    const bool isOnlyLevelled = !kPointParts[kPartXY].IsIn(fOwn) && kPointParts[kPartXY].IsIn(fStored);
    fIsMadeAlone = isAlone && !isOnlyLevelled && (own.layers != Layers() || IsOwn(kPartXY) || IsOwn(kPartH));
}

// Those in the layer that know the part, behind `with`. Nothing else of the mean counts.
std::vector<Punkt> PointLayers::In(size_t i, std::int64_t layer, const Punkt& with) const {
    const PointPart& part = kPointParts[i];
    std::vector<Punkt> points;
    if (part.IsIn(with)) points.push_back(with);
    for (const Share& other : fOthers)
        if (other.layers[i] == layer && part.IsIn(other)) points.push_back(other);
    return points;
}

Punkt PointLayers::MeanOf(size_t i, std::int64_t layer, const Punkt& with) const {
    const std::vector<Punkt> points = In(i, layer, with);
    Punkt mean;
    for (const Punkt& p : points) {
        mean.X += p.X / double(points.size());
        mean.Y += p.Y / double(points.size());
        mean.H += p.H / double(points.size());
        mean.kod = p.kod;
    }
    return mean;
}

std::int64_t PointLayers::Highest(size_t i) const {
    std::int64_t highest = 0;
    for (const Share& other : fOthers)
        if (other.layers[i] != 0 && kPointParts[i].IsIn(other) && (highest == 0 || other.layers[i] > highest))
            highest = other.layers[i];
    return highest;
}

std::int64_t PointLayers::HighestWithOwn(size_t i) const {
    const std::int64_t others = Highest(i), own = fOwn.layers[i];
    return others == 0 || (own != 0 && own > others) ? own : others;
}

bool PointLayers::GivesStored(size_t i, std::int64_t layer) const {
    return layer != 0 && kPointParts[i].IsAt(Last(i, layer), fStored, fRounding);
}

// As the result and others have given it last.
Punkt PointLayers::Last(size_t i, std::int64_t layer) const {
    return MeanOf(i, layer, fOwn.layers[i] == layer ? Punkt(fOwn) : Punkt());
}

// Rows of older versions don't know their layers. They have fed the point with the others, or one of them has given it,
// or else they have only checked it. Where all give the same there is no mean: the point follows who gives it now.
void PointLayers::Guess(size_t i) {
    const PointPart& part = kPointParts[i];
    std::vector<Share*> unknown;
    for (Share& other : fOthers) unknown.push_back(&other);
    unknown.push_back(&fOwn);
    std::erase_if(unknown, [&](const Share* share) { return share->layers[i] != 0 || !part.IsIn(*share); });
    if (unknown.empty()) return;
    const std::int64_t highest = HighestWithOwn(i), layer = highest != 0 ? highest : NewLayer();
    const bool isKnown = GivesStored(i, highest);
    const auto givesStored = [&](const Share* share) { return part.IsAt(*share, fStored, fRounding); };
    for (Share* share : unknown) share->layers[i] = layer;
    if (!std::ranges::all_of(unknown, givesStored) && GivesStored(i, layer)) return;
    for (Share* share : unknown) share->layers[i] = !isKnown && givesStored(share) ? LayerAbove(highest) : -NewLayer();
}

// A cleared reading counts only as long as the point lies there: it never comes back as that has made it. Nor does what
// was given in another job.
void PointLayers::LeaveOutCleared(size_t i) {
    const std::int64_t highest = HighestWithOwn(i), there = GivesStored(i, highest) ? highest : 0;
    for (Share& other : fOthers)
        if ((other.isCleared || other.isCopied) && other.layers[i] != there) kPointParts[i].Clear(other);
}

// Others have put there what the highest layer doesn't give, even if a lower one does.
void PointLayers::Find(size_t i) {
    const std::int64_t highest = HighestWithOwn(i);
    if (!kPointParts[i].IsIn(fStored)) {  // somebody has taken it out, or left it out
        if (highest > 0 && highest == fOwn.layers[i]) fThere[i] = highest;
    } else if (GivesStored(i, highest)) {
        fThere[i] = highest;
    } else {
        kPointParts[i].Copy(fStored, fFound);
        fFound.kod = fStored.kod;
        fThere[i] = fFound.layers[i] = LayerAbove(highest);
    }
}

Renewal PointLayers::Renew(const Punkt& now) const {
    Renewal renewal{now};
    const Punkt without = Without();
    const bool isElsewhere = !IsOwn(kPartXY) && LieApart(now, fStored) && !MayBeOne(now, fStored);
    for (const size_t i : {kPartXY, kPartH}) {
        const PointPart& part = kPointParts[i];
        if (IsOwn(i)) {
            const Punkt place = part.IsIn(now) ? MeanOf(i, fThere[i], now) : without;
            const bool staysRounded = part.IsAt(place, fStored, fRounding);
            part.Copy(staysRounded ? fStored : place, renewal.point);
            renewal.isOwn = true;
        } else if (part.IsIn(fStored) || part.IsIn(fOwn)) {
            part.Clear(renewal.point);
            if (!part.IsIn(now) || part.Agree(fStored, now)) continue;
            renewal.isChanged = true;
            renewal.isLeftOut |= !part.IsIn(fStored);
            const bool isConfirmed = IsOwn(kPartXY) && part.Agree(fStored, now, PointPart::kConfirmed);
            // What a batch has left stays news only as long as it lies apart.
            const bool wasLeft = fOwn.isNews && !part.Agree(fStored, now, PointPart::kConfirmed);
            renewal.isNews |= !isConfirmed && (wasLeft || !part.Agree(fOwn, now));
            // A levelled height that another task has written over was the better one.
            const bool isLevelled = fOwn.layers[i] > 0 && !kPointParts[kPartXY].IsIn(fOwn) && !part.IsIn(fFound);
            renewal.isApart |= !part.Agree(fStored, now, isLevelled ? PointPart::kConfirmed : PointPart::kApart);
        } else if (i == kPartH && isElsewhere) {
            part.Clear(renewal.point);
        } else {
            renewal.addsPart |= part.IsIn(now);
        }
    }
    return renewal;
}

Punkt PointLayers::MeanWith(const Punkt& now) const {
    Punkt mean = now;
    for (const size_t i : {kPartXY, kPartH})
        if (kPointParts[i].IsIn(now)) kPointParts[i].Copy(MeanOf(i, fThere[i], now), mean);
    return mean;
}

Punkt PointLayers::Others() const {
    Punkt others;
    for (const size_t i : {kPartXY, kPartH})
        if (IsOwn(i)) kPointParts[i].Copy(MeanOf(i, fThere[i], {}), others);
    return others;
}

PointLayers::Odd PointLayers::OddIn(const Punkt& mean, const Punkt& now) const {
    Odd odd{.one = now};
    for (const size_t i : {kPartXY, kPartH}) {
        const PointPart& part = kPointParts[i];
        const std::vector<Punkt> points = In(i, fThere[i], now);
        if (!part.IsIn(mean) || !part.IsIn(now) || points.size() < 2) continue;
        const Punkt middle = MeanOf(i, fThere[i], now);
        const auto off = [&](const Punkt& p) {
            return std::hypot(p.*part.first - middle.*part.first, p.*part.second - middle.*part.second);
        };
        for (const Punkt& p : points)
            if (off(p) > off(odd.one) + PointPart::kSame) part.Copy(p, odd.one);
        for (const auto x : {part.first, part.second})
            odd.others.*x = middle.*x + (middle.*x - odd.one.*x) / double(points.size() - 1);
    }
    return odd;
}

// Only what rows give has a number.
bool PointLayers::IsOfOthers(size_t i) const {
    return std::ranges::any_of(fOthers, [&](const Share& other) {
        return !other.Nr.isEmpty() && other.layers[i] == fThere[i] && kPointParts[i].IsIn(other);
    });
}

bool PointLayers::IsOfDeleted(size_t i) const {
    return std::ranges::any_of(fOthers, [&](const Share& other) {
        return other.isDeleted && other.layers[i] == fThere[i] && kPointParts[i].IsIn(other);
    });
}

Punkt PointLayers::Without() const {
    Punkt point = fStored;
    for (const size_t i : {kPartH, kPartXY}) {  // the code is that of the position, if there is one
        if (!IsOwn(i)) continue;
        const Punkt next = MeanOf(i, Highest(i), {});
        kPointParts[i].Copy(next, point);
        if (fStored.kod == fOwn.kod && kPointParts[i].IsIn(next)) point.kod = next.kod;
    }
    return point;
}

std::vector<Punkt> PointLayers::MembersWithout(size_t i) const {
    return IsOwn(i) ? In(i, Highest(i), {}) : std::vector{fStored};
}

Punkt PointLayers::WithoutOwn(Punkt point) const {
    for (const size_t i : {kPartXY, kPartH})
        if (IsOwn(i)) kPointParts[i].Clear(point);
    return point;
}

Punkt PointLayers::Formerly() const {
    Punkt point{fStored.Nr};
    for (const size_t i : {kPartH, kPartXY}) {
        const Punkt last = Last(i, HighestWithOwn(i));
        kPointParts[i].Copy(last, point);
        if (kPointParts[i].IsIn(last)) point.kod = last.kod;
    }
    return point;
}

Layers PointLayers::After(const Punkt& given, const Punkt& written, bool joins) const {
    Layers layers{};
    for (const size_t i : {kPartXY, kPartH}) {
        const PointPart& part = kPointParts[i];
        if (!part.IsIn(given)) continue;
        const bool isWritten = part.IsIn(written), isMean = isWritten && (joins || !part.Agree(written, given));
        if (isMean && fThere[i] != 0)
            layers[i] = fThere[i];
        else if (isWritten)
            layers[i] = LayerAbove(HighestWithOwn(i));
        else
            layers[i] = fOwn.layers[i] != 0 ? fOwn.layers[i] : -NewLayer();
    }
    return layers;
}

bool PointLayers::TakePlaceOfGone(size_t from, bool ofDeleted) {
    const std::vector<Share> before = fOthers;
    for (Share& other : fOthers)
        for (size_t i = from; i < std::size(fThere); ++i)
            if (other.isGone) kPointParts[i].Clear(other);
    const auto isKnown = [&](const Share& other) {  // or else its row settles that
        return other.Nr.isEmpty() && kPointParts[from].IsIn(other) && other.layers[from] == HighestWithOwn(from);
    };
    const bool goesBack = fOwn.layers[from] != 0 && std::ranges::any_of(fOthers, isKnown);
    if (!ofDeleted && !goesBack && std::ranges::any_of(before, &Share::isDeleted)) {
        fOthers = before;
        return false;
    }
    bool any = false;
    for (size_t i = from; i < std::size(fThere); ++i) {
        bool isFree = false;
        for (const Share& other : before) {
            if (!other.isGone || !kPointParts[i].IsIn(other)) continue;
            isFree = isFree || other.layers[i] == fThere[i];
            any = true;
        }
        if (!isFree) continue;
        if (const std::int64_t highest = HighestWithOwn(i); fOwn.layers[i] != 0 && highest > 0) {
            fThere[i] = highest;
            kPointParts[i].Copy(Last(i, highest), fStored);
        } else {
            fOwn.layers[i] = fThere[i];
        }
    }
    std::erase_if(fOthers, KnowsNothing);
    return any;
}

bool PointLayers::LeaveToEarlier() {
    const Layers before = fOwn.layers;
    for (const Share& other : fOthers)
        for (const size_t i : {kPartXY, kPartH})
            if (other.isEarlier && kPointParts[i].IsIn(other) && kPointParts[i].Agree(other, fOwn)) fOwn.layers[i] = 0;
    return fOwn.layers != before;
}

}  // namespace fieldor
