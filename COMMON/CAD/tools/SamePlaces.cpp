#include "COMMON/CAD/tools/SamePlaces.h"

#include <algorithm>
#include <cmath>

namespace cad {

SamePlaces::SamePlaces(const std::vector<Place>& places) {
    fCells.reserve(places.size());
    for (int i = 0; i < int(places.size()); ++i) {
        const auto& [p, group] = places[i];
        fCells.emplace_back(Cell::Of(p.X, p.Y).Key(group), i);
    }
    std::ranges::sort(fCells);
}

SamePlaces::Cells::const_iterator SamePlaces::LowerBound(std::uint64_t cell) const {
    return std::ranges::lower_bound(fCells, cell, {}, &Cells::value_type::first);
}

}  // namespace cad
