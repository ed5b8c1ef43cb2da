#include "APPS/Fieldor/measurements/windows/TransformationParametersWindow.h"

#include <QPointer>
#include <QPushButton>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/windows/JobsDialog.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/ExcludedRows.h"
#include "APPS/Fieldor/measurements/windows/TransformedNumbersDialog.h"
#include "PLATFORM/data/Command.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace fieldor {

using platform::DataError, platform::Prompts;

static constexpr QStringView kResidual = u"F3", kFitError = u"F3";  // of a row, and of the task

TFTrafoPar::TFTrafoPar(Session& session, QWidget* owner, const TaskDescription& what)
    : TaskWindow(session, owner, what) {
    for (const QStringView column : kParameterColumns) Ms.Stored(column.toString());
    for (const QStringView factor : {u"H1", u"H2", u"H3", u"H4"}) {
        Ms[factor].Tag = kOwnFormat;
        Ms[factor].DisplayFormat = QString::fromLatin1(kExactFactor);
    }
    Grid->OnDrawCell = [this](platform::GridCell& cell) {
        if (IsExcluded()) cell.paper = QColor(128, 128, 128);
    };
    for (const FitPlace& place : kFitPlaces)
        Dt[place.nr].OnValidate = [this, &place](platform::Field& nr) {
            if (const auto point = FindFitPoint(Program(), Ms.Id(), nr.Text())) TakeFromJob(Dt, place, *point);
        };
    for (const QStringView column : {u"X", u"Y", u"F1", u"F2", u"TYPE"})
        Dt[column].OnChange = [this](platform::Field&) { ForgetParameters(); };

    findChild<QWidget*>(u"Zamknij"_s)->hide();  // "&Anuluj" does it
    auto* row = new QHBoxLayout;
    row->addStretch();
    const auto add = [&](const char* name, const QString& caption, std::function<void()> run) {
        auto* button = new QPushButton(caption);
        button->setObjectName(QLatin1String(name));
        if (run) platform::OnClick(button, std::move(run));
        row->addWidget(button);
        return button;
    };
    add("OkBtn", u"&OK"_s, [this] {
        OkBtnClick();
        Close();
    });
    add("BitBtn2", u"&Oblicz"_s, [this] { Calculate(); });
    platform::OnClick(
        add("BitBtn3", u"&Anuluj"_s, {}), [this] { CancelClick(); }, platform::RunAnyway);
    static_cast<QVBoxLayout*>(layout())->addLayout(row);
}

void TFTrafoPar::FormCreate() {
    TaskWindow::FormCreate();
    if (Ms.Count() == 0 && Ms.CanModify()) Ms.Append();
}

void TFTrafoPar::ShowTask(std::int64_t id) {
    if (!Ms.GoTo(id)) Ms.Append();
}

// Those of other points are none.
void TFTrafoPar::ForgetParameters() {
    for (const QStringView column : kParameterColumns) Ms[column].Clear();
    Ms[kFitError].Clear();
}

// --- the fit

std::optional<FitPoint> TFTrafoPar::RowPoints() {
    const auto primary = PlaceIn(Dt, kFitPlaces[0]), secondary = PlaceIn(Dt, kFitPlaces[1]);
    return primary && secondary ? std::optional(FitPoint{*primary, *secondary}) : std::nullopt;
}

std::vector<FitPoint> TFTrafoPar::ActivePoints() {
    std::vector<FitPoint> points;
    const platform::KeptRow row(Dt);
    for (Dt.First(); !Dt.Eof(); Dt.Next())
        if (const auto point = RowPoints(); point && !IsExcluded()) points.push_back(*point);
    return points;
}

// Excluded points show theirs too, but count for nothing. Returns the error of the fit.
double TFTrafoPar::ComputeResiduals() {
    const TaskValues task = HeaderValues();
    const SimilarityParams similarity = *SimilarityOf(task);
    const auto affine = AffineOf(task);
    const bool isAffine = IsAffine();
    double sum = 0;
    int count = 0;
    QStringList incomplete;
    const platform::KeptRow row(Dt);
    for (Dt.First(); !Dt.Eof(); Dt.Next()) {
        const auto point = RowPoints();
        std::optional<double> residual;
        if (point) {
            const PointXY moved =
                isAffine ? ApplyAffine(*affine, point->primary) : ApplySimilarityTransform(similarity, point->primary);
            residual = DistXY(moved.X, moved.Y, point->secondary.X, point->secondary.Y);
        }
        if (point && !IsExcluded()) {
            sum += *residual * *residual;
            ++count;
        }
        if (const QString nr = PktNrOf(Dt[u"Nr"].Text()); !point && !IsExcluded() && !nr.isEmpty()) incomplete << nr;
        Dt[kResidual].Set(residual);
        Dt.PostIfModified();
    }
    Program().Mesg().warning(u"Pominięto punkty dostosowania bez kompletu współrzędnych", incomplete);
    return FitError(sum, count);
}

