// Heights on a curve between two slopes of a route.
#include "APPS/Fieldor/areas/routes/VerticalCurve.h"
#include "APPS/Fieldor/areas/routes/windows/VerticalWindow.h"

namespace fieldor {
namespace {

std::expected<VerticalCurve, QString> CurveOf(const TaskValues& task) {
    const auto start = task.Number("H1"), before = task.Number("F2"), after = task.Number("F3");
    const auto radius = task.Positive("F1");
    if (!start || !before || !after || !radius) return std::unexpected(QStringLiteral("Za mało danych"));
    return VerticalCurve{*start, *before, *after, *radius};
}

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    const auto curve = CurveOf(task);
    if (!curve) return std::unexpected(curve.error());
    return TaskOutcome{{"t", curve->TangentLength()}, {"ws", curve->VertexOrdinate()}};
}

TaskOutcome HeightOf(const TaskValues& task, const TaskValues& row) {
    const auto curve = CurveOf(task);
    const auto chainage = row.Number("F1");
    if (!curve || !chainage) return {{"F2", {}}};
    const double along = *chainage - task.OrZero("F5");
    // With a falling step, chainages fall along the curve or are typed from its end: both lie beyond the start.
    return {{"F2", curve->HeightAt(task.OrZero("F4") < 0 ? std::abs(along) : along)}};
}

class TFLukPion : public VerticalWindow {
public:
    TFLukPion(Session& session, QWidget* owner, const TaskDescription& what) : VerticalWindow(session, owner, what) {
        for (const QStringView slope : {u"F2", u"F3"}) Ms[slope].OnValidate = CheckSlope;
    }

private:
    // No route is that steep: these are per cent.
    static void CheckSlope(platform::Field& slope) {
        if (std::abs(slope.Number().value_or(0)) >= 0.5)
            throw platform::DataError(QStringLiteral("Nachylenie wpisuje się jako ułamek: 2% to 0.02"));
    }

    QString DoubtAbout(double chainage) override {
        const double step = HeaderValues().OrZero("F4");
        if (FromStart(chainage) >= 0 || step > 0) return {};
        return step < 0 ? QStringLiteral(
                              "Krok jest ujemny, a bieżąca większa niż na początku łuku: wysokość obliczono tak, jakby "
                              "leżała za nim. Sprawdź kilometraż i znak kroku")
                        : QStringLiteral(
                              "Bieżąca leży przed początkiem łuku i jej wysokość wynika z nachylenia i1. Jeżeli "
                              "kilometraż na łuku maleje, wpisz ujemny krok");
    }
};

const TaskDescription kLukPion = {
    .window = "TFLukPion",
    .code = "LKP",
    .caption = "Kołowe łuki pionowe",
    .menu = "&Łuki",
    .header = {{"Łuk",
                {{"H1", "H początku trasy", kHeight},
                 {"F1", "R"},
                 {.name = "F2", .caption = "Nachylenie tras: i1", .format = "0.0000"},
                 {.name = "F3", .caption = "i2", .format = "0.0000"},
                 {"F4", "Krok bieżącej"},
                 {"F5", "Kilometraż pocz."},
                 {.name = "t", .caption = "Długość stycznej t", .readOnly = true, .computed = true},
                 {.name = "ws", .caption = "WS", .readOnly = true, .computed = true}}}},
    .compute = Compute,
    .rows = HeightRows("H Łuku"),
    .computeRow = HeightOf,
    .rowNumber = "Nr",
    .report = {{"Obliczenie rzędnych łuku pionowego"},
               {"Początek łuku:$H=%s", {"H1"}},
               {"Promień łuku: $R=%s", {"F1"}},
               {"Nachylenie odcinków tras i1=%s i2=%s", {"F2", "F3"}},
               {.text = "Kilometraż początku łuku:  %s", .columns = {"F5"}, .when = HasStartChainage<'5'>},
               {"Długość stycznej t=%s", {"t"}},
               kReportGrid},
    .draw = DrawProfile,
};
const KnownWindow kThis = Known<TFLukPion>(kLukPion);

}  // namespace
}  // namespace fieldor
