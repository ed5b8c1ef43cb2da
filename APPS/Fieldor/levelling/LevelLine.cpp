#include "APPS/Fieldor/levelling/LevelLine.h"

#include "APPS/Fieldor/core/geometry/Misclosure.h"

namespace fieldor {

int CountStations(const LevelSights& sights) {
    return int(std::ranges::count_if(sights, [](const auto& sight) { return sight && sight->ahead; }));
}

double LineDifference(const LevelSights& sights) {
    double sum = 0;
    for (const auto& sight : sights)
        if (sight && sight->ahead) sum += sight->dH;
    return sum;
}

std::vector<double> SpreadMisclosure(int stations, double misclosure, int ndigh) {
    return DistributeMisclosure(stations, misclosure, SplitCorrectionH(stations, misclosure, ndigh));
}

std::vector<std::optional<double>> LineHeights(double start, const LevelSights& sights,
                                               const std::vector<double>& corrections) {
    std::vector<double> points{start};  // of the line itself: station i stands between points i and i + 1
    for (const auto& sight : sights)
        if (sight && sight->ahead)
            points.push_back(points.back() + sight->dH + (corrections.empty() ? 0 : corrections[sight->station]));

    std::vector<std::optional<double>> heights;
    for (const auto& sight : sights)
        if (!sight)
            heights.emplace_back();
        else
            heights.push_back(sight->ahead ? points[sight->station + 1] : points[sight->station] + sight->dH);
    return heights;
}

}  // namespace fieldor
