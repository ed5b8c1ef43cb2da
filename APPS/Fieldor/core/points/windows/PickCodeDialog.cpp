#include "APPS/Fieldor/core/points/windows/PickCodeDialog.h"

#include <QApplication>
#include <QGroupBox>
#include <QKeyEvent>
#include <QListWidget>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>
#include <QVBoxLayout>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/TextReader.h"
#include "PLATFORM/text/Tokenizer.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {

using platform::ModalResult;

TDlgPickKod::TDlgPickKod(Session& session) : fSession(session) {
    setObjectName(QStringLiteral("DlgPickKod"));
    setWindowTitle(QStringLiteral("Lista kodów"));
    List = new QListWidget;
    List->setObjectName(QStringLiteral("List"));
    List->setFont(QFont(QStringLiteral("Courier New")));
    if (auto file = platform::TextReader::Open(platform::ProgramFile(QStringLiteral("k1.lst"))))
        while (!file->AtEnd()) List->addItem(file->ReadLine());
    connect(List, &QListWidget::itemDoubleClicked, this, [this] { SetResult(ModalResult::Ok); });

    auto* insert = new QGroupBox(QStringLiteral("Wstaw kod"));
    insert->setObjectName(QStringLiteral("Wstaw"));
    auto* asText = new QRadioButton(QStringLiteral("Znakowy"));
    asText->setChecked(true);
    fAsNumber = new QRadioButton(QStringLiteral("Liczbowy"));
    auto* kinds = new QHBoxLayout(insert);
    kinds->addWidget(asText);
    kinds->addWidget(fAsNumber);

    auto* find = new QPushButton(QStringLiteral("Szukaj kodu"));
    find->setObjectName(QStringLiteral("FindSB"));
    find->setToolTip(QStringLiteral("Szukaj kodu"));
    find->setFocusPolicy(Qt::NoFocus);
    platform::OnClick(find, [this] { Find(); });
    auto* ok = new QPushButton(QStringLiteral("OK"));
    SetResultOf(ok, ModalResult::Ok);
    auto* cancel = new QPushButton(QStringLiteral("&Anuluj"));
    SetResultOf(cancel, ModalResult::Cancel);

    auto* buttons = new QHBoxLayout;
    buttons->addWidget(find);
    buttons->addStretch();
    buttons->addWidget(ok);
    buttons->addWidget(cancel);
    auto* all = new QVBoxLayout(this);
    all->addWidget(List);
    all->addWidget(insert);
    all->addLayout(buttons);
    resize(460, 480);
    SetUpForm(session.Setup(), *this);
    OnShow = [this] { List->setFocus(); };
}

void TDlgPickKod::PickKod() {
    const QPointer<QWidget> target = QApplication::focusWidget();
    str.clear();
    if (ShowModal() != ModalResult::Ok || !List->currentItem()) return;
    platform::Tokenizer words(List->currentItem()->text());
    str = words.NextToken(u" ,");
    if (fAsNumber->isChecked()) str = words.NextToken(u" ,");
    for (const QChar c : str) {
        if (!target) return;
        QKeyEvent key(QEvent::KeyPress, 0, Qt::NoModifier, c);
        QApplication::sendEvent(target, &key);
    }
}

void TDlgPickKod::Find() {
    const auto part =
        platform::Prompts::The().Input(QStringLiteral("Szukaj kodu"), QStringLiteral("Podaj fragment kodu"));
    if (!part) return;
    const auto found = List->findItems(*part, Qt::MatchContains);
    if (found.isEmpty()) return fSession.Mesg().error(QStringLiteral("Nie znaleziono"));
    List->setCurrentItem(found.first());
}

}  // namespace fieldor
