// "Projektowanie działek": a plot is divided by parallel cuts, each part by its area or its width.
#include <QBoxLayout>
#include <QLabel>

#include "APPS/Fieldor/areas/BoundaryTable.h"
#include "APPS/Fieldor/areas/PartialPlots.h"
#include "APPS/Fieldor/areas/PlotDivision.h"
#include "APPS/Fieldor/areas/windows/DlgArea.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/geometry/EnclosedArea.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/ShownValue.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/ui/BoundChoices.h"

namespace fieldor {
namespace {

using namespace Qt::StringLiterals;
using platform::Field;

constexpr QStringView kAreaRow = u"Typ2", kWholeWidth = u"F1", kAreaLeft = u"F2", kWidthLeft = u"F3";  // of the header
constexpr QStringView kPlotNr = u"Nr", kPartArea = u"F1", kPartWidth = u"F2";                          // of a row
constexpr char kUnit[] = "unit";      // of its areas: that of the options when the task was begun
constexpr char kStored[] = "stored";  // true: the user had the last design stored; else the corners that he refused
constexpr char kDemand[] = "demand";  // of a row: what its part was made by, what stood there then, the area asked
constexpr int kLongestBoundary = 254;
constexpr double kNoArea = 0.005;
constexpr QStringView kEndsElsewhere = u"Punkty projektu leżą w bazie w innym miejscu";

struct DesignedPlot {
    QString nr;
    PlotDivision::Part part;
};

QString NumberAndPlace(const Punkt& point) {
    return u"%1 %2 %3"_s.arg(point.Nr).arg(point.X, 0, 'f', 3).arg(point.Y, 0, 'f', 3);
}

enum class OldArea { Stays, Goes };
enum class Demand { Rest, Area, Width };

class TFProjdz : public TaskWindow {
public:
    TFProjdz(Session& session, QWidget* owner, const TaskDescription& what);
    void FormCreate() override;
    void SBCalcClick() override;
    void SBAreaClick();
    void SBChangeSides();
    void OdwrBtnClick();
    double WidthTo(PointXY point, const std::vector<Punkt>& boundary);
    void Granicaprzezpunkt1Click();
    void DrawSketch(SketchCalls& szkic);

protected:
    void MsNewRecord() override;
    void GridEnter() override;
    void ShowColumns() override;
    void WriteReport() override;
    QStringList ResultsInSight() override;

private:
    void MakeBoundaryLine();
    void AdoptBoundaries();
    void PostHeader();
    void SetBoundary(const QString& description);
    AreaScale Scale();
    QString AreaText(std::optional<double> inUnit);
    double GroundWidth(double width);
    double Rounding() { return std::pow(10.0, -Program().Setup().ndig); }

    // `area`: whether the one that stands there stays, though corners may have moved since.
    std::expected<std::vector<Punkt>, QString> CheckInput(OldArea area = OldArea::Goes);
    PlotDivision BeginDivision(const std::vector<Punkt>& boundary);
    std::expected<std::vector<DesignedPlot>, QString> DesignDivision(const std::vector<Punkt>& boundary);
    QVariantList AskedOfPart();
    double AskedArea();
    Demand DemandOfPart();
    bool TookRest();
    void KeepRest();
    void KeepDemand(Demand demand, std::optional<double> area = {});
    std::optional<Punkt> PointOnCut();
    void ReachTo(const Punkt& point, double width);
    PlotDivision::Result CutPart(PlotDivision& division, double groundPerGrid);
    void WritePart(const std::optional<PlotDivision::Part>& part);
    bool WantsToStore();
    void ForEachCutEnd(const std::function<void(const PointMaker& maker, const Punkt& end)>& work);
    bool IsThere(const PointMaker& maker, const Punkt& end);
    QStringList EndsElsewhere();
    void Store(const std::vector<Punkt>& whole, const std::vector<DesignedPlot>& plots);
    QHash<QString, QString> StoreCutEnds();
    void StorePlot(const DesignedPlot& plot, const QHash<QString, QString>& storedAs);
    void NameFormerPlots(const std::vector<Punkt>& whole, const QStringList& former);

