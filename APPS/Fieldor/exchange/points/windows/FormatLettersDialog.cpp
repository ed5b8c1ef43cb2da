#include "APPS/Fieldor/exchange/points/windows/FormatLettersDialog.h"

#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"

namespace fieldor {

using platform::ModalResult;

TDlgLiterki::TDlgLiterki(Session&) : List(new QListWidget), Edit(new QLineEdit) {
    setObjectName(QStringLiteral("DlgLiterki"));
    setWindowTitle(QStringLiteral("Wybór kodów specyfikacji importu/exportu"));
    List->setObjectName(QStringLiteral("List"));
    for (const PointLetter& letter : PointLetters())
        if (letter.caption) List->addItem(QString::fromUtf8(letter.caption));
    List->setCurrentRow(0);
    connect(List, &QListWidget::itemDoubleClicked, this, [this] { CopyBtnClick(); });
    Edit->setObjectName(QStringLiteral("Edit"));

    auto* copy = new QPushButton(QStringLiteral("-->"));
    copy->setObjectName(QStringLiteral("CopyBtn"));
    platform::SetHint(copy, QStringLiteral("Kopiuj"));
    platform::OnClick(copy, [this] { CopyBtnClick(); });
    auto* clear = new QPushButton(QStringLiteral("Wyczyść"));
    clear->setObjectName(QStringLiteral("ClearBtn"));
    platform::OnClick(clear, [this] { Edit->clear(); });

    auto* all = new QVBoxLayout(this);
    all->addWidget(List);
    auto* row = new QHBoxLayout;
    for (QWidget* control : std::initializer_list<QWidget*>{copy, Edit, clear}) row->addWidget(control);
    all->addLayout(row);
    AddButtons(*all, {{QStringLiteral("&OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    resize(380, 460);
}

void TDlgLiterki::CopyBtnClick() {
    if (const QListWidgetItem* item = List->currentItem()) Edit->setText(Edit->text() + item->text().at(0));
}

std::optional<QString> TDlgLiterki::Ask() {
    if (ShowModal() != ModalResult::Ok || Edit->text().isEmpty()) return {};
    return Edit->text();
}

}  // namespace fieldor
