#pragma once
#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/model/Entity.h"

namespace cad {

class CmEntities;

class CmVertexListEntity : public CmEntity, public virtual ICadModelVertexListEntity {
public:
    TCadPoint3D Get_Vertex(int index) const override { return fCoordinates.Get_Item(index); }
    void Set_Vertex(int index, const TCadPoint3D& value) override { fCoordinates.Set_Item(index, value); }
    bool Get_Closed() const override { return fClosed; }
    void Set_Closed(bool value) override { fClosed = value; }
    void AppendVertex(double x, double y, double z) override { AppendVertex({x, y, z}); }
    void AppendVertex(const TCadPoint3D& vertex) override { InsertVertex(CoordinatesCount(), vertex); }
    void InsertVertex(int index, double x, double y, double z) override { InsertVertex(index, {x, y, z}); }
    void InsertVertex(int index, const TCadPoint3D& vertex) override { fCoordinates.InsertPoint(index, vertex); }
    void DeleteVertex(int i) override { fCoordinates.DeletePoint(i); }
    TPointList& Coordinates() override { return fCoordinates; }
    const TPointList& Coordinates() const override { return fCoordinates; }
    int CoordinatesCount() const override { return fCoordinates.Count(); }
    std::optional<TPointListTools::ProjectedPoint> GetClosestPointEx(const TCadPoint3D& refPoint) const override;

    Ref<ICadModelEntity> Offset(double distance) const override;
    std::optional<Box3D> GetBoundingBox() const override;
    // Only when it meets an edge of the rectangle: a line inside crosses nothing.
    bool IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const override;
    bool IsInsidePolygon(Vertices polygon) const override;
    bool IsIntersectPolyline(Vertices polyline, bool isPolylineClosed) const override;
    PCadPoint3D GetClosestKeyPoint(const TCadPoint3D& refPoint) const override;
    std::optional<TCadPoint3D> GetClosestPoint(const TCadPoint3D& refPoint) const override;
    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;
    void Transform(const Similarity& to) override { to.Apply(fCoordinates); }

protected:
    Ref<CmEntity> CreateSame() const override = 0;

private:
    TPointList fCoordinates;
    bool fClosed = false;
};

class CmPolylineEntity : public CmVertexListEntity, public virtual ICadModelPolylineEntity, public ICadModelArea {
public:
    int Get_PolyType() const override { return fPolyType; }
    void Set_PolyType(int value) override { fPolyType = value; }
    Ref<ICadModelPlanarEntities> Interiors() override;
    Ref<const ICadModelPlanarEntities> Interiors() const override;
    double Area() const override { return Coordinates().Area(); }
    double Length() const override { return TPointListTools::LengthHorizontal(Coordinates(), false); }

    int Get_EntityType() const override { return kPolyline; }
    void CopySpecificPropertiesFromEntity(const ICadModelEntity& aFrom) override;
    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;
    void Transform(const Similarity& to) override;  // with its holes

protected:
    Ref<CmEntity> CreateSame() const override { return std::make_shared<CmPolylineEntity>(); }

private:
    int fPolyType = 0;
    Ref<CmEntities> fInteriors;  // made when first asked
};

class CmPolyarcEntity : public CmPolylineEntity, public virtual ICadModelPolyarcEntity {
public:
    void AddVertexB(double x, double y, double z, double bulge) override;
    double GetBulge(int index) const override;
    void SetBulge(int index, double bulge) override;
    double Area() const override;
    double Length() const override;

    using CmPolylineEntity::InsertVertex;
    void InsertVertex(int index, const TCadPoint3D& vertex) override;  // with a bulge of 0
    void DeleteVertex(int i) override;
    std::optional<TPointListTools::ProjectedPoint> GetClosestPointEx(const TCadPoint3D& refPoint) const override;

    int Get_EntityType() const override { return kPolyarc; }
    Ref<ICadModelEntity> Offset(double distance) const override;
    std::optional<Box3D> GetBoundingBox() const override;
    bool IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const override;
    bool IsInsidePolygon(Vertices polygon) const override;
    bool IsIntersectPolyline(Vertices polyline, bool isPolylineClosed) const override;
    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;

protected:
    Ref<CmEntity> CreateSame() const override { return std::make_shared<CmPolyarcEntity>(); }

private:
    TCadPoint3DArray Chords() const;
    void ForgetSurplusBulges();

    std::vector<double> fBulges;  // none for the vertices beyond its end
};

}  // namespace cad
