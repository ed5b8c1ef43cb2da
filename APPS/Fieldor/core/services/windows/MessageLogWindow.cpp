#include "APPS/Fieldor/core/services/windows/MessageLogWindow.h"

#include <QApplication>
#include <QBoxLayout>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>
#include <QTextDocument>
#include <QWindow>

#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "PLATFORM/ui/ModalGuard.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;

namespace fieldor {

TDlgMsg::TDlgMsg(QWidget* owner) : Form(owner) {
    setObjectName(u"DlgMsg"_s);
    setWindowTitle(u"Komunikaty"_s);
    setWindowFlags(Qt::Dialog);
    resize(520, 300);

    MsgMemo = new QPlainTextEdit;
    MsgMemo->setObjectName(u"MsgMemo"_s);
    MsgMemo->setReadOnly(true);
    UseFixedFont(false);

    auto* panel = new QHBoxLayout;
    const auto add = [&](QAbstractButton* button, const QString& name) {
        button->setObjectName(name);
        panel->addWidget(button);
    };
    add(OKBtn = new QPushButton(u"&Zamknij"_s), u"OKBtn"_s);
    add(YesBtn = new QPushButton(u"&Tak"_s), u"YesBtn"_s);
    add(NoBtn = new QPushButton(u"&Nie"_s), u"NoBtn"_s);
    add(Niezamykaj = new QCheckBox(u"Nie zamykaj"_s), u"Niezamykaj"_s);
    panel->addStretch();
    add(PrintBtn = new QPushButton(u"Wydruk"_s), u"PrintBtn"_s);
    ShowButtons(false);

    auto* rows = new QVBoxLayout(this);
    rows->addWidget(MsgMemo);
    rows->addLayout(panel);

    const auto close = [this] {
        MsgMemo->clear();
        Close();
    };
    platform::OnClick(OKBtn, close, platform::RunAnyway);
    platform::OnClick(
        PrintBtn, [this] { Print(); }, platform::RunAnyway);
    SetResultOf(YesBtn, ModalResult::Yes);
    SetResultOf(NoBtn, ModalResult::No);
    TranslateForm(*this);
}

// A modal dialog takes the mouse from all windows but those that belong to it.
void TDlgMsg::ShowAboveDialog() {
    const QWidget* below = QApplication::activeModalWidget();
    if (!below && parentWidget()) below = parentWidget()->window();
    createWinId();
    if (below && below != this && windowHandle()->transientParent() != below->windowHandle()) {
        hide();
        windowHandle()->setTransientParent(below->windowHandle());
        if (below->isModal()) GoBackAfter(*below->windowHandle());
    }
    if (!isVisible()) show();
}

// Once that dialog has gone, the window would belong to none, and a click into the main window would cover it.
void TDlgMsg::GoBackAfter(QWindow& dialog) {
    const auto goBack = [this] {
        if (!isVisible()) return;
        setAttribute(Qt::WA_ShowWithoutActivating, !isActiveWindow());
        ShowAboveDialog();
    };
    connect(&dialog, &QWindow::visibleChanged, this, goBack,
            Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
}

// A remark in the middle of typing leaves the keyboard where it is.
void TDlgMsg::Append(const QString& line, bool ofBatch) {
    setAttribute(Qt::WA_ShowWithoutActivating, !ofBatch || !std::exchange(fBeginsBatch, false));
    ShowAboveDialog();
    MsgMemo->appendPlainText(line);
}

bool TDlgMsg::Ask() {
    Close();
    setAttribute(Qt::WA_ShowWithoutActivating, false);
    ShowButtons(true);
    NoBtn->setFocus();
    const ModalResult answer = ShowModal();
    ShowButtons(false);
    if (Niezamykaj->isChecked()) ShowAboveDialog();
    return answer == ModalResult::Yes;
}

void TDlgMsg::ShowButtons(bool asking) {
    for (QWidget* button : {OKBtn, PrintBtn}) button->setVisible(!asking);
    for (QWidget* button : std::initializer_list<QWidget*>{YesBtn, NoBtn, Niezamykaj}) button->setVisible(asking);
    OKBtn->setDefault(!asking);
    NoBtn->setDefault(asking);
}

void TDlgMsg::UseFixedFont(bool fixed) {
    QFont font(fixed ? u"Courier New"_s : u"MS Sans Serif"_s, 9, QFont::Bold);
    font.setStyleHint(fixed ? QFont::Monospace : QFont::SansSerif);
    MsgMemo->setFont(font);
}

void TDlgMsg::Print() {
    QPrinter printer;
    if (QPrinterInfo::defaultPrinter().isNull()) {  // then into a file
        const platform::Waiting waiting;
        if (QPrintDialog(&printer, this).exec() != QDialog::Accepted) return;
    }
    const QString margin(10, u' ');
    QTextDocument text(margin + MsgMemo->toPlainText().replace(u'\n', u'\n' + margin));
    text.setDefaultFont(QFont(u"Courier New"_s, 10));
    text.print(&printer);
    if (printer.printerState() == QPrinter::Error) throw std::runtime_error("Drukowanie nie powiodło się");
}

}  // namespace fieldor
