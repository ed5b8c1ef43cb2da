/*
 * Shows the program's small windows: a form of its own for messages and one-line questions, the
 * platform's prompts for folders and plain messages, and a frameless wait message. The query
 * functions build the form on the stack, run it modally and read its edit afterwards, so the form
 * ends with the call. The wait message isn't modal: its constructor shows it and lets events run
 * until it is on the screen, then the caller works on. ShowWaitMessage and CloseWaitMessage share
 * one pointer to it.
 */
#include "COMMON/Misc/controls/Dialogs.h"

#include <QApplication>
#include <QCheckBox>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPointer>
#include <QPushButton>
#include <QScreen>
#include <QWindow>
#include <algorithm>

#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Component.h"
#include "PLATFORM/ui/Controls.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;
using platform::Prompts;

namespace misc {

TNvInputQueryFrm::TNvInputQueryFrm(Kind kind, const QString& caption, const QString& text) : fEdit(new QLineEdit) {
    setWindowTitle(caption);
    setWindowFlags(Qt::Dialog | Qt::WindowStaysOnTopHint);
    auto* label = new QLabel(text);
    label->setObjectName(u"Label1"_s);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setMinimumWidth(340);
    fEdit->setObjectName(u"Edit1"_s);

    auto* column = new QVBoxLayout(this);
    column->setSpacing(8);
    column->addWidget(label);
    const QString ok = GetTranslatedMessage(u"msgOK"_s, u"OK"_s);
    if (kind == Kind::Question) {
        column->addWidget(fEdit);
        AddButtons(*column,
                   {{ok, ModalResult::Ok}, {GetTranslatedMessage(u"msgCancel"_s, u"Anuluj"_s), ModalResult::Cancel}});
    } else {
        // No layout takes the edit here, so the form must be made its parent to free it, and it is
        // hidden so as not to lie over the label. Edit() stays valid for this kind, too.
        fEdit->setParent(this);
        fEdit->hide();
        AddButtons(*column, {{ok, ModalResult::Ok}});
    }
}

void ShowInfoBox(const QString& caption, const QString& text) {
    TNvInputQueryFrm(TNvInputQueryFrm::Kind::Message, caption, text).ShowModal();
}

bool InputQueryDlg(const QString& caption, const QString& prompt, QString& value) {
    TNvInputQueryFrm window(TNvInputQueryFrm::Kind::Question, caption, prompt);
    window.Edit().setText(value);
    window.Edit().selectAll();
    if (window.ShowModal() != ModalResult::Ok) return false;
    value = window.Edit().text();
    return true;
}

QString InputQueryStr(const QString& caption, const QString& prompt, const QString& proposed) {
    QString value = proposed;
    // A confirmed empty text can't be told from a cancelled query by its emptiness; InputQueryDlg
    // tells them apart.
    return InputQueryDlg(caption, prompt, value) ? value : QString();
}

QString BrowseForFolder(const QString& title, const QString& start, bool allowNewFolder) {
    return Prompts::The().Folder(title, start, allowNewFolder).value_or(QString());
}

void ShowPlainMessage(const QString& text) { Prompts::The().Tell(text); }

void SetControlCaption(QObject& control, const QString& text) {
    const QMetaObject* const classes[] = {&QLabel::staticMetaObject, &QCheckBox::staticMetaObject,
                                          &QPushButton::staticMetaObject, &platform::SpeedButton::staticMetaObject};
    // Compares the exact class, where qobject_cast would take derived ones as well. Controls of
    // other classes are left as they are.
    if (std::ranges::find(classes, control.metaObject()) != std::end(classes))
        platform::SetComponentProperty(control, u"Caption", text);
    else if (control.metaObject() == &QPlainTextEdit::staticMetaObject)
        platform::SetComponentProperty(control, u"Lines", text.split(u'\n'));
}

TSmallMessageFrm::TSmallMessageFrm(const QString& text) : QWidget(nullptr, Qt::Dialog | Qt::FramelessWindowHint) {
    setWindowTitle(u"Proszę czekać"_s);
    auto* panel = new QLabel(text);
    panel->setObjectName(u"Panel1"_s);
    panel->setTextFormat(Qt::PlainText);
    panel->setAlignment(Qt::AlignCenter);
    panel->setFrameStyle(QFrame::Panel | QFrame::Sunken);
    panel->setMargin(8);
    panel->setMinimumSize(255, 42);
    auto* fill = new QVBoxLayout(this);
    fill->setContentsMargins({});
    fill->addWidget(panel);
    adjustSize();
    move(screen()->availableGeometry().center() - rect().center());
    show();

    // The caller works on without looking at events, so the text must stand there before.
    constexpr int kPatience = 200;
    QElapsedTimer waiting;
    waiting.start();
    // Passes events at least once, then until the window is exposed, for about 200 ms at most.
    // User input stays queued, so no click or key can start other work in the middle of the
    // caller's.
    do QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 10);
    while (!windowHandle()->isExposed() && waiting.elapsed() < kPatience);
    repaint();
}

namespace {
QPointer<TSmallMessageFrm> waitMessage;
}

void ShowWaitMessage(const QString& text) {
    CloseWaitMessage();
    waitMessage = new TSmallMessageFrm(text);
}

// Deleting null does nothing, and the QPointer turns null with the window, so a second call has no
// effect.
void CloseWaitMessage() { delete waitMessage; }

}  // namespace misc
