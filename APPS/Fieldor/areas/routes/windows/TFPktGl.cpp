// The curves of a route: main points, pickets between them, and the way from vertex to vertex.
#include <QMenu>
#include <QScopedValueRollback>
#include <QTabWidget>

#include "APPS/Fieldor/areas/routes/windows/DlgTrasa.h"
#include "APPS/Fieldor/areas/routes/windows/RouteTask.h"
#include "APPS/Fieldor/areas/routes/windows/SettingOutWindow.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/AskNumber.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/ui/BoundChoices.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

std::optional<PointXY> AxisPoint(const TaskValues& task, double chainage, double offset) {
    const auto axis = AxisOf(task);
    return axis ? axis->PointAt(chainage, offset) : std::nullopt;
}
constexpr SettingOut kRoute = {.chainages = {"F4", "F3"}, .pointAt = AxisPoint};

TaskOutcome Coordinates(const MainPoints& p) {
    return {{"Xr1", p.centre.X},      {"Yr1", p.centre.Y},      {"Xr2", p.clothoidStart.X}, {"Yr2", p.clothoidStart.Y},
            {"Xr3", p.arcStart.X},    {"Yr3", p.arcStart.Y},    {"Xr4", p.arcEnd.X},        {"Yr4", p.arcEnd.Y},
            {"Xr5", p.clothoidEnd.X}, {"Yr5", p.clothoidEnd.Y}, {"Xr6", p.arcMiddle.X},     {"Yr6", p.arcMiddle.Y}};
}

std::expected<TaskOutcome, QString> UpdateMainPoints(const TaskValues& task) {
    const auto axis = AxisOf(task);
    if (!axis) return std::unexpected(axis.error());
    return Coordinates(axis->Points());
}

TaskOutcome ClassifyChainage(const TaskValues& task, const TaskValues& row) {
    const auto axis = AxisOf(task);
    const auto chainage = row.Number("F1");
    if (!axis || !chainage) return {{"Opis", {}}};
    return {{"Opis", int(axis->PartAt(*chainage))}};
}

// As the next vertex sees it.
double ChainageOfVertex(const RouteAxis& axis, const TaskValues& task) {
    const PointXY vertex = *task.Point(2), after = *task.Point(3);
    return axis.End() - DistXY(vertex.X, vertex.Y, after.X, after.Y);
}

constexpr QStringView kNoStart = u"W pierwszym wierszu powinien być tylko numer wierzchołka";

QString PartName(const platform::Field& part) {
    static const QString names[] = {"Poza", "Prosta 1", "Klotoida 1", "Łuk", "Klotoida 2", "Prosta 2"};
    return part.IsNull() ? QString() : names[int(*part.Number())];
}

class TFPktGl : public SettingOutWindow {
public:
    TFPktGl(Session& session, QWidget* owner, const TaskDescription& what);
    void SBCalcClick() override;
    void SBClearClick() override;
    void AddOffsetPoints() override;
    void BuildRouteAxis();
    void TryUnequalClothoids();
    void DrawSketch(SketchCalls& szkic);

protected:
    void WriteReport() override;
    QSet<QString> NumbersOnAxis() override;

private:
    enum Page { kVertex, kPickets, kWholeRoute };
    Page CurrentPage() const { return Page(Notebook->currentIndex()); }
    void MakePages();
    void DrawArc(SketchCalls& szkic);
    void SavePoints();
    void TellMovedMainPoints();
    void TellPicketsBeyond();
    void TellOtherChainages();
    void TellPicketsOnOtherCurves();

    bool IsRouteStart() { return HeaderValues().OrZero("F1") == 0 && HeaderValues().OrZero("F2") == 0; }
    struct Rows {
        int first, last;
        bool Has(int row) const { return first <= row && row <= last; }
    };
    static constexpr Rows kAllRows = {0, INT_MAX};
    Rows RouteRows();
    void ForEachOf(Rows rows, const std::function<bool()>& work);  // until it returns false
    void ForEachVertex(const std::function<bool()>& work);         // of the route
    bool IsRoute();
    bool StakesOutRoute();  // or else the current curve alone
    void ComputeAll();
    void ComputeRoute();
    bool ComputeVertex(double& chainage);
    bool IsOutdated();
    void Join(const QString& before, const QString& after);
    void TakeMovedVertices();
    void StakeOut(Rows rows, const Staking& staking);
    bool MayClearPickets(Rows rows);
    QMap<QString, QString> ClearPickets(Rows rows);

