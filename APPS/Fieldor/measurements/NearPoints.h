#pragma once
#include <map>
#include <span>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"

namespace fieldor {

// Which points lie near a place, found without looking at all of them. The points must live as long.
class NearPoints {
public:
    NearPoints(std::span<const Punkt> points, double radius);
    std::vector<size_t> Around(double X, double Y) const;  // places in the list, in its order; the radius belongs to it

private:
    // By squares as large as the radius: what is near stands in the same or a neighbouring one.
    using Square = std::pair<double, double>;
    Square SquareOf(double X, double Y) const;

    std::span<const Punkt> fPoints;
    double fRadius, fSize;
    std::map<Square, std::vector<size_t>> fSquares;
};

}  // namespace fieldor
