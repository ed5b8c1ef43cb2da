#pragma once
#include <QString>

// The user draws one element with the host's own tool.
//
// Where the bridge waits for him, the element that he made becomes LastElementHandle and gets the
// PendingAttributeText; after a cancelled placement the handle is empty. The AutoCAD family is waited for with
// WaitForPlacement and automation. MicroStation V8 with automation is always waited for, but for polylines, symbols and
// texts only with WaitForPlacement.
//
// Results: 0, or kNoSuchOperation on a host without such tools. Errors of MicroStation's input queue reach the caller.
namespace cad {

int CadStartPolylineCommand();  // a 3D one with Use3dPolyline
int CadStartCurveCommand();
int CadStartCircleCommand();
int CadStartPointCommand();
int CadStartShapeCommand();  // a polyline in the AutoCAD family
int CadStartEllipseCommand();
int CadStartArcCommand();

// AutoCAD family. `Justification`: 0 top, 1 zero line, 2 bottom.
int CadStartMultilineCommand(int Justification, const QString& Style, double Scale);

enum RectangleKind { kRectangleAlongAxes = 0, kRectangleRotated = 1, kRectangleByOppositeCorner = 2 };
// True when the host's own tool was started; false when the bridge asked for three points and drew it, or did nothing.
bool CadStartRectangleCommand(int Kind);

// A cell or a block, also one from a file under SymbolLibraryPath. A `Scale` of 0 or less is MicroStation's active one,
// and 1 elsewhere. `Angle`, in radians, is where the AutoCAD family counts the user's rotation from.
int CadStartCellCommand(const QString& Name, bool InteractiveRotation, bool Repeat, double Scale, double Angle);

enum TextMode { kTextAtPoint = 0, kTextRotated = 1, kTextBelow = 3, kTextAbove = 4, kTextOnElement = 5 };
// The user types the text when it is empty or holds "$?"; the rest of it is proposed to him. In the AutoCAD family he
// always does, unless UseSmartText lets him drag the finished text: that gives 1 when it ended with a placed one.
int CadStartTextCommand(const QString& Text, int Mode, bool Repeat);

}  // namespace cad
