#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/levelling/stations/Station.h"

namespace fieldor {

// "Edycja pomiarów tachimetrycznych": all recorded stations of the job, one at a time, and what is computed of them.
class TFPomiary : public TaskWindow {
    Q_OBJECT
public:
    TFPomiary(Session& session, QWidget* owner, const TaskDescription& what);
    void FormCreate() override;
    StationTask Station() { return {Program(), Ms, Dt}; }
    void ShowColumns();

    // What is computed of the station (PomiaryCommands.cpp).
    void SBCalcClick() override;  // the pickets; a batch only opens and closes the window
    void SBCalcPtClick();
    void ObliczXYstanowiska1Click();
    void ObliczHstanowiska1Click();

    // And of the current row.
    void ObliczXYHtejpikiety1Click();
    void ObliczHnawizania1Click();
    void Obliczwysokostan1Click();
    void Obliczktodpunktu1Click();
    void Obliczktdopunktu1Click();
    void Ustawjakopunktkontrolny1Click();

protected:
    void DtNewRecord() override;
    void DtBeforePost() override {}  // rows are computed on command only
    void GridColExit() override {}
    void WriteReport() override;

private:
    void NameCommands();
    void MakeNavigator();
    void WatchKind();
    void ToggleReference();
    bool TypeMark(const QKeyEvent& event);
    void DeriveRow();
    bool WithoutH() { return Ms[u"Nr4"].Text() == u"1"; }

    bool IsKnown(Punkt& station);
    void StoreStation();
    std::optional<double> RiseToRow();

    QAction *fEccentric, *fCoordinates, *fErrors;
    std::optional<std::array<bool, 6>> fShown;
    QString NrKat1;  // where the angle between two sights begins
    TargetReading fFirstSight;
};

}  // namespace fieldor
