#include "PLATFORM/ui/MdiFrame.h"

#include <QApplication>
#include <QCloseEvent>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QPointer>
#include <QStatusTipEvent>
#include <QToolBar>
#include <algorithm>
#include <ranges>

#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/InFront.h"
#include "PLATFORM/ui/Look.h"

namespace platform {
namespace {

constexpr char kGroup[] = "group";

int GroupOf(const QAction* menu) { return menu->property(kGroup).toInt(); }

// The keys of a control's own menu work only while the focus is in that control.
bool HearsKeys(const QAction& item) {
    return item.shortcutContext() == Qt::WindowShortcut ||
           std::ranges::any_of(item.associatedObjects(), [](QObject* user) {
               const auto* control = qobject_cast<QWidget*>(user);
               return control && control->isAncestorOf(QApplication::focusWidget());
           });
}

// A new window may be placed beneath the scroll bars, a large one with its left side outside, and the desk may have
// been larger the last time.
void KeepInside(const QMdiArea& area, QMdiSubWindow& frame) {
    frame.resize(frame.size().boundedTo(area.viewport()->size()));
    const QSize room = area.viewport()->size() - frame.size();
    frame.move(std::max(0, std::min(frame.x(), room.width())), std::max(0, std::min(frame.y(), room.height())));
}

// Their controls would get the focus whenever no window is open, and a stray key would change an option unseen.
void KeepKeysOffToolBars(const QMainWindow& window) {
    for (const auto* bar : window.findChildren<QToolBar*>(Qt::FindDirectChildrenOnly))
        for (auto* control : bar->findChildren<QWidget*>())
            if (!control->isWindow()) control->setFocusPolicy(Qt::FocusPolicy(control->focusPolicy() & Qt::ClickFocus));
}

// A form that changes its mode may show more than its frame has room for.
class GrowsWithItsForm : public QObject {
public:
    explicit GrowsWithItsForm(QMdiSubWindow& frame) : QObject(&frame), fFrame(frame) {
        frame.widget()->installEventFilter(this);
    }

private:
    bool eventFilter(QObject* form, QEvent* event) override {
        if (event->type() != QEvent::LayoutRequest || fFrame.isMinimized() || fFrame.isMaximized()) return false;
        const auto* contents = static_cast<QWidget*>(form);
        const QSize lacking = (contents->minimumSizeHint() - contents->size()).expandedTo({0, 0});
        if (contents->isVisible() && !lacking.isNull()) fFrame.resize(fFrame.size() + lacking);
        return false;
    }
    QMdiSubWindow& fFrame;
};

}  // namespace

MdiFrame::MdiFrame(QWidget* parent) : QMainWindow(parent), fArea(new QMdiArea(this)) {
    setCentralWidget(fArea);
    fArea->setBackground(palette().color(QPalette::Window).darker(115));
    fArea->setActivationOrder(QMdiArea::ActivationHistoryOrder);
    fArea->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    fArea->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    connect(fArea, &QMdiArea::subWindowActivated, this, [this] {
        // A click on a speed button would give the focus to the frame around it, and so end what is being typed.
        for (QMdiSubWindow* frame : fArea->subWindowList())
            frame->setFocusPolicy(frame == fArea->currentSubWindow() ? Qt::TabFocus : Qt::StrongFocus);
        LeaveFront();
        MergeMenus();
        if (OnActiveChange) Guard(OnActiveChange);
    });
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* focus) {
        if (!isAncestorOf(focus)) return;
        focus->installEventFilter(this);
        YieldShortcuts();
    });
}

MdiFrame::~MdiFrame() {
    fArea->disconnect(this);
    qApp->disconnect(this);
}

QMenu& MdiFrame::AddMenu(const QString& caption, int group, const QString& name) {
    auto* menu = new QMenu(caption, this);
    menu->setObjectName(name);
    menu->menuAction()->setProperty(kGroup, group);
    const auto all = menuBar()->actions();
    const auto before = std::ranges::find_if(all, [group](QAction* other) { return GroupOf(other) > group; });
    menuBar()->insertMenu(before == all.end() ? nullptr : *before, menu);
    return *menu;
}

// What was typed in the former window may be read by the next one before any command runs. A row that can't be stored
// waits there until a command needs it.
void MdiFrame::LeaveFront() {
    Form* now = ActiveChild();
    const QPointer<Form> left = std::exchange(fFront, now);
    if (!left || left == now) return;
    const auto store = [left] {
        if (left->IsOpen() && !IsCommandRunning()) StoreForm(*left);
    };
    QMetaObject::invokeMethod(left, store, Qt::QueuedConnection);  // it may ask, which the click has no time for
}

// The active child's menus go in, those of the former one out.
void MdiFrame::MergeMenus() {
    const Form* active = ActiveChild();
    const QList<QMenu*> menus = active ? active->Menus() : QList<QMenu*>();
    for (QAction* item : menuBar()->actions())
        if (item->menu() && item->menu()->parent() != this && !menus.contains(item->menu()))
            menuBar()->removeAction(item);
    for (QMenu* menu : menus) {
        if (menuBar()->actions().contains(menu->menuAction())) continue;
        menu->menuAction()->setProperty(kGroup, Form::kMenuGroup);
        const auto all = menuBar()->actions();
        const auto before = std::ranges::find_if(all, [](QAction* other) { return GroupOf(other) > Form::kMenuGroup; });
        menuBar()->insertAction(before == all.end() ? nullptr : *before, menu->menuAction());
    }
    for (QAction* item : menuBar()->actions())
        if (item->menu() && item->menu()->parent() == this && GroupOf(item) == Form::kMenuGroup)
            item->setVisible(menus.isEmpty());
    YieldShortcuts();
}

