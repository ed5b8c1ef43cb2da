// The curves of a route: main points, pickets between them, and the way from vertex to vertex.
#include <QMenu>
#include <QScopedValueRollback>
#include <QTabWidget>

#include "APPS/Fieldor/areas/routes/RouteVertices.h"
#include "APPS/Fieldor/areas/routes/windows/DlgTrasa.h"
#include "APPS/Fieldor/areas/routes/windows/RouteTask.h"
#include "APPS/Fieldor/areas/routes/windows/SettingOutWindow.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/AskNumber.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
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
    if (const auto curve = CurveOf(task); !curve) return std::unexpected(curve.error());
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

constexpr double kRounding = 0.005;       // of chainages and lengths, as they are printed
constexpr double kNamedChainage = 1;      // "0+115" is any in this metre
constexpr char kChainage[] = "chainage";  // as the way to the vertex gave it; another one has been typed
constexpr char kIsSetOut[] = "setOut";    // of a picket, by a command

bool HasCurve(const TaskValues& task) { return task.OrZero("F1") != 0 || task.OrZero("F2") != 0; }

// What belongs to a vertex when the one before it has `chainage`: a curve counts from there, a bend has its own.
double ChainageFrom(double chainage, const TaskValues& task) {
    const auto before = task.Point(1), vertex = task.Point(2);
    const bool bends = !HasCurve(task) && before && vertex;
    return bends ? chainage + DistXY(before->X, before->Y, vertex->X, vertex->Y) : chainage;
}

// As the next vertex sees it.
std::optional<double> ChainageOfVertex(const TaskValues& task) {
    if (!HasCurve(task)) return task.Number("F3");
    const auto axis = AxisOf(task);
    if (!axis) return {};
    const PointXY vertex = *task.Point(2), after = *task.Point(3);
    return axis->End() - DistXY(vertex.X, vertex.Y, after.X, after.Y);
}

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
    void ReportDoubt(const QString& doubt);
    QSet<QString> NumbersOnAxis() override;
    void StoreOffsetPoints(const OffsetPoints& wanted) override;
    QString DoubtAbout(double chainage) override;
    double Direction() override { return 1; }  // whichever way the user types the chainages of a route

private:
    enum Page { kVertex, kPickets, kWholeRoute };
    Page CurrentPage() const { return Page(Notebook->currentIndex()); }
    void MakePages();
    void DrawArc(SketchCalls& szkic);
    void SavePoints();
    void SavePickets();
    void TellFormerMainPoints(const QMap<QString, Share>& before);
    QString MovedMainPoints();  // what is wrong with their pickets; empty: nothing
    void TellPicketsBeyond();
    struct Reach {
        double before = 0, after = 0;
        bool Take(const RouteAxis& axis, double chainage) const;
    };
    Reach ReachOfNeighbours(RouteRows route);
    void TellPicketsOnOtherCurves(RouteRows route);
    QString OtherChainages(RouteRows rows);  // what is wrong with them; empty: nothing
    void TellCrowdedCurves(RouteRows rows);
    void TellNeighbours();            // both, of the current curve and those beside it
    void TellDoubts(RouteRows rows);  // where one of them follows or is followed

    bool HasTypedChainage();
    std::vector<RouteVertex> Vertices();
    std::optional<RouteRows> ChosenRoute();
    double StartOf(RouteRows route);
    void ForEachOf(RouteRows rows, const std::function<bool()>& work);  // until it returns false
    void ForEachVertex(const std::function<void()>& work);              // of all routes
    void ComputeAll();
    bool ComputeRoute(RouteRows route);
    bool ComputeVertex(double& chainage, bool bends);
    void Join(RouteRows route);
    void TakeMovedVertices();
    void DeleteVertex();
    void GiveUpMainPoints();
    void GiveUpCurves(RouteRows route);
    void HandOverPickets();
    void StakeOut(RouteRows route, const Staking& staking);
    void TellStart(double ofPickets, double ofRoute, bool hasPickets);
    bool HasPickets(RouteRows route);
    bool IsTyped() { return !StateOf(Dt, kIsSetOut).isValid(); }  // or set out by a former version
    void ForEachPicket(RouteRows route, const std::function<void(const QString& nr, double chainage)>& work);
    std::optional<QString> FirstPicket(RouteRows route);
    struct FormerPicket {
        double chainage = 0;
        QString state;
        QStringList beside;
    };
    QMap<QString, FormerPicket> ClearPickets(RouteRows route);

    QTabWidget* Notebook;
    platform::DataGrid* TrasaGrid;
    bool fReplacesPickets = false;
};

