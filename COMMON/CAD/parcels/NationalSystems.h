#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/GisCommons/geodesy/BuiltInSystems.h"

// Drawings go between their own national system and that of 1992, in which the national services speak. Points are the
// model's: x east, y north. An unknown system and a point that can't be converted throw std::runtime_error.
namespace cad {

inline const QString kServicesSystem = QStringLiteral("1992"), kServicesEpsg = QStringLiteral("2180");

class SystemChange {
public:
    // A drawing in 1965 has the coordinates of the register.
    static SystemChange FromDrawing(const QString& drawingSystem);
    static SystemChange ToDrawing(const QString& drawingSystem, const QString& dataSystem = kServicesSystem);

    TCadPoint3D Of(const TCadPoint3D& point) const;  // its height stays
    // With holes and members. Radii, rotations and sizes stay.
    void Apply(const ICadModelEntitiesCollection& entities) const;

private:
    SystemChange(const QString& from, const QString& to, bool isToDrawing);
    void Apply(ICadModelPolylineEntity& line) const;

    gis::BuiltInSystem fFrom, fTo;
};

}  // namespace cad
