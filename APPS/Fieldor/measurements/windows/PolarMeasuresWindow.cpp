// Known points as directions and distances from a station, to set them out.
#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/RowContents.h"
#include "APPS/Fieldor/core/tasks/windows/CopiedReadings.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/measurements/PolarMeasures.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/system/Random.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

using platform::Value;

// Of a row. The station keeps the height of its instrument in a column of the same name as the distances.
constexpr QStringView kDirection = u"F1", kDistance = u"F2", kVertical = u"F3", kStakedDirection = u"F4",
                      kStakedDistance = u"F5", kTargetHeight = u"F6";
constexpr QStringView kReferenceReading = u"F1", kInstrumentHeight = u"F2";

std::expected<OrientedStation, QString> StationOf(const TaskValues& task) {
    const auto station = task.Point(1), reference = task.Point(2);
    if (!station) return std::unexpected(u"Brak współrzędnych stanowiska "_s + PktNrOf(task.Text("N1")));
    if (!reference) return std::unexpected(u"Brak współrzędnych punktu nawiązania "_s + PktNrOf(task.Text("N2")));
    if (GroundDistXY(task.Setup(), station->X, station->Y, reference->X, reference->Y) == 0)
        return std::unexpected(u"Punkty osnowy pokrywają się"_s);
    return OrientedStation{{task.Text("N1"), station->X, station->Y, task.Height("H1")},
                           {task.Text("N2"), reference->X, reference->Y, task.Height("H2")},
                           task.AngleOrZero(kReferenceReading),
                           task.OrZero(kInstrumentHeight)};
}

std::expected<TaskOutcome, QString> Check(const TaskValues& task) {
    const auto from = StationOf(task);
    if (!from) return std::unexpected(from.error());
    return TaskOutcome{{"DNaw", GroundDistPkt(task.Setup(), from->station, from->reference)}};
}

std::optional<Punkt> PointOf(const TaskValues& row) {
    const auto at = row.Point();
    if (!at) return {};
    return Punkt{row.Text("Nr"), at->X, at->Y, row.Height("H")};
}

TaskOutcome SetOut(const TaskValues& header, const TaskValues& row) {
    const auto from = StationOf(header);
    const auto point = PointOf(row);
    if (!from || !point) return {{"F1", {}}, {"F2", {}}, {"F3", {}}};
    const PolarMeasures measures = MeasuresTo(row.Setup(), *from, *point, row.OrZero(kTargetHeight));
    // Where a height is not known, there is no vertical angle: a level sight would give the point one.
    std::optional<double> vertical;
    if (measures.elevation) vertical = ElevToVertAngle(row.Setup(), *measures.elevation);
    return {{"F1", RadToAngle(row.Setup(), measures.direction)}, {"F2", measures.distance}, {"F3", vertical}};
}

// The azimuth, and how far the staked point stands from where it belongs.
TaskOutcome Control(const TaskValues& header, const TaskValues& row) {
    const auto from = StationOf(header);
    const auto point = PointOf(row);
    if (!from || !point) return {};
    TaskOutcome outcome{{"Az", RadToAngle(row.Setup(), AzimuthPkt(from->station, *point))}};
    if (const auto distance = row.Number(kStakedDistance); distance && row.Number(kStakedDirection)) {
        const PointXY staked = MeasuredPoint(row.Setup(), *from, *row.AngleOf(kStakedDirection), *distance);
        const double dX = point->X - staked.X, dY = point->Y - staked.Y;
        outcome.insert(outcome.end(), {{"dX", dX}, {"dY", dY}, {"dP", std::hypot(dX, dY)}});
    }
    return outcome;
}

class TFKierunki : public TaskWindow {
public:
    TFKierunki(Session& session, QWidget* owner, const TaskDescription& what);
    void PasteReadings();
    void PrintAsTacheometry();
    void ExportToTacheometry();

protected:
    void MsNewRecord() override;
    void StartReadings() override;
    void ShowColumns() override;
    void WriteReport() override;

private:
    RowContents ReferenceRow(), RecordedRow();
    bool fAsTacheometry = false;
};

TFKierunki::TFKierunki(Session& session, QWidget* owner, const TaskDescription& what)
    : TaskWindow(session, owner, what) {
    findChild<QAction*>(u"Eksportdotachimetrii1"_s)->setEnabled(bool(KnownWindow::Find(u"TFPomiary"_s)));
}

void TFKierunki::MsNewRecord() {
    TaskWindow::MsNewRecord();
    Ms[kInstrumentHeight].Set((150 + platform::Random().Below(20)) / 100.0);
}

void TFKierunki::StartReadings() {
    if (Dt[kTargetHeight].IsNull()) Dt[kTargetHeight].Set(Ms[kInstrumentHeight].Get());
}

void TFKierunki::ShowColumns() {
    TaskWindow::ShowColumns();
    ShowInput("F2", IsOn("CB3D"));
}

