#include "APPS/Fieldor/areas/exchange/ImportedCorners.h"

#include "APPS/Fieldor/core/points/Points.h"

namespace fieldor {

std::optional<Punkt> ImportedCorners::Store(const PointLine& corner) {
    Punkt point = corner.point;
    if (!corner.hasCoordinates) return fJob.FindPlaced(point.Nr);
    const auto [stored, isNew] = fStored.try_emplace({point.Nr, point.X, point.Y});
    if (isNew) {
        if (point.Nr.isEmpty()) point.Nr = FreeNr();
        if (!fJob.WhatIsWrongWith(point).isEmpty()) return {};
        const QString nr = fJob.SavePkt(point);
        stored->second = nr.isEmpty() ? point.Nr : nr;
        for (const auto& [column, value] : corner.others) fJob.SetLastPktField(QString::fromLatin1(column), value);
    }
    return fJob.FindPlaced(stored->second);
}

QString ImportedCorners::Missing(const PointLine& corner) const {
    const QString nr = PktNrOf(corner.point.Nr),
                  why = corner.hasCoordinates ? fJob.WhatIsWrongWith(corner.point) : QString();
    return why.isEmpty() ? nr : QStringLiteral("%1 (%2)").arg(nr, why);
}

QString ImportedCorners::FreeNr() {
    Punkt taken;
    while (fJob.FindPkt(u'@' + QString::number(++fRunningNr), taken)) {
    }
    return taken.Nr;
}

}  // namespace fieldor
