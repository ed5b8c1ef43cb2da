#pragma once
#include "COMMON/CAD/geometry/CadPointList.h"
#include "PLATFORM/automation/Automation.h"

// The user points at one element. The picks give 1, 0 when he picked nothing of the kind, or kNoSuchOperation, leave
// their output alone unless they give 1, and note the element as the last pick of the bridge's state.
namespace cad {

struct ElementProperties {
    double Weight = 0, TextHeight = 0, TextWidth = 0;
    QString Kind;  // "Symbol", "Line", "Shape", "Text", "Spline", "Circle", "Arc", "Point", "Ellipse" or empty
    int Color = 0, Justification = 0;
    QString Layer, LineStyle, Font, CellName, Text;
};

// A prompt of "#" and a handle reads that element and asks nobody.
int CadPickElementProperties(const QString& prompt, ElementProperties& properties);

// Of an object of the AutoCAD family; what it refuses stays empty or 0.
ElementProperties CadGetObjectTypeAndLayer(const platform::HostValue& object);

// Its points are the host's: X east, Y north.
struct PickedText {
    QString Text;
    TCadPoint3D Origin, Centre, Picked;
    double Rotation = 0;  // radians, clockwise from east, in [0, 2 pi)
    double Width = 0, Height = 0;
};
int CadPickTextElement(const QString& prompt, PickedText& text);

// The lists are emptied first. A closed line ends with its first vertex again.
int CadPickLineVertices(const QString& prompt, TPointList& vertices);
int CadPickLineToArrays(const QString& prompt, std::vector<double>& x, std::vector<double>& y, std::vector<double>& z);

}  // namespace cad