// ";direction;distance;", as other windows copy it.
void TFKierunki::PasteReadings() {
    const QString text = CopiedReadings(Program(), Dt);
    if (text.isEmpty()) return;
    std::array<std::optional<double>, 2> values;
    for (int i : {0, 1}) {
        const QString part = text.section(u';', i + 1, i + 1).trimmed();
        values[i] = platform::ReadNumber(part, platform::DecimalMark::Either);
        if (!values[i]) throw platform::DataError(u"'%1' nie jest liczbą"_s.arg(part));
    }
    Dt[kStakedDirection].Set(values[0]);
    Dt[kStakedDistance].Set(values[1]);
    Dt.PostIfModified();
}

// --- reports

void TFKierunki::WriteReport() {
    Report& report = Program().Report();
    const Formats format = TaskFormat();
    const QString reading = format.FieldToStrAngle(Ms[kReferenceReading]);
    std::vector<platform::GridColumn> columns = Grid->ReportColumns();
    const auto addInstrumentHeight = [&] {
        report.ReportLineFmt(u"Wysokość instrumentu: %s", {format.FieldToStrH(Ms[kInstrumentHeight])});
    };
    if (!fAsTacheometry) {
        report.ReportLine(u"Obliczenie danych do wyniesienia punktów metodą biegunową"_s);
        ReportPoint(u"Stanowisko:      $%5s  $X=%10s $Y=%10s", 1);
        ReportPoint(u"Nawiązanie:      $%5s  $X=%10s $Y=%10s    D=%10s", 2, {format.FieldToStrDist(Ms[u"DNaw"])});
        report.ReportLineFmt(u"Odczyt limbusa na punkt nawiązania: %s", {reading});
        const auto isVerticalAngle = [](const platform::GridColumn& c) {
            return c.visible && c.field->Name() == kVertical;
        };
        if (std::ranges::any_of(columns, isVerticalAngle)) addInstrumentHeight();
        return report.ReportGrid(Dt, columns);
    }
    report.ReportLine(u"Obliczenie punktów pomierzonych metodą biegunową"_s);
    ReportPoint(u"Stanowisko:       %5s   X=%10s  Y=%10s H=%10s", 1, {format.FieldToStrH(Ms[u"H1"])});
    ReportPoint(u"Nawiązanie:       %5s   X=%10s  Y=%10s", 2);
    report.ReportLineFmt(u"Kierunek nawiązania: %s", {reading});
    addInstrumentHeight();
    const QStringList coordinates{u"X"_s, u"Y"_s, u"H"_s},
        heights{kVertical.toString(), kTargetHeight.toString(), u"H"_s};
    for (platform::GridColumn& column : columns) column.visible |= heights.contains(column.field->Name());
    std::ranges::stable_partition(
        columns, [&](const platform::GridColumn& column) { return !coordinates.contains(column.field->Name()); });
    report.ReportGrid(Dt, columns);
}

void TFKierunki::PrintAsTacheometry() {
    fAsTacheometry = true;
    const auto back = qScopeGuard([this] { fAsTacheometry = false; });
    SBPrintClick();
}

// --- as a recorded station

RowContents TFKierunki::ReferenceRow() {
    const TSetup setup = TaskSetup();
    const OrientedStation from = *StationOf(HeaderValues());
    RowContents row{{u"Nr"_s, PktNrOf(from.reference.Nr)},
                    {u"Nr1"_s, PktKodOf(from.reference.Nr)},
                    {u"F1"_s, HeaderValues().OrZero(kReferenceReading)},
                    {u"F2"_s, Ms[u"DNaw"].Get()}};
    double targetHeight = from.instrumentHeight;
    if (Dt.Count() > 0)
        Dt.Peek(0, [&] {
            row[u"F4"_s] = Dt[kTargetHeight].Get();
            targetHeight = Dt[kTargetHeight].Number().value_or(targetHeight);
        });
    if (const auto elevation = MeasuresTo(setup, from, from.reference, targetHeight).elevation)
        row[u"F3"_s] = ElevToVertAngle(setup, *elevation);
    return row;
}

RowContents TFKierunki::RecordedRow() {
    const QString nr = Dt[u"Nr"].Text();
    Punkt point{.kod = PktKodOf(nr)};
    Program().Points().FillPktCode(point, nr);
    return {{u"Nr"_s, PktNrOf(nr)},         {u"Nr1"_s, point.kod},          {u"F1"_s, Dt[kDirection].Get()},
            {u"F2"_s, Dt[kDistance].Get()}, {u"F3"_s, Dt[kVertical].Get()}, {u"F4"_s, Dt[kTargetHeight].Get()}};
}

