// Trigonometric levelling: from point to point, and from between them.
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/levelling/TrigLevelling.h"
#include "APPS/Fieldor/levelling/windows/LevellingWindow.h"
#include "APPS/Fieldor/stations/TargetReading.h"
#include "PLATFORM/system/Progress.h"

namespace fieldor {
namespace {

using namespace line_task;

class TrigWindow : public LevellingWindow {
public:
    using LevellingWindow::LevellingWindow;
    void CopyToStaff();

protected:
    virtual std::optional<double> LegOf(const TaskValues& row) = 0;  // the current one
    std::vector<Leg> Legs();
    virtual std::pair<const char*, const char*> HeightColumns() const = 0;  // of what the two sights end at
    bool LacksHeight(const TaskValues& row) const;
    std::expected<LevelSights, RowFault> Sights() override;
    std::vector<double> Corrections(int stations, double misclosure) override {
        return std::vector<double>(stations, misclosure / stations);
    }
    void WriteRow(const Line&, int) override { ComputeRow(); }
};

std::vector<Leg> TrigWindow::Legs() {
    std::vector<Leg> legs;
    const auto isRead = [this](QStringView column) { return Dt.Find(column) && Dt[column].Number().value_or(0) != 0; };
    ForEachRow([&] {
        const bool hasReadings = isRead(u"F1") || isRead(u"F2") || isRead(u"X");  // an angle or a distance
        legs.push_back({PktNrOf(Dt[kPointNr].Text()), LegOf(RowValues()), hasReadings});
    });
    return legs;
}

// Both are left empty where they were alike. One alone has been forgotten, and the row's rise isn't known.
bool TrigWindow::LacksHeight(const TaskValues& row) const {
    const auto [one, other] = HeightColumns();
    return row.Number(one).has_value() != row.Number(other).has_value();
}

std::expected<LevelSights, RowFault> TrigWindow::Sights() {
    const std::vector<Leg> legs = Legs();
    std::optional<int> forgotten;
    ForEachRow([&] {
        const Leg& leg = legs[Dt.Row()];
        if (!forgotten && !leg.dH && leg.hasReadings && LacksHeight(RowValues())) forgotten = Dt.Row();
    });
    if (forgotten) return std::unexpected(RowFault{*forgotten, QStringLiteral("Brak wysokości instrumentu lub celu")});
    return SightsOf(legs);
}

void TrigWindow::CopyToStaff() {
    if (const auto sights = Sights(); !sights) return ShowFault(sights.error());
    std::vector<StaffRow> rows;
    for (const Leg& leg : Legs())
        if (leg.dH) AddMadeUpSights(rows, leg.nr, *leg.dH);
    OpenStaffLine(ThisLine(), rows);
}

// From the instrument's axis to the ground below the target.
std::optional<double> RiseIn(const TaskValues& row, const char* vertical, const char* slope, const char* target) {
    const auto dh =
        GetObservedHeightDifference(row.Setup(), {.distance = row.Number(slope), .vertical = row.Number(vertical)});
    return dh ? std::optional(*dh - row.OrZero(target)) : std::nullopt;
}

// What both windows have in common.
TaskDescription OfLine(TaskDescription what) {
    what.menu = "&Niwelacja";
    what.header = {{"", LineInputs()}};
    what.starts = {"N1"};
    what.computed = {
        {.name = "dHt", .kind = kHeight}, {.name = "Odch", .kind = kHeight}, {.name = "OdchDop", .kind = kHeight}};
    what.rowNumber = "Nr1";
    what.list = {{"N1", "Punkt 1"}, {"N2", "Punkt 2"}, {"ID", "ID"}};
    what.report = {{"Niwelacja trygonometryczna (%s %s)", {"N1", "N2"}},
                   {""},
                   {"Pkt.pocz  %s H = %7s ", {"N1", "H1"}},
                   {.text = "Pkt.końc  $%s H = %7s ", .columns = {"N2", "H2"}, .when = HasEnd},
                   {""},
                   {.text = "dHteoretyczne$%7s ", .columns = {"dHt"}, .when = IsClosed},
                   {"dH z pomiaru  $%7s ", {"F1"}},
                   {.text = "Odchyłka      $%7s ", .columns = {"Odch"}, .when = IsClosed},
                   {.text = "Odchyłka dopuszczalna:  $%7s ", .columns = {"OdchDop"}, .when = IsClosed},
                   kReportGrid};
    return what;
}

// --- the instrument stands on the point before

constexpr char kBothWays[] = "DH2";
constexpr double kUsualHeight = 1.6;  // of an instrument or a target that nobody has measured

class TFNiwelTryg : public TrigWindow {
public:
    using TrigWindow::TrigWindow;
    void SBCalcClick() override;
    void FromPoints();

protected:
    std::optional<double> LegOf(const TaskValues& row) override;
    std::pair<const char*, const char*> HeightColumns() const override { return {"F3", "F5"}; }
    TaskOutcome CalcRow(const TaskValues& header, const TaskValues& row) override;
    void ShowColumns() override;
    TaskOutcome ReportValues() override {
        const auto measured = std::ranges::count_if(Legs(), [](const Leg& leg) { return leg.dH.has_value(); });
        return {{"OdchDop", AllowedTrigMisclosure(int(measured))}};
    }

private:
    std::optional<double> Measured(const TaskValues& row);
    std::optional<double> MeasuredBack(const TaskValues& row) {
        return IsOn(kBothWays) ? row.Number("F6") : std::nullopt;
    }
};

void TFNiwelTryg::SBCalcClick() {
    QStringList apart;
    ForEachRow([&] {
        const auto there = Measured(RowValues()), back = MeasuredBack(RowValues());
        if (there && back && std::abs(*there - *back) > kBlunder)
            apart << WithDifference(Dt[kPointNr].Text(), *there - *back);
    });
    Program().Mesg().warning(u"dH i dH 2 różnią się do punktów", apart);
    TrigWindow::SBCalcClick();
}

// With differences in both directions, one may also be typed where there was no sight.
std::optional<double> TFNiwelTryg::Measured(const TaskValues& row) {
    const auto rise = RiseIn(row, "F1", "F2", "F5");
    if (!rise) return IsOn(kBothWays) ? row.Number("F4") : std::nullopt;
    return LacksHeight(row) ? std::nullopt : std::optional(row.OrZero("F3") + *rise);
}

std::optional<double> TFNiwelTryg::LegOf(const TaskValues& row) {
    if (LacksHeight(row) && RiseIn(row, "F1", "F2", "F5")) return {};  // also where the way back is known
    const auto there = Measured(row), back = MeasuredBack(row);
    return there && back ? (*there + *back) / 2 : there ? there : back;
}

TaskOutcome TFNiwelTryg::CalcRow(const TaskValues&, const TaskValues& row) { return {{"F4", Measured(row)}}; }

void TFNiwelTryg::ShowColumns() {
    (*Grid)[kDifference].readOnly = !IsOn(kBothWays);
    Dt[kDifference].ReadOnly = !IsOn(kBothWays);
    TrigWindow::ShowColumns();
}

void TFNiwelTryg::FromPoints() {
    std::vector<Punkt> points = ChoosePointsWithHeights();
    std::erase_if(points, [this](const Punkt& point) { return !Program().Points().IsPlaced(point); });
    if (points.empty()) return;
    const platform::KeptRow here(Dt);
    StartLine(points.front());
    const TSetup setup = TaskSetup();
    platform::Progress progress(windowTitle(), std::ssize(points) - 1);
    for (size_t i = 1; i < points.size(); ++i) {
        progress.Step();
        const double d = GroundDistPkt(setup, points[i - 1], points[i]), dH = points[i].H - points[i - 1].H;
        AddRow(Dt, {{"Nr1", points[i].Nr},
                    {"F2", std::hypot(d, dH)},
                    {"F1", ElevToVertAngle(setup, ArcTanYX(dH, d))},
                    {"F3", kUsualHeight},
                    {"F5", kUsualHeight}});
    }
    EndLine(points.back());
}

const TaskDescription kNiwelTryg = OfLine({
    .window = "TFNiwelTryg",
    .code = "NWG",
    .caption = "Niwelacja Trygonometryczna",
    .compute = ExcessDifference,
    .rows = {{"F3", "Hinst", kOverPoint},
             {"F1", "Kąt V", kAngle},
             {"F2", "Odl.skośna"},
             {"F5", "Hcelu", kOverPoint},
             {"F4", "dH", kHeight, true},
             {.name = "F6", .caption = "dH 2", .kind = kHeight, .visible = false},
             {"H", "H", kHeight, true},
             {"Nr1", "Nr", kNumber}},
    .menuItems = {{kBothWays, "Wła&cz dH2 (wstecz)", "", nullptr, {"F6"}, false, {"F6"}},
                  {"Technicznej1", "Kopiuj do niwelacji technicznej", "", Call<&TrigWindow::CopyToStaff>},
                  {"XYH1", "Utwórz ciąg z XYH", "", Call<&TFNiwelTryg::FromPoints>}},
});
const KnownWindow kThis = Known<TFNiwelTryg>(kNiwelTryg);

// --- the instrument stands between the points

class TFNiwelTrygS : public TrigWindow {
public:
    using TrigWindow::TrigWindow;

protected:
    std::optional<double> LegOf(const TaskValues& row) override;
    std::pair<const char*, const char*> HeightColumns() const override { return {"F5", "Y"}; }
    TaskOutcome CalcRow(const TaskValues&, const TaskValues& row) override { return {{"F4", LegOf(row)}}; }
    TaskOutcome ReportValues() override;
};

std::optional<double> TFNiwelTrygS::LegOf(const TaskValues& row) {
    const auto back = RiseIn(row, "F1", "F2", "F5"), ahead = RiseIn(row, "F6", "X", "Y");
    if (!back || !ahead || LacksHeight(row)) return {};
    return *ahead - *back;
}

TaskOutcome TFNiwelTrygS::ReportValues() {
    double length = 0;
    ForEachRow([&] { length += RowValues().OrZero("F2") + RowValues().OrZero("X"); });
    return {{"OdchDop", 0.02 * length / 1000}};
}

const TaskDescription kNiwelTrygS = OfLine({
    .window = "TFNiwelTrygS",
    .code = "NWS",
    .caption = "Niwelacja Trygonometryczna ze Środka",
    .compute = LackingDifference,
    .rows = {{"F3", "Hinst", kOverPoint},
             {"F1", "Kąt V  <-", kAngle},
             {.name = "F2", .caption = "Odl.skośna <-", .width = 13},
             {"F5", "H celu <-", kOverPoint},
             {"F6", "Kąt V ->", kAngle},
             {.name = "X", .caption = "Odl.skośna ->", .width = 13},
             {"Y", "H celu ->", kOverPoint},
             {"F4", "dH", kHeight, true},
             {"H", "H", kHeight, true},
             {"Nr1", "Nr w przód", kNumber}},
    .menuItems = {{"Technicznej1", "Kopiuj do niwelacji technicznej", "", Call<&TrigWindow::CopyToStaff>}},
});
const KnownWindow kThisS = Known<TFNiwelTrygS>(kNiwelTrygS);

}  // namespace
}  // namespace fieldor
