#include "PLATFORM/ui/HouseStyle.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QComboBox>
#include <QEvent>
#include <QGroupBox>
#include <QLabel>
#include <QLayout>
#include <QLineEdit>
#include <QMdiSubWindow>
#include <QPainter>
#include <QProxyStyle>
#include <QRegularExpression>
#include <QSlider>
#include <QStyleOption>

#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Bound.h"
#include "PLATFORM/ui/Icons.h"

namespace platform {
namespace {

constexpr int kMenuArrowWidth = 10;

const std::pair<QStyle::StandardPixmap, const char*> kStandardIcons[] = {
    {QStyle::SP_MessageBoxInformation, "information"},
    {QStyle::SP_MessageBoxQuestion, "question"},
    {QStyle::SP_MessageBoxWarning, "warning"},
    {QStyle::SP_MessageBoxCritical, "error"},
    {QStyle::SP_DialogCancelButton, "close"},
    {QStyle::SP_DialogOpenButton, "open"},
    {QStyle::SP_DirIcon, "folder"},
    {QStyle::SP_FileDialogToParent, "folderup"},
    {QStyle::SP_FileDialogNewFolder, "foldernew"},
    {QStyle::SP_TitleBarMinButton, "minimise"},
    {QStyle::SP_TitleBarMaxButton, "maximise"},
    {QStyle::SP_TitleBarNormalButton, "restore"},
    {QStyle::SP_TitleBarCloseButton, "close"},
    {QStyle::SP_ArrowBack, "left"},
    {QStyle::SP_ArrowForward, "right"},
};

const std::pair<QStyle::SubControl, const char*> kTitleButtons[] = {
    {QStyle::SC_TitleBarMinButton, "minimise"},
    {QStyle::SC_TitleBarMaxButton, "maximise"},
    {QStyle::SC_TitleBarNormalButton, "restore"},
    {QStyle::SC_TitleBarCloseButton, "close"},
};

QColor WithAlpha(QColor colour, int alpha) {
    colour.setAlpha(alpha);
    return colour;
}

const QRegularExpression& CellEnds() {
    static const QRegularExpression ends(QStringLiteral("[\\r\\n\\t]+"));
    return ends;
}

// Numbers, names and codes have a few characters; longer fields hold sentences and lists. Where no table tells, a
// number may stand there, unless the edit has been given more room than Qt gives to each.
bool HasRoomForList(const QLineEdit& edit) {
    constexpr int kUsualLength = 32767;
    const auto* bound = qobject_cast<const BoundEdit*>(&edit);
    return bound && bound->Source() ? bound->Source()->Size > 100 : edit.maxLength() > kUsualLength;
}

// A cell that was copied from a spreadsheet ends with a line break. The field would keep it, unseen, and "101" would be
// another point's number. Of several cells it takes the first one, for 1, 2 and 3 would be point 123; but a column is a
// list where there is room for one, with commas, since "5 9" are the points from 5 to 9. A text that had several lines
// before keeps them.
void KeepToOneLine(QLineEdit& edit) {
    QObject::connect(&edit, &QLineEdit::textChanged, &edit, [&edit, before = edit.text()]() mutable {
        const QString text = edit.text();  // the signal may tell of one that was changed meanwhile
        const bool hadLines = std::exchange(before, text).trimmed().contains(CellEnds());
        if (!edit.isModified() || hadLines || !text.contains(CellEnds())) return;
        const QString comma = QStringLiteral(", "), cells = text.left(edit.cursorPosition()).trimmed();
        const QString pasted =
            HasRoomForList(edit) ? cells.section(u'\t', 0, 0).replace(CellEnds(), comma) : FirstCell(cells);
        const QString behind = text.mid(edit.cursorPosition()).replace(CellEnds(), comma);
        edit.selectAll();
        edit.insert(pasted + behind);  // unlike setText(), as if the user had typed it
        edit.setCursorPosition(int(pasted.size()));
    });
}

// A double click marks a number whole: a word ends at the decimal point, and 44 typed over 50.25 would be 44.25.
void MarkNumber(QLineEdit& edit) {
    if (ReadNumber(edit.text(), DecimalMark::Either))
        QMetaObject::invokeMethod(&edit, &QLineEdit::selectAll, Qt::QueuedConnection);
}

void DrawBox(QPainter& painter, const QRect& box, const QPen& line, const QBrush& fill, double radius = 2.5) {
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(line);
    painter.setBrush(fill);
    painter.drawRoundedRect(QRectF(box).adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
    painter.restore();
}

// The ink, thinned: lines and shades that suit every palette.
QColor Shade(const QStyleOption& option, int alpha) {
    return WithAlpha(option.palette.color(QPalette::Active, QPalette::WindowText), alpha);
}

// Flat, with a line towards the next section and one towards the cells.
void DrawHeaderSection(const QStyleOption& section, QPainter& painter) {
    const QRect& box = section.rect;
    painter.fillRect(box, section.palette.window());
    if (section.state & (QStyle::State_Sunken | QStyle::State_On)) painter.fillRect(box, Shade(section, 16));
    painter.fillRect(box.right(), box.top(), 1, box.height() - 1, Shade(section, 40));
    painter.fillRect(box.left(), box.bottom(), box.width(), 1, Shade(section, 40));
}

bool IsResult(const QStyleOption* option) {
    const auto* edit = qstyleoption_cast<const QStyleOptionFrame*>(option);
    return edit && edit->state & QStyle::State_ReadOnly && edit->lineWidth > 0;
}

// A button that does nothing but open its menu.
const QStyleOptionToolButton* AsMenuButton(const QStyleOption* option) {
    const auto* button = qstyleoption_cast<const QStyleOptionToolButton*>(option);
    const bool opens = button && button->features & QStyleOptionToolButton::HasMenu &&
                       !(button->features & QStyleOptionToolButton::MenuButtonPopup);
    return opens ? button : nullptr;
}

// The one around all windows doesn't count.
bool IsInScrollArea(const QWidget& control) {
    const QWidget* around = &control;
    while (around && !around->isWindow() && !qobject_cast<const QMdiSubWindow*>(around)) {
        around = around->parentWidget();
        if (qobject_cast<const QAbstractScrollArea*>(around)) return true;
    }
    return false;
}

class HouseStyle : public QProxyStyle {
public:
    HouseStyle() : QProxyStyle(QStringLiteral("Fusion")) {}

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        if (const QStyleOptionToolButton* button = AsMenuButton(option))
            return DrawMenuButton(*button, *painter, widget);
        if (const auto* bar = qstyleoption_cast<const QStyleOptionTitleBar*>(option); bar && control == CC_TitleBar)
            return DrawTitleBar(*bar, *painter, widget);
        // The title of a frame stands in its upper line, which saves one for each frame.
        if (control == CC_GroupBox) return QCommonStyle::drawComplexControl(control, option, painter, widget);
        QProxyStyle::drawComplexControl(control, option, painter, widget);
    }
    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                         const QWidget* widget) const override {
        return control == CC_GroupBox ? QCommonStyle::subControlRect(control, option, part, widget)
                                      : QProxyStyle::subControlRect(control, option, part, widget);
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        if (element == CE_HeaderSection) return DrawHeaderSection(*option, *painter);
        QProxyStyle::drawControl(element, option, painter, widget);
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        const QColor accent = option->palette.color(QPalette::Active, QPalette::Highlight);
        const bool focused = option->state & State_HasFocus;
        if (element == PE_PanelLineEdit && IsResult(option)) {  // told from an input at a glance
            DrawBox(*painter, option->rect, Qt::NoPen, WithAlpha(accent, focused ? 80 : 44));
        } else if (element == PE_FrameGroupBox) {
            const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
            if (frame && !(frame->features & QStyleOptionFrame::Flat))
                DrawBox(*painter, option->rect, Shade(*option, 48), Qt::NoBrush);
        } else if (element == PE_FrameWindow) {
            DrawBox(*painter, option->rect, Shade(*option, 90), Qt::NoBrush, 0);
        } else if (element == PE_Frame && focused && qobject_cast<const QAbstractItemView*>(widget)) {
            DrawBox(*painter, option->rect, accent, Qt::NoBrush);  // an empty table has no cell to show it
        } else {
            QProxyStyle::drawPrimitive(element, option, painter, widget);
        }
    }

