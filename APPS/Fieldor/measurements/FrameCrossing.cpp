/*
 * Intersects a line with the four sides of an upright rectangle, each taken as endless, and keeps
 * the points that fall within the rectangle, without repeats.
 */
#include "APPS/Fieldor/measurements/FrameCrossing.h"

#include <algorithm>

namespace fieldor {
namespace {

// Coordinates of millions of metres leave crossings this uncertain: one at a corner must neither slip past both sides
// nor count as two.
constexpr double kRounding = 1e-6, kSamePlace = 1e-5;

bool Between(double from, double value, double to) { return value >= from - kRounding && value <= to + kRounding; }

}  // namespace

std::expected<std::vector<PointXY>, QString> CrossFrame(const TSetup& setup, const std::optional<PointXY>& corner1,
                                                        const std::optional<PointXY>& corner2, const LineFields& line) {
    const auto straight = LineFromFields(setup, line);
    if (!straight) return std::unexpected(straight.error());
    if (!corner1 || !corner2) return std::unexpected(QStringLiteral("Za mało danych"));
    const auto [Xmin, Xmax] = std::minmax({corner1->X, corner2->X});
    const auto [Ymin, Ymax] = std::minmax({corner1->Y, corner2->Y});
    const Angle north, east = Angle::FromGon(100);
    // Each side is given by one of its corners and the direction in which it runs, with X growing
    // to the north. The order here becomes the order of the result.
    const struct {
        double X, Y;
        Angle along;
    } sides[] = {{Xmax, Ymin, east}, {Xmin, Ymin, north}, {Xmin, Ymin, east}, {Xmin, Ymax, north}};

    std::vector<PointXY> crossings;
    for (const auto& side : sides) {
        const auto point = LineIntersection(side.X, side.Y, side.along, straight->X, straight->Y, straight->azimuth);
        if (!point || !Between(Xmin, point->X, Xmax) || !Between(Ymin, point->Y, Ymax)) continue;
        const bool known = std::ranges::any_of(
            crossings, [&](const PointXY& other) { return DistXY(other.X, other.Y, point->X, point->Y) < kSamePlace; });
        // At a corner two sides give the same point. The diagonal of a frame from (0, 0) to (100,
        // 100) yields (100, 100), (0, 0), (0, 0) and (100, 100), of which the first two stay.
        if (!known) crossings.push_back(*point);
    }
    if (crossings.empty()) return std::unexpected(QStringLiteral("Brak punktu przecięcia"));
    return crossings;
}

}  // namespace fieldor
