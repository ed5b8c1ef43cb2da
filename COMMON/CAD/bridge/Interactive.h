#pragma once
#include <QString>

// The user draws one element with the host's own tool.
//
// Where the bridge waits for him, the element that he made becomes LastElementHandle; after a cancelled placement that
// is empty. Results: 0, or kNoSuchOperation on a host without such tools. Errors of MicroStation's input queue reach
// the caller.
namespace cad {

struct ByUser {
    // The call returns when he has drawn it. The AutoCAD family needs automation for that; MicroStation V8 with
    // automation is always waited for, but for polylines, symbols and texts.
    bool isAwaited = false;
    QString attributes;      // of the new element, where he is waited for
    bool is3d = false;       // a polyline of the AutoCAD family
    bool isDragged = false;  // a text that is finished, where else the AutoCAD family lets him type it
    bool isMasked = false;   // a text with a background
};

int CadStartPolylineCommand(const ByUser& how);
int CadStartCurveCommand(const ByUser& how);
int CadStartCircleCommand(const ByUser& how);
int CadStartPointCommand(const ByUser& how);
int CadStartShapeCommand(const ByUser& how);  // a polyline in the AutoCAD family
int CadStartEllipseCommand(const ByUser& how);
int CadStartArcCommand(const ByUser& how);

// AutoCAD family. `Justification`: 0 top, 1 zero line, 2 bottom.
int CadStartMultilineCommand(int Justification, const QString& Style, double Scale, const ByUser& how);

enum RectangleKind { kRectangleAlongAxes = 0, kRectangleRotated = 1, kRectangleByOppositeCorner = 2 };
// True when the host's own tool was started; false when the bridge asked for three points and drew it, or did nothing.
bool CadStartRectangleCommand(int Kind, const ByUser& how);

// A cell or a block, also one from a file under SymbolLibraryPath. A `Scale` of 0 or less is MicroStation's active one,
// and 1 elsewhere. `Angle`, in radians, is where the AutoCAD family counts the user's rotation from.
int CadStartCellCommand(const QString& Name, bool InteractiveRotation, bool Repeat, double Scale, double Angle,
                        const ByUser& how);

enum TextMode { kTextAtPoint = 0, kTextRotated = 1, kTextBelow = 3, kTextAbove = 4, kTextOnElement = 5 };
// The user types the text when it is empty or holds "$?"; the rest of it is proposed to him. In the AutoCAD family he
// always does, unless he drags the finished text: that gives 1 when it ended with a placed one.
int CadStartTextCommand(const QString& Text, int Mode, bool Repeat, const ByUser& how);

}  // namespace cad
