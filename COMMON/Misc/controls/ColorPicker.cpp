#include "COMMON/Misc/controls/ColorPicker.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QScreen>
#include <algorithm>

#include "PLATFORM/system/Registry.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/GuiPrompts.h"

using namespace Qt::StringLiterals;
using platform::Registry;

namespace misc {
namespace {

constexpr int kColumns = 8, kEntry = 20;  // pixels
constexpr TColor kWhite = 0xFFFFFF;

constexpr TColor kFixed[] = {
    clNone,   0x808080, 0x000040, 0x004040, 0x004000, 0x404000, 0x400000, 0x400040,  //
    0x000000, 0x909090, 0x000080, 0x008080, 0x008000, 0x808000, 0x800000, 0x800080,  //
    0x202020, 0xB0B0B0, 0x0000FF, 0x00FFFF, 0x00FF00, 0xFFFF00, 0xFF0000, 0xFF00FF,  //
    0x404040, 0xD0D0D0, 0x8080FF, 0x80FFFF, 0x80FF80, 0xFFFF80, 0xFF8080, 0xFF80FF,  //
    0x606060, 0xFFFFFF, 0xC0C0FF, 0xC0FFFF, 0xC0FFC0, 0xFFFFC0, 0xFFC0C0, 0xFFC0FF,
};

QString KeyOf(const QString& regKey) { return u"SoftWare\\"_s + regKey; }
QString ValueOf(int index) { return u"Color"_s + QChar(u'A' + index); }

TColor CustomColour(const QString& regKey, int index) {
    bool ok = false;
    const TColor colour =
        Registry::Read(Registry::Root::CurrentUser, KeyOf(regKey), ValueOf(index)).value_or(QString()).toUInt(&ok, 16);
    return ok ? colour : kWhite;
}

}  // namespace

TColPickDlg::TColPickDlg(TColorBtn& owner)
    : QWidget(&owner, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint), fOwner(owner) {
    setAttribute(Qt::WA_DeleteOnClose);
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(5, 4, 5, 5);
    grid->setSpacing(0);
    const auto add = [&](QWidget* widget, int row, int column, int columns = 1) {
        widget->setFixedHeight(kEntry);
        grid->addWidget(widget, row, column, 1, columns);
    };

    fAutomatic = AddEntry(owner.AutomaticColor, u"AutoBtn"_s);
    fAutomatic->setText(owner.AutoBtnCaption);
    fAutomatic->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    fAutomatic->setVisible(owner.IsAutomatic);
    add(fAutomatic, 0, 0, kColumns);
    grid->setRowMinimumHeight(1, 6);
    for (int i = 0; i < int(std::size(kFixed)); ++i)
        add(AddEntry(kFixed[i], u"ColBtn%1"_s.arg(i)), 2 + i / kColumns, i % kColumns);
    auto* line = new QFrame;
    line->setFrameShape(QFrame::HLine);
    grid->addWidget(line, 7, 0, 1, kColumns);
    for (int i = 0; i < int(fCustom.size()); ++i) {
        TColBtn* entry = fCustom[i] = AddEntry(CustomColour(owner.RegKey(), i), u"CustColBtn%1"_s.arg(i));
        entry->setContextMenuPolicy(Qt::CustomContextMenu);
        connect(entry, &QWidget::customContextMenuRequested, this, [this, entry] { LetChange(*entry); });
        add(entry, 8 + i / kColumns, i % kColumns);
    }
    grid->setRowMinimumHeight(10, 5);
    fOther = AddEntry(kWhite, u"OtherColBtn"_s);
    add(fOther, 11, 0);
    auto* more = new QToolButton;
    more->setObjectName(u"OtherBtn"_s);
    more->setText(owner.OtherBtnCaption);
    more->setAutoRaise(true);
    more->setFocusPolicy(Qt::NoFocus);
    more->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    platform::OnClick(more, [this] { LetChange(*fOther); });
    add(more, 11, 1, kColumns - 1);
    ShowChosen(owner.TargetColor);
}

TColBtn* TColPickDlg::AddEntry(TColor colour, const QString& name) {
    auto* entry = new TColBtn(colour);
    entry->setObjectName(name);
    entry->setMinimumWidth(kEntry);
    entry->setCheckable(true);
    entry->setAutoRaise(fOwner.DropDownFlat);
    fEntries.addButton(entry);
    platform::OnClick(entry, [this, entry] { Choose(*entry); });
    return entry;
}

// The automatic entry is never marked: its colour stands among the others too.
void TColPickDlg::ShowChosen(TColor colour) {
    const auto entries = fEntries.buttons();
    const auto found = std::ranges::find_if(entries, [&](QAbstractButton* entry) {
        return entry != fAutomatic && entry != fOther && static_cast<TColBtn*>(entry)->Color() == colour;
    });
    if (found == entries.end()) fOther->SetColor(colour);
    (found == entries.end() ? fOther : *found)->setChecked(true);
}

void TColPickDlg::Drop(const QPoint& place) {
    adjustSize();
    const QRect free = fOwner.screen()->availableGeometry();
    move(std::clamp(place.x(), free.left(), std::max(free.left(), free.right() - width())),
         std::clamp(place.y(), free.top(), std::max(free.top(), free.bottom() - height())));
    show();
    activateWindow();
}

void TColPickDlg::Choose(const TColBtn& entry) {
    SaveCustomColours();
    close();
    fOwner.Choose(entry.Color(), &entry == fAutomatic);
}

void TColPickDlg::SaveCustomColours() const {
    for (int i = 0; i < int(fCustom.size()); ++i)
        Registry::Write(Registry::Root::CurrentUser, KeyOf(fOwner.RegKey()), ValueOf(i),
                        u"%1"_s.arg(fCustom[i]->Color(), 6, 16, QChar(u'0')).toUpper());
}

void TColPickDlg::LetChange(TColBtn& entry) {
    fAsking = true;
    const TColor now = entry.Color();
    const auto chosen = platform::ChooseColour(QColor(now & 0xFF, now >> 8 & 0xFF, now >> 16 & 0xFF), u"Kolor"_s);
    if (chosen) entry.SetColor(TColor(chosen->red() | chosen->green() << 8 | chosen->blue() << 16));
    fAsking = false;
    activateWindow();
}

bool TColPickDlg::event(QEvent* event) {
    if (event->type() == QEvent::WindowDeactivate && !fAsking) close();
    return QWidget::event(event);
}

void TColPickDlg::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape) close();
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) fEntries.checkedButton()->click();
}

}  // namespace misc
