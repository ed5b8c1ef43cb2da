#pragma once
#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"

class QCheckBox;

namespace fieldor {

// "Pole powierzchni": the plots of a complex, with their boundaries and areas. While its box is ticked, it reads plots
// from the job's plot base and stores them there.
class TFPole : public TaskWindow {
public:
    TFPole(Session& session, QWidget* owner, const TaskDescription& what);

    void SBCalcClick() override;
    void SBWyrClick();
    void SBAreaClick();
    void AskScale();

    // Reports (PoleReports.cpp)
    void PrintWithAttributes();
    void PrintBoundaryPoints();

protected:
    void MsNewRecord() override;
    void GridColExit() override;
    void DtBeforePost() override;
    void ShowColumns() override;
    void WriteReport() override;

private:
    AreaScale Scale();  // of this task
    QString FormatArea(double area);
    QString ShownArea(QStringView column);
    void ChangeUnit();
    void KeepUnit();
    double SumAreas(QStringView column = u"Area");
    void Spread(double given);
    std::vector<std::vector<Punkt>> Boundaries();

    void ComputeAreas();
    void ComputeTyped();
    void TakePlot(const TDzialka& plot);
    void TakeFromBase();
    void TypeBoundary(const QString& typed);
    TDzialka ThisPlot();
    void StorePlot();
    void OpenPlot();

    QString PlotWord();
    void PrintPlot();
    void PrintMapArea(const PointXY& middle);
    void PrintComplex();

    QCheckBox* AutoSave;
    bool fTyped = false;  // the boundary has changed since the area was computed
    int fUnit = 0;        // in which the rows' areas are
    int fScale = 0;
};

}  // namespace fieldor
