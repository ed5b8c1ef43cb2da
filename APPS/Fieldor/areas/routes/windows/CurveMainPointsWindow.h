#pragma once
#include <QTabWidget>

#include "APPS/Fieldor/areas/routes/RouteVertices.h"
#include "APPS/Fieldor/areas/routes/windows/RouteParametersDialog.h"
#include "APPS/Fieldor/areas/routes/windows/SettingOutWindow.h"
#include "APPS/Fieldor/core/points/PointMaker.h"

namespace fieldor {

// The curves of a route: main points, pickets between them, and the way from vertex to vertex. A task is one vertex,
// and the tasks of an object follow each other as its routes do.
class TFPktGl : public SettingOutWindow {
public:
    TFPktGl(Session& session, QWidget* owner, const TaskDescription& what);
    void SBNowyClick() override;
    void SBCalcClick() override;
    void SBClearClick() override;
    void AddOffsetPoints() override;
    void BuildRouteAxis();
    void TryUnequalClothoids();
    void DrawSketch(SketchCalls& szkic);

    bool IsChanged() override;

protected:
    std::optional<PointXY> PointAt(double chainage, double offset) override;
    void DtCalcFields() override;
    void DtBeforePost() override;
    void WriteReport() override;
    bool CanCompute() override { return CurrentPage() == kWholeRoute || ErrorMsg().isEmpty(); }  // numbers are optional
    void ForEachTask(const std::function<void()>& work) override;
    QString DoubtAbout(double) override { return {}; }  // a chainage elsewhere has no place

private:
    static constexpr QStringView kBefore = u"N1", kVertex = u"N2", kAfter = u"N3", kChainage = u"F3",  // of a vertex
        kArcMiddle = u"N4", kIsUnequal = u"Typ1";
    static constexpr char kHasTypedChainage[] = "typedChainage";  // a vertex: a route begins there

    // The window (TFPktGl.cpp)
    enum Page { kVertexPage, kPickets, kWholeRoute };
    Page CurrentPage() const { return Page(Notebook->currentIndex()); }
    void MakePages();
    void SavePoints();
    void DrawArc(SketchCalls& szkic);

    // Its routes, from vertex to vertex (PktGlRoute.cpp)
    std::vector<RouteVertex> Vertices();
    std::optional<RouteRows> ChosenRoute();
    double StartOf(RouteRows route);
    void ForEachOf(RouteRows rows, const std::function<bool()>& work);  // until it returns false
    void ForEachVertex(const std::function<void()>& work);              // of all routes
    bool ComputeRoute(RouteRows route, bool isWhole);
    void Join(RouteRows route, const std::vector<RouteVertex>& vertices);
    bool ComputeVertex(double& chainage, bool isChosen);
    std::expected<RouteAxis, QString> AxisAt(double chainage);  // of the current vertex's pickets
    void TellCrowdedCurves(RouteRows rows);
    void DeleteVertex();

    // Pickets along a whole route (PktGlPickets.cpp)
    void StakeOut(RouteRows route, const Staking& staking);
    void TellPicketsElsewhere(RouteRows rows);
    void TellStart(double ofPickets, double ofRoute, bool hasPickets);
    void ForEachPicket(RouteRows route, const std::function<void()>& work);
    QString FirstPicket(RouteRows route);
    QMap<QString, QString> ClearPickets(RouteRows route);
    QSet<QString> PicketNumbers();

    QTabWidget* Notebook;
    platform::DataGrid* TrasaGrid;
};

}  // namespace fieldor
