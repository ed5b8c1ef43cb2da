#pragma once
#include "APPS/Fieldor/network/adjustment/NetworkResults.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Grid.h"

namespace fieldor {

// The adjusted points of the last run, or of the task on which Ms is set: to be looked at, printed, and stored as
// points of the job.
class ResultsWindow : public platform::Form {
    Q_OBJECT
public:
    // Throws Abort when the job has no results of that kind.
    ResultsWindow(Session& session, QWidget* owner, NetworkKind kind);
    void ReplaceFormer();  // closes other windows of the same results

private:
    bool IsPlane() const { return fKind == NetworkKind::Plane; }
    void ShowLastRun();
    void DeclareFields();
    void CalcFields();
    void MakeButtons(QBoxLayout& to);
    void MakeWarning(QBoxLayout& to);
    void MakeGrid(QBoxLayout& to);
    void MakeMenu();
    QStringList Warnings(const RunSummary& run);
    void CheckInBatch();
    QStringList PointsStoredOtherwise();
    void SBPrintClick();
    void PrintAccuracy(const RunSummary& run);
    void PrintFixedPointList(const std::vector<Punkt>& points);
    void SBClearClick();
    void BitBtn1Click();
    QStringList PointsFarAway();
    // Returns the type that the point has then. `isAwaited`: the other network is still to adjust it.
    int StorePoint(int type, bool isAwaited);

    Session& fSession;
    const NetworkKind fKind;
    platform::Table Ms, Dt;
    platform::DataGrid* Grid = nullptr;
};

}  // namespace fieldor
