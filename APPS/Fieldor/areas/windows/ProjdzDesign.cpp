// How TFProjdz divides the plot, and what each row asked for.
#include "APPS/Fieldor/areas/PartialPlots.h"
#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/areas/windows/TFProjdz.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/geometry/EnclosedArea.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"

namespace fieldor {

using namespace Qt::StringLiterals;

static constexpr QStringView kWidthLeft = u"F3";  // of the header
// Of a row: what its part was made by, what stood there then, the area asked.
static constexpr char kDemand[] = "demand";
static constexpr double kNoArea = 0.005;

std::expected<std::vector<Punkt>, QString> TFProjdz::CheckInput(OldArea old) {
    std::vector<Punkt> boundary;
    if (!ParseBoundaryDescription(Program(), Area[u"Str"].Text(), boundary)) return std::unexpected(u"Brak punktu"_s);
    if (boundary.size() < 3) return std::unexpected(u"Za mało punktów w obwodnicy"_s);
    double area = PolygonAreaPkt(boundary);
    if (area < 0 && IsPlotReference(Area[u"Str"].Text())) {  // it can't be turned there
        std::ranges::reverse(boundary);
        area = -area;
    }
    if (area < 0) return std::unexpected(u"Zły kierunek opisu obwodnicy - użyj przycisku \"Odwróć\""_s);
    if (std::abs(EnclosedArea(boundary) - area) > kNoArea)
        return std::unexpected(u"Zły kierunek opisu enklawy lub osobnej części działki - opisz ją odwrotnie"_s);
    const double whole = Scale().InUnit(BoundaryArea(Program().Setup(), boundary));
    const auto measured = Area[u"AreaCalc"].Number();
    if (!measured || (old == OldArea::Goes && *measured != whole)) {
        if (measured && AreaText(measured) != AreaText(whole) && GoesOnBehindAGap(Area[u"Str"].Text()))
            Program().Mesg().warning(u"Pole obwodnicy było inne (%1)"_s.arg(AreaText(measured)) + kCountsBehindGap);
        Area[u"AreaCalc"].Set(whole);
    }
    Area.PostIfModified();
    if (whole == 0) return std::unexpected(u"Pole = 0"_s);
    const auto from = HeaderValues().Point(1), to = HeaderValues().Point(2);
    if (!from || !to) return std::unexpected(u"Brak punktów definiujących kierunek cięcia"_s);
    if (DistXY(from->X, from->Y, to->X, to->Y) == 0)
        return std::unexpected(u"Punkty definiujące kierunek cięcia pokrywają się"_s);
    if (PlotSelfIntersects(boundary))
        return std::unexpected(
            u"Boki w obwodnicy przecinają się. Jeżeli działka ma już inne punkty, dodaj ją ponownie z bazy"_s);
    return boundary;
}

void TFProjdz::GridEnter() {
    PostHeader();
    if (const auto boundary = CheckInput(OldArea::Stays); !boundary) {
        FocusFirst();
        Program().Mesg().error(boundary.error());
    }
}

void TFProjdz::SBCalcClick() {
    PostHeader();
    Dt.PostIfModified();
    const auto boundary = CheckInput();
    if (!boundary) return Program().Mesg().error(boundary.error());
    bool isAsked = Dt.Count() > 1;
    ForEachRow([&] { isAsked |= !Dt[kPartArea].IsNull() || !Dt[kPartWidth].IsNull(); });
    if (!isAsked) return;
    const auto plots = DesignDivision(*boundary);
    if (!plots) return Program().Mesg().error(plots.error());
    WarnOfPartialPlot(Program(), PartialPlotWith(Program(), *boundary));
    TellLackOfCorrection(Program(), Scale(), *boundary);
    TellOtherInBase(*boundary);
    if (WantsToStore()) Store(*boundary, *plots);
}

static QSet<QString> CornersOf(const QString& description) {
    QStringList numbers;
    ReadPointList(description, numbers);
    return {numbers.begin(), numbers.end()};
}

// The plot may have got another boundary there since this one was taken. One of the parts may have its number.
void TFProjdz::TellOtherInBase(const std::vector<Punkt>& boundary) {
    constexpr double kShown = 0.5;  // square metres
    const auto areaOf = [&](const std::vector<Punkt>& ring) { return BoundaryArea(Program().Setup(), ring); };
    const QString description = Area[u"Str"].Text();
    const QStringList taken = State(kTaken).toStringList();
    const QString nr = taken.value(0);
    const bool isTaken = !nr.isEmpty() && CornersOf(taken[1]) == CornersOf(description) &&
                         !State(kStoredPlots).toStringList().contains(nr);
    const auto now = isTaken ? FindBoundary(Program(), PlotReferenceText(nr)) : std::nullopt;
    if (!now || std::abs(areaOf(*now) - areaOf(boundary)) <= kShown)
        return WarnOfMissingCorners(Program(), description, kShown / areaOf(boundary));
    Program().Mesg().warning(u"Działka ma w bazie inną obwodnicę. Jeżeli właściwą, dodaj ją ponownie z bazy", {nr});
}

PlotDivision TFProjdz::BeginDivision(const std::vector<Punkt>& boundary) {
    const PointXY from = *HeaderValues().Point(1), to = *HeaderValues().Point(2);
    const Angle turn = Angle::FromGon(HeaderValues().Choice("Nr5") == 1 ? 100 : 0);
    return {boundary, AzimuthXY(from.X, from.Y, to.X, to.Y) + turn};
}

// All parts are reduced to the ground alike, so that they add up to the whole.
std::expected<std::vector<TFProjdz::DesignedPlot>, QString> TFProjdz::DesignDivision(
    const std::vector<Punkt>& boundary) {
    PlotDivision division = BeginDivision(boundary), advised = division;
    const double groundPerGrid = GridToGroundArea(Program().Setup(), 1, boundary[0].X, boundary[0].Y);
    Ms[kWholeWidth].Set(GroundWidth(division.WidthLeft()));

    std::vector<DesignedPlot> plots;
    double left = Area[u"AreaCalc"].Number().value_or(0);
    QString error;
    QStringList advice;
    bool hasMissed = false;  // an area, since the user saw it last
    ForEachRow([&] {
        const QString shown = AreaText(Dt[kPartArea].Number()), asked = AreaText(AskedArea());
        std::optional<PlotDivision::Part> part;
        if (error.isEmpty()) {
            if (const auto cut = CutPart(division, groundPerGrid))
                part = *cut;
            else
                error = u"Złe dane w wierszu %1: "_s.arg(Dt.Row() + 1) + cut.error();
        }
        const auto better = part && part->cut ? CutAsAsked(advised, groundPerGrid) : std::nullopt;
        WritePart(part);
        if (!part) return;
        const QString found = AreaText(Dt[kPartArea].Number()), nr = Dt[kPlotNr].Text().trimmed();
        hasMissed |= better && found != asked && found != shown;
        if (better && *better != AskedArea())
            advice << (nr.isEmpty() ? u"wiersz %1"_s.arg(Dt.Row() + 1) : nr) + u'=' +
                          Program().Format().FloatToStrRound(Scale().decimals + 1, *better);
        plots.push_back({nr, *part});
        left -= Dt[kPartArea].Number().value_or(0);
    });
    Ms[kAreaLeft].Set(division.AreaLeft() > 0 ? left : 0);  // new corners are rounded, but all of it is taken
    Ms[kWidthLeft].Set(GroundWidth(division.WidthLeft()));
    Ms.PostIfModified();
    if (!error.isEmpty()) return std::unexpected(error);
    if (hasMissed)
        Program().Mesg().warning(
            u"Po zaokrągleniu nowych punktów działki mają inne pola niż żądane. Aby miały żądane, wpisz pola", advice);
    return plots;
}

QVariantList TFProjdz::AskedOfPart() {
    return {Dt[kPartArea].Number().value_or(0), Dt[kPartWidth].Number().value_or(0)};
}

// What was found for a row is no demand: with another corner or another part before it, it is more or less. What was
// typed over it since is one.
TFProjdz::Demand TFProjdz::DemandOfPart() {
    const bool hasArea = !Dt[kPartArea].IsNull(), hasWidth = !Dt[kPartWidth].IsNull();
    if (!hasArea && !hasWidth) return Demand::Rest;
    const QVariantList last = StateOf(Dt, kDemand).toList(), asked = AskedOfPart();
    if (last.isEmpty() && TookRest()) return Demand::Rest;
    const int priority = HeaderValues().Choice("Typ1");
    const auto demand = Demand(last.value(0).toInt());
    const bool isNewArea = last.value(1) != asked[0], isNewWidth = last.value(2) != asked[1];
    if (!isNewArea && !isNewWidth && (demand == Demand::Rest || last.value(3) == priority)) return demand;
    if (hasArea && hasWidth && isNewArea != isNewWidth) return isNewWidth ? Demand::Width : Demand::Area;
    return hasWidth && (priority == 1 || !hasArea) ? Demand::Width : Demand::Area;
}

// Older versions have no record of it: nothing was left after the last part.
bool TFProjdz::TookRest() {
    const bool isComputed = !Dt[kPartArea].IsNull() && !Dt[kPartWidth].IsNull();
    const bool isLast = Dt[u"ID"].Integer() == Dt.IdAt(Dt.Count() - 1);
    const auto left = Ms[kAreaLeft].Number();
    return isComputed && isLast && left && std::abs(Scale().SquareMetres(*left)) < kNoArea;
}

// Before the user types a demand over it.
void TFProjdz::KeepRest() {
    if (!StateOf(Dt, kDemand).isValid() && TookRest()) KeepDemand(Demand::Rest);
}

void TFProjdz::KeepDemand(Demand demand, std::optional<double> area) {
    QVariantList kept = QVariantList{int(demand)} + AskedOfPart() + QVariantList{HeaderValues().Choice("Typ1")};
    if (area) kept << *area;
    SetStateOf(Dt, kDemand, kept);
}

// The row shows the one that the part has got, as its new corners are rounded.
double TFProjdz::AskedArea() {
    const QVariantList last = StateOf(Dt, kDemand).toList(), shown = AskedOfPart();
    return last.size() > 4 && last[1] == shown[0] ? last[4].toDouble() : shown[0].toDouble();
}

// To which the row's part reaches, until another width is typed. Whatever moves, the cut goes there again.
std::optional<Punkt> TFProjdz::PointOnCut() {
    const QVariantList through = StateOf(Dt, kThrough).toList();
    if (through.isEmpty() || through[1] != Dt[kPartWidth].Number().value_or(0)) return {};
    return Program().Points().FindPlaced(through[0].toString());
}

void TFProjdz::ReachTo(const Punkt& point, double width) {
    Dt[kPartWidth].Set(width);
    SetStateOf(Dt, kThrough, QVariantList{point.Nr, width, point.X, point.Y});
}

// "Pozostało" is rounded, and who types it wants the rest. So does who means it to the square metre or centimetre.
static bool IsLeft(double asked, double left, int shownDecimals, int leastDecimals) {
    const int decimals = std::max(shownDecimals, leastDecimals);
    return asked == platform::RoundAsShown(left, shownDecimals) ||
           platform::RoundAsShown(asked, decimals) == platform::RoundAsShown(left, decimals);
}

PlotDivision::Result TFProjdz::CutPart(PlotDivision& division, double groundPerGrid) {
    const QString a = PktNrOf(Dt[u"Nr1"].Text()), b = PktNrOf(Dt[u"Nr2"].Text());
    switch (DemandOfPart()) {
        case Demand::Width:
            if (const auto point = PointOnCut()) return division.CutWidth(division.WidthTo({point->X, point->Y}), a, b);
            if (IsLeft(*Dt[kPartWidth].Number(), GroundWidth(division.WidthLeft()), Program().Setup().ndig, 2))
                return division.TakeRest();
            return division.CutWidth(*Dt[kPartWidth].Number() / GroundWidth(1), a, b);
        case Demand::Area:
            if (const auto [unit, decimals] = Scale();
                IsLeft(AskedArea(), Scale().InUnit(division.AreaLeft() * groundPerGrid), decimals, 2 * unit))
                return division.TakeRest();
            if (Scale().SquareMetres(AskedArea()) < 1)  // hectares, typed where square metres are asked
                return std::unexpected(u"pole jest mniejsze niż 1 m². Podaj je w jednostce: "_s +
                                       AreaUnitName(Scale().unit));
            return division.CutArea(Scale().SquareMetres(AskedArea()) / groundPerGrid, a, b);
        default:
            return division.TakeRest();
    }
}

// New corners are rounded, and a part may get a square metre more or less. Cut some millimetres beside, it has what was
// asked. Returns the area to be typed for that; nothing: there is none.
std::optional<double> TFProjdz::CutAsAsked(PlotDivision& division, double groundPerGrid) {
    const double asked = AskedArea(), step = std::pow(10, -Scale().decimals - 1);
    if (DemandOfPart() == Demand::Area)
        for (int i = 1; i < 20; ++i) {
            const double other = asked + (i % 2 ? -step : step) * (i / 2);
            PlotDivision cut = division;
            const auto part = cut.CutArea(Scale().SquareMetres(other) / groundPerGrid, {}, {});
            if (!part || AreaText(Scale().InUnit(BoundaryArea(Program().Setup(), part->polygon))) != AreaText(asked))
                continue;
            division = cut;
            return other;
        }
    CutPart(division, groundPerGrid);
    return {};
}

// A row without a part keeps what was asked of it.
void TFProjdz::WritePart(const std::optional<PlotDivision::Part>& part) {
    const Demand demand = DemandOfPart();
    const auto asked = demand == Demand::Area ? std::optional(AskedArea()) : std::nullopt;
    for (const QStringView column : {u"X", u"Y", u"F3", u"F4"}) Dt[column].Clear();
    if (part) {
        const auto through = demand == Demand::Width ? PointOnCut() : std::nullopt;
        Dt[kPartArea].Set(Scale().InUnit(BoundaryArea(Program().Setup(), part->polygon)));
        Dt[kPartWidth].Set(GroundWidth(part->width));
        if (through) ReachTo(*through, *Dt[kPartWidth].Number());
    }
    KeepDemand(demand, asked);
    if (part && part->cut) {
        const auto& [A, B] = *part->cut;
        Dt[u"X"].Set(A.X);
        Dt[u"Y"].Set(A.Y);
        Dt[u"F3"].Set(B.X);
        Dt[u"F4"].Set(B.Y);
    }
    Dt.Post();
}

}  // namespace fieldor
