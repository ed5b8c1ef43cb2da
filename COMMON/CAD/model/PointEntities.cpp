#include "COMMON/CAD/model/PointEntities.h"

#include "COMMON/CAD/geometry/Directions.h"

namespace cad {
namespace {
constexpr double kPi = std::numbers::pi;
}

// ----------------------------------------------------------------------------------------------------------- points

std::optional<Box3D> CmInsertionPointEntity::GetBoundingBox() const {
    if (fInsertionPoint.IsZero()) return {};
    return Box3D{fInsertionPoint, fInsertionPoint};
}

void CmInsertionPointEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    fInsertionPoint = dynamic_cast<const CmInsertionPointEntity&>(aFrom).fInsertionPoint;
}

// ------------------------------------------------------------------------------------------------ rotated and scaled

void CmRotatedEntity::Set_Rotation(double value) { fRotation = NormalizeAngle(value); }

void CmRotatedEntity::Transform(const Similarity& to) {
    CmInsertionPointEntity::Transform(to);
    Set_Rotation(fRotation + to.Rotation);
}

void CmRotatedEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmRotatedEntity&>(aFrom);
    CmInsertionPointEntity::CopyGeometryFromEntity(aFrom);
    fRotation = from.fRotation;
}

void CmRotatedScaledEntity::Transform(const Similarity& to) {
    CmRotatedEntity::Transform(to);
    fScaleFactor.ScaleBy(to.Factor);
}

void CmRotatedScaledEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmRotatedScaledEntity&>(aFrom);
    CmRotatedEntity::CopyGeometryFromEntity(aFrom);
    fScaleFactor = from.fScaleFactor;
}

void CmRotatedScaledUniformEntity::Transform(const Similarity& to) {
    CmRotatedEntity::Transform(to);
    fScaleFactor *= to.Factor;
}

void CmRotatedScaledUniformEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmRotatedScaledUniformEntity&>(aFrom);
    CmRotatedEntity::CopyGeometryFromEntity(aFrom);
    fScaleFactor = from.fScaleFactor;
}

// --------------------------------------------------------------------------------------------------- circles and arcs

Arc CmCircleEntity::Shape() const { return {Get_InsertionPoint(), fRadius, 0, 2 * kPi}; }

TCadPoint3DArray CmCircleEntity::Chords() const {
    const Arc shape = Shape();
    if (shape.Sweep == 0) return {shape.At(shape.Start)};
    return ArcToPolyline(shape, kChordDeviation);
}

double CmCircleEntity::Area() const { return kPi * fRadius * fRadius; }

Ref<ICadModelEntity> CmCircleEntity::Offset(double distance) const {
    const Ref<ICadModelEntity> copy = Copy();
    As<ICadModelCircleEntity>(copy)->Set_Radius(std::abs(fRadius + distance));
    return copy;
}

std::optional<Box3D> CmCircleEntity::GetBoundingBox() const {
    const auto [min, max] = ArcBoundingBox(Shape());
    return Box3D{min, max};
}

bool CmCircleEntity::IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    return IsBBCrossingRect(minPoint, maxPoint) &&
           (IsInsideRect(minPoint, maxPoint) || ArcCrossesRect(Shape(), minPoint, maxPoint));
}

bool CmCircleEntity::IsInsidePolygon(Vertices polygon) const { return IsLineInsidePolygon(polygon, Chords(), false); }

bool CmCircleEntity::IsIntersectPolyline(Vertices polyline, bool isPolylineClosed) const {
    return TPointListTools::PolylinesIntersect(polyline, Chords(), isPolylineClosed, false);
}

std::optional<TCadPoint3D> CmCircleEntity::GetClosestPoint(const TCadPoint3D& refPoint) const {
    const TCadPoint3D center = Get_InsertionPoint();
    return PolarDelta(center.AzimuthTo(refPoint), fRadius).Add(center);
}

void CmCircleEntity::Transform(const Similarity& to) {
    CmInsertionPointEntity::Transform(to);
    fRadius *= std::abs(to.Factor);
}

void CmCircleEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmCircleEntity&>(aFrom);
    CmInsertionPointEntity::CopyGeometryFromEntity(aFrom);
    fRadius = from.fRadius;
}

Arc CmArcEntity::Shape() const { return {Get_InsertionPoint(), Get_Radius(), fStartAngle, fSweepAngle}; }

