#include "COMMON/CAD/tools/DivideEntities.h"

#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/Region.h"

namespace cad {
namespace {

constexpr double kArcDeviation = 0.1;

class TCmDropEntitiesByPolygonCallback : public TEntitiesDivideInsideOutside::ICallback {
public:
    TCmDropEntitiesByPolygonCallback(const Ref<ICadModelEntities>& entities, const Ref<ICadModelPolylineEntity>& buffer,
                                     bool removeBufferByHandle, bool inside)
        : fEntities(entities), fBuffer(buffer), fInside(inside) {
        if (!removeBufferByHandle || buffer->Get_Handle().isEmpty()) return;
        int i = entities->Count() - 1;
        while (i >= 0 && entities->BaseItem(i)->Get_Handle() != buffer->Get_Handle()) --i;
        if (i >= 0) entities->Delete(i);
    }

    Ref<ICadModelEntities> GetSourceEntities() override { return fEntities; }
    Ref<ICadModelPolylineEntity> GetBuffer() override { return fBuffer; }
    void EntityClassified(const Ref<ICadModelEntity>&, const Ref<ICadModelEntity>& piece, bool inside) override {
        if (inside == fInside) fDroppedEntities->InternalAdd(piece);
    }
    Ref<ICadModelEntities> GetResult() override { return fDroppedEntities; }

private:
    Ref<ICadModelEntities> fEntities;
    Ref<ICadModelPolylineEntity> fBuffer;
    Ref<ICadModelEntities> fDroppedEntities = std::make_shared<CmEntities>();
    bool fInside;
};

struct Piece {
    Ref<ICadModelEntity> Entity;
    bool IsInside;
};
using Pieces = std::vector<Piece>;

Box BoxOf(const TCadPoint3DArray& points) {
    const auto [min, max] = TPointListTools::GetBoundingBox(points);
    return {min.X, min.Y, max.X, max.Y};  // without points it meets nothing
}

// The outlines of what the polygons cover together.
Rings Joined(const std::vector<const TNvPolygonizer::Polygon*>& polygons) {
    TNvPolygonizer joined;
    for (const TNvPolygonizer::Polygon* polygon : polygons) joined.AddVectorsOrSubstarctIfExists(polygon->Outline);
    joined.CreatePolygons();
    Rings rings;
    for (const auto& polygon : joined.ResultPolygonsList())
        rings.emplace_back(polygon->Outline.begin(), polygon->Outline.end());
    return rings;
}

class Divider {
public:
    explicit Divider(const ICadModelPolylineEntity& buffer)
        : fBuffer(TraceRings(buffer, kArcDeviation)), fAround(BoxOf(fBuffer.Outlines().front())) {}

    Pieces Divide(const Ref<ICadModelEntity>& entity) const {
        const Rings rings = TraceRings(*entity, kArcDeviation);
        if (rings.front().empty()) return {};
        if (!fAround.Meets(BoxOf(rings.front()))) return {{entity, false}};
        const bool isClosed = IsClosedCurve(*entity);
        Pieces pieces = isClosed || IsClosedShape(*entity) ? CutArea(entity, rings) : Pieces{};
        return pieces.empty() ? CutLine(entity, rings.front(), isClosed) : pieces;
    }

private:
    bool HasOnEdgeOrInside(const TCadPoint3D& p) const { return fBuffer.Contains(p) || fBuffer.IsOnEdge(p); }

    Pieces CutArea(const Ref<ICadModelEntity>& entity, const Rings& rings) const;
    Pieces CutLine(const Ref<ICadModelEntity>& entity, const TCadPoint3DArray& line, bool isClosed) const;

