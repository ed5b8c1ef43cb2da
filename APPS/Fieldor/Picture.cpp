#include "APPS/Fieldor/Picture.h"

#include <QApplication>
#include <QFileInfo>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/points/windows/DlgChkpkt.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "APPS/Fieldor/core/tasks/KnownWindow.h"
#include "APPS/Fieldor/core/tasks/TaskCatalogue.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"

using namespace fieldor;

namespace {

// Of the first stored task that has one. nullptr: none has.
platform::Form* OpenFirstTask(Session& session, TMainForm& main) {
    platform::Table& tasks = session.Job().TabSt;
    for (tasks.First(); !tasks.Eof(); tasks.Next()) {
        const QString code = tasks[u"Type"].Text();
        const TaskType* type = FindTaskType(code);
        if (type && KnownWindow::Find(type->window.toString())) return OpenFormByType(session, &main, code, tasks.Id());
    }
    return nullptr;
}

}  // namespace

int SavePicture(const QString& picture, const QString& jobFile) try {
    Session session;
    TMainForm main(session);
    main.resize(1100, 620);
    main.show();
    main.OpenJob(QFileInfo(jobFile).absolutePath());
    platform::Form* task = OpenFirstTask(session, main);
    auto* point = new TDlgChkpkt(session);
    main.ShowChild(*point);
    point->parentWidget()->move(main.Area().width() - point->parentWidget()->width() - 20, 40);
    if (task) main.ShowChild(*task);
    QApplication::processEvents();
    if (main.grab().save(picture)) return 0;
    qCritical("Can't write %s", qUtf8Printable(picture));
    return 1;
} catch (const std::exception& e) {
    qCritical("%s", e.what());
    return 1;
}
