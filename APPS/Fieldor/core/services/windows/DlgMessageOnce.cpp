#include "APPS/Fieldor/core/services/windows/DlgMessageOnce.h"

#include <QBoxLayout>
#include <QPushButton>

#include "APPS/Fieldor/core/services/windows/DlgMsg.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;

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
    auto* yes = new QPushButton(u"&Tak"_s);
    auto* no = new QPushButton(u"&Nie"_s);
    SetResultOf(yes, ModalResult::Ok);
    SetResultOf(no, ModalResult::Cancel);

    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(yes);
    buttons->addWidget(no);
    buttons->addStretch();
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(MessageLabel);
    rows->addLayout(buttons);
    rows->addWidget(DontShow);
    rows->setSizeConstraint(QLayout::SetFixedSize);
    TranslateForm(*this);
}

TMesg::OnceAnswer TDlgMessageOnce::Ask(const QString& question) {
    MessageLabel->setText(question);
    DontShow->setChecked(false);
    const bool yes = ShowModal() == ModalResult::Ok;
    return {yes, DontShow->isChecked()};
}

void UseMessageWindows(TMesg& mesg, QWidget* owner) {
    mesg.dlg = new TDlgMsg(owner);
    mesg.AskDialog = [once = new TDlgMessageOnce(owner)](const QString& question) { return once->Ask(question); };
}

}  // namespace fieldor
