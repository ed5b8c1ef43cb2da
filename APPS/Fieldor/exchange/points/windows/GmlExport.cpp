#include "APPS/Fieldor/core/pointlist/windows/DlgListPkt.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/exchange/points/BoundaryGml.h"
#include "APPS/Fieldor/exchange/points/windows/PointFiles.h"
#include "PLATFORM/system/Clock.h"

namespace fieldor {
namespace {

void ExportGmlBoundaryPoints(const KnownRoutine::Call& call) {
    Session& session = call.session;
    const auto file = AskFileToSave(session, QStringLiteral("gml"));
    if (!file) return;
    const std::vector<Punkt> points = session.The<TDlgListPkt>().ChoosePlaced();
    if (points.empty()) return;
    const QDateTime now = platform::Clock::The().Now();
    OrTell(platform::SaveXml(BoundaryPointsGml(session.Points(), points, session.Setup().nr_strefy, now), *file));
}

const KnownRoutine kThis("ExportGmlBoundaryPoints", ExportGmlBoundaryPoints);

}  // namespace
}  // namespace fieldor
