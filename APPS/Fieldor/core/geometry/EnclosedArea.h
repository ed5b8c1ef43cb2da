#pragma once
#include <algorithm>

#include "APPS/Fieldor/core/geometry/Plane.h"

namespace fieldor {

// Of a boundary in the plane that goes on to its enclaves and further parts, whichever way it walks round them.
double EnclosedArea(std::span<const PointXY> ring);
double EnclosedArea(std::span<const Punkt> ring);
// On the ground, in square metres, from coordinates rounded as they are printed.
double BoundaryArea(const TSetup& setup, std::span<const Punkt> ring);
bool Encloses(std::span<const Punkt> ring, const PointXY& point);  // on its border, either

// Pairs of boundaries of which one lies on the other, wholly or for the most part. Neighbours may share corners and
// sides. Each must have an area.
std::vector<std::pair<size_t, size_t>> FindOverlaps(std::span<const std::vector<Punkt>> rings);

// What such a boundary walks round each time before it comes back to a corner. The ways between are none.
template <typename Corner>
std::vector<std::vector<Corner>> LoopsOf(std::span<const Corner> ring) {
    std::vector<std::vector<Corner>> loops;
    std::vector<Corner> way;
    const auto walkTo = [&](const Corner& corner) {
        const auto before =
            std::ranges::find_if(way, [&](const Corner& p) { return p.X == corner.X && p.Y == corner.Y; });
        if (way.end() - before > 2) loops.emplace_back(before, way.end());
        way.erase(before, way.end());
        way.push_back(corner);
    };
    std::ranges::for_each(ring, walkTo);
    if (!ring.empty()) walkTo(ring.front());
    return loops;
}

}  // namespace fieldor