    platform::Table Area;  // one row: the boundary and its area
    QLabel* fUnitName = new QLabel;
};

TFProjdz::TFProjdz(Session& session, QWidget* owner, const TaskDescription& what)
    : TaskWindow(session, owner, what), Area(session.Database(), u"AREA"_s, this) {
    Area.setObjectName(u"Area"_s);
    for (const char* column : {"ID", "Master", "Str", "AreaCalc"}) Area.Stored(QString::fromLatin1(column));
    Area.SetMaster(Ms, u"Master"_s);
    Area[u"Str"].OnSetText = [](Field& boundary, const QString& typed) {
        if (typed.size() > kLongestBoundary)
            throw platform::DataError(u"Obwodnica nie mieści się w polu: zapisz działkę w bazie działek"_s);
        boundary.Set(typed);
    };
    Area[u"Str"].OnChange = [this](Field&) {
        Area[u"AreaCalc"].Clear();
        Ms[kWholeWidth].Clear();  // so that the task counts as changed
    };
    for (Field* area : {&Area[u"AreaCalc"], &Ms[kAreaLeft], &Dt[kPartArea]})
        area->OnGetText = [this](const Field& f) { return AreaText(f.Number()); };
    Dt.AfterEdit = [this] { KeepRest(); };
    MakeBoundaryLine();
}

void TFProjdz::MakeBoundaryLine() {
    auto* boundary = new platform::BoundEdit(Area, u"Str"_s);
    boundary->OnExit = [this] { Area.PostIfModified(); };
    QBoxLayout& line = AddLineAboveGrid();
    line.addWidget(new QLabel(u"Obwodnica:"_s));
    line.addWidget(boundary, 1);
    line.addWidget(new QLabel(u"Pole:"_s));
    line.addWidget(new ShownValue(Area, u"AreaCalc"_s, ShownValue::Result));
    line.addWidget(fUnitName);
    setTabOrder(boundary, Grid);
}

void TFProjdz::FormCreate() {
    AdoptBoundaries();
    TaskWindow::FormCreate();
    Area.Open();
}

// A boundary belongs to its task like any row, and so is copied, moved and deleted with it. Older tasks only name it.
void TFProjdz::AdoptBoundaries() {
    const QByteArray loose = " where Master = 0 and ID in (select Typ2 from MASTER where Type = 'PDZ')";
    platform::Query found(Area.Data(), "select count(*) as n from AREA" + loose);
    found.Open();
    if (found.Integer(u"n") == 0 || !Area.CanModify()) return;
    platform::Query(
        Area.Data(),
        "update AREA set Master = (select min(ID) from MASTER where Type = 'PDZ' and Typ2 = AREA.ID)" + loose)
        .Execute();
}

void TFProjdz::MsNewRecord() {
    TaskWindow::MsNewRecord();
    SetState(kUnit, Program().Setup().jedn_pol);
}

void TFProjdz::ShowColumns() {
    if (Ms.IsOpen()) fUnitName->setText(AreaUnitName(Scale().unit));
}

AreaScale TFProjdz::Scale() {
    const TSetup& setup = Program().Setup();
    const int unit = State(kUnit).isValid() ? State(kUnit).toInt() : setup.jedn_pol;
    return {unit, unit == setup.jedn_pol ? setup.ndigpl : 2 * unit};
}

QString TFProjdz::AreaText(std::optional<double> inUnit) {
    return inUnit ? Program().Format().FloatToStrRound(Scale().decimals, *inUnit) : QString();
}

// Widths are shown as they are typed, on the ground, so that a design can be computed again from what it shows.
double TFProjdz::GroundWidth(double width) {
    const PointXY at = *HeaderValues().Point(1);
    return GridToGroundDist(Program().Setup(), width, at.X, at.Y);
}

void TFProjdz::PostHeader() {
    Area.PostIfModified();
    if (Area.Id() != 0 && Ms[kAreaRow].Integer() != Area.Id()) Ms[kAreaRow].Set(platform::Value(Area.Id()));
    Ms.PostIfModified();
}

// --- the design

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
    if (PlotSelfIntersects(boundary)) return std::unexpected(u"Boki w obwodnicy przecinają się"_s);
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
    if (WantsToStore()) Store(*boundary, *plots);
}

PlotDivision TFProjdz::BeginDivision(const std::vector<Punkt>& boundary) {
    const PointXY from = *HeaderValues().Point(1), to = *HeaderValues().Point(2);
    const Angle turn = Angle::FromGon(HeaderValues().Choice("Nr5") == 1 ? 100 : 0);
    return {boundary, AzimuthXY(from.X, from.Y, to.X, to.Y) + turn};
}

// All parts are reduced to the ground alike, so that they add up to the whole.
std::expected<std::vector<DesignedPlot>, QString> TFProjdz::DesignDivision(const std::vector<Punkt>& boundary) {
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
        plots.push_back({Dt[kPlotNr].Text().trimmed(), *part});
        left -= Dt[kPartArea].Number().value_or(0);
    });
    Ms[kAreaLeft].Set(division.AreaLeft() > 0 ? left : 0);  // new corners are rounded, but all of it is taken
    Ms[kWidthLeft].Set(GroundWidth(division.WidthLeft()));
    if (!error.isEmpty()) SetState(kStored, {});
    Ms.PostIfModified();
    if (!error.isEmpty()) return std::unexpected(error);
    return plots;
}

