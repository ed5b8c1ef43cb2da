#pragma once
#include <QString>

namespace platform {
class HostValue;
}

// Properties of what is in the drawing already. Results are those of ActiveProperties.h.
namespace cad {

// What an object doesn't have or tell keeps the value given here. With the state's UstnNumbering, weight, colour and
// line type are in MicroStation's numbers.
struct ObjectProperties {
    double LineWeight = -1;
    double TextHeight = 0;
    QString TextString, BlockName, TextStyle;
    QString Linetype = u"-1"_qs;  // of a multiline: its style
    QString Layer;
    int Justification = 0;
    int Color = -1;
    QString TypeName;  // "Line", "Spline", "Text", "Symbol", "Point", "Circle", "Ellipse", "Arc" or none
    double TextWidth = 0;
};

// For these two the caller holds a connection to a host of the AutoCAD family, with automation.
ObjectProperties CadGetObjectProperties(const platform::HostValue& Obj);
void CadApplyActivePropsToObject(const platform::HostValue& Obj);

// Of the active layer, on the AutoCAD family.
int CadSetLayerLineWeight(int Weight);  // MicroStation's number
int CadSetLayerLinetype(const QString& Style);
int CadSetLayerColor(int Index);

enum LayerDisplayMode { kLayerOff = 0, kLayerOn = 1, kLayerToggle = 2 };
// One level or layer; MicroStation V7 takes a list of levels, and can't toggle.
int CadSetLayerDisplay(const QString& Names, int Mode);

}  // namespace cad
