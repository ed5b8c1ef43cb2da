#pragma once
#include <span>
#include <vector>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/levelling/RowFault.h"

// Traverses: points that follow each other, each seen from the one before. Lengths on the map plane, metres.
namespace fieldor {

// How a traverse hangs on known points. Tasks store these numbers.
enum class TraverseTie {
    Start,       // the first point, from which a reference is seen
    BothEnds,    // the last one too, with a reference of its own
    EndPoint,    // the last side ends on a known point
    PointsOnly,  // the first point and the last one, without references
};

// What a row of the task holds. Empty is not zero.
struct TraverseRow {
    std::optional<Angle> left;  // clockwise from the point before to the next one
    std::optional<double> side, dH;
};
// Its columns in the job. The computation writes the azimuth.
namespace traverse_row {
constexpr QStringView kTurn = u"F1", kSide = u"F2", kAzimuth = u"F3", kRise = u"F4";
}

std::optional<RowFault> FindMissing(std::span<const TraverseRow> rows, TraverseTie tie, bool heights);

// The angle at a point and the side to the next one.
struct TraverseLeg {
    Angle left;
    double d;
};
using TraverseLegs = std::vector<TraverseLeg>;

struct TraversePath {
    std::vector<PointXY> points;  // one more than legs
    Angle azimuth;                // of the last side
};
// `azimuth`: in which the first point was reached.
TraversePath WalkTraverse(PointXY start, Angle azimuth, const TraverseLegs& legs);

// Short sides take more of an angular misclosure. `last`: the distance from the last point to its reference, whose
// angle takes the rest.
TraverseLegs WithAnglesCorrected(TraverseLegs legs, Angle misclosure, double last);

// Moves the points so that the last one comes to `end`, each in proportion to the way to it.
void CloseOn(PointXY end, std::vector<PointXY>& points, std::span<const double> sides);

// Turns and scales the path so that the last point comes to `end`. False: the ends coincide, there or here.
bool FitBetweenEnds(PointXY end, std::vector<PointXY>& points);

// What the heights of so many points take of a misclosure: a step more each, until it is used up. The last one takes
// all of it.
std::vector<double> HeightCorrections(int points, double misclosure, double step);

Angle AllowedAngleMisclosure(int angles, double length);
double AllowedLinearMisclosure(int sides, double length);

}  // namespace fieldor
