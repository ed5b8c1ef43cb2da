#include "PLATFORM/ui/Look.h"

#include <QApplication>
#include <QGroupBox>
#include <QLabel>
#include <QLibraryInfo>
#include <QMdiSubWindow>
#include <QSettings>
#include <QStyle>
#include <QTranslator>
#include <algorithm>
#include <cmath>

#include "PLATFORM/ui/HouseStyle.h"

namespace platform {
namespace {

// Of this user and program.
class Store : public QSettings {
public:
    Store() : QSettings(IniFormat, UserScope, QCoreApplication::applicationName(), QStringLiteral("windows")) {}
};

bool IsTaken(const QMdiSubWindow& frame, const QRect& place) {
    return std::ranges::any_of(
        frame.parentWidget()->findChildren<QMdiSubWindow*>(Qt::FindDirectChildrenOnly),
        [&](const auto* other) { return other != &frame && other->isVisible() && other->pos() == place.topLeft(); });
}

// The place of a window: that of its frame inside the main window, or its own.
class Placement : public QObject {
public:
    Placement(QWidget& window, const QString& name) : QObject(&window), fKey(name) { window.installEventFilter(this); }

protected:
    bool eventFilter(QObject* object, QEvent* event) override {
        auto* window = static_cast<QWidget*>(object);
        auto* frame = window->isWindow() ? nullptr : qobject_cast<QMdiSubWindow*>(window->parentWidget());
        if (event->type() == QEvent::Show && !event->spontaneous() && !std::exchange(fPlaced, true)) {
            fKept = Store().value(fKey);
            if (!frame)
                window->restoreGeometry(fKept.toByteArray());
            else if (const QRect place = fKept.toRect(); place.isValid())
                // A second one of its kind doesn't hide the first.
                IsTaken(*frame, place) ? frame->resize(place.size()) : frame->setGeometry(place);
        }
        // A frame is also hidden for a moment when it is maximised or put back.
        const bool isAsPlaced = !frame || (frame->isVisible() && !frame->isMinimized() && !frame->isMaximized());
        if (event->type() == QEvent::Hide && !event->spontaneous() && isAsPlaced) {
            const QVariant place = frame ? QVariant(frame->geometry()) : QVariant(window->saveGeometry());
            if (place != fKept) Store().setValue(fKey, place);  // a batch opens a thousand windows in one place
        }
        return false;
    }

private:
    QString fKey;
    QVariant fKept;
    bool fPlaced = false;
};

// The focusable widgets below `item`, in reading order.
void Collect(QWidget& widget, QList<QWidget*>& order);

void Collect(QLayout& layout, QList<QWidget*>& order) {
    std::vector<std::pair<int, QLayoutItem*>> items;
    const auto* grid = qobject_cast<QGridLayout*>(&layout);
    for (int i = 0; i < layout.count(); ++i) {
        int row = 0, column = i, rows = 0, columns = 0;
        if (grid) grid->getItemPosition(i, &row, &column, &rows, &columns);
        items.emplace_back(row * 1000 + column, layout.itemAt(i));
    }
    std::ranges::stable_sort(items, {}, &std::pair<int, QLayoutItem*>::first);
    for (const auto& [place, item] : items) {
        if (item->layout()) Collect(*item->layout(), order);
        if (item->widget()) Collect(*item->widget(), order);
    }
}

void Collect(QWidget& widget, QList<QWidget*>& order) {
    if (widget.focusPolicy() != Qt::NoFocus) order << &widget;
    if (widget.layout()) return Collect(*widget.layout(), order);
    if (widget.focusPolicy() != Qt::NoFocus) return;  // a control with inner parts of its own
    for (QObject* child : widget.children())
        if (auto* inner = qobject_cast<QWidget*>(child); inner && !inner->isWindow()) Collect(*inner, order);
}

}  // namespace

void UseClassicLook() {
    QApplication::setStyle(NewHouseStyle());
    auto* polish = new QTranslator(qApp);
    if (polish->load(QStringLiteral("qtbase_pl"), QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(polish);
}

FieldRows::FieldRows(QWidget* parent) : QGridLayout(parent) {}

FieldRows& FieldRows::Row(std::initializer_list<Pair> pairs) {
    const int row = rowCount();
    int column = 0;
    for (const Pair& pair : pairs) {
        auto* label = new QLabel(pair.caption);
        label->setBuddy(pair.control);
        addWidget(label, row, column);
        addWidget(pair.control, row, column + 1);
        setColumnStretch(column + 1, 1);
        column += 2;
    }
    return *this;
}

FieldRows& FieldRows::Wide(QWidget* control) {
    addWidget(control, rowCount(), 0, 1, -1);
    return *this;
}

FieldRows& AddGroup(QBoxLayout& to, const QString& title) {
    auto* frame = new QGroupBox(title);
    to.addWidget(frame);
    return *new FieldRows(frame);
}

void ScaleForm(QWidget& form, double factor) {
    if (factor < 0.1 || factor == 1) return;
    const auto scaled = [factor](int size) { return size >= QWIDGETSIZE_MAX ? size : int(std::lround(size * factor)); };
    QFont font = form.font();
    if (font.pointSizeF() > 0) font.setPointSizeF(font.pointSizeF() * factor);
    form.setFont(font);
    for (QWidget* control : form.findChildren<QWidget*>()) {
        if (!control->styleSheet().isEmpty()) control->setFont(font);  // such a control doesn't take it over
        control->setMinimumSize(scaled(control->minimumWidth()), scaled(control->minimumHeight()));
        control->setMaximumSize(scaled(control->maximumWidth()), scaled(control->maximumHeight()));
    }
    if (form.testAttribute(Qt::WA_Resized)) form.resize(scaled(form.width()), scaled(form.height()));
}

QList<QWidget*> ControlsAsLaidOut(QWidget& form) {
    QList<QWidget*> order;
    Collect(form, order);
    return order;
}

void SetTabOrderAsLaidOut(QWidget& form) {
    const QList<QWidget*> order = ControlsAsLaidOut(form);
    for (int i = 1; i < order.size(); ++i) QWidget::setTabOrder(order[i - 1], order[i]);
}

void RememberPlacement(QWidget& window, const QString& name) { new Placement(window, name); }

}  // namespace platform
