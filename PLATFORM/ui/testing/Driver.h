#pragma once
#include <gtest/gtest.h>

#include <QApplication>
#include <QPointer>
#include <QTemporaryDir>
#include <QWidget>
#include <deque>
#include <functional>
#include <utility>
#include <vector>

#include "PLATFORM/testing/ScriptedPrompts.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Grid.h"

namespace platform {

// Works windows as the user does: by the names of their components, without regard to case.
//
//     Driver driver;
//     driver.Reply("OK, Następne", Prompts::Answer::No);
//     driver.Open(new TFPrzecpr(session));
//     driver.Fill("N1", "100");            // the edit of the column N1
//     driver.Press("SBCalc");
//     EXPECT_EQ(driver.Told(), QStringList());
//
// What can't be done as asked fails the test and throws, so that nothing hangs.
class Driver : public ScriptedPrompts {
public:
    Driver();
    ~Driver() override;

    // Shows the window and works with it from now on. It is deleted with the driver, unless it goes before: one on the
    // stack must stand below the driver.
    template <class W>
    W& Open(W* window) {
        Show(window);
        return *window;
    }
    void Use(QWidget& window) { fWindow = &window; }
    QWidget& Window() const;
    bool IsOpen() const { return fWindow && fWindow->isVisible(); }
    bool Close();  // false: the window refused

    // A component of the window: "Grid", "SBCalc"; "N1" finds the edit "EditN1" too.
    template <class T = QWidget>
    T& Find(const QString& name) const {
        for (QObject* found : Named(name))
            if (auto* component = dynamic_cast<T*>(found)) return *component;
        Fail("there is no " + name);
    }

    void Fill(const QString& name, const QString& text);    // types, then goes on
    void Type(const QString& name, const QString& text);    // types and stays
    void Choose(const QString& name, const QString& item);  // in a list, a combo box or a radio group
    void Check(const QString& name, bool on = true);
    QString Text(const QString& name) const;                      // of an edit, a label, a button, a combo box
    void Press(const QString& name);                              // a button or a menu item, by name or caption
    void Key(Qt::Key key, Qt::KeyboardModifiers modifiers = {});  // to the control with the focus

    void Enter(const QString& name);  // gives a control the focus

    // Types into a row of a grid, cell by cell, and leaves the row. Row -1: a new one.
    using Cells = std::vector<std::pair<QString, QString>>;
    void FillRow(const QString& grid, int row, const Cells& cells);
    QString Cell(const QString& grid, int row, const QString& field) const;
    int Rows(const QString& grid) const;

    // The next modal window of this class is worked by `work`, which must close it.
    void OnDialog(const QString& className, std::function<void(Driver&)> work);

    void Wait();                        // until everything that was queued is done
    void Picture(const QString& file);  // as PNG

private:
    class Watch;
    void Show(QWidget* window);
    std::vector<QObject*> Named(const QString& name) const;
    void Work(QWidget* dialog);
    static void Reveal(QWidget& control);
    [[noreturn]] static void Fail(const QString& what);
    QTemporaryDir fUserFolder;  // for what windows remember
    QPointer<QWidget> fWindow;
    std::vector<QPointer<QWidget>> fOpened;
    std::deque<std::pair<QString, std::function<void(Driver&)>>> fDialogs;
    std::unique_ptr<QObject> fWatch;
};

}  // namespace platform
