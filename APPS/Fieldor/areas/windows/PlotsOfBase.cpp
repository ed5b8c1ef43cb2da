#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

// Lists of plots keep the numbers of corners and the area, but not where the corners lay.
static const KnownRoutine kThis(QStringLiteral("TellPlotsOfBase"), [](const KnownRoutine::Call& call) {
    constexpr double kByOptions = 0.001;  // of the area: reductions, say
    Session& session = call.session;
    const auto isOfBase = [&](Punkt corner) { return !Points::FindIn(session.Database(), corner); };
    QStringList plots;
    platform::Query stored(session.Database(),
                           "select Name, Str, AreaCalc, Typ2 from AREA join MASTER on MASTER.ID = Master "
                           "where Type = 'PLP' and AreaCalc > 0");
    for (stored.Open(); !stored.Eof(); stored.Next()) {
        const auto corners = FindBoundary(session, stored.Text(u"Str"));
        if (!corners || corners->size() < 3 || std::ranges::none_of(*corners, isOfBase)) continue;
        const AreaScale scale{int(stored.Number(u"Typ2").value_or(session.Setup().jedn_pol))};
        const double before = scale.SquareMetres(*stored.Number(u"AreaCalc"));
        const double now = std::abs(BoundaryArea(session.Setup(), *corners));
        if (std::abs(now - before) > kByOptions * before) plots << stored.Text(u"Name");
    }
    session.Mesg().log(
        u"Z narożnikami z dodatkowej bazy działki mają inne pole niż zapisane. \"Przelicz\" je zmieni. Jeżeli to inne "
        u"punkty, wybierz właściwą bazę. Działki",
        plots);
});

}  // namespace fieldor
