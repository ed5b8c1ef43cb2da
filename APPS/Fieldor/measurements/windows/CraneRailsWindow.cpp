// How far the rails of a crane track lie from where they should be.
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/measurements/CraneRails.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

using Value = std::optional<double>;

RailStation StationOf(const TaskValues& row) {
    return {row.OrZero("F1"), row.Number("F2"), row.Number("F3"), row.Number("F4"),
            row.Number("F5"), row.Number("F6"), row.Text("NR")};
}

constexpr QStringView kGauge = u"F1", kKindOfHeights = u"TYP1", kOnOneLevel = u"TYP2";  // of the header

// A column of the header that the calculation writes, and the kind of its number.
constexpr std::pair<QStringView, int> kStoredResults[] = {{u"F2", 5}, {u"F3", 5}, {u"F4", 5}, {u"F5", 5}, {u"X4", 0},
                                                          {u"H1", 2}, {u"H2", 2}, {u"H3", 2}, {u"H4", 2}};

class TFSuwnice : public TaskWindow {
public:
    TFSuwnice(Session& session, QWidget* owner, const TaskDescription& what) : TaskWindow(session, owner, what) {
        for (const auto& [column, tag] : kStoredResults) Ms.Stored(column.toString()).Tag = tag;
    }
    void SBCalcClick() override;
    void SBSzkicHClick();
    static void DrawPlan(SketchCalls& szkic, TaskWindow& window) { static_cast<TFSuwnice&>(window).DrawPlan(szkic); }

protected:
    bool CanCompute() override { return false; }  // the report computes it from the rows that it prints
    void GridEnter() override { Ms.PostIfModified(); }
    void WriteReport() override;

private:
    void ReadStations() { fStations = ReadRows(StationOf); }
    void WarnOfLengths();
    void WarnOfReadings();
    double UnitsPerMetre(const RailFit& fit) {  // no track is so wide: millimetres
        return std::abs(fit.axis.At(fStations.front().x)) > 50 ? 1000 : 1;
    }
    double HalfGauge() { return Ms[kGauge].Number().value_or(0) / 2; }
    RailHeights Kind() { return Ms[kKindOfHeights].Integer() == 1 ? RailHeights::Readings : RailHeights::Heights; }
    RailPair Highest() { return HighestOf(ExtremesOf(fStations), Kind(), Ms[kOnOneLevel].Integer() == 1); }

    QString Length(const Value& v) { return v ? Program().Format().FloatToStrDist(*v) : QString(); }
    void Line(const char* format, std::initializer_list<platform::FormatArg> values = {});
    void ReportAdjustment(const RailFit& fit);
    void ReportAxis(const RailFit& fit);
    void ReportHeights();
    void DrawPlan(SketchCalls& szkic);
    void DrawHeights(SketchCalls& szkic);

    std::vector<RailStation> fStations;  // as read last
};

void TFSuwnice::SBCalcClick() {
    Ms.PostIfModified();
    ReadStations();
    const auto fit = FitRails(fStations);
    if (!fit) return Program().Mesg().error(fit.error());
    const RailExtremes e = ExtremesOf(fStations);
    const Value results[] = {fit->between.slope,
                             fit->between.intercept,
                             fit->axis.slope,
                             fit->axis.intercept,
                             fit->mp,
                             e.MaxHl,
                             e.MaxHp,
                             e.MinHl,
                             e.MinHp};
    for (size_t i = 0; i < std::size(results); ++i) Ms[kStoredResults[i].first].Set(results[i]);
    Ms.PostIfModified();
    WarnOfLengths();
    WarnOfReadings();
}

// Across the track they add up to the distance of two straight lines. A wrong one would move both rails.
void TFSuwnice::WarnOfLengths() {
    const auto fit = FitRails(fStations);
    if (!fit) return;
    constexpr double kMisread = 0.02;
    QStringList apart;
    for (const RailStation& s : fStations)
        if (const double v = PlaceOfRails(s, fit->between).V.value_or(0); std::abs(v) > kMisread * UnitsPerMetre(*fit))
            apart << QStringLiteral("%1 (%2)").arg(s.nr, Length(v));
    Program().Mesg().warning(u"Suma a + r + b nie pasuje do pozostałych stanowisk. Sprawdź te pomiary", apart);
}

// As heights they would raise the highest rail instead of the lowest.
void TFSuwnice::WarnOfReadings() {
    const auto mayBeRead = [](const Value& H) { return !H || (*H == std::round(*H) && *H >= 100 && *H <= 5000); };
    const auto areRead = [&](const RailStation& s) { return mayBeRead(s.Hl) && mayBeRead(s.Hp); };
    const RailPair highest = Highest();
    if (Kind() == RailHeights::Heights && (highest.left || highest.right) && std::ranges::all_of(fStations, areRead))
        Program().Mesg().warning(
            u"Hl i Hp wyglądają na odczyty z łaty w milimetrach. Jeżeli tak jest, wybierz \"Odczyty z łaty\""_s);
}

// --- report

