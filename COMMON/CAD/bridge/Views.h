#pragma once
#include <QString>

// The host's view, and how far its drawing reaches. X is north and Y east; each of these connects by itself.
namespace cad {

int CadZoomToPoint(const QString& prompt, double X, double Y, double Z);  // pans; only MicroStation shows the prompt
int CadZoomCenterHeight(double X, double Y, double Z, double heightFactor);
int CadZoomWindow(double X1, double Y1, double X2, double Y2);

// `link` is a handle or an ID. The host's prompt line tells how it went.
void CadZoomToElement(const QString& link, bool zoom, bool highlight, bool select);
void CadZoomToElementAndSelect(const QString& link);

int CadGetActiveViewWindow(double& X, double& Y, double& width, double& height);  // centre and size; needs objects

// MicroStation: of the first selected element or, without one, of the last shape. DesignCAD: of the selection.
int CadGetSelectionExtent(double& minX, double& minY, double& maxX, double& maxY);
bool CadGetDrawingExtent(double& minX, double& minY, double& maxX, double& maxY);  // false for an empty drawing

}  // namespace cad