void TFKierunki::ExportToTacheometry() {
    ComputeIfChanged();
    if (Refused()) return;
    std::vector<RowContents> rows;
    rows.push_back(ReferenceRow());
    ForEachRow([&] { rows.push_back(RecordedRow()); });
    platform::Database& job = Program().Database();
    const std::int64_t station = AddRow(job, u"MASTER"_s,
                                        {{u"Type"_s, u"STN"_s},
                                         {u"N1"_s, Ms[u"N1"].Get()},
                                         {u"X1"_s, Ms[u"X1"].Get()},
                                         {u"Y1"_s, Ms[u"Y1"].Get()},
                                         {u"H1"_s, 0.0},
                                         {u"DATA"_s, QDate::currentDate().toString(Qt::ISODate)},
                                         {u"F1"_s, Ms[kInstrumentHeight].Get()},
                                         {u"Typ1"_s, std::int64_t(1)}});  // level distances
    // Its angles stand in the unit of this task.
    KeepSetupWhereNone(job, TaskSetup(), station);
    for (RowContents& row : rows) {
        row[u"Master"_s] = station;
        AddRow(job, u"DETAIL"_s, row);
    }
    OpenFormByType(Program(), parentWidget(), u"STN"_s, station);
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& rows = window.Dt;
    const Formats format = window.TaskFormat();
    const auto from = StationOf(window.HeaderValues());
    if (!from) return;
    const Punkt& station = from->station;
    TaskSketch sketch(szkic, window.Ms);
    sketch.Line(1, 2);
    sketch.Point(1);
    sketch.Point(2);
    szkic.SetPen(Qt::DotLine);
    for (rows.First(); !rows.Eof(); rows.Next()) {
        const auto point = PointOf(window.RowValues());
        if (!point) continue;
        szkic.PktXY(rows[u"Nr"], rows[u"X"], rows[u"Y"], 0);
        szkic.Line(station.X, station.Y, point->X, point->Y, format.FieldToStrDist(rows[kDistance]));
        szkic.OpisKierunku(station.X, station.Y, point->X, point->Y, format.FieldToStrAngle(rows[kDirection]),
                           UnitOfAngles(window.TaskSetup()));
    }
    szkic.SetPen(Qt::SolidLine);
}

const TaskDescription kKierunki = {
    .window = "TFKierunki",
    .code = "MBI",
    .caption = "Miary biegunowe",
    .menu = "&Miary biegunowe",
    .header = {{"Osnowa",
                {{"N1", "Stanowisko", kPointXYH},
                 {"N2", "Pkt nawiązania", kPointXYH},
                 {"F1", "Odczyt limbusa na punkt nawiązania", kAngle},
                 {.name = "DNaw", .caption = "D naw.:", .readOnly = true, .computed = true, .format = "0.00"},
                 {"F2", "Wys. instr.", kOverPoint}},
                {{"CB3D", "3D", "", nullptr, {"F3", "F6"}}}}},
    .lines = {"N1 F2"},
    .compute = Check,
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
             {.name = "Az", .caption = "Azymut", .kind = kAngle, .computed = true},
             {"X", "X", kDist, true, 12},
             {"Y", "Y", kDist, true, 12},
             {"H", "H", kHeight, true, 9, false},
             {"F1", "Kierunek", kAngle, true},
             {"F2", "Odległość", kDist, true},
             {"F3", "Kąt V", kAngle},
             {"F6", "H celu", kOverPoint, false, 7},
             {"F4", "Kierunek pom.", kAngle, false, 13},
             {"F5", "Odległość pom.", kDist, false, 13},
             {.name = "dX", .caption = "dX", .width = 7, .computed = true},
             {.name = "dY", .caption = "dY", .width = 7, .computed = true},
             {.name = "dP", .caption = "dL", .width = 7, .computed = true}},
    .computeRow = SetOut,
    .rowNumber = "Nr",
    .rowsKnown = true,
    .deriveRow = Control,
    .inherit = {"F6"},
    .list = {{"N1", "Stanowisko"}, {"N2", "Nawiązanie"}},
    .buttons = {{"SBMas", "Z listy...", "Masowe przeliczenie punktów", Call<&TaskWindow::SBMas1Click>}},
    .menuItems = {{"Pokazazymut1", "Pokaż &azymut", "", nullptr, {"Az"}},
                  {"Pomiarkontrolny1", "&Pomiar kontrolny", "", nullptr, {"F4", "F5", "dX", "dY", "dP"}},
                  {"Wydrukjakztachimetrii1", "Wydruk jak z &tachimetrii", "", Call<&TFKierunki::PrintAsTacheometry>},
                  {"Eksportdotachimetrii1", "&Eksport do tachimetrii", "", Call<&TFKierunki::ExportToTacheometry>}},
    .rowItems = {{"Wklejdanetachimetryczne1", "Wklej dane tachimetryczne", "", Call<&TFKierunki::PasteReadings>}},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known<TFKierunki>(kKierunki);

}  // namespace
}  // namespace fieldor
