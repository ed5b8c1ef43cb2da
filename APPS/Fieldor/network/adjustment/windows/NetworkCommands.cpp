// What the menu "Wyrównanie" starts.
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "APPS/Fieldor/network/adjustment/ApproxNetwork.h"
#include "APPS/Fieldor/network/adjustment/NetworkLoops.h"
#include "APPS/Fieldor/network/adjustment/NetworkRun.h"
#include "APPS/Fieldor/network/adjustment/windows/PointTypeDialogs.h"
#include "APPS/Fieldor/network/adjustment/windows/ResultsWindow.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {
namespace {

using Call = KnownRoutine::Call;

void OfferChoiceOfPoints(Session& session) {
    auto& prompts = platform::Prompts::The();
    if (!prompts.AskYesNo(QStringLiteral("Nie zaznaczono żadnych punktów do wyrównania, czy chcesz je wybrać teraz?")))
        return;
    if (ChangeAdjustmentPointType(session, false)) prompts.Tell(QStringLiteral("Uruchom obliczenia ponownie"));
}

void ShowResults(const Call& call, NetworkKind kind) {
    const char* const window = kind == NetworkKind::Plane ? "TFRaportWyr" : "TFRaportWyrH";
    auto* results = OpenWindow(call.session, call.owner, QString::fromLatin1(window));
    dynamic_cast<ResultsWindow&>(*results).ReplaceFormer();
}

void Adjust(const Call& call) {
    const NetworkKind kind = call.arguments.value(0) == u"1" ? NetworkKind::Levelling : NetworkKind::Plane;
    const RunEnd end = RunNetworkAdjustment(call.session, kind);
    if (end == RunEnd::Done) ShowResults(call, kind);
    if (end == RunEnd::NothingToAdjust) OfferChoiceOfPoints(call.session);
}

void Analyse(const Call& call) {
    if (RunAccuracyAnalysis(call.session) == RunEnd::Done) ShowResults(call, NetworkKind::Plane);
}

void AdjustTraverse(const Call& call) {
    const RunEnd end = RunTraverseAdjustment(call.session, call.arguments.value(0).toLongLong());
    if (end == RunEnd::Done) ShowResults(call, NetworkKind::Plane);
    if (end == RunEnd::NothingToAdjust) OfferChoiceOfPoints(call.session);
}

const KnownRoutine kKnown[] = {
    {"ComputeApproxCoordinates", [](const Call& call) { ComputeApproxCoordinates(call.session); }},
    {"ComputeApproxHeights", [](const Call& call) { ComputeApproxHeights(call.session); }},
    {"CheckNetworkLoops", [](const Call& call) { CheckNetworkLoops(call.session); }},
    {"RunNetworkAdjustment", Adjust},
    {"AdjustTraverse", AdjustTraverse},
    {"RunAccuracyAnalysis", Analyse},
    {"ComputeErrorsFromSavedMatrix", [](const Call& call) { ComputeErrorsFromSavedMatrix(call.session); }},
    {"ChangeAdjustmentPointType",
     [](const Call& call) { ChangeAdjustmentPointType(call.session, call.arguments.value(0) == u"1"); }},
};

}  // namespace
}  // namespace fieldor
