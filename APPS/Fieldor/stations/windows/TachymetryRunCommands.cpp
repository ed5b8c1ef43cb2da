// Chosen stations become a traverse or a levelling line in a window of its own.
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/ChooseStationsDialog.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/stations/StationRun.h"
#include "APPS/Fieldor/stations/windows/StationWalk.h"

namespace fieldor {
namespace {

using Call = KnownRoutine::Call;

// Nothing, and told: one station makes no run.
std::optional<std::vector<RecordedStation>> ChooseRun(Session& session) {
    auto run = ReadStations(session, ChooseStations(session));
    if (run.size() >= 2) return run;
    session.Mesg().error(QStringLiteral("Za mało stanowisk"));
    return {};
}

// What could be made stays, so that the user sees where the run breaks.
void OpenRun(const Call& call, const char* className, const RunTask& task,
             std::initializer_list<std::pair<QStringView, int>> whenTied = {}) {
    if (!task.rows.empty()) {
        auto& window = dynamic_cast<TaskWindow&>(*OpenWindow(call.session, call.owner, QString::fromLatin1(className)));
        window.Ms[u"N1"].Set(task.start);
        if (!task.end.isEmpty()) {
            window.Ms[u"N2"].Set(task.end);
            for (const auto& [column, value] : whenTied) window.Ms[column].Set(value);
        }
        window.Ms.Post();
        if (task.bothWays) window.findChild<QAction*>(QStringLiteral("DH2"))->setChecked(true);
        for (const RowContents& row : task.rows) {
            window.Dt.Append();
            for (const auto& [column, value] : row) window.Dt[column].Set(value);
            SetStateOf(window.Dt, kProposedNr, {});  // the measured number may be the proposed one
            window.Dt.Post();
        }
    }
    call.session.Mesg().warning(u"Uśredniono pomiary, które się różnią", task.doubts);
    TellTakenAsLevel(call.session, task.takenAsLevel);
    if (!task.missing.isEmpty()) call.session.Mesg().error(task.missing);
}

const KnownRoutine kTraverse("BuildTraverseFromTacheo", [](const Call& call) {
    const auto run = ChooseRun(call.session);
    if (run) OpenRun(call, "TFPoligon", TraverseOf(call.session.Setup(), *run, StartOfTraverse(*run)), {{u"Typ2", 1}});
});

const KnownRoutine kLine("BuildTrigLevellingFromTacheo", [](const Call& call) {
    const auto run = ChooseRun(call.session);
    if (run) OpenRun(call, "TFNiwelTryg", TrigLineOf(call.session.Setup(), *run));
});

const KnownRoutine kMiddle("BuildTrigLevellingFromMiddle", [](const Call& call) {
    const auto run = ChooseRun(call.session);
    if (run) OpenRun(call, "TFNiwelTrygS", TrigLineFromMiddle(call.session.Setup(), *run));
});

}  // namespace
}  // namespace fieldor