    QTabWidget* Notebook;
    platform::DataGrid* TrasaGrid;
    bool fReplacesPickets = false;
};

// --- pages

TFPktGl::TFPktGl(Session& session, QWidget* owner, const TaskDescription& what)
    : SettingOutWindow(session, owner, what, kRoute) {
    Ms[u"N4"].Tag = kNoLookUp;
    Ms.Calculated(QStringLiteral("Opis")).OnGetText = [this](const platform::Field&) {
        const TaskValues task = HeaderValues();
        return QStringLiteral("Odcinek trasy  [%1] - [%2] - [%3]  km:[%4]")
            .arg(task.Text("N1"), task.Text("N2"), task.Text("N3"), Program().Format().FieldToStrDist(Ms[u"F3"]));
    };
    Dt[u"Opis"].OnGetText = PartName;
    Ms.BeforeDelete = [this] {
        const platform::ControlsDisabled still(Dt);
        for (Dt.Last(); Dt.Count() > 0;) Dt.Delete();
    };
    MakePages();
}

void TFPktGl::MakePages() {
    auto* all = static_cast<QVBoxLayout*>(layout());
    QLayout* header = all->takeAt(1)->layout();
    all->removeWidget(Grid);

    Notebook = new QTabWidget;
    Notebook->setObjectName(QStringLiteral("Notebook"));
    auto* vertex = new QWidget;
    auto* vertexLayout = new QVBoxLayout(vertex);
    vertexLayout->addLayout(header);
    vertexLayout->addStretch();

    auto* pickets = new QWidget;
    auto* picketsLayout = new QVBoxLayout(pickets);
    auto* step = new platform::BoundEdit(Ms, QStringLiteral("F4"));
    auto* caption = new QLabel(QStringLiteral("Krok kilometrażu"));
    caption->setBuddy(step);
    auto* line = new QHBoxLayout;
    line->addWidget(caption);
    line->addWidget(step);
    line->addWidget(new platform::BoundLabel(Ms, QStringLiteral("Opis")), 1);
    picketsLayout->addLayout(line);
    picketsLayout->addWidget(Grid, 1);
    Grid->setMinimumWidth(Grid->sizeHint().width());

    TrasaGrid = new platform::DataGrid(Ms, {{.field = "N2", .title = "Wierzchołek"},
                                            {.field = "F1", .title = "Promień"},
                                            {.field = "F2", .title = "Dł.klotoidy"},
                                            {.field = "F5", .title = "Dł. klot 2 (*)"},
                                            {.field = "H4", .title = "Dł. łuku (*)"},
                                            {.field = "F3", .title = "Kilometraż"},
                                            {.field = "Nr2", .title = "Pocz.kloto"},
                                            {.field = "Nr3", .title = "Pocz.łuku"},
                                            {.field = "Nr4", .title = "Kon.łuku"},
                                            {.field = "Nr5", .title = "Kon.kloto"},
                                            {.field = "Nr1", .title = "Śr.okr."},
                                            {.field = "N4", .title = "Śr. łuku"}});
    TrasaGrid->setObjectName(QStringLiteral("TrasaGrid"));
    auto* vertices = new QMenu(this);
    platform::AddItem(
        *vertices, "Kasujwierzcholek1", "&Kasuj wiersz", "Ctrl+Del", [this] { Ms.Delete(); }, platform::RunAnyway);
    TrasaGrid->SetMenu(vertices);

    Notebook->addTab(vertex, QStringLiteral("Punkty główne"));
    Notebook->addTab(pickets, QStringLiteral("Punkty pośrednie"));
    Notebook->addTab(TrasaGrid, QStringLiteral("Punkty główne (trasa)"));
    all->addWidget(Notebook, 1);
}

void TFPktGl::SBCalcClick() {
    if (CurrentPage() == kWholeRoute) {
        ComputeAll();
        if (IsRoute()) TellPicketsOnOtherCurves();
        return;
    }
    const bool isBatch = Program().Setup().RefreshPoints;
    if (isBatch && IsRouteStart()) return TellOtherChainages();  // an end of the route, or a bend: no curve
    MsCalcFields();                                              // what was only tried is not stored
    if (Refused()) return;
    SavePoints();
    TellOtherChainages();
}

