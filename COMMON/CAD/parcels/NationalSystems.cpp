#include "COMMON/CAD/parcels/NationalSystems.h"

#include <stdexcept>

#include "COMMON/GisCommons/geodesy/BuiltInSystems.h"

namespace cad {
namespace {

void Require(bool done) {
    if (!done) throw std::runtime_error("Nie można przeliczyć współrzędnych między układami.");
}

void TransformLine(ICadModelPolylineEntity& line) {
    for (int i = 0; i < line.CoordinatesCount(); ++i) line.Set_Vertex(i, TransformedPoint(line.Get_Vertex(i)));
    if (const auto holes = std::as_const(line).Interiors()) TransformEntities(*holes);
}

}  // namespace

void ConvertFromDrawing(const QString& drawingSystem) {
    Require(gis::SetSourceSystem(drawingSystem, true) && gis::SetTargetSystem(kServicesSystem, false));
}

void ConvertToDrawing(const QString& drawingSystem, const QString& dataSystem) {
    Require(gis::SetSourceSystem(dataSystem, false) && gis::SetTargetSystem(drawingSystem, true));
}

TCadPoint3D TransformedPoint(const TCadPoint3D& point) {
    const auto converted = gis::TransformPointSourceToTarget(point.Y, point.X);
    Require(converted.has_value());
    return {double(converted->Y), double(converted->X), point.Z};
}

void TransformEntities(const ICadModelEntitiesCollection& entities) {
    for (const Ref<ICadModelEntity>& entity : entities) {
        if (const auto line = As<ICadModelPolylineEntity>(entity))
            TransformLine(*line);
        else if (const auto complex = As<ICadModelComplexEntity>(entity))
            TransformEntities(*complex->Get_Members());
        else if (const auto placed = As<ICadModelInsertionPointEntity>(entity))
            placed->Move(placed->Get_InsertionPoint(), TransformedPoint(placed->Get_InsertionPoint()));
    }
}

}  // namespace cad
