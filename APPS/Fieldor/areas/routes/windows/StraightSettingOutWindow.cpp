// Points set out on a straight.
#include "APPS/Fieldor/areas/routes/windows/SettingOutWindow.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Check(const TaskValues& task) {
    if (const auto base = RouteBaseOf(task); !base) return std::unexpected(base.error());
    return TaskOutcome();
}

// What chainages are counted by.
double LengthOf(const TaskValues& task) {
    if (const auto measured = task.Positive("F3")) return *measured;
    const auto base = RouteBaseOf(task);
    return base ? base->length : HUGE_VAL;
}

std::optional<PointXY> ComputeLinePoint(const TaskValues& task, double chainage, double offset) {
    const auto base = RouteBaseOf(task);
    if (!base) return {};
    return AlignmentElement::Straight(base->first, base->second)
        .PointAt({std::abs(chainage - task.OrZero("F2")) * base->planeLength / LengthOf(task),
                  offset * base->planeLength / base->length});
}

void Draw(SketchCalls& szkic, TaskWindow& window) {
    TaskSketch(szkic, window.Ms).Line(1, 2);
    DrawPoints(szkic, window, 1);
}

constexpr SettingOut kStraight = {.chainages = {"F1", "F2"},
                                  .pointAt = ComputeLinePoint,
                                  .length = LengthOf,
                                  .tooLong = "Przekroczono długość odcinka"};

const TaskDescription kTrasa = {
    .window = "TFTrasa",
    .code = "TRS",
    .caption = "Tyczenie punktów na odcinku prostej",
    .menu = "&Prosta",
    .header = {{"Prosta",
                {{"N1", "Początek prostej", kPoint},
                 {"N2", "Koniec prostej", kPoint},
                 {"F1", "Krok bieżącej"},
                 {"F2", "Kilometraż pocz."},
                 {"F3", "Dł.pomierzona"}}}},
    .starts = {"N1", "N2"},
    .compute = Check,
    .rows = kSettingOutRows,
    .rowNumber = "Nr",
    .rowPoint = kRoutePoint,
    .list = {{"N1", "Pkt.pocz"}, {"N2", "Pkt.końc"}},
    .buttons = {kOffsetPoints},
    .report = {{"Obliczenie punktów na odcinku prostej"},
               {"Początek prostej: $%5s  $X=%7s $Y=%7s", {"N1", "X1", "Y1"}},
               {"Koniec prostej:   $%5s  $X=%7s $Y=%7s", {"N2", "X2", "Y2"}},
               {.text = "Kilometraż początku prostej:  %s", .columns = {"F2"}, .when = HasStartChainage<'2'>},
               kReportGrid},
    .draw = Draw,
};
const KnownWindow kThis = Known<SettingOutOf<kStraight>>(kTrasa);

}  // namespace
}  // namespace fieldor
