#include "COMMON/CAD/model/Entities.h"

#include <algorithm>
#include <limits>

#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/model/SymbolEntity.h"
#include "COMMON/CAD/model/TextEntity.h"
#include "COMMON/CAD/model/VertexEntities.h"

namespace cad {
namespace {

class CmEntityCollectionEnumerator : public ICadModelEntitiesEnumerator {
public:
    explicit CmEntityCollectionEnumerator(Ref<const CmEntitiesCollection> collection)
        : fCollection(std::move(collection)) {}

    bool MoveNext() override {
        if (fIndex + 1 >= fCollection->Count()) return false;
        ++fIndex;
        return true;
    }
    Ref<ICadModelEntity> GetCurrent() const override { return fCollection->Item(fIndex); }

private:
    const Ref<const CmEntitiesCollection> fCollection;
    int fIndex = -1;
};

class CmEntityCollectionReverseEnumerator : public ICadModelEntitiesEnumerator {
public:
    explicit CmEntityCollectionReverseEnumerator(Ref<const CmEntitiesCollection> collection)
        : fCollection(std::move(collection)), fIndex(fCollection->Count()) {}

    bool MoveNext() override {
        const int next = std::min(fIndex, fCollection->Count()) - 1;
        if (next < 0) return false;
        fIndex = next;
        return true;
    }
    Ref<ICadModelEntity> GetCurrent() const override { return fCollection->Item(fIndex); }

private:
    const Ref<const CmEntitiesCollection> fCollection;
    int fIndex;
};

// Belongs to its collection.
class CmEntityCollectionReverseEnumerable : public ICadModelEntitiesEnumerable {
public:
    explicit CmEntityCollectionReverseEnumerable(CmEntitiesCollection& collection) : fCollection(collection) {}

    Ref<ICadModelEntitiesEnumerator> GetEnumerator() override {
        return std::make_shared<CmEntityCollectionReverseEnumerator>(
            std::static_pointer_cast<CmEntitiesCollection>(fCollection.shared_from_this()));
    }

private:
    CmEntitiesCollection& fCollection;
};

// What a search in a collection has found so far.
struct Nearest {
    double Distance = std::numeric_limits<double>::infinity();

    bool IsNearer(const TCadPoint3D& a, const TCadPoint3D& b) {
        const double distance = a.DistanceHorizontal(b);
        if (!(distance < Distance)) return false;
        Distance = distance;
        return true;
    }
};

}  // namespace

int ICadModelEntitiesCollection::RemoveIf(const std::function<bool(const ICadModelEntity&)>& isUnwanted) {
    return dynamic_cast<CmCollection&>(*this).RemoveObjectsIf([&](CmBaseObject& object) {
        const CmEntity* entity = object.AsEntity();
        return entity && isUnwanted(*entity);
    });
}

Ref<ICadModelEntity> CmEntitiesCollection::Item(int index) const {
    const Ref<CmBaseObject>& object = ObjectsList.at(index);
    CmEntity* entity = object->AsEntity();
    return entity ? Ref<ICadModelEntity>(object, entity) : nullptr;
}

Ref<ICadModelEntitiesEnumerator> CmEntitiesCollection::GetEnumerator() const {
    if (fCustomEnumerable) return fCustomEnumerable->GetEnumerator();
    return std::make_shared<CmEntityCollectionEnumerator>(
        std::static_pointer_cast<const CmEntitiesCollection>(shared_from_this()));
}

void CmEntitiesCollection::SetDefaultReverseEnumerator() {
    fCustomEnumerable = std::make_shared<CmEntityCollectionReverseEnumerable>(*this);
}

std::optional<Box3D> CmEntitiesCollection::GetBoundingBox() const {
    std::optional<Box3D> all;
    for (const Ref<ICadModelEntity>& entity : *this) {
        const auto box = entity->GetBoundingBox();
        if (!box) continue;
        if (!all) all = Box3D{box->Min, box->Min};
        for (const TCadPoint3D& p : {box->Min, box->Max}) {
            all->Min = {std::min(all->Min.X, p.X), std::min(all->Min.Y, p.Y), std::min(all->Min.Z, p.Z)};
            all->Max = {std::max(all->Max.X, p.X), std::max(all->Max.Y, p.Y), std::max(all->Max.Z, p.Z)};
        }
    }
    return all;
}

bool CmEntitiesCollection::IsInsideRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    const auto box = GetBoundingBox();
    return box && box->Min.X >= minPoint.X && box->Min.Y >= minPoint.Y && box->Max.X <= maxPoint.X &&
           box->Max.Y <= maxPoint.Y;
}

bool CmEntitiesCollection::IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    for (const Ref<ICadModelEntity>& entity : *this)
        if (entity->IsCrossingRect(minPoint, maxPoint)) return true;
    return false;
}

PCadPoint3D CmEntitiesCollection::GetClosestKeyPoint(const TCadPoint3D& refPoint, bool checkVisibility) const {
    Nearest nearest;
    PCadPoint3D result = nullptr;
    for (const Ref<ICadModelEntity>& entity : *this) {
        if (checkVisibility && !IsEntityVisible(*entity)) continue;
        const PCadPoint3D point = entity->GetClosestKeyPoint(refPoint);
        if (point && nearest.IsNearer(refPoint, *point)) result = point;
    }
    return result;
}

