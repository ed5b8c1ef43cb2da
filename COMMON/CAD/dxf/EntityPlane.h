#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"

namespace cad::dxf {

// Circles, arcs, texts, symbols and flat lines give their points in axes that follow from the normal of their plane
// (group 210). Mirroring a drawing turns that normal downwards.
class EntityPlane {
public:
    EntityPlane() = default;
    explicit EntityPlane(const TCadPoint3D& normal);  // a zero one points upwards

    TCadPoint3D InWorld(const TCadPoint3D& p) const;
    double DirectionInWorld(double radians) const;  // as seen from above
    // Of a text or symbol. A mirrored one keeps its top where it was.
    double UprightRotation(double radians) const;
    double Sense() const {
        return fZ.Z < 0 ? -1 : 1;
    }  // -1: what runs counter-clockwise in it runs clockwise on the map

private:
    TCadPoint3D fX{1, 0, 0}, fY{0, 1, 0}, fZ{0, 0, 1};
};

}  // namespace cad::dxf
