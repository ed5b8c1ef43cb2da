#include "COMMON/CAD/tools/SamePlaces.h"

#include <algorithm>
#include <cmath>

namespace cad {

SamePlaces::SamePlaces(const std::vector<Place>& places) {
    fCells.reserve(places.size());
    for (int i = 0; i < int(places.size()); ++i) {
        const auto& [p, group] = places[i];
        fCells.emplace_back(CellKey(Cell(p.X), Cell(p.Y), group), i);
    }
    std::ranges::sort(fCells);
}

double SamePlaces::Cell(double coordinate) { return std::floor(coordinate / 0.001); }

std::uint64_t SamePlaces::CellKey(double x, double y, int group) {
    constexpr std::uint64_t kMix = 0x9E3779B97F4A7C15u;
    return (std::uint64_t(std::int64_t(x)) * kMix + std::uint64_t(std::int64_t(y))) * kMix + std::uint64_t(group);
}

SamePlaces::Cells::const_iterator SamePlaces::LowerBound(std::uint64_t cell) const {
    return std::ranges::lower_bound(fCells, cell, {}, &Cells::value_type::first);
}

}  // namespace cad
