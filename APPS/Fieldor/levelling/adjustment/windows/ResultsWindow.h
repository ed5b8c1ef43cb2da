#pragma once
#include "APPS/Fieldor/levelling/adjustment/NetworkResults.h"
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
    void TellStoredOtherwise();
    QString Outdated();                   // what to do where IsOutdated
    bool IsOfNetwork();                   // not of one traverse
    enum class Since { Any, Untouched };  // Untouched: they still lie where the run has found them
    QStringList PointsStoredOtherwise(Since run = Since::Any);
    void SBPrintClick();
    void PrintAccuracy(const RunSummary& run);
    void PrintFixedPointList(const std::vector<Punkt>& points);
    void SBClearClick();
    void BitBtn1Click();
    QStringList PointsFarAway();
    bool StorePoint(int type, bool isUncertain);  // false: the old point stays

    Session& fSession;
    const NetworkKind fKind;
    platform::Table Ms, Dt;
    platform::DataGrid* Grid = nullptr;
};

}  // namespace fieldor
