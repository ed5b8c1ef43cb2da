#pragma once
#include "APPS/Fieldor/core/tasks/windows/ExcludedRows.h"
#include "APPS/Fieldor/stations/FreeStation.h"

namespace fieldor {

// How its task lies in the job.
namespace free_station {

constexpr QStringView kStation = u"N1", kX = u"X1", kY = u"Y1", kPositionError = u"F1";
// Only with a height.
constexpr QStringView kH = u"H1", kHeightError = u"F2", kInstrumentHeight = u"F3", kHeightDifferences = u"Typ1";

// A row; the last two only with a height.
constexpr QStringView kDirection = u"F1", kDistance = u"F2", kDirectionError = u"F3", kDistanceError = u"F4";
constexpr QStringView kVertical = u"F5", kTargetHeight = u"F6";

}  // namespace free_station

// A station computed from what it read towards the known points of its rows.
class FreeStationWindow : public TaskWindow {
    Q_OBJECT
public:
    // `m0`: the column of the unit-weight error.
    FreeStationWindow(Session& session, QWidget* owner, const TaskDescription& what, const char* m0);
    void SBCalcClick() override;

    static void Draw(SketchCalls& szkic, TaskWindow& window);

protected:
    bool IsLeftToUser() const override { return true; }  // its approximate position may have to be asked for
    void StartReadings() override;

    // "question(X,Y) ?". The task keeps the answer by its name, and a report goes by it.
    bool AskAbout(const char* answer, const QString& question, const PointXY& position);

    virtual bool MayCompute() { return true; }
    virtual std::optional<PointXY> EstimateByDistances(const StationReferences&) { return {}; }
    // Once the position stands in the header. False: refused, and told.
    virtual bool ComputeHeight() { return true; }
    virtual TaskResult Result() const = 0;

private:
    std::optional<StationReferences> References();
    std::optional<PointXY> Approximate(StationReferences& refs);
    std::optional<PointXY> AskForEntered();

    const QString fM0;
};

// What both descriptions have in common.
inline TaskDescription OfFreeStation(TaskDescription what) {
    what.menu = "&St.swobodne";
    what.calcCaption = "&Oblicz";
    what.rowNumber = "Nr";
    what.rowsKnown = true;
    what.inherit = {"F3", "F4"};
    what.list = {{"N1", "Numer"}, {"ID", "ID"}};
    what.buttons = {{"SpeedButton2", "Wyłącz", "Wyłącz z obliczeń", ExcludeRow}};
    what.draw = FreeStationWindow::Draw;
    return what;
}

}  // namespace fieldor
