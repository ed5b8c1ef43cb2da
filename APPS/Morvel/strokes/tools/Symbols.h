#pragma once
#include <QString>
#include <vector>

#include "COMMON/CAD/geometry/CadPoint.h"

// Symbols and labels at points that the user clicks. The commands give 1 when they placed something, and leave the
// host's active angle at 0. `offset` is in degrees.
namespace morvel {

struct TurnedPlace {
    cad::TCadPoint3D point;
    double angle;  // as the host's active angle: degrees, clockwise
};
// Both ends of each segment, each looking along it.
std::vector<TurnedPlace> SegmentEnds(cad::Vertices line, double offset);

int PlaceSymbolsAtPickedSegmentEnds(const QString& symbol, double scale, double offset);
int PlaceSymbolsAtPolylineSegmentEnds(const QString& prompt, const QString& symbol, double scale, double offset);
// Evenly between the clicks; it asks how many, and proposes the number that keeps the last spacing.
int PlaceSymbolRow(const QString& symbol, bool rotate, double scale);
int LabelGridCrossCoordinates();

QString CoordinateLabel(double coordinate);  // to a centimetre, without trailing zeros

}  // namespace morvel
