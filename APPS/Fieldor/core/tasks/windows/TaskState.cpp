// What a task keeps beside its columns.
#include "APPS/Fieldor/core/tasks/windows/TaskState.h"

#include <QAction>
#include <QCheckBox>
#include <QScopedValueRollback>

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

using platform::Table;

constexpr char kChecked[] = "checked";  // the property that boxes and items share
constexpr char kSwitches[] = "switches";

}  // namespace

void KeepWithTask(QCheckBox& box, Table& task, const std::function<void(bool on)>& show) {
    box.setChecked(StateOf(task, kSwitches).toMap().value(box.objectName(), box.isChecked()).toBool());
    show(box.isChecked());  // the columns that were kept with their widths are those of the window closed last
    QObject::connect(&box, &QCheckBox::toggled, &task, [&task, name = box.objectName(), show](bool on) {
        show(on);
        if (!task.CanModify()) return;
        platform::Guard([&] {
            QVariantMap switches = StateOf(task, kSwitches).toMap();
            switches[name] = on;
            SetStateOf(task, kSwitches, switches);
            task.PostIfModified();
        });
    });
}

QVariant TaskWindow::State(const char* name) { return StateOf(Ms, name); }
void TaskWindow::SetState(const char* name, const QVariant& value) { SetStateOf(Ms, name, value); }

// --- the options that its readings were typed by

std::function<void()> TaskWindow::WithOwnSetup(std::function<void()> work) {
    return [this, work = std::move(work)] {
        const OwnSetup own(fSession.Setup(), Ms, OwnSetup::All);
        work();
    };
}

// Whatever the window does for a row, it does as the task was computed.
void TaskWindow::UseOwnSetup() {
    const auto use = [this](std::function<void()>& event) {
        if (!event) return;
        event = [this, event] {
            const OwnSetup own(fSession.Setup(), Ms, OwnSetup::ReadingsAndReductions);
            event();
        };
    };
    for (Table* table : {&Ms, &Dt})
        for (const auto event : {&Table::NewRecord, &Table::BeforePost, &Table::AfterPost, &Table::CalcFields})
            use(table->*event);
    if (Grid)
        for (const auto event : {&platform::DataGrid::OnEnter, &platform::DataGrid::OnColExit}) use(Grid->*event);
    for (Table* table : {&Ms, &Dt})
        for (const auto& field : table->Fields())
            if (field->OnGetText)
                field->OnGetText = [this, show = field->OnGetText](const platform::Field& f) {
                    const OwnSetup own(fSession.Setup(), Ms, f.Tag == 1 ? OwnSetup::Readings : OwnSetup::Nothing);
                    return show(f);
                };
}

void TaskWindow::ShowReadings() {
    const auto isAngle = [](const TaskColumn& column) { return column.kind == kAngle; };
    const bool hasAngles =
        std::ranges::any_of(fWhat.rows, isAngle) || std::ranges::any_of(fWhat.header, [&](const TaskGroup& group) {
            return std::ranges::any_of(group.inputs, isAngle);
        });
    const bool mayDiffer = hasAngles && !fWhat.rowsAreTasks && Ms.IsOpen();
    fReadings->setText(mayDiffer ? OtherReadings(Ms, OwnSetup::OfJob(fSession.Setup())) : QString());
    fReadings->setVisible(!fReadings->text().isEmpty());
}

void TaskWindow::TakeReadings() {
    KeepSetup(Ms, fSession.Setup(), OwnSetup::Readings);
    Ms.PostIfModified();
    Dt.Refresh();
}

void TaskWindow::ShowOldOptions() {
    QStringList changed;
    const auto look = [&] { changed = OtherReductions(Ms, OwnSetup::OfJob(fSession.Setup())); };
    if (Ms.IsOpen() && Ms.Count() > 0) fWhat.rowsAreTasks ? Ms.Peek(0, look) : look();
    if (changed.isEmpty()) fHasOptionsOfToday = Ms.Id();
    // Points of former tasks are right as they are. Who changes an option beside this one means what he types next,
    // too.
    if (!GivesLengths() && (fWhat.rowsAreTasks || fHasOptionsOfToday != Ms.Id())) changed.clear();
    fOldOptions->setVisible(!changed.isEmpty());
    fOldOptions->setText(QStringLiteral("Dawne opcje: ") + changed.join(QStringLiteral(", ")));
}

QList<QObject*> TaskWindow::Switches() const {
    QList<QObject*> switches;
    for (auto* box : findChildren<QCheckBox*>())
        if (!dynamic_cast<Table::Watcher*>(box)) switches << box;
    for (auto* item : findChildren<QAction*>())
        if (item->isCheckable()) switches << item;
    switches.removeIf([](const QObject* control) {
        return control->objectName().isEmpty() || control->property(kIsOption).toBool();
    });
    return switches;
}

