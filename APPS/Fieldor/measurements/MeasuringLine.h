#pragma once
#include "APPS/Fieldor/core/geometry/Reductions.h"

namespace fieldor {

// A line between two known points from which others were measured, or will be set out, at right angles. Whatever is
// measured along it or across stretches as the line itself does: by its known length over the one that the terrain has.
struct MeasuringLine {
    PointXY start, end;
    double length = 0;         // in the terrain: as measured or, if it wasn't, as computed
    PointXY origin;            // where chainages are laid off: the start, or another point
    double startChainage = 0;  // of the origin
    Angle Azimuth() const { return AzimuthXY(start.X, start.Y, end.X, end.Y); }
};

struct RectangularOffset {
    double chainage = 0, offset = 0;  // metres in the terrain; to the right of the line is positive
};

PointXY PointOf(const MeasuringLine& line, const RectangularOffset& measured);
RectangularOffset OffsetOf(const MeasuringLine& line, PointXY point);

// By how much the measured length may differ from the computed one.
double AllowedLengthDifference(double length);

// "12.5+3" as it is typed into a field book: the sum of the signed terms. Nothing when one of them is no number.
std::optional<double> SumOfTerms(const QString& typed);

}  // namespace fieldor
