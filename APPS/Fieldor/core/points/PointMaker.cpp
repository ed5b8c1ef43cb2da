#include "APPS/Fieldor/core/points/PointMaker.h"

#include <algorithm>
#include <cmath>

#include "APPS/Fieldor/core/data/KeptState.h"

namespace fieldor {
namespace {

constexpr char kPoints[] = "points";
constexpr double kSame = 1e-6;  // metres

// A position, or a height.
struct Part {
    double Punkt::*first, Punkt::*second;

    bool IsIn(const Punkt& p) const { return p.*first != 0 || p.*second != 0; }
    bool Agree(const Punkt& a, const Punkt& b) const {
        return std::abs(a.*first - b.*first) < kSame && std::abs(a.*second - b.*second) < kSame;
    }
};
constexpr Part kParts[] = {{&Punkt::X, &Punkt::Y}, {&Punkt::H, &Punkt::H}};

}  // namespace

Punkt PointMaker::Given(const QString& nr) const {
    const QVariantList given = StateOf(*row, kPoints).toMap().value(result).toList();
    if (!given.mid(3).contains(nr)) return {};
    return {{}, given.value(0).toDouble(), given.value(1).toDouble(), given.value(2).toDouble()};
}

// Not every task takes over the number that the point was stored under.
void PointMaker::Keep(const Punkt& given, const QString& storedAs) const {
    QVariantMap points = StateOf(*row, kPoints).toMap();
    points[result] = QVariantList{given.X, given.Y, given.H, given.Nr, storedAs};
    SetStateOf(*row, kPoints, points);
}

bool KnowsNothing(const Punkt& point) {
    return std::ranges::none_of(kParts, [&](const Part& part) { return part.IsIn(point); });
}

bool LiesWhereGiven(const Punkt& given, const Punkt& stored) {
    return std::ranges::all_of(kParts, [&](const Part& p) { return !p.IsIn(given) || p.Agree(given, stored); });
}

Renewal Renew(const Punkt& before, const Punkt& old, const Punkt& now) {
    Renewal renewal{now};
    for (const Part& part : kParts) {
        if (!part.IsIn(now)) continue;
        if (part.IsIn(before) && part.Agree(before, old)) {
            renewal.isOwn = true;
        } else if (part.IsIn(old) && !part.Agree(old, now)) {
            renewal.isChanged = true;
            renewal.isNews |= !part.Agree(before, now);
            renewal.point.*part.first = renewal.point.*part.second = 0;
        }
    }
    return renewal;
}

}  // namespace fieldor
