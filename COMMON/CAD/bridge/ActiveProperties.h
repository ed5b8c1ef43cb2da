#pragma once
#include <QString>

namespace platform {
class HostValue;
}

// What the host gives to the elements that are placed next.
//
// Results: 1 done; 2 done with a replacement (a layer was created, or "CONTINUOUS" stands for a missing line type);
// 0 not done, or asked for by a command whose outcome can't be known; -100 the host has no such thing.
// Inside a batch, a layer, colour, weight or line style that equals the one set last is not sent again.
namespace cad {

// Creates a missing one. Characters that the host forbids become "_". "*12" is MicroStation's level number 12.
int CadSetActiveLayer(const QString& Name);

int CadSetColor(int Index);  // in the connected host's numbering; -1 is by layer
int CadSetColorFromUstnIndex(int Index);
int CadSetColorFromRgb(int Rgb);  // the nearest of the host's palette; red in the low byte
// The connected host's index for "ustn3;acad5", "rgb:255,0,0" or a bare MicroStation number. Sets nothing.
int CadColorSpecToIndex(const QString& Spec);

int CadSetLineWeight(int Weight);  // MicroStation's number on every host; -1 is by layer

// A name, or a MicroStation number. "#" + justification digit + style name makes the next polylines multilines.
int CadSetLineStyle(const QString& Style);
int CadSetLinetypeScale(double Scale);        // of the whole drawing
int CadSetObjectLinetypeScale(double Scale);  // of new elements
int CadSetMultilineStyle(const QString& Name);

int CadSetSystemVariable(const QString& Name, const platform::HostValue& Value);

}  // namespace cad
