#pragma once
#include "COMMON/CAD/geometry/CadPointList.h"
#include "PLATFORM/automation/Automation.h"

// The outline of an element that the caller holds, in the host's order (x east, y north).
namespace cad {

// A closed line ends with its first vertex again; what is no line gives the point that it stands by. `kind` is that of
// CadGetElementKind(), or 0 to have it found; MicroStation's elements give the type of their entity in the model.
// 1, or -1 when there is no vertex.
int CadGetElementVertices(const platform::HostValue& element, int& kind, TPointList& vertices);
int CadGetElementVerticesToArrays(const platform::HostValue& element, std::vector<double>& x, std::vector<double>& y,
                                  std::vector<double>& z, int& kind);

void SplitCoordinates(const TPointList& vertices, std::vector<double>& x, std::vector<double>& y,
                      std::vector<double>& z);

// 1 closed now, 0 not. MicroStation puts a shape in the line's place, and `element` is that shape then.
int CadCloseElement(platform::HostValue& element);

enum ClosedState { kOpenLine = -1, kNotDecided = 0, kClosedOutline = 1, kClosedByFlag = 2, kClosedByKind = 3 };
int CadGetClosedState(const platform::HostValue& element, int& vertexCount);
int CadIsElementClosed(const platform::HostValue& element);

}  // namespace cad
