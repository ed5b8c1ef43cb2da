#pragma once
#include <QTabWidget>

#include "APPS/Fieldor/areas/routes/RouteVertices.h"
#include "APPS/Fieldor/areas/routes/windows/DlgTrasa.h"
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

protected:
    void WriteReport() override;
    QSet<QString> NumbersOnAxis() override;
    void StoreOffsetPoints(const OffsetPoints& wanted) override;
    QString DoubtAbout(double chainage) override;
    double Direction() override { return 1; }  // whichever way the user types the chainages of a route

private:
    // The window (TFPktGl.cpp)
    enum Page { kVertex, kPickets, kWholeRoute };
    Page CurrentPage() const { return Page(Notebook->currentIndex()); }
    void MakePages();
    void SavePoints();
    void SavePickets();
    void KeepChainages();  // for tasks that start from the main points
    void ReportDoubt(const QString& doubt);
    void DrawArc(SketchCalls& szkic);

    // Its routes, from vertex to vertex (PktGlRoute.cpp)
    bool HasTypedChainage();
    static constexpr char kRouteStart[] = "routeStart";  // the point and the chainage from which it is counted
    std::vector<RouteVertex> Vertices();
    std::optional<RouteRows> ChosenRoute();
    double StartOf(RouteRows route);
    void ForEachOf(RouteRows rows, const std::function<bool()>& work);  // until it returns false
    void ForEachVertex(const std::function<void()>& work);              // of all routes
    void ComputeAll();
    bool ComputeRoute(RouteRows route);
    bool ComputeVertex(double& chainage, bool bends);
    void Join(RouteRows route);
    void TakeMovedVertices(RouteRows route);
    void DeleteVertex();
    void GiveUpMainPoints();
    void GiveUpCurves(RouteRows route);
    void HandOverPickets();

    // Pickets along a whole route (PktGlPickets.cpp)
    struct FormerPicket {
        double chainage = 0;
        QString state;
        QStringList beside;
    };
    struct SetOutAnew;
    void StakeOut(RouteRows route, const Staking& staking);
    void AddPicket(const Picket& picket, const QString& nr, SetOutAnew& pickets);
    void Leave(const FormerPicket& picket, SetOutAnew& pickets);
    void TellSetOut(SetOutAnew& pickets);
    void TellStart(double ofPickets, double ofRoute, bool hasPickets);
    bool HasPickets(RouteRows route);
    bool IsTyped();
    void ForEachPicket(RouteRows route, const std::function<void(const QString& nr, double chainage)>& work);
    std::optional<QString> FirstPicket(RouteRows route);
    QMap<QString, FormerPicket> ClearPickets(RouteRows route);

    // What no longer fits together (PktGlDoubts.cpp). A returned text is for the report too; empty: nothing is wrong.
    QString OtherChainages(RouteRows rows);
    QString MovedMainPoints();
    void TellPicketsBeyond();
    void TellPicketsOnOtherCurves(RouteRows route);
    void TellCrowdedCurves(RouteRows rows);
    void TellOtherStarts(RouteRows rows);
    void TellNeighbours();            // of the current curve and those beside it
    void TellDoubts(RouteRows rows);  // where one of them follows or is followed
    struct Reach {
        double before = 0, after = 0;
        bool Take(const RouteAxis& axis, double chainage) const;
    };
    Reach ReachOfNeighbours(RouteRows route);

    QTabWidget* Notebook;
    platform::DataGrid* TrasaGrid;
    bool fReplacesPickets = false;
};

}  // namespace fieldor