void TFPktGl::SBClearClick() {
    if (CurrentPage() == kPickets) ClearTableAsk(Dt);
    if (CurrentPage() == kWholeRoute) ClearTableAsk(Ms);
}

// The pickets must not stay behind the main points.
void TFPktGl::SavePoints() {
    Ms.Edit();
    for (const TaskResult& point : fWhat.results) StorePoint(Ms, point);
    Ms.PostIfModified();
    ComputeAllRows();
    if (fReplacesPickets) return;
    TellMovedMainPoints();
    TellPicketsBeyond();
}

// A picket keeps its number and its chainage when the curve moves along the route.
void TFPktGl::TellMovedMainPoints() {
    const auto axis = AxisOf(HeaderValues());
    QStringList moved;
    for (int row = 0; axis && row < Dt.Count(); ++row)
        Dt.Peek(row, [&] {
            const QString nr = Dt[u"Nr"].Text();
            if (IsNamedForMainPointElsewhere(*axis, nr, Dt[u"F1"].Number().value_or(0))) moved << nr;
        });
    if (!moved.isEmpty())
        Program().Mesg().warning(
            NamePoints(u"Punkty główne łuku leżą już gdzie indziej niż pikiety o ich nazwach", moved));
}

// The curve has left them behind: the job has their points where they lay before.
void TFPktGl::TellPicketsBeyond() {
    QStringList beyond;
    for (int row = 0; row < Dt.Count(); ++row)
        Dt.Peek(row, [&] {
            const QString nr = PktNrOf(Dt[u"Nr"].Text());
            Punkt stored;
            if (!Dt[u"F1"].IsNull() && Dt[u"X"].IsNull() && Program().Points().FindPkt(nr, stored)) beyond << nr;
        });
    if (!beyond.isEmpty())
        Program().Mesg().warning(
            NamePoints(u"Pikiety leżą poza trasą, a ich punkty w bazie pozostały bez zmian", beyond));
}

// A curve of a route begins with the chainage to which the one before it leads. That changes with each of them.
void TFPktGl::TellOtherChainages() {
    constexpr double kRounding = 0.005;
    QStringList vertices;
    std::optional<double> chainage;  // of the vertex before
    QString before, after;
    for (int row = std::max(Ms.Row() - 1, 0); row < std::min(Ms.Row() + 2, Ms.Count()); ++row)
        Ms.Peek(row, [&] {
            const TaskValues task = HeaderValues();
            const auto axis = AxisOf(task);
            const auto from = task.Point(1), vertex = task.Point(2);
            const bool bends = !axis && IsRouteStart() && vertex;  // that has the chainage of its vertex
            if (bends && from && chainage) *chainage += DistXY(from->X, from->Y, vertex->X, vertex->Y);
            const bool isNext = (axis || bends) && chainage && task.Text("N1") == before &&
                                (after.isEmpty() || task.Text("N2") == after);
            if (isNext && task.OrZero("F3") != 0 && std::abs(task.OrZero("F3") - *chainage) > kRounding)
                vertices << task.Text("N2");
            chainage = axis ? std::optional(ChainageOfVertex(*axis, task)) : bends ? task.Number("F3") : std::nullopt;
            before = task.Text("N2"), after = task.Text("N3");
        });
    if (!vertices.isEmpty())
        Program().Mesg().warning(
            NamePoints(u"Kilometraż nie wynika z poprzedniego łuku, oblicz całą trasę. Wierzchołki", vertices));
}

