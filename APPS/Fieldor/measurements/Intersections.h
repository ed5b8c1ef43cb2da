#pragma once
#include <expected>

#include "APPS/Fieldor/core/geometry/Estimators.h"

// A new point from two or three known ones and what was measured there or at the new point. The options tell how
// lengths are reduced and how exactly is measured. All fail with a word for the user.
namespace fieldor {

struct NewPoint {
    PointXY point;
    std::optional<double> mp;        // its standard error, where the measurements tell it
    std::optional<PointXY> other{};  // fits the measurements too
};
using NewPointResult = std::expected<NewPoint, QString>;

// The known points as the new one sees them.
struct BasePoints {
    std::optional<PointXY> left, right;
};

// From both distances.
NewPointResult LinearIntersection(const TSetup& setup, const BasePoints& base, double toLeft, double toRight);

// From the angles measured at the known points, clockwise: at the left one from the new point to the right one, at the
// right one from the left one to the new point. Seen from the left point, the new one lies left of the other.
NewPointResult AngularIntersection(const TSetup& setup, const BasePoints& base, std::optional<double> atLeft,
                                   std::optional<double> atRight);
// The same for angles that are measured. Nothing when the sights don't meet.
std::optional<PointXY> CrossSights(const PointXY& left, const PointXY& right, Angle atLeft, Angle atRight);

// From the angle at the new point and one distance from there. Of two possible points it is the one farther from the
// other known point. The distance to the nearer known point leaves no other.
NewPointResult SideIntersection(const TSetup& setup, const BasePoints& base, double angle, double distance,
                                bool toRight);

// From the directions that the new point reads to three known ones.
NewPointResult ResectedPoint(const TSetup& setup, const std::array<std::optional<PointXY>, 3>& points,
                             const std::array<std::optional<double>, 3>& directions);

// From both distances and the angle between them, adjusted.
struct CombinedSights {
    double toLeft, toRight;
    std::optional<double> leftDirection, rightDirection;
    double distanceError, angleError;
};
struct CombinedPoint {
    PointXY point;
    double mx, my;
    double mp() const { return std::hypot(mx, my); }
};
std::expected<CombinedPoint, QString> CombinedIntersection(const TSetup& setup, const BasePoints& base,
                                                           const CombinedSights& sights);
// Clockwise from the left point to the right one.
Angle AngleBetween(const TSetup& setup, const CombinedSights& sights);

}  // namespace fieldor