// --- pages

TFPktGl::TFPktGl(Session& session, QWidget* owner, const TaskDescription& what)
    : SettingOutWindow(session, owner, what, kRoute) {
    Ms[u"N4"].Tag = kNoLookUp;
    Ms[u"F3"].OnChange = {};  // pickets before the start have no place, and are named for that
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
        *vertices, "Kasujwierzcholek1", "&Kasuj wiersz", "Ctrl+Del", [this] { DeleteVertex(); }, platform::RunAnyway);
    TrasaGrid->SetMenu(vertices);

    Notebook->addTab(vertex, QStringLiteral("Punkty główne"));
    Notebook->addTab(pickets, QStringLiteral("Punkty pośrednie"));
    Notebook->addTab(TrasaGrid, QStringLiteral("Punkty główne (trasa)"));
    all->addWidget(Notebook, 1);
}

void TFPktGl::SBCalcClick() {
    if (CurrentPage() == kWholeRoute) return ComputeAll();
    const bool isBatch = Program().Setup().RefreshPoints;
    if (isBatch && !HasCurve(HeaderValues())) return TellNeighbours();  // an end of the route, or a bend
    MsCalcFields();                                                     // what was only tried is not stored
    if (Refused()) return;
    SavePoints();
    TellNeighbours();
}

void TFPktGl::SBClearClick() {
    if (CurrentPage() == kPickets) ClearTableAsk(Dt);
    if (CurrentPage() == kWholeRoute) ClearTableAsk(Ms);
}

void TFPktGl::SavePoints() {
    Ms.Edit();
    QMap<QString, Share> before;
    QStringList moved;
    for (const TaskResult& point : fWhat.results) {
        const QString result = QString::fromLatin1(point.number);
        if (const auto left = Program().Points().GiveUp({&Ms, result}, PktNrOf(Ms[result].Text())))
            before[result] = left->before;
        const auto place = Program().Points().FindPlaced(Ms[result].Text());
        StorePoint(Ms, point);
        if (place && LiesApart(*place, place->Nr)) moved << place->Nr;
    }
    Ms.PostIfModified();
    TellFormerMainPoints(before);
    TellFormerHeights(moved);
    SavePickets();
}

// The curve has changed together with their numbers: the job has them where they lay before.
void TFPktGl::TellFormerMainPoints(const QMap<QString, Share>& before) {
    const QMap<QString, Share> now = PointsIn(Ms[u"State"].Text());
    QStringList former;
    for (const auto& [result, point] : before.asKeyValueRange())
        if (!LieTogether(point, now.value(result)) && Program().Points().IsLeftOver(point.Nr)) former << point.Nr;
    if (!former.isEmpty())
        Program().Mesg().warning(
            NamePoints(u"W bazie pozostały punkty główne dawnego łuku o dawnych numerach. Usuń niepotrzebne", former));
}

// They must not stay behind the main points.
void TFPktGl::SavePickets() {
    ComputeAllRows();
    if (fReplacesPickets) return;
    if (const QString doubt = MovedMainPoints(); !doubt.isEmpty()) Program().Mesg().warning(doubt);
    TellPicketsBeyond();
}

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
                Program().Points().Unmeasured.removeAll(nr);  // nothing is missing but the route there
            }
        });
    if (!beyond.isEmpty())
        Program().Mesg().warning(NamePoints(
            u"Pikiety leżą poza swoim odcinkiem trasy, a ich punkty w bazie pozostały bez zmian: wyznacz je od nowa",
            beyond));
}

