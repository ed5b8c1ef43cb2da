#pragma once
#include <QAbstractButton>
#include <QBoxLayout>
#include <QEventLoop>
#include <QMenu>
#include <QPointer>
#include <QWidget>
#include <functional>

class QMdiSubWindow;

namespace platform {

// The numbers are those that stored layouts and callers of dialogs know.
enum class ModalResult { None = 0, Ok = 1, Cancel = 2, Abort = 3, Yes = 6, No = 7 };

// A window that shows forms inside itself.
class FormDesk {
public:
    virtual void ShowChild(class Form& form) = 0;

protected:
    ~FormDesk() = default;
};

// A window of the program: a child of the main frame or a dialog, whichever way it is shown. Its tables are its
// children (`Table Ms{db, "MASTER", this}`), so that they are found by name, posted and closed with it; a dialog that
// is shown again opens them in OnShow.
class Form : public QWidget {
    Q_OBJECT
public:
    explicit Form(QWidget* parent = nullptr);
    ~Form() override;
    static const QList<Form*>& All() { return fAll; }  // also those that are not shown
    static Form* Of(const QObject* part);              // the one that a control or a menu item belongs to

    // Inside the main frame, when the form was made with a parent there; by itself otherwise. Once more: brought to the
    // front.
    void Show();
    bool IsOpen() const;  // a minimised form is open too, though Qt hides it
    // The frame around this form inside the main window. Not that of another form, which may be its parent.
    QMdiSubWindow* Frame() const;

    // Shown above all others until it is closed; the answer is the result set by then, or Cancel.
    ModalResult ShowModal();
    ModalResult Result() const { return fResult; }
    void SetResult(ModalResult result);  // ends ShowModal, unless closing is refused

    // A button that closes the dialog with this result. Esc presses the one with Cancel, Enter the one with Ok or Yes,
    // unless another is made the default.
    void SetResultOf(QAbstractButton* button, ModalResult result);

    // A row of buttons at the end of the layout `to`, each closing the dialog with its result.
    void AddButtons(QBoxLayout& to, std::initializer_list<std::pair<QString, ModalResult>> buttons);

    // The form's own menus: in the main window's menu bar while the form is active there, else in one of its own.
    QMenu& AddMenu(const QString& caption, const QString& name = {});
    const QList<QMenu*>& Menus() const { return fMenus; }
    static constexpr int kMenuGroup = 10;

    // Closes the form with the frame around it, if it may be closed.
    bool Close();
    // Asks without closing: stores what is being typed in it and asks the form's own question. False keeps it open.
    // What the disk does not take, the user may give up.
    bool MayClose();
    void CloseAsked();  // after MayClose() has said yes

    // Before the program's main window closes: those that stand beside it go first. False when one stays.
    static bool CloseAll();
    // Stores what was typed here and not left yet: texts, the header, the row. What refuses throws, and stays.
    void StoreTyped();

    // Run in the command guard. OnCloseQuery refuses by false; OnClose comes last, with the tables still open.
    std::function<void()> OnShow, OnClose;
    std::function<bool()> OnCloseQuery;
    // Before a command of another window, which reads only what is stored. `by` gives it. False stops the command.
    std::function<bool(const QObject* by)> OnOthersCommand;
    // A key that the control with the focus has no use for. True: it is used up.
    std::function<bool(QKeyEvent&)> OnKeyDown;
    bool EnterMovesFocus = false;  // Enter goes to the next control

protected:
    void closeEvent(QCloseEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    void DropTyped();
    void FocusWhereTypingBegins();
    void GoOnAt(QPointer<QWidget> place);
    QAbstractButton* ButtonWith(std::initializer_list<ModalResult> results) const;
    QAbstractButton* ButtonOfEnter() const;
    ModalResult fResult = ModalResult::None;
    bool fAsked = false, fShown = false, fOpen = false;
    QEventLoop* fLoop = nullptr;
    QPointer<QWidget> fPlace;  // where the focus was last
    QPointer<QWidget> fLedTo;  // by Enter or Tab
    QList<QMenu*> fMenus;
    static inline QList<Form*> fAll;
};

// Stores what was typed in the form and not left yet, as the user leaves it. The text of a cell or an edit is a step of
// its own: it stays in a row that is refused. False: something is refused.
bool StoreForm(Form& form);

}  // namespace platform
