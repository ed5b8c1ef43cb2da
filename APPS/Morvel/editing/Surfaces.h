#pragma once
#include "APPS/Morvel/base/UserCommands.h"
#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/CAD/templates/ObjTemplate.h"

// Areas: found among lines, filled with symbols, and freed of their arcs.
namespace morvel {

// The area round a point, with its holes, that the lines of the drawing enclose: those whose templates have this cover
// set, or all for an empty one. Null when there is none.
cad::Ref<cad::ICadModelPolylineEntity> DetectSurfaceAtPoint(const QString& coverSet, double x, double y);
void DrawByDetectingSurface();  // as an object of the active template

// A surface may have been drawn as a line that ends with a click on its first point, and a fence as a closed line. What
// the register has as a curve or as a surface stays one, as a drain around a house.
void CloseAsItsTemplateSays(cad::ICadModelPolylineEntity& line);

struct SymbolPattern {
    QString Mode;  // "C": one in the middle; "H": a grid; "H2", "H4": each row shifted by a half or three quarters
    double RowStep = 0, ColumnStep = 0;
};

// Symbols of the template in the outline; null when none has a place. With "Inteligentne wypełnienia" those of a grid
// give way to the `context`, or, when the user has just drawn the outline, to the host's drawing.
cad::Ref<cad::ICadModelEntities> PlaceSymbolInOutline(const cad::TCadObjTemplate& t, const SymbolPattern& pattern,
                                                      const cad::ICadModelEntity& outline,
                                                      const cad::ICadModelEntitiesCollection* context,
                                                      bool interactive);

// The user command OBRYSZSYMBOLEM(template, mode[, row step, column step]).
void DrawSymbolFill(const UserCall& call);
void SymbolFillOfElement(const UserCall& call, const OnElement& element);

enum ArcSourceMode { kReplaceSource = 0, kDeleteSource = 1, kKeepSource = 2 };
// The number of polylines made. `isWanted` is asked while the user sees them, before anything else is changed.
int ArcsToPolylinesRun(
    bool onlySelected, int mode, double largestSagitta,
    const std::function<bool(int count)>& isWanted = [](int) { return true; });

}  // namespace morvel
