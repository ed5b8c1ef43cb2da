// "Edycja Kierunków": the sets of directions of the adjustment, a task for each station.
#include <QBoxLayout>
#include <QCheckBox>
#include <QKeyEvent>
#include <QLabel>

#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/services/ProgramFiles.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/AdjustmentTasks.h"
#include "APPS/Fieldor/core/tasks/HandedOver.h"
#include "APPS/Fieldor/core/tasks/RowContents.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/network/adjustment/NetworkResults.h"
#include "APPS/Fieldor/network/observations/Repeated.h"
#include "APPS/Fieldor/network/observations/windows/StationSights.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/ui/BoundChoices.h"
#include "PLATFORM/ui/Controls.h"

namespace fieldor {
namespace {

using namespace Qt::StringLiterals;
using platform::Field;
using platform::Value;

constexpr QStringView kStation = u"N1";  // of a set
constexpr QStringView kTarget = u"Nr", kType = u"Type", kDirection = u"F1", kDistance = u"F2", kComputed = u"F3";
constexpr QStringView kDirectionError = u"X", kDistanceError = u"Y";
constexpr int kAdjusted = 1;  // in kType: the row takes part
constexpr double kLongestSight = 700;

const QString kSection = u"FEditKierWyr"_s;
const QString kTitle = u"Kierunki i odległości do wyrównania"_s;

// The boxes that choose the columns. Each set keeps its own; the options of the program tell how the user left them,
// for the sets to come.
const struct View {
    QString name, key, caption;
    QStringList columns;
    bool shows;
} kViews[] = {
    {u"CBKierunki"_s, u"CBKierunki"_s, u"Tylko kierunki"_s, {"Type", "F2", "Y"}, false},
    {u"CBOblk"_s, u"CBOblk"_s, u"Błędy kierunków"_s, {"F3", "Vk", "MvK", "VMvK"}, true},
    {u"CBOblD"_s, u"CBObld"_s, u"Błędy długości"_s, {"DObl", "Vd", "MVd", "VMvD"}, true},
};

class TFEditWyrKier : public TaskWindow {
public:
    TFEditWyrKier(Session& session, QWidget* owner, const TaskDescription& what);
    void SBCalcClick() override;
    void SBPrintAllClick();
    void ReportAllSets();
    void DeleteRow() override;
    void BitBtn1Click();

protected:
    bool ComputesRows() const override { return true; }  // it gives no points
    void DtNewRecord() override { StartReadings(); }
    void StartReadings() override { Dt[kType].Set(kAdjusted); }
    void DtCalcFields() override;
    void ShowColumns() override;
    void WriteReport() override;

private:
    void MakeViews();
    void SaveViews();
    void Rename(const char* name, const char* caption);
    void SetUpType();
    void ToggleType();
    void DrawCell(platform::GridCell& cell);
    bool IsShown(const QString& view) const { return findChild<QCheckBox*>(view)->isChecked(); }
    std::optional<Punkt> Find(const QString& nr);
    void CompareDistance(double computed, double growth);
    void CompareDirection(double growth);
    void ReportSet(const std::vector<platform::GridColumn>& columns);
    bool AddSet(const TSetup& setup, const StationSights& station, const ObservationImport& how);

