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
    for (t.First(); !t.Eof(); t.Next()) {
        szkic.LineXY(t[u"X1"], t[u"Y1"], t[u"X2"], t[u"Y2"]);
        szkic.LineXY(t[u"X1"], t[u"Y1"], t[u"X3"], t[u"Y3"]);
        szkic.LukXY(t[u"X1"], t[u"Y1"], t[u"X2"], t[u"Y2"], t[u"X3"], t[u"Y3"], t[u"F1"].DisplayText());
        szkic.PktXY(t[u"N1"], t[u"X1"], t[u"Y1"], 1);
        szkic.PktXY(t[u"N2"], t[u"X2"], t[u"Y2"], 1);
        szkic.PktXY(t[u"N3"], t[u"X3"], t[u"Y3"], 1);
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
    double Summand(double f1) const override { return AngleToRad(Program().Setup(), f1).Radians(); }
    QString Shown(double sum) const override {
        return Program().Format().FloatToStrAngle(RadToAngle(Program().Setup(), Angle::FromRadians(sum)));
    }
};

const KnownWindow kThis = Known<TFKaty>(kKaty);

}  // namespace
}  // namespace fieldor