    const Region fBuffer;
    const Box fAround;
};

Ref<ICadModelEntity> AreaPiece(const ICadModelEntity& entity, Rings rings, const Region& area) {
    for (TCadPoint3DArray& ring : rings)
        for (TCadPoint3D& p : ring) p.Z = area.HeightNear(p);
    const auto piece = PolylineCopyWithPoints(entity, rings.front());
    piece->Set_Closed(true);
    for (std::size_t i = 1; i < rings.size(); ++i) piece->Interiors()->Add3DPoly(rings[i])->Set_Closed(true);
    return piece;
}

// Empty for an outline without an area.
Pieces Divider::CutArea(const Ref<ICadModelEntity>& entity, const Rings& rings) const {
    const Region area(rings);
    const auto beginsInArea = [&](const TCadPoint3DArray& ring) { return area.Contains(ring.front()); };
    if (!fBuffer.MeetsEdgesOf(area) && std::ranges::none_of(fBuffer.Outlines(), beginsInArea))
        return {{entity, fBuffer.Contains(rings.front().front())}};

    TNvPolygonizer polygonizer;
    for (const Rings* outlines : {&fBuffer.Outlines(), &rings})
        for (const TCadPoint3DArray& ring : *outlines) polygonizer.AddVectors(ring, true);
    polygonizer.CreatePolygons();
    struct Face {
        Rings Outlines;
        bool IsInside;
    };
    std::vector<Face> faces;
    for (const auto& polygon : polygonizer.ResultPolygonsList()) {
        Rings outlines = Joined(polygon->Holes);
        outlines.emplace(outlines.begin(), polygon->Outline.begin(), polygon->Outline.end());
        const TCadPoint3D p = PointInside(outlines);
        if (area.Contains(p)) faces.push_back({std::move(outlines), fBuffer.Contains(p)});
    }
    if (faces.empty()) return {};
    if (std::ranges::all_of(faces, [&](const Face& face) { return face.IsInside == faces.front().IsInside; }))
        return {{entity, faces.front().IsInside}};
    Pieces pieces;
    for (Face& face : faces) pieces.push_back({AreaPiece(*entity, std::move(face.Outlines), area), face.IsInside});
    return pieces;
}

// Between two cuts a segment lies on one side: that of its middle.
Pieces Divider::CutLine(const Ref<ICadModelEntity>& entity, const TCadPoint3DArray& line, bool isClosed) const {
    struct Run {
        TCadPoint3DArray Points;
        bool IsInside;
    };
    std::vector<Run> runs;
    const auto add = [&](const TCadPoint3D& from, const TCadPoint3D& to) {
        const bool isPoint = from.DistanceHorizontal(to) < kZeroLength;
        const bool isInside = isPoint && !runs.empty() ? runs.back().IsInside : HasOnEdgeOrInside(MidPoint(from, to));
        if (runs.empty() || runs.back().IsInside != isInside) runs.push_back({{from}, isInside});
        runs.back().Points.push_back(to);
    };
    const Edges edges(line, isClosed);
    for (int i = 0; i < edges.Count(); ++i) {
        TCadPoint3D from = edges.Start(i);
        for (const double cut : fBuffer.Cuts(edges.Start(i), edges.End(i))) {
            const TCadPoint3D to = PointAtDistance(edges.Start(i), edges.End(i), cut);
            add(from, to);
            from = to;
        }
        add(from, edges.End(i));
    }
    if (runs.size() < 2) return {{entity, runs.empty() ? HasOnEdgeOrInside(line.front()) : runs.front().IsInside}};
    Pieces pieces;
    for (const Run& run : runs) pieces.push_back({PolylineCopyWithPoints(*entity, run.Points), run.IsInside});
    return pieces;
}

}  // namespace

using Callback = TEntitiesDivideInsideOutside::ICallback;

Ref<Callback> TEntitiesDivideInsideOutside::GetDefaultCallback(const Ref<ICadModelEntities>& sourceEntities,
                                                               const Ref<ICadModelPolylineEntity>& buffer,
                                                               bool removeBufferByHandle) {
    return std::make_shared<TCmDropEntitiesByPolygonCallback>(sourceEntities, buffer, removeBufferByHandle, true);
}

Ref<Callback> TEntitiesDivideInsideOutside::GetDefaultOutsideCallback(const Ref<ICadModelEntities>& sourceEntities,
                                                                      const Ref<ICadModelPolylineEntity>& buffer,
                                                                      bool removeBufferByHandle) {
    return std::make_shared<TCmDropEntitiesByPolygonCallback>(sourceEntities, buffer, removeBufferByHandle, false);
}

Ref<Callback> TEntitiesDivideInsideOutside::Run(const Ref<ICallback>& callback) {
    const auto buffer = callback->GetBuffer();
    const auto isBuffer = [&](const Ref<ICadModelEntity>& entity) {
        return entity == buffer || (!buffer->Get_Handle().isEmpty() && entity->Get_Handle() == buffer->Get_Handle());
    };
    const Divider divider(*buffer);
    for (const Ref<ICadModelEntity>& entity : *callback->GetSourceEntities())
        if (!isBuffer(entity))
            for (const Piece& piece : divider.Divide(entity))
                callback->EntityClassified(entity, piece.Entity, piece.IsInside);
    return callback;
}

Ref<ICadModelEntities> DropEntitiesByPolygon(const Ref<ICadModelEntities>& entities,
                                             const Ref<ICadModelPolylineEntity>& buffer, bool removeBufferByHandle,
                                             bool inside) {
    using Division = TEntitiesDivideInsideOutside;
    const auto callback = inside ? Division::GetDefaultCallback(entities, buffer, removeBufferByHandle)
                                 : Division::GetDefaultOutsideCallback(entities, buffer, removeBufferByHandle);
    return Division::Run(callback)->GetResult();
}

void AddEntityEdgesToPolygonizer(TNvPolygonizer& polygonizer, const ICadModelEntity& entity) {
    if (const auto* complex = dynamic_cast<const ICadModelComplexEntity*>(&entity))
        for (const Ref<ICadModelEntity>& member : *complex->Get_Members())
            AddEntityEdgesToPolygonizer(polygonizer, *member);
    const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&entity);
    if (!line) return;
    polygonizer.AddVectors(line->Coordinates(), line->Get_Closed());
    if (const auto holes = line->Interiors())
        for (const Ref<ICadModelEntity>& hole : *holes) polygonizer.AddVectors(TracePoints(*hole, kArcDeviation), true);
}

}  // namespace cad
