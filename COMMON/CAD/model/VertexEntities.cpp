#include "COMMON/CAD/model/VertexEntities.h"

#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/OffsetPolyline.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/model/PolyarcOffset.h"

#include <algorithm>
#include <ranges>

namespace cad {
namespace {

struct Segment {
    TCadPoint3D A, B;
    std::optional<Arc> Curve;

    double Length() const { return Curve ? std::abs(Curve->Sweep) * Curve->Radius : A.DistanceHorizontal(B); }
};

auto Segments(const CmPolyarcEntity& line, bool withClosing) {
    const Edges edges(line.Coordinates(), withClosing);
    return std::views::iota(0, edges.Count()) | std::views::transform([&line, edges](int i) {
               return Segment{edges.Start(i), edges.End(i),
                              ArcFromBulge(edges.Start(i), edges.End(i), line.GetBulge(i))};
           });
}

// Along the arc from its start, and across it, positive on the left. A station longer than the arc lies beside it.
StationAndOffset ArcStationOffset(const TCadPoint3D& p, const Arc& arc) {
    const double side = arc.Sweep < 0 ? -1 : 1;
    const double turned = NormalizeAngle(side * (arc.Center.AzimuthTo(p) - arc.Start));
    return {turned * arc.Radius, side * (arc.Radius - arc.Center.DistanceHorizontal(p))};
}

}  // namespace

// ------------------------------------------------------------------------------------------------------- vertex lists

std::optional<TPointListTools::ProjectedPoint> CmVertexListEntity::GetClosestPointEx(
    const TCadPoint3D& refPoint) const {
    return TPointListTools::GetHorizontalClosestProjectedPoint(fCoordinates, refPoint, fClosed);
}

std::optional<TCadPoint3D> CmVertexListEntity::GetClosestPoint(const TCadPoint3D& refPoint) const {
    const auto closest = GetClosestPointEx(refPoint);
    return closest ? std::optional(closest->Point) : std::nullopt;
}

PCadPoint3D CmVertexListEntity::GetClosestKeyPoint(const TCadPoint3D& refPoint) const {
    return fCoordinates.GetHorizontalClosestPoint(refPoint);
}

Ref<ICadModelEntity> CmVertexListEntity::Offset(double distance) const {
    auto line = OffsetPolyline(fCoordinates, fClosed, distance);
    if (!line) return nullptr;
    const Ref<ICadModelEntity> copy = Copy();
    As<ICadModelVertexListEntity>(copy)->Coordinates().Assign(std::move(*line));
    return copy;
}

std::optional<Box3D> CmVertexListEntity::GetBoundingBox() const {
    if (fCoordinates.Count() == 0) return {};
    const auto [min, max] = fCoordinates.GetBoundingBox();
    return Box3D{min, max};
}

bool CmVertexListEntity::IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    return fCoordinates.IsIntersectRect(minPoint.X, minPoint.Y, maxPoint.X, maxPoint.Y, fClosed);
}

bool CmVertexListEntity::IsInsidePolygon(Vertices polygon) const {
    return fCoordinates.Count() > 0 && IsLineInsidePolygon(polygon, fCoordinates, fClosed);
}

bool CmVertexListEntity::IsIntersectPolyline(Vertices polyline, bool isPolylineClosed) const {
    return fCoordinates.IsIntersectPolyline(polyline, isPolylineClosed, fClosed);
}

void CmVertexListEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmVertexListEntity&>(aFrom);
    fClosed = from.fClosed;
    fCoordinates = from.fCoordinates;
}

// ---------------------------------------------------------------------------------------------------------- polylines

Ref<ICadModelPlanarEntities> CmPolylineEntity::Interiors() {
    if (!fInteriors) fInteriors = std::make_shared<CmEntities>();
    return fInteriors;
}
Ref<const ICadModelPlanarEntities> CmPolylineEntity::Interiors() const { return fInteriors; }

void CmPolylineEntity::Transform(const Similarity& to) {
    CmVertexListEntity::Transform(to);
    if (fInteriors) fInteriors->Transform(to);
}

void CmPolylineEntity::CopySpecificPropertiesFromEntity(const ICadModelEntity& aFrom) {
    fPolyType = dynamic_cast<const CmPolylineEntity&>(aFrom).fPolyType;
}

void CmPolylineEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmPolylineEntity&>(aFrom);
    CmVertexListEntity::CopyGeometryFromEntity(aFrom);
    if (fInteriors) fInteriors->Clear();
    if (!from.fInteriors) return;
    Interiors();
    fInteriors->AddCopies(*from.fInteriors);
}

// ---------------------------------------------------------------------------------------------------------- polyarcs

void CmPolyarcEntity::AddVertexB(double x, double y, double z, double bulge) {
    AppendVertex(x, y, z);
    SetBulge(CoordinatesCount() - 1, bulge);
}

double CmPolyarcEntity::GetBulge(int index) const {
    Get_Vertex(index);
    return index < int(fBulges.size()) ? fBulges[index] : 0;
}

void CmPolyarcEntity::SetBulge(int index, double bulge) {
    Get_Vertex(index);
    if (index >= int(fBulges.size())) fBulges.resize(index + 1);
    fBulges[index] = bulge;
}

