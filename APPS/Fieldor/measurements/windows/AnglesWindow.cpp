// Angles between points of the job, a row each.
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/measurements/windows/SummingWindow.h"

namespace fieldor {
namespace {

// Clockwise from the left point to the right one.
TaskOutcome Compute(const TaskValues&, const TaskValues& row) {
    const auto vertex = row.Point(1), left = row.Point(2), right = row.Point(3);
    if (!vertex || !left || !right) return {{"F1", {}}};
    const Angle angle = AngleXY(vertex->X, vertex->Y, left->X, left->Y, right->X, right->Y);
    return {{"F1", RadToAngle(row.Setup(), angle)}};
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& t = window.Ms;
    TaskSketch sketch(szkic, t);
    for (t.First(); !t.Eof(); t.Next()) {
        sketch.Line(1, 2);
        sketch.Line(1, 3);
        sketch.AngleAt(1, 2, 3, kResult);
        sketch.Point(1);
        sketch.Point(2);
        sketch.Point(3);
    }
}

const TaskDescription kKaty = {
    .window = "TFKaty",
    .code = "KAT",
    .caption = "Kąty",
    .menu = "&Kąty",
    .rowsAreTasks = true,
    .startsNew = false,
    .rows = {{.name = "N1", .caption = "Centralny", .kind = kPoint, .width = 12},
             {"N2", "Lewy", kPoint},
             {"N3", "Prawy", kPoint},
             {"F1", "Kąt", kAngle, true}},
    .computeRow = Compute,
    .report = {{"Obliczenia kątów"}, kReportGrid},
    .draw = DrawSketch,
};

class TFKaty : public SummingWindow {
public:
    TFKaty(Session& session, QWidget* owner, const TaskDescription& what)
        : SummingWindow(session, owner, what, QStringLiteral("Suma kątów:")) {}

protected:
    double Summand(double f1) override { return AngleToRad(TaskSetup(), f1).Radians(); }
    QString Shown(double sum) const override { return Program().Format().FloatToStrAngle(Angle::FromRadians(sum)); }
};

const KnownWindow kThis = Known<TFKaty>(kKaty);

}  // namespace
}  // namespace fieldor
