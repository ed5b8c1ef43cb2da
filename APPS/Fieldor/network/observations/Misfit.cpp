#include "APPS/Fieldor/network/observations/Misfit.h"

#include <cmath>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"

namespace fieldor {
namespace {

double Or(const std::optional<double>& own, double aPriori) { return own.value_or(0) != 0 ? *own : aPriori; }

Misfit AngleMisfit(const TSetup& setup, double measured, Angle computed, const std::optional<double>& own,
                   Angle aPriori) {
    const Angle difference = MeanAzimuth(computed, AngleToRad(setup, measured)).difference;
    return {RadToAngle(setup, computed), RadToAngle(setup, difference), Or(own, RadToAngle(setup, aPriori))};
}

}  // namespace

Misfit MisfitOf(ObservationKind kind, const ObservationRow& row, const TSetup& setup, Points& points,
                AdjustedPlaces& places) {
    const auto find = [&](const QString& nr, Punkt& point) {
        if (!points.FindPkt(nr, point)) return false;
        point = places.Of(point);
        return true;
    };
    Punkt p, q, r;
    if (kind == ObservationKind::Punkty || !find(row.Nr, p) || !find(row.Nr1, q)) return {};
    const auto against = [](double measured, double computed, double error) {
        return Misfit{computed, measured - computed, error};
    };
    if (kind == ObservationKind::DH) {
        if (!p.HasHeight() || !q.HasHeight()) return {};
        const double length = std::abs(row.H.value_or(0));  // with whose root the error grows
        return against(row.F3.value_or(0), q.H - p.H, length > 0 ? std::sqrt(length) : setup.mdh);
    }
    if (!points.IsPlaced(p) || !points.IsPlaced(q)) return {};
    switch (kind) {
        case ObservationKind::Boki: {
            const double d = GroundDistPkt(setup, p, q);
            return against(row.F2.value_or(0), d, Or(row.Y, DistanceErrorAt(setup, d)));
        }
        case ObservationKind::WektoryGPS:
            return against(std::hypot(row.F1.value_or(0), row.F2.value_or(0)), DistPkt(p, q),
                           std::hypot(row.X.value_or(0), row.Y.value_or(0)));
        case ObservationKind::Azymuty:
            return AngleMisfit(setup, row.F1.value_or(0), AzimuthPkt(p, q), row.X, AzimuthErrorAt(setup, p, q));
        default:
            break;
    }
    if (!find(row.Nr2, r) || !points.IsPlaced(r)) return {};
    const double angle = row.F1.value_or(0);
    if (angle < 0) std::swap(q, r);  // measured from the right target to the left one
    return AngleMisfit(setup, std::abs(angle), AnglePkt(p, q, r), row.X, AngleErrorAt(setup, p, q, r));
}

bool HasValue(ObservationKind kind, const ObservationRow& row) {
    switch (kind) {
        case ObservationKind::Boki:
            return row.F2 > 0;
        case ObservationKind::DH:
            return row.F3.has_value();
        case ObservationKind::WektoryGPS:
            return row.F1 && row.F2;
        default:
            return row.F1.has_value();
    }
}

}  // namespace fieldor
