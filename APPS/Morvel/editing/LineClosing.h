#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"
#include "PLATFORM/automation/Automation.h"

// The ways to close a line that was left open.
namespace morvel {

enum class Closing { Plain, Intersection, SquareToFirst, SquareToLast, SquareToBoth };

// The corner that this way adds, or to which it moves an end; the first vertex for the plain one. None when the way
// does not apply to the line, or the corner lies 10 km away or more.
std::optional<cad::TCadPoint3D> ClosingPoint(cad::Vertices line, Closing way);

// These two change the host's element, whose vertices `line` are, or put another in its place. After a failure it is as
// it was.
bool CloseLine(platform::HostValue& element, cad::Vertices line, Closing way);

enum class StripSide { Left, Centre, Right };
bool TurnIntoStrip(platform::HostValue& element, cad::Vertices line, double width, StripSide side);

}  // namespace morvel
