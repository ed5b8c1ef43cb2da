// A new point in position and height from the sights of two known ones.
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/measurements/SpatialIntersection.h"
#include "APPS/Fieldor/measurements/windows/NewPointWindow.h"

namespace fieldor {
namespace {

bool Circle(const TaskValues& task) { return task.Choice("TYP1") == 1; }
bool Differences(const TaskValues& task) { return !Circle(task); }

class TFWcieciep : public TaskWindow {
public:
    TFWcieciep(Session& session, QWidget* owner, const TaskDescription& what) : TaskWindow(session, owner, what) {
        for (const char16_t* rise : {u"X4", u"Y4"})
            Ms[rise].OnGetText = [this](const platform::Field& field) {
                const Formats format = TaskFormat();
                return Circle(HeaderValues()) ? format.FieldToStrAngle(field) : format.FieldToStrH(field);
            };
    }

    void SBCalcClick() override {
        Ms.Calculate();
        if (const auto apart = Ms[u"Dh"].Number(); apart && *apart > kBlunder)
            Program().Mesg().warning(QStringLiteral("Wysokości z obu stanowisk różnią się o %1 m")
                                         .arg(Program().Format().FloatToStrH(*apart)));
        TaskWindow::SBCalcClick();
    }

protected:
    void ShowColumns() override {
        for (const char* rise : {"X4", "Y4"})
            SetCaption(rise, Circle(HeaderValues()) ? QStringLiteral("V") : QStringLiteral("dH"));
    }
};

// Both are left empty when there is none, one alone when it wasn't measured.
std::optional<double> InstrumentHeight(const TaskValues& task, const char* column, const char* other) {
    return task.Number(column) || task.Number(other) ? task.Number(column) : 0;
}

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    const SpatialSight left = {
        task.Point(1),    task.Number("H1"), task.Number("F1"), task.Number("F3"), InstrumentHeight(task, "H4", "F5"),
        task.Number("X4")};
    const SpatialSight right = {
        task.Point(2),    task.Number("H2"), task.Number("F4"), task.Number("F2"), InstrumentHeight(task, "F5", "H4"),
        task.Number("Y4")};
    const auto found =
        SpatialIntersection(task.Setup(), left, right, Circle(task) ? Rise::VerticalCircle : Rise::HeightDifference);
    if (!found) return std::unexpected(found.error());
    return TaskOutcome{{"X3", found->point.X}, {"Y3", found->point.Y}, {"H3", found->height}, {"Dh", found->apart}};
}

constexpr char kDirections[] = "|Kierunki              |%12s g|%12s g|              |";
constexpr char kAngles[] = "|H instr. i Kąt V      |%12s m|%12s g|              |";
constexpr char kHeights[] = "|H instr. i dH         |%12s m|%12s m|              |";

const TaskDescription kWcieciep = {
    .window = "TFWcieciep",
    .code = "WCP",
    .caption = "Wcięcie przestrzenne kątowe",
    .menu = "&Wcięcie kątowe",
    .calcCaption = "&Oblicz",
    .header = {{"Lewe stanowisko",
                {{"N1", "Punkt lewy", kPointXYH},
                 {"F1", "Kier. W", kAngle},
                 {"F3", "Kier. P", kAngle},
                 {"H4", "Hi", kOverPoint},
                 {"X4", "dH", kHeight}}},
               {"Prawe stanowisko",
                {{"N2", "Punkt prawy", kPointXYH},
                 {"F2", "Kier. L", kAngle},
                 {"F4", "Kier. W", kAngle},
                 {"F5", "Hi", kOverPoint},
                 {"Y4", "dH", kHeight},
                 {.name = "TYP1", .caption = "Typ dH", .kind = kChoice, .items = {"Przewyższenie", "Kąt pionowy"}}}}},
    .defaults = {{"TYP1", 0}},
    .stored = {{"H3", "", kHeight}},
    .computed = {{"X3"}, {"Y3"}, {"Dh"}},
    .compute = Compute,
    .anyway =
        [](const TaskValues&) {
            return TaskOutcome{{"H3", {}}};
        },
    .results = {{"Nr1", "Pkt wcięty", "X3", "Y3", "H3"}},
    .noNumber = kNoNewNumber,
    .next = kNextIntersection,
    .keep = {"TYP1"},  // an angle taken for metres gives a height all the same
    .list = {{"N1", "Pkt.lewy"}, {"N2", "Pkt.prawy"}, {"Nr1", "Wynik"}},
    .report = {{"Punkt pomierzony metodą wcięcia kątowego w przód (%s)", {"Nr1"}},
               Framed("| NUMERY  PUNKTÓW      |     X / Hz   |     Y / Hz   |       H      |",
                      {{"|Lewy  %15s |%13s |%13s |%13s |", {"N1", "X1", "Y1", "H1"}},
                       {kDirections, {"F1", "F3"}},
                       {.text = kAngles, .columns = {"H4", "X4"}, .when = Circle},
                       {.text = kHeights, .columns = {"H4", "X4"}, .when = Differences},
                       {"|Prawy %15s |%13s |%13s |%13s |", {"N2", "X2", "Y2", "H2"}},
                       {kDirections, {"F2", "F4"}},
                       {.text = kAngles, .columns = {"F5", "Y4"}, .when = Circle},
                       {.text = kHeights, .columns = {"F5", "Y4"}, .when = Differences},
                       {"|Wynik %15s |%13s |%13s |%13s |", {"Nr1", "X3", "Y3", "H3"}}})},
    .draw = [](SketchCalls& szkic, TaskWindow& window) { DrawForesights(szkic, window); },
};
const KnownWindow kThis = Known<TFWcieciep>(kWcieciep);

}  // namespace
}  // namespace fieldor