// A curve of a route begins with the chainage to which the one before it leads. That changes with each of them.
QString TFPktGl::OtherChainages(RouteRows rows) {
    QStringList vertices;
    std::optional<double> chainage;  // of the vertex before
    const auto look = [&] {
        const TaskValues task = HeaderValues();
        const double own = task.OrZero("F3");
        const bool follows = !chainage || std::abs(own - ChainageFrom(*chainage, task)) <= 2 * kRounding;  // of both
        if (!follows && task.Point(1) && own != 0) vertices << task.Text("N2");
        chainage = ChainageOfVertex(task);
    };
    for (int row = rows.first; row <= rows.last; ++row) Ms.Peek(row, look);
    if (vertices.isEmpty()) return {};
    return NamePoints(u"Kilometraż nie wynika z poprzedniego łuku, oblicz całą trasę. Wierzchołki", vertices);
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
        if (axis && taken + toVertex(axis->Points().clothoidStart) > toVertex(*task.Point(1)) + kRounding)
            straights << task.Text("N1") + u'-' + task.Text("N2");
        taken = axis ? toVertex(axis->Points().clothoidEnd) : 0;
        if (axis && taken > toVertex(*task.Point(3)) + kRounding) straights << task.Text("N2") + u'-' + task.Text("N3");
    };
    for (int row = rows.first; row <= rows.last; ++row) Ms.Peek(row, look);
    straights.removeDuplicates();
    if (!straights.isEmpty())
        Program().Mesg().warning(NamePoints(u"Łuki nie mieszczą się na prostych między wierzchołkami", straights));
}

void TFPktGl::TellNeighbours() {
    const int row = Ms.Row();
    for (const RouteRows& route : RoutesOf(Vertices())) {
        if (!route.Has(row)) continue;
        const RouteRows near = {std::max(route.first, row - 1), std::min(route.last, row + 1)};
        if (const QString doubt = OtherChainages(near); !doubt.isEmpty()) Program().Mesg().warning(doubt);
        TellCrowdedCurves(near);
    }
}

void TFPktGl::TellDoubts(RouteRows rows) {
    const std::vector<RouteVertex> vertices = Vertices();
    const auto tell = [&](int row, const QString& doubt) {
        if (rows.Has(row) || rows.Has(row + 1))
            Program().Mesg().warning(doubt.arg(vertices[row].number, vertices[row + 1].number));
    };
    for (const int end : DoubtfulEnds(vertices))
        tell(end, vertices[end].number == vertices[end + 1].number
                      ? QStringLiteral("Trasa kończy się na wierzchołku %1, a następny wiersz to też %2. Jeżeli ma "
                                       "biec dalej, skasuj wiersz bez łuku")
                      : QStringLiteral("Trasa kończy się na wierzchołku %1, bo wierzchołek %2 nie jest jej dalszym "
                                       "ciągiem. Jeżeli ma nim być, popraw w nich pola Początek trasy i Koniec trasy"));
    for (const int bend : DoubtfulBends(vertices))
        tell(bend, QStringLiteral("Trasa biegnie przez wierzchołki %1 i %2, które nie mają łuków. Jeżeli w %2 zaczyna "
                                  "się następna, wpisz tam jej kilometraż, choćby 0"));
}

// Whether a picket on a straight of this axis lies on the curve of a neighbour.
bool TFPktGl::Reach::Take(const RouteAxis& axis, double chainage) const {
    using enum RoutePart;
    const bool isOnOwnCurve =
        chainage > axis.StartOf(Clothoid1) + kRounding && chainage < axis.StartOf(Straight2) - kRounding;
    return !isOnOwnCurve && (std::abs(chainage - axis.StartOf(Straight1)) < before - kRounding ||
                             std::abs(chainage - axis.End()) < after - kRounding);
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
    if (!taken.isEmpty())
        Program().Mesg().warning(
            NamePoints(u"Pikiety obliczono na prostej, a leżą już na sąsiednim łuku: wyznacz je od nowa", taken));
}

