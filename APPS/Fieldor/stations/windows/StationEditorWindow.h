#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/stations/RecordedStation.h"
#include "APPS/Fieldor/stations/StationBook.h"

namespace fieldor {

// "Edycja pomiarów tachimetrycznych": all recorded stations of the job, one at a time, and what is computed of them.
class TFPomiary : public TaskWindow {
    Q_OBJECT
public:
    TFPomiary(Session& session, QWidget* owner, const TaskDescription& what);
    StationTask Station() { return {Program(), Ms, Dt, CurrentRun()}; }

    // What is computed of the station (StationEditorCommands.cpp).
    void SBCalcClick() override;  // the pickets
    void ObliczXYstanowiska1Click();
    void ObliczHstanowiska1Click();

    // And of the current row.
    void ObliczXYHtejpikiety1Click();
    void ObliczHnawizania1Click();
    void Obliczwysokostan1Click();
    void Obliczktodpunktu1Click();
    void Obliczktdopunktu1Click();
    void Ustawjakopunktkontrolny1Click();

    // Its readings by the coordinates that the job knows (StationEditorConversions.cpp). False: not possible, and told.
    bool Nacignijpomiary1Click();
    bool Nacignijkierunek1Click();
    void NacignijkierunekIpomiary1Click();
    // All rows, with the station's kind of data.
    void CalcDBtnClick();
    void CalcVBtnClick();

    // The station becomes a task of another kind, in a new window (StationEditorExports.cpp).
    void SBTachClick();
    void EksportdoFreeStation1Click();
    void EksportdoStan3D1Click();
    void EksportdoWciciawbok1Click();

    void Kopiujpikiety1Click();  // also moves them
    void TransmisjaClick();

protected:
    bool CanCompute() override;
    QStringList MovedInRows() override;  // the station and its references
    void StartReadings() override;
    void DtBeforePost() override;
    void GridColExit() override {}
    void DtCalcFields() override;
    void ShowColumns() override;
    void WriteReport() override;

private:
    void NameCommands();
    void MakeNavigator();
    void WatchKind();
    void ToggleReference();
    // What was read: distances reduced to the level, height differences in place of vertical angles, no heights.
    bool IsLevel() { return StationHeader(Ms).IsHorizontal(); }
    bool HasDifferences() { return StationHeader(Ms).HasHeightDifferences(); }
    bool GivesHeights() { return StationHeader(Ms).GivesHeights(); }

    // What changes all rows at once (StationEditorEdits.cpp).
    void MakeEdits();
    void EditRows(const std::function<void()>& edit);
    void CodesToEccentrics();
    void CodesToSignalHeights();
    void ChangeCodes();
    void Renumber();
    void AddPrefix();
    void AddSuffix();
    void ChangeNumbers(const std::function<QString(const QString& nr)>& change);
    void DeletePickets();
    void DeleteRepeatedStations();
    void FindLongestSight();
    void MirrorDirections();

    void AskAboutNoise();
    double Noise(int most, int count);
    std::optional<Punkt> TakePointOfRow(const QString& missing);

    TaskWindow& OpenTask(const char* className);
    std::optional<double> DirectionOf(const RecordedSight& sight);  // in the angle unit
    std::optional<double> VerticalOfRow();
    std::vector<RecordedSight> SightsToHandOver();
    void ExportReference(TaskWindow& task, const RecordedSight& sight, int number);
    void ExportPicket(TaskWindow& task, const RecordedSight& sight, bool level);
    void ExportFreeStation(TaskWindow& task, const std::function<void()>& more);

    bool IsKnown(Punkt& station);
    void StoreStation();
    void StoreHeight(double H);  // of a known station
    std::optional<double> RiseToRow();

    QString NrKat1;  // where the angle between two sights begins
    TargetReading fFirstSight;
    bool fChangesAllRows = false;  // their former heights are no hint for the rows behind
    std::optional<bool> losowo;    // whether corrected readings get random noise, once it was asked
};

}  // namespace fieldor
