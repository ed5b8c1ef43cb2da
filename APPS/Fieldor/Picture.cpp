#include "APPS/Fieldor/Picture.h"

#include <QApplication>
#include <QFileInfo>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "APPS/Fieldor/core/tasks/KnownWindow.h"
#include "APPS/Fieldor/core/tasks/TaskCatalogue.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"

using namespace fieldor;

void OpenFirstTasks(Session& session, TMainForm& main) {
    QStringList opened;
    platform::Table& tasks = session.Job().TabSt;
    for (tasks.First(); !tasks.Eof() && opened.size() < 2; tasks.Next()) {
        const QString code = tasks[u"Type"].Text();
        const TaskType* type = FindTaskType(code);
        if (!type || !KnownWindow::Find(type->window.toString()) || opened.contains(code)) continue;
        OpenFormByType(session, &main, code, tasks.Id());
        opened << code;
    }
}

// One below the other; the first takes two fifths.
static void Stack(TMainForm& main) {
    const QList<platform::Form*> windows = main.Children();
    if (windows.size() < 2) return;
    const QSize room = main.Area().maximumViewportSize();
    const int upper = room.height() * 2 / 5;
    windows[0]->parentWidget()->setGeometry(0, 0, room.width(), upper);
    windows[1]->parentWidget()->setGeometry(0, upper, room.width(), room.height() - upper);
}

int SavePicture(const QString& picture, const QString& jobFile) try {
    Session session;
    TMainForm main(session);
    main.resize(1010, 1060);
    main.show();
    main.OpenJob(QFileInfo(jobFile).absolutePath());
    OpenFirstTasks(session, main);
    Stack(main);
    QApplication::processEvents();
    if (main.grab().save(picture)) return 0;
    qCritical("Can't write %s", qUtf8Printable(picture));
    return 1;
} catch (const std::exception& e) {
    qCritical("%s", e.what());
    return 1;
}