// A curve that has grown reaches pickets on the straight before or after it. Those belong to another vertex, which sets
// them out by its own curve.
void TFPktGl::TellPicketsOnOtherCurves() {
    constexpr double kRounding = 0.005;
    struct OnStraight {
        QString nr;
        double chainage;
        size_t vertex;
    };
    std::vector<OnStraight> pickets;
    std::vector<RouteAxis> axes;
    ForEachVertex([&] {
        const auto axis = AxisOf(HeaderValues());
        if (!axis) return true;
        for (int row = 0; row < Dt.Count(); ++row)
            Dt.Peek(row, [&] {
                const double chainage = Dt[u"F1"].Number().value_or(0);
                const RoutePart part = axis->PartAt(chainage);
                if (part == RoutePart::Straight1 || part == RoutePart::Straight2)
                    pickets.push_back({PktNrOf(Dt[u"Nr"].Text()), chainage, axes.size()});
            });
        axes.push_back(*axis);
        return true;
    });
    QStringList taken;
    for (const auto& [nr, chainage, vertex] : pickets)
        for (const size_t other : {vertex - 1, vertex + 1})
            if (other < axes.size() && chainage > axes[other].StartOf(RoutePart::Clothoid1) + kRounding &&
                chainage < axes[other].StartOf(RoutePart::Straight2) - kRounding)
                taken << nr;
    if (!taken.isEmpty())
        Program().Mesg().warning(
            NamePoints(u"Pikiety obliczono na prostej, a leżą już na sąsiednim łuku: wyznacz je od nowa", taken));
}

// Shows the main points for other lengths than the task's.
void TFPktGl::TryUnequalClothoids() {
    auto curve = CurveOf(HeaderValues());
    if (!curve) return Program().Mesg().error(curve.error());
    const auto ask = [](const char* prompt, const char* proposed) {
        return AskNumber(QStringLiteral("Test"), QString::fromUtf8(prompt), QString::fromLatin1(proposed));
    };
    const auto first = ask("Długość klotoidy 1", "268.55");
    if (!first) return;
    const auto second = ask("Długość klotoidy 2", "229.53");
    if (!second) return;
    const auto arc = ask("Długość łuku kołowego", "1251.93");
    if (!arc) return;
    curve->clothoid1 = *first;
    curve->clothoid2 = *second;
    curve->arc = *arc;
    const auto points = MainPointsOf(*curve);
    if (!points) return Program().Mesg().error(points.error());
    Ms.Calculate();
    for (const auto& [column, value] : Coordinates(*points)) Ms[QString::fromLatin1(column)].Set(value);
    for (auto* label : findChildren<platform::BoundLabel*>()) label->Changed();
}

// --- the whole route: a task for each vertex; the first one and the last may be the route's ends

// A route begins and ends with a vertex alone. Curves typed before its start or after its end don't belong to it.
TFPktGl::Rows TFPktGl::RouteRows() {
    struct Vertex {
        QString before, number, after;
        bool isAlone;
    };
    std::vector<Vertex> rows;
    for (int row = 0; row < Ms.Count(); ++row)
        Ms.Peek(row, [&] {
            const TaskValues task = HeaderValues();
            const QString before = task.Text("N1"), after = task.Text("N3");
            rows.push_back({before, task.Text("N2"), after, IsRouteStart() && before.isEmpty() && after.isEmpty()});
        });
    Rows route = {0, Ms.Count() - 1};
    const int start = int(std::ranges::find_if(rows, &Vertex::isAlone) - rows.begin());
    if (start > 0 && start < route.last) {
        const QString& after = rows[start - 1].after;
        if (!after.isEmpty() && after != rows[start].number) route.first = start;
    }
    for (int end = route.first + 1; end < route.last; ++end) {
        const QString& before = rows[end + 1].before;
        if (rows[end].isAlone && !before.isEmpty() && before != rows[end].number) route.last = end;
    }
    return route;
}

void TFPktGl::ForEachOf(Rows rows, const std::function<bool()>& work) {
    Ms.PostIfModified();
    const platform::ControlsDisabled still(Ms), rowsStill(Dt);
    const platform::KeptRow row(Ms);
    Ms.First();
    Ms.MoveBy(rows.first);
    if (Ms.Count() > 0 && IsRouteStart()) Ms.Next();
    while (!Ms.Eof() && Ms.Row() <= rows.last && work()) Ms.Next();
}

void TFPktGl::ForEachVertex(const std::function<bool()>& work) {
    Ms.PostIfModified();
    ForEachOf(RouteRows(), work);
}

// What is still empty is filled in when they are joined.
static bool Follows(const TaskValues& task, const QString& vertexBefore, const QString& after) {
    const auto fits = [](const QString& own, const QString& needed) {
        return own.isEmpty() || needed.isEmpty() || own == needed;
    };
    return fits(task.Text("N1"), vertexBefore) && fits(task.Text("N2"), after);
}

