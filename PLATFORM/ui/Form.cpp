#include "PLATFORM/ui/Form.h"

#include <QCloseEvent>
#include <QEventLoop>
#include <QMdiSubWindow>
#include <QPointer>

#include "PLATFORM/data/Table.h"
#include "PLATFORM/ui/Commands.h"

namespace platform {
namespace {
constexpr char kResult[] = "modalResult";
}

Form::Form(QWidget* parent) : QWidget(parent, Qt::Window) {}

ModalResult Form::ShowModal() {
    const Recess recess;
    const PlainCursor cursor;
    fResult = ModalResult::None;
    setWindowFlags((windowFlags() & ~Qt::WindowType_Mask) | Qt::Dialog);
    setWindowModality(Qt::ApplicationModal);
    QEventLoop loop;
    const auto ended = connect(this, &Form::Closed, &loop, &QEventLoop::quit);
    const QPointer<Form> that = this;
    show();
    if (isVisible()) loop.exec(QEventLoop::DialogExec);
    if (!that) return ModalResult::Cancel;
    disconnect(ended);
    setWindowModality(Qt::NonModal);
    return fResult == ModalResult::None ? ModalResult::Cancel : fResult;
}

void Form::SetResult(ModalResult result) {
    fResult = result;
    if (!Close()) fResult = ModalResult::None;
}

void Form::SetResultOf(QAbstractButton* button, ModalResult result) {
    button->setProperty(kResult, int(result));
    connect(button, &QAbstractButton::clicked, this, [this, result] { SetResult(result); });
}

QAbstractButton* Form::ButtonWith(std::initializer_list<ModalResult> results) const {
    for (ModalResult result : results)
        for (auto* button : findChildren<QAbstractButton*>())
            if (button->property(kResult).toInt() == int(result) && button->isEnabled()) return button;
    return nullptr;
}

bool Form::Close() {
    auto* frame = qobject_cast<QMdiSubWindow*>(parentWidget());
    return frame ? frame->close() : close();
}

void Form::StoreTables() {
    for (Table* table : findChildren<Table*>()) {
        for (auto* watcher : table->Watchers) watcher->Flush();
        table->PostIfModified();
    }
}

bool Form::MayClose() {
    bool may = true;
    const bool stored = Guard([&] {
        // A cancelled dialog keeps what can be stored and drops the rest: there must be a way out.
        try {
            StoreTables();
        } catch (...) {
            if (fResult != ModalResult::Cancel) throw;
            for (Table* table : findChildren<Table*>()) table->Cancel();
        }
        if (OnCloseQuery) may = OnCloseQuery();
    });
    return stored && may;
}

void Form::closeEvent(QCloseEvent* event) {
    if (!fMayClose && !MayClose()) return event->ignore();
    if (OnClose) Guard(OnClose);
    Guard([this] {
        for (Table* table : findChildren<Table*>()) table->Close();
    });
    event->accept();
    emit Closed();
    if (auto* frame = qobject_cast<QMdiSubWindow*>(parentWidget())) frame->deleteLater();
}

void Form::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (OnShow && !event->spontaneous()) Guard(OnShow);
}

void Form::keyPressEvent(QKeyEvent* event) {
    if (OnKeyDown && OnKeyDown(*event)) return;
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    QAbstractButton* button = nullptr;
    if (enter && !EnterMovesFocus) button = ButtonWith({ModalResult::Ok, ModalResult::Yes});
    if (event->key() == Qt::Key_Escape) button = ButtonWith({ModalResult::Cancel, ModalResult::No});
    if (button)
        button->click();
    else if (enter && EnterMovesFocus)
        focusNextChild();
    else
        QWidget::keyPressEvent(event);
}

}  // namespace platform
