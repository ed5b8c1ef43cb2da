/*
 * Leads requests for help to one viewer process. The constructor registers a handler for the
 * program's help and puts an event filter on the application; F1 in a widget asks for the topic
 * found for that widget, and the handler calls OnHelp or tells that the file is missing.
 * CloseViewer ends the former process before a new one starts and when the hook is destroyed.
 */
#include "COMMON/Misc/controls/HelpHook.h"

#include <QApplication>
#include <QDir>
#include <QFileInfo>
#include <QKeyEvent>

#include "PLATFORM/data/Guard.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Help.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Shell.h"

using namespace Qt::StringLiterals;

namespace misc {

THvHtmlHelpHook::THvHtmlHelpHook()
    : Viewer(QFileInfo(platform::PathOf(platform::SpecialFolder::System)).path() + u"/hh.exe"_s) {
    platform::Help::Viewer() = [this](int topic) {
        if (QFileInfo::exists(HelpFile))
            OnHelp(topic);
        else
            platform::Prompts::The().Tell(u"Brak pliku pomocy: "_s + QDir::toNativeSeparators(HelpFile));
    };
    qApp->installEventFilter(this);
}

THvHtmlHelpHook::~THvHtmlHelpHook() {
    // The handler captures this object, so it has to go before the object does.
    platform::Help::Viewer() = nullptr;
    CloseViewer();
}

bool THvHtmlHelpHook::eventFilter(QObject* object, QEvent* event) {
    if (event->type() != QEvent::KeyPress || !object->isWidgetType()) return false;
    // The combination includes the modifiers, so Shift+F1 and the like pass on.
    if (static_cast<QKeyEvent*>(event)->keyCombination() != QKeyCombination(Qt::Key_F1)) return false;
    platform::Guard([&] { platform::Help::Show(platform::Help::ContextOf(object)); });
    return true;
}

bool THvHtmlHelpHook::OnHelp(int topic) {
    if (!QFileInfo::exists(Viewer)) return platform::OpenFile(HelpFile);
    CloseViewer();
    QStringList arguments;
    if (topic != 0) arguments << u"-mapid"_s << QString::number(topic);
    fProcess.setWorkingDirectory(QFileInfo(HelpFile).path());
    fProcess.start(Viewer, arguments << u"ms-its:"_s + QDir::toNativeSeparators(HelpFile));
    return fProcess.waitForStarted();
}

void THvHtmlHelpHook::CloseViewer() {
    constexpr int kPatience = 1000;
    if (fProcess.state() == QProcess::NotRunning) return;
    fProcess.terminate();  // asks its windows to close
    // The two waits together can hold up the caller for about two seconds.
    if (!fProcess.waitForFinished(kPatience)) fProcess.kill();
    fProcess.waitForFinished(kPatience);
}

}  // namespace misc
