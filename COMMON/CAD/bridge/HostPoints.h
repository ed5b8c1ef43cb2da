#pragma once
#include "COMMON/CAD/bridge/State.h"

// Separate doubles are the surveyor's: X north, Y east. A TCadPoint3D is always the host's: x east, y north.
namespace cad {

inline TCadPoint3D HostPoint(double north, double east, double height = 0) { return {east, north, height}; }

// A point as the connected host takes it: three doubles, or an object of its library. All in the host's order.
HostValue CadMakePointVariant(const TCadPoint3D& point);
inline HostValue CadMakePointVariant(double x, double y, double z) { return CadMakePointVariant({x, y, z}); }

// A missing z is 0. ReadHostPoint throws HostError for what is no point; the other gives the origin.
TCadPoint3D ReadHostPoint(const HostValue& point);
void CadReadPointVariant(const HostValue& point, double& x, double& y, double& z);

enum ElementKind {
    kKindLinear = 2,  // a 3D polyline, and whatever is linear in MicroStation
    kKindBlock = 6,
    kKindCircle = 7,
    kKindImage = 18,
    kKindLine = 21,
    kKindLightPolyline = 22,
    kKindPoint = 24,
    kKindPolyline = 25,
    kKindText = 33,
    kKindMultiline = 40,
};

// Of other elements the AutoCAD family gives its own EntityType (-1 when it can't be read), other hosts 0.
int CadGetElementKind(const HostValue& element);

}  // namespace cad
