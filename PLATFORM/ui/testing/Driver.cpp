#include "PLATFORM/ui/testing/Driver.h"

#include <cxxabi.h>

#include <QAbstractButton>
#include <QAction>
#include <QComboBox>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QSettings>
#include <QSpinBox>
#include <QTabWidget>
#include <QTextEdit>
#include <cstdlib>

#include "PLATFORM/ui/Look.h"

namespace platform {
namespace {

bool Same(QString a, QString b) { return a.remove(u'&').compare(b.remove(u'&'), Qt::CaseInsensitive) == 0; }

QString ClassName(const QWidget& widget) {
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(widget).name(), nullptr, nullptr, nullptr), &std::free);
    return QString::fromLatin1(name.get()).section("::", -1);
}

void SendKeys(QWidget* to, const QString& text) {
    for (QChar c : text) {
        QKeyEvent press(QEvent::KeyPress, 0, Qt::NoModifier, c), release(QEvent::KeyRelease, 0, Qt::NoModifier, c);
        QApplication::sendEvent(to, &press);
        QApplication::sendEvent(to, &release);
    }
}

}  // namespace

// Modal windows are worked as soon as their own event loop runs.
class Driver::Watch : public QObject {
public:
    explicit Watch(Driver& driver) : fDriver(driver) { qApp->installEventFilter(this); }
    bool eventFilter(QObject* object, QEvent* event) override {
        auto* window = event->type() == QEvent::Show ? qobject_cast<QWidget*>(object) : nullptr;
        if (window && window->isWindow() && window->isModal())
            QMetaObject::invokeMethod(
                window, [this, window] { fDriver.Work(window); }, Qt::QueuedConnection);
        return false;
    }

private:
    Driver& fDriver;
};

Driver::Driver() : fWatch(std::make_unique<Watch>(*this)) {
    [[maybe_unused]] static const bool once = (UseClassicLook(), true);
    QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, fUserFolder.path());
}

Driver::~Driver() {
    fWatch.reset();
    for (const auto& window : fOpened) delete window.data();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    for (const auto& [name, work] : fDialogs) ADD_FAILURE() << "never shown: " << name.toStdString();
}

void Driver::Fail(const QString& what) {
    ADD_FAILURE() << what.toStdString();
    throw std::runtime_error(what.toStdString());
}

