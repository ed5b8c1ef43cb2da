// What a task keeps beside its columns: one JSON object, in the header's column State.
#include "APPS/Fieldor/core/tasks/windows/TaskState.h"

#include <QAction>
#include <QCheckBox>
#include <QJsonDocument>
#include <QJsonObject>
#include <QScopedValueRollback>

#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

using platform::Table;

constexpr char kChecked[] = "checked";  // the property that boxes and items share
constexpr char kSwitches[] = "switches";

QJsonObject StateOf(Table& task) { return QJsonDocument::fromJson(task[u"State"].Text().toUtf8()).object(); }

QVariant StateOf(Table& task, const char* name) {
    const QJsonValue value = StateOf(task).value(QLatin1String(name));
    return value.isUndefined() ? QVariant() : value.toVariant();
}

void SetStateOf(Table& task, const char* name, const QVariant& value) {
    const QJsonObject before = StateOf(task);
    QJsonObject state = before;
    if (value.isValid())
        state.insert(QLatin1String(name), QJsonValue::fromVariant(value));
    else
        state.remove(QLatin1String(name));
    if (state != before) task[u"State"].Set(QString::fromUtf8(QJsonDocument(state).toJson(QJsonDocument::Compact)));
}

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
    const auto turned = [this] {
        if (Ms.Id() == 0) fSwitchesOf = 0;
        if (fTurning || fWhat.rowsAreTasks || Ms.Id() == 0 || !Ms.CanModify()) return;
        platform::Guard([this] {
            const bool wasStored = Ms.state() == Table::State::Browse;
            RecordSwitches();
            if (wasStored) Ms.PostIfModified();
        });
    };
    for (QObject* control : Switches()) {
        fKeptSwitches.emplace_back(control, control->property(kChecked).toBool());
        if (auto* box = qobject_cast<QCheckBox*>(control)) connect(box, &QCheckBox::toggled, this, turned);
        if (auto* item = qobject_cast<QAction*>(control)) connect(item, &QAction::toggled, this, turned);
    }
    Ms.BeforePost = [this, before = Ms.BeforePost] {
        if (before) before();
        if (Ms.Id() == 0 || fWhat.rowsAreTasks) RecordSwitches();
    };
}

void TaskWindow::RecordSwitches() {
    QVariantMap switches;
    for (const auto& [control, atFirst] : fKeptSwitches) switches[control->objectName()] = control->property(kChecked);
    if (!switches.isEmpty()) SetState(kSwitches, switches);
}

// However the window came to another task.
void TaskWindow::FollowTask() {
    if (!fWhat.rowsAreTasks && Ms.IsOpen() && Ms.Id() != 0 && Ms.Id() != fSwitchesOf && State(kSwitches).isValid())
        TurnSwitches();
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

void TaskWindow::TurnSwitches() {
    const QScopedValueRollback turning(fTurning, true);
    fSwitchesOf = Ms.Id();
    const QVariantMap kept = State(kSwitches).toMap();
    for (const auto& [control, atFirst] : fKeptSwitches) {
        const QVariant on = kept.value(control->objectName());
        control->setProperty(kChecked, on.isValid() ? on.toBool() : atFirst != WasTurnedOver(*control));
    }
    ShowColumns();
}

}  // namespace fieldor
