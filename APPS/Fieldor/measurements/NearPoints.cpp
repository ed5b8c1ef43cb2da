/*
 * Sorts points into a grid of squares, so that a search around a place looks at nine squares
 * instead of the whole list.
 */
#include "APPS/Fieldor/measurements/NearPoints.h"

#include <algorithm>
#include <cmath>

namespace fieldor {

NearPoints::NearPoints(std::span<const Punkt> points, double radius)
    : fPoints(points), fRadius(radius + 1e-6), fSize(std::max(fRadius, 0.001)) {  // a place is rounded that much
    for (size_t i = 0; i < points.size(); ++i) fSquares[SquareOf(points[i].X, points[i].Y)].push_back(i);
}

NearPoints::Square NearPoints::SquareOf(double X, double Y) const {
    return {std::floor(X / fSize), std::floor(Y / fSize)};
}

std::vector<size_t> NearPoints::Around(double X, double Y) const {
    std::vector<size_t> found;
    const auto [row, column] = SquareOf(X, Y);
    for (const double x : {row - 1, row, row + 1})
        for (const double y : {column - 1, column, column + 1})
            if (const auto square = fSquares.find({x, y}); square != fSquares.end())
                std::ranges::copy_if(square->second, std::back_inserter(found), [&](size_t i) {
                    return std::hypot(fPoints[i].X - X, fPoints[i].Y - Y) <= fRadius;
                });
    // The squares are visited by place; sorting brings the indices back into the order of the
    // list, which ClosePoints passes on to its groups.
    std::ranges::sort(found);
    return found;
}

}  // namespace fieldor
