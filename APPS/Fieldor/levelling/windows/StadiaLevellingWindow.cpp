// Scattered levelling: points around one station, by a staff read at three hairs.
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/levelling/StadiaReading.h"
#include "APPS/Fieldor/stations/Orientation.h"
#include "APPS/Fieldor/stations/Station.h"

namespace fieldor {
namespace {

constexpr char kReading[] = "0000.";

constexpr QStringView kStationHeight = u"H1", kInstrumentHeight = u"F1";  // of the header
constexpr QStringView kDirection = u"F1", kVertical = u"F5";              // of a row

bool IsTheodolite(const TaskValues& header) { return header.Choice("TYP1") == 1; }

StadiaReading ReadingIn(const TaskValues& row) { return {row.Number("F2"), row.Number("F3"), row.Number("F4")}; }
bool IsWrong(const StadiaReading& reading) { return reading.middle && reading.Distance() <= 0; }
constexpr QStringView kWrongHairs = u"Błędnie podane odczyty kresek";

std::expected<TaskOutcome, QString> Orient(const TaskValues& task) {
    const auto station = OrientHeader(task);
    if (!station) return std::unexpected(station.error());
    TaskOutcome outcome{{"Ori", station->Ori.Radians()}};
    if (station->difference) {
        const double difference = RadToAngle(task.Setup(), *station->difference);
        outcome.insert(outcome.end(), {{"VOri", difference}, {"Odchylka", difference}});
    }
    return outcome;
}

// Heights need those of the station and of its instrument.
TaskOutcome Compute(const TaskValues& header, const TaskValues& row) {
    const auto station = header.Point(1);
    const auto Ori = header.Number("Ori");
    const StadiaReading reading = ReadingIn(row);
    if (!reading.middle || !station || !Ori) return {};
    const auto vertical = IsTheodolite(header) ? row.Number(kVertical) : std::nullopt;
    const Angle elevation = vertical ? VertAngleToElev(row.Setup(), *vertical) : Angle();
    const TargetReading sight{.distance = reading.SlopeDistance(elevation), .vertical = vertical};
    const TachStation oriented{.point = {.X = station->X, .Y = station->Y}, .Orient = Angle::FromRadians(*Ori)};
    TaskOutcome point{{"X", {}}, {"Y", {}}, {"H", {}}};
    const auto direction = row.AngleOf(kDirection);
    if (const auto place = direction ? PointTowards(row.Setup(), oriented, *direction, sight) : std::nullopt) {
        point[0].second = place->X;
        point[1].second = place->Y;
    }
    // Only a level sight tells a height by its middle hair alone.
    const bool isLevel = std::abs(elevation.Radians()) < 1e-9;
    auto rise = GetObservedHeightDifference(row.Setup(), sight);
    if (!rise && isLevel) rise = 0;
    if (const auto H = header.Number(kStationHeight), Hi = header.Number(kInstrumentHeight); H && Hi && rise)
        point[2].second = *H + *Hi - *reading.middle / 1000 + *rise;
    return point;
}

class TFNiwelRozpr : public TaskWindow {
public:
    TFNiwelRozpr(Session& session, QWidget* owner, const TaskDescription& what);
    void SBCalcClick() override;

protected:
    void GridEnter() override;
    void DtBeforePost() override;
    void ShowColumns() override;

private:
    QString MissingHeight();
};

TFNiwelRozpr::TFNiwelRozpr(Session& session, QWidget* owner, const TaskDescription& what)
    : TaskWindow(session, owner, what) {
    Dt[kDirection].OnValidate = [&session](platform::Field& direction) {
        if (direction.Number() > 400) session.Mesg().msg(QStringLiteral("Uwaga! Kąt większy od 400"));
    };
}

void TFNiwelRozpr::SBCalcClick() {
    TaskWindow::SBCalcClick();
    QStringList wrong;
    ForEachRow([&] {
        if (IsWrong(ReadingIn(RowValues()))) wrong << PktNrOf(Dt[u"Nr"].Text());
    });
    Program().Mesg().warning(kWrongHairs, wrong);
    TellOnce("orientation", DeviationOver(1, TaskFormat(), Ms), !IsUnattended());
    if (!ErrorMsg().isEmpty() || Dt.Count() == 0) return;
    if (const QString missing = MissingHeight(); !missing.isEmpty()) Program().Mesg().warning(missing);
}

// Rows store their points as they are typed.
void TFNiwelRozpr::GridEnter() {
    TaskWindow::GridEnter();
    if (ErrorMsg().isEmpty()) TellOnce("height", MissingHeight());
}

QString TFNiwelRozpr::MissingHeight() {
    const bool hasStation = !Ms[kStationHeight].IsNull();
    if (hasStation && !Ms[kInstrumentHeight].IsNull()) return {};
    return QStringLiteral("Brak wysokości %1, nie obliczono H punktów")
        .arg(hasStation ? QStringLiteral("instrumentu") : QStringLiteral("stanowiska"));
}

void TFNiwelRozpr::ShowColumns() {
    (*Grid)[kVertical].visible = IsTheodolite(HeaderValues());
    Grid->Redraw();
}

void TFNiwelRozpr::DtBeforePost() {
    const bool isTyped = Dt.Modified();
    const bool isComputed = ComputeRow();
    const StadiaReading reading = ReadingIn(RowValues());
    if (isTyped && IsWrong(reading)) Program().Mesg().warning(kWrongHairs.toString());
    if (isComputed && !Dt[u"X"].IsNull()) return void(StorePoint(Dt, {"Nr", "", "X", "Y", "H"}));
    if (!reading.middle) TellFormerCoordinates(Program(), Dt);
    const bool givesHeight = isComputed && !Dt[u"H"].IsNull();
    if (givesHeight)
        TakeStoredNr(Dt[u"Nr"], Program().Points().SaveHeight({&Dt, QStringLiteral("Nr")}, Dt[u"Nr"].Text(),
                                                              *Dt[u"H"].Number(), {.run = CurrentRun()}));
}

void Draw(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& rows = window.Dt;
    const TaskValues header = window.HeaderValues(), row = window.RowValues();
    TaskSketch sketch(szkic, window.Ms);
    sketch.Line(1, 2);
    sketch.Line(1, 3);
    sketch.Point(2);
    sketch.Point(3);
    const auto station = header.Point(1);
    if (!station) return;
    szkic.Pkt(header.Text("N1"), station->X, station->Y, header.Height(kStationHeight), 1);
    szkic.SetPen(Qt::DotLine);
    for (rows.First(); !rows.Eof(); rows.Next()) {
        const auto X = row.Number("X"), Y = row.Number("Y");
        if (!X || !Y) continue;
        szkic.Pkt(row.Text("Nr"), *X, *Y, row.Height("H"), 0);
        szkic.Line(station->X, station->Y, *X, *Y, window.Program().Format().FloatToStrDist(ReadingIn(row).Distance()));
        szkic.OpisKierunku(station->X, station->Y, *X, *Y, rows[kDirection].DisplayText(), UnitOfAngles(row.Setup()));
    }
    szkic.SetPen(Qt::SolidLine);
}

bool HasSecondReference(const TaskValues& header) { return header.Point(3).has_value(); }

const TaskDescription kNiwelRozpr = {
    .window = "TFNiwelRozpr",
    .code = "NWR",
    .caption = "Niwelacja rozproszona",
    .menu = "&Niwelacja",
    .header =
        {{"",
          {{"N1", "Stanowisko", kPointXYH},
           {"F1", "Wys. instr.", kOverPoint},
           {"N2", "Nawiązanie 1", kPoint},
           {"N3", "Nawiązanie 2", kPoint},
           {"F2", "Kierunki nawiązań:  1", kAngle},
           {"F3", "2", kAngle},
           {.name = "VOri", .caption = "Odchyłka nawiązania:", .readOnly = true, .computed = true, .format = "0.00000"},
           {.name = "TYP1", .caption = "Instrument", .kind = kChoice, .items = {"Niwelator", "Teodolit"}}}}},
    .lines = {"N1 F1", "N2 F2", "N3 F3"},
    .starts = {"N1"},
    .defaults = {{"TYP1", 0}},
    .computed = {{"Ori"}, {"Odchylka", "", kAngle}},
    .compute = Orient,
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber},
             {.name = "F2", .caption = "Kreska g", .kind = kStaff, .format = kReading},
             {.name = "F3", .caption = "Kreska ś", .kind = kStaff, .format = kReading},
             {.name = "F4", .caption = "Kreska d", .kind = kStaff, .format = kReading},
             {.name = "F5", .caption = "Kąt V", .kind = kAngle, .visible = false},
             {"F1", "Kierunek Hz", kAngle},
             {"X", "X", kDist, true},
             {"Y", "Y", kDist, true},
             {"H", "H", kHeight, true}},
    .computeRow = Compute,
    .rowNumber = "Nr",
    .list = {{"N1", "Stanowisko"}, {"N2", "Nawiązanie"}, {"ID", "ID"}},
    .report = {{"Niwelacja punktów rozproszonych"},
               {""},
               {"Stanowisko:      $%5s  $X=%7s $Y=%7s $H=%s", {"N1", "X1", "Y1", "H1"}},
               {"Nawiązanie:      $%5s  $X=%7s $Y=%7s", {"N2", "X2", "Y2"}},
               {"Kierunek nawiązania %10s", {"F2"}},
               {.text = "Nawiązanie:      $%5s  $X=%7s $Y=%7s",
                .columns = {"N3", "X3", "Y3"},
                .when = HasSecondReference},
               {.text = "Kierunek nawiązania$%10s", .columns = {"F3"}, .when = HasSecondReference},
               {.text = "Odchyłka nawiązania$%10s", .columns = {"Odchylka"}, .when = HasSecondReference},
               {"Wysokość instrumentu$Hi = %5s", {"F1"}},
               kReportGrid},
    .draw = Draw,
};
const KnownWindow kThis = Known<TFNiwelRozpr>(kNiwelRozpr);

}  // namespace
}  // namespace fieldor
