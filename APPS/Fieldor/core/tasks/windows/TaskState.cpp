// What a task keeps beside its columns: one JSON object, in the header's column State.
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

}  // namespace

QVariant TaskWindow::State(const char* name) {
    const QJsonValue value = StateOf(Ms).value(QLatin1String(name));
    return value.isUndefined() ? QVariant() : value.toVariant();
}

void TaskWindow::SetState(const char* name, const QVariant& value) {
    const QJsonObject before = StateOf(Ms);
    QJsonObject state = before;
    if (value.isValid())
        state.insert(QLatin1String(name), QJsonValue::fromVariant(value));
    else
        state.remove(QLatin1String(name));
    if (state != before) Ms[u"State"].Set(QString::fromUtf8(QJsonDocument(state).toJson(QJsonDocument::Compact)));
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
        ForEachRow([&] {
            used |= std::ranges::any_of(s.what.usedWith, [&](const char* c) { return RowValues().Text(c) != u""; });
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
