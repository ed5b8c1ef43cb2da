#pragma once
#include <QString>

#include "PLATFORM/automation/Automation.h"

// Small services of the host that several commands share.
namespace cad {

// AutoCAD family, in the caller's connection: the file's entities come to stand at their own coordinates. The number of
// objects added; without an object model 1 or 0.
int CadImportDxfFile(const QString& fileName, bool regen);
void CadExplodeLastElement();

// AutoCAD family. Set takes -1 for by layer and -2 for by block; Get gives 256 and 0 for them, and -1 when it fails.
void CadSetElementColor(const platform::HostValue& element, int color);
int CadGetElementColor(const platform::HostValue& element);

// X north, Y east. 1 free, 0 occupied, kNoSuchOperation when the test could not be made.
int CadIsRectangleEmpty(double X1, double Y1, double X2, double Y2);

// What the user has selected in the AutoCAD family; some hosts ask him now. False when it is nothing.
bool CadGetActiveSelectionSet(platform::HostValue& selectionSet, int& count);
void CadReleaseSelectionSet(const platform::HostValue& selectionSet);
platform::HostArray CadGetSelectedElements();

int CadRunVbaMacro(const QString& macroName);  // of the bridge's project: 1 run, 0 not, kNoSuchOperation

// A system or AutoLISP variable, or MicroStation's configuration variable; Null when it can't be read.
platform::HostValue CadGetSystemVariable(const QString& name);

}  // namespace cad
