#pragma once
#include "COMMON/CAD/geometry/Polygonizer.h"
#include "COMMON/CAD/model/ICadModel.h"

namespace cad {

// Sorts entities by whether they lie inside a closed polyline, the buffer, and cuts those that cross it: areas into
// areas, lines into lines. What runs along the buffer's edge is inside; a hole of the buffer is outside.
//
// Arcs are cut as chords that stray 0.1 from them. Pieces are new polylines with the properties, attributes and handle
// of their entity; their heights are those of its lines. Texts, symbols, points and complex entities are left out.
class TEntitiesDivideInsideOutside {
public:
    class ICallback {
    public:
        virtual ~ICallback() = default;
        virtual Ref<ICadModelEntities> GetSourceEntities() = 0;  // the buffer may be among them, it is passed over
        virtual Ref<ICadModelPolylineEntity> GetBuffer() = 0;
        // The piece is the entity itself where it lies on one side.
        virtual void EntityClassified(const Ref<ICadModelEntity>& entity, const Ref<ICadModelEntity>& piece,
                                      bool inside) = 0;
        virtual Ref<ICadModelEntities> GetResult() = 0;
    };

    // These collect one side. With `removeBufferByHandle` the buffer leaves the source entities.
    static Ref<ICallback> GetDefaultCallback(const Ref<ICadModelEntities>& sourceEntities,
                                             const Ref<ICadModelPolylineEntity>& buffer, bool removeBufferByHandle);
    static Ref<ICallback> GetDefaultOutsideCallback(const Ref<ICadModelEntities>& sourceEntities,
                                                    const Ref<ICadModelPolylineEntity>& buffer,
                                                    bool removeBufferByHandle);
    static Ref<ICallback> Run(const Ref<ICallback>& callback);
};

// The pieces on one side. Whole entities among them stay in their drawing.
Ref<ICadModelEntities> DropEntitiesByPolygon(const Ref<ICadModelEntities>& entities,
                                             const Ref<ICadModelPolylineEntity>& buffer, bool removeBufferByHandle,
                                             bool inside);

// The segments of a line and its holes, arcs as chords, or those of all members.
void AddEntityEdgesToPolygonizer(TNvPolygonizer& polygonizer, const ICadModelEntity& entity);

}  // namespace cad
