// Points by direction and distance from a station that one or two known points orient.
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/levelling/stations/Orientation.h"
#include "APPS/Fieldor/levelling/stations/StationTexts.h"
#include "APPS/Fieldor/measurements/stations/DlgTachOdch.h"
#include "APPS/Fieldor/measurements/stations/Parts.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/BoundChoices.h"

namespace fieldor {
namespace {

enum DataKind { kSlope = 0, kHorizontal = 1, kHeightDifference = 2 };  // the column Typ1
enum ReferenceNumber { kFirst, kSecond };

// Of the task stored last: the next one starts with it.
struct LastTachim {
    explicit LastTachim(Session&) {}
    std::int64_t dataKind = kSlope, withoutH = 0;
    bool warned = false;  // of slopes that can't be reduced
};

std::expected<TaskOutcome, QString> Orient(const TaskValues& task) {
    const auto station = OrientHeader(task);
    if (!station) return std::unexpected(station.error());
    TaskOutcome outcome{{"d1", station->d1}, {"d2", station->d2}, {"Ori", station->Ori.Radians()}};
    if (station->difference) outcome.push_back({"VOri", RadToAngle(task.Setup(), *station->difference)});
    return outcome;
}

TargetReading ReadingOf(const TaskValues& header, const TaskValues& row) {
    const int kind = int(header.OrZero("Typ1"));
    return {.isHorizontal = kind != kSlope,
            .isHeightDifference = kind == kHeightDifference,
            .direction = row.Number("F1"),
            .distance = row.Number("F2"),
            .vertical = row.Number("F3"),
            .targetHeight = row.Number("F4")};
}

TachStation StationOf(const TaskValues& header, Angle Ori) {
    const PointXY at = *header.Point(1);
    return {{header.Text("N1"), at.X, at.Y, header.OrZero("H1")}, header.OrZero("F1"), Ori, {}};
}

TaskOutcome Errors(const TaskValues&, const TaskValues& row) {
    const double d = row.OrZero("F2");
    if (d <= 0) return {};
    const PicketErrors errors = ComputePicketErrors(row.Setup(), d, 0);
    return {{"mp", errors.mp}, {"mh", errors.mh}};
}

class TFTachim : public TaskWindow {
public:
    TFTachim(Session& session, QWidget* owner, const TaskDescription& what);
    void FormCreate() override;

    void ShowColumns();
    void ShowControl();
    void AskForSignalHeight();
    void AngleFrom();
    void AngleTo();
    template <ReferenceNumber reference>
    void ShowDeviationData() {
        ShowDeviationData(reference);
    }

protected:
    void MsNewRecord() override;
    void DtNewRecord() override;
    void GridEnter() override;
    TaskOutcome CalcRow(const TaskValues& header, const TaskValues& row) override;
    void WriteReport() override;

private:
    std::int64_t Kind() { return Ms[u"Typ1"].Integer(); }
    bool WithoutH() { return Ms[u"Typ2"].Integer() == 1; }
    void ProposeDistances();
    void WarnOfSlopes();
    void DeriveRow();
    void ShowDeviationData(ReferenceNumber reference);
    void ReportReference(ReferenceNumber reference);
    std::optional<double> HeightDeviation(const ReferenceColumns& columns, double distance);

