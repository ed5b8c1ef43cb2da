/*
 * Joins the drawing view, a prompt and a command line to the host. Clicks and typed lines become
 * an Input that Act hands to the host, and Act then calls FollowHost to show the result. A 40 ms
 * timer calls FollowHost too, which is how changes made by other programs reach the screen. The
 * host calls back through functions set in the constructor, and other programs call in through the
 * kWindow table. Save and MayDiscard pass failure on as false, so that changes are not dropped
 * after a cancelled or failed save.
 */
#include "APPS/StandIn/window/HostWindow.h"

#include <QScreen>

#include "PLATFORM/system/Prompts.h"

namespace cad::standin {
namespace {

using platform::Prompts;

Prompts::FileQuestion DrawingQuestion(const QString& title, const QString& path) {
    return {title, QFileInfo(path).path(), QFileInfo(path).fileName(), "Rysunki DXF (*.dxf);;Wszystkie pliki (*)",
            "dxf"};
}

// Only a HostError is turned into a message; other exceptions pass through. The false result is
// what tells Save that nothing was written.
bool DoOrTell(const std::function<void()>& steps) {
    try {
        steps();
        return true;
    } catch (const HostError& error) {
        Prompts::The().Tell(error.what(), Prompts::Icon::Error);
        return false;
    }
}

// The cast is unchecked: the host must be a ServedHost whose window is set. Running offers the
// class only while it is.
HostWindow& WindowOf(Call c) { return *static_cast<ServedHost&>(c.host).window; }

const Members kWindow(ServedHost::kWindowClass,
                      {
                          {"SavePicture", Does([](Call c) { WindowOf(c).SavePicture(c[0].Text()); })},
                          {"ZoomAll", Does([](Call c) { WindowOf(c).ZoomAll(); })},
                      });

}  // namespace

HostValue ServedHost::Running(const QString& className) {
    return window && className == QLatin1String(kWindowClass) ? Object(kWindowClass) : StandIn::Running(className);
}

HostWindow::HostWindow(StandIn& host) : fHost(host), fView(new DrawingView(host)) {
    fPrompt->setObjectName("Prompt");
    fPrompt->setTextFormat(Qt::PlainText);
    fPrompt->setMaximumWidth(640);
    fCommand->setObjectName("Command");
    auto* line = new QHBoxLayout;
    line->setContentsMargins(6, 0, 6, 0);
    line->addWidget(fPrompt);
    line->addWidget(fCommand, 1);
    setCentralWidget(new QWidget);
    auto* column = new QVBoxLayout(centralWidget());
    column->setContentsMargins({});
    column->addWidget(fView, 1);
    column->addLayout(line);
    statusBar()->addPermanentWidget(fPosition);
    statusBar()->setSizeGripEnabled(false);
    AddMenus();
    constexpr int kRoomForPalette = 436, kFrame = 30;
    const QRect desktop = screen()->availableGeometry();
    resize(1000, 720);
    // Room for a palette is left only if the desktop is at least 3 * 436 = 1308 pixels wide. At
    // exactly 1308 the window shrinks to 1308 - 438 = 870 and starts at 436; at 1920 it keeps its
    // 1000.
    if (desktop.width() >= 3 * kRoomForPalette) {
        resize(size().boundedTo(desktop.size() - QSize(kRoomForPalette + 2, kFrame)));
        move(desktop.topLeft() + QPoint(kRoomForPalette, 0));
    }
    fCommand->setFocus();

    connect(fCommand, &QLineEdit::returnPressed, this, &HostWindow::Enter);
    connect(new QShortcut(Qt::Key_Escape, this), &QShortcut::activated, this, &HostWindow::Escape);
    connect(fView, &DrawingView::Acted, this, &HostWindow::Act);
    connect(fView, &DrawingView::Hovered, this, [this](const Point& point) {
        // The axes are named as in surveying, where X runs north: y is shown as X and x as Y.
        fPosition->setText(QString("X %1   Y %2").arg(point.y, 0, 'f', 3).arg(point.x, 0, 'f', 3));
        fHost.FromUser({Input::Move, point});
    });
    auto* timer = new QTimer(this);
    connect(timer, &QTimer::timeout, this, &HostWindow::FollowHost);
    timer->start(40);

    // Blocks until an event comes and handles it, so clicks and keys still arrive while a command
    // waits for them. The timer wakes it as well.
    fHost.AwaitUser = [] { QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents); };
    fHost.OnRaised = [this] {
        setWindowState(windowState() & ~Qt::WindowMinimized);
        raise();
        activateWindow();
    };
    // Only a flag is set here; FollowHost does the zooming once the window is visible.
    fHost.OnOpened = [this] { fIsNewDrawing = true; };
    // A command or a macro can't show the question, and so must leave the changes alone.
    fHost.MayDiscard = [this] { return QThread::currentThread() == thread() && MayDiscard(); };
    ShowTexts();
}

HostWindow::~HostWindow() {
    // These functions capture this window, and the host can outlive it.
    fHost.OnRaised = fHost.OnOpened = nullptr;
    fHost.MayDiscard = nullptr;
}

