#pragma once
#include <QLabel>
#include <expected>

#include "APPS/Fieldor/areas/AreaScale.h"
#include "APPS/Fieldor/areas/PlotDivision.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"

namespace fieldor {

// "Projektowanie działek": a plot is divided by parallel cuts, each part by its area or its width.
class TFProjdz : public TaskWindow {
public:
    TFProjdz(Session& session, QWidget* owner, const TaskDescription& what);
    void FormCreate() override;
    void SBCalcClick() override;
    void SBAreaClick();
    void SBChangeSides();
    void OdwrBtnClick();
    double WidthTo(PointXY point, const std::vector<Punkt>& boundary);
    void Granicaprzezpunkt1Click();
    void DrawSketch(SketchCalls& szkic);

protected:
    void MsNewRecord() override;
    void GridEnter() override;
    void ShowColumns() override;
    void WriteReport() override;
    QStringList MovedInRows() override;  // the plot's area, where its corners or the options give another one now
    QString MovedQuestion(const QStringList& moved) override;

private:
    static constexpr QStringView kWholeWidth = u"F1", kAreaLeft = u"F2";                  // of the header
    static constexpr QStringView kPartNr = u"Nr", kPartArea = u"F1", kPartWidth = u"F2";  // of a row
    struct CutEnd {
        QStringView nr, x, y;
    };
    static constexpr CutEnd kCutEnds[] = {{u"Nr1", u"X", u"Y"}, {u"Nr2", u"F3", u"F4"}};
    static constexpr char kStored[] = "stored";  // whether the job has this design
    static constexpr char kTaken[] = "taken";    // the plot of the base whose boundary this is, and that boundary then
    static constexpr QStringView kEndsElsewhere = u"Punkty projektu leżą w bazie w innym miejscu";

    struct DesignedPlot {
        QString nr;
        PlotDivision::Part part;
    };
    enum class OldArea { Stays, Goes };
    using Demand = std::pair<QString, double>;  // the column and what was typed there; without a column, the rest

    // The window (TFProjdz.cpp)
    void MakeBoundaryLine();
    void AdoptBoundaries();
    void PostHeader();
    void SetBoundary(const QString& description);
    bool IsOtherPlot(const QString& description);
    AreaScale Scale();
    bool IsAcross() { return HeaderValues().Choice("Nr5") == 1; }  // to the direction of the header
    QString AreaText(std::optional<double> inUnit);
    double GroundWidth(double width);

    // The design (ProjdzDesign.cpp)
    // `area`: whether the one that stands there stays, though corners may have moved since.
    std::expected<std::vector<Punkt>, QString> CheckInput(OldArea area = OldArea::Goes);
    void KeepCorners(const std::vector<Punkt>& boundary);
    void TellOtherInBase(const std::vector<Punkt>& boundary);
    PlotDivision BeginDivision(const std::vector<Punkt>& boundary);
    std::expected<std::vector<DesignedPlot>, QString> DesignDivision(const std::vector<Punkt>& boundary);
    Demand Standing();
    void KeepTyped(const platform::Field& typed);
    void Keep(const Demand& demand, const QVariant& through = {});
    Demand Asked();
    std::optional<Punkt> PointOnCut();
    PlotDivision::Result CutPart(PlotDivision& division, double groundPerGrid);
    void WritePart(const std::optional<PlotDivision::Part>& part);

    // What the job gets of it (ProjdzStored.cpp)
    double Rounding();
    bool WantsToStore();
    void ForEachCutEnd(const std::function<void(const PointMaker& maker, const Punkt& end)>& work);
    QStringList EndsElsewhere();
    void Store(const std::vector<DesignedPlot>& plots);
    QHash<QString, QString> StoreCutEnds();
    void StorePlot(const DesignedPlot& plot, const QHash<QString, QString>& storedAs, const QString& own);

    platform::Table Area;  // one row: the boundary and its area
    QLabel* fUnitName = new QLabel;
};

}  // namespace fieldor
