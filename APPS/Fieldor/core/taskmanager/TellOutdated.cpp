#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"

namespace fieldor {

// Before points go into a file, into a drawing or onto paper.
static const KnownRoutine kTellOutdated(QStringLiteral("TellOutdated"), [](const KnownRoutine::Call& call) {
    Session& session = call.session;
    const QStringList outdated = OutdatedAmong(session, call.arguments);
    if (!outdated.isEmpty())
        session.Mesg().warning(ForBox(NamePoints(u"Z obecnych danych wynikają inne współrzędne punktów", outdated)) +
                               u'\n' + HowToComputeAll(session) + QStringLiteral(". Potem powtórz to polecenie"));
});

}  // namespace fieldor