QList<QAction*> MdiFrame::OwnShortcuts() const {
    QList<QAction*> items;
    for (const QMenu* menu : findChildren<QMenu*>(Qt::FindDirectChildrenOnly))
        for (QAction* item : menu->findChildren<QAction*>())
            if (!item->shortcut().isEmpty()) items << item;
    return items;
}

// A key that both the frame and the active child know is the child's; with two commands for it neither would run.
void MdiFrame::YieldShortcuts() {
    QSet<QKeySequence> taken;
    if (const Form* active = ActiveChild())
        for (const QAction* item : active->findChildren<QAction*>())
            if (HearsKeys(*item)) taken << item->shortcut();
    std::erase_if(fYielded, [&](const auto& yielded) {
        const auto& [item, shortcut] = yielded;
        if (item && !taken.contains(shortcut)) item->setShortcut(shortcut);
        return !taken.contains(shortcut);
    });
    for (QAction* item : OwnShortcuts())
        if (taken.contains(item->shortcut())) {
            fYielded.emplace_back(item, item->shortcut());
            item->setShortcut({});
        }
}

// On some systems edits claim keys such as Ctrl+E for themselves. The frame's commands come first.
bool MdiFrame::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride) return false;
    const QKeySequence keys(static_cast<QKeyEvent*>(event)->keyCombination());
    if (std::ranges::none_of(OwnShortcuts(), [&](QAction* item) { return item->shortcut() == keys; })) return false;
    event->ignore();
    return true;
}

void MdiFrame::SetWindowMenu(QMenu& menu) {
    fWindowMenu = &menu;
    connect(&menu, &QMenu::aboutToShow, this, &MdiFrame::ListWindows);
}

void MdiFrame::ListWindows() {
    qDeleteAll(fListed);
    fListed.clear();
    if (!Children().isEmpty()) fListed << fWindowMenu->addSeparator();
    int number = 0;
    for (Form* child : Children()) {
        ++number;
        QAction* item = fWindowMenu->addAction(QStringLiteral("%1%2 %3")
                                                   .arg(QLatin1String(number < 10 ? "&" : ""))
                                                   .arg(number)
                                                   .arg(child->windowTitle().replace(u'&', QStringLiteral("&&"))));
        item->setCheckable(true);
        item->setChecked(child == ActiveChild());
        connect(item, &QAction::triggered, child, [this, child] { ShowChild(*child); });
        fListed << item;
    }
}

void MdiFrame::ShowChild(Form& form) {
    QMdiSubWindow* frame = form.Frame();
    const bool isNew = !frame;
    if (isNew) {
        frame = fArea->addSubWindow(&form);
        frame->setAttribute(Qt::WA_DeleteOnClose);
        new GrowsWithItsForm(*frame);
        RememberPlacement(form, form.objectName());
        // Only Ctrl+F4 closes it everywhere: some systems have Ctrl+W for that, which belongs to the program's
        // commands.
        for (QAction* item : frame->systemMenu()->actions())
            if (item->shortcuts() == QKeySequence::keyBindings(QKeySequence::Close))
                item->setShortcut(QKeySequence(QStringLiteral("Ctrl+F4")));
    }
    if (frame->isMinimized()) frame->showNormal();
    form.show();
    frame->show();
    if (isNew) KeepInside(*fArea, *frame);
    fArea->setActiveSubWindow(frame);
}

QList<Form*> MdiFrame::Children() const {
    QList<Form*> children;
    for (const QMdiSubWindow* frame : fArea->subWindowList())
        if (auto* form = qobject_cast<Form*>(frame->widget()); form && form->IsOpen()) children << form;
    return children;
}

Form* MdiFrame::ActiveChild() const {
    const QMdiSubWindow* frame = fArea->currentSubWindow();
    auto* form = frame ? qobject_cast<Form*>(frame->widget()) : nullptr;
    return form && !form->isHidden() ? form : nullptr;
}

bool MdiFrame::CloseChildren() {
    const Recess recess;  // each stores for itself: one that can't stays open with what was typed
    for (Form* child : Children()) {
        const InFront about(*child);
        if (child->MayClose()) continue;
        ShowChild(*child);
        return false;
    }
    for (Form* child : Children()) {
        const QPointer<QWidget> frame = child->parentWidget();
        child->CloseAsked();
        delete frame;  // at once: the data that it shows may go next
    }
    return true;
}

// Minimised windows stand in rows from the lower left corner.
void MdiFrame::ArrangeIcons() {
    int x = 0, y = fArea->viewport()->height();
    for (QMdiSubWindow* frame : fArea->subWindowList()) {
        if (!frame->isMinimized()) continue;
        if (x > 0 && x + frame->width() > fArea->viewport()->width()) {
            x = 0;
            y -= frame->height();
        }
        frame->move(x, y - frame->height());
        x += frame->width();
    }
}

void MdiFrame::MinimizeAll() {
    const auto frames = fArea->subWindowList();
    for (QMdiSubWindow* frame : frames | std::views::reverse) frame->showMinimized();
}

void MdiFrame::closeEvent(QCloseEvent* event) {
    bool may = true;
    const bool asked = Guard([&] {
        if (OnCloseQuery) may = OnCloseQuery();
    });
    if (!asked || !may || !CloseChildren()) return event->ignore();
    if (OnClose) Guard(OnClose);
    event->accept();
}

bool MdiFrame::event(QEvent* event) {
    if (event->type() == QEvent::Polish) KeepKeysOffToolBars(*this);
    if (event->type() != QEvent::StatusTip || !OnHint) return QMainWindow::event(event);
    OnHint(static_cast<QStatusTipEvent*>(event)->tip());
    return true;
}

}  // namespace platform
