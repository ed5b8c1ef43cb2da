// Technical levelling: a line of staff readings in millimetres.
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/services/AskNumber.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/ChooseTask.h"
#include "APPS/Fieldor/levelling/windows/LevellingWindow.h"
#include "PLATFORM/system/Stepping.h"

namespace fieldor {
namespace {

using platform::Prompts;
using namespace line_task;
using namespace staff_row;

constexpr char kMillimetres[] = "0.000", kReading[] = "0000.";

constexpr QStringView kLength = u"F2";                    // of the line
constexpr QStringView kError = u"F6", kComment = u"NR2";  // of a row

StaffRow ReadStaffRow(const TaskValues& row) {
    return {row.Text(kPointNr), row.Number(kBack), row.Number(kSide), row.Number(kAhead)};
}

class TFNiwelTech : public LevellingWindow {
public:
    TFNiwelTech(Session& session, QWidget* owner, const TaskDescription& what) : LevellingWindow(session, owner, what) {
        for (const QStringView sight : {kBack, kSide, kAhead})
            Dt[sight].OnChange = [this](platform::Field&) {
                fTyped |= Grid->Editor() != nullptr;  // commands copy whole lines
            };
    }
    void Reverse();
    void Join();
    void AddConstant();
    void FromPoints();
    void CopyToPrecise();
    void AddSideSight();

protected:
    std::expected<LevelSights, RowFault> Sights() override;
    QString MisclosureText(double misclosure) override;
    std::vector<double> Corrections(int stations, double misclosure) override {
        return SpreadMisclosure(stations, misclosure, 3);
    }
    void WriteRow(const Line& line, int row) override;
    bool StoresHeights() const override { return IsOn("CBZapis"); }
    void StoreHeight() override;
    void DtBeforePost() override;
    TaskOutcome ReportValues() override;

private:
    std::vector<StaffRow> StaffRows() { return ReadRows(ReadStaffRow); }
    std::optional<int> MissingForwardSight(const std::vector<StaffStation>& stations);
    double Kilometres(int stations);
    std::optional<double> StationHeight();

