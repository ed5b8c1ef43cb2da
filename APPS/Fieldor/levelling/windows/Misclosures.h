#pragma once
#include <span>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"

// What levelling lines and traverses lack at their known end, and whether the user spreads it over their points.
namespace fieldor {

struct Misclosure {
    const char* name;  // under which the task keeps his answer
    QString text;
    bool isOverLimit = false;
    // An older version hasn't kept the answer, but its rows tell.
    std::function<bool()> wasSpread = [] { return false; };
};

// Asks the user. Whatever is computed without him does as he did last, and says once what is over its limit or left.
bool Spreads(TaskWindow& line, const Misclosure& misclosure);
// To the millimetre there is nothing to spread.
bool ClosesInHeight(TaskWindow& line, double misclosure);
// One that is never spread.
void TellOverLimit(TaskWindow& line, const Misclosure& misclosure);

// From one of the points to the next it isn't as far as was measured: corrections were given.
template <class P>
bool AreCorrected(const std::vector<std::optional<P>>& points, std::span<const double> measured,
                  double (*step)(const P& from, const P& to)) {
    constexpr double kLeast = 0.00005;  // half of the least correction
    for (size_t i = 1; i < points.size() && i <= measured.size(); ++i)
        if (points[i - 1] && points[i] && std::abs(step(*points[i - 1], *points[i]) - measured[i - 1]) > kLeast)
            return true;
    return false;
}
inline double RiseBetween(const double& from, const double& to) { return to - from; }
inline double DistanceBetween(const PointXY& from, const PointXY& to) { return DistXY(from.X, from.Y, to.X, to.Y); }

// The user hears once that stations of the line itself have given its ends their place or height: he may have forgotten
// to enter a known point.
void TellOwnEnds(TaskWindow& line, const QStringList& ends, size_t part = kPartXY);

}  // namespace fieldor
