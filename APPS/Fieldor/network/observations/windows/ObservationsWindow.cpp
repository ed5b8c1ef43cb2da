/*
 * Edits the observations of a network in a window that handles one kind at a time. An entry in a
 * table of modes decides the columns, their labels, the task code and the error field, while the
 * kinds share the same detail table. Fields must be declared before the grid is built, and the
 * master task found before the details open. For each row the misfit against the session's points
 * is computed, and it feeds the grid, its colours and the report. Averaging, export and the list
 * of duplicates walk the detail rows and then return to the row the user was on.
 */
#include "APPS/Fieldor/network/observations/windows/ObservationsWindow.h"

#include <QCheckBox>
#include <cmath>

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/points/windows/PickPointDialog.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownWindow.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSwitches.h"
#include "APPS/Fieldor/network/adjustment/NetworkResults.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"

namespace fieldor {

using platform::Prompts;

namespace {
enum : int { kLength = 0, kAngle = 1, kHeight = 2, kRatio = -2 };  // tags, by which numbers are shown
constexpr double kGross = 3;                                       // for v/mv
constexpr const char* kNumbers[] = {"Nr", "Nr1", "Nr2"};
// DeclareFields pairs these by position with its labels, so both lists must keep the same order.
constexpr const char* kMisfits[] = {"Obl", "V", "Mv", "Vmv"};
}  // namespace

struct EditColumn {
    const char* name;
    const char* label;
    int tag = kLength;
};

// What a stored field means depends on the kind: X is the error of an angle, or mx of a point or
// vector, and F1 is an angle or dx. A mode ties each field to its label and format.
struct EditMode {
    ObservationKind kind;
    const char* method;  // by which the menu and the task list know it
    // Stored as Type of the master record, which is how SeekTaskOfType finds the task of this
    // kind.
    const char* code;
    std::vector<EditColumn> columns;
    const char* MField;  // with the standard error; nullptr: none, or two
    int computed;        // tag of the computed columns
};

namespace {

using Kind = ObservationKind;

// kKnown at the end refers to each entry by its index, so a new kind needs an item there too.
const EditMode kModes[] = {
    {Kind::Boki,
     "ShowBoki",
     "+BK",
     {{"Nr", "Początek"}, {"Nr1", "Koniec"}, {"F2", "Długość"}, {"Y", "Błąd md"}},
     "Y",
     kLength},
    {Kind::Katy,
     "ShowKaty",
     "+KT",
     {{"Nr", "Centralny"}, {"Nr1", "Lewy"}, {"Nr2", "Prawy"}, {"F1", "Kąt", kAngle}, {"X", "Błąd mk", kAngle}},
     "X",
     kAngle},
    {Kind::Azymuty,
     "ShowAzymuty",
     "+AZ",
     {{"Nr", "Początek"}, {"Nr1", "Koniec"}, {"F1", "Azymut", kAngle}, {"X", "Błąd mk", kAngle}},
     "X",
     kAngle},
    {Kind::Punkty, "ShowPunkty", "+NP", {{"Nr", "Nr"}, {"X", "mx"}, {"Y", "my"}}, nullptr, kLength},
    {Kind::DH,
     "ShowDh",
     "+DH",
     {{"Nr", "Początek"}, {"Nr1", "Koniec"}, {"F3", "Przewyższ.", kHeight}, {"H", "Waga dH", kHeight}},
     "H",
     kHeight},
    {Kind::WektoryGPS,
     "ShowWektoryGPS",
     "+GP",
     {{"Nr", "Początek"}, {"Nr1", "Koniec"}, {"F1", "dx"}, {"F2", "dy"}, {"X", "mx"}, {"Y", "my"}},
     nullptr,
     kLength},
};

QString Text(const char* text) { return QString::fromUtf8(text); }
NetworkKind NetworkOf(Kind kind) { return kind == Kind::DH ? NetworkKind::Levelling : NetworkKind::Plane; }
bool IsNumberColumn(const QString& column) { return column.startsWith(u"Nr"); }

}  // namespace

TFEditWyr::TFEditWyr(Session& session, QWidget* owner, const EditMode& mode)
    : Form(owner),
      fSession(session),
      fMode(mode),
      fPlaces(session.Database(), NetworkOf(mode.kind)),
      Ms(session.Database(), QStringLiteral("MASTER"), this),
      Dt(session.Database(), QStringLiteral("DETAIL"), this),
      fPoints(session.Database(), QStringLiteral("POINTS"), this) {
    setObjectName(QStringLiteral("FEditWyr"));
    setWindowTitle(QStringLiteral("Edycja pomiarów"));
    // Qt deletes the window when it closes, so it must be created with new, as Known does.
    setAttribute(Qt::WA_DeleteOnClose);
    Ms.setObjectName(QStringLiteral("Ms"));
    Dt.setObjectName(QStringLiteral("Dt"));
    DeclareFields();
    auto* all = new QVBoxLayout(this);
    MakeButtons(*all);
    MakeGrid(*all);
    // Needs Grid, which gets its context menu here. The buttons can be made earlier because their
    // commands touch Grid only when clicked.
    MakeMenus();
    InitCalcForm(session, *this);
    SeekTaskOfType();
    Dt.Open();
    fPoints.SetRange(QStringLiteral("ID"), std::int64_t(0));  // none need be read for that
    // Obl and V depend on the coordinates, so a changed point is passed on as a change of the
    // detail table.
    fPoints.DataChange = [this] { Dt.Data().Changed(Dt.Name(), 0, false); };
    fPoints.Open();
    // The window for points has no such box, so the misfit columns are simply hidden there.
    if (auto* box = findChild<QCheckBox*>(QStringLiteral("CBBledy")))
        KeepWithTask(*box, Ms, [this](bool on) { ShowMisfits(on); });
    else
        ShowMisfits(false);
}

// Leaves Ms on a record of this kind and creates one when there is none: the details hang on it,
// and without it new rows would have no master. Of several, the first is taken.
void TFEditWyr::SeekTaskOfType() {
    const QString code = Text(fMode.code);
    Ms.SetRange(QStringLiteral("Type"), code);
    Ms.NewRecord = [this, code] { Ms[u"Type"].Set(code); };  // also of one that was deleted while this window is open
    Ms.Open();
    if (Ms.Count() > 0) return Ms.First();
    Ms.Append();
    Ms.Post();
}

// --- parts

void TFEditWyr::DeclareFields() {
    for (const char* name : {"ID", "Type", "State"}) Ms.Stored(Text(name));
    for (const char* name : {"ID", "Master", "Type", "Nr", "Nr1", "Nr2", "F1", "F2", "F3", "X", "Y", "H", "State"})
        Dt.Stored(Text(name));
    Dt.SetMaster(Ms, QStringLiteral("Master"));
    for (const EditColumn& column : fMode.columns) {
        platform::Field& field = Dt[Text(column.name)];
        field.DisplayLabel = Text(column.label);
        field.Tag = column.tag;
        if (fMode.kind != Kind::DH && (field.Name() == u"X" || field.Name() == u"Y"))
            field.OnValidate = [this](platform::Field& f) { CheckError(f); };
    }
    constexpr const char* kLabels[] = {"Obl.", "V=Pom-Obl", "mv", "v/mv"};
    for (size_t i = 0; i < std::size(kMisfits); ++i) {
        platform::Field& field = Dt.Calculated(Text(kMisfits[i]));
        field.DisplayLabel = Text(kLabels[i]);
        field.Tag = fMode.computed;
    }
    // Set after the loop, which gave it the tag of the other computed columns: v/mv is a pure
    // ratio and must not be shown as an angle or a length.
    Dt[u"Vmv"].Tag = kRatio;
    // Holds the assumed error, which DrawCell shows in place of an empty own one. MPrintable below
    // is the text that goes into the report.
    Dt.Calculated(QStringLiteral("mTemp")).Tag = fMode.computed;
    Dt.Calculated(QStringLiteral("MPrintable"), platform::Field::Type::Text).DisplayLabel = QStringLiteral("Błąd");
    Dt.CalcFields = [this] { CalcFields(); };
    if (fMode.kind == Kind::Punkty)
        Dt.BeforePost = [this] {
            // CheckError sees only fields that are entered, so a row in which mx or my was never
            // touched is caught here. An empty value counts as 0.
            if (Dt[u"X"].Number().value_or(0) == 0 || Dt[u"Y"].Number().value_or(0) == 0)
                fSession.Mesg().error(QStringLiteral("Wprowadź niezerowe wartości mx i my"));
        };
}

void TFEditWyr::MakeButtons(QBoxLayout& to) {
    auto* row = new QHBoxLayout;
    row->setSpacing(0);
    const auto add = [&](const char* name, const char* caption, const char* hint, void (TFEditWyr::*run)()) {
        row->addWidget(
            new platform::SpeedButton(Text(name), Text(caption), Text(hint), [this, run] { (this->*run)(); }));
    };
    add("SBPrint", "Raport", "Raport", &TFEditWyr::Print);
    row->addWidget(new platform::SpeedButton(QStringLiteral("SBClear"), QStringLiteral("Wyczyść"),
                                             QStringLiteral("Wyczyść"), [this] { ClearTableAsk(Dt); }));
    auto* remove = new platform::SpeedButton(Text("SBDelete"), Text("Kasuj wiersz"), Text("Kasuj wiersz"));
    platform::OnClick(
        remove, [this] { DeleteRow(); }, platform::RunAnyway);
    row->addWidget(remove);
    add("SBWylacz", "Wyłącz z obliczeń", "Wyłącz z obliczeń", &TFEditWyr::LeaveOut);
    add("SBSzukaj", "Szukaj nr..", "Szukaj nr..", &TFEditWyr::Search);
    add("SBDuplikaty", "2*", "Wyszukiwanie duplikatów", &TFEditWyr::ListDuplicates);
    if (fMode.kind == Kind::DH)
        add("BitBtn1", "Import dh z modułu Rejestrator", "Import dh z modułu Rejestrator", &TFEditWyr::ImportStations);
    row->addStretch();
    row->addWidget(platform::ClosingButton(*this));
    to.addLayout(row);
}

void TFEditWyr::MakeGrid(QBoxLayout& to) {
    std::vector<platform::DataGrid::Column> columns;
    for (const EditColumn& column : fMode.columns) columns.push_back({.field = Text(column.name), .width = 11});
    for (const char* column : kMisfits) columns.push_back({.field = Text(column), .width = 11, .readOnly = true});
    Grid = new platform::DataGrid(Dt, columns);
    Grid->setObjectName(QStringLiteral("Grid"));
    Grid->OnDrawCell = [this](platform::GridCell& cell) { DrawCell(cell); };
    Grid->OnDblClick = [this] { PickPoint(); };
    if (fMode.kind == Kind::WektoryGPS) Grid->OnColExit = [this] { OfferVector(); };
    if (fMode.kind == Kind::DH)
        Grid->model()->setHeaderData(Grid->IndexOf(u"H"), Qt::Horizontal,
                                     QStringLiteral("Wariancja przewyższenia (import wpisuje długość w km):\n"
                                                    "im jest większa, tym mniej ono znaczy"),
                                     Qt::ToolTipRole);
    Grid->OnEnter = [this] {
        if (Dt.IsOpen() && Dt.Row() < 0 && Dt.CanModify())
            Grid->GoOn();  // an empty grid would not show where the keys go
    };

    if (fMode.kind != Kind::Punkty) {
        auto* box = new QCheckBox(QStringLiteral("Błędy pomiarów"));
        // The constructor looks the box up by this name. If it found none, it would hide the
        // misfit columns and leave the box without effect.
        box->setObjectName(QStringLiteral("CBBledy"));
        box->setChecked(fMode.kind != Kind::WektoryGPS);
        to.addWidget(box);
    }
    to.addWidget(Grid);
    resize(860, 460);
}

void TFEditWyr::ShowMisfits(bool on) {
    for (const char* column : kMisfits) (*Grid)[Text(column)].visible = on;
    Grid->Redraw();
}

void TFEditWyr::MakeMenus() {
    using platform::AddItem;
    QMenu& menu = AddMenu(QStringLiteral("Edycja"));
    const auto add = [&](const char* name, const char* caption, const char* keys, void (TFEditWyr::*run)()) {
        AddItem(menu, Text(name), Text(caption), Text(keys), [this, run] { (this->*run)(); });
    };
    add("Raport1", "&Raport", "Ctrl+R", &TFEditWyr::Print);
    AddItem(menu, QStringLiteral("Wyczysc1"), QStringLiteral("&Wyczyść"), QStringLiteral("Ctrl+W"),
            [this] { ClearTableAsk(Dt); });
    AddItem(
        menu, QStringLiteral("Kasujwiersz2"), QStringLiteral("Kasuj wiersz"), {}, [this] { DeleteRow(); },
        platform::RunAnyway);
    add("Wylacz1", "Wyłącz z obliczeń", "", &TFEditWyr::LeaveOut);
    add("Szukaj1", "Szukaj nr..", "", &TFEditWyr::Search);
    add("Duplikaty1", "Wyszukiwanie duplikatów", "", &TFEditWyr::ListDuplicates);
    add("Usrednij1", "&Uśrednij pomiary", "", &TFEditWyr::Average);
    add("Export1", "&Export tekstowy", "", &TFEditWyr::ExportText);
    MakeImports(fMode.kind, menu);

    auto* rows = new QMenu(this);
    AddItem(*rows, QStringLiteral("Wstawwiersz1"), QStringLiteral("&Wstaw wiersz"), QStringLiteral("Ctrl+Ins"),
            [this] { Grid->InsertRow([this] { fSession.The<TaskRowClipboard>().InsertDetailRow(Dt); }); });
    AddItem(
        *rows, QStringLiteral("Kasujwiersz1"), QStringLiteral("&Kasuj wiersz"), QStringLiteral("Ctrl+Del"),
        [this] { Grid->DeleteRow([this] { Dt.Delete(); }); }, platform::RunAnyway);
    Grid->SetMenu(rows);
}

// --- what a row shows

ObservationRow TFEditWyr::Row() {
    // Empty fields stay empty optionals, so that callers can tell a missing value from a measured
    // 0. The members below are filled by position, so their order must follow ObservationRow.
    const auto number = [this](QStringView column) { return Dt[column].Number(); };
    return {Dt[u"Nr"].Text(), Dt[u"Nr1"].Text(), Dt[u"Nr2"].Text(), number(u"F1"), number(u"F2"),
            number(u"F3"),    number(u"X"),      number(u"Y"),      number(u"H")};
}

// Called through Dt.CalcFields. The computed value is shown as soon as MisfitOf gives one; V, mv
// and v/mv also need a measured value in the row.
void TFEditWyr::CalcFields() {
    const Misfit misfit = MisfitOf(fMode.kind, Row(), fSession.Setup(), fSession.Points(), fPlaces);
    Dt[u"Obl"].Set(misfit.computed);
    if (misfit.computed && HasValue(fMode.kind, Row())) {
        // Packed degrees, minutes and seconds can't be multiplied or divided.
        const TSetup& setup = fSession.Setup();
        const bool isAngle = fMode.computed == kAngle;
        const auto linear = [&](double value) { return isAngle ? AngleToRad(setup, value).Radians() : value; };
        // With a growth of 2 and an error of 0.01 m, 0.02 is expected; a difference of 0.05 then
        // gives a v/mv of 2.5, and one of 0.07 gives 3.5, which DrawCell paints red. For angles
        // both error and difference go through radians first.
        const double expected = GrowthOfErrors(fSession, NetworkOf(fMode.kind)) * linear(misfit.error);
        Dt[u"V"].Set(misfit.difference);
        Dt[u"Mv"].Set(isAngle ? RadToAngle(setup, Angle::FromRadians(expected)) : expected);
        // Without an expected error the ratio stays empty, which avoids dividing by 0.
        if (expected > 0) Dt[u"Vmv"].Set(linear(*misfit.difference) / expected);
    }
    if (misfit.error != 0) Dt[u"mTemp"].Set(misfit.error);

    const Formats& format = fSession.Format();
    // An error typed by the user goes before the assumed one. Points and vectors have no single
    // error field, so this is false for them.
    const bool isOwn = fMode.MField && !Dt[Text(fMode.MField)].IsNull();
    if (isOwn)
        Dt[u"MPrintable"].Set(platform::GeneralNumber(*Dt[Text(fMode.MField)].Number(), 15, format.Style()));
    else if (misfit.error != 0)
        Dt[u"MPrintable"].Set(fMode.computed == kAngle ? format.FloatToStrAngle(misfit.error)
                                                       : format.FloatToStrDist(misfit.error));
}

// An empty error passes for an angle or a side, where the assumed one stands in, but throws for a
// point. 0 and -1 throw whatever the kind.
void TFEditWyr::CheckError(platform::Field& field) {
    const auto error = field.Number();
    if (error ? *error <= 0 : fMode.kind == Kind::Punkty)
        throw platform::DataError(QStringLiteral("Wartośc błędu musi być większa od 0"));
}

void TFEditWyr::DrawCell(platform::GridCell& cell) {
    if (Dt[u"Type"].Integer() == -1) cell.paper = QColor(192, 192, 192);
    // Comes after the grey of a row left out, so a gross misfit shows red there too. The sign
    // doesn't matter: -3 counts like 3.
    if (cell.field.Name() == u"Vmv" && std::abs(cell.field.Number().value_or(0)) >= kGross)
        cell.paper = QColor(255, 96, 96);
    // From here on only an empty own error is drawn. It shows the assumed one in grey ink, to tell
    // it from a typed value, and nothing is stored.
    if (!fMode.MField || cell.field.Name() != Text(fMode.MField) || !cell.field.IsNull()) return;
    cell.text = Dt[u"mTemp"].DisplayText();
    cell.ink = QColor(128, 128, 128);
}

// --- commands

void TFEditWyr::ForEachRow(const std::function<void()>& work) {
    // The guards are undone in reverse order: the row is restored first and the controls wake up
    // after it, so the grid doesn't show the walk. The work must leave Dt on the row it found, or
    // Next() would go on from elsewhere.
    const platform::ControlsDisabled still(Dt);
    const platform::KeptRow row(Dt);
    platform::Progress progress(windowTitle(), Dt.Count());
    for (Dt.First(); !Dt.Eof(); Dt.Next()) {
        progress.Step();
        work();
    }
}

void TFEditWyr::Print() {
    std::vector<platform::GridColumn> columns = Grid->ReportColumns();
    // Only the report's copy of the columns is changed, so the grid keeps its editable field.
    // Kinds without MField print mx and my as they were entered.
    for (platform::GridColumn& column : columns)  // with the errors that the adjustment takes
        if (fMode.MField && column.field->Name() == Text(fMode.MField)) column.field = &Dt[u"MPrintable"];
    Report& report = fSession.Report();
    report.ReportBegin();
    report.ReportLine(QStringLiteral("Obserwacje do wyrównania"));
    report.ReportGrid(Dt, columns);
    report.ReportEnd();
}

void TFEditWyr::DeleteRow() {
    if (Dt.Count() > 0 && Prompts::The().AskToLose(QStringLiteral("Skasować tą daną z tabeli ?")))
        Grid->DeleteRow([this] { Dt.Delete(); });
}

void TFEditWyr::LeaveOut() {
    if (Dt.Id() == 0 && !Dt.Modified()) return;  // a new one, and what is typed there next must count
    constexpr char kFormerType[] = "type";       // tells a sight from a levelled difference, once it counts again
    platform::Field& type = Dt[u"Type"];
    if (type.Integer() == -1) {
        // A type of 2 is kept in the row's state while the field holds -1; the second call brings
        // back the 2 and clears the state. An empty type is not kept, so it comes back empty.
        const QVariant former = StateOf(Dt, kFormerType);
        type.Set(former.isValid() ? platform::Value(std::int64_t(former.toInt())) : platform::Value());
        SetStateOf(Dt, kFormerType, {});
    } else {
        if (!type.IsNull()) SetStateOf(Dt, kFormerType, int(type.Integer()));
        type.Set(platform::Value(std::int64_t(-1)));
    }
    Dt.Post();
}

void TFEditWyr::Search() {
    const auto nr = Prompts::The().Input(QStringLiteral("Szukaj punktu"), QStringLiteral("Podaj nr"));
    if (!nr || nr->isEmpty()) return;
    platform::KeptRow before(Dt);
    for (Dt.First(); !Dt.Eof(); Dt.Next()) {
        // Whole numbers are compared, so a search for 12 doesn't stop at 112.
        const bool isHere =
            std::ranges::any_of(kNumbers, [&](const char* column) { return Dt[Text(column)].Text() == *nr; });
        // The hit can be seen in the grid while the question is asked, because the controls are
        // not disabled here. Only a "no" keeps the found row; otherwise the window goes back to
        // where the search began.
        if (isHere && !Prompts::The().AskYesNo(QStringLiteral("Szukać dalej?"))) return before.StayHere();
    }
    fSession.Mesg().error(QStringLiteral("Nie znaleziono"));
}

std::vector<RepeatedRow> TFEditWyr::Rows() {
    std::vector<RepeatedRow> rows;
    ForEachRow([&] {
        const ObservationRow row = Row();
        RepeatedRow one{Dt.Id(), PktNrOf(row.Nr), PktNrOf(row.Nr1), PktNrOf(row.Nr2), {}, Dt[u"Type"].Integer() == -1};
        // Rows without a value can't be averaged. Height differences without one stay in with 0,
        // and MergeHeightDiffs deals with that case.
        if (fMode.kind != Kind::DH && !HasValue(fMode.kind, row)) one.isLeftOut = true;
        const double F1 = row.F1.value_or(0), F2 = row.F2.value_or(0);
        if (fMode.kind == Kind::Boki) one.value = {F2, 0};
        if (fMode.kind == Kind::WektoryGPS) one.value = {F1, F2};
        if (fMode.kind == Kind::DH) one.value = {row.F3.value_or(0), 0};
        // Packed angles can't be added up, so they are averaged in radians; AddMean turns the mean
        // back.
        if (fMode.kind == Kind::Katy) one.value = {AngleToRad(fSession.Setup(), F1).Radians(), 0};
        rows.push_back(one);
    });
    return rows;
}

void TFEditWyr::ListDuplicates() {
    const std::vector<RepeatedRow> rows = Rows();
    const auto duplicates = FindDuplicates(rows);
    {
        // The braces end the collecting before the question about averaging is asked.
        const MessageMode collecting(fSession.Mesg(), TMsgType::mtWsad);
        const QString title = QStringLiteral("Duplikat: ");
        for (const auto& [first, later] : duplicates) {
            const RepeatedRow& row = rows[size_t(later)];
            fSession.Mesg().msg(title + QStringList{row.Nr, row.Nr1, row.Nr2}.join(u' '));
        }
        if (duplicates.empty()) fSession.Mesg().msg(title + QStringLiteral("Nie znaleziono"));
    }
    if (!duplicates.empty() && Prompts::The().AskToLose(QStringLiteral("Uśrednić pomiary?"))) Average();
}

// Height differences are merged for good, with the surplus rows deleted. Sides, angles and vectors
// keep their rows, marked as left out, and get a new one with the mean. Azimuths and points are
// refused.
void TFEditWyr::Average() {
    if (fMode.kind == Kind::Azymuty || fMode.kind == Kind::Punkty)
        return fSession.Mesg().error(QStringLiteral("Nie potrafię uśrednić tych danych"));
    if (fMode.kind == Kind::DH) return MergeHeightDiffs(kBlunder);
    const TSetup& setup = fSession.Setup();
    const Formats& format = fSession.Format();
    const bool isAngle = fMode.kind == Kind::Katy;
    const platform::KeptRow here(Dt);
    QStringList apart;
    // Rows() is read once, before the loop, so the rows that AddMean appends are not averaged
    // again.
    for (const MeanOfRows& mean : AverageRows(fMode.kind, Rows())) {
        // The spread is in the unit of the values, radians for angles and a length otherwise, so
        // the limits differ. A group exactly at the limit is still averaged.
        if (mean.apart <= (isAngle ? kAngleBlunder.Radians() : kBlunder)) {
            AddMean(mean);
            continue;
        }
        Dt.GoTo(mean.rows.front());
        const ObservationRow row = Row();
        apart << QStringList{row.Nr, row.Nr1, row.Nr2}.join(u' ').trimmed() + QStringLiteral(": ") +
                     (isAngle ? format.FloatToStrAngle(RadToAngle(setup, Angle::FromRadians(mean.apart)))
                              : format.FloatToStrDist(mean.apart));
    }
    if (!apart.isEmpty())
        fSession.Mesg().warning(QStringLiteral("Nie uśredniono pomiarów, które za bardzo się różnią:\n") +
                                apart.join(u'\n'));
}

// The rows stay, but are left out.
void TFEditWyr::AddMean(const MeanOfRows& mean) {
    for (std::int64_t id : mean.rows) {
        Dt.GoTo(id);
        Dt[u"Type"].Set(-1);
        Dt.Post();
    }
    Dt.GoTo(mean.rows.front());
    // The numbers are read before Append, which moves Dt to the new row. No error is set there, so
    // a side or an angle starts with the assumed one.
    const ObservationRow first = Row();
    Dt.Append();
    Dt[u"Nr"].Set(first.Nr);
    Dt[u"Nr1"].Set(first.Nr1);
    Dt[u"Nr2"].Set(first.Nr2);
    if (fMode.kind == Kind::Boki) Dt[observation::kSide].Set(mean.value[0]);
    if (fMode.kind == Kind::Katy)
        Dt[observation::kAngle].Set(RadToAngle(fSession.Setup(), FullCircle(Angle::FromRadians(mean.value[0]))));
    if (fMode.kind == Kind::WektoryGPS) {
        Dt[observation::kDx].Set(mean.value[0]);
        Dt[observation::kDy].Set(mean.value[1]);
    }
    Dt.Post();
}

void TFEditWyr::MergeHeightDiffs(double tolerance) {
    const platform::KeptRow here(Dt);
    for (const MeanOfRows& mean : AverageHeightDiffs(Rows(), tolerance)) {
        // Of rows 7, 9 and 12 the last two are deleted and 7 takes the mean. The id is compared
        // after GoTo, so that nothing is deleted unless Dt really stands on the row that was
        // meant.
        for (size_t i = 1; i < mean.rows.size(); ++i)
            if (Dt.GoTo(mean.rows[i]); Dt.Id() == mean.rows[i]) Dt.Delete();
        Dt.GoTo(mean.rows.front());
        // Rows() gives 0 for a missing rise. An empty row with a mean of 0 therefore stays empty
        // instead of turning into a measured 0.
        if (Dt[observation::kRise].IsNull() && mean.value[0] == 0) continue;  // none was measured
        Dt[observation::kRise].Set(mean.value[0]);
        Dt.Post();
    }
}

void TFEditWyr::ExportText() {
    Prompts::FileQuestion question{.title = QStringLiteral("Zapisz jako"),
                                   .filter = QStringLiteral("Pliki tekstowe (*.txt);;Wszystkie pliki (*)"),
                                   .extension = QStringLiteral("txt")};
    const auto path = AskFileToSave(fSession, question);
    if (!path) return;
    QString text;
    // Each row gets the same six fields whatever its kind, and rows left out are written too.
    // Missing numbers become 0, so the file doesn't tell them from a measured 0; errors and
    // weights are not exported.
    ForEachRow([&] {
        const ObservationRow row = Row();
        QStringList values{row.Nr, row.Nr1, row.Nr2};
        for (const auto& value : {row.F1, row.F2, row.F3}) values << platform::FixedNumber(value.value_or(0), 5);
        text += values.join(u';') + u'\n';
    });
    if (const auto written = platform::WriteTextFile(*path, text); !written) throw platform::DataError(written.error());
}

void TFEditWyr::PickPoint() {
    const QString column = Grid->SelectedField();
    // Only the columns with point numbers open the choice of points; a double click elsewhere
    // starts ordinary editing.
    if (!IsNumberColumn(column)) return Grid->BeginEdit();
    TDlgPickPkt(fSession).PickPkt(Dt, column);
}

namespace {

// The key for sides is TFEditWyr:ShowBoki. The command keeps a reference to the mode, which must
// therefore outlive it, as the entries of kModes do.
KnownWindow Known(const EditMode& mode) {
    return {
        QStringLiteral("TFEditWyr:") + Text(mode.method),
        [&mode](Session& session, QWidget* owner) -> platform::Form* { return new TFEditWyr(session, owner, mode); }};
}
const KnownWindow kKnown[] = {Known(kModes[0]), Known(kModes[1]), Known(kModes[2]),
                              Known(kModes[3]), Known(kModes[4]), Known(kModes[5])};

}  // namespace
}  // namespace fieldor
