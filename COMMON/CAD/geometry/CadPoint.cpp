#include "COMMON/CAD/geometry/CadPoint.h"

#include <cmath>
#include <tuple>
#include <utility>

namespace cad {

TCadPoint3D& TCadPoint3D::AddXYZ(double dX, double dY, double dZ) {
    X += dX;
    Y += dY;
    Z += dZ;
    return *this;
}

TCadPoint3D& TCadPoint3D::MultiplyBy(const TCadPoint3D& other) {
    X *= other.X;
    Y *= other.Y;
    Z *= other.Z;
    return *this;
}

TCadPoint3D& TCadPoint3D::DivideBy(const TCadPoint3D& other) {
    X /= other.X;
    Y /= other.Y;
    Z /= other.Z;
    return *this;
}

TCadPoint3D& TCadPoint3D::RotateAboutOrigin(double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    std::tie(X, Y) = std::pair(X * c - Y * s, X * s + Y * c);
    return *this;
}

TCadPoint3D& TCadPoint3D::RotateAbout(const TCadPoint3D& base, double angle) {
    const double z = Z;
    Subtract(base).RotateAboutOrigin(angle).Add(base);
    Z = z;
    return *this;
}

TCadPoint3D& TCadPoint3D::ScaleAbout(const TCadPoint3D& base, double factor) {
    return Subtract(base).ScaleBy(factor).Add(base);
}

double TCadPoint3D::AzimuthTo(const TCadPoint3D& other) const { return std::atan2(other.Y - Y, other.X - X); }
double TCadPoint3D::DistanceHorizontal(const TCadPoint3D& other) const { return std::hypot(other.X - X, other.Y - Y); }
double TCadPoint3D::Distance3D(const TCadPoint3D& other) const {
    return std::hypot(other.X - X, other.Y - Y, other.Z - Z);
}

bool TCadPoint3D::EqualsWithin(const TCadPoint3D& other, double range) const {
    return std::abs(X - other.X) < range && std::abs(Y - other.Y) < range && std::abs(Z - other.Z) < range;
}

void TCadPoint3D::GetXY(double& x, double& y) const {
    x = X;
    y = Y;
}

void TCadPoint3D::GetXYZ(double& x, double& y, double& z) const {
    GetXY(x, y);
    z = Z;
}

void TCadPoint3D::SwapXY() { std::swap(X, Y); }

bool SameCoordinate(double a, double b) { return std::abs(a - b) < kSamePointTolerance; }
bool SameXY(double x1, double y1, double x2, double y2) { return SameCoordinate(x1, x2) && SameCoordinate(y1, y2); }
bool SameXYZ(double x1, double y1, double z1, double x2, double y2, double z2) {
    return SameXY(x1, y1, x2, y2) && SameCoordinate(z1, z2);
}
bool SameCadPoint3D(const TCadPoint3D& a, const TCadPoint3D& b) { return a.EqualsWithin(b, kSamePointTolerance); }

}  // namespace cad
