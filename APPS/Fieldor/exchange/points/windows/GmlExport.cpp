#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/exchange/points/BoundaryGml.h"
#include "APPS/Fieldor/exchange/points/windows/PointFileSteps.h"
#include "PLATFORM/system/Clock.h"

namespace fieldor {
namespace {

// The file says that its points lie in the job's system.
void KeepThoseOfTheSystem(std::vector<Punkt>& points, Session& session) {
    QStringList foreign;
    std::erase_if(points, [&](const Punkt& point) {
        const bool isForeign = !WhatIsWrongWithPosition(session.Setup(), point.X, point.Y).isEmpty();
        if (isForeign) foreign << point.Nr;
        return isForeign;
    });
    session.Mesg().warning(u"Pominięto punkty spoza układu obiektu", foreign);
}

void TellOfUnknownSystem(const std::vector<Punkt>& points, Session& session) {
    QStringList unknown;
    for (const Punkt& point : points)
        if (!EpsgCode(session.Setup().nr_strefy, point.Y)) unknown << point.Nr;
    const QString what = QStringLiteral("Układ obiektu nie wskazuje kodu EPSG tych punktów, a w pliku stoi %1");
    session.Mesg().warning(what.arg(kUsualEpsgCode), unknown);
}

void ExportGmlBoundaryPoints(const KnownRoutine::Call& call) {
    Session& session = call.session;
    const auto file = AskFileToSave(session, QStringLiteral("gml"));
    if (!file) return;
    std::vector<Punkt> points = session.The<TDlgListPkt>().ChoosePlaced();
    KeepThoseOfTheSystem(points, session);
    if (points.empty()) return;
    const QDateTime now = platform::Clock::The().Now();
    OrTell(platform::SaveXml(BoundaryPointsGml(session.Points(), points, session.Setup().nr_strefy, now), *file));
    TellOfUnknownSystem(points, session);
}

const KnownRoutine kThis("ExportGmlBoundaryPoints", ExportGmlBoundaryPoints);

}  // namespace
}  // namespace fieldor
