#include "APPS/Fieldor/core/geometry/Plane.h"

#include <algorithm>
#include <cmath>

#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

// Relative to the first vertex: coordinates of seven digits before the point would eat the area's last ones.
template <class Vertex>
double SignedArea(std::span<const Vertex> v) {
    const std::size_t n = v.size();
    if (n < 3) return 0;
    double twice = 0;
    for (std::size_t i = 0; i < n; ++i) twice += (v[i].X - v[0].X) * (v[(i + 1) % n].Y - v[(i + n - 1) % n].Y);
    return twice / 2;
}

template <class Vertex>
void Round(std::span<Vertex> vertices, int ndig) {
    for (Vertex& v : vertices) {
        v.X = platform::RoundAsShown(v.X, ndig);
        v.Y = platform::RoundAsShown(v.Y, ndig);
    }
}

}  // namespace

double DistXY(double X1, double Y1, double X2, double Y2) { return std::hypot(X2 - X1, Y2 - Y1); }

double DistPkt(const Punkt& p1, const Punkt& p2) { return DistXY(p1.X, p1.Y, p2.X, p2.Y); }

Angle AzimuthXY(double X1, double Y1, double X2, double Y2) {
    if (X1 == X2 && Y1 == Y2) return {};
    return FullCircle(ArcTanYX(Y2 - Y1, X2 - X1));
}

Angle AzimuthPkt(const Punkt& p1, const Punkt& p2) { return AzimuthXY(p1.X, p1.Y, p2.X, p2.Y); }

Angle AngleXY(double X0, double Y0, double XA, double YA, double XB, double YB) {
    const double aX = XA - X0, aY = YA - Y0, bX = XB - X0, bY = YB - Y0;
    return FullCircle(ArcTanYX(aX * bY - bX * aY, aX * bX + aY * bY));
}

Angle AnglePkt(const Punkt& vertex, const Punkt& a, const Punkt& b) {
    return AngleXY(vertex.X, vertex.Y, a.X, a.Y, b.X, b.Y);
}

std::optional<DirCoeff> DirCoeffPkt(const Punkt& p1, const Punkt& p2) {
    const double dX = p2.X - p1.X, dY = p2.Y - p1.Y, d2 = dX * dX + dY * dY;
    if (d2 == 0) return {};
    return DirCoeff{dX / d2, dY / d2};
}

std::optional<PointXY> CircleCircleXY(double X1, double Y1, double R1, double X2, double Y2, double R2) {
    constexpr double kTouching = 1e-6;  // far more than binary fractions lose at national coordinates
    const double dX = X2 - X1, dY = Y2 - Y1, d = std::hypot(dX, dY);
    if (d == 0 || d > R1 + R2 + kTouching || std::abs(R1 - R2) > d + kTouching) return {};
    const double along = (d * d + R1 * R1 - R2 * R2) / (2 * d);
    const double left = std::sqrt(std::max(0.0, R1 * R1 - along * along));
    return PointXY{X1 + (dX * along + dY * left) / d, Y1 + (dY * along - dX * left) / d};
}

std::optional<PointXY> LineIntersection(double X1, double Y1, Angle A1, double X2, double Y2, Angle A2) {
    const double sin1 = std::sin(A1.Radians()), cos1 = std::cos(A1.Radians());
    const double sin2 = std::sin(A2.Radians()), cos2 = std::cos(A2.Radians());
    const double cross = cos1 * sin2 - sin1 * cos2;
    if (std::abs(cross) < 1e-6) return {};
    const double along = ((X2 - X1) * sin2 - (Y2 - Y1) * cos2) / cross;
    return PointXY{X1 + along * cos1, Y1 + along * sin1};
}

std::optional<PointXY> SnapToSegment(double X, double Y, double X1, double Y1, double X2, double Y2, double Tol) {
    const double dX = X2 - X1, dY = Y2 - Y1, d2 = dX * dX + dY * dY;
    const double along = d2 == 0 ? 0 : std::clamp(((X - X1) * dX + (Y - Y1) * dY) / d2, 0.0, 1.0);
    const PointXY nearest{X1 + along * dX, Y1 + along * dY};
    if (!(DistXY(X, Y, nearest.X, nearest.Y) <= Tol)) return {};
    return nearest;
}

std::optional<PointXY> SegmentIntersection(double X1, double Y1, double X2, double Y2, double X3, double Y3, double X4,
                                           double Y4) {
    constexpr double kSame = 0.00001;  // metres
    const auto isPoint = [](double X1, double Y1, double X2, double Y2) {
        return std::abs(X2 - X1) < kSame && std::abs(Y2 - Y1) < kSame;
    };
    if (isPoint(X1, Y1, X2, Y2)) return SnapToSegment(X1, Y1, X3, Y3, X4, Y4, kSame);
    if (isPoint(X3, Y3, X4, Y4)) return SnapToSegment(X3, Y3, X1, Y1, X2, Y2, kSame);

    const double cross = (X2 - X1) * (Y4 - Y3) - (X4 - X3) * (Y2 - Y1);
    if (cross == 0) return {};
    const double along = ((X3 - X1) * (Y4 - Y3) - (X4 - X3) * (Y3 - Y1)) / cross;
    const PointXY p{X1 + along * (X2 - X1), Y1 + along * (Y2 - Y1)};
    // Rounding may leave the point a hair beside a segment that it ends.
    if (!SnapToSegment(p.X, p.Y, X1, Y1, X2, Y2, kSame) || !SnapToSegment(p.X, p.Y, X3, Y3, X4, Y4, kSame)) return {};
    return p;
}

std::optional<PointXY> OffsetPoint(double X1, double Y1, double X2, double Y2, double along, double right) {
    const double d = DistXY(X1, Y1, X2, Y2);
    if (d == 0) return {};
    const double cX = (X2 - X1) / d, cY = (Y2 - Y1) / d;
    return PointXY{X1 + cX * along - cY * right, Y1 + cY * along + cX * right};
}

Angle ScreenVectorAngle(const QPoint& P1, const QPoint& P2) {
    return Angle::FromRadians(std::atan2(P1.y() - P2.y(), P2.x() - P1.x()));
}

double PolygonAreaXY(std::span<const PointXY> vertices) { return SignedArea(vertices); }
double PolygonAreaPkt(std::span<const Punkt> vertices) { return SignedArea(vertices); }
void RoundVertices(std::span<PointXY> vertices, int ndig) { Round(vertices, ndig); }
void RoundVertices(std::span<Punkt> vertices, int ndig) { Round(vertices, ndig); }

PointXY MeanVertexPkt(std::span<const Punkt> vertices) {
    if (vertices.size() > 1 && vertices.front().X == vertices.back().X && vertices.front().Y == vertices.back().Y)
        vertices = vertices.first(vertices.size() - 1);
    return vertices.empty() ? PointXY() : CentreOf(vertices);
}

double AreaInUnit(const TSetup& setup, double area) {
    const double squareMetres = setup.jedn_pol == 1 ? 100 : setup.jedn_pol == 2 ? 10000 : 1;
    return std::abs(area) / squareMetres;
}

}  // namespace fieldor
