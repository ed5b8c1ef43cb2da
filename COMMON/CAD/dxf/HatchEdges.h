#pragma once
#include <span>

#include "COMMON/CAD/dxf/RecordStream.h"

namespace cad::dxf {

// The runs of groups that each begin with one of the code.
std::vector<std::span<const Group>> SplitAt(int code, std::span<const Group> groups);
Record RecordOf(std::span<const Group> groups);

// An arc that ends where it begins goes all round.
double SweepBetween(double startDegrees, double endDegrees);

struct Corner {
    TCadPoint3D Place;
    double Bulge = 0;  // of the segment that begins here
};

// The edges of a hatch's boundary path as one line, in the axes of the hatch. A closed one ends on its first corner.
// Arcs stay arcs, ellipses become chords and splines run through their fit points; empty when a spline has none.
std::vector<Corner> OutlineOfEdges(std::span<const Group> path);

}  // namespace cad::dxf
