#pragma once
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/model/Entity.h"

namespace cad {

// Its geometry is that of its members.
class CmComplexEntity : public CmEntity, public virtual ICadModelComplexEntity {
public:
    CmComplexEntity() { fMembers->SetContainer(this); }
    ~CmComplexEntity() override { fMembers->SetContainer(nullptr); }

    Ref<ICadModelEntities> Get_Members() const override { return fMembers; }

    int Get_EntityType() const override { return kComplex; }
    std::optional<Box3D> GetBoundingBox() const override { return fMembers->GetBoundingBox(); }
    bool IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const override;
    PCadPoint3D GetClosestKeyPoint(const TCadPoint3D& refPoint) const override;
    std::optional<TCadPoint3D> GetClosestPoint(const TCadPoint3D& refPoint) const override;
    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;
    void Transform(const Similarity& to) override { fMembers->Transform(to); }
    const CmCollection* Inside() const override { return fMembers.get(); }

protected:
    Ref<CmEntity> CreateSame() const override { return std::make_shared<CmComplexEntity>(); }

private:
    Ref<CmEntities> fMembers = std::make_shared<CmEntities>();
};

}  // namespace cad