// As they lie in the job today.
void TFTrafoPar::TakeFitPoints() {
    const platform::KeptRow row(Dt);
    QStringList moved;
    for (Dt.First(); !Dt.Eof(); Dt.Next()) {
        for (const FitPlace& place : kFitPlaces)
            if (const auto now = MovedFitPoint(Program(), Ms.Id(), Dt, place)) {
                TakeFromJob(Dt, place, *now);
                moved << now->Nr;
            }
        Dt.PostIfModified();
    }
    Program().Mesg().log(u"Parametry obliczono z obecnych współrzędnych punktów dostosowania", moved);
}

// As with a partner that belongs to another point. Even those of an old map lie closer than a fiftieth of the whole.
static bool FitBadly(const std::vector<FitPoint>& points, double error) {
    return error > kBlunder && std::ranges::none_of(points, [&](const FitPoint& point) {
               const auto& [X, Y] = points.front().secondary;
               return DistXY(X, Y, point.secondary.X, point.secondary.Y) > 50 * error;
           });
}

void TFTrafoPar::SBCalcClick() {
    Ms.PostIfModified();
    Dt.PostIfModified();
    const platform::ControlsDisabled still(Dt);
    TakeFitPoints();
    const std::vector<FitPoint> points = ActivePoints();
    if (points.size() < 2) return Program().Mesg().error(u"Za mało punktów dostosowania"_s);
    if (!FitParameters(Ms, points, FitsAffine())) return Program().Mesg().error(u"Zadanie nierozwiązywalne"_s);
    SetState("affine", FitsAffine());
    const double error = ComputeResiduals();
    Ms[kFitError].Set(error);
    Ms.PostIfModified();
    if (FitBadly(points, error))
        Program().Mesg().warning(
            u"Punkty dostosowania nie pasują do siebie. Sprawdź ich numery, współrzędne i błędy Mp"_s);
    if (CopyParam) CopyParam(*this);
    NoteInTransformations();
}

// The others that were fitted to these points are due.
void TFTrafoPar::NoteInTransformations() {
    platform::Query(Program().Database(),
                    "update MASTER set State = json_set(coalesce(nullif(State, ''), '{}'), '$.changed', 'since') "
                    "where Type = 'TRF' and F3 = :points and (X1, Y1, X2, Y2, F1, F2) is not "
                    "(select X1, Y1, X2, Y2, F1, F2 from MASTER where ID = :points)")
        .Bind("points", Ms.Id())
        .Execute();
}

// Where there are points, the parameters are theirs.
void TFTrafoPar::OkBtnClick() {
    if (Dt.Count() > 0) return Calculate();
    if (CopyParam && (SimilarityOf(HeaderValues()) || AffineOf(HeaderValues()))) CopyParam(*this);
}

// One that is only half typed would be named by each "Przelicz".
void TFTrafoPar::CancelClick() {
    Dt.Cancel();
    Ms.Cancel();
    const TaskValues task = HeaderValues();
    if (Dt.Count() < 2 && !SimilarityOf(task) && !AffineOf(task)) DeleteTask(Ms.Data(), Ms.Id());
    Close();
}

// --- the points

void TFTrafoPar::AddRow(const QString& nr, const QString& nr1, const RowCoordinates& given) {
    Dt.Append();
    const auto& [primary, secondary] = kFitPlaces;
    Dt[primary.nr].Set(nr);
    Dt[secondary.nr].Set(nr1);
    const QStringView kColumns[] = {primary.x, primary.y, secondary.x, secondary.y};
    for (size_t i = 0; i < given.size(); ++i)
        if (given[i] || given[i ^ 1]) Dt[kColumns[i]].Set(given[i]);  // an X and its Y come from one place
    Dt.Post();
}

void TFTrafoPar::SBMasClick() {
    const std::vector<Punkt> points = Program().The<TDlgListPkt>().Choose();
    auto& numbering = Program().The<TDlgOpcjeTrafo>();
    if (points.empty() || !numbering.Ask()) return;
    const platform::KeptRow here(Dt);
    for (const Punkt& point : platform::Stepping(windowTitle(), points)) AddRow(point.Nr, numbering.MakeNr(point.Nr));
}

