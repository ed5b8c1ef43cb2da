#pragma once
#include <cmath>
#include <cstdint>

#include "COMMON/CAD/geometry/CadPoint.h"

// The plane in cells of a millimetre, to find the places that are the same within the tolerance.
namespace cad {

// A difference of exactly the tolerance still counts as none, whatever rounding makes of it.
inline constexpr double kSamePointReach = kSamePointTolerance + 1e-8;

// Beyond this a coordinate is damage or the mark of an empty one (1e20), and no place on a map.
inline bool IsOnMap(double coordinate) { return std::abs(coordinate) < 1e12; }
inline bool IsOnMap(const TCadPoint3D& p) { return IsOnMap(p.X) && IsOnMap(p.Y); }

struct Cell {
    std::int64_t X, Y;

    static Cell Of(double x, double y) { return {Number(x), Number(y)}; }
    std::uint64_t Key(int group = 0) const {
        constexpr std::uint64_t kMix = 0x9E3779B97F4A7C15u;
        return (std::uint64_t(X) * kMix + std::uint64_t(Y)) * kMix + std::uint64_t(group);
    }

    // One to four cells.
    template <class Visit>
    static void ForEachNear(const TCadPoint3D& p, Visit&& visit) {
        const Cell first = Of(p.X - kSamePointReach, p.Y - kSamePointReach);
        const Cell last = Of(p.X + kSamePointReach, p.Y + kSamePointReach);
        visit(first);
        if (last.Y != first.Y) visit(Cell{first.X, last.Y});
        if (last.X != first.X) visit(Cell{last.X, first.Y});
        if (last.X != first.X && last.Y != first.Y) visit(last);
    }

private:
    static std::int64_t Number(double coordinate) {
        return IsOnMap(coordinate) ? std::int64_t(std::floor(coordinate / 0.001)) : INT64_MAX;
    }
};

}  // namespace cad
