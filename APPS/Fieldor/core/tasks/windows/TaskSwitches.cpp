#include "APPS/Fieldor/core/tasks/windows/TaskSwitches.h"

#include <QAction>
#include <QCheckBox>
#include <QScopedValueRollback>

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

using platform::Table;

constexpr char kChecked[] = "checked";  // the property that boxes and items share
constexpr char kSwitches[] = "switches";

}  // namespace

bool TaskSwitches::IsOn(const char* name) const {
    return std::ranges::find_if(fDescribed, [&](const Described& s) { return qstrcmp(s.what.name, name) == 0; })
        ->isOn();
}

QList<QObject*> TaskSwitches::All() const {
    QList<QObject*> switches;
    for (auto* box : fWindow.findChildren<QCheckBox*>())
        if (!dynamic_cast<Table::Watcher*>(box)) switches << box;
    for (auto* item : fWindow.findChildren<QAction*>())
        if (item->isCheckable()) switches << item;
    switches.removeIf([](const QObject* control) {
        return control->objectName().isEmpty() || control->property(kIsOption).toBool();
    });
    return switches;
}

void TaskSwitches::ShowColumns(platform::DataGrid& grid) const {
    if (fDescribed.empty()) return;
    for (const Described& s : fDescribed)
        for (const char* column : s.what.shows) grid[QString::fromLatin1(column)].visible = s.isOn();
    grid.Redraw();
}

void TaskSwitches::Keep() {
    for (QObject* control : All()) {
        fKept.emplace_back(control, control->property(kChecked).toBool());
        const auto turned = [this, control] { Turned(*control); };
        if (auto* box = qobject_cast<QCheckBox*>(control)) QObject::connect(box, &QCheckBox::toggled, &fWindow, turned);
        if (auto* item = qobject_cast<QAction*>(control)) QObject::connect(item, &QAction::toggled, &fWindow, turned);
    }
}

// A switch alone makes no task: a new one takes them along when it is stored. So does a row that is a task of its own.
void TaskSwitches::Turned(const QObject& control) {
    Table& task = fWindow.Ms;
    if (task.Id() == 0) fTurnedFor = 0;
    if (fTurning || !task.CanModify()) return;
    if (fWindow.Description().rowsAreTasks) {  // it stands beside all rows of the grid, and counts for all
        if (!OnlyShows(control) && !fWindow.IsUnattended()) platform::Guard([this] { fWindow.Calculate(); });
        return;
    }
    if (task.Id() == 0) return;
    platform::Guard([&] {
        const bool wasStored = task.state() == Table::State::Browse;
        Record();
        if (wasStored) task.PostIfModified();
    });
}

void TaskSwitches::Record() {
    QVariantMap switches;
    for (const auto& [control, atFirst] : fKept) switches[control->objectName()] = control->property(kChecked);
    if (!switches.isEmpty()) fWindow.SetState(kSwitches, switches);
}

void TaskSwitches::Turn() {
    const QScopedValueRollback turning(fTurning, true);
    fTurnedFor = fWindow.Ms.Id();
    const QVariantMap kept = fWindow.State(kSwitches).toMap();
    for (const auto& [control, atFirst] : fKept) {
        const QVariant on = kept.value(control->objectName());
        control->setProperty(kChecked, on.isValid() ? on.toBool() : atFirst != WasTurnedOver(*control));
    }
}

void TaskSwitches::Follow() {
    Table& task = fWindow.Ms;
    const bool isOther = task.IsOpen() && task.Id() != 0 && task.Id() != fTurnedFor;
    if (!fWindow.Description().rowsAreTasks && isOther && fWindow.State(kSwitches).isValid()) Turn();
}

bool TaskSwitches::HaveChangedSince(const QString& stored) {
    const QVariantMap before = StateIn(stored, kSwitches).toMap(), now = fWindow.State(kSwitches).toMap();
    return std::ranges::any_of(fKept, [&](const auto& kept) {
        const QString name = kept.first->objectName();
        return !OnlyShows(*kept.first) && now.contains(name) && now[name] != before.value(name, kept.second);
    });
}

bool TaskSwitches::OnlyShows(const QObject& control) const {
    return std::ranges::any_of(fDescribed, [&](const Described& s) {
        return !s.what.shows.empty() && control.objectName() == QLatin1String(s.what.name);
    });
}

bool TaskSwitches::WasTurnedOver(const QObject& control) {
    Table& rows = fWindow.Rows();
    bool used = false;
    for (const Described& s : fDescribed) {
        if (s.what.usedWith.empty() || control.objectName() != QLatin1String(s.what.name)) continue;
        const auto isFilled = [&](const char* column) { return !rows[QString::fromLatin1(column)].Text().isEmpty(); };
        const platform::ControlsDisabled still(rows);
        const platform::KeptRow row(rows);
        for (rows.First(); !used && !rows.Eof(); rows.Next()) used = std::ranges::any_of(s.what.usedWith, isFilled);
    }
    return used;
}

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

}  // namespace fieldor
