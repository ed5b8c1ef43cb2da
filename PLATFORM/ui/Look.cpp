#include "PLATFORM/ui/Look.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QLibraryInfo>
#include <QMdiSubWindow>
#include <QProxyStyle>
#include <QSettings>
#include <QStyleFactory>
#include <QTranslator>
#include <algorithm>
#include <cmath>

#include "PLATFORM/ui/Icons.h"

namespace platform {
namespace {

class ClassicStyle : public QProxyStyle {
public:
    ClassicStyle() : QProxyStyle(QStringLiteral("Fusion")), fPlain(QStyleFactory::create(QStringLiteral("Windows"))) {}

    // The title of a frame stands in its upper line, which saves one for each frame.
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        if (control == CC_GroupBox)
            fPlain->drawComplexControl(control, option, painter, widget);
        else
            QProxyStyle::drawComplexControl(control, option, painter, widget);
    }
    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                         const QWidget* widget) const override {
        return control == CC_GroupBox ? fPlain->subControlRect(control, option, part, widget)
                                      : QProxyStyle::subControlRect(control, option, part, widget);
    }

    // A result is told from an input at a glance.
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        const auto* edit = element == PE_PanelLineEdit ? qstyleoption_cast<const QStyleOptionFrame*>(option) : nullptr;
        if (!edit || !(edit->state & State_ReadOnly) || edit->lineWidth == 0)
            return QProxyStyle::drawPrimitive(element, option, painter, widget);
        QColor tint = option->palette.color(QPalette::Active, QPalette::Highlight);
        tint.setAlpha(edit->state & State_HasFocus ? 70 : 36);
        painter->fillRect(option->rect, tint);
    }

    QIcon standardIcon(StandardPixmap which, const QStyleOption* option, const QWidget* widget) const override {
        switch (which) {
            case SP_MessageBoxInformation:
                return Icon("information");
            case SP_MessageBoxQuestion:
                return Icon("question");
            case SP_MessageBoxWarning:
                return Icon("warning");
            case SP_MessageBoxCritical:
                return Icon("error");
            default:
                return QProxyStyle::standardIcon(which, option, widget);
        }
    }
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* more) const override {
        // A long list opens below its box and scrolls, instead of filling the screen.
        if (hint == SH_DialogButtonBox_ButtonsHaveIcons || hint == SH_ComboBox_Popup) return 0;
        return QProxyStyle::styleHint(hint, option, widget, more);
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        switch (metric) {
            case PM_LayoutLeftMargin:
            case PM_LayoutTopMargin:
            case PM_LayoutRightMargin:
            case PM_LayoutBottomMargin:
            case PM_LayoutHorizontalSpacing:
                return 6;
            case PM_LayoutVerticalSpacing:
                return 3;
            default:
                return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override {
        QSize wanted = QProxyStyle::sizeFromContents(type, option, size, widget);
        if (type == CT_LineEdit || type == CT_ComboBox || type == CT_SpinBox)
            wanted.setHeight(option->fontMetrics.height() + 6);
        return wanted;
    }

    // The wheel changes a list or a number only once the user has gone into it.
    using QProxyStyle::polish;
    void polish(QWidget* control) override {
        QProxyStyle::polish(control);
        if (!qobject_cast<QComboBox*>(control) && !qobject_cast<QAbstractSpinBox*>(control)) return;
        if (control->focusPolicy() == Qt::WheelFocus) control->setFocusPolicy(Qt::StrongFocus);
        control->installEventFilter(this);
    }
    bool eventFilter(QObject* control, QEvent* event) override {
        if (event->type() != QEvent::Wheel || static_cast<QWidget*>(control)->hasFocus()) return false;
        event->ignore();
        return true;
    }

private:
    std::unique_ptr<QStyle> fPlain;
};

// Of this user and program.
class Store : public QSettings {
public:
    Store() : QSettings(IniFormat, UserScope, QCoreApplication::applicationName(), QStringLiteral("windows")) {}
};

// The place of a window: that of its frame inside the main window, or its own.
class Placement : public QObject {
public:
    Placement(QWidget& window, const QString& name) : QObject(&window), fKey(name) { window.installEventFilter(this); }

protected:
    bool eventFilter(QObject* object, QEvent* event) override {
        auto* window = static_cast<QWidget*>(object);
        auto* frame = window->isWindow() ? nullptr : qobject_cast<QMdiSubWindow*>(window->parentWidget());
        if (event->type() == QEvent::Show && !event->spontaneous() && !std::exchange(fPlaced, true)) {
            const QVariant kept = Store().value(fKey);
            if (!frame)
                window->restoreGeometry(kept.toByteArray());
            else if (const QRect place = kept.toRect(); frame->parentWidget()->rect().intersects(place))
                frame->setGeometry(place);
        }
        if (event->type() == QEvent::Hide && !event->spontaneous())
            Store().setValue(fKey, frame ? QVariant(frame->geometry()) : QVariant(window->saveGeometry()));
        return false;
    }

private:
    QString fKey;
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
    auto* style = new ClassicStyle;
    QApplication::setStyle(style);
    QApplication::setPalette(style->standardPalette());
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