void CmPolyarcEntity::InsertVertex(int index, const TCadPoint3D& vertex) {
    ForgetSurplusBulges();
    CmPolylineEntity::InsertVertex(index, vertex);
    if (index < int(fBulges.size())) fBulges.insert(fBulges.begin() + index, 0);
}

void CmPolyarcEntity::DeleteVertex(int i) {
    ForgetSurplusBulges();
    CmPolylineEntity::DeleteVertex(i);
    if (i < int(fBulges.size())) fBulges.erase(fBulges.begin() + i);
}

// Left by vertices that were removed through Coordinates().
void CmPolyarcEntity::ForgetSurplusBulges() {
    if (int(fBulges.size()) > CoordinatesCount()) fBulges.resize(CoordinatesCount());
}

double CmPolyarcEntity::Length() const {
    double length = 0;
    for (const Segment& segment : Segments(*this, false)) length += segment.Length();
    return length;
}

// Between each arc and its chord lies a segment of a circle: right of the chord, thus outside of a counter-clockwise
// outline, when the arc turns counter-clockwise.
double CmPolyarcEntity::Area() const {
    double area = CmPolylineEntity::Area();
    for (const auto& [a, b, arc] : Segments(*this, true))
        if (arc) area -= arc->Radius * arc->Radius * (arc->Sweep - std::sin(arc->Sweep)) / 2;
    return area;
}

Ref<ICadModelEntity> CmPolyarcEntity::Offset(double distance) const {
    if (std::ranges::all_of(fBulges, [](double bulge) { return bulge == 0; }))
        return CmPolylineEntity::Offset(distance);
    std::vector<BulgeVertex> vertices;
    for (int i = 0; i < CoordinatesCount(); ++i) vertices.push_back({Get_Vertex(i), GetBulge(i)});
    const auto parallel = OffsetPolyarc(vertices, Get_Closed(), distance);
    if (!parallel) return nullptr;
    const auto copy = As<CmPolyarcEntity>(Copy());
    copy->Coordinates().Clear();
    copy->fBulges.clear();
    for (const auto& [p, bulge] : *parallel) copy->AddVertexB(p.X, p.Y, p.Z, bulge);
    return copy;
}

std::optional<Box3D> CmPolyarcEntity::GetBoundingBox() const {
    auto box = CmPolylineEntity::GetBoundingBox();
    for (const auto& [a, b, arc] : Segments(*this, Get_Closed())) {
        if (!arc) continue;
        const auto [min, max] = ArcBoundingBox(*arc);
        box->Min = {std::min(box->Min.X, min.X), std::min(box->Min.Y, min.Y), box->Min.Z};
        box->Max = {std::max(box->Max.X, max.X), std::max(box->Max.Y, max.Y), box->Max.Z};
    }
    return box;
}

bool CmPolyarcEntity::IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    return std::ranges::any_of(Segments(*this, Get_Closed()), [&](const Segment& segment) {
        return segment.Curve ? ArcCrossesRect(*segment.Curve, minPoint, maxPoint)
                             : SegmentCrossesRect(segment.A, segment.B, minPoint, maxPoint);
    });
}

TCadPoint3DArray CmPolyarcEntity::Chords() const {
    return PolyarcToPolyline(
        Coordinates(), Get_Closed(), [&](int i) { return GetBulge(i); }, kChordDeviation);
}

bool CmPolyarcEntity::IsInsidePolygon(Vertices polygon) const {
    return CoordinatesCount() > 0 && IsLineInsidePolygon(polygon, Chords(), Get_Closed());
}

bool CmPolyarcEntity::IsIntersectPolyline(Vertices polyline, bool isPolylineClosed) const {
    return TPointListTools::PolylinesIntersect(polyline, Chords(), isPolylineClosed, Get_Closed());
}

std::optional<TPointListTools::ProjectedPoint> CmPolyarcEntity::GetClosestPointEx(const TCadPoint3D& refPoint) const {
    if (CoordinatesCount() == 0) return {};
    const TCadPoint3D first = Get_Vertex(0);
    TPointListTools::ProjectedPoint best{.Point = first, .DistanceFromRef = first.DistanceHorizontal(refPoint)};
    double begin = 0;
    int end = 0;  // the vertex, from 0, at which the segment ends
    for (const Segment& segment : Segments(*this, Get_Closed())) {
        ++end;
        const auto& [a, b, arc] = segment;
        const double length = segment.Length();
        const auto [station, offset] = arc ? ArcStationOffset(refPoint, *arc) : StationOffset(refPoint, a, b);
        const bool isProjected = station > 0 && station < length;
        const double distance = isProjected ? offset : b.DistanceHorizontal(refPoint);
        if (std::abs(distance) < std::abs(best.DistanceFromRef)) {
            const double along = isProjected ? station : length;
            TCadPoint3D point = arc ? arc->At(arc->Center.AzimuthTo(refPoint)) : PointAtDistance(a, b, station);
            point.Z = std::lerp(a.Z, b.Z, station / length);
            best = {isProjected ? point : b, begin + along, along, distance, isProjected ? end : end + 1, isProjected};
        }
        begin += length;
    }
    return best;
}

void CmPolyarcEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmPolyarcEntity&>(aFrom);
    CmPolylineEntity::CopyGeometryFromEntity(aFrom);
    fBulges = from.fBulges;
}

}  // namespace cad
