#pragma once
#include <QString>

// What the host tells about itself. Each of these connects by itself.
namespace cad {

// Also kept as CadVersionNumber. 0 when it can't be read, kNoSuchOperation on a host or channel that does not tell.
float CadGetVersion();

struct TCadActiveSettings {
    QString Level;       // or layer
    int Color = 0;       // -1 by level or layer; MicroStation's numbers, unless ConvertColorsToUstn is off
    double Weight = -1;  // -1 by layer, or not known
    QString LineStyle;
    double TextHeight = 0, TextWidth = 0;
    QString Font;
    int Alignment = 0;  // the model's code; only MicroStation has one
};
int CadGetActiveSettings(TCadActiveSettings& settings);
// After CadSetLineStyle: whether the host knows that style, or draws a plain line in its place.
bool CadHasActivated(const QString& lineStyle);

// In the AutoCAD family, and outside its viewports. Picks and typed commands have the sheet's coordinates there, while
// objects go to the model.
bool CadIsOnSheet();

QString CadGetActiveFileName();  // the whole path; empty when it can't be read

}  // namespace cad
