#pragma once
#include <QStringList>

#include "COMMON/CAD/codes/HandleMaps.h"
#include "COMMON/CAD/model/ICadModel.h"

// Entities of the model go into the host's drawing: as a DXF file where the host can merge one, else one by one.
// Everything here connects by itself.
namespace cad {

// Whether the texts of symbols become attributes of their blocks, else linked texts.
inline bool TransferAllowBlockAttributes = true;

struct ImportOptions {
    QString copyMark;                     // the elements note their handles under it, so that copies are known for such
    std::optional<double> linetypeScale;  // of MicroStation's lines, else the pen's
};

struct TransferResult {
    bool IsDone = true;  // else nothing arrived, or not all, or the relations of what arrived are not right
    QString Message;     // for the user: what failed, or what could not be carried. It stays in the host's prompt line.

    explicit operator bool() const { return IsDone; }
};

// The entities are changed in place. With `UpdateHandles` their references follow them into the drawing, and they take
// the handles of their elements unless the host keeps the relations by itself (CadKeepsImportedHandles).
// `CreateLayers`, which colours the layers instead of the entities, and `LoadMissingBlocks` are for the AutoCAD family.
// `Prompt` is the command's name in the host, "Import GML" when empty. With a `StartHandle` the file keeps the
// entities' handles, and numbers all else from there.
TransferResult CadCreateEntities(const Ref<ICadModelEntities>& Entities, bool UpdateHandles, bool CreateLayers,
                                 bool LoadMissingBlocks, const QString& Prompt, qint64 StartHandle,
                                 const ImportOptions& Import = {});
TransferResult CadInsertEntities(const Ref<ICadModelEntities>& Entities, qint64 StartHandle);
TransferResult CadInsertEntitiesWithRelations(const Ref<ICadModelEntities>& Entities);

// 1 when merged. `Ids`, if given, receives the handles of the new elements in their order; none when they can't be
// told.
int CadMergePreparedDxf(const QString& DxfPath, QStringList* Ids, const QString& Prompt);

// Each name once; a layer has the colour of its first entity. Entities whose layers are collected become "by layer".
void CollectLayersAndBlocks(bool CollectLayers, bool CollectBlocks, QStringList& LayerNames,
                            const ICadModelEntitiesCollection& Entities, QStringList& BlockNames,
                            std::vector<int>& LayerColours);

// Whether the host has translated the references of merged entities by itself; the first that has any decides. The
// entities have their handles in the host, and the references of the file.
bool CadXDataHandlesTranslated(const ICadModelEntitiesCollection& Entities, const IHandleStringList& WrittenHandles,
                               const QStringList& HostHandles);

// Translates references in the model and, with `WriteBack`, in the host. True when any changed, or with `IncludeAll`
// when there is an entity. Throws HostError when the host did not take them all.
bool RemapEntityHandleReferences(const ICadModelEntitiesCollection& Entities, const QStringList& OldHandles,
                                 const QStringList& NewHandles, bool WriteBack, bool IncludeAll = false);
bool RemapEntityHandleReferencesByMap(const ICadModelEntitiesCollection& Entities, const IHandleDictionary& Map,
                                      bool WriteBack, bool IncludeAll = false);

void CadSelectEntities(const ICadModelEntitiesCollection& Entities);

}  // namespace cad
