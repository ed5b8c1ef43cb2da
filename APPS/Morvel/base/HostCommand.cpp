#include "APPS/Morvel/base/HostCommand.h"

#include <QScopedValueRollback>

#include "APPS/Morvel/base/Workspace.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/Groups.h"
#include "COMMON/CAD/bridge/HostQueries.h"
#include "COMMON/CAD/bridge/LastElement.h"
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
bool isLeavingTold = false;

const QString kOtherDrawing =
    u"W programie CAD otwarto inny rysunek lub zapisano ten pod inną nazwą. "
    "Polecenie zostało przerwane i mogło zostać wykonane tylko częściowo."_s;
const QString kHalfStays = u"Zmiana nie doszła do końca, a program CAD jej nie cofnął. Część mogła zostać w rysunku."_s;

[[noreturn]] void TellOfOtherDrawing() {
    isLeavingTold = true;
    throw std::runtime_error(kOtherDrawing.toStdString());
}

// For destructors: a host that has gone meanwhile has nothing left to close.
void Quietly(const std::function<void()>& close) {
    try {
        close();
    } catch (const std::exception&) {
    } catch (const platform::Abort&) {
    }
}

}  // namespace

void RequireHost() {
    const Connection connection;
    if (KeptDrawing::WasLeft()) TellOfOtherDrawing();
    switch (CadAskHost()) {
        case HostAnswer::Yes:
            return;
        case HostAnswer::Busy:
            throw std::runtime_error("Program CAD jest zajęty. Zakończ w nim polecenie lub zamknij okno dialogowe.");
        case HostAnswer::Gone:
            throw std::runtime_error("Utracono połączenie z programem CAD.");
    }
}

void RequireModel() {
    if (CadIsOnSheet())
        throw std::runtime_error("W programie CAD otwarty jest arkusz. Przejdź do modelu i powtórz polecenie.");
}

HostCommand::HostCommand(QString title, Palette palette) : fTitle(std::move(title)), fOuter(innermost) {
    if (!fConnection) {
        if (KeptDrawing::WasLeft()) TellOfOtherDrawing();
        if (!fOuter) Morvel().Window().ShowBusy(false);  // so that it no longer says that it is connected
        throw platform::Abort();
    }
    if (palette == kBehindHost && !fOuter) RequireModel();
    if (!fOuter) Morvel().ReadChangedTables();
    bool isBehind = false;
    for (const HostCommand* outer = fOuter; outer; outer = outer->fOuter) isBehind |= outer->fSentBack;
    if (!fOuter) {
        if (Bridge().HasAcadObjects()) CadCancelCommandEx(false);
        do {  // a busy host doesn't tell which drawing is open
            RequireHost();
            fDrawing.emplace();
        } while (!Bridge().KeptDrawing);
        isLeavingTold = false;
    }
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
    const auto tell = [](const QString& text) {
        Quietly([&] { platform::Prompts::The().Tell(text, platform::Prompts::Icon::Warning); });
    };
    if (fOuter) return;
    if (fLeavesHalf && CadAskHost() != HostAnswer::Gone) tell(kHalfStays);
    if (KeptDrawing::WasLeft() && !isLeavingTold) tell(kOtherDrawing);
}

HostCommand& HostCommand::Outermost() {
    HostCommand* command = innermost;
    while (command->fOuter) command = command->fOuter;
    return *command;
}

bool HostCommand::SetMark() {
    bool& hasNone = Outermost().fHasNoMarks;
    return !hasNone && !(hasNone = CadBeginUndoGroup() != 1);
}

bool HostCommand::BeginUndoStep() {
    bool& begun = Outermost().fUndoBegun;
    return !begun && (begun = SetMark());
}

void HostCommand::EndUndoStep() {
    if (fOuter) return fOuter->EndUndoStep();
    if (std::exchange(fUndoBegun, false)) Quietly(CadEndUndoGroup);
}

void HostCommand::Prompt(const QString& text) const {
    CadShowCommandPrompt(fTitle, text);
    if (KeptDrawing::WasLeft()) TellOfOtherDrawing();
}

HostBatch::HostBatch(std::optional<QString> group)
    : fCommand({}, HostCommand::kPaletteStays),
      fGroup(Bridge().GroupActive ? std::nullopt : std::move(group)),
      fWasBatch(Bridge().BatchMode) {
    RequireHost();
    RequireModel();
    if (!fWasBatch) Morvel().PrepareDrawing();
    HostCommand::BeginUndoStep();
    if (fGroup) CadBeginObjectGroup();
    if (!fWasBatch) SetCadBatchMode(true);
}

