#include "COMMON/CAD/parcels/NationalSystems.h"

#include <stdexcept>

namespace cad {
namespace {

[[noreturn]] void Fail() { throw std::runtime_error("Nie można przeliczyć współrzędnych między układami."); }

gis::BuiltInSystem SystemCalled(const QString& name, bool isOfDrawing) {
    if (const auto system = gis::BuiltInSystem::Find(name, isOfDrawing)) return *system;
    Fail();
}

}  // namespace

SystemChange::SystemChange(const QString& from, const QString& to, bool isToDrawing)
    : fFrom(SystemCalled(from, !isToDrawing)), fTo(SystemCalled(to, isToDrawing)) {}

SystemChange SystemChange::FromDrawing(const QString& drawingSystem) { return {drawingSystem, kServicesSystem, false}; }

SystemChange SystemChange::ToDrawing(const QString& drawingSystem, const QString& dataSystem) {
    return {dataSystem, drawingSystem, true};
}

TCadPoint3D SystemChange::Of(const TCadPoint3D& point) const {
    const auto converted = fFrom.ConvertTo(fTo, point.Y, point.X);
    if (!converted) Fail();
    return {double(converted->Y), double(converted->X), point.Z};
}

void SystemChange::Apply(ICadModelPolylineEntity& line) const {
    for (int i = 0; i < line.CoordinatesCount(); ++i) line.Set_Vertex(i, Of(line.Get_Vertex(i)));
    if (const auto holes = std::as_const(line).Interiors()) Apply(*holes);
}

void SystemChange::Apply(const ICadModelEntitiesCollection& entities) const {
    for (const Ref<ICadModelEntity>& entity : entities) {
        if (const auto line = As<ICadModelPolylineEntity>(entity))
            Apply(*line);
        else if (const auto complex = As<ICadModelComplexEntity>(entity))
            Apply(*complex->Get_Members());
        else if (const auto placed = As<ICadModelInsertionPointEntity>(entity))
            placed->Move(placed->Get_InsertionPoint(), Of(placed->Get_InsertionPoint()));
    }
}

}  // namespace cad
