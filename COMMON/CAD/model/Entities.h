#pragma once
#include "COMMON/CAD/model/Collection.h"
#include "COMMON/CAD/model/Entity.h"

namespace cad {

class CmEntitiesCollection : public CmCollection, public virtual ICadModelEntitiesCollection {
public:
    using CmCollection::CmCollection;

    Ref<ICadModelEntity> Item(int index) const override;
    std::optional<Box3D> GetBoundingBox() const override;
    bool IsInsideRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const override;
    bool IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const override;
    PCadPoint3D GetClosestKeyPoint(const TCadPoint3D& refPoint, bool checkVisibility) const override;
    Ref<ICadModelEntity> GetClosestEntity(const TCadPoint3D& refPoint, bool checkVisibility) const override;
    void SelectAll() override;
    void DeselectAll() override;
    void Move(const TCadPoint3D& vector) override;
    void Rotate(const TCadPoint3D& basePoint, double rotationAngle) override;
    void Scale(const TCadPoint3D& basePoint, double scaleFactor) override;
    Ref<ICadModelEntitiesEnumerator> GetEnumerator() const override;
    void SetCustomEnumerator(const Ref<ICadModelEntitiesEnumerable>& aEnumerable) override {
        fCustomEnumerable = aEnumerable;
    }
    void SetDefaultEnumerator() override { fCustomEnumerable = nullptr; }
    void SetDefaultReverseEnumerator() override;
    Ref<ICadModelEntity> ForEach(const TEntitiesCollectionForEachMethod& aMethod) const override;

    void Transform(const Similarity& to);
    void AddCopies(const ICadModelEntitiesCollection& entities);

private:
    Ref<ICadModelEntitiesEnumerable> fCustomEnumerable;
};

// Model spaces, blocks, members, holes, and what tools hand around.
class CmEntities : public CmEntitiesCollection,
                   public virtual ICadModelEntities,
                   public virtual ICadModelPlanarEntities,
                   public virtual ICadModelTextEntities {
public:
    using CmEntitiesCollection::CmEntitiesCollection;

    Ref<ICadModelTextEntity> AddText(const QString& textString, const TCadPoint3D& insertionPoint,
                                     double height) override;
    Ref<ICadModelPolylineEntity> Add3DPoly(Vertices verticesList) override;
    Ref<ICadModelPolyarcEntity> AddPolyline(Vertices verticesList) override;
    Ref<ICadModelCircleEntity> AddCircle(const TCadPoint3D& center, double radius) override;
    Ref<ICadModelInsertionPointEntity> AddPoint(const TCadPoint3D& origin) override;
    Ref<ICadModelArcEntity> AddArc(const TCadPoint3D& center, double radius, double startAngle,
                                   double endAngle) override;
    Ref<ICadModelSymbolEntity> InsertBlock(const TCadPoint3D& insertionPoint, const QString& name, double xscale,
                                           double yscale, double zscale, double rotation) override;
    Ref<ICadModelEllipseEntity> AddEllipse(const TCadPoint3D& center, const TCadPoint3D& sizeXYAndRotation,
                                           const TCadPoint3D& aArcSection, double aXDeltaCenter,
                                           double aYDeltaCenter) override;

private:
    template <class T>
    Ref<T> Added(Ref<T> entity);
};

}  // namespace cad
