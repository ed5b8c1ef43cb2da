/*
 * Intersects two lines given by their fields, and finds the offset at which a line would pass
 * through a given point.
 */
#include "APPS/Fieldor/measurements/LineCrossing.h"

namespace fieldor {

std::expected<PointXY, QString> CrossLines(const TSetup& setup, const LineFields& base, const LineFields& cutting) {
    const auto a = LineFromFields(setup, base);
    if (!a) return std::unexpected(a.error());
    const auto b = LineFromFields(setup, cutting);
    if (!b) return std::unexpected(b.error());
    const auto point = LineIntersection(a->X, a->Y, a->azimuth, b->X, b->Y, b->azimuth);
    if (!point) return std::unexpected(QStringLiteral("Brak punktu przecięcia"));
    return *point;
}

std::expected<double, QString> OffsetThrough(const TSetup& setup, LineFields line, PointXY point) {
    // The offset already entered must not count, or the result would be only the rest that is
    // missing from it.
    line.offset = 0;
    const auto straight = LineFromFields(setup, line);
    if (!straight) return std::unexpected(straight.error());
    const double az = straight->azimuth.Radians();
    // The part of the way to the point that runs across the line: at azimuth 0 a point with Y
    // greater by 5 gives +5.
    const double right = (point.Y - straight->Y) * std::cos(az) - (point.X - straight->X) * std::sin(az);
    return GridToGroundDist(setup, right, straight->X, straight->Y);
}

}  // namespace fieldor
