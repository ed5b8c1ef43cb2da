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

// The first stored tasks of two kinds that have a window.
void OpenTasks(Session& session, TMainForm& main) {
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

}  // namespace

int SavePicture(const QString& picture, const QString& jobFile) try {
    Session session;
    TMainForm main(session);
    main.resize(1010, 800);
    main.show();
    main.OpenJob(QFileInfo(jobFile).absolutePath());
    OpenTasks(session, main);
    auto* point = new TDlgChkpkt(session);
    main.ShowChild(*point);
    point->parentWidget()->move(20, main.Area().height() - point->parentWidget()->height() - 10);
    if (platform::Form* task = main.Children().value(0)) main.ShowChild(*task);
    QApplication::processEvents();
    if (main.grab().save(picture)) return 0;
    qCritical("Can't write %s", qUtf8Printable(picture));
    return 1;
} catch (const std::exception& e) {
    qCritical("%s", e.what());
    return 1;
}
