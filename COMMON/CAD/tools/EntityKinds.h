#pragma once
#include "COMMON/CAD/model/EntitySearch.h"

// What kind of thing an entity is, by its type and its shape.
namespace cad {

bool IsClosedShape(const ICadModelEntity& entity);
// A circle, or a line that is closed; if accepted, also an open one whose ends meet.
bool IsClosedShapeEx(const ICadModelEntity& entity, bool acceptCoincidentEnds);
// A complex entity all of whose members are; without members too.
bool IsComplexOfClosedShapes(const ICadModelEntity& entity, bool acceptCoincidentEnds);
bool IsComplexOfPolylines(const ICadModelEntity& entity);

bool IsStraightPolyline(const ICadModelEntity& entity);     // a polyline, or a polyarc without arcs
bool IsLinearEntity(const ICadModelEntity& entity);         // a polyline, polyarc, arc or circle
bool IsPolylineEntity(const ICadModelEntity& entity);       // a polyline or polyarc
bool HasZeroInsertionPoint(const ICadModelEntity& entity);  // a point or symbol never placed, or no geometry at all

// In an area and outside of its holes, or in any member of a complex entity.
bool IsPointInsideEntity(const ICadModelEntity& entity, double x, double y);
// Beside a segment within the tolerance, or as little beyond its ends.
bool IsPointNearPolyline(const ICadModelPolylineEntity& polyline, double x, double y, double tolerance);
bool PolylineHasVertexAt(const ICadModelEntity& entity, double x, double y);  // exactly there

// "Shape", "Line", "Symbol" ...
QString EntityTypeName(const ICadModelEntity& entity);

}  // namespace cad
