#include "APPS/Morvel/base/HostCommand.h"

#include "APPS/Morvel/base/Workspace.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Groups.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/bridge/Senders.h"
#include "COMMON/CAD/exchange/DrawEntities.h"
#include "COMMON/CAD/exchange/ModelApplication.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "PLATFORM/system/Abort.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

HostCommand* innermost = nullptr;

// For destructors: a host that has gone meanwhile has nothing left to close.
void Quietly(const std::function<void()>& close) {
    try {
        close();
    } catch (const HostError&) {
    } catch (const platform::Abort&) {
    }
}

}  // namespace

HostCommand::HostCommand(QString title, Palette palette) : fTitle(std::move(title)), fOuter(innermost) {
    if (!fConnection) {
        if (!fOuter) Morvel().Window().ShowBusy(false);  // so that it no longer says that it is connected
        throw platform::Abort();
    }
    bool isBehind = false;
    for (const HostCommand* outer = fOuter; outer; outer = outer->fOuter) isBehind |= outer->fSentBack;
    fSentBack = palette == kBehindHost && !isBehind;
    if (fSentBack) GetCadClientApplication()->AppSendToBack(true);
    if (!fOuter) Morvel().Window().ShowBusy(true);
    innermost = this;
}

HostCommand::~HostCommand() {
    innermost = fOuter;
    if (fUndoBegun) Quietly(CadEndUndoGroup);
    if (!fOuter) Morvel().Window().ShowBusy(false);
    if (fSentBack) GetCadClientApplication()->AppBringToFront(false);
}

void HostCommand::EndUndoStep() {
    if (fOuter) return fOuter->EndUndoStep();
    if (std::exchange(fUndoBegun, false)) Quietly(CadEndUndoGroup);
}

void HostCommand::Prompt(const QString& text) const { CadShowCommandPrompt(fTitle, text); }

HostBatch::HostBatch(std::optional<QString> group)
    : fCommand({}, HostCommand::kPaletteStays),
      fGroup(Bridge().GroupActive ? std::nullopt : std::move(group)),
      fWasBatch(Bridge().BatchMode) {
    HostCommand* outermost = &fCommand;
    while (outermost->fOuter) outermost = outermost->fOuter;
    if (!std::exchange(outermost->fUndoBegun, true)) CadBeginUndoGroup();
    if (fGroup) CadBeginObjectGroup();
    if (!fWasBatch) SetCadBatchMode(true);
}

HostBatch::~HostBatch() {
    if (fGroup) Quietly([this] { CadEndObjectGroup(u"*"_s, *fGroup, false); });
    if (!fWasBatch) Quietly([] { SetCadBatchMode(false); });
}

std::optional<QString> HostBatch::Fill(const QString& group) {
    return Morvel().Config.GroupFills ? std::optional(group) : std::nullopt;
}

std::optional<TCadPoint3D> PickPoint(const QString& prompt) {
    TCadPoint3D point;
    return CadGetPoint(prompt, point.Y, point.X, point.Z) == 1 ? std::optional(point) : std::nullopt;
}

std::optional<PickedElement> PickElement(const QString& prompt) {
    PickedElement picked;
    picked.Entity = CadPickModelEntityAt(prompt, picked.Point.Y, picked.Point.X, picked.Point.Z);
    return picked.Entity ? std::optional(picked) : std::nullopt;
}

bool WasPicked(int result) {
    if (result != kNoSuchOperation) return result == 1;
    QString text = u"To narzędzie nie może wskazywać elementów w tym programie CAD."_s;
    if (Bridge().CadType == kCadAcad && !Bridge().UsesAutomation())
        text =
            u"To narzędzie nie może wskazywać elementów przez DDE. "
            u"W ustawieniach wybierz „użyj OLE Automation”."_s;
    platform::Prompts::The().Tell(text, platform::Prompts::Icon::Warning);
    throw platform::Abort();
}

void DrawInHost(const Ref<ICadModelEntitiesCollection>& entities, std::optional<QString> group) {
    if (entities->IsEmpty()) return;
    const QString lost = [&] {
        const HostBatch batch(std::move(group));
        return CadDrawEntities(entities).Message();
    }();
    if (!lost.isEmpty()) platform::Prompts::The().Tell(lost, platform::Prompts::Icon::Warning);
}

}  // namespace morvel
