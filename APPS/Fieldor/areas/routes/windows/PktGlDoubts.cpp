// What TFPktGl tells the user about curves and pickets that no longer fit together.
#include "APPS/Fieldor/areas/routes/windows/RoutePickets.h"
#include "APPS/Fieldor/areas/routes/windows/RouteTask.h"
#include "APPS/Fieldor/areas/routes/windows/TFPktGl.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/RouteValues.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"

namespace fieldor {

// A picket keeps its number and its chainage when the curve moves along the route.
QString TFPktGl::MovedMainPoints() {
    const auto axis = AxisOf(HeaderValues());
    QStringList moved;
    for (int row = 0; axis && row < Dt.Count(); ++row)
        Dt.Peek(row, [&] {
            const QString nr = Dt[u"Nr"].Text();
            if (IsNamedForMainPointElsewhere(*axis, nr, Dt[u"F1"].Number().value_or(0))) moved << nr;
        });
    if (moved.isEmpty()) return {};
    return NamePoints(u"Punkty główne łuku leżą już gdzie indziej niż pikiety o ich nazwach", moved);
}

// The curve has left them behind: the job has their points where they lay before.
void TFPktGl::TellPicketsBeyond() {
    QStringList beyond;
    for (int row = 0; row < Dt.Count(); ++row)
        Dt.Peek(row, [&] {
            if (Dt[u"F1"].IsNull() || !Dt[u"X"].IsNull()) return;
            for (const QString& nr : QStringList(PktNrOf(Dt[u"Nr"].Text())) + NumbersBeside()) {
                if (Punkt stored; Program().Points().FindPkt(nr, stored)) beyond << nr;
            }
        });
    Program().Mesg().warning(
        u"Pikiety leżą poza swoim odcinkiem trasy, a ich punkty w bazie pozostały bez zmian: wyznacz je od nowa",
        beyond);
}

// A curve of a route begins with the chainage to which the one before it leads. That changes with each of them.
QString TFPktGl::OtherChainages(RouteRows rows) {
    QStringList vertices;
    std::optional<double> chainage;  // of the vertex before
    const auto look = [&] {
        const TaskValues task = HeaderValues();
        const double own = task.OrZero("F3");
        const bool follows =
            !chainage || std::abs(own - ChainageFrom(*chainage, task)) <= 2 * kChainageRounding;  // of both
        if (!follows && task.Point(1) && own != 0) vertices << task.Text("N2");
        chainage = ChainageOfVertex(task);
    };
    for (int row = rows.first; row <= rows.last; ++row) Ms.Peek(row, look);
    if (vertices.isEmpty()) return {};
    return NamePoints(
        u"Kilometraż nie wynika z poprzedniego łuku. Użyj \"Oblicz\" na karcie \"Punkty główne (trasa)\". Wierzchołki",
        vertices);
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

// Other windows go on from the main points, with chainages that the user has read here.
constexpr std::pair<QStringView, RoutePart> kMainPoints[] = {{u"Nr2", RoutePart::Clothoid1},
                                                             {u"Nr3", RoutePart::Arc},
                                                             {u"Nr4", RoutePart::Clothoid2},
                                                             {u"Nr5", RoutePart::Straight2}};

static QVariantList Moved(QVariantList chainages, double by) {
    for (QVariant& chainage : chainages) chainage = chainage.toDouble() + by;
    return chainages;
}

// See kMainChainages.
void TFPktGl::KeepChainages() {
    const auto axis = AxisOf(HeaderValues());
    if (!axis) return;
    const QString kCountedFrom = QStringLiteral("from"), kStart = QStringLiteral("start");
    QVariantMap chainages = State(kMainChainages).toMap();
    const TaskValues task = HeaderValues();
    const bool isOfRoute = task.Number("F3") && !HasTypedChainage();
    const QVariantList from =
        isOfRoute ? State(kRouteStart).toList() : QVariantList{task.Text("N1"), task.OrZero("F3")};
    if (from.isEmpty()) return;  // an older version has computed the route: nobody knows from where it is counted
    const QString startNr = PktNrOf(from[0].toString());
    const double start = from[1].toDouble(), former = chainages.value(kCountedFrom, start).toDouble();
    const double further = start - ChainageSince(Ms.Data(), startNr, former).value_or(former);
    const bool isCountedAnew = std::abs(further) > 2 * kChainageRounding;  // of both
    const bool isSameStart = chainages.value(kStart) == startNr;
    if (isCountedAnew)
        chainages[kFormerCounts] =
            isSameStart ? Moved(QVariantList{0} + chainages[kFormerCounts].toList(), -further) : QVariantList();
    chainages[kCountedFrom] = start;
    chainages[kStart] = startNr;
    const auto keep = [&](QStringView column, double now, QStringView suffix = {}) {
        const QString name = column.toString() + suffix.toString(), nr = PktNrOf(Ms[column].Text());
        const QVariantList all = chainages[name].toList();
        if (!all.isEmpty() && std::abs(all.last().toDouble() - now) <= kChainageRounding) return;
        chainages[name] = all + QVariantList{now};
        if (!all.isEmpty() && !nr.isEmpty()) TellWhatIsDue(Program(), nr);
    };
    for (const auto& [column, part] : kMainPoints) {
        if (isCountedAnew)
            chainages[column.toString()] =
                isSameStart ? Moved(chainages[column.toString()].toList(), further) : QVariantList();
        keep(column, axis->StartOf(part));
    }
    for (const auto& [column, length] : {std::pair(u"Nr2", "F2"), {u"Nr5", task.Choice("Typ1") == 1 ? "F5" : "F2"}}) {
        keep(column, task.OrZero(length), kClothoidLength);
        keep(column, task.OrZero("F1"), kClothoidRadius);
    }
    SetState(kMainChainages, chainages);
}

void TFPktGl::TellOtherStarts(RouteRows rows) {
    QStringList starts;
    const auto look = [&] {
        const auto axis = AxisOf(HeaderValues());
        if (!axis) return;
        for (const auto& [column, part] : kMainPoints) {
            const QString nr = PktNrOf(Ms[column].Text());
            const double chainage = axis->StartOf(part);
            if (!nr.isEmpty() && HasOtherStart(Ms.Data(), nr, chainage))
                starts << nr + u'=' + Program().Format().FloatToStrDist(chainage);
        }
    };
    for (int row = rows.first; row <= rows.last; ++row) Ms.Peek(row, look);
    Program().Mesg().warning(
        u"Punkty główne mają inny kilometraż niż proste i łuki, które się w nich zaczynają. Popraw go "
        u"tam i oblicz je",
        starts);
}

void TFPktGl::TellNeighbours() {
    const int row = Ms.Row();
    for (const RouteRows& route : RoutesOf(Vertices())) {
        if (!route.Has(row)) continue;
        const RouteRows near = {std::max(route.first, row - 1), std::min(route.last, row + 1)};
        if (const QString doubt = OtherChainages(near); !doubt.isEmpty()) Program().Mesg().warning(doubt);
        TellCrowdedCurves(near);
        TellOtherStarts({row, row});
    }
}

void TFPktGl::TellDoubts(RouteRows rows) {
    const std::vector<RouteVertex> vertices = Vertices();
    const auto tell = [&](int row, const QString& doubt) {
        if (rows.Has(row) || rows.Has(row + 1))
            Program().Mesg().warning(doubt.arg(vertices[row].number, vertices[row + 1].number));
    };
    const auto redundant = [&](int row) {
        return vertices[row].hasCurve && vertices[row + 1].hasCurve
                   ? QStringLiteral("Jeżeli jeden z nich jest nieaktualny, skasuj go")
                   : QStringLiteral("Jeżeli ma biec dalej, skasuj wiersz bez łuku");
    };
    for (const int end : DoubtfulEnds(vertices))
        tell(end,
             vertices[end].number == vertices[end + 1].number
                 ? QStringLiteral("Trasa kończy się na wierzchołku %1, a następny wiersz to też %2. ") + redundant(end)
                 : QStringLiteral("Trasa kończy się na wierzchołku %1, bo wierzchołek %2 nie jest jej dalszym "
                                  "ciągiem. Jeżeli ma nim być, popraw w nich pola Początek trasy i Koniec trasy"));
    for (const int bend : DoubtfulBends(vertices))
        tell(bend, QStringLiteral("Trasa biegnie przez wierzchołki %1 i %2, które nie mają łuków. Jeżeli w %2 zaczyna "
                                  "się następna, wpisz tam jej kilometraż, choćby 0"));
}

// Whether a picket on a straight of this axis lies on the curve of a neighbour.
bool TFPktGl::Reach::Take(const RouteAxis& axis, double chainage) const {
    using enum RoutePart;
    const bool isOnOwnCurve = chainage > axis.StartOf(Clothoid1) + kChainageRounding &&
                              chainage < axis.StartOf(Straight2) - kChainageRounding;
    return !isOnOwnCurve && (std::abs(chainage - axis.StartOf(Straight1)) < before - kChainageRounding ||
                             std::abs(chainage - axis.End()) < after - kChainageRounding);
}

// How far the curves of the vertices before and after the current one reach along its straights.
TFPktGl::Reach TFPktGl::ReachOfNeighbours(RouteRows route) {
    const int row = Ms.Row();
    const auto reach = [&](int other, PointXY MainPoints::*end) {
        double length = 0;
        if (!route.Has(other)) return length;
        Ms.Peek(other, [&] {
            const TaskValues task = HeaderValues();
            const auto axis = AxisOf(task);
            if (!axis) return;
            const PointXY vertex = *task.Point(2), from = axis->Points().*end;
            length = DistXY(vertex.X, vertex.Y, from.X, from.Y);
        });
        return length;
    };
    return {.before = reach(row - 1, &MainPoints::clothoidEnd), .after = reach(row + 1, &MainPoints::clothoidStart)};
}

// A curve that has grown reaches pickets on the straight before or after it. Those belong to another vertex, which sets
// them out by its own curve.
void TFPktGl::TellPicketsOnOtherCurves(RouteRows route) {
    QStringList taken;
    ForEachOf(route, [&] {
        const auto axis = AxisOf(HeaderValues());
        const Reach neighbours = ReachOfNeighbours(route);
        for (int row = 0; axis && row < Dt.Count(); ++row)
            Dt.Peek(row, [&] {
                const bool isSetOut = !Dt[u"F1"].IsNull() && !Dt[u"X"].IsNull();
                if (isSetOut && neighbours.Take(*axis, *Dt[u"F1"].Number())) taken << PktNrOf(Dt[u"Nr"].Text());
            });
        return true;
    });
    Program().Mesg().warning(u"Pikiety obliczono na prostej, a leżą już na sąsiednim łuku: wyznacz je od nowa", taken);
}

QString TFPktGl::DoubtAbout(double chainage) {
    const auto axis = AxisOf(HeaderValues());
    if (fReplacesPickets || !axis || !ReachOfNeighbours(*ChosenRoute()).Take(*axis, chainage)) return {};
    return QStringLiteral("Na tym kilometrażu leży już sąsiedni łuk. Wpisz pikietę przy jego wierzchołku");
}

}  // namespace fieldor
