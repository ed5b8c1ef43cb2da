#include "COMMON/GisCommons/services/Outlines.h"

#include <algorithm>
#include <cmath>

namespace gis {
namespace {

constexpr double kCellSize = 100;
constexpr int kMostCellsAcross = 50;

int CellOf(double coordinate) { return int(std::fmax(-1e9, std::fmin(std::floor(coordinate / kCellSize), 1e9))); }

}  // namespace

bool Outline::Contains(const cad::TCadPoint3D& point) const {
    return Points.IsPointInPolygon(point) &&
           std::ranges::none_of(Enclaves, [&](const cad::TPointList& ring) { return ring.IsPointInPolygon(point); });
}

const Outline& OutlineList::Add(Outline outline) {
    if (outline.Points.Count() > 0) {
        const auto [min, max] = outline.Points.GetBoundingBox();
        const int left = CellOf(min.X), right = CellOf(max.X), bottom = CellOf(min.Y), top = CellOf(max.Y);
        if (std::max(right - left, top - bottom) > kMostCellsAcross)
            fHuge.push_back(Count());
        else
            for (int x = left; x <= right; ++x)
                for (int y = bottom; y <= top; ++y) fByCell[{x, y}].push_back(Count());
    }
    return fOutlines.emplace_back(std::move(outline));
}

int OutlineList::IndexAt(const cad::TCadPoint3D& point) const {
    const auto firstOf = [&](const std::vector<int>& indexes) {
        const auto found = std::ranges::find_if(indexes, [&](int i) { return fOutlines[i].Contains(point); });
        return found == indexes.end() ? Count() : *found;
    };
    int first = firstOf(fHuge);
    if (const auto cell = fByCell.find({CellOf(point.X), CellOf(point.Y)}); cell != fByCell.end())
        first = std::min(first, firstOf(cell->second));
    return first == Count() ? -1 : first;
}

}  // namespace gis