void HostWindow::AddMenus() {
    const auto add = [this](QMenu* menu, const char* name, const QString& text, QKeySequence keys, auto command) {
        menu->addAction(text, keys, this, command)->setObjectName(name);
    };
    QMenu* file = menuBar()->addMenu("&Plik");
    add(file, "Open", "&Otwórz...", QKeySequence::Open, [this] { Open(); });
    add(file, "Save", "&Zapisz", QKeySequence::Save, [this] { Save(false); });
    add(file, "SaveAs", "Zapisz &jako...", QKeySequence::SaveAs, [this] { Save(true); });
    file->addSeparator();
    add(file, "Quit", "Za&kończ", QKeySequence::Quit, [this] { close(); });
    add(menuBar()->addMenu("&Widok"), "ZoomAll", "&Cały rysunek", Qt::Key_F2, [this] { ZoomAll(); });
}

void HostWindow::Act(const Input& input) {
    statusBar()->clearMessage();
    DoOrTell([&] { fHost.FromUser(input); });
    FollowHost();
}

void HostWindow::Enter() {
    const QString text = fCommand->text();
    fCommand->clear();
    // A prompt left from earlier goes before the input runs, so that what the new command writes
    // there stays. While the host is asking, its question is kept.
    if (!fHost.AsksUser()) fHost.prompt.clear();
    // On MicroStation a key-in is understood as one even while a tool runs.
    const bool isKeyin = fHost.product.family == Family::Ustn && !fHost.wantsLine;
    Act({text.isEmpty() ? Input::Reset : isKeyin ? Input::Command : Input::Typed, {}, text});
}

void HostWindow::Escape() {
    fCommand->clear();
    // The selection is dropped only when nothing awaits an answer; Escape during a question
    // cancels the command and leaves the selection.
    if (!fHost.AsksUser()) fHost.drawing.selection.clear();
    fHost.prompt.clear();
    Act({Input::Cancel});
}

// Looking through a large drawing takes a while: it gets a fifth of the time at most, however fast the calls come.
void HostWindow::FollowHost() {
    ShowTexts();
    // Visibility is tested first, so a hidden window does not use up the flag.
    if (isVisible() && std::exchange(fIsNewDrawing, false)) fView->ZoomAll();
    fView->FollowView();
    if (fSeenActivity == fHost.activity || !fNextLook.hasExpired()) return;
    // Noted before the look, so that a change made during it leads to another look.
    fSeenActivity = fHost.activity;
    QElapsedTimer took;
    took.start();
    fView->FollowDrawing();
    // A look of 50 ms bars the next for 200 ms, which makes 50 of 250.
    fNextLook.setRemainingTime(4 * took.elapsed());
}

void HostWindow::ShowTexts() {
    setWindowTitle(fHost.Title());
    const QString prompt = fHost.prompt.simplified();
    fPrompt->setText(!prompt.isEmpty() ? prompt : fHost.AsksUser() ? "Wskaż punkt lub wpisz wartość:" : "Polecenie:");
    fHost.received.clear();
    // The list is emptied as it is taken, so each gap is reported once. Of several, the status bar
    // keeps the last, while the log gets them all.
    for (const QString& gap : std::exchange(fHost.gaps, {})) {
        statusBar()->showMessage("Niezrozumiałe: " + gap.simplified().left(200));
        qWarning("standin: %s", qUtf8Printable(gap));
    }
}

void HostWindow::ZoomAll() {
    // A zoom still pending for a new drawing is settled by this one and would otherwise undo a
    // later pan.
    fIsNewDrawing = false;
    fView->ZoomAll();
}

void HostWindow::SavePicture(const QString& file) {
    FollowHost();
    // Painting runs in another thread, so without this the grab could show the previous picture
    // stretched.
    fView->PaintNow();
    QSaveFile out(file);
    if (!out.open(QIODevice::WriteOnly) || !grab().save(&out, "PNG") || !out.commit())
        throw HostError("Nie można zapisać pliku " + file);
}

void HostWindow::Open() {
    auto question = DrawingQuestion("Otwórz rysunek", fHost.drawing.path);
    const std::optional<QString> file = Prompts::The().OpenFile(question);
    // The file is chosen first: cancelling that dialog asks nothing about the changes.
    if (!file || (fHost.IsModified() && !MayDiscard())) return;
    // The question has been settled above, so the host must not ask it again; the callback returns
    // when this scope ends.
    const QScopedValueRollback<std::function<bool()>> askedAlready(fHost.MayDiscard, nullptr);
    DoOrTell([&] { fHost.Open(*file); });
    FollowHost();
}

bool HostWindow::Save(bool asksName) {
    std::optional<QString> file = fHost.drawing.path;
    if (asksName || file->isEmpty()) {
        auto question = DrawingQuestion("Zapisz rysunek", *file);
        file = Prompts::The().SaveFile(question);
    }
    // A cancelled file dialog leaves no name and counts as not saved.
    return file && DoOrTell([&] { fHost.Save(*file); });
}

bool HostWindow::MayDiscard() {
    const Prompts::Answer answer = Prompts::The().Ask("Zapisać zmiany w rysunku?", Prompts::Buttons::YesNoCancel);
    return answer == Prompts::Answer::No || (answer == Prompts::Answer::Yes && Save(false));
}

// What a running command has so far may become an element, so it is ended first.
void HostWindow::closeEvent(QCloseEvent* event) {
    fHost.FromUser({Input::Cancel});
    fHost.program.End();
    fHost.tool.End();
    // On a cancelled question or a failed save the window stays open, though the running command
    // has already ended.
    event->setAccepted(!fHost.IsModified() || MayDiscard());
}

}  // namespace cad::standin
