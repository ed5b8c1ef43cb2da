#pragma once
#include <QPoint>
#include <optional>
#include <span>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/core/points/Punkt.h"

// Plane surveying: X points north, Y east, metres; azimuths run clockwise from north.
namespace fieldor {

struct PointXY {
    double X = 0, Y = 0;
};

double DistXY(double X1, double Y1, double X2, double Y2);
double DistPkt(const Punkt& p1, const Punkt& p2);

// From the first point to the second, in [0, 2π); 0 when they coincide.
Angle AzimuthXY(double X1, double Y1, double X2, double Y2);
Angle AzimuthPkt(const Punkt& p1, const Punkt& p2);

// At the vertex, clockwise from the direction to A to the direction to B, in [0, 2π).
Angle AngleXY(double X0, double Y0, double XA, double YA, double XB, double YB);
Angle AnglePkt(const Punkt& vertex, const Punkt& a, const Punkt& b);

// How the azimuth of a side changes with its ends: ΔX/d² and ΔY/d². Nothing when the points coincide.
struct DirCoeff {
    double a, b;
};
std::optional<DirCoeff> DirCoeffPkt(const Punkt& p1, const Punkt& p2);

// Where two circles meet, to the left of the way from the first centre to the second. Nothing when they don't.
std::optional<PointXY> CircleCircleXY(double X1, double Y1, double R1, double X2, double Y2, double R2);

// Where two lines meet, also beyond their points. Nothing when they run parallel, in whatever direction.
std::optional<PointXY> LineIntersection(double X1, double Y1, Angle A1, double X2, double Y2, Angle A2);

// The nearest point of the segment from P1 to P2. Nothing when (X, Y) is farther than Tol from it.
std::optional<PointXY> SnapToSegment(double X, double Y, double X1, double Y1, double X2, double Y2, double Tol);

// Where the segment from P1 to P2 meets the one from P3 to P4; their ends belong to them, and one may be a single
// point. Nothing when they run parallel, even if they overlap.
std::optional<PointXY> SegmentIntersection(double X1, double Y1, double X2, double Y2, double X3, double Y3, double X4,
                                           double Y4);

// The point `along` metres from P1 towards P2 and `right` metres to the right of that line. Nothing when P1 and P2
// coincide.
std::optional<PointXY> OffsetPoint(double X1, double Y1, double X2, double Y2, double along, double right);

// The direction from one point of a canvas to another: counter-clockwise from the right, in (-π, π].
Angle ScreenVectorAngle(const QPoint& P1, const QPoint& P2);

// Positive when the vertices run clockwise on the map; 0 for fewer than three.
double PolygonAreaXY(std::span<const PointXY> vertices);
double PolygonAreaPkt(std::span<const Punkt> vertices);
// Areas of signed-off plots are computed from coordinates as they are printed.
void RoundVertices(std::span<PointXY> vertices, int ndig);
void RoundVertices(std::span<Punkt> vertices, int ndig);

template <class Point>
PointXY CentreOf(std::span<const Point> points) {
    PointXY sum;
    for (const Point& p : points) {
        sum.X += p.X;
        sum.Y += p.Y;
    }
    const double n = double(points.size());
    return {sum.X / n, sum.Y / n};
}

// The mean of the vertices, where a last one that repeats the first doesn't count; (0, 0) when there is none.
PointXY MeanVertexPkt(std::span<const Punkt> vertices);

// An area in square metres in the unit of the options: square metres, ares or hectares; never negative.
double AreaInUnit(const TSetup& setup, double area);

}  // namespace fieldor
