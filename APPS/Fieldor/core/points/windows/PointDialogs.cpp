#include "APPS/Fieldor/core/points/windows/PointDialogs.h"

#include "APPS/Fieldor/core/points/windows/DlgChkpkt.h"
#include "APPS/Fieldor/core/points/windows/DlgKolizja.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {

void UsePointDialogs(Session& session) {
    session.SetQuestions({
        .Collision = [&session](const Punkt& old,
                                const Punkt& now) { return session.The<TDlgKolizja>().Ask(old, now); },
        .NewPoint = [&session](const QString& nr,
                               const QString& kod) { return session.The<TDlgChkpkt>().Enter(nr, kod); },
    });
}

}  // namespace fieldor
