#pragma once
#include <algorithm>

namespace fieldor {

// A rectangle in terrain metres: X points north, Y east. Empty until something is added.
struct TerrainRect {
    double minx = 1e37, miny = 1e37, maxx = -1e37, maxy = -1e37;

    bool Empty() const { return minx > maxx; }
    double Height() const { return maxx - minx; }
    double Width() const { return maxy - miny; }
    void Add(double x, double y) {
        minx = std::min(minx, x), maxx = std::max(maxx, x);
        miny = std::min(miny, y), maxy = std::max(maxy, y);
    }
    // Without the border.
    bool Holds(double x, double y) const { return minx < x && x < maxx && miny < y && y < maxy; }
    bool Meets(const TerrainRect& other) const {
        return minx <= other.maxx && other.minx <= maxx && miny <= other.maxy && other.miny <= maxy;
    }
};

}  // namespace fieldor
