// The pages of TFPktGl, the calculation of a single vertex, the report and the sketch.
#include "APPS/Fieldor/areas/routes/windows/CurveMainPointsWindow.h"

#include <QMenu>

#include "APPS/Fieldor/areas/routes/windows/RouteTask.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/AskNumber.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/DeletedTasks.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/ui/BoundChoices.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

constexpr SettingOut kRoute = {.chainages = {"F4", "F3"}};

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

QString PartName(const platform::Field& part) {
    static const QString names[] = {"Poza", "Prosta 1", "Klotoida 1", "Łuk", "Klotoida 2", "Prosta 2"};
    return part.IsNull() ? QString() : names[int(*part.Number())];
}

}  // namespace

// --- pages

TFPktGl::TFPktGl(Session& session, QWidget* owner, const TaskDescription& what)
    : SettingOutWindow(session, owner, what, kRoute) {
    Ms[kArcMiddle].Tag = kNoLookUp;
    Ms[kChainage].OnChange = [this](const platform::Field& typed) {
        SetState(kHasTypedChainage, typed.IsNull() ? QVariant() : true);
    };
    Ms.Calculated(QStringLiteral("Opis")).OnGetText = [this](const platform::Field&) {
        const TaskValues task = HeaderValues();
        return QStringLiteral("Odcinek trasy  [%1] - [%2] - [%3]  km:[%4]")
            .arg(task.Text("N1"), task.Text("N2"), task.Text("N3"), Program().Format().FieldToStrDist(Ms[kChainage]));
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

void TFPktGl::SBNowyClick() {
    Notebook->setCurrentIndex(kVertexPage);  // where its first field stands
    SettingOutWindow::SBNowyClick();
}

void TFPktGl::SBCalcClick() {
    const bool isOne = CurrentPage() != kWholeRoute;
    if (isOne && IsUnattended() && !HasCurve(HeaderValues())) return;  // an end of the route, or a bend
    if (isOne) MsCalcFields();                                         // what was only tried is not stored
    if (isOne && Refused()) return;
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    const std::vector<RouteVertex> vertices = Vertices();
    const int row = Ms.Row();
    for (const RouteRows& route : RoutesOf(vertices)) {
        if (isOne && !route.Has(row)) continue;
        if (route.first == 0 && !route.IsAlone() && vertices[0].hasCurve && vertices[0].before.isEmpty())
            Program().Mesg().warning(QStringLiteral("W pierwszym wierszu powinien być tylko numer wierzchołka"));
        if (!ComputeRoute(route, !isOne)) continue;
        const RouteRows seen = {std::max(route.first, row - 1), std::min(route.last, row + 1)};
        TellCrowdedCurves(isOne ? seen : route);
        TellPicketsElsewhere(isOne ? seen : route);
    }
}

bool TFPktGl::IsChanged() {
    if (CurrentPage() != kWholeRoute) return SettingOutWindow::IsChanged();
    bool isChanged = false;
    for (int row = 0; row < Ms.Count(); ++row)
        Ms.Peek(row, [&] { isChanged |= State(kChanged).isValid() || !PointsMoved().empty(); });
    return isChanged;
}

void TFPktGl::SBClearClick() {
    if (CurrentPage() == kPickets) SettingOutWindow::SBClearClick();
    if (CurrentPage() != kWholeRoute) return;
    TaskIds vertices;
    for (int row = 0; row < Ms.Count(); ++row) vertices.push_back(Ms.IdAt(row));
    DeleteTasks(Program(), vertices, [this] {
        ClearTableAsk(Ms);
        if (Ms.Count() > 0) throw platform::Abort();
    });
}

std::optional<PointXY> TFPktGl::PointAt(double chainage, double offset) {
    const auto axis = AxisAt(chainage);
    return axis ? axis->PointAt(chainage, offset) : std::nullopt;
}

void TFPktGl::DtCalcFields() {
    Dt[u"Opis"].Clear();
    if (const auto chainage = Dt[kPicketChainage].Number())
        if (const auto axis = AxisAt(*chainage)) Dt[u"Opis"].Set(int(axis->PartAt(*chainage)));
}

// The pickets go with the main points.
void TFPktGl::SavePoints() {
    Ms.Edit();
    for (const TaskResult& point : fWhat.results) {
        StorePoint(Ms, point);
        Ms.PostIfModified();  // who breaks off at the next one keeps this one
    }
    ComputeAllRows();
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

// --- report and sketch

void TFPktGl::WriteReport() {
    static const QString titles[] = {"Punkty główne łuku", "Punkty główne i pośrednie łuku",
                                     "Punkty główne łuków trasy"};
    Report& report = Program().Report();
    if (IsBatchWindow(*this)) Notebook->setCurrentIndex(Dt.Count() > 0 ? kPickets : kVertexPage);  // all that it holds
    report.ReportLine(titles[CurrentPage()]);
    if (CurrentPage() == kWholeRoute)
        return ForEachVertex([&] {
            if (HasCurve(HeaderValues())) PrintArcReport(Program(), HeaderValues());
        });
    PrintArcReport(Program(), HeaderValues());
    if (CurrentPage() != kPickets) return;
    report.ReportLine({});
    report.ReportLine(QStringLiteral("Punkty pośrednie"));
    report.ReportGrid(Dt, Grid->ReportColumns());
}

void TFPktGl::DrawArc(SketchCalls& szkic) {
    TaskSketch sketch(szkic, Ms);
    for (const int vertex : {1, 2, 3}) sketch.Point(vertex);
    sketch.Line(1, 2);
    sketch.Line(3, 2);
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

namespace {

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
               {"", {{"F5", "Dł.klotoidy 2:"}, {"H4", "Dł.łuku koł."}}, {}, HasUnequalClothoids}},
    .starts = {"N1"},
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
