#include "COMMON/CAD/dxf/EntityFactory.h"

#include <algorithm>
#include <array>

#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/model/LinetypePattern.h"
#include "COMMON/CAD/model/Tables.h"

namespace cad {
namespace {

constexpr double kPi = std::numbers::pi;
constexpr int kPointWeight = 50;

// The widths of the pens by their numbers, in millimetres. All further ones are as wide as the last.
constexpr std::array lwmma = {0.15, 0.18, 0.25, 0.35, 0.5, 0.7, 1.0, 1.5, 2.0};
constexpr int kLastPen = 39;

}  // namespace

TCadModelEntityFactory::TCadModelEntityFactory(Ref<ICadModelDocument> document)
    : d(std::move(document)), e(d->Get_ModelSpace()) {}

// Parsers name the layer and the linetype anew for every entity, and mostly the same.
void TCadModelEntityFactory::SetLayer(const QString& layerName) {
    if (const auto active = d->Get_ActiveLayer(); !active || active->Get_Name() != layerName)
        d->SetActiveLayer(layerName);
}

bool TCadModelEntityFactory::SetLineStyle(const QString& lineStyle) {
    if (const auto active = d->Get_ActiveLinetype(); active && active->Get_Name() == lineStyle) return true;
    const bool isKnown = d->Get_Linetypes()->GetByName(lineStyle) != nullptr;
    d->SetActiveLinetype(isKnown ? lineStyle : u"CONTINUOUS"_qs);
    return isKnown;
}

void TCadModelEntityFactory::TSSetLineWeight(double wmm) {
    const auto pen = std::ranges::lower_bound(lwmma, wmm);
    SetLineWeightNr(pen == lwmma.end() ? kLastPen : int(pen - lwmma.begin()));
}

void TCadModelEntityFactory::SetAngle(double degrees) { fAngle = NormalizeAngle(-degrees, GetFullAngle()) * kPi / 180; }

bool TCadModelEntityFactory::SetCellStyle(const QString& cellName) {
    fCellName = cellName;
    return true;
}

// ----------------------------------------------------------------------------------------------------------------
// lines

void TCadModelEntityFactory::AddVertexB(double x, double y, double z, double bulge) {
    PointList.push_back({x, y, z});
    Bulges.push_back(bulge);
    HasBulges |= bulge != 0;
}

void TCadModelEntityFactory::ApplyExtrusion() {
    for (TCadPoint3D& vertex : PointList) vertex.X = -vertex.X;
}

Ref<ICadModelPolylineEntity> TCadModelEntityFactory::EndPolyline() {
    if (PointList.empty()) return nullptr;
    Ref<ICadModelPolylineEntity> line;
    if (HasBulges) {
        const auto polyarc = e->AddPolyline(PointList);
        for (int i = 0; i < std::ssize(PointList); ++i) polyarc->SetBulge(i, Bulges[i]);
        line = polyarc;
    } else {
        line = e->Add3DPoly(PointList);
    }
    line->Set_LinetypeScale(fScale);
    PointList.clear();
    Bulges.clear();
    HasBulges = false;
    return line;
}

Ref<ICadModelPolylineEntity> TCadModelEntityFactory::CloseAs(int polyType) {
    const auto line = EndPolyline();
    if (!line) return nullptr;
    line->Set_Closed(true);
    line->Set_PolyType(polyType);
    return line;
}

Ref<ICadModelPolylineEntity> TCadModelEntityFactory::ClosePolyline() {
    if (PointList.size() > 1 && PointList.back() == PointList.front()) PointList.pop_back();
    return CloseAs(0);
}

Ref<ICadModelPolylineEntity> TCadModelEntityFactory::CloseSolid() {
    if (PointList.size() == 4) std::swap(PointList[2], PointList[3]);
    return CloseAs(kSolidFill);
}

Ref<ICadModelPolylineEntity> TCadModelEntityFactory::Close3dFace() {
    const auto face = ClosePolyline();
    if (face) face->Set_PolyType(k3dFace);
    return face;
}

Ref<ICadModelPolylineEntity> TCadModelEntityFactory::CloseSolidHatch() { return CloseAs(kHatchFill); }

// ------------------------------------------------------------------------------------------------------- other
// entities

Ref<ICadModelInsertionPointEntity> TCadModelEntityFactory::AddPoint(double x, double y, double z) {
    const auto point = e->AddPoint({x, y, z});
    point->Set_Lineweight(kPointWeight);
    return point;
}

Ref<ICadModelInsertionPointEntity> TCadModelEntityFactory::AddCell3d(double x, double y, double z) {
    if (fCellName.isEmpty()) return e->AddPoint({x, y, z});
    return e->InsertBlock({x, y, z}, fCellName, fScale, fScale, fScale, fAngle);
}

Ref<ICadModelTextEntity> TCadModelEntityFactory::AddText3d(double x, double y, double z, const QString& text) {
    const auto entity = e->AddText(text, {x, y, z}, fFontHeight);
    entity->Set_Rotation(fAngle);
    entity->Set_Alignment(fTextAlign);
    return entity;
}

Ref<ICadModelCircleEntity> TCadModelEntityFactory::AddCircle(double xc, double yc, double r, int polyType) {
    const auto circle = e->AddCircle({xc, yc, 0}, r);
    circle->Set_PolyType(polyType);
    return circle;
}

Ref<ICadModelArcEntity> TCadModelEntityFactory::AddArc(double xc, double yc, double r, double sA, double swAng) {
    const auto arc = e->AddArc({xc, yc, 0}, r, kPi / 2 - sA, 0);
    arc->Set_SweepAngle(-swAng);
    return arc;
}

Ref<ICadModelEllipseEntity> TCadModelEntityFactory::AddEllipse(double xc, double yc, double r1, double r2, double a,
                                                               double aStartPointAngle, double aEndPointAngle,
                                                               double aExtrusion, double aXDeltaCenter,
                                                               double aYDeltaCenter) {
    return e->AddEllipse({xc, yc, 0}, {r1, r2, a}, {aStartPointAngle, aEndPointAngle, aExtrusion}, aXDeltaCenter,
                         aYDeltaCenter);
}

void TCadModelEntityFactory::AddLayer(int color, bool isColorIndexed, const QString& name, const QString& linetype,
                                      int lineWeight, bool layerOn) {
    const auto layer = As<ICadModelLayer>(d->Get_Layers()->GetOrCreate(name));
    isColorIndexed ? layer->Set_Color(color) : layer->Set_DisplayColor(TColor(color));
    layer->Set_Linetype(linetype);
    layer->Set_Lineweight(lineWeight);
    layer->Set_LayerOn(layerOn);
}

// ----------------------------------------------------------------------------------------------------------
// definitions

void TCadModelEntityFactory::DropDefinition() {
    for (int i = e->Count() - 1; i >= fStartDefinitionIndex; --i) e->Delete(i);
}

void TCadModelEntityFactory::EndCellDef(double x, double y, const QString& cellName) {
    const auto block = As<ICadModelBlock>(d->Get_Blocks()->GetOrCreate(cellName));
    if (block->IsEmpty()) {
        for (int i = fStartDefinitionIndex; i < e->Count(); ++i) block->AddObject(e->BaseItem(i));
        block->Move({-x, -y, 0});
    }
    DropDefinition();
}

void TCadModelEntityFactory::EndLineDef(double x, double y, double length, const QString& lineName,
                                        const QString& lineDesc) {
    e->DeselectAll();
    if (lineName != u"CONTINUOUS") {
        for (int i = fStartDefinitionIndex; i < e->Count(); ++i) e->Item(i)->Set_Selected(true);
        const auto linetype = As<CmLinetype>(d->Get_Linetypes()->GetOrCreate(lineName));
        if (!linetype->fDefinition) linetype->fDefinition = BuildLinetypeDefinition(*e, lineName, x, y, length);
        linetype->Set_Description(lineDesc);
    }
    DropDefinition();
}

void TCadModelEntityFactory::UpdateDocumentVariables() {
    d->SetVariable(u"TEXTSIZE"_qs, fFontHeight);
    d->SetVariable(u"CELTSCALE"_qs, fScale);
}

}  // namespace cad
