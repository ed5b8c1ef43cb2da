#include "PLATFORM/ui/Controls.h"

#include <QEvent>
#include <QPainter>
#include <algorithm>

#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Icons.h"

namespace platform {

void SetHint(QWidget* control, const QString& hint) {
    control->setToolTip(hint.section(u'|', 0, 0));
    control->setStatusTip(hint.section(u'|', -1));
}

SpeedButton::SpeedButton(const QString& name, const QString& caption, const QString& hint,
                         std::function<void()> command, QWidget* parent)
    : QToolButton(parent) {
    setObjectName(name);
    setText(caption);
    setFocusPolicy(Qt::NoFocus);
    SetHint(this, hint);
    GiveIconByCaption(*this);
    if (command) OnClick(this, std::move(command));
}

SpeedButton& SpeedButton::Switch(bool down) {
    setCheckable(true);
    setAutoExclusive(true);
    setChecked(down);
    return *this;
}

// Closing stores what was typed in the form itself. What the others hold is none of its business.
SpeedButton* ClosingButton(Form& form) {
    const QString caption = QStringLiteral("Zamknij");
    auto* button = new SpeedButton(caption, caption, caption);
    QObject::connect(button, &QAbstractButton::clicked, &form, &Form::Close);
    return button;
}

ListBox::ListBox(QWidget* parent, bool reorder) : QListWidget(parent) {
    setSelectionMode(ExtendedSelection);
    setUniformItemSizes(true);
    if (!reorder) return;
    setDragDropMode(InternalMove);
    setDefaultDropAction(Qt::MoveAction);
}

void ListBox::SetLines(const QStringList& lines) {
    clear();
    addItems(lines);
}

QStringList ListBox::Lines() const {
    QStringList lines;
    for (int i = 0; i < count(); ++i) lines << item(i)->text();
    return lines;
}

QStringList ListBox::Marked() const {
    QStringList lines;
    for (int i = 0; i < count(); ++i)
        if (item(i)->isSelected()) lines << item(i)->text();
    return lines;
}

void ListBox::MoveMarked(int by) {
    std::vector<int> rows;
    for (int i = 0; i < count(); ++i)
        if (item(i)->isSelected()) rows.push_back(i);
    if (rows.empty() || rows.front() + by < 0 || rows.back() + by >= count()) return;
    if (by > 0) std::ranges::reverse(rows);
    for (int row : rows) {
        QListWidgetItem* moved = takeItem(row);
        insertItem(row + by, moved);
        moved->setSelected(true);
    }
}

Overlay::Overlay(QWidget* over) : QWidget(over) {
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setAttribute(Qt::WA_NoSystemBackground);
    resize(over->size());
    over->installEventFilter(this);
    hide();
}

void Overlay::Draw(std::function<void(QPainter&)> draw) {
    fDraw = std::move(draw);
    setVisible(bool(fDraw));
    raise();
    update();
}

void Overlay::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (fDraw) fDraw(painter);
}

bool Overlay::eventFilter(QObject* object, QEvent* event) {
    if (event->type() == QEvent::Resize) resize(parentWidget()->size());
    return QWidget::eventFilter(object, event);
}

}  // namespace platform