    bool fTyped = false;               // a sight of the current row, since it was stored
    static inline QString fSidePoint;  // asked for last
};

// Without a length: 100 m for each station.
double TFNiwelTech::Kilometres(int stations) {
    const double length = Ms[kLength].Number().value_or(0);
    return (length > 0 ? length : stations * 100) / 1000;
}

QString TFNiwelTech::MisclosureText(double misclosure) {
    return platform::Format(u"Odchyłka = %0.3f\r\nOdchyłka dopuszczalna = %0.3f", {-misclosure, Allowed().value_or(0)},
                            Program().Format().Style());
}

void TFNiwelTech::WriteRow(const Line& line, int row) {
    LevellingWindow::WriteRow(line, row);
    Dt[kCorrection].Set(line.Correction(row));
    const std::optional<int> toKnownPoint = Ms[kEndHeight].IsNull() ? std::nullopt : std::optional(line.stations);
    const auto& sight = line.sights[row];
    const bool isBackAlone = !sight && !Dt[kBack].IsNull();  // to the start, or to the point of a row before
    if (isBackAlone && !IsNumberTyped()) ProposeNumber(row == 0 ? PktNrOf(Ms[kStart].Text()) : QString());
    Dt[kError].Set(sight ? std::optional(HeightError(sight->station, toKnownPoint)) : std::nullopt);
}

void TFNiwelTech::StoreHeight() {
    const QString nr = StoreRowHeight(), comment = Dt[kComment].Text();
    if (!comment.isEmpty()) Program().Points().SetPktField(nr, u"COMMENT", comment);
}

void TFNiwelTech::DtBeforePost() {
    const bool isTyped = std::exchange(fTyped, false);
    if (isTyped && !Dt[kAhead].IsNull() && !Dt[kSide].IsNull())
        Program().Mesg().warning(QStringLiteral("Nie można w tej samej linii wpisywać pomiaru w przód i w bok"));
    if (isTyped && Dt.Row() > 0 && !Dt[kBack].IsNull() && !Dt[kSide].IsNull())
        Program().Mesg().warning(
            QStringLiteral("Odczyt pośredni obok odczytu wstecz liczy się z poprzedniego stanowiska. Jeżeli jest z "
                           "tego samego, wpisz go w następnej linii"));
}

TaskOutcome TFNiwelTech::ReportValues() {
    double back = 0, ahead = 0;
    int stations = 0;
    for (const StaffRow& row : StaffRows()) {
        back += row.back.value_or(0);
        ahead += row.ahead.value_or(0);
        stations += row.ahead.has_value();
    }
    const double length = Kilometres(stations);
    return {{"L", length}, {"OdchDop", AllowedMisclosure(length)}, {"SumaWstecz", back}, {"SumaPrzod", ahead}};
}

void TFNiwelTech::Reverse() {
    const Ends line = ThisLine();
    const auto reversed = Reversed(StaffRows(), line.N1);
    if (!reversed) return ShowFault(reversed.error());
    OpenStaffLine({line.N2, line.N1, line.H2, line.H1}, *reversed);
}

// It ends where the last of them does; one that was interrupted may have its end in its first part.
void TFNiwelTech::Join() {
    Ends line = ThisLine();
    std::vector<StaffRow> joined;
    do {
        const std::vector<StaffRow> rows = StaffRows();
        joined.insert(joined.end(), rows.begin(), rows.end());
        if (const Ends part = ThisLine(); !part.N2.isEmpty()) line = {line.N1, part.N2, line.H1, part.H2};
    } while (ChooseTask(Program(), Ms, QStringLiteral("NWT"), fWhat.list) &&
             Prompts::The().AskYesNo(QStringLiteral("Dokleić?")));
    OpenStaffLine(line, joined);
}

void TFNiwelTech::AddConstant() {
    const auto constant =
        AskNumber(QStringLiteral("Zmiana wysokości celowej"), QStringLiteral("Podaj stałą"), QStringLiteral("0"));
    if (!constant) return;
    std::vector<StaffRow> rows = StaffRows();
    for (StaffRow& row : rows)
        for (auto* reading : {&row.back, &row.side, &row.ahead})
            if (*reading) **reading += *constant;
    OpenStaffLine(ThisLine(), rows);
}

void TFNiwelTech::FromPoints() {
    const std::vector<Punkt> points = ChoosePointsWithHeights();
    if (points.empty()) return;
    std::vector<StaffRow> rows;
    for (size_t i = 1; i < points.size(); ++i) AddMadeUpSights(rows, points[i].Nr, points[i].H - points[i - 1].H);
    const platform::KeptRow here(Dt);
    StartLine(points.front());
    for (const StaffRow& row : platform::Stepping(windowTitle(), rows)) AddStaffRow(Dt, row);
    EndLine(points.back());
}

std::expected<LevelSights, RowFault> TFNiwelTech::Sights() {
    const std::vector<StaffRow> rows = StaffRows();
    const auto stations = StationsOf(rows);
    if (const auto row = stations ? MissingForwardSight(*stations) : std::nullopt)
        return std::unexpected(RowFault{*row, QStringLiteral("Brak odczytu w przód")});
    return SightsOf(rows);
}

// The row of the first station without one that the user doesn't vouch for. A batch goes by the last answers.
std::optional<int> TFNiwelTech::MissingForwardSight(const std::vector<StaffStation>& stations) {
    constexpr char kVouchedFor[] = "sameBackPoint";
    const QString question = QStringLiteral(
        "Stanowisko z wiersza %1 nie ma odczytu w przód.\nCzy następny odczyt wstecz wykonano na ten sam punkt?");
    const bool isBatch = IsUnattended();
    const QVariantList before = State(kVouchedFor).toList();
    QVariantList vouched;
    std::optional<int> missing;
    for (const int row : StationsWithoutForwardSight(stations)) {
        if (!(isBatch ? before.contains(row) : Prompts::The().AskToLose(question.arg(row + 1)))) {
            missing = row;
            break;
        }
        vouched << row;
    }
    SetState(kVouchedFor, vouched.isEmpty() ? QVariant() : vouched);
    Ms.PostIfModified();
    return missing;
}

// There, what lies beside the line stands below its station.
void TFNiwelTech::CopyToPrecise() {
    const std::vector<StaffRow> rows = StaffRows();
    const auto stations = StationsOf(rows);
    if (!stations) return ShowFault(stations.error());
    std::vector<PreciseRow> precise;
    for (const StaffStation& station : *stations) {
        const StaffRow ahead = station.ahead < 0 ? StaffRow() : rows[station.ahead];
        if (ahead.ahead || !station.sides.empty())
            precise.push_back({.nr = ahead.nr, .back = station.back, .ahead = ahead.ahead});
        for (int row : station.sides) precise.push_back({.nr = rows[row].nr, .side = rows[row].side});
    }
    OpenPreciseLine(ThisLine(), 4, precise);
}

// Of the point on which the staff stands for the back sight of this row. Nothing: it was not computed.
std::optional<double> TFNiwelTech::StationHeight() {
    const auto start = Ms[kStartHeight].Number();
    if (!start || Dt.Row() == 0) return start;
    std::optional<double> height = start;
    bool reached = false;
    for (int row = Dt.Row(); row >= 0 && !reached; --row)
        Dt.Peek(row, [&] {
            reached = !Dt[kAhead].IsNull();
            if (reached) height = Dt[kPointHeight].Number();
        });
    return height;
}

void TFNiwelTech::AddSideSight() {
    Dt.PostIfModified();
    const auto back = Dt[kBack].Number(), height = StationHeight();
    if (!back || !height)
        return Program().Mesg().error(
            QStringLiteral("Musi być wyliczone H i wprowadzony pomiar wstecz na tym punkcie"));
    const auto nr =
        Prompts::The().Input(QStringLiteral("Dorabianie pomiaru do H"), QStringLiteral("Podaj nr punktu"), fSidePoint);
    if (!nr) return;
    fSidePoint = *nr;
    Punkt point;
    if (!Program().Points().FindPktAsk(*nr, point, CurrentRun())) return;
    if (!point.HasHeight()) return Program().Mesg().error(QStringLiteral("Punkt %1 nie ma wysokości").arg(point.Nr));
    if (Dt.Row() + 1 < Dt.Count()) {
        Dt.Next();
        TaskRowClipboard(Program()).InsertDetailRow(Dt);  // one of its own: the row is to be empty
    } else {
        Dt.Append();
    }
    Dt[kPointNr].Set(point.Nr);
    Dt[kSide].Set(*back - (point.H - *height) * 1000);
    Dt.Post();
}

const TaskDescription kNiwelTech = {
    .window = "TFNiwelTech",
    .code = "NWT",
    .caption = "Niwelacja Techniczna",
    .menu = "&Niwelacja",
    .header = {{"",
                {{.name = "N1", .caption = "Reper  pocz.", .kind = kBenchmark},
                 {.name = "H1", .caption = "H Pocz.", .format = kMillimetres},
                 {.name = "N2", .caption = "Reper końc.", .kind = kBenchmark},
                 {.name = "H2", .caption = "H Końc.", .format = kMillimetres},
                 {.name = "F1", .caption = "dH", .readOnly = true, .format = kMillimetres},
                 {.name = "dHt", .caption = "dHteoret.", .readOnly = true, .computed = true, .format = kMillimetres},
                 {.name = "F2", .caption = "Dł.ciągu (m)"}},
                {{"CBZapis", "Zapisuj obliczone H do bazy", "", nullptr, {}, true}}}},
    .starts = {"N1"},
    .computed = {{.name = "Odch", .format = kMillimetres},
                 {.name = "OdchDop", .format = kMillimetres},
                 {.name = "L", .format = "0.00"},
                 {.name = "SumaPrzod", .format = "0."},
                 {.name = "SumaWstecz", .format = "0."}},
    .compute = ExcessDifference,
    .rows =
        {{.name = "F1", .caption = "Wstecz", .kind = kStaff, .width = 8, .format = kReading},
         {.name = "F3", .caption = "Pośredni", .kind = kStaff, .width = 8, .format = kReading},
         {.name = "F2", .caption = "W przód", .kind = kStaff, .width = 8, .format = kReading},
         {.name = "F4", .caption = "dH", .readOnly = true, .width = 8, .format = kMillimetres},
         {.name = "H", .caption = "H", .readOnly = true, .format = kMillimetres},
         {.name = "Hcm", .caption = "H do cm.", .kind = kHeight, .visible = false, .computed = true},
         {.name = "Nr1", .caption = "Nr", .kind = kNumber},
         {.name = "F5", .caption = "Poprawka", .readOnly = true, .width = 8, .visible = false, .format = kMillimetres},
         {.name = "F6", .caption = "mh", .readOnly = true, .width = 8, .format = kMillimetres},
         {.name = "NR2", .caption = "Komentarz", .kind = kText, .width = 20}},
    .rowNumber = "Nr1",
    .deriveRow = [](const TaskValues&, const TaskValues& row) -> TaskOutcome {
        return {{"Hcm", row.Number("H")}};
    },
    .list = {{"N1", "Reper 1"}, {"N2", "Reper 2"}, {"ID", "ID"}},
    .menuItems = {{"Poprawki1", "&Pokaż poprawki", "", nullptr, {"F5"}},
                  {"Hcm1", "Pokaż H do centymetrów", "", nullptr, {"Hcm"}},
                  {"Odwrotny1", "&Utwórz ciąg odwrotny", "", Call<&TFNiwelTech::Reverse>},
                  {"XYH1", "Utwórz ciąg z punktów XYH", "", Call<&TFNiwelTech::FromPoints>},
                  {"Sklej1", "Sklej &2 ciągi", "", Call<&TFNiwelTech::Join>},
                  {"Stala1", "&Dodaj stałą do każdego odczytu", "", Call<&TFNiwelTech::AddConstant>},
                  {"Precyzyjnej1", "Kopiuj do niw. precyzyjnej", "", Call<&TFNiwelTech::CopyToPrecise>}},
    .rowItems = {{"Posredni1", "Dorób pomiar pośredni", "", Call<&TFNiwelTech::AddSideSight>}},
    .report = {{"Niwelacja geometryczna (%s %s)", {"N1", "N2"}},
               {""},
               {"Reper początkowy$%s H = %s ", {"N1", "H1"}},
               {.text = "Reper końcowy   $%s H = %s ", .columns = {"N2", "H2"}, .when = HasEnd},
               {""},
               {.text = "dHteoretyczne$%s m", .columns = {"dHt"}, .when = IsClosed},
               {"dH z pomiaru  $%s m", {"F1"}},
               {.text = "Odchyłka      $%s m", .columns = {"Odch"}, .when = IsClosed},
               {"Odchyłka dop. %s m (w.g. wzoru 0.04*V(L)) L=%s km)", {"OdchDop", "L"}},
               kReportGrid,
               {"Suma pomiarów: w przód: %s ; wstecz: %s ", {"SumaPrzod", "SumaWstecz"}},
               {" "}},
};
const KnownWindow kThis = Known<TFNiwelTech>(kNiwelTech);

}  // namespace
}  // namespace fieldor