// Curves that were typed one by one may be of several routes. Joined, they would lose their own points.
bool TFPktGl::IsRoute() {
    bool isRoute = true;
    QString vertex, after;
    Ms.Peek(RouteRows().first, [&] {
        const TaskValues first = HeaderValues();
        isRoute = IsRouteStart() && first.Text("N1").isEmpty();
        if (IsRouteStart()) vertex = first.Text("N2"), after = first.Text("N3");  // a curve that nobody has finished
    });
    if (isRoute) return true;
    ForEachVertex([&] {
        const TaskValues task = HeaderValues();
        isRoute = Follows(task, vertex, after);
        vertex = task.Text("N2"), after = task.Text("N3");
        return isRoute;
    });
    return isRoute;
}

// A curve beside the route is staked out from its own pages.
bool TFPktGl::StakesOutRoute() {
    const bool isBeside = Ms.Id() != 0 && !RouteRows().Has(Ms.Row());
    return IsRoute() && (CurrentPage() == kWholeRoute || !isBeside);
}

// Curves that belong to no route are computed each by itself.
void TFPktGl::ComputeAll() {
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    Ms.PostIfModified();
    const bool isRoute = IsRoute();
    if (isRoute)
        ComputeRoute();
    else
        Program().Mesg().warning(kNoStart.toString());
    const Rows joined = isRoute ? RouteRows() : Rows{0, -1};
    ForEachOf(kAllRows, [&] {
        if (joined.Has(Ms.Row()) || !HeaderValues().Positive("F1")) return true;
        if (!KeepsPoints()) TakeMovedVertices();
        if (const QString error = ErrorMsg(); error.isEmpty())
            SavePoints();
        else
            Program().Mesg().error(error);
        return true;
    });
}

// The tasks of the vertices are joined: each begins where the one before has its vertex.
void TFPktGl::ComputeRoute() {
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    Ms.PostIfModified();
    const platform::KeptRow current(Ms);
    QStringList vertices;
    for (int row = 0; row < Ms.Count(); ++row) Ms.Peek(row, [&] { vertices << HeaderValues().Text("N2"); });
    if (vertices.isEmpty()) return;
    const Rows route = RouteRows();
    Ms.GoToRow(route.first);
    double chainage = HeaderValues().OrZero("F3");
    QString before = vertices[route.first];
    if (!IsRouteStart()) {
        before = HeaderValues().Text("N1");
        Program().Mesg().warning(kNoStart.toString());
    }
    ForEachVertex([&] {
        const int row = Ms.Row();
        if (row == route.last) {  // the route's end, if it isn't a vertex of its own
            const bool isJoined = HeaderValues().Text("N1") == before;
            if (isJoined || !KeepsPoints()) TakeMovedVertices();
            if (!ErrorMsg().isEmpty()) return false;
            if (isJoined) return ComputeVertex(chainage);
            SavePoints();
            return false;
        }
        Join(before, vertices[row + 1]);
        before = vertices[row];
        return ComputeVertex(chainage);
    });
}

void TFPktGl::Join(const QString& before, const QString& after) {
    const TaskValues task = HeaderValues();
    const bool unequal = task.OrZero("F5") != task.OrZero("F2") && task.OrZero("H4") != 0;
    Ms.Edit();
    Ms[u"N1"].Set(before);
    Ms[u"N3"].Set(after);
    Ms[u"Typ1"].Set(int(unequal));
    for (const QStringView number : {u"N1", u"N2", u"N3"}) Ms[number].OnValidate(Ms[number]);  // it may have moved
    Ms.Post();
}

void TFPktGl::TakeMovedVertices() {
    for (const MovedPoint& point : MovedPoints(Program(), Ms)) point.copy.Take(Program().Setup(), point.now);
    Ms.PostIfModified();
}

