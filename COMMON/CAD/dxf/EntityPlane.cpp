#include "COMMON/CAD/dxf/EntityPlane.h"

#include <cmath>
#include <numbers>

namespace cad::dxf {
namespace {

TCadPoint3D Unit(const TCadPoint3D& v) {
    const double length = std::hypot(v.X, v.Y, v.Z);
    return {v.X / length, v.Y / length, v.Z / length};
}

TCadPoint3D Across(const TCadPoint3D& a, const TCadPoint3D& b) {
    return Unit({a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X});
}

}  // namespace

EntityPlane::EntityPlane(const TCadPoint3D& normal) {
    if (normal.X == 0 && normal.Y == 0 && normal.Z >= 0) return;
    constexpr double kNearlyUpright = 1.0 / 64;  // the format's own limit
    fZ = Unit(normal);
    const bool isUpright = std::abs(fZ.X) < kNearlyUpright && std::abs(fZ.Y) < kNearlyUpright;
    fX = Across(isUpright ? TCadPoint3D{0, 1, 0} : TCadPoint3D{0, 0, 1}, fZ);
    fY = Across(fZ, fX);
}

TCadPoint3D EntityPlane::InWorld(const TCadPoint3D& p) const {
    return {p.X * fX.X + p.Y * fY.X + p.Z * fZ.X, p.X * fX.Y + p.Y * fY.Y + p.Z * fZ.Y,
            p.X * fX.Z + p.Y * fY.Z + p.Z * fZ.Z};
}

double EntityPlane::DirectionInWorld(double radians) const { return std::atan2(fX.Y, fX.X) + Sense() * radians; }

double EntityPlane::UprightRotation(double radians) const {
    return DirectionInWorld(radians) - (Sense() < 0 ? std::numbers::pi : 0);
}

}  // namespace cad::dxf
