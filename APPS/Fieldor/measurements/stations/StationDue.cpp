#include "APPS/Fieldor/measurements/stations/StationDue.h"

#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/HandedOver.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "APPS/Fieldor/core/tasks/windows/QuietRun.h"
#include "APPS/Fieldor/levelling/stations/FreeStation.h"
#include "APPS/Fieldor/levelling/stations/References.h"

namespace fieldor {

// Those that have computed the station, and would now put it elsewhere. What others have made of it since may be better
// by centimetres. Further away it is another station of that number. Where a deleted task has left it, perhaps its
// former measurement, only its references tell where it is.
static QStringList CommandsDue(const StationTask& task) {
    QStringList due;
    Punkt station;
    Session& session = task.session;
    if (!session.Points().FindPkt(task.Nr(), station)) return due;
    const Punkt placed = session.Points().BeforeMovedWithStarts(task.header.Id(), station);
    const auto isOwn = [&](const Punkt& place, size_t part) {
        const double rounding = RoundingOf(session.Database(), place);
        return !kPointParts[part].IsIn(WithoutOwnResult(task.header[u"State"].Text(), place, {}, rounding));
    };
    const bool isLeft = session.Points().IsOfDeletedRows(station);
    // Where a transformation has put the station, a result within a centimetre only confirms it.
    const auto isApart = [&](double metres, size_t part) {
        if (isOwn(station, part)) return metres > session.Points().Rounding(station, part);
        return metres > (isLeft || isOwn(placed, part) ? PointPart::kConfirmed : 0.1);
    };
    const OwnSetup own(session.Setup(), task.header);
    QuietRun(session).Do([&] {
        const auto isComputed = [&](QStringView error) { return isLeft || !task.header[error].IsNull(); };
        const auto free = isComputed(u"F2") ? ComputeFreeStation(task) : std::nullopt;
        if (!task.header[u"F2"].IsNull() && !(free && free->fits)) return;  // its references are to be corrected first
        const auto height = isComputed(u"F3") ? ComputeStationHeight(task) : std::nullopt;
        if (free && isApart(DistXY(free->X, free->Y, station.X, station.Y), kPartXY))
            due << QStringLiteral("Oblicz XY stanowiska");
        if (height && isApart(std::abs(height->H - station.H), kPartH)) due << QStringLiteral("Oblicz H stanowiska");
    });
    if (!due.isEmpty()) NoteElsewhere(session, task.header.Id(), {station.Nr});
    return due;
}

static QString FormerReadingsOf(const StationTask& station) {
    const QStringList resting = RestingOnFormer(station.session, station.header.Id());
    if (resting.isEmpty()) return {};
    return QStringLiteral(
               "Stanowisko %1 poprawiono, a te zadania dostały jego dawne pomiary: %2. Jeżeli nie poprawiono ich także "
               "tam, przekaż je ponownie; dawny ciąg skasuj i utwórz na nowo")
        .arg(station.Nr(), resting.join(QStringLiteral(", ")));
}

StationDue WhatIsDueOf(const StationTask& station) {
    if (const QStringList due = CommandsDue(station); !due.isEmpty())
        return {{station.Nr()},
                QStringLiteral("Stanowisko %1 leży gdzie indziej, niż wynika teraz z jego nawiązań. Sprawdź ich "
                               "odczyty, otwórz stanowisko i użyj \"%2\" i \"Oblicz\"")
                    .arg(station.Nr(), due.join(QStringLiteral("\", \"")))};
    if (const QStringList moved = MovedReferences(station); !moved.isEmpty())
        return {moved, QStringLiteral("Stanowisko %1 wyznacza teraz gdzie indziej: %2. Użyj \"Oblicz Stanowiska\" i "
                                      "\"Oblicz Pikiety\"")
                           .arg(station.Nr(), moved.join(QStringLiteral(", ")))};
    if (const QStringList against = PointsAgainstInstrument(station); !against.isEmpty())
        return {{},
                QStringLiteral("Baza ma pikiety stanowiska %1 tak, jak obliczył je instrument, a według %2 leżą "
                               "gdzie indziej. Sprawdź %2, a potem użyj \"Znajdź Nawiązania\" i \"Oblicz Pikiety\"")
                    .arg(station.Nr(), against.join(QStringLiteral(", ")))};
    return {{}, FormerReadingsOf(station)};
}

}  // namespace fieldor
