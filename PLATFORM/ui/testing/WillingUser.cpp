/*
 * Goes through commands without a script: Give triggers an action, and what comes up is answered
 * until trigger() returns. Windows are noticed by an event filter on the application, which only
 * queues the work, so that a modal window is worked from inside its own event loop while the
 * command still waits for it. Questions put through Prompts arrive at the On... methods instead.
 * Both ways ask IsWilling, whose counters Give clears before each command; they are what ends a
 * circle of questions.
 */
#include "PLATFORM/ui/testing/WillingUser.h"

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QApplication>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPointer>
#include <QProgressBar>

#include "PLATFORM/system/Shell.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Look.h"
#include "PLATFORM/ui/TwoLists.h"

using namespace Qt::StringLiterals;

namespace platform {
namespace {

// A submenu adds no entry of its own, only its path to those below it. Visibility is asked of the
// leaves alone, and a command that is disabled at the moment is listed too.
void AddCommands(const QMenu& menu, const QString& path, std::vector<MenuCommand>& commands) {
    for (QAction* item : menu.actions()) {
        const QString own = path + u'>' + item->text();
        if (item->menu())
            AddCommands(*item->menu(), own, commands);
        else if (item->isVisible() && !item->isSeparator())
            commands.push_back({own, item});
    }
}

// Writes no line break: Give puts one before the command, so the steps that follow stand on its
// line. STEPS counts as set even when it is empty.
void Trace(const QString& step) {
    if (qEnvironmentVariableIsSet("STEPS")) std::fprintf(stderr, "%s | ", qUtf8Printable(step));
}

// Runs from the queue, so the window may have been hidden since it was shown; then there is
// nothing to measure.
void LookAt(QWidget& window) {
    if (!window.isVisible() || !qobject_cast<Form*>(&window)) return;
    Trace(u"window "_s + window.windowTitle());
    const std::string title = window.windowTitle().toStdString();
    const QSize least = window.minimumSizeHint();
    EXPECT_TRUE(least.width() <= 1340 && least.height() <= 680) << title << " is too large for a small screen";
    if (window.isWindow()) {
        // Room in pixels beside the title: a title 250 wide asks for a window of at least 350. A
        // form that stands inside another window is not measured.
        constexpr int kButtonsOfTitleBar = 100;
        EXPECT_GE(window.width(), window.fontMetrics().horizontalAdvance(window.windowTitle()) + kButtonsOfTitleBar)
            << title << " is narrower than its title";
    }
    for (const QLabel* label : window.findChildren<QLabel*>())
        if (label->isVisible() && label->buddy()) {
            EXPECT_GE(label->width(), label->minimumSizeHint().width()) << title << ": " << label->text().toStdString();
        }
    const auto buttons = window.findChildren<QAbstractButton*>();
    // Comparing the addresses takes each pair once and no button with itself. The parents must
    // agree because geometry() is relative to the parent.
    for (const QAbstractButton* a : buttons)
        for (const QAbstractButton* b : buttons)
            if (a < b && a->parent() == b->parent() && a->isVisible() && b->isVisible()) {
                EXPECT_FALSE(a->geometry().intersects(b->geometry())) << title << ": " << a->text().toStdString();
            }
    // A slash in the title would be taken for a folder, so it is removed. Windows of the same name
    // and title overwrite each other's picture.
    if (const QString folder = qEnvironmentVariable("PICTURES"); !folder.isEmpty())
        window.grab().save(folder + u'/' + QString(window.objectName() + window.windowTitle()).remove(u'/') +
                           u".png"_s);
}

void ChooseInLists(QWidget& dialog) {
    for (auto* lists : dialog.findChildren<TwoLists*>()) lists->MoveAll(TwoLists::Source);
    // A row that the dialog proposes stays chosen. In an empty list the index is invalid and
    // nothing gets chosen.
    for (auto* list : dialog.findChildren<QListView*>())
        if (list->isVisible() && !list->currentIndex().isValid()) list->setCurrentIndex(list->model()->index(0, 0));
}

// The order of the words decides before the order of the buttons: with "Dalej" and "OK" both
// there, "OK" is pressed. A text counts up to its first space or dot, so "&Oblicz wszystko" is
// compared as "Oblicz". Checkable buttons are passed over, as a click would only switch them. Null
// if none fits.
QAbstractButton* ButtonThatGoesOn(const QWidget& dialog) {
    static const QRegularExpression afterWord(u"[ .].*"_s);
    for (const auto word : {u"OK", u"Tak", u"Start", u"Wykonaj", u"Zapisz", u"Eksport", u"Import", u"Oblicz", u"Dalej"})
        for (auto* button : dialog.findChildren<QAbstractButton*>())
            if (button->isVisible() && button->isEnabled() && !button->isCheckable() &&
                button->text().remove(u'&').remove(afterWord).compare(QStringView(word), Qt::CaseInsensitive) == 0)
                return button;
    return nullptr;
}

}  // namespace

// The entries point to the menus' own actions and are good only as long as those live.
std::vector<MenuCommand> CommandsOf(const QList<QMenu*>& menus) {
    std::vector<MenuCommand> commands;
    for (const QMenu* menu : menus) AddCommands(*menu, menu->title(), commands);
    return commands;
}

WillingUser::WillingUser(QStringList filesToRead) : fFilesToRead(std::move(filesToRead)) {
    // Being static, this runs for the first user only, once in the process.
    [[maybe_unused]] static const bool once = (UseClassicLook(), true);
    if (qEnvironmentVariableIsSet("DARK")) QApplication::setPalette(QPalette(QColor(60, 60, 60), QColor(45, 45, 45)));
    Use(this);
    // Callers hear that the program was started, though nothing is.
    UseLauncher([](const QString&, const QStringList&) { return true; });
    qApp->installEventFilter(this);
}

// The hooks for prompts and the launcher are given back by hand; Qt itself drops an event filter
// that is destroyed.
WillingUser::~WillingUser() {
    Use(nullptr);
    UseLauncher({});
}

void WillingUser::Give(QAction& command) {
    fAsked.clear();
    fTold.clear();
    Trace(u"\n"_s + command.text());
    command.trigger();
    // What was queued for windows that are not modal is still waiting when trigger() returns.
    // Deferred deletions are sent separately, since processEvents() doesn't reliably carry them
    // out here.
    QApplication::processEvents();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

bool WillingUser::IsWilling(const QString& question) {
    // The same question is granted twice and refused from the third time on. The question is
    // entered before the size is read, so the 50th different one is refused, and so is whatever
    // comes after it.
    const bool willing = ++fAsked[question] <= 2 && fAsked.size() < 50;
    Trace((willing ? u"asked "_s : u"cancels "_s) + question.simplified().left(50));
    return willing;
}

// Gives false throughout, so that events take their usual course. The queued calls have the window
// as their context: if it is deleted first, Qt drops them.
bool WillingUser::eventFilter(QObject* object, QEvent* event) {
    auto* window = event->type() == QEvent::Show ? qobject_cast<QWidget*>(object) : nullptr;
    if (window && qobject_cast<Form*>(window))
        QMetaObject::invokeMethod(
            window, [window] { LookAt(*window); }, Qt::QueuedConnection);
    if (qobject_cast<QMenu*>(window))  // of a button that he pressed
        QMetaObject::invokeMethod(window, &QWidget::close, Qt::QueuedConnection);
    if (window && window->isWindow() && window->isModal())
        QMetaObject::invokeMethod(
            window, [this, window] { Work(*window); }, Qt::QueuedConnection);
    return false;
}

void WillingUser::Work(QWidget& dialog) {
    // Progress windows close by themselves.
    if (!dialog.isVisible() || (dialog.findChild<QProgressBar*>() && !ButtonThatGoesOn(dialog))) return;
    // The click below may delete the dialog, so it is looked at again only through this pointer.
    const QPointer<QWidget> open = &dialog;
    if (auto* files = qobject_cast<QFileDialog*>(&dialog)) {
        const bool saves = files->acceptMode() == QFileDialog::AcceptSave;
        FileQuestion question{.title = files->windowTitle(), .filter = files->nameFilters().join(u' ')};
        if (const auto chosen = OnFile(saves ? FileMode::Save : FileMode::Open, question)) {
            // Otherwise the dialog would ask by itself before it overwrites a file, and nobody
            // would answer.
            files->setOption(QFileDialog::DontConfirmOverwrite);
            files->findChild<QLineEdit*>(u"fileNameEdit"_s)->setText(chosen->value(0));
            // accept() is protected in QFileDialog but public in QDialog, hence the cast.
            static_cast<QDialog*>(files)->accept();
        }
    } else if (!dialog.inherits("QAbstractPrintDialog") && IsWilling(dialog.windowTitle())) {
        ChooseInLists(dialog);
        QAbstractButton* button = ButtonThatGoesOn(dialog);
        Trace(button ? u"presses "_s + button->text() : u"finds no button in "_s + dialog.windowTitle());
        if (button) button->click();
    }
    // Reached also after a refusal, for a print dialog and when the button left the window open.
    // One that won't close either fails the test and is hidden, so that it doesn't stay in the
    // way.
    if (open && open->isVisible() && !open->close()) {
        ADD_FAILURE() << "can't be left: " << open->windowTitle().toStdString();
        open->hide();
    }
}

void WillingUser::OnTell(const QString& text, Icon) {
    // The words nan and inf count only when they stand alone: "inf" is caught, "info" is not.
    static const QRegularExpression internal(
        u"std::|_M_|bad[_ ]\\w+|no such (column|table)|syntax error|waits for ever|\\b(nan|inf)\\b"_s);
    EXPECT_FALSE(text.contains(internal)) << text.toStdString();
    Trace(u"told "_s + text.simplified());
    fTold << text;
}

// A refusal takes the form that the buttons offer: Abort, Cancel or, with other sets, No.
Prompts::Answer WillingUser::OnAsk(const QString& question, Buttons buttons, Icon) {
    const bool willing = IsWilling(question);
    if (buttons == Buttons::OkAbort) return willing ? Answer::Ok : Answer::Abort;
    if (buttons == Buttons::OkCancel) return willing ? Answer::Ok : Answer::Cancel;
    return willing ? Answer::Yes : Answer::No;
}

std::optional<QString> WillingUser::OnInput(const QString& title, const QString& prompt, const QString& proposed) {
    if (!IsWilling(title + prompt)) return {};
    // Without a proposal "1" is given, which can be read as a number and as a text.
    return proposed.isEmpty() ? u"1"_s : proposed;
}

std::optional<QStringList> WillingUser::OnFile(FileMode mode, FileQuestion& question) {
    if (!IsWilling(question.title + question.filter)) return {};
    if (mode == FileMode::Folder) return QStringList(fWritten.path());
    if (mode == FileMode::Save)
        return QStringList(
            fWritten.filePath(u"plik."_s + (question.extension.isEmpty() ? u"txt"_s : question.extension)));
    // The suffix is compared without regard to case: "a.TXT" fits the filter "*.txt".
    for (const QString& file : fFilesToRead)
        if (question.filter.contains(u"*."_s + QFileInfo(file).suffix(), Qt::CaseInsensitive)) return QStringList(file);
    // With no files to read this is an empty list, which is not the same as a refusal.
    return fFilesToRead.mid(0, 1);
}

}  // namespace platform
