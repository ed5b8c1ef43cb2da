// Precise levelling: each station is read in two series.
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/geometry/Misclosure.h"
#include "APPS/Fieldor/core/services/AskNumber.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/levelling/windows/LevellingWindow.h"
#include "PLATFORM/ui/Controls.h"

namespace fieldor {
namespace {

using namespace Qt::StringLiterals;
using namespace line_task;
using namespace precise_row;
using platform::Prompts;

constexpr char kReading[] = "0.", kAsTyped[] = "";
constexpr int kFinest = 1;  // 0.005 mm

constexpr QStringView kBackLength = u"Y", kAheadLength = u"NR2";  // of a row

PreciseRow ReadPreciseRow(const TaskValues& row) {
    return {row.Text(kPointNr), row.Number(kBack),   row.Number(kAhead), row.Number(kSide),
            row.Number(kBack2), row.Number(kAhead2), row.Number(kSide2)};
}

std::optional<double> UnitsIn(const TaskValues& header) { return UnitsPerMetre(header.Number(kResolution)); }

class TFNiwelPrec : public LevellingWindow {
public:
    TFNiwelPrec(Session& session, QWidget* owner, const TaskDescription& what) : LevellingWindow(session, owner, what) {
        platform::SetHint(&Input("TYP1"), QString::fromUtf8(kResolutionHint));
        for (const QStringView reading : {kBack, kAhead, kBack2, kAhead2})
            Dt[reading].OnChange = [this](platform::Field&) {
                fRead = true;
                fTyped |= Grid->Editor() != nullptr;
            };
    }
    void SBCalcClick() override;
    void MakeUpHeights();
    void MakeUpSecondSeries();
    void SwapSeries();
    void CopyToStaff();
    void ExportDifferences();

protected:
    std::expected<LevelSights, RowFault> Sights() override { return SightsOf(PreciseRows(), NeedUnits()); }
    void DtNewRecord() override;
    void DtBeforePost() override;
    void GridColExit() override;
    TaskOutcome ReportValues() override;

private:
    std::vector<PreciseRow> PreciseRows() { return ReadRows(ReadPreciseRow); }
    void WarnOfSeries(const std::vector<PreciseRow>& rows);
    void CompareSeries(const PreciseRow& row);

