#include "APPS/Fieldor/core/services/windows/MessageOnceDialog.h"

#include <QBoxLayout>

#include "APPS/Fieldor/core/services/windows/MessageLogWindow.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "PLATFORM/ui/Icons.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;
using platform::Prompts;

namespace fieldor {

TDlgMessageOnce::TDlgMessageOnce(QWidget* owner) : Form(owner) {
    setObjectName(u"DlgMessageOnce"_s);
    setWindowTitle(u"Potwierdź"_s);

    MessageLabel = new QLabel;
    MessageLabel->setObjectName(u"MessageLabel"_s);
    MessageLabel->setTextFormat(Qt::PlainText);
    MessageLabel->setMinimumWidth(320);
    DontShow = new QCheckBox(u"Nie pokazuj więcej tego dialogu"_s);
    DontShow->setObjectName(u"DontShow"_s);
    fYes = new QPushButton(u"&Tak"_s);
    fNo = new QPushButton(u"&Nie"_s);
    SetResultOf(fYes, ModalResult::Ok);
    SetResultOf(fNo, ModalResult::Cancel);

    auto* buttons = new QHBoxLayout;
    buttons->addWidget(DontShow, 1);
    buttons->addWidget(fYes);
    buttons->addWidget(fNo);
    auto* icon = new QLabel;
    icon->setPixmap(platform::Icon("question").pixmap(40));
    auto* question = new QHBoxLayout;
    question->setSpacing(12);
    question->addWidget(icon);
    question->addWidget(MessageLabel, 1);
    auto* rows = new QVBoxLayout(this);
    rows->setSpacing(12);
    rows->addLayout(question);
    rows->addLayout(buttons);
    rows->setSizeConstraint(QLayout::SetFixedSize);
    TranslateForm(*this);
}

TMesg::OnceAnswer TDlgMessageOnce::Ask(const QString& question, Prompts::Icon icon) {
    MessageLabel->setText(question);
    DontShow->setChecked(false);
    const bool refuses = icon == Prompts::Icon::Loss;
    fYes->setDefault(!refuses);
    fNo->setDefault(refuses);
    (refuses ? fNo : fYes)->setFocus();
    const bool yes = ShowModal() == ModalResult::Ok;
    return {yes, DontShow->isChecked()};
}

void UseMessageWindows(TMesg& mesg, QWidget* owner) {
    mesg.dlg = new TDlgMsg(owner);
    mesg.AskDialog = [once = new TDlgMessageOnce(owner)](const QString& question, Prompts::Icon icon) {
        return once->Ask(question, icon);
    };
}

}  // namespace fieldor
