#include "APPS/Fieldor/core/tasks/windows/ShownValue.h"

#include <QPainter>
#include <QStyleOption>

namespace fieldor {

int FieldWidth(const QWidget& field) { return field.fontMetrics().horizontalAdvance(u'0') * 13; }

ShownValue::ShownValue(platform::Table& table, const QString& column, Kind kind)
    : BoundLabel(table, column), fKind(kind) {
    setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    setTextInteractionFlags(Qt::TextSelectableByMouse);
    setFocusPolicy(Qt::NoFocus);
    setIndent(4);
    setFixedSize(FieldWidth(*this), fontMetrics().height() + 6);
}

void ShownValue::paintEvent(QPaintEvent* event) {
    DrawBox();
    BoundLabel::paintEvent(event);
}

void ShownValue::DrawBox() {
    QPainter painter(this);
    QStyleOptionFrame box;
    box.initFrom(this);
    box.state |= QStyle::State_ReadOnly;
    box.lineWidth = 1;
    if (fKind == Known) {
        box.palette.setColor(QPalette::Highlight, palette().color(QPalette::WindowText));
        painter.setOpacity(0.4);
    }
    style()->drawPrimitive(QStyle::PE_PanelLineEdit, &box, &painter, this);
}

}  // namespace fieldor