// `chainage` is that of the point before the vertex, then that of the vertex as the next one sees it.
bool TFPktGl::ComputeVertex(double& chainage) {
    const TaskValues task = HeaderValues();
    const auto before = task.Point(1), vertex = task.Point(2);
    if (!task.Positive("F1") && before && vertex) {  // the route only bends
        chainage += DistXY(before->X, before->Y, vertex->X, vertex->Y);
        Ms[u"F3"].Set(chainage);
        Ms.PostIfModified();
        return true;
    }
    Ms[u"F3"].Set(chainage);
    const auto axis = AxisOf(task);
    if (!axis) {
        Program().Mesg().error(axis.error());
        Ms.Cancel();
        return false;
    }
    SavePoints();
    chainage = ChainageOfVertex(*axis, task);
    return true;
}

// Vertices have come, gone or moved, or one no longer begins where the one before ends: its curve was changed.
bool TFPktGl::IsOutdated() {
    bool isOld = false;
    QString before, vertex;
    double start = 0;
    Ms.Peek(RouteRows().first, [&] {
        start = HeaderValues().OrZero("F3");
        if (IsRouteStart()) before = HeaderValues().Text("N2");
    });
    ForEachVertex([&] {
        const TaskValues task = HeaderValues();
        isOld |= !vertex.isEmpty() && task.Text("N2") != vertex;
        if (!task.Positive("F1")) return false;  // the route's end, or a bend
        isOld |= !before.isEmpty() && task.Text("N1") != before;
        const auto axis = AxisOf(task);
        if (!axis) return false;
        isOld |= std::abs(task.OrZero("F3") - start) > 0.001;
        isOld |= !KeepsPoints() && !MovedPoints(Program(), Ms).empty();
        before = task.Text("N2");
        vertex = task.Text("N3");
        start = ChainageOfVertex(*axis, task);
        return true;
    });
    return isOld;
}

void TFPktGl::BuildRouteAxis() {
    Ms.PostIfModified();
    const bool isRoute = StakesOutRoute();
    if (!isRoute && Refused()) return;
    const Rows rows = isRoute ? RouteRows() : Rows{Ms.Row(), Ms.Row()};
    std::optional<double> start;
    QString formerNumber;
    ForEachOf(rows, [&] {
        Ms.Peek(rows.first, [&] { start = HeaderValues().OrZero("F3"); });
        if (Dt.Count() > 0) Dt.Peek(0, [&] { formerNumber = PktNrOf(Dt[u"Nr"].Text()); });
        return false;
    });
    if (!start) return;
    const auto staking = Program().The<TDlgTrasa>().Ask(*start, formerNumber);
    if (!staking || !MayClearPickets(rows)) return;
    const QScopedValueRollback replacing(fReplacesPickets, true);
    if (isRoute && IsOutdated()) ComputeRoute();
    if (!isRoute && !KeepsPoints()) TakeMovedVertices();
    StakeOut(rows, *staking);
    if (isRoute && Ms.Count() > 1) Notebook->setCurrentIndex(kWholeRoute);  // the next command is for all of it too
}

void TFPktGl::StakeOut(Rows rows, const Staking& staking) {
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    double next = staking.start + staking.steps.straight;
    QString counter = staking.firstNumber;
    const auto number = [&](double chainage) {
        if (staking.numberedByChainage) return ChainageText(chainage, staking.centimetres);
        return std::exchange(counter, Program().Points().NextPktNr(counter, true));
    };
    QMap<QString, QString> former = ClearPickets(rows);
    std::optional<bool> hasPickets;
    ForEachOf(rows, [&] {
        const auto axis = AxisOf(HeaderValues());
        if (!axis) {
            if (Ms.Row() != rows.last || rows.first == rows.last) Program().Mesg().error(axis.error());
            return false;
        }
        Notebook->setCurrentIndex(kPickets);
        const auto pickets = PicketsAlong(*axis, staking.steps, next);
        hasPickets = hasPickets.value_or(false) || !pickets.empty();
        for (const Picket& picket : platform::Stepping(windowTitle(), pickets)) {
            Dt.Append();
            const QString nr = number(picket.chainage) + picket.suffix;
            Dt[u"Nr"].Set(nr);
            Dt[u"State"].Set(former.take(nr));
            Dt[u"F1"].Set(picket.chainage);
            Dt.Post();
        }
        return true;
    });
    const auto isInBase = [&](const QString& nr) { return Program().Points().FindPlaced(nr).has_value(); };
    QStringList left = former.keys();
    left.removeIf(std::not_fn(isInBase));
    if (!left.isEmpty()) Program().Mesg().warning(NamePoints(u"Punkty dawnych pikiet pozostały w bazie", left));
    if (hasPickets == false)
        Program().Mesg().warning(QStringLiteral("Na trasie nie ma kilometrażu %1, nie obliczono żadnej pikiety")
                                     .arg(ChainageText(staking.start, true)));
}

