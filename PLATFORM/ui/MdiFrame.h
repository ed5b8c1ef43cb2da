#pragma once
#include <QMainWindow>
#include <QMdiArea>
#include <QPointer>
#include <functional>

#include "PLATFORM/ui/Form.h"

namespace platform {

// The main window, with the others inside it. The menus of the active one stand in its menu bar.
class MdiFrame : public QMainWindow, public FormDesk {
    Q_OBJECT
public:
    explicit MdiFrame(QWidget* parent = nullptr);
    ~MdiFrame() override;

    // Menus stand in the order of their groups; those of a child have group 10 and take the place of the frame's own
    // menus of that group.
    QMenu& AddMenu(const QString& caption, int group = 0, const QString& name = {});
    void SetWindowMenu(QMenu& menu);  // lists the open windows at its end

    // Form::Show() calls it. A child is freed when it closes; the next one of its name stands where it stood.
    void ShowChild(Form& form) override;
    QList<Form*> Children() const;  // the minimised ones too
    Form* ActiveChild() const;

    // Asks every child, then closes and frees all of them. One that refuses keeps all open.
    bool CloseChildren();

    void Cascade() { fArea->cascadeSubWindows(); }
    void Tile() { fArea->tileSubWindows(); }
    void ArrangeIcons();
    void MinimizeAll();
    QMdiArea& Area() { return *fArea; }

    // Run in the command guard.
    std::function<void()> OnActiveChange;
    std::function<bool()> OnCloseQuery;               // before the children are asked
    std::function<void()> OnClose;                    // when nothing can stop it any more
    std::function<void(const QString& hint)> OnHint;  // what the pointer is over; empty: nothing

protected:
    void closeEvent(QCloseEvent* event) override;
    bool event(QEvent* event) override;
    bool eventFilter(QObject* focus, QEvent* event) override;

private:
    void LeaveFront();
    void MergeMenus();
    QList<QAction*> OwnShortcuts() const;
    void YieldShortcuts();
    void ListWindows();
    QMdiArea* fArea;
    QMenu* fWindowMenu = nullptr;
    QPointer<Form> fFront;
    QList<QAction*> fListed;
    std::vector<std::pair<QPointer<QAction>, QKeySequence>> fYielded;
};

}  // namespace platform
