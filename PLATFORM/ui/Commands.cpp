#include "PLATFORM/ui/Commands.h"

#include <QApplication>
#include <QPointer>

#include "PLATFORM/data/Typed.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/InFront.h"

namespace platform {

// A cell's edit belongs to its table.
void FlushTyped() {
    Typed* last = nullptr;
    for (QWidget* w = QApplication::focusWidget(); w; w = w->parentWidget())
        if (auto* typed = dynamic_cast<Typed*>(w)) last = typed;
    if (last) last->Flush();
}

static bool IsStored(Form& form, const QObject* by) {
    bool goesOn = true;
    const auto ask = [&] { goesOn = !form.OnOthersCommand || form.OnOthersCommand(by); };
    return StoreForm(form) && Guard(ask) && goesOn;
}

// Each window stores in a step of its own. A command that runs already has seen to it, and may be in the middle of a
// row.
static bool StoreWindows(const QObject* by) {
    if (IsCommandRunning()) return true;
    const QPointer<Form> own = Form::Of(by);
    bool hasSpoken = false;
    for (const QPointer<Form>& form : QList<QPointer<Form>>(Form::All().begin(), Form::All().end())) {
        if (!form || form == own || !form->IsOpen()) continue;
        const InFront about(*form);
        if (!IsStored(*form, by)) {
            if (form) form->Show();
            return false;
        }
        hasSpoken |= about.HasSpoken();
    }
    if (hasSpoken && own) own->Show();
    return true;
}

bool RunAnyway(const std::function<void()>& command, const QObject*) { return Guard(command); }

// The typed text is a step of its own: a row that is refused or a command that is taken back must not take it along.
bool RunCommand(const std::function<void()>& command, const QObject* by) {
    return Guard(FlushTyped) && StoreWindows(by) && Guard(command);
}

void OnClick(QAbstractButton* button, std::function<void()> command, decltype(RunCommand)* run) {
    QObject::connect(button, &QAbstractButton::clicked, button,
                     [button, run, command = std::move(command)] { run(command, button); });
}

void OnClick(QAction* action, std::function<void()> command, decltype(RunCommand)* run) {
    QObject::connect(action, &QAction::triggered, action,
                     [action, run, command = std::move(command)] { run(command, action); });
}

QAction* AddItem(QMenu& menu, const QString& name, const QString& caption, const QString& shortcut,
                 std::function<void()> command, decltype(RunCommand)* run) {
    QAction* item = menu.addAction(caption);
    item->setObjectName(name);
    item->setShortcut(QKeySequence(shortcut));
    OnClick(item, std::move(command), run);
    return item;
}

BusyCursor::BusyCursor() { QApplication::setOverrideCursor(Qt::WaitCursor); }
BusyCursor::~BusyCursor() { QApplication::restoreOverrideCursor(); }

PlainCursor::PlainCursor() {
    while (const QCursor* cursor = QApplication::overrideCursor()) {
        fBefore.prepend(*cursor);
        QApplication::restoreOverrideCursor();
    }
}
PlainCursor::~PlainCursor() {
    for (const QCursor& cursor : fBefore) QApplication::setOverrideCursor(cursor);
}

}  // namespace platform
