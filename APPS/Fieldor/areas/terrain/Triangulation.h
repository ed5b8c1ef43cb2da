#pragma once
#include <optional>
#include <span>
#include <vector>

#include "APPS/Fieldor/core/geometry/Plane.h"

// The surface through surveyed points, and the earth under it. X points north, Y east; metres.
namespace fieldor::terrain {

struct TerrainPoint {
    double x = 0, y = 0, z = 0;
    PointXY Plan() const { return {x, y}; }
};

// A boundary, without a repeated closing point. A height of 0 is not known; fewer than three points are no boundary.
using Ring = std::vector<TerrainPoint>;

struct Trojkat {
    int a, b, c;          // in the list of points
    bool inside = false;  // nearly all of it, as CountVolume found it
};

struct Volume {
    double vol = 0;      // under the surface and above height 0
    double below = 0;    // over the surface and below height 0
    double polec = 0;    // the slope area
    double polepoz = 0;  // the plan area
    double hsr = 0;      // the mean height of the points; those below 0 count as 0
};

// What lies above height 0 of a triangle with so large an area and these heights of its corners.
double VolumeAbove0(double area, double a, double b, double c);

// Long steps show their progress, and throw Progress::Stopped when the user has had enough.
class TTriangulation {
public:
    std::vector<TerrainPoint> Punkty;
    std::vector<Trojkat> Trojkaty;

    double RemoveDuplicates();          // of points in one place the first stays; how far others lie above or below it
    void MeetCorners(const Ring& ogr);  // points that were measured there again, centimetres off, lie there then
    void Enclose(const Ring& ogr);      // adds its points, and those without a height where they lie beyond the ground
    void AddCorners(const Ring& ogr);   // also those without a height that lie on it
    void PoziomOdniesienia(double p);   // heights count from there, once all are known: 0 is a height then
    double Hmin() const;                // 0 without points
    double Hmax() const;

    // Delaunay's triangles, the same for the same points. They cover the whole convex hull.
    void Make();
    void UsunZewnetrzneTrojkaty();  // those that enclose another one

    // Exactly inside the boundary, which must not cross itself. Where it crosses the sides of triangles, points are
    // added with the heights of those sides.
    Volume CountVolume(const Ring& ogr);

    double TrianVol(const Trojkat& tr) const;  // also beyond the boundary
    TerrainPoint Centroid(const Trojkat& tr) const;
    std::optional<double> HeightAt(PointXY place) const;  // nothing: no triangle lies there
    double HeightNear(PointXY place) const;               // beyond the triangles, that of the nearest place on them
    // How far each point lies above the surface. 0 where no triangle lies inside the boundary, as CountVolume found it.
    std::vector<double> Above(std::span<const TerrainPoint> points) const;

private:
    std::optional<double> HeightIn(const Trojkat& t, PointXY place) const;
};

// Triangulates and counts. With a boundary, new triangles follow it then, to be drawn.
Volume IterateVolume(TTriangulation& T, const Ring& ogr);

// Which point was measured at each corner, perhaps centimetres off; -1: none. Of the top and the foot of a wall, the
// one that is as high.
std::vector<int> MeasuredAtCorners(const Ring& ogr, std::span<const TerrainPoint> points);
void DropRepeatedBoundaryPoints(Ring& ogr);  // neighbours in one place become one, with the height that either has
bool CrossesItself(const Ring& ogr);
bool IsCovered(const Ring& ogr, const Volume& counted);  // by the triangles that were counted
// Whether a corner without a height lies beyond all that has one, so that the ground there is a guess.
bool LeavesSurvey(const Ring& ogr, std::span<const TerrainPoint> surveyed);

// Twice the area of the triangle; positive when it runs clockwise on the map.
inline double Turn(PointXY a, PointXY b, PointXY c) { return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X); }

}  // namespace fieldor::terrain