HostBatch::~HostBatch() {
    if (fGroup) Quietly([this] { CadEndObjectGroup(u"*"_s, *fGroup, false); });
    if (!fWasBatch) Quietly([] { SetCadBatchMode(false); });
}

AllOrNothing::AllOrNothing()
    : fCommand({}, HostCommand::kPaletteStays),
      fIsOfCommand((RequireHost(), Morvel().PrepareDrawing(), HostCommand::BeginUndoStep())),
      fHasMark(fIsOfCommand || HostCommand::SetMark()) {}

AllOrNothing::~AllOrNothing() {
    if (fKept && (fIsOfCommand || !fHasMark)) return;
    bool isRight = false;
    if (fHasMark)  // without a mark the host would take back the user's whole session
        Quietly([&] {
            CadEndUndoGroup();
            isRight = fKept || CadUndoToMark() == 1;
        });
    HostCommand& command = HostCommand::Outermost();
    command.fLeavesHalf |= !isRight;
    if (fIsOfCommand) command.fUndoBegun = false;
}

std::optional<QString> HostBatch::Fill(const QString& group) {
    return Morvel().Config.GroupFills ? std::optional(group) : std::nullopt;
}

std::optional<TCadPoint3D> PickPoint(const QString& prompt) {
    TCadPoint3D point;
    return WasPicked(CadGetPoint(prompt, point.Y, point.X, point.Z)) ? std::optional(point) : std::nullopt;
}

bool PickOwn(const QString& prompt, const std::function<int(const QString& question)>& pick) {
    for (QString question = prompt; WasPicked(pick(question));) {
        if (Bridge().LastPick.ModelReference.isEmpty()) return true;
        question = u"Element znajduje się w odniesieniu. "_s + prompt;
    }
    return false;
}

std::optional<PickedElement> PickElement(const QString& prompt) {
    PickedElement picked;
    const bool isPicked = PickOwn(prompt, [&](const QString& question) {
        picked.Entity = CadPickModelEntityAt(question, picked.Point.Y, picked.Point.X, picked.Point.Z);
        return int(picked.Entity != nullptr);
    });
    if (isPicked) return picked;
    CadShowCommandPrompt({}, u"Nie wskazano elementu."_s);  // a click beside all elements ends it, too
    return std::nullopt;
}

Ref<ICadModelEntity> PickEntity(const QString& prompt) {
    const auto picked = PickElement(prompt);
    return picked ? picked->Entity : nullptr;
}

bool WasPicked(int result) {
    if (result == 1) return true;
    if (result != kNoSuchOperation) {
        RequireHost();  // else it was not the user who ended it
        return false;
    }
    QString text = u"To narzędzie nie może wskazywać elementów w tym programie CAD."_s;
    if (Bridge().CadType == kCadAcad && !Bridge().UsesAutomation())
        text =
            u"To narzędzie nie może wskazywać elementów przez DDE. "
            u"W ustawieniach wybierz „użyj OLE Automation”."_s;
    platform::Prompts::The().Tell(text, platform::Prompts::Icon::Warning);
    throw platform::Abort();
}

void RequireObjects() {
    if (!Bridge().HasObjects()) WasPicked(kNoSuchOperation);
}

QString LinkTo(const QString& handle) {
    return handle.isEmpty() || !Morvel().Config.AttributeMode ? QString() : u"LINK="_s + handle;
}

void DrawLinkedTo(const QString& handle, const std::function<void()>& draw) {
    const int countBefore = CadGetElementCount();
    draw();
    if (countBefore >= 0 && CadGetElementCount() > countBefore)  // else it is the user's
        CadRegisterLastElement({}, LinkTo(handle));
}

void DrawInHost(const Ref<ICadModelEntitiesCollection>& entities, std::optional<QString> group) {
    if (entities->IsEmpty()) return;
    const QString lost = [&] {
        const HostBatch batch(std::move(group));
        const QString message = CadDrawEntities(entities).Message();
        if (const auto box = entities->GetBoundingBox())  // not all kinds of elements join by themselves
            CadCollectNewObjectsIntoGroup(box->Min.Y, box->Min.X, box->Min.Z, box->Max.Y, box->Max.X, box->Max.Z);
        return message;
    }();
    if (!lost.isEmpty()) platform::Prompts::The().Tell(lost, platform::Prompts::Icon::Warning);
}

}  // namespace morvel
