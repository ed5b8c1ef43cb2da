#pragma once
#include <algorithm>
#include <cmath>
#include <vector>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/sketch/model/TerrainRect.h"

namespace fieldor::terrain {

// Metres, in X and in Y.
constexpr double kSamePlace = 1e-4;
constexpr double kSameStake = 0.05;  // when it was measured twice

inline bool IsAt(PointXY a, PointXY b, double tolerance = kSamePlace) {
    return std::abs(a.X - b.X) <= tolerance && std::abs(a.Y - b.Y) <= tolerance;
}

// Numbered points and segments in a grid of cells. A search names all that come within kSamePlace, some of them more
// than once, and a few others. What lies beyond the extent is found too, only not as quickly.
class PlanIndex {
public:
    PlanIndex(const TerrainRect& extent, size_t expected) {
        if (!extent.Empty()) {
            fCorner = {extent.minx, extent.miny};
            const double count = double(expected) + 1, longer = std::max(extent.Height(), extent.Width());
            fCell = std::max({std::sqrt(extent.Height() * extent.Width() / count), longer / count, 0.01});
            fRows = int(extent.Height() / fCell) + 1;
            fColumns = int(extent.Width() / fCell) + 1;
        }
        fFirst.assign(size_t(fRows) * fColumns, kEnd);
    }
    double Cell() const { return fCell; }

    void Add(int id, PointXY at) { Add(id, at, at); }
    void Add(int id, PointXY from, PointXY to) {
        CellsAlong(from, to, [&](int cell) {
            fEntries.push_back({id, fFirst[cell]});
            fFirst[cell] = int(fEntries.size()) - 1;
        });
    }

    template <class Found>
    void Along(PointXY from, PointXY to, const Found& found) const {
        CellsAlong(from, to, [&](int cell) { InCell(cell, found); });
    }
    template <class Found>
    void Within(const TerrainRect& box, const Found& found) const {
        for (int row = Row(box.minx - kSamePlace); row <= Row(box.maxx + kSamePlace); ++row)
            CellsOfRow(row, box.miny, box.maxy, [&](int cell) { InCell(cell, found); });
    }

private:
    static constexpr int kEnd = -1;
    struct Entry {
        int id, next;
    };

    int Row(double x) const { return int(std::clamp((x - fCorner.X) / fCell, 0.0, fRows - 1.0)); }
    int Column(double y) const { return int(std::clamp((y - fCorner.Y) / fCell, 0.0, fColumns - 1.0)); }

    template <class Found>
    void InCell(int cell, const Found& found) const {
        for (int at = fFirst[cell]; at != kEnd; at = fEntries[at].next) found(fEntries[at].id);
    }
    template <class Take>
    void CellsOfRow(int row, double y1, double y2, const Take& take) const {
        const int last = Column(std::max(y1, y2) + kSamePlace);
        for (int column = Column(std::min(y1, y2) - kSamePlace); column <= last; ++column)
            take(row * fColumns + column);
    }
    template <class Take>
    void CellsAlong(PointXY from, PointXY to, const Take& take) const {
        if (from.X > to.X) std::swap(from, to);
        const int first = Row(from.X - kSamePlace), last = Row(to.X + kSamePlace);
        const auto yAt = [&](double x) {
            if (x <= from.X) return from.Y;
            return x >= to.X ? to.Y : from.Y + (x - from.X) / (to.X - from.X) * (to.Y - from.Y);
        };
        for (int row = first; row <= last; ++row) {
            const double south = fCorner.X + row * fCell;
            CellsOfRow(row, row == first ? from.Y : yAt(south - kSamePlace),
                       row == last ? to.Y : yAt(south + fCell + kSamePlace), take);
        }
    }

    PointXY fCorner;
    double fCell = 1;
    int fRows = 1, fColumns = 1;
    std::vector<int> fFirst;  // of each cell's entries
    std::vector<Entry> fEntries;
};

// Of the things that `place` gives the positions of, numbered as in the list.
template <class List, class Place>
PlanIndex IndexOf(const List& list, const Place& place) {
    TerrainRect extent;
    for (const auto& one : list) {
        const PointXY at = std::invoke(place, one);
        extent.Add(at.X, at.Y);
    }
    PlanIndex index(extent, list.size());
    for (int i = 0; i < int(list.size()); ++i) index.Add(i, std::invoke(place, list[i]));
    return index;
}

// The first of them within the tolerance; -1: none.
template <class List, class Place>
int FirstAt(const PlanIndex& index, const List& list, const Place& place, PointXY at, double tolerance = kSamePlace) {
    int first = -1;
    index.Within({at.X - tolerance, at.Y - tolerance, at.X + tolerance, at.Y + tolerance}, [&](int i) {
        if ((first < 0 || i < first) && IsAt(std::invoke(place, list[i]), at, tolerance)) first = i;
    });
    return first;
}

}  // namespace fieldor::terrain
