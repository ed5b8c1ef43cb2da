#include "COMMON/Misc/controls/AboutBox.h"

#include <QApplication>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>

#include "COMMON/Misc/controls/UrlLabel.h"
#include "COMMON/Misc/settings/windows/FormTranslation.h"

using namespace Qt::StringLiterals;

namespace misc {

TAboutBox::TAboutBox() : fLink(new TRUrllabel), fInfo(new QPlainTextEdit) {
    setObjectName(u"AboutBox"_s);
    auto* panel = new QFrame;
    panel->setObjectName(u"Panel1"_s);
    panel->setMinimumSize(370, 163);
    auto* product = new QLabel;
    product->setObjectName(u"ProductName"_s);
    QFont large = font();
    large.setPointSizeF(large.pointSizeF() * 1.5);
    large.setBold(true);
    product->setFont(large);
    fLink->setObjectName(u"Link"_s);
    fInfo->setObjectName(u"InfoBox"_s);
    fInfo->setReadOnly(true);
    fInfo->setFixedHeight(100);
    fInfo->hide();

    auto* inside = new QVBoxLayout(panel);
    inside->addStretch();
    auto* icon = new QLabel;
    icon->setPixmap(QGuiApplication::windowIcon().pixmap(64));
    inside->addWidget(icon, 0, Qt::AlignHCenter);
    inside->addWidget(product, 0, Qt::AlignHCenter);
    inside->addWidget(fLink, 0, Qt::AlignHCenter);
    inside->addStretch();
    inside->addWidget(fInfo);
    auto* ok = new QPushButton(u"OK"_s);
    ok->setObjectName(u"OKButton"_s);
    SetResultOf(ok, platform::ModalResult::Ok);
    auto* column = new QVBoxLayout(this);
    column->addWidget(panel);
    column->addWidget(ok, 0, Qt::AlignHCenter);
    column->setSizeConstraint(QLayout::SetFixedSize);

    OnShow = [this, product] {
        Translate(TLanguage::The(), this, u"AboutBox"_s);
        setWindowTitle(GetTranslatedMessage(u"About..."_s, u"O programie..."_s));
        product->setText(QGuiApplication::applicationDisplayName() + u' ' + QCoreApplication::applicationVersion());
    };
}

void TAboutBox::SetInfoBoxVisible(bool on) { fInfo->setVisible(on); }

}  // namespace misc
