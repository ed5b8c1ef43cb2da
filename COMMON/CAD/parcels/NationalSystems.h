#pragma once
#include "COMMON/CAD/model/ICadModel.h"

// Drawings go between their own national system and that of 1992, in which the national services speak. Points are the
// model's: x east, y north. An unknown system and a point that can't be converted throw std::runtime_error.
namespace cad {

inline const QString kServicesSystem = QStringLiteral("1992"), kServicesEpsg = QStringLiteral("2180");

// These choose the source and the target of what follows. A drawing in 1965 has the coordinates of the register.
void ConvertFromDrawing(const QString& drawingSystem);
void ConvertToDrawing(const QString& drawingSystem, const QString& dataSystem = kServicesSystem);

TCadPoint3D TransformedPoint(const TCadPoint3D& point);  // its height stays
// With holes and members. Radii, rotations and sizes stay.
void TransformEntities(const ICadModelEntitiesCollection& entities);

}  // namespace cad
