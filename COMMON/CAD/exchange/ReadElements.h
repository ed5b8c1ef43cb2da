#pragma once
#include "COMMON/CAD/dxf/SkippedElements.h"
#include "COMMON/CAD/model/ICadModel.h"

// The one road by which elements of the host's drawing become entities of the model. Everything here connects by
// itself, and gives null when nothing was read. A damaged dump of MicroStation throws DumpError.
//
// Some kinds are not read: fills, dimensions, pictures, and the AutoCAD family's ellipses. A caller that takes them in
// `skipped` tells the user himself; otherwise the host's prompt line names those that have attributes.
namespace cad {

enum ReadingMode {
    kReadAll = 0,
    kReadSelected = 1,  // MicroStation's macro takes the fence when nothing is selected
    kReadPicked = 3,
    kReadByHandle = 4,
    kWithoutAttributes = 10,  // added to one of the others
};

// X (north), Y (east) and Z receive the picked point. `refFileId` names a reference attachment of MicroStation.
Ref<ICadModelEntities> CadReadElements(int mode, const QString& promptOrHandle, double& X, double& Y, double& Z,
                                       const QString& refFileId = {});

// With a document MicroStation's elements go into its model space, which is the result, and their levels and cells into
// its tables.
Ref<ICadModelEntities> CadReadElementsEx(int mode, const QString& promptOrHandle, double& X, double& Y, double& Z,
                                         const QString& refFileId, const Ref<ICadModelDocument>& document);

Ref<ICadModelEntities> CadReadAllElements();
Ref<ICadModelEntities> CadReadSelectedElements();
// To look at: attributes from here must not be written back, see NameWhatWasPasted().
Ref<ICadModelEntities> CadReadDrawingElements(bool selectionOnly, SkippedElements& skipped);
// With their attributes to the letter, for SettlePasted().
Ref<ICadModelEntities> CadReadStoredElements();
// As CadReadDrawingElements, for what lies in the box, at any height: much quicker in a large drawing. The AutoCAD
// family looks at the first point of each element, and MicroStation without its object model gives the whole drawing.
Ref<ICadModelEntities> CadReadElementsWithin(const Box3D& box);
Ref<ICadModelEntities> CadReadElementsByMode(int mode, const QString& prompt = {});

// Null unless the element reads as exactly one entity.
Ref<ICadModelEntity> CadReadElementByHandle(const QString& handle);
Ref<ICadModelEntity> CadReadElementByHandleInReference(const QString& handle, const QString& refFileId);
Ref<ICadModelEntity> CadPickModelEntityAt(const QString& prompt, double& X, double& Y, double& Z);
Ref<ICadModelEntity> CadPickModelEntity(const QString& prompt);

// The drawing with its tables. MicroStation V8 gives a document also when it is empty; V7 and AutoCAD R14 give none.
Ref<ICadModelDocument> CadReadDrawingToDocument(bool selectionOnly, SkippedElements* skipped = nullptr);

Ref<ICadModelEntities> ReadUstnDumpFile(const QString& fileName, const Ref<ICadModelDocument>& document = nullptr,
                                        SkippedElements* skipped = nullptr);

// The file positions that a macro's dump has for handles become element IDs.
void UstnResolveDumpHandles(const ICadModelEntitiesCollection& entities, bool withAttributes,
                            const QString& refFileId = {});

// Entities without an attribute text get the store's. False when the store can't be read.
bool FillAttributesFromSidecar(const ICadModelEntitiesCollection& entities, const QString& storeFileName);

}  // namespace cad
