// Points set out on a circular arc.
#include "APPS/Fieldor/areas/routes/windows/RoutePickets.h"
#include "APPS/Fieldor/areas/routes/windows/SettingOutWindow.h"
#include "APPS/Fieldor/areas/routes/windows/TurnWindow.h"

namespace fieldor {
namespace {

std::optional<PointXY> ComputeArcPoint(const TaskValues& task, double chainage, double offset) {
    const auto base = RouteBaseOf(task);
    if (!base) return {};
    const Turn turn = TurnOf(task);
    return AlignmentElement::Arc(base->first, base->second, turn)
        .PointAt({std::abs(chainage - task.OrZero("F2")), turn == Turn::Left ? offset : -offset});
}

constexpr SettingOut kArc = {.chainages = {"F1", "F2"}, .pointAt = ComputeArcPoint, .offsetsFromCentre = true};

const TaskDescription kOkrag = {
    .window = "TFOkrag",
    .code = "LKL",
    .caption = "Tyczenie punktów na łuku kołowym",
    .menu = "&Łuk",
    .header = {{"Łuk",
                {{"N1", "Środek okręgu", kPoint},
                 {"N2", "Początek łuku", kPoint},
                 {"F1", "Krok bieżącej"},
                 {"F2", "Kilometraż punktu pocz."},
                 kArcTurn}}},
    .starts = {"N1", "N2"},
    .defaults = {{"Typ1", 0}},
    .computed = {{"R"}},
    .compute = CheckArc,
    .rows = WithOffsetsOutside(kSettingOutRows),
    .rowNumber = "Nr",
    .rowPoint = kRoutePoint,
    .list = {{"N1", "Środek"}, {"N2", "Pkt.pocz."}},
    .buttons = {kOffsetPoints},
    .report = {{"Obliczenie punktów na łuku kołowym"},
               {"Środek okręgu: $%5s  $X=%7s $Y=%7s", {"N1", "X1", "Y1"}},
               {"Początek łuku: $%5s  $X=%7s $Y=%7s", {"N2", "X2", "Y2"}},
               {"Promień łuku:  %s", {"R"}},
               {.text = "Zwrot: przeciwnie do ruchu wskazówek zegara", .when = TurnsLeft},
               {.text = "Zwrot: zgodnie z ruchem wskazówek zegara", .when = TurnsRight},
               {.text = "Kilometraż początku łuku:  %s", .columns = {"F2"}, .when = HasStartChainage<'2'>},
               kArcOffsets,
               kReportGrid},
    .draw = DrawArc,
};

class TFOkrag : public TurnWindow<SettingOutOf<kArc>, DoubtAboutArc> {
public:
    using TurnWindow::TurnWindow;

protected:
    QString DoubtAbout(double chainage) override {
        const QString doubt = SettingOutOf::DoubtAbout(chainage);
        const auto arc = ArcOfRoute(Ms.Data(), HeaderValues());
        if (!doubt.isEmpty() || !arc || FromStart(chainage) <= arc->length + kRounded) return doubt;
        return QStringLiteral("Bieżąca leży za końcem łuku trasy");
    }
};
const KnownWindow kThis = Known<TFOkrag>(kOkrag);

}  // namespace
}  // namespace fieldor
