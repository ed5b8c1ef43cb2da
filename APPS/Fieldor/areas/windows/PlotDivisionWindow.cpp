#include "APPS/Fieldor/areas/windows/PlotDivisionWindow.h"

#include <QBoxLayout>

#include "APPS/Fieldor/areas/BoundaryTable.h"
#include "APPS/Fieldor/areas/PartialPlots.h"
#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/areas/windows/PlotListDialog.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/geometry/EnclosedArea.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/NextTask.h"
#include "APPS/Fieldor/core/tasks/windows/ShownValue.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/ui/BoundChoices.h"

namespace fieldor {

using namespace Qt::StringLiterals;
using platform::Field;

static constexpr QStringView kAreaRow = u"Typ2";  // of the header
static constexpr char kUnit[] = "unit";           // of its areas: that of the options when the task was begun
static constexpr int kLongestBoundary = 254;

TFProjdz::TFProjdz(Session& session, QWidget* owner, const TaskDescription& what)
    : TaskWindow(session, owner, what), Area(session.Database(), u"AREA"_s, this) {
    Area.setObjectName(u"Area"_s);
    for (const char* column : {"ID", "Master", "Str", "AreaCalc"}) Area.Stored(QString::fromLatin1(column));
    Area.SetMaster(Ms, u"Master"_s);
    Area[u"Str"].OnSetText = [this](Field& boundary, const QString& typed) {
        if (typed.size() > kLongestBoundary)
            throw platform::DataError(u"Obwodnica nie mieści się w polu: zapisz działkę w bazie działek"_s);
        if (IsOtherPlot(typed) && WantsNext(*this, typed.trimmed(), boundary.Text().trimmed()))
            BeginNext(*this, boundary);
        boundary.Set(typed);
    };
    Area[u"Str"].OnChange = [this](Field&) {
        Area[u"AreaCalc"].Clear();
        NoteChange();
    };
    for (Field* area : {&Area[u"AreaCalc"], &Ms[kAreaLeft], &Dt[kPartArea]})
        area->OnGetText = [this](const Field& f) { return AreaText(f.Number()); };
    for (const QStringView column : {kPartArea, kPartWidth})
        Dt[column].OnChange = [this](Field& typed) { KeepTyped(typed); };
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

void TFProjdz::SetBoundary(const QString& description) {
    Area[u"Str"].SetDisplayText(description);
    PostHeader();
}

// The cuts lie beside it, or it is what they have left of the former one.
bool TFProjdz::IsOtherPlot(const QString& description) {
    const auto plot = FindBoundary(Program(), description);
    if (!plot) return false;
    const auto isCorner = [&](const CutEnd& end) {
        return std::ranges::count(*plot, PktNrOf(Dt[end.nr].Text()), &Punkt::Nr) > 0;
    };
    const auto& [A, B] = kCutEnds;
    bool isOther = false;
    ForEachRow([&] {
        const auto X1 = Dt[A.x].Number(), Y1 = Dt[A.y].Number(), X2 = Dt[B.x].Number(), Y2 = Dt[B.y].Number();
        if (!X1 || !Y1 || !X2 || !Y2) return;
        const bool isSide = isCorner(A) && isCorner(B);
        isOther |= isSide || std::ranges::none_of(std::array{0.1, 0.3, 0.5, 0.7, 0.9}, [&](double along) {
                       return Encloses(*plot, {*X1 + along * (*X2 - *X1), *Y1 + along * (*Y2 - *Y1)});
                   });
    });
    return isOther;
}

void TFProjdz::SBAreaClick() {
    const std::vector<TDzialka> plots = TDlgArea(Program()).Choose();
    if (plots.empty()) return;
    SetBoundary(plots[0].all ? plots[0].obwodnica : PlotReferenceText(plots[0].nr));
    SetState(kTaken, QStringList{plots[0].nr, Area[u"Str"].Text()});
    Ms.PostIfModified();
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
    if (IsAcross()) return mesg.error(u"Ta opcja nie działa dla podziałów prostopadłych do kierunku cięcia"_s);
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
    Dt[kPartWidth].Set(GroundWidth(width));
    SetStateOf(Dt, kThrough, QVariantList{point->Nr});
}

void TFProjdz::WriteReport() {
    PostHeader();
    Report& report = Program().Report();
    report.ReportLine(u"Projektowanie działek"_s);
    report.ReportLineFmt(u"Jednostka powierzchni: %s", {AreaUnitName(Scale().unit)});
    report.ReportLine(u"Obwodnica"_s);
    const auto boundary = FindBoundary(Program(), Area[u"Str"].Text());
    if (!boundary) return report.ReportLine(AsData(boundary.error()));
    const auto whole = Area[u"AreaCalc"].Number(), left = Ms[kAreaLeft].Number();
    report.ReportLineFmt(u"Pole powierzchni obwodnicy: %s", {AreaText(whole)});
    ReportPartialPlot(Program(), PartialPlotWith(Program(), *boundary));
    PrintBoundaryTable(Program(), *boundary);
    ReportPoint(u"Kierunek cięcia:$%5s  $X=%7s $Y=%7s", 1);
    ReportPoint(u"                $%5s  $X=%7s $Y=%7s", 2);
    report.ReportLineFmt(u"Pole zaprojektowanych działek: %s", {AreaText(whole && left ? *whole - *left : 0)});
    report.ReportGrid(Dt, Grid->ReportColumns());
    if (const QStringList elsewhere = EndsElsewhere(); !elsewhere.isEmpty())
        report.ReportLine(u"UWAGA! "_s + NamePoints(kEndsElsewhere, elsewhere));
}

void TFProjdz::DrawSketch(SketchCalls& szkic) {
    DrawPoints(szkic);
    if (const auto boundary = FindBoundary(Program(), Area[u"Str"].Text()); boundary && !boundary->empty())
        szkic.Polygon(*boundary, {});
    const auto& [A, B] = kCutEnds;
    for (Dt.First(); !Dt.Eof(); Dt.Next()) {
        szkic.LineXY(Dt[A.x], Dt[A.y], Dt[B.x], Dt[B.y]);
        for (const CutEnd& end : kCutEnds) szkic.PktXY(Dt[end.nr], Dt[end.x], Dt[end.y], 0);
    }
}

namespace {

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