// Points that another job has under the same numbers, in its own system. They stay as they were read there.
void TFTrafoPar::FitOtherJob() {
    const QPointer that = this;  // goes with the open job, should that be deleted in the chooser
    TDlgObiekty jobs(Program());
    if (jobs.ShowModal() != platform::ModalResult::Ok || !that) return;
    PointBase other(jobs.CurrSel());
    const platform::KeptRow row(Dt);
    QHash<QString, std::int64_t> known;
    for (Dt.First(); !Dt.Eof(); Dt.Next()) known[PktNrOf(Dt[u"Nr"].Text())] = Dt.Id();
    for (const Punkt& there : Program().The<TDlgListPkt>().ChooseFrom(other.Database())) {
        const auto here = FindFitPoint(Program(), Ms.Id(), there.Nr);
        if (!here || !Program().Points().IsPlaced(there)) continue;
        if (!known.contains(there.Nr)) {
            AddRow(there.Nr, {}, {here->X, here->Y, there.X, there.Y});
        } else if (Dt.GoTo(known[there.Nr])) {  // read once more
            Dt[kFitPlaces[1].x].Set(there.X);
            Dt[kFitPlaces[1].y].Set(there.Y);
            Dt.Post();
        }
    }
}

// --- files with one section, which other windows read too

QString CalibrationText(const Formats& format, platform::Table& rows, bool affine) {
    QStringList lines;
    int count = 0;
    const platform::ControlsDisabled still(rows);
    const platform::KeptRow row(rows);
    for (rows.First(); !rows.Eof(); rows.Next()) {
        if (const platform::Field* type = rows.Find(u"TYPE"); type && type->Integer() == -1) continue;
        ++count;
        const auto& [primary, secondary] = kFitPlaces;
        const std::pair<const char*, QString> values[] = {
            {"NRP", rows[primary.nr].Text()},
            {"NRW", rows[secondary.nr].Text()},
            {"PktXP", format.FieldToStrXY(rows[primary.x])},
            {"PktYP", format.FieldToStrXY(rows[primary.y])},
            {"PktXW", format.FieldToStrXY(rows[secondary.x])},
            {"PktYW", format.FieldToStrXY(rows[secondary.y])},
            {"akt", u"1"_s},
        };
        for (const auto& [key, value] : values)
            lines << QString::fromLatin1(key) + QString::number(count) + u'=' + value;
    }
    const QString head = u"[Calibration]\nType=%1\nIlePKT=%2\n"_s.arg(int(affine)).arg(count);
    return head + lines.join(u'\n') + u'\n';
}

void SaveCalibration(Session& session, const QString& text) {
    Prompts::FileQuestion question{.title = u"Zapisz jako"_s};
    const auto file = AskFileToSave(session, question);
    if (!file) return;
    if (const auto written = platform::WriteTextFile(*file, text); !written) throw DataError(written.error());
}

void TFTrafoPar::SaveFile() {
    ComputeIfChanged();
    SaveCalibration(Program(), CalibrationText(Program().Format(), Dt, FitsAffine()));
}

void TFTrafoPar::ReadFile() {
    Prompts::FileQuestion question{.title = u"Otwórz"_s};
    const auto file = AskFileToOpen(Program(), question);
    if (!file) return;
    const platform::IniFile ini(*file);
    const QString section = u"Calibration"_s;
    const int count = ini.ReadInteger(section, u"IlePKT"_s);
    if (count <= 0) throw DataError(u"W pliku nie ma punktów dostosowania"_s);
    platform::Command command(Dt.Data());  // a file that can't be read takes no row away
    if (Dt.Count() > 0 && Prompts::The().AskToLose(u"Skasować dane z formularza?"_s))
        while (Dt.Count() > 0) Dt.Delete();
    // A saved point ends with this key. Without the last one, the file may end in the middle of a number.
    const auto isWhole = [&](int i) { return !ini.ReadString(section, u"akt%1"_s.arg(i)).isEmpty(); };
    if (isWhole(1) && !isWhole(count))
        throw DataError(u"Plik jest niepełny: za ostatnim punktem brakuje wiersza akt%1=1"_s.arg(count));
    for (int i = 1; i <= count; ++i) {
        const auto text = [&](const char* key) {
            return ini.ReadString(section, QString::fromLatin1(key) + QString::number(i));
        };
        const auto number = [&](const char* key) -> std::optional<double> {
            if (text(key).isEmpty()) return {};  // a comparison may have saved a pair that lacks some
            const auto value = platform::ReadNumber(text(key), platform::DecimalMark::Either);
            if (!value) throw DataError(u"Punkt %1: błędna liczba \"%2\""_s.arg(i).arg(text(key)));
            return *value;
        };
        constexpr const char* kKeys[] = {"NRP", "NRR", "NRW", "PktXP", "PktXW"};
        if (std::ranges::all_of(kKeys, [&](const char* key) { return text(key).isEmpty(); }))
            throw DataError(u"Plik jest niepełny: brak punktu %1 z %2"_s.arg(i).arg(count));
        const QString nr = text("NRP");
        AddRow(nr.isEmpty() ? text("NRR") : nr, text("NRW"),
               {number("PktXP"), number("PktYP"), number("PktXW"), number("PktYW")});
    }
    command.Commit();
}

