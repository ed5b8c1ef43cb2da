#pragma once
#include "COMMON/CAD/model/PointEntities.h"

namespace cad {

class CmEntities;

// A block placed in the drawing, and its attribute texts. They stand at their own places and go where the symbol goes.
class CmSymbolEntity : public CmRotatedScaledEntity,
                       public virtual ICadModelSymbolEntity,
                       public virtual ICadModelNamedObject {
public:
    ~CmSymbolEntity() override;

    QString Get_Name() const override { return fName; }
    void Set_Name(const QString& value) override;
    QString GetAttrString(bool skipEmptyAttr) const override;
    bool HasAttributes() const override;
    Ref<ICadModelTextEntities> GetAttributes() override;
    Ref<ICadModelEntitiesCollection> Explode() override;
    Ref<ICadModelBlock> GetBlock() const override;

    int Get_EntityType() const override { return kSymbol; }
    std::optional<Box3D> GetBoundingBox() const override;  // of the block; a small square where it is missing
    bool IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const override;
    void CopySpecificPropertiesFromEntity(const ICadModelEntity& aFrom) override;  // without the attributes
    void Set_Document(const Ref<ICadModelDocument>& value) override;
    void Transform(const Similarity& to) override;
    const CmCollection* Inside() const override;

protected:
    Ref<CmEntity> CreateSame() const override { return std::make_shared<CmSymbolEntity>(); }

private:
    bool IsBlockCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const;

    QString fName;
    Ref<CmEntities> fAttributes;  // made when first asked
    mutable std::weak_ptr<ICadModelBlock> fBlock;
    mutable bool fIsInsideItself = false;  // while a block is measured that may hold this very symbol
};

}  // namespace cad