    QIcon standardIcon(StandardPixmap which, const QStyleOption* option, const QWidget* widget) const override {
        for (const auto& [standard, own] : kStandardIcons)
            if (standard == which) return Icon(own);
        // Each window asks three times for its title, and the toolkit reads its own emblem anew.
        if (which == SP_TitleBarMenuButton) return QGuiApplication::windowIcon();
        return QProxyStyle::standardIcon(which, option, widget);
    }
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* more) const override {
        switch (hint) {
            case SH_DialogButtonBox_ButtonsHaveIcons:
            case SH_ComboBox_Popup:  // a long list opens below its box and scrolls, instead of filling the screen
            case SH_EtchDisabledText:
            case SH_WindowFrame_Mask:
                return false;
            case SH_GroupBox_TextLabelVerticalAlignment:
                return Qt::AlignVCenter;
            case SH_Table_GridLineColor:
                if (option) return int(WithAlpha(option->palette.color(QPalette::Text), 36).rgba());
                [[fallthrough]];
            default:
                return QProxyStyle::styleHint(hint, option, widget, more);
        }
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        switch (metric) {
            case PM_LayoutLeftMargin:
            case PM_LayoutRightMargin:
                return widget && widget->isWindow() ? 9 : 6;
            case PM_LayoutTopMargin:
            case PM_LayoutBottomMargin:
                return widget && widget->isWindow() ? 8 : 6;
            case PM_LayoutHorizontalSpacing:
                return 6;
            case PM_LayoutVerticalSpacing:
                return 4;
            default:
                return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override {
        QSize wanted = QProxyStyle::sizeFromContents(type, option, size, widget);
        if (type == CT_LineEdit || type == CT_ComboBox || type == CT_SpinBox)
            wanted.setHeight(option->fontMetrics.height() + 6);
        const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
        if (type == CT_PushButton && button && button->features & QStyleOptionButton::HasMenu)
            wanted.rwidth() += kMenuArrowWidth;
        if (type == CT_ToolButton && AsMenuButton(option)) wanted.rwidth() += kMenuArrowWidth;
        return wanted;
    }

    // The wheel changes a list or a number only once the user has gone into it, and never where it scrolls: he would
    // roll on after choosing, and change what he has chosen.
    using QProxyStyle::polish;
    void polish(QWidget* control) override {
        QProxyStyle::polish(control);
        if (auto* edit = qobject_cast<QLineEdit*>(control)) {
            KeepToOneLine(*edit);
            edit->installEventFilter(this);
        }
        if (!qobject_cast<QComboBox*>(control) && !qobject_cast<QAbstractSpinBox*>(control) &&
            !qobject_cast<QSlider*>(control))
            return;
        if (control->focusPolicy() == Qt::WheelFocus) control->setFocusPolicy(Qt::StrongFocus);
        control->installEventFilter(this);
    }
    bool eventFilter(QObject* control, QEvent* event) override {
        if (auto* edit = qobject_cast<QLineEdit*>(control)) {
            if (event->type() == QEvent::MouseButtonDblClick) MarkNumber(*edit);
            return false;
        }
        if (event->type() != QEvent::Wheel) return false;
        const auto* turned = static_cast<QWidget*>(control);
        if (turned->hasFocus() && !IsInScrollArea(*turned)) return false;
        event->ignore();
        return true;
    }

private:
    // Of a window inside the main one.
    void DrawTitleBar(const QStyleOptionTitleBar& bar, QPainter& painter, const QWidget* widget) const {
        const bool active = bar.titleBarState & State_Active;
        const auto place = [&](SubControl part) { return subControlRect(CC_TitleBar, &bar, part, widget); };
        painter.fillRect(bar.rect, bar.palette.window());
        DrawBox(painter, bar.rect, Shade(bar, 90),
                active ? WithAlpha(bar.palette.color(QPalette::Active, QPalette::Highlight), 90) : Shade(bar, 16), 0);
        bar.icon.paint(&painter, place(SC_TitleBarSysMenu).adjusted(1, 1, -1, -1));
        painter.save();
        painter.setPen(Shade(bar, active ? 255 : 160));
        const QRect label = place(SC_TitleBarLabel).adjusted(9, 0, -4, 0);
        painter.drawText(label, Qt::AlignVCenter,
                         painter.fontMetrics().elidedText(bar.text, Qt::ElideRight, label.width()));
        painter.restore();
        for (const auto& [button, icon] : kTitleButtons) {
            const QRect box = place(button);
            if (!(bar.subControls & button) || !box.isValid()) continue;
            if (bar.activeSubControls & button) DrawBox(painter, box, Qt::NoPen, Shade(bar, 40));
            Icon(icon).paint(&painter, box);
        }
    }

    // Its arrow stands beside the caption, not in a corner.
    void DrawMenuButton(QStyleOptionToolButton button, QPainter& painter, const QWidget* widget) const {
        if (!(button.state & State_AutoRaise) || button.state & (State_MouseOver | State_Sunken | State_On))
            drawPrimitive(PE_PanelButtonTool, &button, &painter, widget);
        const QRect whole = button.rect;
        button.rect.adjust(2, 2, -kMenuArrowWidth, -2);
        drawControl(CE_ToolButtonLabel, &button, &painter, widget);
        button.rect = QRect(whole.right() - kMenuArrowWidth - 2, whole.top(), kMenuArrowWidth, whole.height());
        drawPrimitive(PE_IndicatorArrowDown, &button, &painter, widget);
    }
};

}  // namespace

QStyle* NewHouseStyle() { return new HouseStyle; }

QWidget* Frameless(QGroupBox* choice) {
    choice->setFlat(true);
    choice->setContentsMargins({});
    choice->layout()->setContentsMargins({});
    choice->layout()->setSpacing(8);
    choice->setFixedHeight(choice->layout()->sizeHint().height());
    return choice;
}

QString FirstCell(const QString& pasted) { return pasted.trimmed().section(CellEnds(), 0, 0); }

QColor Wash(QColor colour) { return WithAlpha(colour, 72); }

void Tint(QWidget& control, const QColor& colour) {
    const bool isLabel = qobject_cast<QLabel*>(&control);
    QPalette own;
    if (colour.isValid()) own.setColor(isLabel ? QPalette::Window : QPalette::Base, Wash(colour));
    control.setPalette(own);
    if (isLabel) control.setAutoFillBackground(colour.isValid());
}

}  // namespace platform
