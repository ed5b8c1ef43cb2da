#include <gtest/gtest.h>

#include <QApplication>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/JobFolders.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "APPS/Fieldor/core/shell/ToolPalette.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Shell.h"

using namespace fieldor;
using platform::Prompts;

namespace {

// A user who looks at everything and wants nothing of it.
class Passer : public QObject, public Prompts {
public:
    Passer() {
        Use(this);
        platform::UseLauncher([](const QString&, const QStringList&) { return true; });
        qApp->installEventFilter(this);
    }
    ~Passer() override {
        Use(nullptr);
        platform::UseLauncher({});
    }

protected:
    bool eventFilter(QObject* object, QEvent* event) override {
        auto* window = event->type() == QEvent::Show ? qobject_cast<QWidget*>(object) : nullptr;
        if (window && window->isWindow() && window->isModal())
            QMetaObject::invokeMethod(
                window, [window] { EXPECT_TRUE(window->close()); }, Qt::QueuedConnection);
        return false;
    }
    void OnTell(const QString&, Icon) override {}
    Answer OnAsk(const QString&, Buttons buttons, Icon) override {
        return buttons == Buttons::OkAbort ? Answer::Abort : buttons == Buttons::OkCancel ? Answer::Cancel : Answer::No;
    }
    std::optional<QString> OnInput(const QString&, const QString&, const QString&) override { return {}; }
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return {}; }
};

}  // namespace

TEST(MainMenu, EveryCommandOpensItsWindowOrIsDisabled) {
    const QTemporaryDir dir;
    qputenv("HOME", dir.path().toUtf8());
    platform::SetProgramFolder(dir.path());
    const Passer user;
    Session session;
    TMainForm main(session);
    main.show();
    ASSERT_TRUE(main.OpenJob(CreateJob(dir.path(), "obiekt").value()));

    int opened = 0;
    for (const QMenu* menu : main.MainMenus())
        for (QAction* command : CollectMenuLeaves(*menu)) {
            const QString path = main.PathOf(*command);
            SCOPED_TRACE(path.toStdString());
            command->trigger();
            QApplication::processEvents();
            const bool opensAlways =
                path.startsWith("Po&miary") || path.startsWith("O&bliczenia") || path.startsWith("&Trasy");
            if (opensAlways) {
                EXPECT_EQ(main.Children().size(), 1);
            }
            opened += int(main.Children().size());
            EXPECT_TRUE(main.CloseChildren());
            EXPECT_TRUE(session.HasJob());
        }
    EXPECT_GT(opened, 0);
}
