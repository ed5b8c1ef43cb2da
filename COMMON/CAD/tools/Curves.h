#pragma once
#include "COMMON/CAD/model/ICadModel.h"

// Curves as lines of chords.
namespace cad {

// Points along a line, an arc, a circle or an ellipse: its vertices, and on its arcs so many that no chord strays from
// them by more than `deviation`. A closed one does not repeat its first point. Empty for other kinds.
TCadPoint3DArray TracePoints(const ICadModelEntity& entity, double deviation);

// The outline of an area and its holes, traced so.
std::vector<TCadPoint3DArray> TraceRings(const ICadModelEntity& entity, double deviation);

// Closed by itself; ends that only meet don't count.
bool IsClosedCurve(const ICadModelEntity& entity);

// A polyline along an arc, a circle, an ellipse or a polyarc, with its holes and properties. None for other kinds, for
// a polyarc without arcs, and for an arc so short that its chord alone would do.
Ref<ICadModelPolylineEntity> EntityToPolylineApprox(const ICadModelEntity& entity, double maxDeviation);
Ref<ICadModelPolylineEntity> EllipseToPolyline(const ICadModelEllipseEntity& ellipse, double maxDeviation);

// A polyline with the properties, the attributes and the handle of the source.
Ref<ICadModelPolylineEntity> PolylineCopyWithPoints(const ICadModelEntity& source, Vertices points);

}  // namespace cad
