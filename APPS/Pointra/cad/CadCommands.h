#pragma once
#include <functional>

#include "APPS/Pointra/cad/HostSelection.h"
#include "APPS/Pointra/cad/PointWindow.h"
#include "COMMON/CAD/bridge/Platforms.h"

// Points between the table and the host's drawing. X is north and Y east.
namespace pointra {

void RequireModel();  // throws when a sheet is open in the host, whose coordinates are not those of the points

// ---- From the host

using TAddPointFromCADCallback = std::function<bool(const PointFromCad&)>;  // true: stop

void ReadPointsFromCad(PointWindow& window, ElmType kind);  // into the table
void ReadPointsFromCad(ElmType kind, bool skipDuplicateCoordinates, const TAddPointFromCADCallback& callback);
void GetPointsFromCAD(PointWindow& window, bool singlePoint);  // by clicks
// Writes and numbers one point. True: the user gave no number, and nothing was written.
bool AddPointFromCAD(PointWindow& window, const PointFromCad& point, bool singlePoint);

void ChooseHost(cad::TCadPlatformCode code);  // none is chosen afterwards when that one does not answer

// ---- To the host

enum class SendMode {
    Numbers,
    Heights,
    Codes,
    Points,
    SymbolsByCode,
    ActiveSymbol,
    Clicks,
    Diameters,
    Radii,
    BlockWithAttributes
};

void SendPointsToCAD(PointWindow& window, SendMode mode);  // the selected rows, or all
void SendClick(PointWindow& window);                       // the current row
void ApplyElementProperties(const CadOptions& options, bool ofTexts);

// ---- Pointing at rows in the drawing

void SelectRectOnCadDrawing(PointWindow& window);
void SelectShapeOnCadDrawing(PointWindow& window);
void SelectBySelectedCadElements(PointWindow& window);
void FindClosestPointInTable(PointWindow& window);
void ClickAndDrawClosestHeight(PointWindow& window);

}  // namespace pointra