QString TFPktGl::DoubtAbout(double chainage) {
    const auto axis = AxisOf(HeaderValues());
    if (fReplacesPickets || !axis || !ReachOfNeighbours(*ChosenRoute()).Take(*axis, chainage)) return {};
    return QStringLiteral("Na tym kilometrażu leży już sąsiedni łuk. Wpisz pikietę przy jego wierzchołku");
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

// --- the routes: a task for each vertex; the first one and the last may be the route's ends

bool TFPktGl::HasTypedChainage() {
    const auto chainage = HeaderValues().Number("F3");
    return chainage && State(kChainage) != *chainage;
}

std::vector<RouteVertex> TFPktGl::Vertices() {
    Ms.PostIfModified();
    std::vector<RouteVertex> vertices;
    const auto add = [&] {
        const TaskValues task = HeaderValues();
        const auto nr = [&](const char* column) { return PktNrOf(task.Text(column)); };
        RouteVertex vertex = {nr("N2"), nr("N1"), nr("N3"), HasCurve(task)};
        const QStringList neighbours = {vertex.before, vertex.after};
        if (State(kFromNeighbours).toStringList() == neighbours) vertex.before.clear(), vertex.after.clear();
        vertex.hasStart = !vertex.hasCurve && vertex.before.isEmpty() && HasTypedChainage();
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
    Ms.Peek(route.first, [&] { chainage = HeaderValues().OrZero("F3"); });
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

void TFPktGl::ComputeAll() {
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    const std::vector<RouteVertex> vertices = Vertices();
    for (const RouteRows& route : RoutesOf(vertices)) {
        const RouteVertex& first = vertices[route.first];
        if (!route.IsAlone() && first.hasCurve && first.before.isEmpty())
            Program().Mesg().warning(QStringLiteral("W pierwszym wierszu powinien być tylko numer wierzchołka"));
        if (!ComputeRoute(route)) continue;
        TellCrowdedCurves(route);
        TellPicketsOnOtherCurves(route);
    }
    TellDoubts({0, Ms.Count()});
}

// Each vertex begins with the chainage to which the one before it leads.
bool TFPktGl::ComputeRoute(RouteRows route) {
    const bool keepsPoints = KeepsPoints();
    if (!route.IsAlone()) Join(route), GiveUpCurves(route);
    double chainage = StartOf(route);
    bool isComputed = true;
    ForEachOf(route, [&] {
        if (!keepsPoints) TakeMovedVertices();
        const TaskValues task = HeaderValues();
        const bool mayBend = !route.IsAlone() && !HasCurve(task);
        if (mayBend && Ms.Row() == route.last) return SavePickets(), false;  // the route's end
        return isComputed = ComputeVertex(chainage, mayBend && task.Point(1) && task.Point(2));
    });
    return isComputed;
}

// What the user typed stays.
void TFPktGl::Join(RouteRows route) {
    const std::vector<RouteVertex> vertices = Vertices();
    ForEachOf(route, [&] {
        const int row = Ms.Row();
        const TaskValues task = HeaderValues();
        const bool isEnd = row == route.last && !HasCurve(task);  // it may have been a vertex between others
        if (isEnd && !HasTypedChainage()) Ms[u"F3"].Clear();
        if (vertices[row].before.isEmpty()) {
            const QString before = row > route.first && !isEnd ? vertices[row - 1].number : QString();
            const QString after = row < route.last ? vertices[row + 1].number : QString();
            Ms[u"N1"].Set(before);
            Ms[u"N3"].Set(after);
            SetState(kFromNeighbours, QStringList{before, after});
        }
        Ms[u"Typ1"].Set(int(task.OrZero("F5") != task.OrZero("F2") && task.OrZero("H4") != 0));
        Ms.PostIfModified();
        return true;
    });
}

void TFPktGl::TakeMovedVertices() {
    for (const MovedPoint& point : MovedPoints(Program(), Ms)) point.copy.Take(Program().Setup(), point.now);
    Ms.PostIfModified();
}

void TFPktGl::DeleteVertex() {
    if (Dt.Count() > 0) HandOverPickets();
    GiveUpMainPoints();
    Ms.Delete();
}

// The vertex has no curve any more.
void TFPktGl::GiveUpMainPoints() {
    Points& points = Program().Points();
    for (const TaskResult& point : fWhat.results) {
        const PointMaker maker{&Ms, QString::fromLatin1(point.number)};
        if (const auto former = points.GiveUp(maker, {})) points.GoesFrom(*former);
        maker.Forget();
    }
    TellLeftAlone(Program());
}

// Of bends, and of vertices where the route begins or ends now.
void TFPktGl::GiveUpCurves(RouteRows route) {
    const platform::ControlsDisabled still(Ms), rowsStill(Dt);
    const platform::KeptRow kept(Ms);
    for (int row = route.first; row <= route.last; ++row) {
        Ms.GoToRow(row);
        if (!HasCurve(HeaderValues())) GiveUpMainPoints();
        Ms.PostIfModified();
    }
}

// The curve beside the vertex goes on with them, and with the points beside the axis: the route still passes there.
void TFPktGl::HandOverPickets() {
    Ms.Cancel();
    const int row = Ms.Row();
    const std::vector<RouteVertex> vertices = Vertices();
    const RouteRows route = *ChosenRoute();
    for (const int other : {row + 1, row - 1}) {
        if (!route.Has(other) || !vertices[other].hasCurve) continue;
        return Ms.Data().Execute("update DETAIL set Master = " + QByteArray::number(Ms.IdAt(other)) +
                                 " where Master = " + QByteArray::number(Ms.Id()));
    }
}

// `chainage` is that of the vertex before, then that of this one.
bool TFPktGl::ComputeVertex(double& chainage, bool bends) {
    const TaskValues task = HeaderValues();
    chainage = ChainageFrom(chainage, task);
    const double former = task.OrZero("F3");
    const bool wasChanged = State(kChainage).isValid() && HasTypedChainage();
    if (wasChanged && std::abs(former - chainage) > kRounding)
        Program().Mesg().warning(QStringLiteral("Kilometraż wpisany przy wierzchołku %1 zastąpiono obliczonym. "
                                                "Początek trasy zmień w jej pierwszym wierszu")
                                     .arg(task.Text("N2")));
    if (former != chainage) Ms[u"F3"].Set(chainage);
    SetState(kChainage, chainage);
    const auto axis = AxisOf(HeaderValues());
    if (!axis && !bends) {
        Program().Mesg().error(axis.error());
        Ms.Cancel();
        return false;
    }
    Ms.PostIfModified();
    bends ? SavePickets() : SavePoints();
    chainage = ChainageOfVertex(HeaderValues()).value_or(chainage);
    return true;
}

void TFPktGl::BuildRouteAxis() {
    const auto route = ChosenRoute();
    if (!route || (route->IsAlone() && Refused())) return;
    const std::optional<QString> former = FirstPicket(*route);
    const auto staking = Program().The<TDlgTrasa>().Ask(StartOf(*route), former.value_or(QString()));
    if (!staking || (former && !platform::Prompts::The().AskToLose(
                                   QStringLiteral("Dane osi są już wyliczone, muszę je usunąć, czy mogę?"))))
        return;
    const QScopedValueRollback replacing(fReplacesPickets, true);
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    TellDoubts(*route);
    NamingLeftAlone([&] {
        if (!ComputeRoute(*route)) return;
        StakeOut(*route, *staking);
        ForEachOf(*route, [&] { return TellPicketsBeyond(), true; });
        TellPicketsOnOtherCurves(*route);
        if (!route->IsAlone()) Notebook->setCurrentIndex(kWholeRoute);  // the next command is for all of it too
    });
}

void TFPktGl::StakeOut(RouteRows route, const Staking& staking) {
    PicketWalk walk(staking.steps.start);
    QMap<QString, FormerPicket> former = ClearPickets(route);
    const QSet<QString> others = NumbersOnAxis();  // of what stays, and of other routes
    QString counter = staking.firstNumber;
    const auto next = [&] { return std::exchange(counter, Program().Points().NextPktNr(counter, true)); };
    const auto number = [&](double chainage) {
        if (staking.numberedByChainage) return ChainageText(chainage, staking.centimetres);
        while (others.contains(PktNrOf(counter))) next();
        return next();
    };
    QStringList left, twice, moved, withEdges, withoutEdges;
    const auto leave = [&](const FormerPicket& picket) {
        left << picket.beside;
        if (Program().Setup().kolizja == 2)  // a mean with what comes there would be neither
            for (const Share& share : PointsIn(picket.state)) Program().Points().LeavePlaceOf(share);
    };
    Program().Points().Unmeasured.clear();  // most come again, and the others are named below
    std::optional<bool> hasPickets;
    ForEachOf(route, [&] {
        const auto axis = AxisOf(HeaderValues());
        if (!axis) {
            if (Ms.Row() != route.last)  // a bend
                Program().Mesg().error(axis.error() + QStringLiteral(": dalej nie wyznaczono pikiet, podaj promień"));
            return false;
        }
        Notebook->setCurrentIndex(kPickets);
        const auto pickets = PicketsAlong(*axis, staking.steps, walk);
        hasPickets = hasPickets.value_or(false) || !pickets.empty();
        for (const Picket& picket : platform::Stepping(windowTitle(), pickets)) {
            Dt.Append();
            const QString nr = number(picket.chainage) + picket.suffix;
            Dt[u"F1"].Set(picket.chainage);
            Dt[u"Nr"].Set(nr);
            const bool isKnown = former.contains(nr);
            const FormerPicket last = former.take(nr);
            // With other steps the number is another point's, and a border may have been built on the former one.
            if (!picket.suffix.isEmpty() || std::abs(last.chainage - picket.chainage) < kNamedChainage)
                Dt[u"State"].Set(last.state);
            else
                leave(last);
            SetStateOf(Dt, kIsSetOut, true);
            const auto place = Program().Points().FindPlaced(nr);
            Dt.Post();
            const QString given = PktNrOf(Dt[u"Nr"].Text());
            if (isKnown && given != nr) left << nr;
            const bool isElsewhere = isKnown && std::abs(last.chainage - picket.chainage) > kSameHeight;
            if (isElsewhere && place && LiesApart(*place, given)) moved << given;
            if (others.contains(given)) twice << nr;
            (NumbersBeside().isEmpty() ? withoutEdges : withEdges) << given;
        }
        return true;
    });
    if (!twice.isEmpty())
        Program().Mesg().warning(
            NamePoints(u"Numery pikiet mają też inne wiersze tras, a w bazie jest po jednym punkcie. Zmień numery i "
                       u"oblicz całą trasę",
                       twice));
    const auto isInBase = [&](const QString& nr) { return Program().Points().FindPlaced(nr).has_value(); };
    for (const auto& [nr, picket] : former.asKeyValueRange()) left << nr, leave(picket);
    left.removeIf(std::not_fn(isInBase));
    if (!left.isEmpty()) Program().Mesg().warning(NamePoints(u"Punkty dawnych pikiet pozostały w bazie", left));
    TellFormerHeights(moved);
    if (!withEdges.isEmpty() && !withoutEdges.isEmpty())
        Program().Mesg().warning(
            NamePoints(u"Pozostałe pikiety mają punkty na domiarach, a te nie. Użyj \"Domiary...\"", withoutEdges));
    TellStart(staking.steps.start, StartOf(route), hasPickets.value_or(true));
}

void TFPktGl::TellStart(double ofPickets, double ofRoute, bool hasPickets) {
    if (!hasPickets)
        Program().Mesg().warning(QStringLiteral("Na trasie nie ma kilometrażu %1, nie obliczono żadnej pikiety")
                                     .arg(ChainageText(ofPickets, true)));
    else if (std::abs(ofPickets - ofRoute) > 0.5)  // shown to a metre at least
        Program().Mesg().warning(QStringLiteral("Pikiety wyznaczono od kilometrażu %1, a trasa zaczyna się od %2. "
                                                "Początek trasy zmień w jej pierwszym wierszu")
                                     .arg(ChainageText(ofPickets, true), ChainageText(ofRoute, true)));
}

bool TFPktGl::HasPickets(RouteRows route) {
    bool hasPickets = false;
    ForEachOf(route, [&] {
        hasPickets |= Dt.Count() > 0;
        return !hasPickets;
    });
    return hasPickets;
}

// Those that are set out along the axis. `work` may delete them. What stands at its start, after its last curve or
// beside it, such as a manhole, was typed there.
void TFPktGl::ForEachPicket(RouteRows route, const std::function<void(const QString& nr, double chainage)>& work) {
    const std::vector<RouteVertex> vertices = Vertices();
    const double start = StartOf(route);
    ForEachOf(route, [&] {
        const auto axis = AxisOf(HeaderValues());
        const int next = Ms.Row() + 1;
        const bool isLast = axis && (!route.Has(next) || !vertices[next].hasCurve);
        for (int row = Dt.Count(); row-- > 0;) {
            Dt.GoToRow(row);
            const double chainage = Dt[u"F1"].Number().value_or(0);
            const QString nr = PktNrOf(Dt[u"Nr"].Text());
            const bool isOnAxis = Dt[u"F2"].Number().value_or(0) == 0;
            const RoutePart part = axis && !Dt[u"F1"].IsNull() ? axis->PartAt(chainage) : RoutePart::Outside;
            const bool isAtStart = IsTyped() && part != RoutePart::Outside && std::abs(chainage - start) < kRounding;
            const bool isAfterCurves =
                isLast && part == RoutePart::Straight2 && NamesChainage(nr, chainage) && nr == WithoutMainPoint(nr);
            if (isOnAxis && !isAtStart && !isAfterCurves) work(nr, chainage);
        }
        return axis.has_value();
    });
}

std::optional<QString> TFPktGl::FirstPicket(RouteRows route) {
    std::optional<QString> number;
    std::pair<bool, double> first;  // a typed one only where no others are
    ForEachPicket(route, [&](const QString& nr, double chainage) {
        const std::pair place(IsTyped(), chainage);
        if (number && place >= first) return;
        first = place;
        number = nr;
    });
    return number;
}

// The curves may have changed, and what was set out before goes with them. Returns what the pickets knew of their
// points and of those beside the axis: one whose number comes again at its place goes on with them.
auto TFPktGl::ClearPickets(RouteRows route) -> QMap<QString, FormerPicket> {
    QMap<QString, FormerPicket> former;
    ForEachPicket(route, [&](const QString& nr, double chainage) {
        former[nr] = {chainage, Dt[u"State"].Text(), NumbersBeside()};
        Dt.Delete();
    });
    return former;
}

void TFPktGl::AddOffsetPoints() {
    if (CurrentPage() != kWholeRoute) {
        Notebook->setCurrentIndex(kPickets);
        return SettingOutWindow::AddOffsetPoints();
    }
    const auto route = ChosenRoute();
    if (!route) return;
    std::optional<OffsetPoints> wanted;
    std::optional<double> other;
    const bool hasPickets = HasPickets(*route);
    ForEachOf(*route, [&] {
        if (hasPickets && Dt.Count() == 0) return true;  // they may begin further on
        if (!wanted) {
            if (const QString error = ErrorMsg(); !error.isEmpty()) return Program().Mesg().error(error), false;
            if (!HasRows()) return false;
            wanted = AskForOffset();
            if (!wanted) return false;
        }
        if (!other) other = OtherOffset(*wanted);
        return true;
    });
    if (!wanted || !MayMove(*wanted, other)) return;
    NamingLeftAlone([&] {
        const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
        ForEachOf(*route, [&] {
            StoreOffsetPoints(*wanted);
            return true;
        });
    });
}

void TFPktGl::StoreOffsetPoints(const OffsetPoints& wanted) {
    SettingOutWindow::StoreOffsetPoints(wanted);
    TellPicketsBeyond();
}

QSet<QString> TFPktGl::NumbersOnAxis() {
    QSet<QString> numbers;
    ForEachVertex([&] { numbers += SettingOutWindow::NumbersOnAxis(); });
    return numbers;
}

// --- report and sketch

void TFPktGl::ReportDoubt(const QString& doubt) {
    if (!doubt.isEmpty()) Program().Report().ReportLine(QStringLiteral("UWAGA! ") + doubt);
}

void TFPktGl::WriteReport() {
    static const QString titles[] = {"Punkty główne łuku", "Punkty główne i pośrednie łuku",
                                     "Punkty główne łuków trasy"};
    Report& report = Program().Report();
    if (IsBatchWindow(*this) && Dt.Count() > 0) Notebook->setCurrentIndex(kPickets);  // all that the task holds
    report.ReportLine(titles[CurrentPage()]);
    if (CurrentPage() == kWholeRoute) {
        QStringList moved;
        ForEachVertex([&] {
            PrintArcReport(Program(), HeaderValues());
            for (const MovedPoint& point : MovedPoints(Program(), Ms)) moved << point.now.Nr;
        });
        moved.removeDuplicates();
        if (!moved.isEmpty())
            report.ReportLine(NamePoints(u"UWAGA! Trasę obliczono z dawnego położenia punktów", moved));
        for (const RouteRows& route : RoutesOf(Vertices())) ReportDoubt(OtherChainages(route));
        return;
    }
    PrintArcReport(Program(), HeaderValues());
    for (const RouteRows& route : RoutesOf(Vertices()))
        if (const int row = Ms.Row(); route.Has(row))
            ReportDoubt(OtherChainages({std::max(route.first, row - 1), row}));
    if (CurrentPage() != kPickets) return;
    ReportDoubt(MovedMainPoints());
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
    if (CurrentPage() == kWholeRoute) return ForEachVertex([&] { DrawArc(szkic); });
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
