// Points by direction and distance from a station that one or two known points orient.
#include <QScopedValueRollback>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/AskNumber.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/ShownValue.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/stations/Orientation.h"
#include "APPS/Fieldor/stations/Pickets.h"
#include "APPS/Fieldor/stations/StationBook.h"
#include "APPS/Fieldor/stations/StationTexts.h"
#include "APPS/Fieldor/stations/windows/HeightDeviationDialog.h"
#include "APPS/Fieldor/stations/windows/StationRows.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/ui/BoundChoices.h"

namespace fieldor {

namespace book = station_book;

namespace {

using namespace tachymetry;

enum ReferenceNumber { kFirst, kSecond };

constexpr char kControl[] = "Danekontrolne1", kErrors[] = "Mpmhvisible";  // switches

// What stays for the run of the program. A new task starts with the kind of data of the one before.
struct TachimMemory {
    explicit TachimMemory(Session&) {}
    std::int64_t LastTahDataType = kSlope, LastTahWithoutH = 0;
};

std::expected<TaskOutcome, QString> Orient(const TaskValues& task) {
    const auto station = OrientHeader(task);
    if (!station) return std::unexpected(station.error());
    TaskOutcome outcome{{"d1", station->d1}, {"d2", station->d2}, {"Ori", station->Ori.Radians()}};
    if (station->difference) outcome.push_back({"VOri", RadToAngle(task.Setup(), *station->difference)});
    return outcome;
}

TargetReading ReadingOf(const TaskValues& header, const TaskValues& row) {
    const int kind = header.Choice(kDataKind);
    return {.isHorizontal = kind != kSlope,
            .isHeightDifference = kind == kHeightDifference,
            .direction = row.Number(book::kDirection),
            .distance = row.Number(book::kDistance),
            .vertical = row.Number(book::kVertical),
            .targetHeight = row.Number(book::kTargetHeight)};
}

TachStation StationOf(const TaskValues& header, Angle Ori) {
    const PointXY at = *header.Point(1);
    return {{header.Text(book::kStation), at.X, at.Y, header.Height(book::kH)},
            header.Number(book::kInstrumentHeight),
            Ori,
            {}};
}

class TFTachim : public TaskWindow {
public:
    TFTachim(Session& session, QWidget* owner, const TaskDescription& what);
    void SBNowyClick() override;
    void SBCalcClick() override;

    void Wyscelu1Click();
    void PasteRow() { PasteReadings(Program(), Dt, ReadingOf(HeaderValues(), RowValues()), true); }
    void Obliczktodpunktu1Click();
    void Obliczktdopunktu1Click();
    template <ReferenceNumber reference>
    void SBDHClick() {
        ShowDeviationData(reference);
    }

protected:
    void MsNewRecord() override;
    void DtNewRecord() override;
    void StartReadings() override;
    void DtBeforePost() override;
    void DtCalcFields() override;
    void GridEnter() override;
    void ShowColumns() override;
    TaskOutcome CalcRow(const TaskValues& header, const TaskValues& row) override;
    void WriteReport() override;

private:
    std::int64_t Kind() { return Ms[kDataKind].Integer(); }
    bool WithoutH() { return Ms[kWithoutHeights].Integer() == 1; }
    QString LargeDeviation();
    QString OtherInstrumentHeight();
    void RememberKind();
    QStringList NotReduced();
    void WarnOfSlopes();
    void WarnOfEmptyHeight(const TaskValues& header);
    Angle DirectionOfRow();
    void ShowDeviationData(ReferenceNumber reference);
    void ReportReference(ReferenceNumber reference);
    std::optional<double> HeightDeviation(const ReferenceColumns& columns, double distance);

