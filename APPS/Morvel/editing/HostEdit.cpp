#include "APPS/Morvel/editing/HostEdit.h"

#include <QSet>

#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/base/Workspace.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/LastElement.h"
#include "COMMON/CAD/bridge/Senders.h"
#include "COMMON/CAD/bridge/Waiting.h"
#include "COMMON/CAD/exchange/DrawEntities.h"
#include "COMMON/CAD/exchange/EntityTransfer.h"
#include "COMMON/CAD/exchange/ModelApplication.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Copies.h"
#include "COMMON/CAD/objects/Relations.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using namespace cad;
using platform::Prompts;

namespace morvel {
namespace {

void Require(bool isDone, const char* failure) {
    if (isDone) return;
    RequireHost();
    throw std::runtime_error(failure);
}

void TellOfLosses(const QString& message) {
    if (!message.isEmpty()) platform::Prompts::The().Tell(message, platform::Prompts::Icon::Warning);
}

bool BeginsLike(const Ref<ICadModelEntity>& element, const Ref<ICadModelEntity>& line) {
    const auto a = As<ICadModelPolylineEntity>(element), b = As<ICadModelPolylineEntity>(line);
    return a && b && a->CoordinatesCount() > 0 && b->CoordinatesCount() > 0 &&
           a->Coordinates()[0].DistanceHorizontal(b->Coordinates()[0]) < 0.001;
}

// The elements from `position` on are those of the lines, and what the user has drawn himself meanwhile.
bool TakeHandles(const ICadModelEntities& lines, int position) {
    const int end = CadGetElementCount();
    const bool areAlone = end == position + lines.Count();
    for (const Ref<ICadModelEntity>& line : lines) {
        QString handle;
        do {
            if (position >= end) return false;
            handle = CadGetElementHandle(CadGetElementByIndex(position++));
        } while (!areAlone && !BeginsLike(CadReadElementByHandle(handle), line));
        line->Set_Handle(handle);
    }
    return true;
}

// A file keeps the heights, but only the bridge's own operations make multilines.
bool DrawAndTakeHandles(const Ref<ICadModelEntities>& lines) {
    const bool hasMultiline = lines->ForEach([](const Ref<ICadModelEntity>& line) {
        return line->Get_Linetype().startsWith(u'#') ? line : nullptr;
    }) != nullptr;
    if (hasMultiline || !Bridge().HasObjects()) {
        const DrawLosses losses = CadDrawEntities(lines);
        if (losses.notDrawn == 0) TellOfLosses(losses.Message());
        return losses.notDrawn == 0;
    }

    const int position = CadGetElementCount();
    if (position < 0) return false;
    const TransferResult transfer = CadInsertEntitiesWithRelations(lines);
    if (!transfer) return false;
    TellOfLosses(transfer.Message);
    return !CadKeepsImportedHandles() || TakeHandles(*lines, position);
}

}  // namespace

// The attributes follow afterwards: a host that merges a file would take their references for the file's own.
void HostEdit::CreateWithoutHoles(const std::vector<Ref<ICadModelEntity>>& lines) {
    constexpr char kFailure[] = "Nie udało się utworzyć nowych elementów.";
    if (lines.empty()) return;
    const Ref<ICadModelEntities> bare = std::make_shared<CmEntities>();
    for (const Ref<ICadModelEntity>& line : lines) {
        const Ref<ICadModelEntity> copy = line->Copy();
        copy->Set_XDataString({});
        if (const auto area = As<ICadModelPolylineEntity>(copy)) area->Interiors()->Clear();
        bare->AddObject(copy);
    }
    Require(DrawAndTakeHandles(bare), kFailure);

    std::vector<Ref<ICadModelEntity>> withAttributes;
    for (int i = 0; const Ref<ICadModelEntity>& line : lines) {
        line->Set_Handle(bare->Item(i++)->Get_Handle());
        fCreated << line->Get_Handle();
        Require(!Bridge().HasObjects() || !CadGetElementByHandle(line->Get_Handle()).IsEmpty(), kFailure);
        if (!line->Get_XDataString().isEmpty()) withAttributes.push_back(line);
    }
    WriteAttributes(withAttributes);
}

void HostEdit::Create(const Lines& lines) {
    CreateWithoutHoles({lines.begin(), lines.end()});
    std::vector<Ref<ICadModelEntity>> holes;
    for (const auto& line : lines) {
        const Ref<ICadModelPlanarEntities> interiors = line->Interiors();
        for (const Ref<ICadModelEntity>& hole : *interiors) {
            hole->CopyPropertiesFromEntity(*line);
            hole->Set_XDataString(Morvel().Config.AttributeMode ? u"LINK="_s + line->Get_Handle() : QString());
            holes.push_back(hole);
        }
    }
    CreateWithoutHoles(holes);
}

std::optional<QStringList> HostEdit::CreateIfWanted(const Lines& lines, const std::function<bool()>& isWanted) {
    const bool canDelete = Bridge().HasObjects();
    if (!canDelete && !isWanted()) return std::nullopt;
    QStringList created;
    {
        HostEdit edit;
        edit.Create(lines);
        edit.Keep();
        created = edit.fCreated;
    }
    if (!canDelete || isWanted()) return created;
    HostEdit edit;
    edit.Delete(created);
    edit.Keep();
    return std::nullopt;
}

void HostEdit::Delete(const QStringList& handles) {
    for (const QString& handle : handles)
        Require(CadDeleteElement(CadGetElementByHandle(handle)) == 1, "Nie udało się usunąć elementu.");
    if (fMap) LeaveOutOfMap(handles);
}

void HostEdit::LeaveOutOfMap(const QStringList& deleted) {
    EntityList former;
    for (const QString& handle : deleted)
        if (const auto entity = FindEntityByHandle(*fMap, handle, false)) former.push_back(entity);
    fMap->RemoveIf([gone = QSet<QString>(deleted.begin(), deleted.end())](const ICadModelEntity& entity) {
        return gone.contains(entity.Get_Handle());
    });
    WriteAttributesOf(MarkCopiesOf(former, fCreated, *fMap));
    EntityList changed;
    for (const QString& handle : fCreated)
        if (const auto created = FindEntityByHandle(*fMap, handle, false);
            created && LeaveOutFormerPoints(*fMap, *created, former))
            changed.push_back(created);
    WriteAttributes(changed);
}

void HostEdit::WriteAttributes(const std::vector<Ref<ICadModelEntity>>& entities) {
    Require(WriteAttributesOf(entities), kAttributesRefused);
}

const ICadModelEntities& HostEdit::MapToChange() {
    if (fMap) return *fMap;
    editing::Prompt(u"Aktualizuję relacje..."_s);
    fMap = Morvel().EntitiesCache = ReadMapToChange();
    Require(!fMap->IsEmpty(), "Wystąpił błąd podczas aktualizacji relacji.");
    // A copy on a locked layer is no reason to refuse the change of another object.
    WriteAttributesOf(SettleCopies(*fMap));
    return *fMap;
}

void HostEdit::Redirect(const QStringList& oldHandles, const QStringList& newHandles) {
    RemapEntityHandleReferences(MapToChange(), oldHandles, newHandles, true);
}

void HostEdit::Expect(bool isDone) { Require(isDone, "Nie udało się zmienić elementu."); }

namespace editing {

void Prompt(const QString& text) { CadShowCommandPrompt({}, text); }

void PromptAndWait(const QString& text, int milliseconds) {
    Prompt(text);
    platform::Clock::The().Wait(milliseconds);
}

void ShowError(const QString& text) { GetCadClientApplication()->MessageDlg(text, Prompts::Icon::Error, {}, 0); }

bool Confirm(const QString& question) {
    return GetCadClientApplication()->MessageDlg(question, Prompts::Icon::Warning, Prompts::Buttons::YesNo, 0) ==
           Prompts::Answer::Yes;
}

void SelectFound(const QStringList& handles, qsizetype count) {
    Require(CadSelectElementsByHandles(handles) > 0, "Nie udało się zaznaczyć znalezionych elementów.");
    Prompt(BridgeMessage("msgFoundAndSelected", "Znaleziono i zaznaczono: %s", {QString::number(count)}));
}

Ref<ICadModelEntities> ReadDrawing(bool onlySelected) {
    const MapReading map = ReadMapFromHost(onlySelected);
    TellOfLosses(SkippedMessage(map.Lost));
    return map.Entities;
}

ICadModelEntities& FreshCache() {
    Morvel().EntitiesCacheUpdate();
    if (!Morvel().EntitiesCache) Morvel().EntitiesCache = std::make_shared<CmEntities>();
    return *Morvel().EntitiesCache;
}

}  // namespace editing
}  // namespace morvel
