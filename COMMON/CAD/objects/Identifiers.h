#pragma once
#include "COMMON/CAD/codes/HandleMaps.h"
#include "COMMON/CAD/model/ICadModel.h"

// How objects of the national schemas are named in files, and how they name each other in a drawing.
namespace cad {

// Namespace, local identifier and version, with "_" and with ":" between them. Empty without a local identifier.
QString MakeGmlIdFromAttributes(const QString& attributes);
QString MakeIdentifierFromAttributes(const QString& attributes);

// Of a copy or a part, which is an object of its own: what the register knows the original by, and what was read of its
// labels, is left out. An object without a template stays; the export gives it another identifier.
QString WithoutIdentity(QString attributes);

QString GmlIdToPzgikUrn(const QString& gmlId);       // without the version; what has another form comes back as it is
QString ExtractGuidFromGmlId(const QString& gmlId);  // empty when its middle part is none

// The files of one producer count the rotation of symbols from another direction.
enum OrientationDirection { kBeforeWriting = 0, kAfterReading = 1 };
void AdjustSymbolOrientation(int producerCode, const ICadModelEntitiesCollection& entities, int direction);

bool IsOnUnrecognizedLayer(const ICadModelEntity& entity);

// Translates the references in the attributes of the entities and of what depends on them: texts of symbols, leaders,
// further members. Gives those that changed, and with `includeAll` every entity of the collection itself.
using EntityList = std::vector<Ref<ICadModelEntity>>;
EntityList RemapModelHandleReferences(const ICadModelEntitiesCollection& entities, const IHandleDictionary& map,
                                      bool includeAll);
EntityList RemapModelHandleReferencesByLists(const ICadModelEntitiesCollection& entities, const QStringList& oldHandles,
                                             const QStringList& newHandles, bool includeAll);
// The same as the handle and the new attributes of each; false for none.
bool RemapModelHandleReferencesToLists(const ICadModelEntitiesCollection& entities, const IHandleDictionary& map,
                                       bool includeAll, QStringList& handles, QStringList& attributes);

}  // namespace cad