    QLabel* LBVOri;
    QLabel* fMisclosure;
    std::unique_ptr<TDlgTachOdch> fDeviationData;
    QString NrKat1;
    Angle HzKat1;
    std::int64_t fToldSlopesOf = -1;               // the task whose slopes can't be reduced
    std::pair<std::int64_t, QString> fToldHeight;  // the task, and what it lacks
};

TFTachim::TFTachim(Session& session, QWidget* owner, const TaskDescription& what)
    : TaskWindow(session, owner, what),
      LBVOri(new QLabel),
      fMisclosure(new ShownValue(Ms, QStringLiteral("VOri"), ShownValue::Result)) {
    LBVOri->setObjectName(QStringLiteral("LBVOri"));
    QBoxLayout& line = AddLineAboveGrid();
    LBVOri->setMinimumHeight(fMisclosure->height());  // the grid stays where it is when the value comes
    line.addWidget(LBVOri);
    line.addWidget(fMisclosure);
    line.addStretch();

    Ms.AfterPost = [this] { RememberKind(); };
    WarnOf(
        session, Dt, book::kDirection, [](double v) { return v > 400; }, "Uwaga! Kąt większy od 400");
    WarnOf(
        session, Dt, book::kDistance, [](double v) { return v > 700 || v <= 0; },
        "Uwaga! Podejrzana wartość odległości");
    WarnOf(
        session, Dt, book::kTargetHeight, [](double v) { return v > 3; }, "Uwaga! Wysokość celu większa od 3 m");
    // As when it is counted from the horizon, and the options say from the zenith. A 0 gives no distance: see CalcRow.
    Dt[book::kVertical].OnValidate = [this](platform::Field& vertical) {
        if (Kind() == kHeightDifference || vertical.Number().value_or(0) == 0) return;
        if (std::abs(VertAngleToElev(TaskSetup(), *vertical.Number()).Gon()) > 80)
            Program().Mesg().msg(QStringLiteral("Uwaga! Celowa prawie pionowa, sprawdź kąt V"));
    };
}

// --- the header

void TFTachim::RememberKind() {
    auto& memory = Program().The<TachimMemory>();
    memory.LastTahDataType = Kind();
    memory.LastTahWithoutH = WithoutH();
}

void TFTachim::SBNowyClick() {
    RememberKind();
    TaskWindow::SBNowyClick();
}

void TFTachim::MsNewRecord() {
    TaskWindow::MsNewRecord();
    const auto& memory = Program().The<TachimMemory>();
    Ms[kDataKind].Set(int(memory.LastTahDataType));
    Ms[kWithoutHeights].Set(int(memory.LastTahWithoutH));
}

void TFTachim::ShowColumns() {
    if (Kind() < kSlope || Kind() > kHeightDifference) Ms[kDataKind].Set(int(WithoutH() ? kSlope : kHorizontal));
    const bool heights = !WithoutH(), differences = Kind() == kHeightDifference;
    const bool vertical = heights || Kind() == kSlope;  // also slopes are reduced by it
    fMisclosure->setVisible(!Ms[u"VOri"].IsNull());
    LBVOri->setText(Ms[u"VOri"].IsNull() ? QString() : QStringLiteral("Odchyłka nawiązania : "));
    ShowInput(book::kH, heights);
    ShowInput(book::kInstrumentHeight, heights);
    ShowInput(kDataKind, vertical);
    for (const char* button : {"SBDH1", "SBDH2"}) findChild<QWidget*>(QLatin1String(button))->setVisible(heights);

    // What coordinates say is shown where the measured distance goes. It is not stored: nobody has measured it.
    for (const ReferenceColumns& columns : kReferences)
        static_cast<QLineEdit&>(Input(columns.distance)).setPlaceholderText(Ms[columns.computedDistance].DisplayText());

    platform::DataGrid& grid = *Grid;
    grid[book::kDistance].title = Kind() == kSlope ? QStringLiteral("Odl.skoś.") : QStringLiteral("Odl.zred.");
    grid[book::kVertical].title = differences ? QStringLiteral("dH") : QStringLiteral("Kąt V");
    grid[book::kVertical].visible = vertical;
    grid[book::kTargetHeight].visible = grid[u"H"].visible = heights;
    grid[u"mh"].visible = IsOn(kErrors) && heights;
    Dt[book::kVertical].Tag = differences ? 2 : 1;
    for (const ReferenceColumns& columns : kReferences) Ms[columns.vertical].Tag = Dt[book::kVertical].Tag;
    if (fDeviationData) fDeviationData->VLabel->setText(differences ? QStringLiteral("dH") : QStringLiteral("kąt V"));
    TaskWindow::ShowColumns();
}

// --- rows

void TFTachim::DtNewRecord() {
    // A strange target height was told when it was typed.
    const QScopedValueRollback told(Dt[book::kTargetHeight].OnValidate, {});
    TaskWindow::DtNewRecord();
}

void TFTachim::StartReadings() {
    if (Kind() != kHeightDifference) Dt[book::kVertical].Set(ElevToVertAngle(TaskSetup(), Angle()));
}

// Of the known points from what was read towards them. A distance may have been typed as a slope.
QString TFTachim::LargeDeviation() {
    const TaskValues task = HeaderValues();
    for (const ReferenceColumns& columns : kReferences) {
        const QString digit = QString::number(columns.digit);
        const auto measured = task.Positive(columns.distance), H1 = Ms[book::kH].Number(),
                   H = Ms[u'H' + digit].Number();
        const double computed = Ms[columns.computedDistance].Number().value_or(0);
        const double slope = H1 && H ? std::hypot(computed, *H - *H1) : computed;
        if (computed > 0 && measured && (*measured < computed - kBlunder || *measured > slope + kBlunder))
            return QStringLiteral("Odległość do nawiązania %1 różni się od obliczonej ze współrzędnych o %2 m")
                .arg(PktNrOf(Ms[u'N' + digit].Text()),
                     Program().Format().FloatToStrDist(std::abs(*measured - computed)));
    }
    return DeviationOver(0.1, TaskFormat(), Ms);
}

// Where nothing marks a free station, its height is only right together with the height of the instrument that gave it.
QString TFTachim::OtherInstrumentHeight() {
    const TaskValues task = HeaderValues();
    const auto Hi = task.Number(book::kInstrumentHeight), H = task.Number(book::kH);
    if (WithoutH() || !Hi || !H) return {};
    platform::Query station(Program().Database(),
                            "select F3 from MASTER where Type = 'FS3' and N1 = :nr and abs(H1 - :H) < 0.0005 "
                            "order by ID desc");
    station.Bind("nr", PktNrOf(task.Text(book::kStation))).Bind("H", *H).Open();
    const double former = station.Eof() ? *Hi : station.Number(u"F3").value_or(0);
    if (std::abs(former - *Hi) < 0.0005) return {};
    const Formats& format = Program().Format();
    return QStringLiteral(
               "Wysokość stanowiska %1 obliczono dla wysokości instrumentu %2 m, a tutaj jest %3 m. Jeżeli instrument "
               "stał tam tylko raz, popraw błędną z nich: punkty mają fałszywe H")
        .arg(PktNrOf(task.Text(book::kStation)), format.FloatToStrH(former), format.FloatToStrH(*Hi));
}

void TFTachim::GridEnter() {
    Ms.PostIfModified();
    if (Refused()) return;
    if (const QString deviation = LargeDeviation(); !deviation.isEmpty()) Program().Mesg().warning(deviation);
    TellOnce("instrument", OtherInstrumentHeight());
}

// A reference may have been moved since.
void TFTachim::SBCalcClick() {
    const QScopedValueRollback told(fToldSlopesOf, Ms.Id());  // they are named below
    TaskWindow::SBCalcClick();
    if (ErrorMsg().isEmpty()) Program().Mesg().warning(kNotReduced, NotReduced());
    TellOnce("orientation", LargeDeviation(), !IsUnattended());
    TellOnce("instrument", OtherInstrumentHeight());
}

QStringList TFTachim::NotReduced() {
    platform::Query rows(Program().Database(),
                         "select Nr from DETAIL where Master = :task and F1 is not null and F2 > 0 and X is null");
    QStringList numbers;
    for (rows.Bind("task", Ms.Id()).Open(); !rows.Eof(); rows.Next()) numbers << PktNrOf(rows.Text(u"Nr"));
    return numbers;
}

void TFTachim::WarnOfSlopes() {
    if (std::exchange(fToldSlopesOf, Ms.Id()) == Ms.Id()) return;
    Program().Mesg().warning(
        QStringLiteral("Jest problem z redukcją odległości do poziomu - przestaw typ odległości na poziome lub "
                       "wprowadż poprawny kąt V"));
}

// Of the station, the instrument or the target, though others are known here.
void TFTachim::WarnOfEmptyHeight(const TaskValues& header) {
    if (!header.Number(book::kH) && !header.Number("H2") && !header.Number("H3")) return;
    const QString missing = !header.Number(book::kInstrumentHeight) ? QStringLiteral("wysokości instrumentu")
                            : !header.Number(book::kH)              ? QStringLiteral("H")
                                                                    : QStringLiteral("wysokości celu");
    const std::pair told(Ms.Id(), missing);
    if (std::exchange(fToldHeight, told) == told) return;
    Program().Mesg().warning(QStringLiteral("Stanowisko %1 nie ma %2: nie policzono wysokości")
                                 .arg(PktNrOf(header.Text(book::kStation)), missing));
}

TaskOutcome TFTachim::CalcRow(const TaskValues& header, const TaskValues& row) {
    const auto Ori = header.Number("Ori");
    const TargetReading reading = ReadingOf(header, row);
    if (!Ori || !reading.direction || !reading.distance) return {};
    const auto level = GetHorizontalDistance(row.Setup(), reading);
    const bool reduced = reading.isHorizontal || (reading.vertical && level >= 0.001);
    if (!reduced && *reading.distance > 0) WarnOfSlopes();
    if (!reduced || !level) return {{"X", {}}, {"Y", {}}, {"H", {}}};

    const TachStation station = StationOf(header, Angle::FromRadians(*Ori));
    const auto point = PointTowards(row.Setup(), station, *row.AngleOf(book::kDirection), reading);
    const bool height = point->HasHeight() && !WithoutH();
    const bool isMeasured = GivesHeight(row.Setup(), reading) && GetObservedHeightDifference(row.Setup(), reading);
    if (isMeasured && !height && !WithoutH()) WarnOfEmptyHeight(header);
    return {{"X", point->X}, {"Y", point->Y}, {"H", height ? std::optional(point->H) : std::nullopt}};
}

// The direction is taken as it was typed, whatever the face: stored tasks rely on that.
void TFTachim::DtBeforePost() {
    const bool isTyped = Dt.Modified();
    TaskWindow::DtBeforePost();
    if (isTyped && !Dt[u"X"].IsNull()) fToldSlopesOf = -1;  // the next one is another slip
    if (Dt[book::kDirection].IsNull() || Dt[book::kDistance].IsNull()) TellFormerCoordinates(Program(), Dt);
    if (isTyped && !WithoutH() && !IsUnattended()) TellFormerTargetHeights(Program(), Dt);
    // Rows take the height of the target from the one before, or lack it too.
    bool isLacking = Dt.state() == platform::Table::State::Insert && Dt[book::kTargetHeight].IsNull();
    if (isLacking && Dt.Count() > 0) Dt.Peek(Dt.Count() - 1, [&] { isLacking = Dt[book::kTargetHeight].IsNull(); });
    if (isLacking && !Dt[u"X"].IsNull() && Ms[book::kInstrumentHeight].Number() && !WithoutH())
        WarnOfEmptyHeight(HeaderValues());
    const auto vertical = Dt[book::kVertical].Number();
    if (Kind() == kHeightDifference || !vertical || !IsFaceTwo(TaskSetup(), *vertical)) return;
    Program().Mesg().log(
        QStringLiteral(
            "Punkt %1: kąt V z II położenia lunety, a kierunek Hz przyjęto tak, jak wpisano. Jeżeli i on jest "
            "z II położenia, odejmij od niego pół koła")
            .arg(PktNrOf(Dt[u"Nr"].Text())));
}

void TFTachim::DtCalcFields() {
    const TaskValues row = RowValues();
    if (IsOn(kControl)) {
        Punkt stored;
        if (!Program().Points().FindPkt(row.Text("Nr"), stored)) return;
        const auto X = row.Number("X"), Y = row.Number("Y");
        if (const auto at = HeaderValues().Point(1); at && X && Y && IsPlaced(row.Setup(), stored)) {
            Dt[u"Dx"].Set(*X - stored.X);
            Dt[u"Dy"].Set(*Y - stored.Y);
            Dt[u"Dl"].Set(DistXY(at->X, at->Y, *X, *Y) - DistXY(at->X, at->Y, stored.X, stored.Y));
        }
    }
    if (!row.Positive(book::kDistance)) return;
    const PicketErrors errors = ComputePicketErrors(row.Setup(), *row.Number(book::kDistance), 0);
    Dt[u"mp"].Set(errors.mp);
    if (row.Number("H")) Dt[u"mh"].Set(errors.mh);
}

void TFTachim::Wyscelu1Click() {
    const auto height = AskNumber(QStringLiteral("Wysokość lustra"),
                                  QStringLiteral("Podaj nową wysokość lustra wszystkich punktów stanowiska"));
    if (!height) return;
    platform::Field& targetHeight = Dt[book::kTargetHeight];
    TellReplacedValues(Program(), Dt, targetHeight.Name(), *height);
    const QScopedValueRollback warning(targetHeight.OnValidate);
    StoreAndTell([&] {
        ForEachRow([&] {
            if (targetHeight.Number() == height) return;
            targetHeight.SetDisplayText(platform::ToText(*height));
            targetHeight.OnValidate = {};  // a strange height is told once
            Dt.Post();
        });
    });
}

Angle TFTachim::DirectionOfRow() {
    return GetObservedDirection(TaskSetup(), ReadingOf(HeaderValues(), RowValues())).value_or(Angle());
}

void TFTachim::Obliczktodpunktu1Click() {
    NrKat1 = Dt[u"Nr"].Text();
    HzKat1 = DirectionOfRow();
}

void TFTachim::Obliczktdopunktu1Click() {
    const QString angle = TaskFormat().FloatToStrAngle(FullCircle(DirectionOfRow() - HzKat1));
    Program().Mesg().msg(
        platform::Format(u"Kąt między kierunkami %s i %s wynosi %s", {NrKat1, Dt[u"Nr"].Text(), angle}));
}

// --- height deviations of the references

void TFTachim::ShowDeviationData(ReferenceNumber reference) {
    if (!fDeviationData) fDeviationData = std::make_unique<TDlgTachOdch>(Ms);
    ShowColumns();
    fDeviationData->Show(reference + 1);
}

// What the known heights differ by more than was observed over that level distance.
std::optional<double> TFTachim::HeightDeviation(const ReferenceColumns& columns, double distance) {
    const TaskValues task = HeaderValues();
    const auto H = Ms[u'H' + QString::number(columns.digit)].Number(), stationH = task.Number(book::kH),
               Hi = task.Number(book::kInstrumentHeight);
    const auto targetHeight = platform::ReadNumber(task.Text(columns.targetHeight), platform::DecimalMark::Either);
    const auto dh = GetObservedHeightDifference(task.Setup(), {.isHorizontal = true,
                                                               .isHeightDifference = Kind() == kHeightDifference,
                                                               .distance = distance,
                                                               .vertical = task.Number(columns.vertical)});
    if (WithoutH() || !dh || !H || !stationH || !Hi || !targetHeight) return {};
    return *H - *stationH - (*Hi - *targetHeight + *dh);
}

// --- report

void TFTachim::ReportReference(ReferenceNumber reference) {
    const ReferenceColumns& columns = kReferences[reference];
    const Formats& format = Program().Format();
    const QString digit = QString::number(columns.digit);
    const auto measured = Ms[columns.distance].Number();
    const double computed = Ms[columns.computedDistance].Number().value_or(0);
    QString line = QStringLiteral("Nawiązanie") +
                   ReportFormat(u":$%5s  $X=%7s $Y=%7s ", {Ms[u'N' + digit].Text(), Ms[u'X' + digit].DisplayText(),
                                                           Ms[u'Y' + digit].DisplayText()});
    if (measured)
        line += platform::Format(u"D=%s Odchyłka md=%s ",
                                 {format.FloatToStrDist(*measured), format.FloatToStrDist(computed - *measured)});
    if (const auto deviation = HeightDeviation(columns, measured.value_or(computed)))
        line += platform::Format(u"dH=%5s", {format.FloatToStrH(*deviation)});
    Report& report = Program().Report();
    report.ReportLine(line);
    report.ReportLineFmt(u"Kierunek nawiązania %10s", {Ms[columns.direction].DisplayText()});
}

void TFTachim::WriteReport() {
    Report& report = Program().Report();
    const bool heights = !WithoutH();
    const auto text = [this](QStringView column) { return Ms[column].DisplayText(); };
    report.ReportLineFmt(
        u"Obliczenie współrzędnych punktów pomierzonych metodą %s (St. %s)",
        {heights ? QStringLiteral("tachimetryczną") : QStringLiteral("biegunową"), text(book::kStation)});
    report.ReportLine({});
    const QString height = heights ? platform::Format(u" $H=%7s", {text(book::kH)}) : QString();
    report.ReportLine(QStringLiteral("Stanowisko") +
                      ReportFormat(u":$%5s  $X=%7s $Y=%7s", {text(book::kStation), text(book::kX), text(book::kY)}) +
                      height);
    ReportReference(kFirst);
    if (HeaderValues().Point(3)) {
        ReportReference(kSecond);
        report.ReportLineFmt(u"Odchyłka nawiązania %10s", {text(u"VOri")});
    }
    if (heights && !Ms[book::kInstrumentHeight].IsNull())
        report.ReportLineFmt(u"Wysokość instrumentu Hi = %5s", {text(book::kInstrumentHeight)});
    ReportAssumedErrors(Program(), heights);
    report.ReportGrid(Dt, Grid->ReportColumns());
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    platform::Table &task = window.Ms, &rows = window.Dt;
    const auto value = [](platform::Table& row, QStringView column) { return row[column].Number().value_or(0); };
    const double X = value(task, book::kX), Y = value(task, book::kY);
    TaskSketch sketch(szkic, task);
    for (const ReferenceColumns& reference : kReferences) sketch.Line(1, reference.digit);
    if (!task[book::kX].IsNull()) szkic.Pkt(task[book::kStation].Text(), X, Y, value(task, book::kH), 1);
    for (const ReferenceColumns& reference : kReferences) sketch.Point(reference.digit);
    szkic.SetPen(Qt::DotLine);
    for (rows.First(); !rows.Eof(); rows.Next()) {
        if (rows[u"X"].IsNull()) continue;
        const double x = value(rows, u"X"), y = value(rows, u"Y");
        szkic.Pkt(rows[u"Nr"].Text(), x, y, value(rows, u"H"), 0);
        szkic.Line(X, Y, x, y, window.Program().Format().FieldToStrDist(rows[book::kDistance]));
        szkic.OpisKierunku(X, Y, x, y, rows[book::kDirection].DisplayText(), UnitOfAngles(window.TaskSetup()));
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
                 {"F1", "Wys. instr.", kOverPoint},
                 {"Typ2", "Bez H", kCheck},
                 {.name = "Typ1",
                  .caption = "Dane pomiarowe:",
                  .kind = kList,
                  .items = {"Odległość skośna + Kąt V", "Odległość pozioma + Kąt V", "Przewyższenie + Odl. Poz."}}}},
               {"Nawiązanie 1",
                {{"N2", "Numer", kPointXYH}, {"F2", "Kierunek", kAngle}, {"F4", "Odległość"}},
                {{"SBDH1", "dh", "Dane do obliczenia odchyłek wysokościowych nawiązań",
                  Call<&TFTachim::SBDHClick<kFirst>>}}},
               {"Nawiązanie 2",
                {{"N3", "Numer", kPointXYH}, {"F3", "Kierunek", kAngle}, {"F5", "Odległość"}},
                {{"SBDH2", "dh", "Dane do obliczenia odchyłek wysokościowych nawiązań",
                  Call<&TFTachim::SBDHClick<kSecond>>}}}},
    .lines = {"N1 F1 Typ2", "N2 F2 F4", "N3 F3 F5"},
    .starts = {"N1"},
    .stored = {{"X4"}, {"Y4"}, {"H4", "", kOverPoint}, {"Nr1"}},
    .computed = {{"Ori"}, {"VOri", "", kAngle}, {"d1"}, {"d2"}},
    .compute = Orient,
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
             {"F1", "Kier.Hz", kAngle},
             {"F2", "Odległ."},
             {"F3", "Kąt V", kAngle},
             {"F4", "Hcelu", kOverPoint, false, 7},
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
    .menuItems = {{kControl, "Dane &kontrolne", "", nullptr, {"Dx", "Dy", "Dl"}},
                  {"Wyscelu1", "Nowa wys. &celu", "", Call<&TFTachim::Wyscelu1Click>}},
    .rowItems = {{"Wklejdanetachimetryczne1", "Wklej dane tachimetryczne", "", Call<&TFTachim::PasteRow>},
                 {"Obliczktodpunktu1", "Oblicz kąt - od punktu", "", Call<&TFTachim::Obliczktodpunktu1Click>},
                 {"Obliczktdopunktu1", "Oblicz kąt - do punktu", "", Call<&TFTachim::Obliczktdopunktu1Click>},
                 {kErrors, "mp i mh widoczne", "", nullptr, {"mp"}, true}},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known<TFTachim>(kTachim);

}  // namespace
}  // namespace fieldor
