#include "APPS/Fieldor/core/pointview/windows/ImportOrderDialog.h"

#include <QHeaderView>
#include <QMenu>
#include <QTableWidget>

#include "PLATFORM/ui/Commands.h"

namespace fieldor {

using platform::ModalResult;
using platform::TwoLists;

namespace {
const QString kSkipped = QStringLiteral("*");
}

TImportDlg::TImportDlg(Session&)
    : fLists(new TwoLists({"Pola do wyboru (* = do pominięcia)", "Kolejność pól importu:"})) {
    setObjectName(QStringLiteral("ImportDlg"));
    setWindowTitle(QStringLiteral("Wybór kolejności danych w pliku"));
    auto* menu = new QMenu(this);
    platform::AddItem(*menu, "NrX65Y651", "Nr X Y", {}, [this] { UseOrder({"Nr", "X", "Y"}); });
    platform::AddItem(*menu, "Nr1", "Nr X Y H", {}, [this] { UseOrder({"Nr", "X", "Y", "H"}); });
    platform::AddItem(*menu, "N1", kSkipped, {}, [this] { fLists->Add(kSkipped); });
    fLists->SetMenu(menu);
    fLists->AddButtons({{"RxSpeedButton1", "+", "Dodatkowe funkcje", [menu] { menu->popup(QCursor::pos()); }}});

    auto* all = new QVBoxLayout(this);
    all->addWidget(fLists);
    AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    resize(520, 400);
}

void TImportDlg::UseOrder(const QStringList& fields) {
    fLists->MoveAll(TwoLists::Chosen);
    fLists->Choose(fields);
}

std::optional<QStringList> TImportDlg::Ask(const QStringList& fields) {
    fLists->Offer(fields + QStringList(kSkipped));
    if (ShowModal() != ModalResult::Ok) return {};
    return fLists->Texts(TwoLists::Chosen);
}

QStringList TImportDlg::LeftFields() const {
    QStringList left = fLists->Texts(TwoLists::Source);
    left.removeAll(kSkipped);
    return left;
}

TImportDlg2::TImportDlg2(Session&) : Editor(new QTableWidget(0, 2)) {
    setObjectName(QStringLiteral("ImportDlg2"));
    setWindowTitle(QStringLiteral("Pola pozostałe do wypełnienia"));
    Editor->setObjectName(QStringLiteral("Editor"));
    Editor->setHorizontalHeaderLabels({QStringLiteral("Pole"), QStringLiteral("Wartość (pusta = zostaw starą)")});
    Editor->horizontalHeader()->setStretchLastSection(true);
    Editor->verticalHeader()->hide();
    Editor->verticalHeader()->setSectionResizeMode(QHeaderView::ResizeToContents);
    auto* all = new QVBoxLayout(this);
    all->addWidget(Editor);
    AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("Anuluj"), ModalResult::Cancel}});
    resize(380, 400);
}

std::optional<QMap<QString, QString>> TImportDlg2::Ask(const QStringList& fields) {
    Editor->setRowCount(int(fields.size()));
    for (int row = 0; row < fields.size(); ++row) {
        auto* name = new QTableWidgetItem(fields[row]);
        name->setFlags(Qt::ItemIsEnabled);
        Editor->setItem(row, 0, name);
        Editor->setItem(row, 1, new QTableWidgetItem);
    }
    Editor->setCurrentCell(0, 1);
    if (ShowModal() != ModalResult::Ok) return {};
    QMap<QString, QString> values;
    for (int row = 0; row < fields.size(); ++row)
        if (const QString value = Editor->item(row, 1)->text(); !value.isEmpty()) values[fields[row]] = value;
    return values;
}

}  // namespace fieldor
