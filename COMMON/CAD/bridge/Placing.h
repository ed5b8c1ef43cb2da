#pragma once
#include <span>

#include "COMMON/CAD/bridge/State.h"

// Draws one element with the host's active settings, without asking the user. X is north and Y east; angles are
// degrees, counter-clockwise from east.
//
// Results: above 0 drawn, or handed over as a command or macro; 0 failed; -100 the host has no such element.
// Errors of TurboCAD and DesignCAD reach the caller as HostError.
namespace cad {

int CadPlaceLine(double X1, double Y1, double Z1, double X2, double Y2, double Z2);
int CadPlacePoint(double X, double Y, double Z);  // outside a batch it sets LastElementHandle

// These two take the first `Count` vertices and draw at height 0. With fewer than two nothing is drawn, and the result
// is kTooFewVertices.
inline constexpr int kTooFewVertices = 2;
// A multiline when the last line style names one.
int CadPlacePolyline(std::span<const double> X, std::span<const double> Y, int Count);
// Bulges[i] belongs to the segment from vertex i. Where arcs can't be sent, chords within a millimetre stand for them.
int CadPlacePolyarc(std::span<const double> X, std::span<const double> Y, std::span<const double> Z,
                    std::span<const double> Bulges, int Count, bool Closed);

int CadPlaceRectangle(double X1, double Y1, double X2, double Y2);

// The axes are whole lengths, `Rotation` is the direction of the primary one. A sweep of 0 is the whole ellipse. The
// AutoCAD family draws it only with automation.
int CadPlaceEllipse(double X, double Y, double Z, double PrimaryAxis, double SecondaryAxis, double Rotation,
                    double StartAngle, double SweepAngle);
int CadPlaceCircle(double X, double Y, double Z, double Radius);

struct PlacedText {
    bool isMasked = false;  // with a background that hides what lies below
};
// With the settings of TextSettings.h. Carriage returns part the lines. An empty text gives 0. Clears
// LastElementHandle, and sets it when the host tells the handle.
int CadPlaceText(const QString& Text, double X, double Y, double Z, const PlacedText& how = {});
// Starts MicroStation's own text placement with `Text` in its editor.
int UstnStartDialogText(const QString& Text);

// A cell or a block, also one from a file under `Library`, turned by the active angle. LastElementHandle as for
// a text. -1: the drawing has the block, but the host refused to insert it.
int CadPlaceCell(const QString& Name, double X, double Y, double Z, double Scale,
                 const QString& Library = Bridge().Resources.SymbolLibraryPath);

}  // namespace cad