QVariantList TFProjdz::AskedOfPart() {
    return {Dt[kPartArea].Number().value_or(0), Dt[kPartWidth].Number().value_or(0)};
}

// What was found for a row is no demand: with another corner or another part before it, it is more or less. What was
// typed over it since is one.
Demand TFProjdz::DemandOfPart() {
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
    if (Program().Points().OnlyCompares) return;  // the row will show again what it did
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

PlotDivision::Result TFProjdz::CutPart(PlotDivision& division, double groundPerGrid) {
    const QString a = PktNrOf(Dt[u"Nr1"].Text()), b = PktNrOf(Dt[u"Nr2"].Text());
    switch (DemandOfPart()) {
        case Demand::Width:
            if (const auto point = PointOnCut()) return division.CutWidth(division.WidthTo({point->X, point->Y}), a, b);
            return division.CutWidth(*Dt[kPartWidth].Number() / GroundWidth(1), a, b);
        case Demand::Area:
            return division.CutArea(Scale().SquareMetres(AskedArea()) / groundPerGrid, a, b);
        default:
            return division.TakeRest();
    }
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

// Who has nothing new stored still has the design stored.
bool TFProjdz::WantsToStore() {
    const bool isStored = State(kStored).toBool();
    if (Program().Setup().RefreshPoints) {
        if (const QStringList elsewhere = EndsElsewhere(); !isStored && !elsewhere.isEmpty())
            Program().Mesg().warning(NamePoints(kEndsElsewhere, elsewhere));
        return isStored;
    }
    const bool stores = fIsLeft || platform::Prompts::The().AskYesNo(u"Czy zapisać zaprojektowane dane do bazy ?"_s);
    QStringList refused;
    ForEachCutEnd([&](const PointMaker& maker, const Punkt& end) {
        if (!IsThere(maker, end)) refused << NumberAndPlace(end);
    });
    SetState(kStored, stores || (isStored && refused.isEmpty()) ? QVariant(true) : refused);
    Ms.PostIfModified();
    return stores;
}

void TFProjdz::ForEachCutEnd(const std::function<void(const PointMaker& maker, const Punkt& end)>& work) {
    ForEachRow([&] {
        for (const auto& [nr, x, y] : {std::tuple(u"Nr1"_s, u"X", u"Y"), std::tuple(u"Nr2"_s, u"F3", u"F4")}) {
            const Punkt end{PktNrOf(Dt[nr].Text()), Dt[x].Number().value_or(0), Dt[y].Number().value_or(0)};
            if (!Dt[x].IsNull() && !end.Nr.isEmpty()) work({&Dt, nr, PointMaker::KeepsNumber}, end);
        }
    });
}

// Also of a design that was only printed, but for corners that the user doesn't want.
QStringList TFProjdz::ResultsInSight() {
    const QStringList refused = State(kStored).toStringList();
    QStringList ends;
    const QString due = ComputeAside([&] {
        ForEachCutEnd([&](const PointMaker& maker, const Punkt& end) {
            if (!refused.contains(NumberAndPlace(end))) ends << maker.NumberOf(end.Nr);
        });
    });
    return due.isEmpty() ? ends : QStringList();
}

// Whether the job has it where it was designed.
bool TFProjdz::IsThere(const PointMaker& maker, const Punkt& end) {
    const auto stored = Program().Points().FindPlaced(maker.NumberOf(end.Nr));
    return stored && DistPkt(*stored, end) <= Rounding();
}

// The user has not had this design stored.
QStringList TFProjdz::EndsElsewhere() {
    QStringList elsewhere;
    ForEachCutEnd([&](const PointMaker& maker, const Punkt& end) {
        const auto stored = Program().Points().FindPlaced(maker.NumberOf(end.Nr));
        if (stored && !IsThere(maker, end)) elsewhere << stored->Nr;
    });
    return elsewhere;
}

void TFProjdz::Store(const std::vector<Punkt>& whole, const std::vector<DesignedPlot>& plots) {
    const QHash<QString, QString> storedAs = StoreCutEnds();
    const bool isBatch = Program().Setup().RefreshPoints;
    const QVariant known = State(kStoredPlots);  // older versions have no record of them
    QStringList former = known.toStringList(), now, again;
    for (const DesignedPlot& plot : plots) {
        const auto isThere = [&] { return FindPlotByNumber(Program(), plot.nr).has_value(); };
        const bool wasStored = known.isValid() ? former.contains(plot.nr) : isBatch;
        const bool wasRemoved = wasStored && !isThere();  // or has got another number there
        if (!wasRemoved || !isBatch) StorePlot(plot, storedAs);
        if (wasRemoved && isThere()) again << plot.nr;
        if (wasRemoved || isThere()) now << plot.nr;
    }
    SetState(kStoredPlots, now);
    Ms.PostIfModified();
    if (!again.isEmpty())
        Program().Mesg().warning(
            NamePoints(u"Zapisano ponownie działki, które w bazie usunięto albo mają tam już inny numer", again));
    former.removeIf([&](const QString& nr) { return now.contains(nr); });
    NameFormerPlots(whole, former);
}

// Returns the numbers that they have got.
QHash<QString, QString> TFProjdz::StoreCutEnds() {
    Points& points = Program().Points();
    QHash<QString, QString> storedAs;
    {  // an end in a corner that the job has is that corner
        const QScopedValueRollback isNoCollision(Program().Setup().IgnoreEqualXY, true);
        ForEachCutEnd(
            [&](const PointMaker& maker, const Punkt& end) { storedAs[end.Nr] = points.SaveResult(maker, end); });
    }
    ForEachRow([&] {  // the last part has no cut, and may have had one
        for (const auto& [nr, x] : {std::pair(u"Nr1"_s, u"X"), {u"Nr2"_s, u"F3"}})
            if (Dt[x].IsNull() || PktNrOf(Dt[nr].Text()).isEmpty()) points.NoteUnmeasured({&Dt, nr});
    });
    return storedAs;
}

// Only if the job has all its corners where they were designed. Its area is that which they have once they are rounded,
// as in any report of it.
void TFProjdz::StorePlot(const DesignedPlot& plot, const QHash<QString, QString>& storedAs) {
    if (plot.nr.isEmpty()) return;
    std::vector<Punkt> boundary;
    for (const Punkt& corner : plot.part.polygon)
        if (const auto stored = Program().Points().FindPlaced(storedAs.value(corner.Nr, corner.Nr));
            stored && DistPkt(*stored, corner) <= Rounding())
            boundary.push_back(*stored);
    if (boundary.size() < plot.part.polygon.size())
        return Program().Mesg().warning(
            u"Nie zapisano działki %1: jej nowe punkty nie mają numerów albo leżą w bazie "
            "w innym miejscu"_s.arg(plot.nr));
    boundary.push_back(boundary.front());
    SavePlotBoundary(Program(), plot.nr, boundary, BoundaryArea(Program().Setup(), boundary));
}

// A part that got another number, or exists no more, lies under the new ones. Those of another plot, which was divided
// in this window before, don't.
void TFProjdz::NameFormerPlots(const std::vector<Punkt>& whole, const QStringList& former) {
    QStringList under;
    for (const QString& nr : former) {
        const auto part = FindBoundary(Program(), PlotReferenceText(nr));
        if (!part || part->empty()) continue;
        std::vector<Punkt> both = whole;  // with the part as an enclave, if it lies there
        both.push_back(whole.front());
        both.insert(both.end(), part->begin(), part->end());
        both.push_back(part->front());
        if (EnclosedArea(both) < EnclosedArea(whole)) under << nr;
    }
    if (!under.isEmpty())
        Program().Mesg().warning(
            NamePoints(u"W bazie pozostały działki z poprzedniego podziału. Usuń te, których już nie ma", under));
}

// --- other commands

void TFProjdz::SetBoundary(const QString& description) {
    Area[u"Str"].SetDisplayText(description);
    PostHeader();
}

void TFProjdz::SBAreaClick() {
    const std::vector<TDzialka> plots = TDlgArea(Program()).Choose();
    if (!plots.empty()) SetBoundary(plots[0].all ? plots[0].obwodnica : PlotReferenceText(plots[0].nr));
}

void TFProjdz::SBChangeSides() {
    const platform::Value first = Ms[u"N1"].Get();
    Ms[u"N1"].Set(platform::Value(Ms[u"N2"].Get()));
    Ms[u"N2"].Set(first);
}

// Ranges are written out: turned round as they stand, they would name other points.
void TFProjdz::OdwrBtnClick() {
    const QString description = Area[u"Str"].Text();
    if (IsPlotReference(description)) return Program().Mesg().error(u"Opisu tego typu działki nie dam rady odwrócić"_s);
    QStringList numbers;
    if (!ParseBoundaryNumbers(Program(), description, numbers) || numbers.isEmpty()) return;
    std::ranges::reverse(numbers);
    SetBoundary(numbers.join(u' ') + u' ');
}

// Of the part of this row, once those above it are cut off. 0: the point doesn't lie in what is left then.
double TFProjdz::WidthTo(PointXY point, const std::vector<Punkt>& boundary) {
    PlotDivision division = BeginDivision(boundary);
    const double groundPerGrid = GridToGroundArea(Program().Setup(), 1, boundary[0].X, boundary[0].Y);
    bool isCut = true;
    for (int row = 0; row < Dt.Row(); ++row) Dt.Peek(row, [&] { isCut = isCut && CutPart(division, groundPerGrid); });
    const double width = division.WidthTo(point);
    return isCut && width < division.WidthLeft() ? width : 0;
}

void TFProjdz::Granicaprzezpunkt1Click() {
    TMesg& mesg = Program().Mesg();
    if (HeaderValues().Choice("Nr5") == 1)
        return mesg.error(u"Ta opcja nie działa dla podziałów prostopadłych do kierunku cięcia"_s);
    PostHeader();
    const auto boundary = CheckInput();
    if (!boundary) return mesg.error(boundary.error());
    const auto nr = platform::Prompts::The().Input(u"Granica przez punkt"_s, u"Podaj nr punktu"_s);
    if (!nr) return;
    const auto point = Program().Points().FindPlaced(*nr);
    if (!point) return mesg.error(u"Brak punktu "_s + *nr);
    const double width = WidthTo({point->X, point->Y}, *boundary);
    if (!(width > 0)) return mesg.error(u"Punkt %1 leży poza pozostałą częścią działki"_s.arg(point->Nr));
    Dt[kPartArea].Clear();
    ReachTo(*point, GroundWidth(width));
}

void TFProjdz::WriteReport() {
    PostHeader();
    Report& report = Program().Report();
    const Formats& format = Program().Format();
    report.ReportLine(u"Projektowanie działek"_s);
    report.ReportLineFmt(u"Jednostka powierzchni: %s", {AreaUnitName(Scale().unit)});
    report.ReportLine(u"Obwodnica"_s);
    std::vector<Punkt> boundary;
    if (!ParseBoundaryDescription(Program(), Area[u"Str"].Text(), boundary))
        return Program().Mesg().error(u"Brak punktu"_s);
    const auto whole = Area[u"AreaCalc"].Number(), left = Ms[kAreaLeft].Number();
    report.ReportLineFmt(u"Pole powierzchni obwodnicy: %s", {AreaText(whole)});
    ReportPartialPlot(Program(), PartialPlotWith(Program(), boundary));
    PrintBoundaryTable(Program(), boundary);
    report.ReportLineFmt(u"Kierunek cięcia:$%5s  $X=%7s $Y=%7s",
                         {Ms[u"N1"].Text(), format.FieldToStrXY(Ms[u"X1"]), format.FieldToStrXY(Ms[u"Y1"])});
    report.ReportLineFmt(u"                $%5s  $X=%7s $Y=%7s",
                         {Ms[u"N2"].Text(), format.FieldToStrXY(Ms[u"X2"]), format.FieldToStrXY(Ms[u"Y2"])});
    report.ReportLineFmt(u"Pole zaprojektowanych działek: %s", {AreaText(whole && left ? *whole - *left : 0)});
    report.ReportGrid(Dt, Grid->ReportColumns());
    if (const QStringList elsewhere = EndsElsewhere(); !elsewhere.isEmpty())
        report.ReportLine(u"UWAGA! "_s + NamePoints(kEndsElsewhere, elsewhere));
}

void TFProjdz::DrawSketch(SketchCalls& szkic) {
    DrawPoints(szkic);
    if (std::vector<Punkt> boundary;
        ParseBoundaryDescription(Program(), Area[u"Str"].Text(), boundary) && !boundary.empty())
        szkic.Polygon(boundary, {});
    for (Dt.First(); !Dt.Eof(); Dt.Next()) {
        szkic.LineXY(Dt[u"X"], Dt[u"Y"], Dt[u"F3"], Dt[u"F4"]);
        szkic.PktXY(Dt[u"Nr1"], Dt[u"X"], Dt[u"Y"], 0);
        szkic.PktXY(Dt[u"Nr2"], Dt[u"F3"], Dt[u"F4"], 0);
    }
}

const TaskDescription kProjdz = {
    .window = "TFProjdz",
    .code = "PDZ",
    .caption = "Projektowanie działek",
    .menu = "&Działki",
    .header = {{"Kierunek cięcia",
                {{"N1", "Początek", kPoint}, {"N2", "Koniec", kPoint}},
                {{"SBChangeSides", "<>", "Zamień punkty kierunku cięcia", Call<&TFProjdz::SBChangeSides>}}},
               {"",
                {{"Nr5", "prostopadle", kCheck},
                 {"F1", "Szerokość całkowita", kDist, true},
                 {.name = "Typ1",
                  .caption = "Priorytet dla projektowania",
                  .kind = kChoice,
                  .items = {"Na pole", "Na szerokość"}},
                 {"F2", "Pozostało:    Pole", kArea, true},
                 {"F3", "Szerokość", kDist, true}}}},
    .defaults = {{"Typ1", 0}, {"Nr5", 0}},
    .stored = {{"Typ2"}},
    .rows = {{"Nr", "Nr prj.dz", kText, false, 9},
             {"F1", "Pole", kArea},
             {"F2", "Szerokość"},
             {"Nr1", "Pkt 1", kNumber, false, 7},
             {"X", "X", kDist, true, 11},
             {"Y", "Y", kDist, true, 11},
             {"Nr2", "Pkt 2", kNumber, false, 7},
             {"F3", "X", kDist, true, 11},
             {"F4", "Y", kDist, true, 11}},
    .list = {{"N1", "Początek"}, {"N2", "Koniec"}},
    .buttons = {{"SBArea", "Baza działek", "Baza działek|Import działki z bazy", Call<&TFProjdz::SBAreaClick>},
                {"OdwrBtn", "Odwróć", "Odwróć kierunek opisu", Call<&TFProjdz::OdwrBtnClick>}},
    .rowItems = {{"Granicaprzezpunkt1", "Granica przez &punkt...", "", Call<&TFProjdz::Granicaprzezpunkt1Click>}},
    .draw = [](SketchCalls& szkic, TaskWindow& window) { static_cast<TFProjdz&>(window).DrawSketch(szkic); },
};
const KnownWindow kThis = Known<TFProjdz>(kProjdz);

}  // namespace
}  // namespace fieldor