// A switch alone makes no task: a new one takes them along when it is stored. So does a row that is a task of its own.
void TaskWindow::KeepSwitches() {
    const auto turned = [this](QObject& control) {
        if (Ms.Id() == 0) fSwitchesOf = 0;
        if (fTurning || !Ms.CanModify()) return;
        if (fWhat.rowsAreTasks) return ComputeBySwitch(control);
        if (Ms.Id() == 0) return;
        platform::Guard([this] {
            const bool wasStored = Ms.state() == Table::State::Browse;
            RecordSwitches();
            if (wasStored) Ms.PostIfModified();
        });
    };
    for (QObject* control : Switches()) {
        fKeptSwitches.emplace_back(control, control->property(kChecked).toBool());
        const auto turn = [turned, control] { turned(*control); };
        if (auto* box = qobject_cast<QCheckBox*>(control)) connect(box, &QCheckBox::toggled, this, turn);
        if (auto* item = qobject_cast<QAction*>(control)) connect(item, &QAction::toggled, this, turn);
    }
    Ms.BeforePost = [this, before = Ms.BeforePost] {
        if (before) before();
        if (Ms.Id() == 0 || fWhat.rowsAreTasks) RecordSwitches();
        if (!HasSetup(Ms)) KeepSetup(Ms, fSession.Setup());
        if (Ms.Id() == 0 && !fWhat.rowsAreTasks && !State(kMadePoints).isValid()) SetState(kMadePoints, QVariantMap());
    };
}

QVariantMap TaskWindow::SwitchesInSight() const {
    QVariantMap switches;
    for (const auto& [control, atFirst] : fKeptSwitches) switches[control->objectName()] = control->property(kChecked);
    return switches;
}

void TaskWindow::RecordSwitches() {
    if (!fKeptSwitches.empty()) SetState(kSwitches, SwitchesInSight());
}

// However the window came to another task. Where all of them stand in one grid, its columns stay.
void TaskWindow::FollowTask() {
    if (Ms.IsOpen() && Ms.Id() != 0 && Ms.Id() != fSwitchesOf && State(kSwitches).isValid())
        TurnSwitches(!fWhat.rowsAreTasks);
}

// It stands beside all rows of the grid, and so it counts for all. Their points, options and other switches stay.
void TaskWindow::ComputeBySwitch(QObject& control) {
    if (ShowsColumns(control) || IsUnattended()) return;
    const bool isOn = control.property(kChecked).toBool();
    const auto compute = [&] {
        TurnSwitches(false);
        if (control.property(kChecked).toBool() != isOn) TurnOver(control);
        Ms.Edit();
        Ms.Post();
    };
    platform::Guard([&] { KeepingSwitches([&] { ForEachRow(compute); }); });
}

bool TaskWindow::ShowsColumns(const QObject& control) const {
    return std::ranges::any_of(fSwitches, [&](const Switch& s) {
        return !s.what.shows.empty() && control.objectName() == QLatin1String(s.what.name);
    });
}

bool TaskWindow::WasTurnedOver(const QObject& control) {
    bool used = false;
    for (const Switch& s : fSwitches) {
        if (s.what.usedWith.empty() || control.objectName() != QLatin1String(s.what.name)) continue;
        const auto isFilled = [this](const char* column) { return !RowValues().Text(column).isEmpty(); };
        KeepingPlace([&] {  // no command of the user's, so nothing to stop
            for (Rows().First(); !used && !Rows().Eof(); Rows().Next())
                used = std::ranges::any_of(s.what.usedWith, isFilled);
        });
    }
    return used;
}

// Those that may decide what the task gives, unless it has a record of them.
QList<QObject*> TaskWindow::SwitchesToTry() {
    QList<QObject*> switches;
    if (State(kSwitches).isValid()) return switches;
    for (const auto& [control, atFirst] : fKeptSwitches) {
        const bool onlyShows = std::ranges::any_of(fSwitches, [&](const Switch& s) {
            return control->objectName() == QLatin1String(s.what.name) && !s.what.shows.empty() &&
                   s.what.usedWith.empty();
        });
        if (!onlyShows) switches << control;
    }
    return switches;
}

void TaskWindow::TurnOver(QObject& control) {
    const QScopedValueRollback turning(fTurning, true);
    control.setProperty(kChecked, !control.property(kChecked).toBool());
}

void TaskWindow::TurnSwitches(bool ofColumnsToo) {
    const QScopedValueRollback turning(fTurning, true);
    fSwitchesOf = Ms.Id();
    const QVariantMap kept = State(kSwitches).toMap();
    for (const auto& [control, atFirst] : fKeptSwitches) {
        if (!ofColumnsToo && ShowsColumns(*control)) continue;
        const QVariant on = kept.value(control->objectName());
        control->setProperty(kChecked, on.isValid() ? on.toBool() : atFirst != WasTurnedOver(*control));
    }
    ShowColumns();
}

// The user's next row is computed as he sees them, and his report has the columns that he sees.
void TaskWindow::KeepingSwitches(const std::function<void()>& work) {
    const auto turnBack = qScopeGuard([this, inSight = SwitchesInSight(), task = fSwitchesOf] {
        const QScopedValueRollback turning(fTurning, true);
        for (const auto& [control, atFirst] : fKeptSwitches)
            control->setProperty(kChecked, inSight[control->objectName()]);
        fSwitchesOf = task;
        ShowColumns();
    });
    work();
}

}  // namespace fieldor
