#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"

#include <QApplication>
#include <QMdiSubWindow>
#include <QScopedValueRollback>
#include <QToolButton>

#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownWindow.h"
#include "APPS/Fieldor/core/tasks/TaskCatalogue.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

using platform::Form;
using platform::Table;

namespace {

// Frees it at once: a batch opens the next one without returning to the event loop. What it has not stored is lost.
struct Discard {
    void operator()(Form* window) const {
        for (auto* table : window->findChildren<Table*>()) table->Cancel();
        QWidget* frame = window->Frame();
        if (window->IsOpen()) window->CloseAsked();
        delete (frame ? frame : window);
    }
};
using OwnWindow = std::unique_ptr<Form, Discard>;

// The tables of tasks in the windows that are open.
std::vector<Table*> ShownTasks(platform::Database& job) {
    std::vector<Table*> shown;
    for (QWidget* widget : QApplication::allWidgets()) {
        auto* form = qobject_cast<Form*>(widget);
        if (!form || !form->IsOpen()) continue;
        auto* tasks = form->findChild<Table*>(QStringLiteral("Ms"), Qt::FindDirectChildrenOnly);
        if (tasks && &tasks->Data() == &job && tasks->Name() == u"MASTER") shown.push_back(tasks);
    }
    return shown;
}

// A new task that nobody has touched may have taken over the points of the one before.
bool HoldsUnsaved(Table& tasks, const QStringList& numbers) {
    const auto isTyped = [](Table* table) { return table->Modified(); };
    const auto isNamed = [&](const TaskPoint& point) { return numbers.contains(PktNrOf(point.nr->Text())); };
    const bool isStored = tasks.state() == Table::State::Browse || !tasks.IsOpen();
    return std::ranges::any_of(tasks.parent()->findChildren<Table*>(Qt::FindDirectChildrenOnly), isTyped) ||
           (!isStored && std::ranges::any_of(TaskPoints(tasks), isNamed));
}

}  // namespace

Form* OpenWindow(Session& session, QWidget* owner, const QString& className) {
    const KnownWindow::Maker make = KnownWindow::Find(className);
    if (!make) return nullptr;
    Form* window = make(session, owner);
    window->setAttribute(Qt::WA_DontShowOnScreen, !owner);
    window->Show();
    return window;
}

// Nothing: the user was told why.
static OwnWindow OpenOn(Session& session, QWidget* owner, const QString& code, std::int64_t id) {
    const TaskType* type = FindTaskType(code);
    OwnWindow window(type ? OpenWindow(session, owner, type->window.toString()) : nullptr);
    if (!window) {
        session.Mesg().error(QStringLiteral("Nieznany typ zadania"));
        return nullptr;
    }
    auto* tasks = window->findChild<Table*>(QStringLiteral("Ms"));
    if (!tasks || tasks->GoTo(id)) return window;  // without tasks it shows all of its kind
    window.reset();
    session.Mesg().error(QStringLiteral("Nie znaleziono"));
    return nullptr;
}

Form* OpenFormByType(Session& session, QWidget* owner, const QString& CalcTyp, std::int64_t Id) {
    OwnWindow window = OpenOn(session, owner, CalcTyp, Id);
    if (auto* task = dynamic_cast<TaskWindow*>(window.get())) task->ShowStored();
    return window.release();
}

bool RunStoredTask(Session& session, const QString& code, std::int64_t id, const QString& button, const RunMode& run) {
    const OwnWindow window = OpenOn(session, nullptr, code, id);
    if (!window) return false;
    MarkAsBatchWindow(*window);
    auto* task = dynamic_cast<TaskWindow*>(window.get());
    auto* command = window->findChild<QToolButton*>(button);
    const auto give = [&] {
        if (task) task->ShowStored();
        if (command) command->click();
    };
    task ? task->RunAs(run, give) : give();
    return window->Close() && command;
}

QSet<std::int64_t> OpenTasks(platform::Database& job) {
    QSet<std::int64_t> open;
    for (Table* tasks : ShownTasks(job)) open << tasks->Id();
    return open;
}

bool RefusedAsOpen(Session& session, const std::vector<std::int64_t>& tasks) {
    const QSet<std::int64_t> open = OpenTasks(session.Database());
    if (std::ranges::none_of(tasks, [&](std::int64_t id) { return id != 0 && open.contains(id); })) return false;
    session.Mesg().error(QStringLiteral("To zadanie jest aktualnie edytowane"));
    return true;
}

static void AskToJoin(platform::Database& job, const NewNumbers& numbers) {
    const PktNrUsedInTasks used(job);
    QStringList joined;
    for (const auto& [before, now] : numbers.asKeyValueRange())
        if (used(before) && used(now) && !numbers.contains(now)) joined << now;
    const auto question = QStringLiteral(
        "Zadania lub działki mają już numery: %1. Jeżeli oznaczają tam inne punkty, po zmianie nie da się ich "
        "rozdzielić. Zmienić numery mimo to ?");
    if (!joined.isEmpty() && !platform::Prompts::The().AskToLose(question.arg(ListPoints(SortedNumbers(joined)))))
        throw platform::Abort();
}

void NeedTasksReadyFor(platform::Database& job, const NewNumbers& numbers) {
    for (Table* tasks : ShownTasks(job))
        if (HoldsUnsaved(*tasks, numbers.keys()))
            throw platform::DataError(
                QStringLiteral(
                    "Zadanie w oknie \"%1\" nie jest jeszcze zapisane i zostałyby w nim stare numery punktów. "
                    "Zamknij to okno i powtórz zmianę. Numerów nie zmieniono.")
                    .arg(static_cast<Form*>(tasks->parent())->windowTitle()));
    AskToJoin(job, numbers);
}

}  // namespace fieldor
