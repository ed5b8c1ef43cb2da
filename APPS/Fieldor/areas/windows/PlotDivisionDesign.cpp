// How TFProjdz divides the plot, and what each row asked for.
#include "APPS/Fieldor/areas/PartialPlots.h"
#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/areas/windows/PlotDivisionWindow.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/geometry/EnclosedArea.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"

namespace fieldor {

using namespace Qt::StringLiterals;
using platform::Field;

static constexpr QStringView kWidthLeft = u"F3";  // of the header
static constexpr char kAsked[] = "asked";         // of a row: the column that was typed, and what
static constexpr double kNoArea = 0.005;

std::expected<std::vector<Punkt>, QString> TFProjdz::CheckInput(OldArea old) {
    std::vector<Punkt> boundary;
    if (!ParseBoundaryDescription(Program(), Area[u"Str"].Text(), boundary, CurrentRun()))
        return std::unexpected(u"Brak punktu"_s);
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
    KeepCorners(*boundary);
    WarnOfPartialPlot(Program(), PartialPlotWith(Program(), *boundary));
    TellLackOfCorrection(Program(), Scale(), *boundary, CurrentRun());
    TellOtherInBase(*boundary);
    if (WantsToStore()) Store(*plots);
}

void TFProjdz::KeepCorners(const std::vector<Punkt>& boundary) {
    QVariantList corners;
    for (const Punkt& corner : boundary) corners << QVariant(QVariantList{corner.Nr, corner.X, corner.Y});
    SetState(kCorners, corners);
}

QStringList TFProjdz::MovedInRows() {
    const auto boundary = FindBoundary(Program(), Area[u"Str"].Text());
    if (Area[u"AreaCalc"].IsNull() || !boundary || boundary->empty()) return {};
    const QString now = AreaText(Scale().InUnit(BoundaryArea(Program().Setup(), *boundary)));
    return now == Area[u"AreaCalc"].DisplayText() ? QStringList() : QStringList(now);
}

QString TFProjdz::MovedQuestion(const QStringList& moved) {
    if (MovedInRows().isEmpty()) return TaskWindow::MovedQuestion(moved);
    return u"Pole dzielonej działki jest inne niż z obecnych punktów i opcji, odświeżyć ?"_s;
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
    const bool isTaken =
        !nr.isEmpty() && CornersOf(taken[1]) == CornersOf(description) && !State(kStoredPlots).toMap().contains(nr);
    const auto now = FindBoundary(Program(), PlotReferenceText(nr));
    if (!isTaken || !now || std::abs(areaOf(*now) - areaOf(boundary)) <= kShown)
        return WarnOfMissingCorners(Program(), description, kShown / areaOf(boundary));
    Program().Mesg().warning(u"Działka ma w bazie inną obwodnicę. Jeżeli właściwą, dodaj ją ponownie z bazy", {nr});
}

PlotDivision TFProjdz::BeginDivision(const std::vector<Punkt>& boundary) {
    const PointXY from = *HeaderValues().Point(1), to = *HeaderValues().Point(2);
    const Angle turn = Angle::FromGon(IsAcross() ? 100 : 0);
    return {boundary, AzimuthXY(from.X, from.Y, to.X, to.Y) + turn};
}

// All parts are reduced to the ground alike, so that they add up to the whole.
std::expected<std::vector<TFProjdz::DesignedPlot>, QString> TFProjdz::DesignDivision(
    const std::vector<Punkt>& boundary) {
    PlotDivision division = BeginDivision(boundary);
    const double groundPerGrid = GridToGroundArea(Program().Setup(), 1, boundary[0].X, boundary[0].Y);
    Ms[kWholeWidth].Set(GroundWidth(division.WidthLeft()));

    std::vector<DesignedPlot> plots;
    double left = Area[u"AreaCalc"].Number().value_or(0);
    QString error;
    ForEachRow([&] {
        std::optional<PlotDivision::Part> part;
        if (error.isEmpty()) {
            if (const auto cut = CutPart(division, groundPerGrid))
                part = *cut;
            else
                error = u"Złe dane w wierszu %1: "_s.arg(Dt.Row() + 1) + cut.error();
        }
        WritePart(part);
        if (!part) return;
        plots.push_back({Dt[kPartNr].Text().trimmed(), *part});
        left -= Dt[kPartArea].Number().value_or(0);
    });
    Ms[kAreaLeft].Set(division.AreaLeft() > 0 ? left : 0);  // new corners are rounded, but all of it is taken
    Ms[kWidthLeft].Set(GroundWidth(division.WidthLeft()));
    Ms.PostIfModified();
    if (!error.isEmpty()) return std::unexpected(error);
    return plots;
}

// What stands in the row; of both, what has the priority.
TFProjdz::Demand TFProjdz::Standing() {
    const auto area = Dt[kPartArea].Number(), width = Dt[kPartWidth].Number();
    if (area && (!width || HeaderValues().Choice("Typ1") == 0)) return {kPartArea.toString(), *area};
    return width ? Demand(kPartWidth.toString(), *width) : Demand();
}

// The row keeps what was typed last: an area, a width, or nothing. Beside it stands what the part has got, except in a
// new row: there, both were typed.
void TFProjdz::KeepTyped(const Field& typed) {
    const bool hasBoth = !Dt[kPartArea].IsNull() && !Dt[kPartWidth].IsNull();
    Keep(hasBoth && Dt.Id() != 0 ? Demand(typed.Name(), *typed.Number()) : Standing());
}

void TFProjdz::Keep(const Demand& demand, const QVariant& through) {
    SetStateOf(Dt, kAsked, QVariantList{demand.first, demand.second});
    SetStateOf(Dt, kThrough, through);
}

TFProjdz::Demand TFProjdz::Asked() {
    const QVariantList kept = StateOf(Dt, kAsked).toList();
    return kept.isEmpty() ? Standing() : Demand(kept[0].toString(), kept[1].toDouble());  // older versions keep none
}

// To which the part reaches. Wherever it lies by then, the cut goes there again.
std::optional<Punkt> TFProjdz::PointOnCut() {
    return Program().Points().FindPlaced(StateOf(Dt, kThrough).toList().value(0).toString());
}

// "Pozostało" is rounded, and who types it wants the rest. So does who means it to the square metre or centimetre.
static bool IsLeft(double asked, double left, int shownDecimals, int leastDecimals) {
    const int decimals = std::max(shownDecimals, leastDecimals);
    return asked == platform::RoundAsShown(left, shownDecimals) ||
           platform::RoundAsShown(asked, decimals) == platform::RoundAsShown(left, decimals);
}

PlotDivision::Result TFProjdz::CutPart(PlotDivision& division, double groundPerGrid) {
    const TSetup& setup = Program().Setup();
    const AreaScale scale = Scale();
    const QString a = PktNrOf(Dt[kCutEnds[0].nr].Text()), b = PktNrOf(Dt[kCutEnds[1].nr].Text());
    const auto [column, asked] = Asked();
    if (column == kPartWidth) {
        if (const auto point = PointOnCut()) return division.CutWidth(division.WidthTo({point->X, point->Y}), a, b);
        if (IsLeft(asked, GroundWidth(division.WidthLeft()), setup.ndig, 2)) return division.TakeRest();
        return division.CutWidth(asked / GroundWidth(1), a, b);
    }
    const double left = scale.InUnit(division.AreaLeft() * groundPerGrid);
    if (column.isEmpty() || IsLeft(asked, left, scale.decimals, 2 * scale.unit)) return division.TakeRest();
    if (scale.SquareMetres(asked) < 1)  // hectares, typed where square metres are asked
        return std::unexpected(u"pole jest mniejsze niż 1 m². Podaj je w jednostce: "_s + AreaUnitName(scale.unit));
    const auto miss = [&](const std::vector<Punkt>& part) {
        return std::abs(scale.RoundArea(scale.InUnit(BoundaryArea(setup, part))) - scale.RoundArea(asked));
    };
    return division.CutArea(scale.SquareMetres(asked) / groundPerGrid, a, b, {setup.ndig, miss});
}

void TFProjdz::WritePart(const std::optional<PlotDivision::Part>& part) {
    const Demand asked = Asked();
    const QVariant through = StateOf(Dt, kThrough);
    for (const CutEnd& end : kCutEnds) Dt[end.x].Clear(), Dt[end.y].Clear();
    if (part) {
        Dt[kPartArea].Set(Scale().InUnit(BoundaryArea(Program().Setup(), part->polygon)));
        Dt[kPartWidth].Set(GroundWidth(part->width));
    }
    Keep(asked, through);
    if (part && part->cut) {
        const auto& [A, B] = *part->cut;
        for (const auto& [end, at] : {std::pair(kCutEnds[0], A), {kCutEnds[1], B}}) {
            Dt[end.x].Set(at.X);
            Dt[end.y].Set(at.Y);
        }
    }
    Dt.Post();
}

}  // namespace fieldor
