#include "APPS/Fieldor/core/tasks/BroughtPoints.h"

#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

// One within the system, as by a small shift, reduces nothing.
static void ForEachBrought(Session& session, double within,
                           const std::function<void(const QString& from, const QString& to)>& take) {
    const PointPart& position = kPointParts[kPartXY];
    const auto add = [&](const Punkt& before, const Punkt& made) {
        Punkt now;
        if (!position.Agree(before, made, PointPart::kCorrection) && session.Points().FindPkt(made.Nr, now) &&
            position.Agree(made, now, within))
            take(before.Nr, made.Nr);
    };
    platform::Query tasks(session.Database(), "select State from MASTER where Type in ('TRF', 'TRU')");
    for (tasks.Open(); !tasks.Eof(); tasks.Next())
        for (const auto& [before, made] : MovedPointsIn(tasks.Text(u"State"))) add(before, made);
    platform::Query rows(session.Database(),
                         "select Nr, X, Y, H, Nr1, F1, F2 from DETAIL where F1 + F2 is not null and Master in "
                         "(select ID from MASTER where Type in ('TRF', 'TRU'))");
    for (rows.Open(); !rows.Eof(); rows.Next())
        add(PointInRow(rows, PktNrOf(rows.Text(u"Nr"))),
            {PktNrOf(rows.Text(u"Nr1")), *rows.Number(u"F1"), *rows.Number(u"F2")});
}

QSet<QString> BroughtFromOtherSystem(Session& session, double within) {
    QSet<QString> numbers;
    ForEachBrought(session, within, [&](const QString& from, const QString& to) {
        if (from == to) numbers << to;
    });
    return numbers;
}

QSet<QString> BroughtUnderNewNumbers(Session& session) {
    QSet<QString> numbers;
    ForEachBrought(session, PointPart::kCorrection, [&](const QString& from, const QString& to) {
        if (from != to) numbers << from;
    });
    return numbers;
}

}  // namespace fieldor
