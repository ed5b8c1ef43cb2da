/*
 * Averages several determinations of a point, and finds the groups of points in a list that lie
 * close enough together to be such determinations.
 */
#include "APPS/Fieldor/measurements/MeanPoint.h"

#include "APPS/Fieldor/measurements/NearPoints.h"

namespace fieldor {

std::expected<Determination, QString> MeanPoint(std::span<const Determination> points) {
    if (points.size() < 2) return std::unexpected(QStringLiteral("Za mało danych"));
    double X = 0, Y = 0, H = 0;
    // Counted apart, so that a missing height doesn't pull down the mean of the others or cost its
    // position.
    int positions = 0, heights = 0;
    for (const Determination& p : points) {
        if (p.at) X += p.at->X, Y += p.at->Y, ++positions;
        if (p.H) H += *p.H, ++heights;
    }
    Determination mean;
    if (positions > 0) mean.at = PointXY{X / positions, Y / positions};
    if (heights > 0) mean.H = H / heights;
    return mean;
}

std::vector<std::vector<Punkt>> ClosePoints(std::span<const Punkt> points, double radius) {
    const NearPoints near(points, radius);
    std::vector<bool> taken(points.size());
    std::vector<std::vector<Punkt>> groups;
    for (size_t i = 0; i < points.size(); ++i) {
        if (taken[i]) continue;
        std::vector<Punkt> group{points[i]};
        for (const size_t j : near.Around(points[i].X, points[i].Y)) {
            // Earlier points have had their turn. At 0, 0.8 and 1.6 with radius 1 the second joins
            // the first; the third reaches only the second, stays alone and is left out.
            if (j <= i || taken[j]) continue;
            group.push_back(points[j]);
            taken[j] = true;
        }
        if (group.size() > 1) groups.push_back(std::move(group));
    }
    return groups;
}

}  // namespace fieldor