Ref<ICadModelEntity> CmEntitiesCollection::GetClosestEntity(const TCadPoint3D& refPoint, bool checkVisibility) const {
    Nearest nearest;
    Ref<ICadModelEntity> result;
    for (const Ref<ICadModelEntity>& entity : *this) {
        if (checkVisibility && !IsEntityVisible(*entity)) continue;
        const auto point = entity->GetClosestPoint(refPoint);
        if (point && nearest.IsNearer(refPoint, *point)) result = entity;
    }
    return result;
}

void CmEntitiesCollection::SelectAll() {
    for (const Ref<ICadModelEntity>& entity : *this) entity->Set_Selected(true);
}
void CmEntitiesCollection::DeselectAll() {
    for (const Ref<ICadModelEntity>& entity : *this) entity->Set_Selected(false);
}

void CmEntitiesCollection::Transform(const Similarity& to) {
    for (const Ref<CmBaseObject>& object : ObjectsList)
        if (CmEntity* entity = object->AsEntity()) entity->Transform(to);
}
void CmEntitiesCollection::Move(const TCadPoint3D& vector) { Transform({.Shift = vector}); }
void CmEntitiesCollection::Rotate(const TCadPoint3D& basePoint, double rotationAngle) {
    Transform({.Base = basePoint, .Rotation = rotationAngle});
}
void CmEntitiesCollection::Scale(const TCadPoint3D& basePoint, double scaleFactor) {
    Transform({.Base = basePoint, .Factor = scaleFactor});
}

Ref<ICadModelEntity> CmEntitiesCollection::ForEach(const TEntitiesCollectionForEachMethod& aMethod) const {
    for (const Ref<ICadModelEntity>& entity : *this)
        if (const Ref<ICadModelEntity> result = aMethod(entity)) return result;
    return nullptr;
}

void CmEntitiesCollection::AddCopies(const ICadModelEntitiesCollection& entities) {
    for (const Ref<ICadModelEntity>& entity : entities) AddObject(entity->Copy());
}

// ------------------------------------------------------------------------------------------------------------ creators

template <class T>
Ref<T> CmEntities::Added(Ref<T> entity) {
    Adopt(entity);
    if (const auto document = Get_Document()) document->ApplyActivePropsToEntity(*entity);
    return entity;
}

Ref<ICadModelTextEntity> CmEntities::AddText(const QString& textString, const TCadPoint3D& insertionPoint,
                                             double height) {
    const auto text = std::make_shared<CmTextEntity>();
    text->Set_InsertionPoint(insertionPoint);
    text->Set_TextString(textString);
    text->Set_Height(height);
    return Added(text);
}

Ref<ICadModelPolylineEntity> CmEntities::Add3DPoly(Vertices verticesList) {
    const auto polyline = std::make_shared<CmPolylineEntity>();
    polyline->Coordinates() = TPointList(verticesList);
    return Added(polyline);
}

Ref<ICadModelPolyarcEntity> CmEntities::AddPolyline(Vertices verticesList) {
    const auto polyarc = std::make_shared<CmPolyarcEntity>();
    polyarc->Coordinates() = TPointList(verticesList);
    return Added(polyarc);
}

Ref<ICadModelCircleEntity> CmEntities::AddCircle(const TCadPoint3D& center, double radius) {
    const auto circle = std::make_shared<CmCircleEntity>();
    circle->Set_InsertionPoint(center);
    circle->Set_Radius(radius);
    return Added(circle);
}

Ref<ICadModelInsertionPointEntity> CmEntities::AddPoint(const TCadPoint3D& origin) {
    const auto point = std::make_shared<CmInsertionPointEntity>();
    point->Set_InsertionPoint(origin);
    return Added(point);
}

Ref<ICadModelArcEntity> CmEntities::AddArc(const TCadPoint3D& center, double radius, double startAngle,
                                           double endAngle) {
    const auto arc = std::make_shared<CmArcEntity>();
    arc->Set_InsertionPoint(center);
    arc->Set_Radius(radius);
    arc->Set_StartAngle(startAngle);
    arc->Set_SweepAngle(NormalizeAngle(endAngle - startAngle));
    return Added(arc);
}

Ref<ICadModelSymbolEntity> CmEntities::InsertBlock(const TCadPoint3D& insertionPoint, const QString& name,
                                                   double xscale, double yscale, double zscale, double rotation) {
    const auto symbol = std::make_shared<CmSymbolEntity>();
    symbol->Set_InsertionPoint(insertionPoint);
    symbol->Set_XScale(xscale);
    symbol->Set_YScale(yscale);
    symbol->Set_ZScale(zscale);
    symbol->Set_Rotation(rotation);
    symbol->Set_Name(name);
    return Added(symbol);
}

Ref<ICadModelEllipseEntity> CmEntities::AddEllipse(const TCadPoint3D& center, const TCadPoint3D& sizeXYAndRotation,
                                                   const TCadPoint3D& aArcSection, double aXDeltaCenter,
                                                   double aYDeltaCenter) {
    const double sweep = NormalizeAngleAroundZero(aArcSection.X - aArcSection.Y);
    const auto ellipse = std::make_shared<CmEllipseEntity>();
    ellipse->Set_InsertionPoint(center);
    ellipse->Set_MajorRadius(sizeXYAndRotation.X);
    ellipse->Set_MinorRadius(sizeXYAndRotation.Y);
    ellipse->Set_Rotation(sizeXYAndRotation.Z);
    ellipse->Set_XDeltaCenter(aXDeltaCenter);
    ellipse->Set_YDeltaCenter(aYDeltaCenter);
    ellipse->Set_StartAngle(aArcSection.X);
    ellipse->Set_SweepAngle(aArcSection.Z < 0 ? -sweep : sweep);
    return Added(ellipse);
}

}  // namespace cad
