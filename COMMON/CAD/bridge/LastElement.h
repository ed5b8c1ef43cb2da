#pragma once
#include <QString>

namespace cad {

// Notes the element of that handle, or the newest one, as LastElementHandle and gives it the attributes, if there are
// any. MicroStation always takes the newest.
void CadRegisterLastElement(const QString& handle = {}, const QString& attributes = {});

// After a placement in the AutoCAD family: registers all elements that came since, the newest last. A text command
// makes one of each line.
void CadRegisterNewModelObject(int countBefore, const QString& attributes);

bool CadKeepsImportedHandles();  // whether the objects of an imported DXF file keep their relations by themselves
int CadGetDrawingUnitScale();    // MicroStation's positional units in a master unit; 0 when unknown

}  // namespace cad
