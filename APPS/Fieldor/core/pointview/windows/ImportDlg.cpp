#include "APPS/Fieldor/core/pointview/windows/ImportDlg.h"

#include <QHeaderView>
#include <QLabel>
#include <QMenu>
#include <QPushButton>
#include <QTableWidget>

#include "PLATFORM/ui/Commands.h"

namespace fieldor {

using platform::ListBox;
using platform::ModalResult;

namespace {
const QString kSkipped = QStringLiteral("*");
}

TImportDlg::TImportDlg(Session&) : SrcList(new ListBox(nullptr, false)), DstList(new ListBox) {
    setObjectName(QStringLiteral("ImportDlg"));
    setWindowTitle(QStringLiteral("Wybór kolejności danych w pliku"));
    SrcList->setObjectName(QStringLiteral("SrcList"));
    DstList->setObjectName(QStringLiteral("DstList"));

    auto* lists = new QGridLayout;
    lists->addWidget(new QLabel(QStringLiteral("Pola do wyboru (* = do pominięcia)")), 0, 0);
    lists->addWidget(new QLabel(QStringLiteral("Kolejność pól importu:")), 0, 2);
    lists->addWidget(SrcList, 1, 0);
    lists->addWidget(DstList, 1, 2);
    auto* buttons = new QVBoxLayout;
    lists->addLayout(buttons, 1, 1);
    buttons->addStretch();
    const auto add = [&](const char* name, const char* caption, std::function<void()> command) {
        auto* button = new QPushButton(QString::fromLatin1(caption));
        button->setObjectName(QString::fromLatin1(name));
        if (command) platform::OnClick(button, std::move(command));
        buttons->addWidget(button);
        return button;
    };
    IncludeBtn = add("IncludeBtn", ">", [this] { Move(*SrcList, *DstList, SrcList->Marked()); });
    IncAllBtn = add("IncAllBtn", ">>", [this] { Move(*SrcList, *DstList, SrcList->Lines()); });
    ExcludeBtn = add("ExcludeBtn", "<", [this] { Move(*DstList, *SrcList, DstList->Marked()); });
    ExAllBtn = add("ExAllBtn", "<<", [this] { Move(*DstList, *SrcList, DstList->Lines()); });
    buttons->addSpacing(12);

    auto* menu = new QMenu(this);
    const std::pair<const char*, QStringList> orders[] = {
        {"NrX65Y651", {QStringLiteral("Nr"), QStringLiteral("X"), QStringLiteral("Y")}},
        {"Nr1", {QStringLiteral("Nr"), QStringLiteral("X"), QStringLiteral("Y"), QStringLiteral("H")}}};
    for (const auto& [name, fields] : orders)
        platform::AddItem(*menu, QString::fromLatin1(name), fields.join(u' '), {},
                          [this, fields = fields] { UseOrder(fields); });
    platform::AddItem(*menu, QStringLiteral("N1"), kSkipped, {}, [this] {
        DstList->addItem(kSkipped);
        SetButtons();
    });
    QPushButton* more = add("RxSpeedButton1", "+", {});
    platform::SetHint(more, QStringLiteral("Dodatkowe funkcje"));
    more->setMenu(menu);
    buttons->addStretch();

    auto* all = new QVBoxLayout(this);
    all->addLayout(lists);
    AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    resize(520, 400);
}

// What was chosen for the last file and is still offered stays chosen.
void TImportDlg::FillLists(const QStringList& fields) {
    QStringList offered = fields, chosen;
    offered << kSkipped;
    for (const QString& line : DstList->Lines())
        if (offered.removeOne(line)) chosen << line;
    SrcList->SetLines(offered);
    DstList->SetLines(chosen);
    SetButtons();
}

// The line at the place of the first moved one is marked next.
void TImportDlg::Move(ListBox& from, ListBox& to, const QStringList& lines) {
    if (lines.isEmpty()) return;
    QStringList left = from.Lines();
    const qsizetype place = left.indexOf(lines.first());
    for (const QString& line : lines) left.removeOne(line);
    from.SetLines(left);
    to.addItems(lines);
    from.setCurrentRow(int(std::min(place, left.size() - 1)));
    from.setFocus();
    SetButtons();
}

void TImportDlg::UseOrder(const QStringList& fields) {
    Move(*DstList, *SrcList, DstList->Lines());
    QStringList offered;
    for (const QString& field : fields)
        if (SrcList->Lines().contains(field)) offered << field;
    Move(*SrcList, *DstList, offered);
}

void TImportDlg::SetButtons() {
    for (auto* button : {IncludeBtn, IncAllBtn}) button->setEnabled(SrcList->count() > 0);
    for (auto* button : {ExcludeBtn, ExAllBtn}) button->setEnabled(DstList->count() > 0);
}

std::optional<QStringList> TImportDlg::Ask(const QStringList& fields) {
    FillLists(fields);
    if (ShowModal() != ModalResult::Ok) return {};
    return DstList->Lines();
}

QStringList TImportDlg::LeftFields() const {
    QStringList left = SrcList->Lines();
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
