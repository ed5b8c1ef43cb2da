#include "APPS/Fieldor/areas/exchange/ImportedCorners.h"

#include <QScopedValueRollback>

#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/services/Setup.h"

namespace fieldor {

std::optional<Punkt> ImportedCorners::Store(const PointLine& corner) {
    Punkt point = corner.point;
    if (!corner.hasCoordinates)
        return WhatIsWrongWithNumber(StripSpaces(point.Nr)).isEmpty() ? fJob.FindPlaced(point.Nr) : std::nullopt;
    const auto [stored, isNew] = fStored.try_emplace({point.Nr, point.X, point.Y});
    if (isNew) {
        if (point.Nr.isEmpty()) point.Nr = FreeNr();
        if (!WhatIsWrongWith(point).isEmpty()) return {};
        fPlaces.insert(point.Nr, {point.X, point.Y});
        const QString nr = fJob.SavePkt(point, {.hasAttributes = !corner.others.empty()});
        stored->second = nr.isEmpty() ? point.Nr : nr;
        for (const auto& [column, value] : corner.others) fJob.SetLastPktField(QString::fromLatin1(column), value);
    }
    return fJob.FindPlaced(stored->second);
}

QString ImportedCorners::Missing(const PointLine& corner) const {
    const QString nr = StripSpaces(corner.point.Nr),
                  why = corner.hasCoordinates ? WhatIsWrongWith(corner.point) : QString();
    return why.isEmpty() ? nr : QStringLiteral("%1 (%2)").arg(nr, why);
}

QString ImportedCorners::WhatIsWrongWith(const Punkt& corner) const {
    const QString why = fJob.WhatIsWrongWith(corner);
    return why.isEmpty() && WouldMove(corner) ? QStringLiteral("w pliku leży w dwóch miejscach") : why;
}

// Two precincts number their points alike. Where the rule doesn't ask and gives no new numbers, the plots that came
// first would get the corners of the others.
bool ImportedCorners::WouldMove(const Punkt& corner) const {
    constexpr double kRounding = 0.1;
    const auto before = fPlaces.constFind(corner.Nr);
    return fSetup.kolizja < kAsk && before != fPlaces.constEnd() &&
           DistXY(before->X, before->Y, corner.X, corner.Y) > kRounding;
}

QString ImportedCorners::FreeNr() {
    Punkt taken;
    while (fJob.FindPkt(u'@' + QString::number(++fRunningNr), taken)) {
    }
    return taken.Nr;
}

}  // namespace fieldor