    QLabel* LBVOri;
    QAction *fControl, *fErrors;
    std::unique_ptr<TDlgTachOdch> fDeviationData;
    std::optional<std::array<std::int64_t, 4>> fShown;
    QString NrKat1;
    Angle HzKat1;
};

TFTachim::TFTachim(Session& session, QWidget* owner, const TaskDescription& what) : TaskWindow(session, owner, what) {
    for (const char* column : {"X4", "Y4", "H4", "Nr1"}) Ms.Stored(QString::fromLatin1(column));
    Ms[u"H4"].Tag = 2;

    LBVOri = new QLabel;
    LBVOri->setObjectName(QStringLiteral("LBVOri"));
    auto* value = new platform::BoundLabel(Ms, QStringLiteral("VOri"));
    auto* line = new QHBoxLayout;
    line->addWidget(LBVOri);
    line->addWidget(value);
    line->addStretch();
    auto* all = static_cast<QVBoxLayout*>(layout());
    all->insertLayout(all->indexOf(Grid), line);

    fControl = &MakeSwitch(*this, "Danekontrolne1", false);
    fErrors = &MakeSwitch(*this, "Mpmhvisible", true);

    Ms.AfterPost = [this] {
        auto& last = Program().The<LastTachim>();
        last.dataKind = Kind();
        last.withoutH = WithoutH();
    };
    Ms.DataChange = [this] { ShowColumns(); };
    Dt.CalcFields = [this] { DeriveRow(); };
    WarnOf(
        session, Dt, "F1", [](double v) { return v > 400; }, "Uwaga! Kąt większy od 400");
    WarnOf(
        session, Dt, "F2", [](double v) { return v > 700 || v <= 0; }, "Uwaga! Podejrzana wartość odległości");
    WarnOf(
        session, Dt, "F4", [](double v) { return v > 3; }, "Uwaga! Wysokość celu większa od 3 m");
}

void TFTachim::FormCreate() {
    TaskWindow::FormCreate();
    ShowColumns();
}

// --- what the data are of, and what is shown of them

void TFTachim::MsNewRecord() {
    TaskWindow::MsNewRecord();
    const auto& last = Program().The<LastTachim>();
    Ms[u"Typ1"].Set(int(last.dataKind));
    Ms[u"Typ2"].Set(int(last.withoutH));
}

// Behind the empty edits: a distance counts as measured only when it was typed.
void TFTachim::ProposeDistances() {
    for (const ReferenceColumns& columns : kTachReferences) {
        const QString computed = Program().Format().FieldToStrDist(Ms[QString::fromLatin1(columns.computedDistance)]);
        findChild<QLineEdit*>(QStringLiteral("Edit") + QString::fromLatin1(columns.distance))
            ->setPlaceholderText(computed);
    }
}

void TFTachim::ShowColumns() {
    ProposeDistances();
    const std::array<std::int64_t, 4> now{Kind(), WithoutH(), fControl->isChecked(), fErrors->isChecked()};
    const bool deviation = Ms.IsOpen() && !Ms[u"VOri"].IsNull();
    LBVOri->setText(deviation ? QStringLiteral("Odchyłka nawiązania : ") : QString());
    if (fShown == now) return;
    fShown = now;
    const bool heights = !WithoutH(), differences = Kind() == kHeightDifference;
    const bool vertical = heights || Kind() == kSlope;  // also slopes are reduced by it
    ShowInput(*this, "H1", heights);
    ShowInput(*this, "F1", heights);
    ShowInput(*this, "Typ1", vertical);
    for (const char* button : {"SBDH1", "SBDH2"}) findChild<QWidget*>(QLatin1String(button))->setVisible(heights);

    platform::DataGrid& grid = *Grid;
    grid[u"F2"].title = Kind() == kSlope ? QStringLiteral("Odl.skoś.") : QStringLiteral("Odl.zred.");
    grid[u"F3"].title = differences ? QStringLiteral("dH") : QStringLiteral("Kąt V");
    grid[u"F3"].visible = vertical;
    grid[u"F4"].visible = grid[u"H"].visible = heights;
    grid[u"mp"].visible = fErrors->isChecked();
    grid[u"mh"].visible = fErrors->isChecked() && heights;
    for (const char* column : {"Dx", "Dy", "Dl"}) grid[QString::fromLatin1(column)].visible = fControl->isChecked();
    Dt[u"F3"].Tag = Ms[u"X4"].Tag = Ms[u"Y4"].Tag = differences ? 2 : 1;
    if (fDeviationData) fDeviationData->VLabel->setText(grid[u"F3"].title);
    grid.Redraw();
}

void TFTachim::ShowControl() {
    ShowColumns();
    Dt.Refresh();
}

// --- rows

void TFTachim::DtNewRecord() {
    TaskWindow::DtNewRecord();
    if (Kind() != kHeightDifference) Dt[u"F3"].Set(ElevToVertAngle(Program().Setup(), Angle()));
}

void TFTachim::GridEnter() {
    Ms.PostIfModified();
    if (Refused()) return;
    const auto deviation = Ms[u"VOri"].Number();
    if (deviation && std::abs(*deviation) >= 0.1)
        Program().Mesg().warning(QStringLiteral("Za duża odchyłka orientacji") +
                                 platform::Format(u" :%10s", {Program().Format().FloatToStrAngle(*deviation)}));
}

void TFTachim::WarnOfSlopes() {
    if (std::exchange(Program().The<LastTachim>().warned, true)) return;
    Program().Mesg().warning(
        QStringLiteral("Jest problem z redukcją odległości do poziomu - przestaw typ odległości na poziome lub "
                       "wprowadż poprawny kąt V"));
}

TaskOutcome TFTachim::CalcRow(const TaskValues& header, const TaskValues& row) {
    const auto Ori = header.Number("Ori");
    const TargetReading reading = ReadingOf(header, row);
    if (!Ori || !reading.direction || !reading.distance) return {};
    const auto level = GetHorizontalDistance(row.Setup(), reading);
    const bool reduced = reading.isHorizontal || (reading.vertical && level && *level >= 0.001);
    if (!reduced) WarnOfSlopes();
    if (!reduced || !level) return {{"X", {}}, {"Y", {}}, {"H", {}}};

    const TachStation station = StationOf(header, Angle::FromRadians(*Ori));
    const auto point = PointTowards(row.Setup(), station, row.AngleOf("F1"), reading);
    const bool height = point->HasHeight() && header.Number("F1") && !WithoutH();
    return {{"X", point->X}, {"Y", point->Y}, {"H", height ? std::optional(point->H) : std::nullopt}};
}

void TFTachim::DeriveRow() {
    const TSetup& setup = Program().Setup();
    for (const auto& [column, value] : Errors(TaskValues(Ms, setup), TaskValues(Dt, setup)))
        Dt[QString::fromLatin1(column)].Set(value);
    const auto X = Dt[u"X"].Number(), Y = Dt[u"Y"].Number();
    const auto station = TaskValues(Ms, setup).Point(1);
    Punkt stored;
    if (!fControl->isChecked() || !X || !Y || !station) return;
    if (!Program().Points().FindPkt(Dt[u"Nr"].Text(), stored) || !stored.HasPosition()) return;
    Dt[u"Dx"].Set(*X - stored.X);
    Dt[u"Dy"].Set(*Y - stored.Y);
    Dt[u"Dl"].Set(DistXY(station->X, station->Y, *X, *Y) - DistXY(station->X, station->Y, stored.X, stored.Y));
}

void TFTachim::AskForSignalHeight() {
    const auto typed =
        platform::Prompts::The().Input(QStringLiteral("Wysokość lustra"), QStringLiteral("Podaj nową wysokość lustra"));
    if (!typed) return;
    ForEachRow([&] {
        Dt[u"F4"].SetDisplayText(*typed);
        Dt.PostIfModified();
    });
}

void TFTachim::AngleFrom() {
    NrKat1 = Dt[u"Nr"].Text();
    HzKat1 = TaskValues(Dt, Program().Setup()).AngleOf("F1");
}

void TFTachim::AngleTo() {
    const Angle angle = FullCircle(TaskValues(Dt, Program().Setup()).AngleOf("F1") - HzKat1);
    const QString shown = Program().Format().FloatToStrAngle(RadToAngle(Program().Setup(), angle));
    Program().Mesg().msg(
        platform::Format(u"Kąt między kierunkami %s i %s wynosi %s", {NrKat1, Dt[u"Nr"].Text(), shown}));
}

// --- height deviations of the references

void TFTachim::ShowDeviationData(ReferenceNumber reference) {
    if (!fDeviationData) {
        fDeviationData = std::make_unique<TDlgTachOdch>(Ms);
        fDeviationData->VLabel->setText((*Grid)[u"F3"].title);
    }
    fDeviationData->Show(reference + 1);
}

// What the known heights differ by more than was observed over that level distance.
std::optional<double> TFTachim::HeightDeviation(const ReferenceColumns& columns, double distance) {
    const TaskValues task(Ms, Program().Setup());
    const auto H = Ms[u'H' + QString::number(columns.digit)].Number(), stationH = task.Number("H1");
    const auto signal = platform::ReadNumber(task.Text(columns.signal), platform::DecimalMark::Either);
    const auto dh = GetObservedHeightDifference(task.Setup(), {.isHorizontal = true,
                                                               .isHeightDifference = Kind() == kHeightDifference,
                                                               .distance = distance,
                                                               .vertical = task.Number(columns.vertical)});
    if (WithoutH() || !dh || !signal || !H || !stationH) return {};
    return *H - *stationH - (task.OrZero("F1") - *signal + *dh);
}

// --- report

void TFTachim::ReportReference(ReferenceNumber reference) {
    const ReferenceColumns& columns = kTachReferences[reference];
    const Formats& format = Program().Format();
    const QString digit = QString::number(columns.digit);
    const auto measured = Ms[QString::fromLatin1(columns.distance)].Number();
    const double computed = Ms[QString::fromLatin1(columns.computedDistance)].Number().value_or(0);
    QString line = QStringLiteral("Nawiązanie") +
                   platform::Format(u":$%5s  $X=%7s $Y=%7s ", {Ms[u'N' + digit].Text(), Ms[u'X' + digit].DisplayText(),
                                                               Ms[u'Y' + digit].DisplayText()});
    if (measured)
        line += platform::Format(u"D=%s Odchyłka md=%s ",
                                 {format.FloatToStrDist(*measured), format.FloatToStrDist(computed - *measured)});
    if (const auto deviation = HeightDeviation(columns, measured.value_or(computed)))
        line += platform::Format(u"dH=%5s", {format.FloatToStrH(*deviation)});
    Report& report = Program().Report();
    report.ReportLine(line);
    report.ReportLineFmt(u"Kierunek nawiązania %10s", {Ms[QString::fromLatin1(columns.direction)].DisplayText()});
}

void TFTachim::WriteReport() {
    Report& report = Program().Report();
    const bool heights = !WithoutH();
    const auto text = [this](QStringView column) { return Ms[column].DisplayText(); };
    report.ReportLine(QStringLiteral("Obliczenie współrzędnych punktów pomierzonych metodą %1 (St. %2)")
                          .arg(heights ? QStringLiteral("tachimetryczną") : QStringLiteral("biegunową"), text(u"N1")));
    report.ReportLine({});
    const QString height = heights ? platform::Format(u" $H=%7s", {text(u"H1")}) : QString();
    report.ReportLine(QStringLiteral("Stanowisko") +
                      platform::Format(u":$%5s  $X=%7s $Y=%7s", {text(u"N1"), text(u"X1"), text(u"Y1")}) + height);
    ReportReference(kFirst);
    if (!Ms[u"X3"].IsNull()) {
        ReportReference(kSecond);
        report.ReportLineFmt(u"Odchyłka nawiązania %10s", {text(u"VOri")});
    }
    if (heights && !Ms[u"F1"].IsNull()) report.ReportLineFmt(u"Wysokość instrumentu Hi = %5s", {text(u"F1")});
    ReportAssumedErrors(Program(), heights);
    report.ReportGrid(Dt, Grid->ReportColumns());
}

void Draw(SketchCalls& szkic, TaskWindow& window) {
    platform::Table &task = window.Ms, &rows = window.Dt;
    const auto value = [](platform::Table& row, QStringView column) { return row[column].Number().value_or(0); };
    const double X = value(task, u"X1"), Y = value(task, u"Y1");
    szkic.LineXY(task[u"X1"], task[u"Y1"], task[u"X2"], task[u"Y2"]);
    szkic.LineXY(task[u"X1"], task[u"Y1"], task[u"X3"], task[u"Y3"]);
    if (!task[u"X1"].IsNull()) szkic.Pkt(task[u"N1"].Text(), X, Y, value(task, u"H1"), 1);
    szkic.PktXY(task[u"N2"], task[u"X2"], task[u"Y2"], 1);
    szkic.PktXY(task[u"N3"], task[u"X3"], task[u"Y3"], 1);
    szkic.SetPen(Qt::DotLine);
    for (rows.First(); !rows.Eof(); rows.Next()) {
        if (rows[u"X"].IsNull()) continue;
        const double x = value(rows, u"X"), y = value(rows, u"Y");
        szkic.Pkt(rows[u"Nr"].Text(), x, y, value(rows, u"H"), 0);
        szkic.Line(X, Y, x, y, window.Program().Format().FieldToStrDist(rows[u"F2"]));
        szkic.OpisKierunku(X, Y, x, y, window.Program().Format().FieldToStrAngle(rows[u"F1"]));
    }
    szkic.SetPen(Qt::SolidLine);
}

const TaskDescription kTachim = {
    .window = "TFTachim",
    .code = "TAH",
    .caption = "Tachimetria",
    .menu = "&Tachimetria",
    .header = {{"Stanowisko",
                {{"N1", "Numer", kPointXYH},
                 {"F1", "Wys. instr.", kHeight},
                 {"Typ2", "Bez H", kCheck},
                 {.name = "Typ1",
                  .caption = "Dane pomiarowe:",
                  .kind = kList,
                  .items = {"Odległość skośna + Kąt V", "Odległość pozioma + Kąt V", "Przewyższenie + Odl. Poz."}}}},
               {"Nawiązanie 1",
                {{"N2", "Numer", kPointXYH}, {"F2", "Kierunek", kAngle}, {"F4", "Odległość"}},
                {{"SBDH1", "dh", "Dane do obliczenia odchyłek wysokościowych nawiązań",
                  Call<&TFTachim::ShowDeviationData<kFirst>>}}},
               {"Nawiązanie 2",
                {{"N3", "Numer", kPointXYH}, {"F3", "Kierunek", kAngle}, {"F5", "Odległość"}},
                {{"SBDH2", "dh", "Dane do obliczenia odchyłek wysokościowych nawiązań",
                  Call<&TFTachim::ShowDeviationData<kSecond>>}}}},
    .computed = {{"Ori"}, {"VOri", "", kAngle}, {"d1"}, {"d2"}},
    .compute = Orient,
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
             {"F1", "Kier.Hz", kAngle},
             {"F2", "Odległ."},
             {"F3", "Kąt V", kAngle},
             {"F4", "Hcelu", kHeight, false, 7},
             {"X", "X", kDist, true, 12},
             {"Y", "Y", kDist, true, 12},
             {"H", "H", kHeight, true, 9},
             {.name = "mp", .caption = "mp", .width = 6, .computed = true},
             {.name = "mh", .caption = "mh", .kind = kHeight, .width = 6, .computed = true},
             {.name = "Dx", .caption = "Dx", .width = 7, .visible = false, .computed = true},
             {.name = "Dy", .caption = "Dy", .width = 7, .visible = false, .computed = true},
             {.name = "Dl", .caption = "Dl", .width = 7, .visible = false, .computed = true}},
    .rowNumber = "Nr",
    .rowPoint = TaskResult{"Nr", "", "X", "Y", "H", "mp", "mh"},
    .inherit = {"F4"},
    .list = {{"N1", "Stanowisko"}, {"N2", "Nawiązanie"}},
    .menuItems = {{"Danekontrolne1", "Dane &kontrolne", "", Call<&TFTachim::ShowControl>},
                  {"Wyscelu1", "Nowa wys. &celu", "", Call<&TFTachim::AskForSignalHeight>}},
    .rowItems = {{"Wklejdanetachimetryczne1", "Wklej dane tachimetryczne", "",
                  [](TaskWindow& window) { PasteReadings(window.Dt); }},
                 {"Obliczktodpunktu1", "Oblicz kąt - od punktu", "", Call<&TFTachim::AngleFrom>},
                 {"Obliczktdopunktu1", "Oblicz kąt - do punktu", "", Call<&TFTachim::AngleTo>},
                 {"Mpmhvisible", "mp i mh widoczne", "", Call<&TFTachim::ShowColumns>}},
    .draw = Draw,
};
const KnownWindow kThis = Known<TFTachim>(kTachim);

}  // namespace
}  // namespace fieldor
