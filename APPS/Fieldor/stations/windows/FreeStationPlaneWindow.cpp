// The position of an instrument that stands on an unknown point.
#include "APPS/Fieldor/stations/windows/FreeStationWindow.h"

namespace fieldor {
namespace {

class TFFreest : public FreeStationWindow {
public:
    TFFreest(Session& session, QWidget* owner, const TaskDescription& what)
        : FreeStationWindow(session, owner, what, "F2") {}

protected:
    TaskResult Result() const override { return {"N1", "", "X1", "Y1", nullptr, "F1"}; }
    std::optional<PointXY> EstimateByDistances(const StationReferences& refs) override {
        const auto position = ApproxStationByLinearIntersection(refs);
        if (position && AskAbout("linear",
                                 QStringLiteral("Czy wyliczyć współrzedne z wcięcia liniowego (mogą być "
                                                "nieprawidłowe)? "),
                                 *position))
            return position;
        return {};
    }
};

const TaskDescription kFreest = OfFreeStation({
    .window = "TFFreest",
    .code = "FST",
    .caption = "Stanowiska swobodne",
    .header = {{"Stanowisko",
                {{"N1", "Numer punktu", kNumber},
                 {"F1", "Błąd punktu po wyrównaniu mp", kDist, true},
                 {"X1", "X"},
                 {"Y1", "Y"}}}},
    .lines = {"N1", "X1 Y1 F1"},
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
             {"X", "X", kDist, true, 12},
             {"Y", "Y", kDist, true, 12},
             {"F1", "Kierunek", kAngle},
             {"F2", "Odległość"},
             {"F3", "Bł.kąta", kAngle, false, 8},
             {"F4", "Bł.od", kDist, false, 7},
             {.name = "TYPE", .readOnly = true, .visible = false}},
    .report = {{"Obliczenie punktu pomierzonego metodą stanowiska swobodnego (%s)", {"N1"}},
               {""},
               {"Nr punktu: %5s   X: %10s  Y: %10s", {"N1", "X1", "Y1"}},
               {"Błąd punktu po wyrównaniu: mp=%5s (m0=%s)", {"F1", "F2"}},
               {"Dopuszczalny błąd punktu: 0.10 m"},
               kReportGrid},
});
const KnownWindow kThis = Known<TFFreest>(kFreest);

}  // namespace
}  // namespace fieldor