void CmArcEntity::Set_StartAngle(double value) { fStartAngle = NormalizeAngle(value); }
double CmArcEntity::EndAngle() const { return NormalizeAngle(fStartAngle + fSweepAngle); }

std::optional<TCadPoint3D> CmArcEntity::GetClosestPoint(const TCadPoint3D& refPoint) const {
    if (IsAngleInSweep(Get_InsertionPoint().AzimuthTo(refPoint), fStartAngle, fSweepAngle))
        return CmCircleEntity::GetClosestPoint(refPoint);
    const TCadPoint3D start = Get_StartPoint(), end = Get_EndPoint();
    return refPoint.DistanceHorizontal(start) <= refPoint.DistanceHorizontal(end) ? start : end;
}

void CmArcEntity::Transform(const Similarity& to) {
    CmCircleEntity::Transform(to);
    Set_StartAngle(fStartAngle + to.Rotation + to.HalfTurn());
}

void CmArcEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmArcEntity&>(aFrom);
    CmCircleEntity::CopyGeometryFromEntity(aFrom);
    fStartAngle = from.fStartAngle;
    fSweepAngle = from.fSweepAngle;
}

// ----------------------------------------------------------------------------------------------------------- ellipses

void CmEllipseEntity::Set_StartAngle(double value) { fStartAngle = NormalizeAngle(value); }
double CmEllipseEntity::Area() const { return kPi * fMinorRadius * fMajorRadius; }

TCadPoint3D CmEllipseEntity::At(double parameter) const {
    return TCadPoint3D{fMajorRadius * std::cos(parameter), fMinorRadius * std::sin(parameter)}
        .RotateAboutOrigin(kPi / 2 - Get_Rotation())
        .Add(Get_InsertionPoint());
}

std::optional<Box3D> CmEllipseEntity::GetBoundingBox() const {
    const double c = std::cos(Get_Rotation()), s = std::sin(Get_Rotation());
    const TCadPoint3D half{std::hypot(fMajorRadius * s, fMinorRadius * c),
                           std::hypot(fMajorRadius * c, fMinorRadius * s)};
    return Box3D{Get_InsertionPoint().Subtract(half), Get_InsertionPoint().Add(half)};
}

// On the circle of radius 1 that the axes stretch into the ellipse; without a sweep that is all of it.
TCadPoint3DArray CmEllipseEntity::Chords() const {
    const double radius = std::max(fMajorRadius, fMinorRadius);
    TCadPoint3DArray points = ArcToPolyline({{}, 1, fStartAngle, -fSweepAngle}, kChordDeviation / radius);
    for (TCadPoint3D& p : points) p = At(TCadPoint3D{}.AzimuthTo(p));
    return points;
}

bool CmEllipseEntity::IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    return IsBBCrossingRect(minPoint, maxPoint) &&
           (IsInsideRect(minPoint, maxPoint) ||
            TPointListTools::IsIntersectRect(Chords(), minPoint.X, minPoint.Y, maxPoint.X, maxPoint.Y, false));
}

bool CmEllipseEntity::IsInsidePolygon(Vertices polygon) const { return IsLineInsidePolygon(polygon, Chords(), false); }

bool CmEllipseEntity::IsIntersectPolyline(Vertices polyline, bool isPolylineClosed) const {
    return TPointListTools::PolylinesIntersect(polyline, Chords(), isPolylineClosed, false);
}

// The rotation is an azimuth, which a counter-clockwise turn makes smaller.
void CmEllipseEntity::Transform(const Similarity& to) {
    CmInsertionPointEntity::Transform(to);
    Set_Rotation(Get_Rotation() - to.Rotation - to.HalfTurn());
    fMajorRadius *= std::abs(to.Factor);
    fMinorRadius *= std::abs(to.Factor);
}

void CmEllipseEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmEllipseEntity&>(aFrom);
    CmRotatedEntity::CopyGeometryFromEntity(aFrom);
    fXDeltaCenter = from.fXDeltaCenter;
    fYDeltaCenter = from.fYDeltaCenter;
    fStartAngle = from.fStartAngle;
    fSweepAngle = from.fSweepAngle;
    fMinorRadius = from.fMinorRadius;
    fMajorRadius = from.fMajorRadius;
}

}  // namespace cad
