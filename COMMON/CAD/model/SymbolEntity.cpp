#include "COMMON/CAD/model/SymbolEntity.h"

#include <QScopedValueRollback>
#include <QStringList>
#include <algorithm>
#include <array>

#include "COMMON/CAD/model/Entities.h"

namespace cad {

CmSymbolEntity::~CmSymbolEntity() {
    if (fAttributes) fAttributes->SetContainer(nullptr);
}

void CmSymbolEntity::Set_Name(const QString& value) {
    if (value == fName) return;
    fName = value;
    fBlock.reset();
}

void CmSymbolEntity::Set_Document(const Ref<ICadModelDocument>& value) {
    if (value && value != Get_Document()) fBlock.reset();
    CmRotatedScaledEntity::Set_Document(value);
}

Ref<ICadModelBlock> CmSymbolEntity::GetBlock() const {
    if (const auto block = fBlock.lock()) return block;
    const auto document = Get_Document();
    const auto block = document ? As<ICadModelBlock>(document->Get_Blocks()->GetByName(fName)) : nullptr;
    fBlock = block;
    return block;
}

Ref<ICadModelTextEntities> CmSymbolEntity::GetAttributes() {
    if (!fAttributes) {
        fAttributes = std::make_shared<CmEntities>();
        fAttributes->SetContainer(this);
    }
    return fAttributes;
}
const CmCollection* CmSymbolEntity::Inside() const { return fAttributes.get(); }
bool CmSymbolEntity::HasAttributes() const { return fAttributes && !fAttributes->IsEmpty(); }

QString CmSymbolEntity::GetAttrString(bool skipEmptyAttr) const {
    QStringList pairs;
    for (int i = 0; HasAttributes() && i < fAttributes->Count(); ++i) {
        const auto text = As<ICadModelTextEntity>(fAttributes->Item(i));
        if (!text || (skipEmptyAttr && text->Get_TextString().isEmpty())) continue;
        pairs.append(text->Get_XDataString() + u'=' + text->Get_TextString());
    }
    return pairs.join(u';');
}

std::optional<Box3D> CmSymbolEntity::GetBoundingBox() const {
    const auto block = GetBlock();
    const TCadPoint3D place = Get_InsertionPoint();
    if (!block) return Box3D{TCadPoint3D(place).AddXYZ(-0.2, -0.2, 0), TCadPoint3D(place).AddXYZ(0.2, 0.2, 0)};

    if (fIsInsideItself) return {};
    const QScopedValueRollback isMeasured(fIsInsideItself, true);
    const auto box = block->GetBoundingBox();
    if (!box) return {};
    std::array<TCadPoint3D, 4> corners{
        box->Min, box->Max, {box->Min.X, box->Max.Y, box->Min.Z}, {box->Max.X, box->Min.Y, box->Max.Z}};
    for (TCadPoint3D& p : corners)
        p.MultiplyBy({Get_XScale(), Get_YScale(), Get_ZScale()}).RotateAboutOrigin(Get_Rotation()).Add(place);
    const auto [min, max] = TPointListTools::GetBoundingBox(corners);
    return Box3D{min, max};
}

bool CmSymbolEntity::IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    return IsBlockCrossingRect(minPoint, maxPoint) || (fAttributes && fAttributes->IsCrossingRect(minPoint, maxPoint));
}

// By its entities where the block stands upright, else by its box.
bool CmSymbolEntity::IsBlockCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    if (!IsBBCrossingRect(minPoint, maxPoint)) return false;
    const auto block = GetBlock();
    if (!block || Get_Rotation() != 0 || Get_XScale() == 0 || Get_YScale() == 0) return true;

    const QScopedValueRollback isMeasured(fIsInsideItself, true);
    const auto inBlock = [&](TCadPoint3D p) {
        return p.Subtract(Get_InsertionPoint()).DivideBy({Get_XScale(), Get_YScale(), 1});
    };
    const auto [min, max] = TPointListTools::GetBoundingBox(std::array{inBlock(minPoint), inBlock(maxPoint)});
    return block->IsCrossingRect(min, max);
}

Ref<ICadModelEntitiesCollection> CmSymbolEntity::Explode() {
    const auto block = GetBlock();
    if (!block) return nullptr;
    const auto parts = std::make_shared<CmEntities>();
    for (int i = 0; i < block->Count(); ++i)
        if (const auto entity = block->Item(i)) parts->AddObject(entity->Copy());
    parts->Transform({.Rotation = Get_Rotation(), .Factor = Get_XScale(), .Shift = Get_InsertionPoint()});
    if (const auto owner = As<ICadModelCollection>(Get_Owner())) {
        owner->AddCollection(*parts);
        Delete();
    }
    return parts;
}

void CmSymbolEntity::Transform(const Similarity& to) {
    CmRotatedScaledEntity::Transform(to);
    if (fAttributes) fAttributes->Transform(to);
}

void CmSymbolEntity::CopySpecificPropertiesFromEntity(const ICadModelEntity& aFrom) {
    Set_Name(dynamic_cast<const CmSymbolEntity&>(aFrom).fName);
}

}  // namespace cad
