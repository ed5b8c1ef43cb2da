#pragma once
#include <span>
#include <vector>

namespace cad {

// Coordinates are those of the drawing: x east, y north, z up, in metres.
// Angles are radians, counter-clockwise from +x, in everything that works on these points.
struct TCadPoint3D {
    double X = 0, Y = 0, Z = 0;

    TCadPoint3D& Add(const TCadPoint3D& other) { return AddXYZ(other.X, other.Y, other.Z); }
    TCadPoint3D& AddXYZ(double dX, double dY, double dZ);
    TCadPoint3D& Subtract(const TCadPoint3D& other) { return AddXYZ(-other.X, -other.Y, -other.Z); }
    TCadPoint3D& MultiplyBy(const TCadPoint3D& other);
    TCadPoint3D& DivideBy(const TCadPoint3D& other);
    TCadPoint3D& ScaleBy(double factor) { return MultiplyBy({factor, factor, factor}); }

    // These turn and scale about a vertical axis through the point named; heights stay when turning.
    TCadPoint3D& RotateAboutOrigin(double angle);
    TCadPoint3D& RotateAbout(const TCadPoint3D& base, double angle);
    TCadPoint3D& ScaleAbout(const TCadPoint3D& base, double factor);

    double AzimuthTo(const TCadPoint3D& other) const;  // direction in (-pi, pi], counter-clockwise from +x
    double DistanceHorizontal(const TCadPoint3D& other) const;
    double Distance3D(const TCadPoint3D& other) const;

    bool EqualsWithin(const TCadPoint3D& other, double range) const;  // each difference strictly below `range`
    bool EqualsExact(const TCadPoint3D& other) const { return *this == other; }
    bool IsZero() const { return *this == TCadPoint3D{}; }

    void SetToOne() { *this = {1, 1, 1}; }
    void SetToZero() { *this = {}; }
    void SetCoordinates(double x, double y, double z) { *this = {x, y, z}; }
    void GetXY(double& x, double& y) const;
    void GetXYZ(double& x, double& y, double& z) const;
    void SwapXY();  // from the surveyor's order (north, east) to the drawing's, and back

    friend bool operator==(const TCadPoint3D&, const TCadPoint3D&) = default;
};

using PCadPoint3D = const TCadPoint3D*;
using TCadPoint3DArray = std::vector<TCadPoint3D>;

// Vertices to read, wherever they stand: an array and a point list both fit.
using Vertices = std::span<const TCadPoint3D>;

// Two corners: of a view, or of what was drawn.
struct TCadRect3D {
    TCadPoint3D TopLeft, BottomRight;
};

// Coordinates are the same when they differ by less than this; a difference of exactly this much counts.
inline constexpr double kSamePointTolerance = 1e-4;

bool SameCoordinate(double a, double b);
bool SameXY(double x1, double y1, double x2, double y2);
bool SameXYZ(double x1, double y1, double z1, double x2, double y2, double z2);
bool SameCadPoint3D(const TCadPoint3D& a, const TCadPoint3D& b);

}  // namespace cad
