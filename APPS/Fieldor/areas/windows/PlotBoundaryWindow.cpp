#include "APPS/Fieldor/areas/windows/PlotBoundaryWindow.h"

#include <QHBoxLayout>
#include <QScopedValueRollback>

#include <QKeyEvent>
#include "APPS/Fieldor/areas/PartialPlots.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "PLATFORM/ui/BoundChoices.h"
#include "PLATFORM/ui/Controls.h"

namespace fieldor {

using platform::Field;

TFpole1::TFpole1(Session& session, QWidget* owner, const TaskDescription& what) : TaskWindow(session, owner, what) {
    ShowPlotAreas(session, Ms);
    Ms[kShowsSides].OnChange = [this](Field&) { ShowColumns(); };
    // Who types the number of a stored plot wants to see it. A second one would count twice in a list of all.
    Ms[kPlotNr].OnSetText = [this](Field& nr, const QString& typed) {
        const auto shown = FindPlotById(Program(), Ms.Id());
        const auto question = QStringLiteral(
            "Działka %1 jest już w bazie. Pokazać ją? Jeżeli nie, będzie miała ten numer także obecna działka");
        if (typed.isEmpty() || (shown && typed == shown->nr) || !FindPlotByNumber(Program(), typed) ||
            (shown && !platform::Prompts::The().AskYesNo(question.arg(typed))))
            return nr.Set(typed);
        if (!shown) Ms.Cancel();  // also with a wrong number that was typed before
        Ms.FindKey({{u"N1", typed}});
    };
    Ms.BeforePost = [this] { FollowPlotNumber(Program(), Ms.Id(), Ms[kPlotNr].Text()); };
    Ms.AfterPost = [this] { fLastTyp = int(Ms[kShowsSides].Integer()); };
    Dt[u"Nr"].OnValidate = [this](Field&) { CheckNr(); };
    Dt.AfterDelete = [this] { ChangeBoundary(); };
    Dt[kMeasuredSide].OnValidate = [](Field& frontage) {
        if (frontage.Number() > 100000)
            throw platform::DataError(QStringLiteral("Czołówka nie może być większa od 100000"));
    };
    // Before the key accepts the row, after which the dot would be gone.
    Grid->OnKeyDown = [this, accept = Grid->OnKeyDown](QKeyEvent& event) {
        if (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter || event.key() == Qt::Key_Tab) {
            if (Dt[u"Nr"].Text() == u".") GridColExit();
        }
        return accept(event);
    };
    OnClose = [this] { HandBack(); };

    auto* buttons = static_cast<QHBoxLayout*>(layout()->itemAt(0)->layout());
    auto* navigator = new platform::Navigator(Ms);
    navigator->setObjectName(QStringLiteral("DBNavigator"));
    const std::pair<const char*, const char*> hints[] = {{"First", "Pierwsza działka"},
                                                         {"Prior", "Poprzednia działka"},
                                                         {"Next", "Następna działka"},
                                                         {"Last", "Ostatnia działka"}};
    for (const auto& [button, hint] : hints)
        platform::SetHint(navigator->findChild<QWidget*>(QLatin1String(button)), QString::fromUtf8(hint));
    buttons->insertWidget(2, navigator);
}

void TFpole1::ShowDz(const QString& nr, Closed closed) {
    if (!Ms.FindKey({{u"N1", nr}})) {
        Ms.Append();
        Ms[kPlotNr].Set(nr);
        Ms.Post();
    }
    fShown = Ms.Id();
    fClosed = std::move(closed);
    for (const char* name : {"SBOpen", "DBNavigator"}) findChild<QWidget*>(QString::fromLatin1(name))->hide();
}

// A plot that the user has only looked at on the way stays out of it.
void TFpole1::HandBack() {
    const std::int64_t plot = Ms.Id();
    if (!fClosed || (plot != fShown && plot != fCalculated)) return;
    auto dz = FindPlotById(Program(), plot);
    if (!dz) return;
    if (plot != fCalculated) dz->pole = 0;
    if (plot != fCalculated && !fBoundaryChanged) dz->obwodnica.clear();
    fClosed(*dz);
}

void TFpole1::MsNewRecord() {
    TaskWindow::MsNewRecord();
    Ms[kShowsSides].Set(fLastTyp);
}

void TFpole1::ShowColumns() {
    for (const QStringView column : {kMeasuredSide, kSideDifference})
        (*Grid)[column].visible = Ms[kShowsSides].Integer() == 1;
    Grid->Redraw();
}

void TFpole1::RowNumberChanged() {
    TaskWindow::RowNumberChanged();
    if (Dt.Id() != 0) ChangeBoundary();  // a new corner counts once it is accepted
}

QString TFpole1::FirstNr() {
    QString nr;
    if (Dt.Count() > 0) Dt.Peek(0, [&] { nr = PktNrOf(Dt[u"Nr"].Text()); });
    return nr;
}

void TFpole1::CheckNr() {
    const QString nr = PktNrOf(Dt[u"Nr"].Text());
    if (!fProposing && !nr.isEmpty() && Dt.Row() > 0 && nr == FirstNr())
        Program().Mesg().log(QStringLiteral("Powtórzono pierwszy punkt obwodnicy"));
}

// "." stands for the first point.
bool TFpole1::CloseRing() {
    if (Dt[u"Nr"].Text() != u"." || Dt.Row() <= 0) return false;
    const QScopedValueRollback proposing(fProposing, true);
    Dt[u"Nr"].Set(FirstNr());
    return true;
}

void TFpole1::GridColExit() {
    if (!CloseRing()) return TaskWindow::GridColExit();
    Dt.Post();
    Calculate();
}

void TFpole1::DtNewRecord() {
    const QScopedValueRollback proposing(fProposing, true);
    TaskWindow::DtNewRecord();
}

// The plot base would keep the area of another boundary.
void TFpole1::ChangeBoundary() {
    fBoundaryChanged = true;
    Ms[kPlotArea].Clear();
}

void TFpole1::DtBeforePost() {
    CloseRing();
    if (Dt.Id() == 0) ChangeBoundary();
    TaskWindow::DtBeforePost();
    ComputeFrontage();
}

// Of the side that ends at this row's point. None ends at the first one.
void TFpole1::ComputeFrontage() {
    const int row = Dt.Row();
    std::optional<double> X, Y, length, difference;
    if (row > 0) Dt.Peek(row - 1, [&] { X = Dt[u"X"].Number(), Y = Dt[u"Y"].Number(); });
    if (X && Y && !Dt[u"X"].IsNull())
        length = GroundDistXY(Program().Setup(), *X, *Y, *Dt[u"X"].Number(), *Dt[u"Y"].Number());
    if (const double measured = Dt[kMeasuredSide].Number().value_or(0); length && measured > 0)
        difference = *length - measured;
    Dt[kSideLength].Set(length);
    Dt[kSideDifference].Set(difference);
}

// Nothing when a row has no point.
std::optional<std::vector<Punkt>> TFpole1::TakeBoundary() {
    const platform::ControlsDisabled still(Dt);
    const platform::KeptRow row(Dt);
    std::vector<Punkt> boundary;
    for (Dt.First(); !Dt.Eof(); Dt.Next()) {
        if (PktNrOf(Dt[u"Nr"].Text()).isEmpty()) {
            Program().Mesg().error(QStringLiteral("Pusty numer punktu"));
            return {};
        }
        Dt.Edit();
        if (boundary.empty()) Dt[kMeasuredSide].Clear();  // no side ends here
        Dt.Post();                                        // brings the point
        const QString nr = PktNrOf(Dt[u"Nr"].Text());
        const auto at = RowValues().Point();
        if (!at) {
            if (!nr.isEmpty()) Program().Mesg().error(NoPosition(Program().Setup(), nr));
            return {};
        }
        boundary.push_back({nr, at->X, at->Y});
    }
    return boundary;
}

void TFpole1::SBCalcClick() {
    Ms.PostIfModified();
    Dt.PostIfModified();
    const auto boundary = TakeBoundary();
    if (!boundary) return;
    if (boundary->size() < 3) return Program().Mesg().error(QStringLiteral("Za mało punktów"));
    const TSetup& setup = Program().Setup();
    // Only the user puts the computed area in the place of a given one. An adjusted one no longer belongs to corners
    // that have moved.
    if (!IsUnattended() || Ms[kHasGivenArea].Number() != 1 || Ms[kPlotArea].IsNull() || IsAdjustedFromFormer()) {
        const QString given = Ms[kHasGivenArea].Number() == 1 ? Ms[kPlotArea].DisplayText() : QString();
        Ms[kPlotArea].Set(AreaInUnit(setup, BoundaryArea(setup, *boundary)));
        Ms[kPlotUnit].Set(setup.jedn_pol);
        Ms[kHasGivenArea].Clear();
        if (!given.isEmpty() && given != Ms[kPlotArea].DisplayText())
            Program().Mesg().log(NoLongerGiven(Ms[kPlotNr].Text(), given));
        TellLackOfCorrection(Program(), {setup.jedn_pol, setup.ndigpl}, *boundary, CurrentRun());
    }
    Ms.Post();
    fCalculated = Ms.Id();
    WarnOfPartialPlot(Program(), Ms[kPlotNr].Text());
    WarnOfCrossingSides(Program(), Ms[kPlotNr].Text(), *boundary);
}

bool TFpole1::IsAdjustedFromFormer() {
    const auto plot = FindPlotById(Program(), Ms.Id());
    return plot && IsAdjustedFromOther(Program(), *plot);
}

void TFpole1::Find() {
    const auto nr =
        platform::Prompts::The().Input(QStringLiteral("Szukaj działki"), QStringLiteral("Podaj nr działki"));
    if (nr && !nr->isEmpty() && !Ms.FindKey({{u"N1", *nr}})) Program().Mesg().error(QStringLiteral("Nie znaleziono"));
}

void TFpole1::FindFrontages() {
    Ms.PostIfModified();
    const MeasuredFrontages measured(Program().Database());
    QString before;
    ForEachRow([&] {
        const QString nr = PktNrOf(Dt[u"Nr"].Text());
        const auto found = before.isEmpty() ? std::nullopt : measured.FindMeasuredFrontage(before, nr);
        if (found && Dt[kMeasuredSide].Number().value_or(0) == 0) {
            Dt[kMeasuredSide].Set(*found);
            Dt.Post();
        }
        before = nr;
    });
}

void TFpole1::Reverse() {
    Ms.PostIfModified();
    QStringList numbers;
    ForEachRow([&] { numbers.prepend(Dt[u"Nr"].Text()); });
    auto& turned = dynamic_cast<TFpole1&>(*OpenWindow(Program(), parentWidget(), QStringLiteral("TFpole1")));
    turned.Ms[kPlotNr].Set(Ms[kPlotNr].Text());
    turned.Ms.Post();
    turned.fProposing = true;
    for (const QString& nr : numbers) {
        turned.Dt.Append();
        turned.Dt[u"Nr"].Set(nr);
        turned.Dt.Post();
    }
    turned.fProposing = false;
}

void TFpole1::WriteReport() {
    Report& report = Program().Report();
    const TSetup& setup = Program().Setup();
    const Formats& format = Program().Format();
    const QString nr = Ms[kPlotNr].Text();
    report.ReportLineFmt(u"Obliczenie pola powierzchni działki %s", {nr});
    report.ReportLineFmt(u"Jednostka powierzchni: %s", {AreaUnitName(setup.jedn_pol)});
    report.ReportLineFmt(u"Nr działki: %5s   Powierzchnia: %10s", {nr, Ms[kPlotArea].DisplayText()});
    ReportPartialPlot(Program(), nr);
    const auto plot = FindPlotById(Program(), Ms.Id());
    if (setup.nr_strefy != kNoSystem && plot) {
        std::vector<Punkt> corners;
        for (Dt.First(); !Dt.Eof(); Dt.Next())
            if (!Dt[u"X"].IsNull()) corners.push_back({{}, *Dt[u"X"].Number(), Dt[u"Y"].Number().value_or(0)});
        const PointXY middle = MeanVertexPkt(corners);
        const double area = AreaInUnit(setup, plot->pole), grid = GroundToGridArea(setup, area, middle.X, middle.Y);
        report.ReportLineFmt(u"          Pow. bez poprawki na układ: %10s", {format.FloatToStrArea(grid)});
        if (setup.nr_strefy == kSystem2000)
            report.ReportLineFmt(u"Poprawka odwzorowawcza na układ 2000 = %s", {format.FloatToStrArea(grid - area)});
    }
    report.ReportGrid(Dt, Grid->ReportColumns());
}

namespace {

void Draw(SketchCalls& szkic, TaskWindow& window) {
    std::vector<Punkt> boundary;
    platform::Table& rows = window.Dt;
    for (rows.First(); !rows.Eof(); rows.Next()) {
        if (rows[u"X"].IsNull()) continue;
        szkic.PktXY(rows[u"Nr"], rows[u"X"], rows[u"Y"], 1);
        boundary.push_back({rows[u"Nr"].Text(), *rows[u"X"].Number(), rows[u"Y"].Number().value_or(0)});
    }
    if (!boundary.empty()) szkic.Polygon(boundary, window.Ms[kPlotNr].Text());
}

const TaskDescription kPole1 = {
    .window = "TFpole1",
    .code = "PL1",
    .caption = "Pole i czołówki",
    .menu = "&Pole",
    .calcCaption = "&Oblicz",
    .header =
        {{"",
          {{"N1", "Numer działki", kNumber}, {"F1", "Pole powierzchni", kArea, true}, {"TYP1", "Czołówki", kCheck}}}},
    .stored = {{"Typ2"}, {"F3"}},
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber},
             {"X", "X", kDist, true, 12},
             {"Y", "Y", kDist, true, 12},
             {"F1", "Czoł.obl.", kDist, true, 9},
             {"F2", "Czoł. pom.", kDist, false, 9},
             {"F3", "Różnica", kDist, true, 8}},
    .rowNumber = "Nr",
    .rowsKnown = true,
    .list = {{"N1", "Numer dz."}},
    .buttons = {{"FindBtn", "Szukaj", "Szukaj działki nr..", Call<&TFpole1::Find>}},
    .menuItems = {{"Odwrockierunekopisu1", "Odwróć kierunek opisu", "", Call<&TFpole1::Reverse>},
                  {"Znajdzczolowki1", "&Znajdź czołówki", "", Call<&TFpole1::FindFrontages>},
                  {"Dodajpunktyzlisty1", "Dodaj punkty z listy", "", Call<&TaskWindow::SBMas1Click>}},
    .draw = Draw,
};
const KnownWindow kThis = Known<TFpole1>(kPole1);

}  // namespace
}  // namespace fieldor