    bool fRead = false;   // a reading has changed since the difference was computed
    bool fTyped = false;  // by the user, since the series were compared
};

void TFNiwelPrec::SBCalcClick() {
    TakeMissingHeights();
    const std::vector<PreciseRow> rows = PreciseRows();
    if (const QString start = PktNrOf(Ms[kStart].Text());
        !rows.empty() && !start.isEmpty() && PktNrOf(rows.front().nr) == start)
        Program().Mesg().warning(
            u"W kolumnie Nr wpisujemy numer punktu \"w przód\", w pierwszej linijce nie może być numeru reperu początkowego"_s);
    WarnOfSeries(rows);
    LevellingWindow::SBCalcClick();
}

void TFNiwelPrec::WarnOfSeries(const std::vector<PreciseRow>& rows) {
    const auto units = UnitsIn(HeaderValues());
    if (!units) return;
    const auto differences = SeriesDifferences(rows, *units);
    QStringList apart;
    for (size_t i = 0; i < rows.size(); ++i)
        if (std::abs(differences[i].value_or(0)) > kBlunder) apart << WithDifference(rows[i].nr, *differences[i]);
    Program().Mesg().warning(u"Pomiary I i II różnią się do punktów", apart);
}

void TFNiwelPrec::DtNewRecord() {
    if (!fLastNr.isEmpty()) LevellingWindow::DtNewRecord();
}

void TFNiwelPrec::DtBeforePost() {
    const PreciseRow row = ReadPreciseRow(RowValues());
    if (row.side && (row.back || row.ahead || row.back2 || row.ahead2))
        Program().Mesg().warning(u"Pomiary pośrednie umieszczaj pod pomiarem wstecz-w przód"_s);
    if (std::exchange(fTyped, false)) CompareSeries(row);
}

// Only when the row is left: new readings disagree with former ones until the last is typed over.
void TFNiwelPrec::CompareSeries(const PreciseRow& row) {
    const double units = UnitsIn(HeaderValues()).value_or(0);
    if (units < 100000) return;  // staffs of technical levelling
    const double series = row.SeriesDifference(units).value_or(0);
    if (std::abs(series) > 0.003)
        Program().Mesg().warning(platform::Format(u"Różnica między pomiarem I i II = %0.4f mm", {series * 1000},
                                                  Program().Format().Style()));
}

void TFNiwelPrec::GridColExit() {
    const PreciseRow row = ReadPreciseRow(RowValues());
    if (!std::exchange(fRead, false) || !Dt.Modified() || row.IsSide()) return;
    const auto units = UnitsIn(HeaderValues());
    if (!units) return Program().Mesg().error(QString::fromUtf8(kNoStaffUnits));
    Dt[kDifference].Set(row.Difference(*units));
}

TaskOutcome TFNiwelPrec::ReportValues() {
    double back = 0, ahead = 0;
    int stations = 0;
    ForEachRow([&] {
        back += Dt[kBackLength].Number().value_or(0);
        ahead += StrToFloatBlank(Dt[kAheadLength].Text());
        stations += !Dt[kBack].IsNull() || !Dt[kBack2].IsNull();
    });
    TaskOutcome values = {{"OdchDop", AllowedMisclosure(stations, HeaderValues().Number(kResolution))}};
    if (IsOn("Odleglosci1")) values.insert(values.end(), {{"SumaWstecz", back}, {"SumaPrzod", ahead}});
    return values;
}

// --- other commands

void TFNiwelPrec::MakeUpHeights() {
    const auto ask = [](const QString& prompt, const QString& proposed) {
        return AskNumber(u"Dorabianie niwelacji"_s, prompt, proposed);
    };
    const auto start = ask(u"Podaj H początkowe"_s, u"0"_s);
    const auto end = start ? ask(u"Podaj H końcowe"_s, u"0"_s) : start;
    const auto misclosure = end ? ask(u"Podaj odchyłkę do rozrzucenia"_s, u"0"_s) : end;
    const auto stations = misclosure ? ask(u"Podaj liczbę stanowisk"_s, u"5"_s) : misclosure;
    if (!stations || *stations < 1 || *stations > 10'000) return;  // no line is longer
    const int n = int(*stations);

    Ms.PostIfModified();
    const platform::KeptRow here(Dt);
    Ms.Append();
    Ms[kStartHeight].Set(*start);
    Ms[kResolution].Set(4);
    Ms.Post();
    const std::vector<double> differences = DistributeMisclosure(n, *end - *start, (*end - *start) / n),
                              errors = DistributeMisclosure(n, *misclosure, 0.001);
    for (int i = 0; i < n; ++i) {
        const StaffPair readings = MadeUpReadings(differences[i] + errors[i]);
        AddRow(Dt, {{"F1", readings.back}, {"F2", readings.ahead}});
    }
    Ms[kEndHeight].Set(*end);
    Ms.Post();
}

void TFNiwelPrec::MakeUpSecondSeries() {
    const QString title = u"Dorabianie 2-go pomiaru"_s;
    const auto offset = AskNumber(
        title, u"Podaj wartość obsadzki w jedn.pomiaru\r\nUwaga! Zostaną zmienione wartości pom. II"_s, u"100"_s);
    if (!offset) return;
    const auto most = AskNumber(title, u"O ile max. mogą się różnić odczyty"_s, u"10"_s);
    if (!most) return;
    const int spread = int(std::lround(*most));
    ForEachRow([&] {
        const double c = *offset + MadeUpNumber(spread);
        const auto repeat = [&](QStringView first, QStringView second, int difference) {
            if (const auto reading = Dt[first].Number()) Dt[second].Set(*reading + c + difference);
        };
        repeat(kAhead, kAhead2, 0);
        repeat(kBack, kBack2, MadeUpNumber(2));
        repeat(kSide, kSide2, MadeUpNumber(2));
        Dt.PostIfModified();
    });
}

void TFNiwelPrec::SwapSeries() {
    ForEachRow([&] {
        for (const auto& [first, second] :
             {std::pair(kBack, kBack2), std::pair(kAhead, kAhead2), std::pair(kSide, kSide2)}) {
            const platform::Value reading = Dt[first].Get();
            Dt[first].Set(platform::Value(Dt[second].Get()));
            Dt[second].Set(reading);
        }
        Dt.PostIfModified();
    });
}

// The first series, in millimetres. There, what lies beside the line stands before its forward sight.
void TFNiwelPrec::CopyToStaff() {
    const double units = UnitsIn(HeaderValues()).value_or(1000) / 1000;
    std::vector<StaffRow> rows;
    std::optional<StaffRow> ahead;
    for (const PreciseRow& row : PreciseRows()) {
        if (row.back) {
            if (ahead) rows.push_back(*std::exchange(ahead, {}));
            rows.push_back({.back = *row.back / units});
        }
        if (row.ahead) ahead = {.nr = row.nr, .ahead = *row.ahead / units};
        if (row.side) rows.push_back({.nr = row.nr, .side = *row.side / units});
    }
    if (ahead) rows.push_back(*ahead);
    OpenStaffLine(ThisLine(), rows);
}

// As measured, whatever was spread since. Turning points without a number join their differences.
void TFNiwelPrec::ExportDifferences() {
    Ms.PostIfModified();
    const auto sights = Sights();
    if (!sights) return ShowFault(sights.error());
    if (CountStations(*sights) == 0) return Program().Mesg().error(u"Za mało danych"_s);  // no difference isn't 0
    QString from = PktNrOf(Ms[kStart].Text());
    const QString end = PktNrOf(Ms[kEnd].Text());
    const bool isWhole =
        Prompts::The().AskYesNo(u"Eksportować jako całe przęsło (Tak), czy wszystkie pomiary pośrednie (Nie)"_s);
    if (from.isEmpty() || (isWhole && end.isEmpty())) return Program().Mesg().error(u"Pusty numer punktu"_s);
    if (isWhole) return GiveToAdjustment({{from, end, LineDifference(*sights)}});
    SettleNumbers(*sights);
    const std::vector<PreciseRow> rows = PreciseRows();
    std::vector<NamedDifference> differences;
    std::optional<double> dH;  // since `from`
    for (size_t i = 0; i < rows.size(); ++i) {
        const auto& sight = (*sights)[i];
        if (!sight || !sight->ahead) continue;
        dH = dH.value_or(0) + sight->dH;
        const QString to = PktNrOf(rows[i].nr);
        if (!to.isEmpty()) differences.push_back({std::exchange(from, to), to, *std::exchange(dH, {})});
    }
    if (dH && !end.isEmpty()) differences.push_back({from, end, *dH});
    GiveToAdjustment(differences);
    if (dH && end.isEmpty())
        Program().Mesg().warning(u"Brak numeru reperu końcowego, nie wyeksportowano stanowisk za punktem "_s + from);
}

// Of the stations that were read twice.
TaskOutcome SeriesDifference(const TaskValues& header, const TaskValues& row) {
    const auto units = UnitsIn(header);
    const auto difference = units ? ReadPreciseRow(row).SeriesDifference(*units) : std::nullopt;
    if (!difference) return {};
    return {{"Roznica", difference}, {"Hcm", row.Number("H")}};
}

const TaskDescription kNiwelPrec = {
    .window = "TFNiwelPrec",
    .code = "NWP",
    .caption = "Niwelacja Precyzyjna",
    .menu = "&Niwelacja",
    .header = {{"", LineInputs({ResolutionColumn("Dokładność odczytu z łaty (0.005 = niwel. prec.)", kChoice)})}},
    .starts = {"N1"},
    .defaults = {{"TYP1", kFinest}},
    .computed = {{.name = "dHt", .kind = kHeight},
                 {.name = "Odch", .kind = kHeight},
                 {.name = "OdchDop", .kind = kHeight},
                 {.name = "SumaWstecz"},
                 {.name = "SumaPrzod"}},
    .compute = LackingDifference,
    .rows = {{.name = "Nr1", .caption = "Nr w przód", .kind = kNumber},
             {.name = "F1", .caption = "Wstecz I", .kind = kStaff, .format = kReading},
             {.name = "F2", .caption = "W przód I", .kind = kStaff, .format = kReading},
             {.name = "F3", .caption = "Wstecz II", .kind = kStaff, .format = kReading},
             {.name = "F5", .caption = "W przód II", .kind = kStaff, .format = kReading},
             {.name = "F6", .caption = "Pośredni I", .kind = kStaff, .format = kReading},
             {.name = "X", .caption = "Pośredni II", .kind = kStaff, .format = kAsTyped},
             {.name = "Y", .caption = "D wstecz", .visible = false, .format = kAsTyped},
             {.name = "Roznica",
              .caption = "Różnica I i II",
              .kind = kHeight,
              .width = 12,
              .visible = false,
              .computed = true},
             {.name = "NR2", .caption = "D w przód", .kind = kText, .visible = false},
             {"F4", "dH", kHeight, true},
             {"H", "H", kHeight, true},
             {.name = "Hcm", .caption = "H do cm.", .visible = false, .computed = true, .format = "0.00"}},
    .rowNumber = "Nr1",
    .deriveRow = SeriesDifference,
    .list = {{"N1", "Reper 1"}, {"N2", "Reper 2"}, {"ID", "ID"}},
    .menuItems = {{"NadH1", "Utwórz ciąg na podane dH", "", Call<&TFNiwelPrec::MakeUpHeights>},
                  {"Dorob1", "&Dorabianie &2-go pomiaru", "", Call<&TFNiwelPrec::MakeUpSecondSeries>},
                  {"Zamien1", "Zamień pomiar I z II", "", Call<&TFNiwelPrec::SwapSeries>},
                  {"Odleglosci1", "&Odległości", "", nullptr, {"Y", "NR2"}},
                  {"Roznice1", "Różnice dH I i II", "", nullptr, {"Roznica"}},
                  {"Hcm1", "Pokaż H do centymetrów", "", nullptr, {"Hcm"}},
                  {"Technicznej1", "Eksport do niwelacji &technicznej", "", Call<&TFNiwelPrec::CopyToStaff>},
                  {"Wyrownania1", "Eksport do wyrównania", "", Call<&TFNiwelPrec::ExportDifferences>}},
    .report = ReportOfLine({"Niwelacja"},
                           {{.text = "Suma odległości wstecz = %7s m w przód = %7s m",
                             .columns = {"SumaWstecz", "SumaPrzod"},
                             .when = [](const TaskValues& line) { return line.Number("SumaWstecz").has_value(); }},
                            {""},
                            kReportGrid}),
};
const KnownWindow kThis = Known<TFNiwelPrec>(kNiwelPrec);

}  // namespace
}  // namespace fieldor
