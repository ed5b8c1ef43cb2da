#include "COMMON/CAD/tools/Curves.h"

#include <cmath>
#include <numbers>

#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/model/VertexEntities.h"
#include "COMMON/CAD/tools/EntityKinds.h"

namespace cad {
namespace {

constexpr double kPi = std::numbers::pi;

TCadPoint3DArray TraceArc(const Arc& arc, double deviation) {
    TCadPoint3DArray points = ArcToPolyline(arc, deviation);
    if (points.size() > 2 && points.back() == points.front()) points.pop_back();
    return points;
}

bool IsFullEllipse(const ICadModelEllipseEntity& ellipse) {
    return !ellipse.HasSweep() || std::abs(ellipse.Get_SweepAngle()) >= 2 * kPi - 1e-9;
}

// At most 4 degrees of the parameter from point to point. The major axis runs to (sin, cos) of the rotation.
TCadPoint3DArray TraceEllipse(const ICadModelEllipseEntity& ellipse, double deviation) {
    const double a = ellipse.Get_MajorRadius(), b = ellipse.Get_MinorRadius(), turn = ellipse.Get_Rotation();
    const double sweep = IsFullEllipse(ellipse) ? 2 * kPi : ellipse.Get_SweepAngle();
    const double share = std::min(std::max(deviation, kZeroLength) / std::max(a, b),
                                  1.0);  // of the radius of a circle stretched into it
    const double step = std::min(kPi / 45, 2 * std::acos(1 - share));
    const int count = std::max(1, int(std::ceil(std::abs(sweep) / step - 1e-9)));
    TCadPoint3DArray points;
    for (int i = 0; i <= count; ++i) {
        const double angle = ellipse.Get_StartAngle() - sweep * i / count;
        const double along = a * std::cos(angle), across = b * std::sin(angle);
        points.push_back(ellipse.Get_InsertionPoint().Add(
            {along * std::sin(turn) - across * std::cos(turn), along * std::cos(turn) + across * std::sin(turn)}));
    }
    if (IsFullEllipse(ellipse)) points.pop_back();
    return points;
}

}  // namespace

TCadPoint3DArray TracePoints(const ICadModelEntity& entity, double deviation) {
    switch (entity.Get_EntityType()) {
        case kPolyline: {
            const TPointList& vertices = dynamic_cast<const ICadModelPolylineEntity&>(entity).Coordinates();
            return {vertices.begin(), vertices.end()};
        }
        case kPolyarc: {
            const auto& polyarc = dynamic_cast<const ICadModelPolyarcEntity&>(entity);
            return PolyarcToPolyline(
                polyarc.Coordinates(), polyarc.Get_Closed(), [&](int i) { return polyarc.GetBulge(i); }, deviation);
        }
        case kArc: {
            const auto& arc = dynamic_cast<const ICadModelArcEntity&>(entity);
            return TraceArc({arc.Get_InsertionPoint(), arc.Get_Radius(), arc.Get_StartAngle(), arc.Get_SweepAngle()},
                            deviation);
        }
        case kCircle: {
            const auto& circle = dynamic_cast<const ICadModelCircleEntity&>(entity);
            return TraceArc({circle.Get_InsertionPoint(), circle.Get_Radius(), 0, 2 * kPi}, deviation);
        }
        case kEllipse:
            return TraceEllipse(dynamic_cast<const ICadModelEllipseEntity&>(entity), deviation);
        default:
            return {};
    }
}

std::vector<TCadPoint3DArray> TraceRings(const ICadModelEntity& entity, double deviation) {
    std::vector<TCadPoint3DArray> rings{TracePoints(entity, deviation)};
    const auto* area = dynamic_cast<const ICadModelPolylineEntity*>(&entity);
    if (const auto holes = area ? area->Interiors() : nullptr)
        for (const Ref<ICadModelEntity>& hole : *holes)
            if (auto points = TracePoints(*hole, deviation); !points.empty()) rings.push_back(std::move(points));
    return rings;
}

bool IsClosedCurve(const ICadModelEntity& entity) {
    if (const auto* ellipse = dynamic_cast<const ICadModelEllipseEntity*>(&entity)) return IsFullEllipse(*ellipse);
    return IsClosedShapeEx(entity, false);
}

Ref<ICadModelPolylineEntity> EntityToPolylineApprox(const ICadModelEntity& entity, double maxDeviation) {
    if (IsStraightPolyline(entity)) return nullptr;
    const TCadPoint3DArray points = TracePoints(entity, maxDeviation);
    if (points.size() < 3) return nullptr;
    const auto polyline = std::make_shared<CmPolylineEntity>();
    polyline->CopyPropertiesFromEntity(entity);
    polyline->Coordinates() = TPointList(points);
    polyline->Set_Closed(IsClosedCurve(entity));
    const auto* polyarc = dynamic_cast<const ICadModelPolyarcEntity*>(&entity);
    if (const auto holes = polyarc ? polyarc->Interiors() : nullptr)
        for (const Ref<ICadModelEntity>& hole : *holes) {
            const auto traced = EntityToPolylineApprox(*hole, maxDeviation);
            polyline->Interiors()->AddObject(traced ? traced : hole->Copy());
        }
    return polyline;
}

Ref<ICadModelPolylineEntity> EllipseToPolyline(const ICadModelEllipseEntity& ellipse, double maxDeviation) {
    return EntityToPolylineApprox(ellipse, maxDeviation);
}

Ref<ICadModelPolylineEntity> PolylineCopyWithPoints(const ICadModelEntity& source, Vertices points) {
    const auto copy = std::make_shared<CmPolylineEntity>();
    copy->CopyPropertiesFromEntity(source);
    copy->Set_Handle(source.Get_Handle());
    copy->Set_XDataString(source.Get_XDataString());
    if (const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&source))
        copy->Set_PolyType(line->Get_PolyType());
    copy->Coordinates() = TPointList(points);
    return copy;
}

}  // namespace cad