constexpr char kWide[] = "+----------------------------------------------------------------------------+";
constexpr char kShort[] = "+-------------------------------------------+";
constexpr char kFourCells[] = "|%10s|%10s|%10s|%10s|";

void TFSuwnice::Line(const char* format, std::initializer_list<platform::FormatArg> values) {
    Program().Report().ReportLineFmt(QString::fromUtf8(format), values);
}

// Computed anew from the rows that it prints.
void TFSuwnice::WriteReport() {
    ReadStations();
    WarnOfLengths();
    WarnOfReadings();
    Line("Suwnica");
    Line("");
    Line("Dane pomiarowe");
    Program().Report().ReportGrid(Dt, Grid->ReportColumns());
    Line("");
    if (const auto fit = FitRails(fStations)) {
        ReportAdjustment(*fit);
        ReportAxis(*fit);
    } else {
        Line("%s", {fit.error()});
        Line("");
    }
    ReportHeights();
}

void TFSuwnice::ReportAdjustment(const RailFit& fit) {
    Line("Wyrównanie wstępne");
    Line("");
    Line("Równanie prostej pomiarowej y=%0.5f*x + %0.5f", {fit.between.slope, fit.between.intercept});
    Line("Śr. błąd położenia badanego punktu szyny mp=%s", {Length(fit.mp)});
    Line(kWide);
    Line("|X(bieżąca)|Poprawka v|  a wyr.  |  R wyr.  |  b wyr.  |     Yl   |     Yp   |");
    Line(kWide);
    for (const RailStation& s : fStations) {
        if (!s.IsComplete()) continue;
        const RailPlace place = PlaceOfRails(s, fit.between);
        const double share = *place.V / 3;
        Line("|%10s|%10s|%10s|%10s|%10s|%10s|%10s|",
             {Length(s.x), Length(place.V), Length(*s.a + share), Length(*s.r + share), Length(*s.b + share),
              Length(place.Yl), Length(place.Yp)});
    }
    Line(kWide);
    Line("");
}

void TFSuwnice::ReportAxis(const RailFit& fit) {
    const double half = HalfGauge();
    Line("Wpasowanie osi średnich");
    Line("R teoretyczne=%s", {Ms[kGauge].DisplayText()});
    Line("Równanie osi y = %0.5f*x + %0.5f", {fit.axis.slope, fit.axis.intercept});
    Line("");
    Line(kShort);
    Line("|    Nr    |X(bieżąca)|    Vl    |    Vp    |");
    Line(kShort);
    for (const RailStation& s : fStations) {
        const RailPlace place = PlaceOfRails(s, fit.between);
        const double axis = fit.axis.At(s.x);
        const auto off = [&](double should, const Value& is) { return is ? Length(should - *is) : QString(); };
        Line(kFourCells, {s.nr, Length(s.x), off(axis - half, place.Yl), off(axis + half, place.Yp)});
    }
    Line(kShort);
    Line("");
}

template <class Get>
Value MeanOf(const std::vector<RailStation>& stations, Get get) {
    double sum = 0;
    int count = 0;
    for (const RailStation& s : stations)
        if (const Value value = get(s)) sum += *value, ++count;
    return count ? Value(sum / count) : Value();
}

void TFSuwnice::ReportHeights() {
    const Formats& format = Program().Format();
    const auto height = [&](const Value& v) { return v ? format.FloatToStrH(*v) : QString(); };
    if (const Value span = MeanOf(fStations, [](const RailStation& s) { return s.r && *s.r > 0 ? s.r : Value(); })) {
        Line("R średnie=%s", {format.FloatToStrDist(*span)});
        Line("");
    }
    const RailPair highest = Highest();
    Line("Poprawki wysokościowe");
    Line("Hl max=%s Hp max=%s", {height(highest.left), height(highest.right)});
    Line("");
    Line(kShort);
    Line("|    Nr    |X(bieżąca)|   VHl    |   VHp    |");
    Line(kShort);
    for (const RailStation& s : fStations) {
        const RailPair lift = LiftOf(s, highest, Kind());
        Line(kFourCells, {s.nr, format.FloatToStrDist(s.x), height(lift.left), height(lift.right)});
    }
    Line(kShort);
    if (fStations.empty()) return;
    Line("Hl średnie=%s Hp średnie=%s", {height(MeanOf(fStations, [](const RailStation& s) { return s.Hl; })),
                                         height(MeanOf(fStations, [](const RailStation& s) { return s.Hp; }))});
}

// --- sketches

constexpr int kBlack = 0, kBlue = 0xFF0000;

