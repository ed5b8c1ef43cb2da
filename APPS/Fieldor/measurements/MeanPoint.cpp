#include "APPS/Fieldor/measurements/MeanPoint.h"

#include <algorithm>
#include <cmath>
#include <map>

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
    // Points by squares as large as the radius: company stands in the same or a neighbouring one.
    using Square = std::pair<double, double>;
    const double size = std::max(radius, 0.001);
    const auto squareOf = [size](const Punkt& p) { return Square(std::floor(p.X / size), std::floor(p.Y / size)); };
    std::map<Square, std::vector<size_t>> squares;
    for (size_t i = 0; i < points.size(); ++i) squares[squareOf(points[i])].push_back(i);

    std::vector<bool> taken(points.size());
    std::vector<std::vector<Punkt>> groups;
    for (size_t i = 0; i < points.size(); ++i) {
        if (taken[i]) continue;
        std::vector<size_t> company;
        const auto [row, column] = squareOf(points[i]);
        for (const double x : {row - 1, row, row + 1})
            for (const double y : {column - 1, column, column + 1})
                if (const auto square = squares.find({x, y}); square != squares.end())
                    std::ranges::copy_if(square->second, std::back_inserter(company), [&](size_t j) {
                        return j > i && !taken[j] &&
                               std::hypot(points[j].X - points[i].X, points[j].Y - points[i].Y) <= radius;
                    });
        if (company.empty()) continue;
        std::ranges::sort(company);
        groups.push_back({points[i]});
        for (size_t j : company) {
            groups.back().push_back(points[j]);
            taken[j] = true;
        }
    }
    return groups;
}

}  // namespace fieldor