// --- report and sketch

void TFTrafoPar::WriteReport() {
    Report& report = Program().Report();
    const auto line = [&](const QString& text, std::initializer_list<QStringView> columns) {
        std::vector<platform::FormatArg> values;
        for (const QStringView column : columns) values.emplace_back(Ms[column].DisplayText());
        report.ReportLineFmt(text, std::move(values));
    };
    report.ReportLine(u"Punkty dostosowania transformacji"_s);
    if (IsAffine()) {
        line(u"Parametry transformacji: X0=%12s  Y0=%12s"_s, {u"X3", u"Y3"});
        line(u"a1=%s  a2=%s a3=%s a4=%s"_s, {u"H1", u"H2", u"H3", u"H4"});
    } else {
        line(u"Punkt ciężkości ukł. pierwotnego:$XB=%12s $YB=%12s"_s, {u"X1", u"Y1"});
        line(u"Punkt ciężkości układu wtórnego: $xb=%12s $yb=%12s"_s, {u"X2", u"Y2"});
        line(u"Współczynniki: u=%s  v=%s"_s, {u"F1", u"F2"});
    }
    line(u"Błąd transformacji m=%s"_s, {kFitError});
    report.ReportGrid(Dt, Grid->ReportColumns());
    ForEachRow([&] {  // the table has none of them
        if (IsExcluded())
            report.ReportLineFmt(u"Wyłączony z obliczeń: %s  Mp=%s"_s,
                                 {PktNrOf(Dt[u"Nr"].Text()), Dt[kResidual].DisplayText()});
    });
}

namespace {

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& rows = window.Dt;
    szkic.SetPen(Qt::DotLine);
    const auto& [primary, secondary] = kFitPlaces;
    for (rows.First(); !rows.Eof(); rows.Next()) {
        szkic.PktXY(rows[primary.nr], rows[primary.x], rows[primary.y], 1);
        szkic.PktXY(rows[secondary.nr], rows[secondary.x], rows[secondary.y], 0);
    }
    szkic.SetPen(Qt::SolidLine);
}

const TaskDescription kTrafoPar = {
    .window = "TFTrafoPar",
    .code = "TRP",
    .caption = "Parametry transformacji",
    .menu = "&Parametry transformacji",
    .header = {{"",
                {{"X1", "XB"},
                 {"Y1", "YB"},
                 {"X2", "xb"},
                 {"Y2", "yb"},
                 {"F1", "u", kFactor},
                 {"F2", "v", kFactor},
                 {"F3", "m", kFactor, true}}}},
    .lines = {"F1 F2 F3"},
    .startsNew = false,
    .rows = {{.name = "Nr", .caption = "Nr uk. pierw", .kind = kNumber, .width = 12},
             {.name = "X", .caption = "X uk. pierw", .width = 12},
             {.name = "Y", .caption = "Y uk. pierw", .width = 12},
             {.name = "Nr1", .caption = "Nr uk.wtórny", .kind = kNumber, .width = 12},
             {.name = "F1", .caption = "X uk.wtórny", .width = 12},
             {.name = "F2", .caption = "Y uk.wtórny", .width = 12},
             {"F3", "Mp", kDist, true, 7},
             {.name = "TYPE", .readOnly = true, .visible = false}},
    .buttons = {{"SpeedButton1", "Wyłącz", "Wyłącz z obliczeń", ExcludeRow},
                {"SBMas", "Z listy...", "Dodaj punkty z listy", Call<&TFTrafoPar::SBMasClick>}},
    .menuItems = {{"Dopasuj1", "&Dopasuj punkty z innego obiektu", "", Call<&TFTrafoPar::FitOtherJob>},
                  {"Zapisdopliku1", "Zapis do pliku", "", Call<&TFTrafoPar::SaveFile>},
                  {"Odczytzpliku1", "Odczyt z pliku", "", Call<&TFTrafoPar::ReadFile>}},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known<TFTrafoPar>(kTrafoPar);

}  // namespace
}  // namespace fieldor
