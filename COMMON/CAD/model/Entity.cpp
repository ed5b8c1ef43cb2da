#include "COMMON/CAD/model/Entity.h"

#include <algorithm>
#include <numbers>

namespace cad {

TCadPoint3D Similarity::operator()(TCadPoint3D p) const {
    if (Rotation != 0) p.RotateAbout(Base, Rotation);
    if (Factor != 1) p.ScaleAbout(Base, Factor);
    return p.Add(Shift);
}

void Similarity::Apply(TPointList& points) const {
    if (Rotation != 0) TPointListTools::Rotate(points, Base, Rotation);
    if (Factor != 1) TPointListTools::Scale(points, Base, Factor);
    if (!Shift.IsZero()) TPointListTools::Translate(points, Shift);
}

double Similarity::HalfTurn() const { return Factor < 0 ? std::numbers::pi : 0; }

void CmEntity::Move(const TCadPoint3D& fromPoint, const TCadPoint3D& toPoint) {
    Move(TCadPoint3D(toPoint).Subtract(fromPoint));
}
void CmEntity::Move(const TCadPoint3D& vector) { Transform({.Shift = vector}); }
void CmEntity::Rotate(const TCadPoint3D& basePoint, double rotationAngle) {
    Transform({.Base = basePoint, .Rotation = rotationAngle});
}
void CmEntity::ScaleEntity(const TCadPoint3D& basePoint, double scaleFactor) {
    Transform({.Base = basePoint, .Factor = scaleFactor});
}

void CmEntity::SetColors(int color, TColor displayColor) {
    fColor = color;
    fDisplayColor = displayColor;
}

TColor CmEntity::Get_DisplayColor() const {
    if (fDisplayColor != kComputed) return fDisplayColor;
    if (fColor == kByBlock) return kShownByBlock;
    if (fColor == kByLayer) return kShownByLayer;
    return fColor > 0 && fColor < kByLayer ? kAciPalette[fColor] : 0;
}

void CmEntity::Set_Linetype(const QString& value) {
    if (value == fLinetype) return;
    // The table's own string is shared by all who use it.
    const auto document = Get_Document();
    fLinetype = document ? document->Get_Linetypes()->GetOrCreate(value)->Get_Name() : value;
}

PLDf CmEntity::GetLinetypeDefinition() const {
    const auto document = Get_Document();
    const auto linetype = document ? As<ICadModelLinetype>(document->Get_Linetypes()->GetByName(fLinetype)) : nullptr;
    return linetype ? linetype->GetDefinition() : nullptr;
}

void CmEntity::Set_LayerName(const QString& value) {
    if (value == fLayerName) return;
    fLayerName = value;
    fLayer.reset();
    if (const auto layer = GetLayer()) fLayerName = layer->Get_Name();
}

void CmEntity::SetLayer(const Ref<ICadModelLayer>& layer) {
    fLayerName = layer->Get_Name();
    fLayer = layer;
}

Ref<ICadModelLayer> CmEntity::GetLayer() const {
    if (const auto layer = fLayer.lock()) return layer;
    const auto document = Get_Document();
    const auto layer = document ? As<ICadModelLayer>(document->Get_Layers()->GetByName(fLayerName)) : nullptr;
    fLayer = layer;
    return layer;
}

// In the hands of tools that take an entity out of its drawing it keeps its layer; another drawing has its own.
void CmEntity::Set_Document(const Ref<ICadModelDocument>& value) {
    if (value && value != Get_Document()) fLayer.reset();
    CmBaseObject::Set_Document(value);
}

Ref<ICadModelEntity> CmEntity::Copy() const {
    Ref<CmEntity> copy = CreateSame();
    copy->CopyGeometryFromEntity(*this);
    copy->CopyPropertiesFromEntity(*this);
    copy->CopySpecificPropertiesFromEntity(*this);
    copy->Set_XDataString(Get_XDataString());
    copy->fSelected = fSelected;
    return copy;
}

void CmEntity::CopyPropertiesFromEntity(const ICadModelEntity& entity) {
    fLayerName = entity.Get_LayerName();
    fLinetype = entity.Get_Linetype();
    fLayer.reset();
    fLinetypeScale = entity.Get_LinetypeScale();
    fLineweight = entity.Get_Lineweight();
    SetColors(entity.Get_Color(), entity.Get_DisplayColor());
}

void CmEntity::Delete() {
    const auto owner = As<ICadModelCollection>(Get_Owner());
    if (const int index = owner ? owner->IndexOf(*this) : -1; index >= 0) owner->Delete(index);
}

std::optional<Box3D> CmEntity::GetBoundingBoxAndMaxSize(double& maxSize) const {
    const auto box = GetBoundingBox();
    maxSize = box ? std::max(box->Max.Y - box->Min.Y, box->Max.X - box->Min.X) : 0;
    return box;
}

bool CmEntity::IsBBCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    const auto box = GetBoundingBox();
    return box && box->Min.X <= maxPoint.X && box->Max.X >= minPoint.X && box->Min.Y <= maxPoint.Y &&
           box->Max.Y >= minPoint.Y;
}

bool CmEntity::IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    return IsBBCrossingRect(minPoint, maxPoint);
}

bool CmEntity::IsInsideRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    const auto box = GetBoundingBox();
    return box && box->Min.X >= minPoint.X && box->Min.Y >= minPoint.Y && box->Max.X <= maxPoint.X &&
           box->Max.Y <= maxPoint.Y;
}

bool CmEntity::IsInsidePolygon(Vertices polygon) const {
    const auto box = GetBoundingBox();
    return box && TPointListTools::IsPointsInPolygon(polygon, TPointList().WithBoundingBox(box->Min, box->Max));
}

bool CmEntity::IsIntersectPolyline(Vertices polyline, bool isPolylineClosed) const {
    const auto box = GetBoundingBox();
    return box && TPointListTools::PolylinesIntersect(polyline, TPointList().WithBoundingBox(box->Min, box->Max),
                                                      isPolylineClosed, true);
}

bool IsLineInsidePolygon(Vertices polygon, Vertices line, bool isClosed) {
    return TPointListTools::IsPointsInPolygon(polygon, line) &&
           !TPointListTools::PolylinesIntersect(polygon, line, true, isClosed);
}

}  // namespace cad
