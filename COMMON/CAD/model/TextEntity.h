#pragma once
#include "COMMON/CAD/model/PointEntities.h"

namespace cad {

// The inherited scale factor is the width of its letters against their height.
class CmTextEntity : public CmRotatedScaledUniformEntity, public virtual ICadModelTextEntity {
public:
    QString Get_TextString() const override { return fTextString; }
    void Set_TextString(const QString& value) override { fTextString = value; }
    int Get_Alignment() const override { return fAlignment; }
    void Set_Alignment(int value) override { fAlignment = value; }
    double Get_Height() const override { return fHeight; }
    void Set_Height(double value) override { fHeight = value; }
    bool Get_Mask() const override { return fMask; }
    void Set_Mask(bool value) override { fMask = value; }
    Ref<ICadModelPolylineEntity> Get_Leader() const override { return fLeader; }
    void Set_Leader(const Ref<ICadModelPolylineEntity>& value) override { fLeader = value; }
    TCadPoint3D GetDestinationPoint() const override;
    TextBox GetTextBox() const override;

    int Get_EntityType() const override { return kText; }
    std::optional<Box3D> GetBoundingBox() const override;
    bool IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const override;
    void CopySpecificPropertiesFromEntity(const ICadModelEntity& aFrom) override;
    void CopyGeometryFromEntity(const ICadModelEntity& aFrom) override;  // without the leader
    void Transform(const Similarity& to) override;  // scaling makes the letters higher; their proportions stay

protected:
    Ref<CmEntity> CreateSame() const override { return std::make_shared<CmTextEntity>(); }

private:
    QString fTextString;
    double fHeight = 1;
    int fAlignment = 0;
    bool fMask = false;
    Ref<ICadModelPolylineEntity> fLeader;
};

}  // namespace cad
