/*
 * Intersects the line through points 1 and 2 with the one through points 3 and 4, or returns a
 * word for the user.
 */
#include "APPS/Fieldor/measurements/ColumnAxis.h"

#include <algorithm>

namespace fieldor {

std::expected<PointXY, QString> ColumnAxis(const std::array<std::optional<PointXY>, 4>& points) {
    if (!std::ranges::all_of(points, &std::optional<PointXY>::has_value))
        return std::unexpected(QStringLiteral("Za mało danych"));
    const auto& [a, b, c, d] = points;
    // Two equal points define no direction, so the azimuths below would mean nothing.
    if (DistXY(a->X, a->Y, b->X, b->Y) == 0 || DistXY(c->X, c->Y, d->X, d->Y) == 0)
        return std::unexpected(QStringLiteral("Punkty pokrywają się"));
    const auto axis =
        LineIntersection(a->X, a->Y, AzimuthXY(a->X, a->Y, b->X, b->Y), c->X, c->Y, AzimuthXY(c->X, c->Y, d->X, d->Y));
    if (!axis) return std::unexpected(QStringLiteral("Brak punktu przecięcia"));
    return *axis;
}

}  // namespace fieldor
