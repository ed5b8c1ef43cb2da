#include "COMMON/CAD/model/ComplexEntity.h"

namespace cad {

bool CmComplexEntity::IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    return fMembers->IsCrossingRect(minPoint, maxPoint);
}

PCadPoint3D CmComplexEntity::GetClosestKeyPoint(const TCadPoint3D& refPoint) const {
    return fMembers->GetClosestKeyPoint(refPoint, false);
}

std::optional<TCadPoint3D> CmComplexEntity::GetClosestPoint(const TCadPoint3D& refPoint) const {
    const auto closest = fMembers->GetClosestEntity(refPoint, false);
    return closest ? closest->GetClosestPoint(refPoint) : std::nullopt;
}

void CmComplexEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmComplexEntity&>(aFrom);
    fMembers->Clear();
    fMembers->AddCopies(*from.fMembers);
}

}  // namespace cad
