#include "COMMON/Misc/controls/UrlLabel.h"

#include <QApplication>
#include <QMouseEvent>

#include "PLATFORM/data/Guard.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Shell.h"

using namespace Qt::StringLiterals;

namespace misc {

namespace {
// Blue, unless the chosen style is too dark for it.
QColor LinkColour() { return QApplication::palette().color(QPalette::Link); }
}  // namespace

TRUrllabel::TRUrllabel(const QString& caption, QWidget* parent) : QLabel(caption, parent) {
    QFont underlined = font();
    underlined.setUnderline(true);
    setFont(underlined);
    setCursor(Qt::PointingHandCursor);
    SetColour(LinkColour());
}

void TRUrllabel::SetColour(const QColor& colour) {
    QPalette colours = palette();
    colours.setColor(QPalette::WindowText, colour);
    setPalette(colours);
}

void TRUrllabel::SetMailSubject(const QString& subject) {
    if (UrlType == TUrlType::Mail)
        fMailSubject = subject;
    else
        platform::Prompts::The().Tell(u"Must be only on MAIL type"_s);
}

QString TRUrllabel::Address() const {
    switch (UrlType) {
        case TUrlType::Http:
            return u"http://"_s + URL;
        case TUrlType::Mail:
            return u"mailto:"_s + URL + u"?Subject="_s + fMailSubject;
        case TUrlType::Ftp:
            return u"ftp://"_s + URL;
        case TUrlType::Custom:
            break;
    }
    return CustomUrlType + URL;
}

void TRUrllabel::enterEvent(QEnterEvent* event) {
    QLabel::enterEvent(event);
    if (DetectMouse) SetColour(ActiveColor);
    if (OnMouseEnter) platform::Guard(OnMouseEnter);
}

void TRUrllabel::leaveEvent(QEvent* event) {
    QLabel::leaveEvent(event);
    if (DetectMouse) SetColour(LinkColour());
    if (OnMouseLeave) platform::Guard(OnMouseLeave);
}

void TRUrllabel::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton && rect().contains(event->pos())) platform::OpenAddress(Address());
}

}  // namespace misc
