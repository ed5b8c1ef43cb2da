// The position and the height of an instrument that stands on an unknown point.
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/stations/windows/FreeStationWindow.h"

namespace fieldor {

namespace columns = free_station;

namespace {

class TFFreest3d : public FreeStationWindow {
public:
    TFFreest3d(Session& session, QWidget* owner, const TaskDescription& what)
        : FreeStationWindow(session, owner, what, "F4") {}

protected:
    TaskResult Result() const override { return {"N1", "", "X1", "Y1", "H1"}; }
    bool MayCompute() override;
    bool ComputeHeight() override;
    void ShowColumns() override;

private:
    bool AreDifferences() { return Ms[columns::kHeightDifferences].Integer() == 1; }
    std::vector<double> Heights();
};

void TFFreest3d::ShowColumns() {
    (*Grid)[columns::kVertical].title = AreDifferences() ? QStringLiteral("dH") : QStringLiteral("Kąt V");
    Dt[columns::kVertical].Tag = AreDifferences() ? 2 : 1;
    Grid->Redraw();
}

bool TFFreest3d::MayCompute() {
    const TSetup& setup = Program().Setup();
    if (!setup.Refrakcja || setup.KRefrakcji > 0) return true;
    Program().Mesg().error(QStringLiteral("Współczynnik refrakcji musi być większy od 0"));
    return false;
}

// Of the station, from each known point with a height.
std::vector<double> TFFreest3d::Heights() {
    const TSetup setup = TaskSetup();
    const TaskValues station = HeaderValues(), row = RowValues();
    // Without a mark on the ground, the axis is the station.
    const double Hi = station.OrZero(columns::kInstrumentHeight);
    const PointXY at = *station.Point(1);
    std::vector<double> heights;
    ForEachRow([&] {
        const auto H = row.Number("H");
        const auto known = row.Point();
        if (IsExcluded(Dt) || !H || !known || !row.Positive(columns::kDistance)) return;
        const TargetReading reading{.isHorizontal = true,
                                    .isHeightDifference = AreDifferences(),
                                    .distance = GroundDistXY(setup, at.X, at.Y, known->X, known->Y),
                                    .vertical = row.Number(columns::kVertical),
                                    .targetHeight = row.Number(columns::kTargetHeight)};
        const auto dh = GetObservedHeightDifference(setup, reading);
        if (dh && GivesHeight(setup, reading)) heights.push_back(*H - (Hi + *dh - *reading.targetHeight));
    });
    return heights;
}

bool TFFreest3d::ComputeHeight() {
    const auto mean = MeanOfHeights(Program(), Heights());
    Ms[columns::kH].Set(mean ? std::optional(mean->H) : std::nullopt);
    Ms[columns::kHeightError].Set(mean ? std::optional(mean->mH) : std::nullopt);
    if (!mean) Program().Mesg().error(QStringLiteral("Za mało danych"));
    return mean.has_value();
}

const TaskDescription kFreest3d = OfFreeStation({
    .window = "TFFreest3d",
    .code = "FS3",
    .caption = "Stanowiska swobodne 3D",
    .header = {{"Stanowisko",
                {{"N1", "Numer punktu", kNumber},
                 {"F3", "Wys. instrumentu", kOverPoint},
                 {"X1", "X"},
                 {"Y1", "Y"},
                 {"F1", "Błąd punktu po wyr. mp", kDist, true},
                 {"H1", "H", kHeight, true},
                 {"F2", "mh:", kHeight, true},
                 {.name = "Typ1", .caption = "Typ dH", .kind = kChoice, .items = {"Kąt pionowy", "Przewyższenie"}}}}},
    .lines = {"N1 F3", "X1 Y1 H1", "F1 F2"},
    .defaults = {{"Typ1", 0}},
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
             {"X", "X", kDist, true, 12},
             {"Y", "Y", kDist, true, 12},
             {"H", "H", kHeight, true, 9},
             {"F1", "Kierunek", kAngle},
             {"F2", "Odl.zred"},
             {"F5", "Kąt V", kAngle},
             {"F6", "H celu", kOverPoint, false, 7},
             {"F3", "Bł.kąta", kAngle, false, 8},
             {"F4", "Bł.od", kDist, false, 7},
             {.name = "TYPE", .readOnly = true, .visible = false}},
    .report = {{"Obliczenie punktu pomierzonego metodą stanowiska swobodnego (%s)", {"N1"}},
               {""},
               {"Nr punktu: %5s   X: %10s  Y: %10s  H: %10s", {"N1", "X1", "Y1", "H1"}},
               {.text = "Wysokość instrumentu Hi = %5s",
                .columns = {"F3"},
                .when = [](const TaskValues& task) { return task.Number("F3").has_value(); }},
               {"Błąd punktu po wyrównaniu: mp = %5s mh = %5s (m0 = %s)", {"F1", "F2", "F4"}},
               {"Dopuszczalny błąd punktu: 0.10 m"},
               kReportGrid},
});
const KnownWindow kThis = Known<TFFreest3d>(kFreest3d);

}  // namespace
}  // namespace fieldor
