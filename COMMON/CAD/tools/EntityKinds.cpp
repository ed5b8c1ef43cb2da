#include "COMMON/CAD/tools/EntityKinds.h"

#include <cmath>
#include <functional>

#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/CAD/model/Entity.h"
#include "COMMON/CAD/tools/Curves.h"

namespace cad {
namespace {

template <class Test>
bool IsAnyOf(const ICadModelEntitiesCollection& entities, Test&& test) {
    return entities.ForEach([&](const Ref<ICadModelEntity>& entity) { return test(*entity) ? entity : nullptr; }) !=
           nullptr;
}

template <class Test>
bool IsComplexOf(const ICadModelEntity& entity, Test&& test) {
    const auto* complex = dynamic_cast<const ICadModelComplexEntity*>(&entity);
    return complex && !IsAnyOf(*complex->Get_Members(), std::not_fn(test));
}

}  // namespace

bool IsClosedShape(const ICadModelEntity& entity) { return IsClosedShapeEx(entity, true); }

bool IsClosedShapeEx(const ICadModelEntity& entity, bool acceptCoincidentEnds) {
    if (entity.Get_EntityType() == kCircle) return true;
    const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&entity);
    return line && (line->Get_Closed() || (acceptCoincidentEnds && line->CoordinatesCount() > 2 &&
                                           line->Coordinates().IsClosed(kSamePointTolerance)));
}

bool IsComplexOfClosedShapes(const ICadModelEntity& entity, bool acceptCoincidentEnds) {
    return IsComplexOf(entity,
                       [&](const ICadModelEntity& member) { return IsClosedShapeEx(member, acceptCoincidentEnds); });
}

bool IsComplexOfPolylines(const ICadModelEntity& entity) {
    return IsComplexOf(entity, [](const ICadModelEntity& member) { return member.Get_EntityType() == kPolyline; });
}

bool IsStraightPolyline(const ICadModelEntity& entity) {
    if (entity.Get_EntityType() == kPolyline) return true;
    const auto* polyarc = dynamic_cast<const ICadModelPolyarcEntity*>(&entity);
    if (!polyarc) return false;
    for (int i = 0; i < polyarc->CoordinatesCount(); ++i)
        if (polyarc->GetBulge(i) != 0) return false;
    return true;
}

bool IsPolylineEntity(const ICadModelEntity& entity) {
    return entity.Get_EntityType() == kPolyline || entity.Get_EntityType() == kPolyarc;
}

bool IsLinearEntity(const ICadModelEntity& entity) {
    return IsPolylineEntity(entity) || entity.Get_EntityType() == kArc || entity.Get_EntityType() == kCircle;
}

bool HasZeroInsertionPoint(const ICadModelEntity& entity) {
    const int type = entity.Get_EntityType();
    if (type != kSymbol && type != kPoint) return type == kNoGeometry;
    const TCadPoint3D p = dynamic_cast<const ICadModelInsertionPointEntity&>(entity).Get_InsertionPoint();
    return p.X == 0 && p.Y == 0;
}

bool IsPointInsideEntity(const ICadModelEntity& entity, double x, double y) {
    const TCadPoint3D p{x, y};
    const auto holds = [&](const ICadModelEntity& part) { return IsPointInsideEntity(part, x, y); };
    if (const auto* complex = dynamic_cast<const ICadModelComplexEntity*>(&entity))
        return IsAnyOf(*complex->Get_Members(), holds);
    if (entity.Get_EntityType() == kCircle) {
        const auto& circle = dynamic_cast<const ICadModelCircleEntity&>(entity);
        return circle.Get_InsertionPoint().DistanceHorizontal(p) <= circle.Get_Radius();
    }
    const auto* area = dynamic_cast<const ICadModelPolylineEntity*>(&entity);
    if (!area) return false;
    const bool isInOutline = IsStraightPolyline(entity) ? area->Coordinates().IsPointInPolygon(p)
                                                        : PointInPolygon(TracePoints(entity, kChordDeviation), p);
    const auto holes = area->Interiors();
    return isInOutline && !(holes && IsAnyOf(*holes, holds));
}

bool IsPointNearPolyline(const ICadModelPolylineEntity& polyline, double x, double y, double tolerance) {
    const TCadPoint3DArray points = TracePoints(polyline, kChordDeviation);
    const Edges edges(points, polyline.Get_Closed());
    for (int i = 0; i < edges.Count(); ++i) {
        const double length = edges.Length(i);
        const auto [station, offset] = StationOffset({x, y}, edges.Start(i), edges.End(i));
        if (length != 0 && station >= -tolerance && station <= length + tolerance && std::abs(offset) <= tolerance)
            return true;
    }
    return false;
}

bool PolylineHasVertexAt(const ICadModelEntity& entity, double x, double y) {
    const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&entity);
    return line && TPointListTools::PointIndex(line->Coordinates(), x, y) >= 0;
}

QString EntityTypeName(const ICadModelEntity& entity) {
    switch (entity.Get_EntityType()) {
        case kPolyline:
        case kPolyarc: {
            const auto& line = dynamic_cast<const ICadModelPolylineEntity&>(entity);
            if (line.Get_PolyType() >= 1 && line.Get_PolyType() <= 3) return u"Spline"_qs;
            const bool isShape = line.Get_PolyType() == 4 || line.Get_PolyType() == 5 || line.Get_Closed();
            return isShape ? u"Shape"_qs : u"Line"_qs;
        }
        case kArc:
            return u"Arc"_qs;
        case kSymbol:
            return u"Symbol"_qs;
        case kCircle:
            return u"Circle"_qs;
        case kPoint:
            return u"Point"_qs;
        case kText:
            return u"Text"_qs;
        case kComplex:
            return u"Complex"_qs;
        default:
            return u"Unknown"_qs;
    }
}

}  // namespace cad
