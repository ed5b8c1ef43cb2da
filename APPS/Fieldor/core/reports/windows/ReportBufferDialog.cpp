/*
 * Lists the reports of the buffer with check boxes and rewrites the buffer file from the list. An
 * item carries its report's place in the file, so the file can be arranged after rows have moved.
 * Move changes only the list and sets sortowane; Arrange writes the file and fills the list again,
 * which renews the places. Closing with OK first writes an order that is still pending.
 */
#include "APPS/Fieldor/core/reports/windows/ReportBufferDialog.h"

#include <QBoxLayout>
#include <stdexcept>

#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Controls.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;

namespace fieldor {
namespace {

// Item data that holds the place in the file, counted from 0; it travels with the item when the
// row moves.
constexpr int kPlace = Qt::UserRole;

// Turns a failed result into an exception, so Arrange neither reads the list again nor clears
// sortowane after a failure.
void Check(const ReportBuffer::Result<void>& result) {
    if (!result) throw std::runtime_error(result.error().toStdString());
}

}  // namespace

TBuforListDlg::TBuforListDlg(ReportBuffer& buffer, QWidget* owner) : Form(owner), fBuffer(buffer) {
    setObjectName(u"BuforListDlg"_s);
    setWindowTitle(u"Lista raportów z bufora"_s);
    List = new QListWidget;
    List->setObjectName(u"List"_s);
    List->setMinimumSize(720, 300);  // the longest name

    auto* buttons = new QVBoxLayout;
    const auto add = [&](const QString& name, const QString& caption, std::function<void()> command) {
        auto* button = new platform::SpeedButton(name, caption, caption, std::move(command));
        button->setToolButtonStyle(Qt::ToolButtonTextOnly);
        button->setAutoRaise(false);
        button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
        buttons->addWidget(button);
    };
    add(u"Wszystkie"_s, u"Zaznacz wszystko"_s, [this] { Tick(true); });
    add(u"Zaden"_s, u"Usuń zaznaczenie"_s, [this] { Tick(false); });
    add(u"Tekst"_s, u"Zaznacz w.g. tekstu"_s, [this] { TickByText(); });
    add(u"Usun"_s, u"Usuń niezaznaczone"_s, [this] { UsunNiezaznaczone(); });
    add(u"Wyzej"_s, u"Przesuń raport w górę listy"_s, [this] { Move(-1); });
    add(u"Nizej"_s, u"Przesuń raport w dół listy"_s, [this] { Move(1); });
    add(u"Sortuj"_s, u"Posortuj"_s, [this] { Posortuj(); });
    buttons->addStretch();

    auto* above = new QHBoxLayout;
    above->addWidget(List, 1);
    above->addLayout(buttons);
    auto* rows = new QVBoxLayout(this);
    rows->addLayout(above);
    AddButtons(*rows, {{u"&Wczytaj"_s, ModalResult::Ok}, {u"&Anuluj"_s, ModalResult::Cancel}});
    // Takes the first push button, so OK has to stay first in the row above; the commands beside
    // the list are tool buttons and don't match.
    OKBtn = findChild<QPushButton*>();
    OKBtn->setObjectName(u"OKBtn"_s);
    OnShow = [this] { sortowane = false; };
    OnCloseQuery = [this] {
        // Written before the dialog closes, so that Ticked then gives places in the file as it now
        // stands. After Cancel, moved rows leave the file alone.
        if (Result() == ModalResult::Ok && sortowane) Posortuj();
        return true;
    };
}

void TBuforListDlg::SetAction(const QString& caption) { OKBtn->setText(caption); }

void TBuforListDlg::Add(const QString& name) {
    auto* item = new QListWidgetItem(name, List);
    item->setFlags(item->flags() | Qt::ItemIsUserCheckable);
    // The constructor has already put the item into the list, so the third one gets place 2.
    item->setData(kPlace, List->count() - 1);
    // Ticks the earlier rows as well, so ticks of one's own must be set after the last Add.
    Tick(true);
}

void TBuforListDlg::Fill() {
    // The list is emptied before reading and stays empty if reading fails.
    Clear();
    const auto content = fBuffer.Read();
    if (!content) throw std::runtime_error(content.error().toStdString());
    for (const auto& entry : *content) Add(entry.name);
}

void TBuforListDlg::Tick(bool on) {
    for (int i = 0; i < List->count(); ++i) List->item(i)->setCheckState(on ? Qt::Checked : Qt::Unchecked);
}

void TBuforListDlg::TickByText() {
    const int row = std::max(0, List->currentRow());
    // Proposes the name up to its first bracket: "Strop [2]" gives "Strop ".
    const QString proposed = List->count() ? List->item(row)->text().section(u'[', 0, 0) : QString();
    const auto text =
        platform::Prompts::The().Input(u"Zaznacz wybrane"_s, u"Podaj tytuł raportu lub jego część"_s, proposed);
    if (!text) return;
    // Only adds ticks; rows that don't match keep theirs.
    for (QListWidgetItem* item : List->findItems(*text, Qt::MatchContains | Qt::MatchCaseSensitive))
        item->setCheckState(Qt::Checked);
}

void TBuforListDlg::Move(int by) {
    const int row = List->currentRow(), to = row + by;
    if (row < 0 || to < 0 || to >= List->count()) return;
    // The item is taken out first, so the same index works both ways: row 1 moved down goes in at
    // 2, behind the row that has slipped up to 1.
    List->insertItem(to, List->takeItem(row));
    List->setCurrentRow(to);
    sortowane = true;
}

std::vector<int> TBuforListDlg::Ticked() const {
    // In the order of the rows, not of the file: after a move this may be {2, 0}.
    std::vector<int> places;
    for (int i = 0; i < List->count(); ++i)
        if (Checked(i)) places.push_back(List->item(i)->data(kPlace).toInt());
    return places;
}

void TBuforListDlg::Arrange(const std::vector<int>& order) {
    Check(fBuffer.Arrange(order, List->count()));
    // The places held by the items are out of date once the file is rewritten, so the list must be
    // read again.
    Fill();
    sortowane = false;
}

// The reports keep their former order, whatever that of the list is.
void TBuforListDlg::UsunNiezaznaczone() {
    std::vector<int> places = Ticked();
    // {2, 0} becomes {0, 2}. Moves not yet written are lost, as Arrange reads the list from the
    // file.
    std::ranges::sort(places);
    Arrange(places);
}

// The ticks stay with their reports.
void TBuforListDlg::Posortuj() {
    std::vector<int> order;
    std::vector<Qt::CheckState> ticks;
    for (int i = 0; i < List->count(); ++i) {
        order.push_back(List->item(i)->data(kPlace).toInt());
        ticks.push_back(List->item(i)->checkState());
    }
    Arrange(order);
    // Fill has ticked everything. Row i holds the same report as before, because the file now has
    // the order of the list, so the saved ticks fit by index.
    for (int i = 0; i < int(ticks.size()); ++i) List->item(i)->setCheckState(ticks[i]);
}

}  // namespace fieldor