void Driver::Wait() {
    QApplication::sendPostedEvents();
    QApplication::processEvents();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

void Driver::Show(QWidget* window) {
    fOpened.emplace_back(window);
    fWindow = window;
    if (auto* form = qobject_cast<Form*>(window))
        form->Show();
    else
        window->show();
    QApplication::setActiveWindow(window->window());
    Wait();
}

QWidget& Driver::Window() const {
    if (!fWindow) Fail(QStringLiteral("no window is open"));
    return *fWindow;
}

bool Driver::Close() {
    auto* form = qobject_cast<Form*>(&Window());
    const bool closed = form ? form->Close() : Window().close();
    Wait();
    return closed;
}

std::vector<QObject*> Driver::Named(const QString& name) const {
    std::vector<QObject*> found;
    const auto all = Window().findChildren<QObject*>();
    for (const QString& wanted : {name, QStringLiteral("Edit") + name})
        for (QObject* o : all)
            if (o->objectName().compare(wanted, Qt::CaseInsensitive) == 0) found.push_back(o);
    return found;
}

// Turns notebooks to the control's page.
void Driver::Reveal(QWidget& control) {
    for (QWidget* w = &control; w->parentWidget(); w = w->parentWidget())
        if (auto* book = w->parentWidget()->parentWidget()
                             ? qobject_cast<QTabWidget*>(w->parentWidget()->parentWidget())
                             : nullptr;
            book && book->indexOf(w) >= 0)
            book->setCurrentWidget(w);
    if (!control.isVisible()) Fail(control.objectName() + " is hidden");
}

void Driver::Enter(const QString& name) {
    auto& control = Find<QWidget>(name);
    Reveal(control);
    control.setFocus();
    Wait();
}

void Driver::Type(const QString& name, const QString& text) {
    auto& control = Find<QWidget>(name);
    Reveal(control);
    control.setFocus();
    if (auto* edit = qobject_cast<QLineEdit*>(&control)) {
        if (edit->isReadOnly() || !edit->isEnabled()) Fail(name + " takes no text");
        edit->selectAll();
        if (text.isEmpty()) return Key(Qt::Key_Delete);
    } else if (auto* combo = qobject_cast<QComboBox*>(&control); combo && combo->isEditable()) {
        combo->lineEdit()->selectAll();
        if (text.isEmpty()) return Key(Qt::Key_Delete);
    } else if (auto* spin = qobject_cast<QAbstractSpinBox*>(&control))
        spin->selectAll();
    else if (auto* memo = qobject_cast<QTextEdit*>(&control))
        memo->selectAll();
    else if (auto* plain = qobject_cast<QPlainTextEdit*>(&control))
        plain->selectAll();
    SendKeys(&control, text);
}

void Driver::Fill(const QString& name, const QString& text) {
    Type(name, text);
    Find<QWidget>(name).clearFocus();
    Wait();
}

void Driver::Choose(const QString& name, const QString& item) {
    auto& control = Find<QWidget>(name);
    if (auto* combo = qobject_cast<QComboBox*>(&control)) {
        const int at = combo->findText(item);
        if (at < 0) Fail(name + " has no " + item);
        combo->setCurrentIndex(at);
        emit combo->activated(at);
        emit combo->textActivated(item);
        return Wait();
    }
    if (auto* list = qobject_cast<QAbstractItemView*>(&control)) {
        const QAbstractItemModel& items = *list->model();
        const auto found = items.match(items.index(0, 0), Qt::DisplayRole, item, 1, Qt::MatchExactly);
        if (found.isEmpty()) Fail(name + " has no " + item);
        list->setCurrentIndex(found.first());
        return Wait();
    }
    for (auto* button : control.findChildren<QAbstractButton*>())
        if (Same(button->text(), item)) {
            button->click();
            return Wait();
        }
    Fail(name + " has no " + item);
}

void Driver::Check(const QString& name, bool on) {
    auto& button = Find<QAbstractButton>(name);
    if (button.isChecked() != on) button.click();
    Wait();
}

QString Driver::Text(const QString& name) const {
    const auto& control = Find<QWidget>(name);
    for (const char* property : {"text", "currentText", "plainText", "title"})
        if (const QVariant text = control.property(property); text.isValid()) return text.toString();
    Fail(name + " shows no text");
}

void Driver::Press(const QString& name) {
    auto found = Named(name);
    if (found.empty())
        for (QObject* o : Window().findChildren<QObject*>()) {
            const auto* button = qobject_cast<QAbstractButton*>(o);
            const auto* item = qobject_cast<QAction*>(o);
            if ((button && Same(button->text(), name)) || (item && Same(item->text(), name))) found.push_back(o);
        }
    for (QObject* o : found) {
        auto* button = qobject_cast<QAbstractButton*>(o);
        auto* item = qobject_cast<QAction*>(o);
        if (!button && !item) continue;
        if (button ? !button->isEnabled() : !item->isEnabled()) Fail(name + " is disabled");
        if (button) Reveal(*button);
        button ? button->click() : item->trigger();
        return Wait();
    }
    Fail("there is no button " + name);
}

void Driver::Key(Qt::Key key, Qt::KeyboardModifiers modifiers) {
    QWidget* to = QApplication::focusWidget() ? QApplication::focusWidget() : &Window();
    QKeyEvent press(QEvent::KeyPress, key, modifiers), release(QEvent::KeyRelease, key, modifiers);
    const QPointer<QWidget> still = to;
    QApplication::sendEvent(to, &press);
    if (still) QApplication::sendEvent(to, &release);
    Wait();
}

void Driver::FillRow(const QString& name, int row, const Cells& cells) {
    auto& grid = Find<DataGrid>(name);
    Enter(name);
    if (!grid.hasFocus() && !grid.isAncestorOf(QApplication::focusWidget())) Fail(name + " can't be entered");
    int at = 0;
    for (const auto& [field, text] : cells) {
        const int column = grid.IndexOf(field);
        if (column < 0) Fail(name + " has no column " + field);
        const int target = row >= 0                         ? row
                           : &cells.front().first == &field ? grid.Watched->Count()
                                                            : grid.Watched->Row();
        if (!grid.GoToCell(target, column)) Fail(name + " refuses to go to " + field);
        grid.BeginEdit();
        if (!grid.Editor()) Fail(field + " can't be edited");
        grid.Editor()->selectAll();
        text.isEmpty() ? Key(Qt::Key_Delete) : SendKeys(grid.Editor(), text);
        at = grid.Watched->Row();
    }
    Key(Qt::Key_Return);
    if (grid.Watched->Row() == at && grid.Watched->state() != Table::State::Browse) Key(Qt::Key_Down);
}

QString Driver::Cell(const QString& name, int row, const QString& field) const {
    auto& grid = Find<DataGrid>(name);
    return grid.model()->index(row, grid.IndexOf(field)).data().toString();
}

int Driver::Rows(const QString& grid) const { return Find<DataGrid>(grid).model()->rowCount(); }

void Driver::OnDialog(const QString& className, std::function<void(Driver&)> work) {
    fDialogs.emplace_back(className, std::move(work));
}

void Driver::Work(QWidget* dialog) {
    const QPointer<QWidget> before = std::exchange(fWindow, dialog), that = dialog;
    const QString name = ClassName(*dialog);
    QApplication::setActiveWindow(dialog);
    try {
        if (fDialogs.empty() || fDialogs.front().first != name) Fail("nobody works the window " + name);
        const auto work = std::move(fDialogs.front().second);
        fDialogs.pop_front();
        work(*this);
        if (that && that->isVisible()) Fail("left open: " + name);
    } catch (const std::exception& e) {
        // Told as a failure already. The window must go, or the test would wait for ever.
    }
    if (that && that->isVisible()) that->close();
    if (that && that->isVisible()) that->hide();
    fWindow = before;
    if (before && before->isVisible()) QApplication::setActiveWindow(before->window());
}

void Driver::Picture(const QString& file) {
    Wait();
    if (!Window().grab().save(file)) Fail("can't write " + file);
}

}  // namespace platform
