#pragma once
#include <QStringList>

// Opening and referencing drawings in the host. Each of these connects by itself.
namespace cad {

int CadOpenDrawing(const QString& file);    // without an object model, 1 only says that the command was sent
int CadSwitchDrawing(const QString& file);  // saves and closes the open one, and keeps the view
int CadAttachReference(const QString& file);

// The user clicks an element of a reference, whose file then becomes the active one. Empty when it did not.
void CadOpenFileOfPickedElement(QString& newPath);

// The AutoCAD family: all of the drawing goes into `pathWithoutExtension` + ".dxf". A host that writes none is not
// asked again.
bool AcadExportDxf(const QString& pathWithoutExtension, bool keepsSelection);

struct UstnMergeOptions {
    bool carryColor = true;
    bool continuousAsZero = true;  // the line style "CONTINUOUS" becomes "0"
    bool leaveCellDefinitions = false;
};

// MicroStation V8: copies the elements of a prepared DXF file into the active model, and adds their IDs to `newIds`.
// 1 when all were copied.
int UstnMergeDxfByObjectModel(const QString& dxfFile, const UstnMergeOptions& options, QStringList* newIds = nullptr);

}  // namespace cad
