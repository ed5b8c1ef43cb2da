// What the menu does with points that the user chooses.
#include <QScopedValueRollback>

#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/sketch/SketchCalls.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Stepping.h"

namespace fieldor {
namespace {

void ShowPointSketch(Session& session, QWidget& owner) {
    const std::vector<Punkt> points = session.The<TDlgListPkt>().ChoosePlaced();
    if (points.empty()) return;
    KnownSketchEditor::Now()(session, owner).SetSzkic([&](SketchCalls& szkic) {
        for (const Punkt& point : points) szkic.Pkt(point.Nr, point.X, point.Y, point.H, 1);
    });
}

void RecodeSelectedPoints(Session& session) {
    auto& dialog = session.The<TDlgListPkt>();
    const QScopedValueRollback onlyFormer(dialog.OffersLater, false);
    const std::vector<Punkt> points = dialog.ShowAndTake();
    if (points.empty()) return;
    const auto code = platform::Prompts::The().Input(
        QStringLiteral("Podaj kod"), ForBox(NamePoints(u"Punkty", NumbersOf(points))) + QStringLiteral("\nKod:"));
    if (!code || !AgreesToCode(*code, points)) return;
    for (const Punkt& point : platform::Stepping(QStringLiteral("Zmiana kodów"), points))
        session.Points().SetPktField(point.Nr, u"Code", *code);
    dialog.ClearSelection();  // the next group gets another one
}

using Call = KnownRoutine::Call;
const KnownRoutine kKnown[] = {
    {"ShowPointSketch", [](const Call& call) { ShowPointSketch(call.session, *call.owner); }},
    {"RecodeSelectedPoints", [](const Call& call) { RecodeSelectedPoints(call.session); }},
    {"DeletePointList", [](const Call& call) { DeletePointList(call.session); }},
};

}  // namespace
}  // namespace fieldor
