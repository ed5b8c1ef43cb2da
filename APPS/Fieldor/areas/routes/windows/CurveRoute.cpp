// The routes of TFPktGl: a task for each vertex; the first one and the last may be the route's ends.
#include "APPS/Fieldor/areas/routes/windows/CurveMainPointsWindow.h"
#include "APPS/Fieldor/areas/routes/windows/RouteTask.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/DeletedTasks.h"
#include "APPS/Fieldor/core/tasks/HeaderPoints.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"

namespace fieldor {

std::vector<RouteVertex> TFPktGl::Vertices() {
    Ms.PostIfModified();
    std::vector<RouteVertex> vertices;
    const auto add = [&] {
        const auto nr = [&](QStringView column) { return PktNrOf(Ms[column].Text()); };
        const QStringList beside = {nr(kBefore), nr(kAfter)};
        RouteVertex vertex = {.number = nr(kVertex),
                              .hasChainage = State(kHasTypedChainage).toBool(),
                              .hasCurve = HasCurve(HeaderValues())};
        if (State(kFromNeighbours).toStringList() != beside) vertex.before = beside[0], vertex.after = beside[1];
        vertices.push_back(vertex);
    };
    for (int row = 0; row < Ms.Count(); ++row) Ms.Peek(row, add);
    return vertices;
}

// That of the current row. A new row means the only real one.
std::optional<RouteRows> TFPktGl::ChosenRoute() {
    std::vector<RouteRows> routes = RoutesOf(Vertices());
    if (Ms.Id() != 0) return *std::ranges::find_if(routes, [this](RouteRows route) { return route.Has(Ms.Row()); });
    std::erase_if(routes, &RouteRows::IsAlone);
    if (routes.size() == 1) return routes.front();
    Program().Mesg().error(routes.empty() ? ErrorMsg()
                                          : QStringLiteral("Obiekt ma kilka tras: wskaż wierzchołek jednej z nich"));
    return {};
}

double TFPktGl::StartOf(RouteRows route) {
    double chainage = 0;
    Ms.Peek(route.first, [&] { chainage = Ms[kChainage].Number().value_or(0); });
    return chainage;
}

void TFPktGl::ForEachOf(RouteRows rows, const std::function<bool()>& work) {
    Ms.PostIfModified();
    const platform::ControlsDisabled still(Ms), rowsStill(Dt);
    const platform::KeptRow row(Ms);
    Ms.First();
    Ms.MoveBy(rows.first);
    if (!rows.IsAlone() && !HasCurve(HeaderValues())) Ms.Next();
    while (!Ms.Eof() && Ms.Row() <= rows.last && work()) Ms.Next();
}

void TFPktGl::ForEachVertex(const std::function<void()>& work) {
    for (const RouteRows& route : RoutesOf(Vertices()))
        ForEachOf(route, [&] {
            work();
            return true;
        });
}

// Whatever the chosen curve moves behind it is computed too; of a whole route, all is.
bool TFPktGl::ComputeRoute(RouteRows route, bool isWhole) {
    const std::vector<RouteVertex> vertices = Vertices();
    const int chosen = Ms.Row();
    double chainage = StartOf(route);
    bool isComputed = true;
    ForEachOf(route, [&] {
        Join(route, vertices);
        const bool isEnd = Ms.Row() == route.last && !route.IsAlone() && !HasCurve(HeaderValues());
        if (isEnd)
            Ms[kChainage].Clear();
        else
            isComputed = ComputeVertex(chainage, isWhole || Ms.Row() == chosen);
        return isComputed;
    });
    return isComputed;
}

// A vertex lies between those of the rows beside it, unless the user typed others.
void TFPktGl::Join(RouteRows route, const std::vector<RouteVertex>& vertices) {
    const int row = Ms.Row();
    const auto beside = [&](int other) {
        const int later = std::max(row, other);
        if (other < 0 || later >= int(vertices.size())) return QString();
        // One that is only counted anew from a curve on still comes from the vertex before.
        const bool goesOn = route.Has(other) || (vertices[later].hasCurve && vertices[later].before.isEmpty());
        return goesOn ? vertices[other].number : QString();
    };
    if (vertices[row].before.isEmpty()) {
        const TaskValues task = HeaderValues();
        const bool isUnequal = task.OrZero("F5") != task.OrZero("F2") && task.OrZero("H4") != 0;
        const QString before = beside(row - 1), after = beside(row + 1);
        Ms[kBefore].Set(before);
        Ms[kAfter].Set(after);
        SetState(kFromNeighbours, QStringList{before, after});
        Ms[kIsUnequal].Set(int(isUnequal));
    }
    for (const MovedPoint& point : MovedPoints(Program(), Ms)) point.Take(Program().Setup());
}

// `chainage` is that of the vertex before, then that of this one.
bool TFPktGl::ComputeVertex(double& chainage, bool isChosen) {
    chainage = ChainageFrom(chainage, HeaderValues());
    if (Ms[kChainage].Number().value_or(0) != chainage) {
        Ms[kChainage].Set(chainage);
        SetState(kHasTypedChainage, {});
    }
    const TaskValues task = HeaderValues();
    const bool bends = !HasCurve(task) && task.Point(1) && task.Point(2);
    if (const auto axis = AxisOf(task); !axis && !bends) {
        Program().Mesg().error(axis.error());
        Ms.Cancel();
        return false;
    }
    if (isChosen || Ms.Modified()) {
        if (!bends) SavePoints();
        SetState(kChanged, {});
        Ms.PostIfModified();
    }
    chainage = ChainageOfVertex(HeaderValues()).value_or(chainage);
    return true;
}

// The curve before may have grown, and reach pickets that stood on the straight to this one.
std::expected<RouteAxis, QString> TFPktGl::AxisAt(double chainage) {
    auto axis = AxisOf(HeaderValues());
    const double start = HeaderValues().OrZero("F3");
    if (axis && Ms.Row() > 0)
        Ms.Peek(Ms.Row() - 1, [&] {
            const auto before = AxisOf(HeaderValues());
            const bool goesOn = before && std::abs(*ChainageOfVertex(HeaderValues()) - start) < kChainageRounding;
            if (goesOn && chainage < before->StartOf(RoutePart::Straight2)) axis = before;
        });
    return axis;
}

// The tangents of two curves share the straight between their vertices.
void TFPktGl::TellCrowdedCurves(RouteRows rows) {
    QStringList straights;
    double taken = 0;  // by the curve before
    const auto look = [&] {
        const TaskValues task = HeaderValues();
        const auto axis = AxisOf(task);
        const auto toVertex = [vertex = task.Point(2)](PointXY from) {
            return DistXY(from.X, from.Y, vertex->X, vertex->Y);
        };
        if (axis && taken + toVertex(axis->Points().clothoidStart) > toVertex(*task.Point(1)) + kChainageRounding)
            straights << task.Text("N1") + u'-' + task.Text("N2");
        taken = axis ? toVertex(axis->Points().clothoidEnd) : 0;
        if (axis && taken > toVertex(*task.Point(3)) + kChainageRounding)
            straights << task.Text("N2") + u'-' + task.Text("N3");
    };
    for (int row = rows.first; row <= rows.last; ++row) Ms.Peek(row, look);
    straights.removeDuplicates();
    Program().Mesg().warning(u"Łuki nie mieszczą się na prostych między wierzchołkami", straights);
}

void TFPktGl::DeleteVertex() {
    DeleteTasks(Program(), {Ms.Id()}, [this] { Ms.Delete(); });
}

}  // namespace fieldor
