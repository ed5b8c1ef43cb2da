#pragma once
#include <QString>
#include <optional>

#include "COMMON/CAD/geometry/CadPoint.h"

namespace morvel {

// The national system of the drawing, told by a point in it (x east, y north).
struct DrawingSystem {
    QString Name, Epsg;

    static std::optional<DrawingSystem> At(const cad::TCadPoint3D& point);  // warns the user when there is none
    bool Is1992() const;
    cad::TCadPoint3D To1992(const cad::TCadPoint3D& point) const;  // throws std::runtime_error
};

void WarnOfService(const QString& text);  // in a box that the host does not cover

}  // namespace morvel
