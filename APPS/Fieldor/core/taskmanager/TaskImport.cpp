#include "APPS/Fieldor/core/taskmanager/TaskImport.h"

#include <QDir>

#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

TaskImport::TaskImport(Session& session, TaskList& manager, const QString& folder)
    : TaskList(session, &manager, folder) {
    setObjectName(QStringLiteral("ImportZadan"));
    MakeLayout({{{"BitBtn2", "Skopiuj zadanie", "", Do(&TaskImport::CopyTasks)}},
                {{"SBSelectAll", "Zaznacz wszystko", "Zaznacz wszystko", Do(&TaskImport::SelectAll)},
                 {"SBUnselect", "Usuń zaznaczenie", "Usuń zaznaczenie", Do(&TaskImport::Unselect)}},
                {{"Zamknij", "Zamknij", "Zamknij", Do(&TaskImport::CloseIt)}}},
               {});
    TranslateForm(*this);
    setWindowTitle(QStringLiteral("Lista zadań z obiektu:[ %1]").arg(QDir::toNativeSeparators(folder)));
    connect(&manager, &QObject::destroyed, this, [this] { Close(); });
    Ms.Open();
}

// A task holds its angles as they were typed; only the options of its job say in which unit.
bool TaskImport::AnglesAccepted() {
    TSetup other;
    ReadOptions(other, platform::ExistingPath(fOther->Folder() + u'/' + kOptionsFile));
    if (other.jk == fSession.Setup().jk) return true;
    using platform::Prompts;
    const QString warning =
        QStringLiteral(
            "Obiekty mają różne jednostki kąta.\n\nTamten obiekt: %1\nTen obiekt: %2\n\n"
            "Kąty zostaną skopiowane bez zamiany jednostek. Obliczenie takich zadań da błędne wyniki, "
            "dopóki nie poprawisz w nich kątów.\n\nSkopiować mimo to?")
            .arg(AngleUnitName(other.jk), AngleUnitName(fSession.Setup().jk));
    return Prompts::The().AskToLose(warning, Prompts::Buttons::OkAbort);
}

void TaskImport::CopyTasks() {
    const TaskIds tasks = MarkedTasks(*Grid);
    if (tasks.empty() || !AnglesAccepted()) return;
    platform::Database &from = Ms.Data(), &to = fSession.Database();
    std::map<std::int64_t, std::int64_t> copies;
    WalkTasks(from, QStringLiteral("Kopiowanie zadań"), tasks, [&](std::int64_t id) {
        if (const std::int64_t copy = CopyTask(from, id, to)) copies[id] = copy;
    });
    LinkCopies(from, copies, to);
}

}  // namespace fieldor
