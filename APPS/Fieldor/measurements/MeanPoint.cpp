#include "APPS/Fieldor/measurements/MeanPoint.h"

#include "APPS/Fieldor/measurements/NearPoints.h"

namespace fieldor {

std::expected<Punkt, QString> MeanPoint(std::span<const Punkt> points) {
    if (points.size() < 2) return std::unexpected(QStringLiteral("Za mało danych"));
    Punkt mean;
    int heights = 0;
    for (const Punkt& p : points) {
        mean.X += p.X / points.size();
        mean.Y += p.Y / points.size();
        mean.H += p.H;
        heights += p.HasHeight();
    }
    if (heights > 0) mean.H /= heights;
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
            if (j <= i || taken[j]) continue;
            group.push_back(points[j]);
            taken[j] = true;
        }
        if (group.size() > 1) groups.push_back(std::move(group));
    }
    return groups;
}

}  // namespace fieldor