bool TFPktGl::MayClearPickets(Rows rows) {
    bool hasPickets = false;
    ForEachOf(rows, [&] {
        hasPickets |= Dt.Count() > 0;
        return !hasPickets;
    });
    return !hasPickets ||
           platform::Prompts::The().AskToLose(QStringLiteral("Dane osi są już wyliczone, muszę je usunąć, czy mogę?"));
}

// The curves may have changed, and what was set out before goes with them. Returns what the pickets knew of their
// points and of those beside the axis: one whose number comes again goes on with them.
QMap<QString, QString> TFPktGl::ClearPickets(Rows rows) {
    QMap<QString, QString> states;
    ForEachOf(rows, [&] {
        if (!AxisOf(HeaderValues())) return false;
        SavePoints();
        for (Dt.Last(); Dt.Count() > 0; Dt.Delete()) states[PktNrOf(Dt[u"Nr"].Text())] = Dt[u"State"].Text();
        return true;
    });
    return states;
}

void TFPktGl::AddOffsetPoints() {
    if (CurrentPage() != kWholeRoute) {
        Notebook->setCurrentIndex(kPickets);
        return SettingOutWindow::AddOffsetPoints();
    }
    std::optional<OffsetPoints> wanted;
    ForEachVertex([&] {
        if (!wanted) {
            if (const QString error = ErrorMsg(); !error.isEmpty()) return Program().Mesg().error(error), false;
            if (!HasRows()) return false;
            wanted = AskForOffset();
            if (!wanted) return false;
        }
        StoreOffsetPoints(*wanted);
        return true;
    });
}

QSet<QString> TFPktGl::NumbersOnAxis() {
    QSet<QString> numbers;
    ForEachOf(kAllRows, [&] {
        numbers += SettingOutWindow::NumbersOnAxis();
        return true;
    });
    return numbers;
}

// --- report and sketch

void TFPktGl::WriteReport() {
    static const QString titles[] = {"Punkty główne łuku", "Punkty główne i pośrednie łuku",
                                     "Punkty główne łuków trasy"};
    Report& report = Program().Report();
    if (IsBatchWindow(*this) && Dt.Count() > 0) Notebook->setCurrentIndex(kPickets);  // all that the task holds
    report.ReportLine(titles[CurrentPage()]);
    if (CurrentPage() == kWholeRoute) {
        QStringList moved;
        ForEachOf(kAllRows, [&] {
            PrintArcReport(Program(), HeaderValues());
            for (const MovedPoint& point : MovedPoints(Program(), Ms)) moved << point.now.Nr;
            return true;
        });
        moved.removeDuplicates();
        if (!moved.isEmpty())
            report.ReportLine(NamePoints(u"UWAGA! Trasę obliczono z dawnego położenia punktów", moved));
        return;
    }
    PrintArcReport(Program(), HeaderValues());
    if (CurrentPage() != kPickets) return;
    report.ReportLine({});
    report.ReportLine(QStringLiteral("Punkty pośrednie"));
    report.ReportGrid(Dt, Grid->ReportColumns());
}

void TFPktGl::DrawArc(SketchCalls& szkic) {
    for (const char16_t digit : {u'1', u'2', u'3'}) {
        const QString d(digit);
        szkic.PktXY(Ms[u'N' + d], Ms[u'X' + d], Ms[u'Y' + d], 1);
    }
    szkic.LineXY(Ms[u"X1"], Ms[u"Y1"], Ms[u"X2"], Ms[u"Y2"]);
    szkic.LineXY(Ms[u"X3"], Ms[u"Y3"], Ms[u"X2"], Ms[u"Y2"]);
    const auto axis = AxisOf(HeaderValues());
    if (!axis) return;
    const MainPoints& p = axis->Points();
    const bool right = p.turn == Turn::Right;
    const PointXY &from = right ? p.arcStart : p.arcEnd, &to = right ? p.arcEnd : p.arcStart;
    szkic.LukOkr(p.centre.X, p.centre.Y, from.X, from.Y, to.X, to.Y, {});
    szkic.Line(p.clothoidStart.X, p.clothoidStart.Y, p.arcStart.X, p.arcStart.Y);
    szkic.Line(p.arcEnd.X, p.arcEnd.Y, p.clothoidEnd.X, p.clothoidEnd.Y);
    const std::pair<const char16_t*, PointXY> points[] = {{u"Nr1", p.centre},
                                                          {u"Nr2", p.clothoidStart},
                                                          {u"Nr3", p.arcStart},
                                                          {u"Nr4", p.arcEnd},
                                                          {u"Nr5", p.clothoidEnd}};
    for (const auto& [number, at] : points) szkic.Pkt(Ms[number].Text(), at.X, at.Y, 0, 0);
}

