// A new point from the angle measured there between two known ones, and the distance to one of them.
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/measurements/windows/NewPointWindow.h"

namespace fieldor {
namespace {

bool ToRight(const TaskValues& task) { return task.Choice("TYP1") == 1; }
bool ToLeft(const TaskValues& task) { return !ToRight(task); }

NewPointResult Solve(const TaskValues& task) {
    return SideIntersection(task.Setup(), BaseOf(task), task.OrZero("F1"), task.OrZero("F2"), ToRight(task));
}

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) { return OutcomeOf(Solve(task)); }

class TFWciecieb : public TaskWindow {
public:
    using TaskWindow::TaskWindow;
    void SBCalcClick() override {
        const auto found = Solve(HeaderValues());
        if (found && found->other && !IsUnattended())
            Program().Mesg().warning(QStringLiteral("Do tych danych pasuje też punkt X=%1 Y=%2. Jeżeli to on, podaj "
                                                    "odległość do bliższego punktu osnowy")
                                         .arg(Program().Format().FloatToStrXY(found->other->X),
                                              Program().Format().FloatToStrXY(found->other->Y)));
        TaskWindow::SBCalcClick();
    }
};

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    TaskSketch sketch(szkic, window.Ms);
    const int measured = ToRight(window.HeaderValues()) ? 2 : 1, other = 3 - measured;
    szkic.SetPen(Qt::DotLine);
    sketch.Line(other, 3);
    szkic.SetPen(Qt::SolidLine);
    sketch.Line(measured, 3, u"F2");
    sketch.AngleAt(3, 1, 2, u"F1");
    window.DrawPoints(szkic);
}

constexpr char kLeft[] = "|Pkt.L %15s |%13s |%13s |%14s |";
constexpr char kRight[] = "|Pkt.P %15s |%13s |%13s |%14s |";

const TaskDescription kWciecieb = {
    .window = "TFWciecieb",
    .code = "WCB",
    .caption = "Wcięcie w bok",
    .menu = "&Wcięcie w bok",
    .calcCaption = "&Oblicz",
    .header = {{"Osnowa, patrząc z punktu wcinanego",
                {{"N1", "Punkt lewy", kPoint},
                 {"N2", "Punkt prawy", kPoint},
                 {"F1", "Kąt", kAngle},
                 {"F2", "Odległość"},
                 {.name = "TYP1", .caption = "Pomiar do punktu:", .kind = kChoice, .items = {"lewego", "prawego"}}}}},
    .defaults = {{"TYP1", 0}},
    .computed = {{"X3"}, {"Y3"}, {"Mp", "mp"}},
    .compute = Compute,
    .results = {{"Nr1", "Pkt wcięty", "X3", "Y3", nullptr, "Mp"}},
    .noNumber = kNoNewNumber,
    .next = kNextIntersection,
    .list = {{"N1", "Pkt.1"}, {"N2", "Pkt.2"}, {"Nr1", "Wynik"}},
    .report = {{"Punkt pomierzony metodą wcięcia w bok (%s)", {"Nr1"}},
               {""},
               {"mp = %s", {"Mp"}},
               Framed("| NUMERY  PUNKTÓW      |    WSP. X    |    WSP. Y    |   KĄT/BOK     |",
                      {{.text = kLeft, .columns = {"N1", "X1", "Y1", "F2"}, .when = ToLeft},
                       {.text = kRight, .columns = {"N2", "X2", "Y2", "F1"}, .when = ToLeft},
                       {.text = kLeft, .columns = {"N1", "X1", "Y1", "F1"}, .when = ToRight},
                       {.text = kRight, .columns = {"N2", "X2", "Y2", "F2"}, .when = ToRight},
                       {"|Wynik %15s |%13s |%13s |(Punkt wcinany)|", {"#Nr1", "X3", "Y3"}}}),
               {""}},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known<TFWciecieb>(kWciecieb);

}  // namespace
}  // namespace fieldor