    AdjustedPlaces fPlaces{Program().Database(), NetworkKind::Plane};
};

TFEditWyrKier::TFEditWyrKier(Session& session, QWidget* owner, const TaskDescription& what)
    : TaskWindow(session, owner, what) {
    Rename("SBOpen", "Inne stanowisko");
    Rename("Odczytzadania1", "I&nne stanowisko");
    Rename("SBNowy", "Nowe stanowisko");
    Rename("Nowy1", "&Nowe stanowisko");
    platform::SetHint(findChild<QWidget*>(u"SBCalc"_s), u"Oblicz błędy kierunków"_s);
    findChild<QWidget*>(u"SBSzkic"_s)->hide();
    findChild<QAction*>(u"Szkic1"_s)->setVisible(false);
    MakeViews();
    SetUpType();
    Dt[kDistance].OnValidate = [this](Field& distance) {
        if (distance.Number() > kLongestSight) Program().Mesg().warning(u"Uwaga! Podejrzana wartość odległości"_s);
    };
    Grid->OnDrawCell = [this](platform::GridCell& cell) { DrawCell(cell); };
    OnClose = [this] { SaveViews(); };
}

void TFEditWyrKier::Rename(const char* name, const char* caption) {
    auto* command = findChild<QObject*>(QString::fromLatin1(name));
    command->setProperty("text", QString::fromUtf8(caption));
    if (auto* button = qobject_cast<QWidget*>(command)) platform::SetHint(button, QString::fromUtf8(caption));
}

void TFEditWyrKier::MakeViews() {
    QBoxLayout& line = AddLineAboveGrid();
    line.addWidget(new platform::Navigator(Ms));
    line.addWidget(new QLabel(u"ID:"_s));
    auto* id = new platform::BoundLabel(Ms, u"ID"_s);
    id->setObjectName(u"DBText1"_s);
    line.addWidget(id);
    line.addStretch();
    const platform::IniFile options(ProgramDirFile(kOptionsFile));
    for (const View& view : kViews) {
        auto* box = new QCheckBox(view.caption);
        box->setObjectName(view.name);
        box->setChecked(options.ReadBool(kSection, view.key, false));
        connect(box, &QCheckBox::toggled, this, &TFEditWyrKier::ShowColumns);
        line.addWidget(box);
    }
}

void TFEditWyrKier::SaveViews() {
    if (IsBatchWindow(*this)) return;
    platform::IniFile options(ProgramDirFileToWrite(kOptionsFile));
    for (const View& view : kViews) options.WriteBool(kSection, view.key, IsShown(view.name));
    KeepSettings(options);
}

void TFEditWyrKier::ShowColumns() {
    for (const View& view : kViews)
        for (const QString& column : view.columns) (*Grid)[column].visible = IsShown(view.name) == view.shows;
    findChild<QWidget*>(u"SBCalc"_s)->setVisible(IsShown(u"CBOblk"_s));
    Grid->Redraw();
}

// --- rows

void TFEditWyrKier::SetUpType() {
    Dt[kType].OnGetText = [](const Field& type) { return type.Integer() > 0 ? u"Naw"_s : QString(); };
    Dt[kType].OnSetText = [](Field& type, const QString& typed) {
        type.Set(typed.trimmed().isEmpty() ? Value() : Value(std::int64_t(kAdjusted)));
    };
    Grid->OnKeyDown = [this](QKeyEvent& event) {
        const bool isCharacter =
            event.key() < Qt::Key_Escape && !(event.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
        const bool toggles = isCharacter && Grid->SelectedField() == kType;
        if (toggles) ToggleType();
        return toggles;
    };
    Grid->OnDblClick = [this, pick = Grid->OnDblClick] { Grid->SelectedField() == kType ? ToggleType() : pick(); };
}

void TFEditWyrKier::ToggleType() { Dt[kType].Set(Dt[kType].Integer() < 1 ? Value(std::int64_t(kAdjusted)) : Value()); }

void TFEditWyrKier::DrawCell(platform::GridCell& cell) {
    const QColor grey(128, 128, 128);
    const bool takesPart = Dt[kType].Integer() == kAdjusted;
    if (!takesPart) cell.paper = grey;
    const QString& column = cell.field.Name();
    if (!cell.field.IsNull() || (column != kDirectionError && column != kDistanceError)) return;
    cell.text = Dt[column == kDirectionError ? u"MkTemp" : u"MdTemp"].DisplayText();
    cell.ink = takesPart ? grey : grey.lighter();
}

std::optional<Punkt> TFEditWyrKier::Find(const QString& nr) {
    const auto point = Program().Points().FindPlaced(nr);
    return point ? std::optional(fPlaces.Of(*point)) : std::nullopt;
}

void TFEditWyrKier::DtCalcFields() {
    const auto station = Find(Ms[kStation].Text()), target = Find(Dt[kTarget].Text());
    if (!station || !target) return;
    const double growth = GrowthOfErrors(Program(), NetworkKind::Plane);
    CompareDistance(GroundDistPkt(Program().Setup(), *station, *target), growth);
    CompareDirection(growth);
}

void TFEditWyrKier::CompareDistance(double computed, double growth) {
    const double own = Dt[kDistanceError].Number().value_or(0), measured = Dt[kDistance].Number().value_or(0);
    const double error = own != 0 ? own : DistanceErrorAt(Program().Setup(), computed), expected = error * growth;
    Dt[u"DObl"].Set(computed);
    Dt[u"MdTemp"].Set(error);
    if (expected > 0) Dt[u"MVd"].Set(expected);
    if (measured <= 0 || computed <= 0) return;
    Dt[u"Vd"].Set(measured - computed);
    if (expected > 0) Dt[u"VMvD"].Set((measured - computed) / expected);
}

// In radians: packed degrees, minutes and seconds can't be subtracted or divided.
void TFEditWyrKier::CompareDirection(double growth) {
    const TSetup setup = TaskSetup();
    const double own = Dt[kDirectionError].Number().value_or(0);
    const Angle error = own != 0 ? AngleToRad(setup, own) : DirectionErrorAt(setup, Dt[kDistance].Number().value_or(0));
    Dt[u"MkTemp"].Set(RadToAngle(setup, error));
    const auto measured = Dt[kDirection].Number(), computed = Dt[kComputed].Number();
    if (!measured || !computed) return;
    const Angle difference = MeanAzimuth(AngleToRad(setup, *computed), AngleToRad(setup, *measured)).difference;
    const Angle expected = error * growth;
    Dt[u"Vk"].Set(RadToAngle(setup, difference));
    if (expected.Radians() <= 0) return;
    Dt[u"MvK"].Set(RadToAngle(setup, expected));
    Dt[u"VMvK"].Set(difference.Radians() / expected.Radians());
}

void TFEditWyrKier::DeleteRow() {
    if (Dt.Count() > 0 && platform::Prompts::The().AskToLose(u"Skasować tą daną z tabeli ?"_s)) Dt.Delete();
}

// The first direction that was measured orients the set.
void TFEditWyrKier::SBCalcClick() {
    Ms.PostIfModified();
    const TSetup setup = TaskSetup();
    const auto station = Find(Ms[kStation].Text());
    if (!station) return Program().Mesg().error(u"Brak współrzędnych stanowiska "_s + Ms[kStation].Text());
    std::vector<std::optional<Angle>> azimuths;
    std::optional<Angle> orientation;
    ForEachRow([&] {
        const auto target = Find(Dt[kTarget].Text());
        const auto azimuth =
            azimuths.emplace_back(target ? std::optional(AzimuthPkt(*station, *target)) : std::nullopt);
        const auto direction = RowValues().AngleOf(kDirection);
        if (!orientation && azimuth && direction && Dt[kType].Integer() == kAdjusted)
            orientation = *direction - *azimuth;
    });
    ForEachRow([&] {
        if (Dt[kType].Integer() != kAdjusted) return;
        std::optional<double> computed;
        if (const auto azimuth = azimuths[Dt.Row()]; azimuth && orientation)
            computed = RadToAngle(setup, FullCircle(*orientation + *azimuth));
        if (Dt[kComputed].Number() != computed) Dt[kComputed].Set(computed);
        Dt.PostIfModified();
    });
}

// --- reports

void TFEditWyrKier::ReportSet(const std::vector<platform::GridColumn>& columns) {
    Report& report = Program().Report();
    report.ReportLineFmt(u"Stanowisko: %5s", {Ms[kStation].Text()});
    report.ReportGrid(Dt, columns);
}

void TFEditWyrKier::WriteReport() {
    Program().Report().ReportLine(kTitle);
    ReportSet(Grid->ReportColumns());
}

// All sets as the one in sight is shown.
void TFEditWyrKier::SBPrintAllClick() {
    Ms.PostIfModified();
    Dt.PostIfModified();
    Report& report = Program().Report();
    report.ReportBegin();
    report.ReportLine(kTitle);
    ReportAllSets();
    report.ReportEnd();
}

void TFEditWyrKier::ReportAllSets() {
    const MessageMode collecting(Program().Mesg(), TMsgType::mtWsad);
    const auto columns = Grid->ReportColumns();
    const bool computes = IsShown(u"CBOblk"_s);
    const platform::KeptRow shown(Ms);
    platform::Progress progress(kTitle, Ms.Count());
    for (Ms.First(); !Ms.Eof(); Ms.Next()) {
        progress.Step();  // a report that lacks some sets would pass for whole
        if (computes) SBCalcClick();
        ReportSet(columns);
        ReportReadings();
    }
}

// --- from recorded stations

std::vector<MeanOfDirections> DirectionsOf(const TSetup& setup, const StationSights& station,
                                           const ObservationImport& how) {
    std::vector<RepeatedDirection> rows;
    for (const StationSights::Sight& sight : station.sights)
        rows.push_back({PktNrOf(sight.target), sight.direction, sight.distance});
    if (how.average) return AverageRepeatedObservations(rows, how.maxDD, AngleToRad(setup, how.maxDHz));
    std::vector<MeanOfDirections> single;
    for (const RepeatedDirection& row : rows) single.push_back({{int(single.size())}, row.direction, row.distance});
    return single;
}

// False: it is there already, and would count twice.
bool TFEditWyrKier::AddSet(const TSetup& setup, const StationSights& station, const ObservationImport& how) {
    std::vector<RowContents> rows;
    for (const MeanOfDirections& mean : DirectionsOf(setup, station, how)) {
        const StationSights::Sight& first = station.sights[mean.rows.front()];
        // A reference that is merged into a picket still takes part.
        const bool takesPart = std::ranges::any_of(
            mean.rows, [&](int row) { return platform::ToNumber(station.sights[row].type) == kAdjusted; });
        rows.push_back({{kTarget.toString(), first.target},
                        {kType.toString(), takesPart ? Value(std::int64_t(kAdjusted)) : first.type},
                        {kDirection.toString(), mean.direction ? Value(RadToAngle(setup, *mean.direction)) : Value()},
                        {kDistance.toString(), mean.distance ? Value(*mean.distance) : Value()}});
    }
    if (HasDirections(Dt.Data(), station.nr, rows)) return false;
    Ms.Append();
    Ms[kStation].Set(station.nr);
    KeepSetup(Ms, setup);
    Ms.Post();
    for (RowContents& row : rows) {
        row[u"Master"_s] = Ms.Id();
        AddRow(Dt.Data(), Dt.Name(), row);
    }
    return true;
}

void TFEditWyrKier::BitBtn1Click() {
    Ms.PostIfModified();
    const platform::KeptRow here(Dt);
    const auto chosen = ChooseSights(Program(), TDlgImpKier::Directions);
    if (!chosen) return;
    const QStringList before = StationsWithDirections(Dt.Data());
    const TSetup setup = TaskSetup();  // all as the set in sight: those that are there already are found by it
    QStringList again;
    for (const StationSights& station : platform::Stepping(u"Import pomiarów"_s, chosen->stations))
        if (!AddSet(setup, station, chosen->how)) again << station.nr;
    Program().Mesg().warning(u"Pominięto stanowiska, które już są w module Wyrównanie", again);
    TellMoreDirections(Program(), before);
    HandedOver(Program(), NetworkKind::Plane, chosen->tasks);
}

TaskColumn Derived(const char* name, const char* caption, TaskColumnKind kind) {
    return {.name = name, .caption = caption, .kind = kind, .visible = false, .computed = true};
}

TaskColumn Ratio(const char* name, const char* caption) {
    return {.name = name, .caption = caption, .width = 8, .visible = false, .computed = true, .format = "0.00"};
}

const TaskDescription kEditWyrKier = {
    .window = "TFEditWyrKier",
    .code = "+KR",
    .caption = "Edycja Kierunków",
    .menu = "&Edycja",
    .calcCaption = "&Oblicz błędy kierunków",
    .header = {{"", {{"N1", "Stanowisko", kNumber}}}},
    .defaults = {{"Typ1", 0}, {"Typ2", 0}},
    .stored = {{"Typ1"}, {"Typ2"}},
    .startsNew = false,
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber},
             {.name = "Type", .caption = "Typ", .kind = kText, .width = 5},
             {"F1", "Kier.Hz", kAngle},
             {"F2", "Odl.zred."},
             {"X", "Błąd kier.", kAngle},
             {"Y", "Błąd odl."},
             {"F3", "Hz Obl.", kAngle, true},
             Derived("Vk", "Vk=Pom-Obl", kAngle),
             Derived("MvK", "Mv kier.", kAngle),
             Ratio("VMvK", "v/mv kr"),
             Derived("DObl", "D Obl.", kDist),
             Derived("Vd", "Vd=Pom-Obl", kDist),
             Derived("MVd", "Mv D", kDist),
             Ratio("VMvD", "v/mv D"),
             Derived("MdTemp", "", kDist),
             Derived("MkTemp", "", kAngle)},
    .list = {{"N1", "Stanowisko"}, {"ID", "ID"}},
    .buttons = {{"SBPrintAll", "Wszystkie", "Raport z wszystkich stanowisk", Call<&TFEditWyrKier::SBPrintAllClick>},
                {"SpeedButton1", "Kasuj wiersz", "Kasuj wiersz",
                 [](TaskWindow& w) { w.Grid->DeleteRow([&w] { static_cast<TFEditWyrKier&>(w).DeleteRow(); }); }},
                {"BitBtn1", "Import z modułu Rejestrator", "Import z modułu Rejestrator",
                 Call<&TFEditWyrKier::BitBtn1Click>}},
    .menuItems = {{"RaportWszystkich1", "Raport z wszystkich stanowisk", "", Call<&TFEditWyrKier::SBPrintAllClick>},
                  {"Import1", "Import z modułu Rejestrator", "", Call<&TFEditWyrKier::BitBtn1Click>}},
};
const KnownWindow kThis = Known<TFEditWyrKier>(kEditWyrKier);

}  // namespace
}  // namespace fieldor
