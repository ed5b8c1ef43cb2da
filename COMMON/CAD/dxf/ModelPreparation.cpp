// What happens to the model before the first line is written.
#include <QSet>

#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/dxf/DxfFile.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/Misc/attributes/XData.h"

namespace cad {
namespace {

void LinkToOwner(const WrittenObject& object) {
    object.Entity->Set_XDataString(u"LINK="_qs + object.Owner->Get_Handle());
}

bool HasOwnAttributes(const ICadModelEntity& member) {
    const QString attributes = member.Get_XDataString();
    return !attributes.isEmpty() && !attributes.startsWith(u"LINK=");
}

void RegisterLinetype(ICadModelDocument& document, QString name) {
    LinetypeCodeToName(name);
    if (!name.isEmpty()) document.Get_Linetypes()->GetOrCreate(name);
}

bool IsNew(QSet<QString>& names, const QString& name) {
    if (name.isEmpty() || names.contains(name)) return false;
    names.insert(name);
    return true;
}

}  // namespace

QString DxfFile::NextHandle() { return QString::number(fWriter.StartHandle++, 16).toUpper(); }

void DxfFile::PrepareModel() {
    plotstylehnd = NextHandle();
    fDocument.Get_Linetypes()->GetOrCreate(u"#0Standard"_qs);
    const std::vector<WrittenObject> objects = ListWrittenObjects(*fWriter.Fentities);
    RegisterTables(objects);
    const auto layers = fDocument.Get_Layers();
    for (int i = 0; i < layers->Count(); ++i) RegisterLinetype(fDocument, layers->Item(i)->Get_Linetype());
    const auto blocks = fDocument.Get_Blocks();
    for (int i = 0; i < blocks->Count(); ++i) RegisterTables(ListWrittenObjects(*blocks->Item(i)));
    if (const QString& name = fWriter.DxfWriterAllEntitiesAsSingleBlockName; !name.isEmpty()) blocks->GetOrCreate(name);

    AssignNewHandles(objects);
    JoinMembers(objects);
    LinkToOwners(objects);
    if (!fWriter.ImportMark.isEmpty()) NoteHandles(objects);
    fWriter.LastEntityHandle = fWriter.StartHandle - 1;
}

// Programs refuse a file that names a linetype or a block which it doesn't define.
void DxfFile::RegisterTables(const std::vector<WrittenObject>& objects) {
    QSet<QString> layers, linetypes, blocks;
    for (const WrittenObject& object : objects) {
        const ICadModelEntity& entity = *object.Entity;
        if (fWriter.IsDummyDocument && IsNew(layers, entity.Get_LayerName()))
            fDocument.Get_Layers()->GetOrCreate(entity.Get_LayerName());
        if (const QString name = entity.Get_Linetype(); IsNew(linetypes, name)) RegisterLinetype(fDocument, name);
        if (entity.Get_EntityType() != kSymbol) continue;
        const QString name = dynamic_cast<const ICadModelSymbolEntity&>(entity).Get_Name();
        if (IsNew(blocks, name) && !fDocument.Get_Blocks()->GetByName(name))
            fUndefinedBlocks << fDocument.Get_Blocks()->GetOrCreate(name)->Get_Name();
    }
}

void DxfFile::AssignHandle(const WrittenObject& object, bool isRenewed) {
    if (object.Is == WrittenObject::FirstMember)
        object.Entity->Set_Handle(object.Owner->Get_Handle());
    else if (isRenewed || object.Entity->Get_Handle().isEmpty())
        object.Entity->Set_Handle(NextHandle());
}

// References are translated here, once, and before the writer adds links of its own: a new handle may well be the
// former one of another object.
void DxfFile::AssignNewHandles(const std::vector<WrittenObject>& objects) {
    const bool isFollowed = fWriter.AssignNewHandlesNeeded && fWriter.OldHandlesNeeded;
    QHash<QString, QString> ofDependents;
    for (const WrittenObject& object : objects) {
        const QString former = object.Entity->Get_Handle();
        AssignHandle(object, fWriter.AssignNewHandlesNeeded);
        auto& pairs = object.Is == WrittenObject::TopLevel ? fWriter.OldHandlesList : ofDependents;
        if (isFollowed && !former.isEmpty() && !pairs.contains(former))
            pairs.insert(former, object.Entity->Get_Handle());
    }
    if (fWriter.OldHandlesList.isEmpty() && ofDependents.isEmpty()) return;

    THandleDictionary newHandles(fWriter.OldHandlesList.keys(), fWriter.OldHandlesList.values());
    for (auto pair = ofDependents.cbegin(); pair != ofDependents.cend(); ++pair) newHandles.TryAdd(pair.key(), *pair);
    for (const WrittenObject& object : objects)
        if (QString attributes = object.Entity->Get_XDataString();
            RemapXDataHandlesByDictionary(attributes, newHandles))
            object.Entity->Set_XDataString(attributes);
}

// A complex entity has no record: its members stand for it.
void DxfFile::JoinMembers(const std::vector<WrittenObject>& objects) const {
    const bool isLinked = fWriter.ComplexEntityOperation == TCadModelDxfWriter::coDropAndLink ||
                          fWriter.ComplexEntityOperation == TCadModelDxfWriter::coLinkAndCreateGroup;
    for (const WrittenObject& object : objects) {
        if (object.Is != WrittenObject::FirstMember && object.Is != WrittenObject::Member) continue;
        if (fWriter.AssignNewHandlesNeeded) object.Entity->CopyPropertiesFromEntity(*object.Owner);
        if (object.Is == WrittenObject::Member && isLinked && !HasOwnAttributes(*object.Entity)) LinkToOwner(object);
        if (const QString attributes = object.Owner->Get_XDataString();
            object.Is == WrittenObject::FirstMember && !attributes.isEmpty())
            object.Entity->Set_XDataString(attributes);
    }
}

void DxfFile::LinkToOwners(const std::vector<WrittenObject>& objects) const {
    for (const WrittenObject& object : objects) {
        if (object.Is == WrittenObject::Hole) object.Entity->CopyPropertiesFromEntity(*object.Owner);
        if (object.Is == WrittenObject::Hole || object.Is == WrittenObject::Leader) LinkToOwner(object);
        if (object.Is != WrittenObject::SymbolText) continue;
        ReferToText(*object.Owner, misc::GetXDataValue(object.Entity->Get_XDataString(), u"AL"),
                    dynamic_cast<ICadModelTextEntity&>(*object.Entity));
        if (!AreAttribsWritten(dynamic_cast<ICadModelSymbolEntity&>(*object.Owner))) LinkToOwner(object);
    }
}

void DxfFile::NoteHandles(const std::vector<WrittenObject>& objects) const {
    for (const WrittenObject& object : objects)
        if (object.Is != WrittenObject::SymbolText || object.Entity->Get_XDataString().startsWith(u"LINK="))
            NoteOwnHandle(*object.Entity, fWriter.ImportMark);
}

bool DxfFile::AreAttribsWritten(ICadModelSymbolEntity& symbol) const {
    if (!fWriter.DxfWriterAllowBlockAttributes || fWriter.dxfMicroStationMode) return false;
    if (!symbol.HasAttributes() || symbol.Get_Name().isEmpty()) return false;
    const auto first = As<ICadModelTextEntity>(symbol.GetAttributes()->Item(0));
    return first && !first->Get_Mask();
}

}  // namespace cad