void TFPktGl::DrawSketch(SketchCalls& szkic) {
    if (CurrentPage() == kWholeRoute)
        return ForEachOf(kAllRows, [&] {
            DrawArc(szkic);
            return true;
        });
    DrawArc(szkic);
    if (CurrentPage() == kPickets)
        for (Dt.First(); !Dt.Eof(); Dt.Next()) szkic.PktXY(Dt[u"Nr"], Dt[u"X"], Dt[u"Y"], 0);
}

std::vector<TaskColumn> PicketRows() {
    std::vector<TaskColumn> rows = kSettingOutRows;
    rows.push_back({.name = "Opis", .caption = "Część trasy", .readOnly = true, .computed = true});
    return rows;
}

const TaskDescription kPktGl = {
    .window = "TFPktGl",
    .code = "PGL",
    .caption = "Punkty główne łuku",
    .menu = "&Punkty gł.",
    .calcCaption = "&Oblicz",
    .header = {{"Trasa",
                {{"N1", "Początek trasy", kPoint},
                 {"N2", "Wierzchołek trasy", kPoint},
                 {"N3", "Koniec trasy", kPoint},
                 {"F1", "Promień okręgu:"},
                 {"F2", "Dł.klotoidy:"},
                 {"F3", "Kilometraż początku"},
                 {.name = "Typ1", .caption = "Niesymetryczne", .kind = kCheck}}},
               {"",
                {{"F5", "Dł.klotoidy 2:"}, {"H4", "Dł.łuku koł."}},
                {},
                [](const TaskValues& task) { return task.Choice("Typ1") == 1; }}},
    .defaults = {{"Typ1", 0}},
    .stored = {{"F4"}},
    .computed =
        {{"Xr1"}, {"Yr1"}, {"Xr2"}, {"Yr2"}, {"Xr3"}, {"Yr3"}, {"Xr4"}, {"Yr4"}, {"Xr5"}, {"Yr5"}, {"Xr6"}, {"Yr6"}},
    .compute = UpdateMainPoints,
    .results = {{"Nr1", "Środek okręgu   S", "Xr1", "Yr1"},
                {"Nr2", "Pocz.klotoidy    O1", "Xr2", "Yr2"},
                {"Nr3", "Początek łuku  P1", "Xr3", "Yr3"},
                {"Nr4", "Koniec łuku      P2", "Xr4", "Yr4"},
                {"Nr5", "Koniec klotoidy O2", "Xr5", "Yr5"},
                {"N4", "Środek łuku", "Xr6", "Yr6"}},
    .save = "Zapis punktów",
    .rows = PicketRows(),
    .rowNumber = "Nr",
    .rowPoint = kRoutePoint,
    .deriveRow = ClassifyChainage,
    .list = {{"N1", "Początek"}, {"N2", "Wierzchołek"}, {"N3", "Koniec"}},
    .buttons = {{"SBPosr", "Pikiety...", "Masowe obliczenie punktów punktów pośrednich",
                 Call<&TFPktGl::BuildRouteAxis>},
                kOffsetPoints},
    .menuItems = {{"Kloroidaniesymetryczna1", "Klotoida niesymetryczna", "", Call<&TFPktGl::TryUnequalClothoids>}},
    .draw = [](SketchCalls& szkic, TaskWindow& window) { static_cast<TFPktGl&>(window).DrawSketch(szkic); },
};
const KnownWindow kThis = Known<TFPktGl>(kPktGl);

}  // namespace
}  // namespace fieldor
