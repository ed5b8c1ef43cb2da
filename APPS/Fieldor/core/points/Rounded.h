#pragma once
#include <algorithm>
#include <cmath>

#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/services/Setup.h"
#include "PLATFORM/data/Database.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {

class PointGivers;

// "Zaokrąglenie XY" in the list of points has moved the point with this key. Its tasks go on with it, unless somebody
// has typed its position over theirs before. Nothing in `tasks`: it has none.
void NoteRounded(platform::Database& job, std::int64_t point, const Punkt& before, const Punkt& now, int decimals,
                 PointGivers* tasks = nullptr);
// Metres by which it may lie beside what tasks have given or taken over, until it is moved. 0: it was not rounded.
double RoundingOf(platform::Database& job, const Punkt& stored);
// In all that was given, or as the list has rounded that since.
inline bool LiesStillWhereGiven(platform::Database& job, const Punkt& given, const Punkt& stored) {
    return LiesWhereGiven(given, stored, RoundingOf(job, stored));
}
// Metres: a task that has taken the point over no farther away needs no other place of it.
inline double UpToDateWithin(platform::Database& job, const Punkt& stored) {
    return std::max(0.001, RoundingOf(job, stored));
}
// The user hears of no correction that his digits don't show. A batch takes it all the same.
inline double UnseenWithin(const TSetup& setup, platform::Database& job, const Punkt& taken, const Punkt& stored) {
    const auto looksAlike = [&](double Punkt::*x) {
        return platform::RoundAsShown(taken.*x, setup.ndig) == platform::RoundAsShown(stored.*x, setup.ndig);
    };
    const bool isUnseen = !setup.RefreshPoints && looksAlike(&Punkt::X) && looksAlike(&Punkt::Y);
    return isUnseen ? std::pow(10, -setup.ndig) : UpToDateWithin(job, stored);
}

// The list of points rounds positions to centimetres or millimetres: such a unit if that has made `stored` of `exact`,
// else 0.
inline double RoundedTo(const Punkt& exact, const Punkt& stored) {
    const auto gives = [](double exact, double stored, int decimals) {
        return std::abs(platform::RoundAsShown(exact, decimals) - stored) < 1e-7;
    };
    if (kPointParts[0].Agree(exact, stored)) return 0;
    for (const int decimals : {2, 3})
        if (gives(exact.X, stored.X, decimals) && gives(exact.Y, stored.Y, decimals)) return std::pow(10, -decimals);
    return 0;
}

}  // namespace fieldor
