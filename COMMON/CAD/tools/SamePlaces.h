#pragma once
#include <cstdint>
#include <utility>
#include <vector>

#include "COMMON/CAD/geometry/Cells.h"

namespace cad {

// Finds among many places those that may be the same within the tolerance. Places count from 0 as they were given; a
// group keeps apart what is not to be compared.
class SamePlaces {
public:
    struct Place {
        TCadPoint3D Point;
        int Group = 0;
    };
    explicit SamePlaces(const std::vector<Place>& places);

    // The first near `place` that `matches(i)`, or -1. What it is asked about lies near, but maybe not near enough, and
    // may be of another group.
    template <class Matches>
    int First(const Place& place, Matches&& matches) const {
        int first = -1;
        Cell::ForEachNear(place.Point, [&](const Cell& near) {
            const std::uint64_t cell = near.Key(place.Group);
            for (auto i = LowerBound(cell); i != fCells.end() && i->first == cell; ++i) {
                if (first >= 0 && i->second >= first) return;
                if (matches(i->second)) first = i->second;
            }
        });
        return first;
    }

private:
    using Cells = std::vector<std::pair<std::uint64_t, int>>;  // in order

    Cells::const_iterator LowerBound(std::uint64_t cell) const;

    Cells fCells;
};

}  // namespace cad