// A rail as its deviations from a straight line, drawn as large as on paper: a solid line from station to station, and
// a dotted one with the size of each deviation.
class DrawnRail {
public:
    DrawnRail(SketchCalls& szkic, int color) : fSzkic(szkic), fColor(color) {}
    void Station(const PointXY& should, const PointXY& is, const QString& deviation) {
        fSzkic.SetColor(fColor);
        fSzkic.SetPen(Qt::SolidLine);
        if (std::exchange(fBegun, true)) fSzkic.Line(fBefore.X, fBefore.Y, is.X, is.Y);
        fSzkic.SetPen(Qt::DotLine);
        fSzkic.Line(should.X, should.Y, is.X, is.Y, deviation);
        fSzkic.SetColor(kBlack);
        fBefore = is;
    }

private:
    SketchCalls& fSzkic;
    int fColor;
    bool fBegun = false;
    PointXY fBefore{};
};

void TFSuwnice::DrawPlan(SketchCalls& szkic) {
    ReadStations();
    const auto fit = FitRails(fStations);
    if (!fit) return Program().Mesg().error(fit.error());
    const double first = fStations.front().x, last = fStations.back().x;
    const double unit = UnitsPerMetre(*fit);
    const double half = HalfGauge() / unit, scale = Program().Setup().scale;
    const auto axis = [&](double x) { return fit->axis.At(x) / unit; };
    const auto along = [&](double beside) { szkic.Line(first, axis(first) + beside, last, axis(last) + beside); };
    szkic.SetPen(Qt::DotLine);
    along(0);
    along(-half);
    szkic.SetColor(kBlue);
    along(half);
    szkic.SetColor(kBlack);

    DrawnRail left(szkic, kBlack), right(szkic, kBlue);
    for (const RailStation& s : fStations) {
        // A comma would begin a code.
        const QString chainage = Program().Format().FloatToStrDist(s.x).replace(u',', u'.');
        szkic.Pkt(u"%1 (%2)"_s.arg(s.nr, chainage), s.x, axis(s.x), 0, 0);
        const RailPlace place = PlaceOfRails(s, fit->between);
        const auto draw = [&](DrawnRail& rail, double should, const Value& is) {
            const double off = is ? *is / unit - should : 0;
            rail.Station({s.x, should}, {s.x, should + scale * off}, QString::number(std::lround(off * 1000)));
        };
        draw(left, axis(s.x) - half, place.Yl);
        draw(right, axis(s.x) + half, place.Yp);
    }
}

void TFSuwnice::DrawHeights(SketchCalls& szkic) {
    ReadStations();
    if (fStations.empty()) return;
    const double first = fStations.front().x, last = fStations.back().x, scale = Program().Setup().scale;
    const double apart = 0.07 * scale;  // on paper 7 cm
    szkic.SetPen(Qt::DotLine);
    szkic.Line(0, first, 0, last, u"Szyna lewa"_s);
    szkic.SetColor(kBlue);
    szkic.Line(-apart, first, -apart, last, u"Szyna prawa"_s);
    szkic.SetColor(kBlack);

    const double unit = Kind() == RailHeights::Readings ? 1000 : 1;  // a staff is read in millimetres
    const RailPair highest = Highest();
    DrawnRail left(szkic, kBlack), right(szkic, kBlue);
    for (const RailStation& s : fStations) {
        szkic.Pkt(s.nr, 0, s.x, 0, 0);
        const RailPair lift = LiftOf(s, highest, Kind());
        const auto draw = [&](DrawnRail& rail, double level, const Value& missing) {
            if (!missing) return;
            const double low = *missing / unit;
            rail.Station({level, s.x}, {level - scale * low, s.x}, Program().Format().FloatToStrH(low));
        };
        draw(left, 0, lift.left);
        draw(right, -apart, lift.right);
    }
}

void TFSuwnice::SBSzkicHClick() {
    Ms.PostIfModified();
    if (const auto& editor = KnownSketchEditor::Now())
        editor(Program(), *this).SetSzkic([this](SketchCalls& szkic) { DrawHeights(szkic); });
}

const TaskDescription kSuwnice = {
    .window = "TFSuwnice",
    .code = "SUW",
    .caption = "Suwnica",
    .menu = "Suwnice",
    .header = {{"",
                {{"F1", "Rozstaw teoretyczny"},
                 {.name = "TYP1", .caption = "Typ H", .kind = kChoice, .items = {"Wysokości H", "Odczyty z łaty"}},
                 {"TYP2", "Obie szyny na\ntym samym poziomie", kCheck}}}},
    .defaults = {{"TYP1", 0}, {"TYP2", 1}},
    .rows = {{.name = "NR", .caption = "Nr", .kind = kNumber},
             {.name = "F1", .caption = "Bieżąca", .width = 8},
             {.name = "F2", .caption = "a", .width = 8},
             {.name = "F3", .caption = "r", .width = 8},
             {.name = "F4", .caption = "b", .width = 8},
             {.name = "F5", .caption = "Hl", .kind = kHeight, .width = 9},
             {.name = "F6", .caption = "Hp", .kind = kHeight, .width = 9}},
    .buttons = {{"SBSzkicH", "Szkic H", "Szkic H", Call<&TFSuwnice::SBSzkicHClick>}},
    .draw = TFSuwnice::DrawPlan,
};
const KnownWindow kThis = Known<TFSuwnice>(kSuwnice);

}  // namespace
}  // namespace fieldor
