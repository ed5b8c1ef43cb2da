#pragma once
#include "COMMON/CAD/bridge/State.h"

// Small steps that the drawing, placing and editing commands combine. Those that take an object of the host work in
// the caller's connection; the others connect by themselves.
namespace cad {

int CadCancelCommand();  // and MicroStation starts its default command
int CadCancelCommandEx(bool startDefault);

// For the command that is running. X north, Y east.
inline constexpr double kNoHeight = 1e20;
int CadSendDataPoint(double X, double Y, double Z = kNoHeight);

// CadUndoToMark takes back what was done since CadBeginUndoGroup, by the user too. Ask him nothing in between, and go
// back only if the beginning gave 1: without a mark the host takes back all that was done since the file was opened.
int CadBeginUndoGroup();
int CadEndUndoGroup();
int CadUndoToMark();

// Of the elements to come; those of construction are not plotted.
void UstnSetClassConstruction();
void UstnSetClassPrimary();

int CadAttachCellLibrary();  // CellLibraryPath; 0 when there is none

// The files of the folder's "symb"; ";" between the names, of which those that begin with "$" are passed over.
void UstnImportLineStyles(const QString& folder, const QString& names);

// Some of the IntelliCAD family don't give a new object the active properties: this does.
void CadFixNewObjectProps(const HostValue& object);

HostArray AttributesOf(const HostValue& block);                       // of a block reference; throws HostError
bool CadDeleteEmptyBlockAttributes(const HostValue& blockReference);  // true when it had attributes

void CadOffsetObject(const HostValue& object, double distance, HostValue& newObject);  // throws HostError

void CadSetMultilineScale(const HostValue& multiline, double scale);

}  // namespace cad
