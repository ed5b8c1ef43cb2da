#pragma once
#include <vector>

#include "COMMON/CAD/geometry/Vectors.h"

// The strokes that fill slopes, retaining walls, stairs and ditches. Points are the drawing's: x east, y north.
namespace morvel {

using Strokes = std::vector<cad::TCadVector3D>;

enum SlopePattern {
    kPlainStrokes = 0,
    kSlopeStrokes = 1,       // long and short in turn
    kOverburdenStrokes = 2,  // long, short, long and a gap
    kDepositStrokes = 3,     // two that meet on the toe
    kDumpStrokes = 4,        // two that meet halfway, and one from there to the toe
};

// From the crest to the toe, which may run either way and lie on either side. A spacing of 0 or less follows the
// slope's width. None when a line has fewer than two vertices.
Strokes ComputeSlopeHatchLines(cad::Vertices crest, cad::Vertices toe, double spacing, int mode);

// Groups of two or three chords of the outline, slanted by 45° to the line and 11 spacings apart along it.
Strokes ComputeRetainingWallHatch(cad::Vertices outline, cad::Vertices line, bool triple, double spacing);
// One such group from one face of a wall to the other; none when the place lies beside neither.
Strokes RetainingWallStrokesAt(cad::Vertices first, cad::Vertices second, const cad::TCadPoint3D& place, bool triple,
                               double spacing);

enum StairsMode {
    kStairsAlongLine = -1,  // the caller's walking line; automatic when that gives no step
    kStairsAutomatic = 0,   // between the sides of a quadrilateral, else along the outline's centre line
    kStairsAlongFirstSide = 1,
    kStairsAlongLastSide = 2,
};
// The outline does not repeat its first point. `walkingLine` becomes the line that the steps follow.
Strokes ComputeStairsGeometry(cad::Vertices outline, int mode, double stepSpacing, cad::TCadPoint3DArray& walkingLine);
Strokes ComputeStairsSteps(cad::Vertices outline, cad::Vertices walkingLine, double stepSpacing);

// A line across two tracks wherever their axes, converging at no more than 60°, are `distance` apart.
Strokes ComputeFoulingMarks(cad::Vertices first, cad::Vertices second, double distance);

inline constexpr double kNoDitchFill = -1e20;
struct Ditch {
    cad::TCadPoint3DArray centreLine;
    Strokes chevrons;  // two strokes each, from the banks to a tip that points downstream
};
// Chevrons stand `coefficient` widths apart, or, when it is negative, that many metres.
Ditch ComputeDitch(cad::Vertices leftBank, cad::Vertices rightBank, double coefficient);

}  // namespace morvel
