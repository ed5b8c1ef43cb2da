#pragma once
#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/network/adjustment/AdjustedPlaces.h"

namespace fieldor {

enum class ObservationKind { Boki, Katy, Azymuty, Punkty, DH, WektoryGPS };

// An observation as its row holds it, angles in the job's unit.
struct ObservationRow {
    QString Nr, Nr1, Nr2;
    std::optional<double> F1, F2, F3, X, Y, H;
};
// The columns of what was measured. An azimuth stands where angles do.
namespace observation {
constexpr QStringView kAngle = u"F1", kSide = u"F2", kDx = u"F1", kDy = u"F2", kRise = u"F3";
}
bool HasValue(ObservationKind kind, const ObservationRow& row);  // false: nothing was measured

// An observation against the coordinates of its points, in the units of the row.
struct Misfit {
    std::optional<double> computed, difference;  // measured less computed. Nothing: a point isn't known
    double error = 0;                            // standard error: the row's own, or the a-priori one; 0: none
};
// `places`: of the points in the last adjustment of their network.
Misfit MisfitOf(ObservationKind kind, const ObservationRow& row, const TSetup& setup, Points& points,
                AdjustedPlaces& places);

}  // namespace fieldor
