#pragma once
#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/model/Entity.h"

// Entities that stand at a point: points, circles, arcs and ellipses, and the bases of texts and symbols.
namespace cad {

class CmInsertionPointEntity : public CmEntity, public virtual ICadModelInsertionPointEntity {
public:
    TCadPoint3D Get_InsertionPoint() const override { return fInsertionPoint; }
    void Set_InsertionPoint(const TCadPoint3D& value) override { fInsertionPoint = value; }

    int Get_EntityType() const override { return kPoint; }
    // None at the origin: a point there was never placed.
    std::optional<Box3D> GetBoundingBox() const override;
    PCadPoint3D GetClosestKeyPoint(const TCadPoint3D&) const override { return &fInsertionPoint; }
    std::optional<TCadPoint3D> GetClosestPoint(const TCadPoint3D&) const override { return fInsertionPoint; }
    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;
    void Transform(const Similarity& to) override { fInsertionPoint = to(fInsertionPoint); }

protected:
    Ref<CmEntity> CreateSame() const override { return std::make_shared<CmInsertionPointEntity>(); }

private:
    TCadPoint3D fInsertionPoint;
};

class CmRotatedEntity : public CmInsertionPointEntity, public virtual ICadModelRotatedEntity {
public:
    double Get_Rotation() const override { return fRotation; }
    void Set_Rotation(double value) override;

    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;
    void Transform(const Similarity& to) override;

protected:
    Ref<CmEntity> CreateSame() const override = 0;

private:
    double fRotation = 0;
};

class CmRotatedScaledEntity : public CmRotatedEntity, public virtual ICadModelRotatedScaledEntity {
public:
    double Get_XScale() const override { return fScaleFactor.X; }
    void Set_XScale(double value) override { fScaleFactor.X = value; }
    double Get_YScale() const override { return fScaleFactor.Y; }
    void Set_YScale(double value) override { fScaleFactor.Y = value; }
    double Get_ZScale() const override { return fScaleFactor.Z; }
    void Set_ZScale(double value) override { fScaleFactor.Z = value; }

    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;
    void Transform(const Similarity& to) override;

private:
    TCadPoint3D fScaleFactor{1, 1, 1};
};

class CmRotatedScaledUniformEntity : public CmRotatedEntity, public virtual ICadModelRotatedScaledUniformEntity {
public:
    double Get_ScaleFactor() const override { return fScaleFactor; }
    void Set_ScaleFactor(double value) override { fScaleFactor = value; }

    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;
    void Transform(const Similarity& to) override;

private:
    double fScaleFactor = 1;
};

class CmCircleEntity : public CmInsertionPointEntity, public virtual ICadModelCircleEntity, public ICadModelArea {
public:
    double Get_Radius() const override { return fRadius; }
    void Set_Radius(double value) override { fRadius = value; }
    int Get_PolyType() const override { return fPolyType; }
    void Set_PolyType(int value) override { fPolyType = value; }
    double Area() const override;

    int Get_EntityType() const override { return kCircle; }
    Ref<ICadModelEntity> Offset(double distance) const override;
    std::optional<Box3D> GetBoundingBox() const override;
    // Also when it lies inside.
    bool IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const override;
    bool IsInsidePolygon(Vertices polygon) const override;
    bool IsIntersectPolyline(Vertices polyline, bool isPolylineClosed) const override;
    std::optional<TCadPoint3D> GetClosestPoint(const TCadPoint3D& refPoint) const override;
    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;
    void Transform(const Similarity& to) override;

protected:
    Ref<CmEntity> CreateSame() const override { return std::make_shared<CmCircleEntity>(); }
    virtual Arc Shape() const;

private:
    TCadPoint3DArray Chords() const;

    double fRadius = 0;
    int fPolyType = 0;
};

class CmArcEntity : public CmCircleEntity, public virtual ICadModelArcEntity {
public:
    TCadPoint3D Get_StartPoint() const override { return Shape().At(fStartAngle); }
    TCadPoint3D Get_EndPoint() const override { return Shape().At(fStartAngle + fSweepAngle); }
    TCadPoint3D Get_MidPoint() const override { return Shape().At(fStartAngle + fSweepAngle / 2); }
    double Get_StartAngle() const override { return fStartAngle; }
    void Set_StartAngle(double value) override;
    double Get_SweepAngle() const override { return fSweepAngle; }
    void Set_SweepAngle(double value) override { fSweepAngle = value; }
    double EndAngle() const override;

    int Get_EntityType() const override { return kArc; }
    std::optional<TCadPoint3D> GetClosestPoint(const TCadPoint3D& refPoint) const override;
    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;
    void Transform(const Similarity& to) override;

protected:
    Ref<CmEntity> CreateSame() const override { return std::make_shared<CmArcEntity>(); }
    Arc Shape() const override;

private:
    double fStartAngle = 0, fSweepAngle = 0;
};

class CmEllipseEntity : public CmRotatedEntity, public virtual ICadModelEllipseEntity, public ICadModelArea {
public:
    double Get_MinorRadius() const override { return fMinorRadius; }
    void Set_MinorRadius(double value) override { fMinorRadius = value; }
    double Get_MajorRadius() const override { return fMajorRadius; }
    void Set_MajorRadius(double value) override { fMajorRadius = value; }
    double Get_XDeltaCenter() const override { return fXDeltaCenter; }
    void Set_XDeltaCenter(double value) override { fXDeltaCenter = value; }
    double Get_YDeltaCenter() const override { return fYDeltaCenter; }
    void Set_YDeltaCenter(double value) override { fYDeltaCenter = value; }
    double Get_StartAngle() const override { return fStartAngle; }
    void Set_StartAngle(double value) override;
    double Get_SweepAngle() const override { return fSweepAngle; }
    void Set_SweepAngle(double value) override { fSweepAngle = value; }
    bool HasSweep() const override { return fSweepAngle != 0; }
    TCadPoint3D Get_StartPoint() const override { return At(fStartAngle); }
    TCadPoint3D Get_EndPoint() const override { return At(fStartAngle - fSweepAngle); }
    double Area() const override;

    int Get_EntityType() const override { return kEllipse; }
    std::optional<Box3D> GetBoundingBox() const override;  // of the full ellipse
    // Also when it lies inside.
    bool IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const override;
    bool IsInsidePolygon(Vertices polygon) const override;
    bool IsIntersectPolyline(Vertices polyline, bool isPolylineClosed) const override;
    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;
    void Transform(const Similarity& to) override;

protected:
    Ref<CmEntity> CreateSame() const override { return std::make_shared<CmEllipseEntity>(); }

private:
    TCadPoint3D At(double parameter) const;
    TCadPoint3DArray Chords() const;

    double fXDeltaCenter = 0, fYDeltaCenter = 0;
    double fStartAngle = 0, fSweepAngle = 2 * std::numbers::pi;
    double fMinorRadius = 0, fMajorRadius = 0;
};

}  // namespace cad
