#include "COMMON/Misc/controls/Styles.h"

#include <QActionGroup>
#include <QApplication>
#include <QStyle>
#include <algorithm>

#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

const QString kSection = u"Apperance"_s, kKey = u"VisualStyle"_s;

QPalette Light() {
    QPalette palette = QApplication::style()->standardPalette();
    palette.setColor(QPalette::Window, 0xE9EFF7);
    palette.setColor(QPalette::Button, 0xDCE6F2);
    palette.setColor(QPalette::AlternateBase, 0xF3F7FC);
    palette.setColor(QPalette::Highlight, 0x2F6DB5);
    return palette;
}

QPalette Dark() {
    QPalette palette(QColor(0x4A4A4A), QColor(0x3A3A3A));
    palette.setColor(QPalette::Base, 0x2B2B2B);
    palette.setColor(QPalette::AlternateBase, 0x333333);
    palette.setColor(QPalette::ToolTipBase, 0x2B2B2B);
    palette.setColor(QPalette::Highlight, 0x3D7EBF);
    palette.setColor(QPalette::Link, 0x7DB4EA);
    for (const auto role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText, QPalette::ToolTipText}) {
        palette.setColor(role, 0xE6E6E6);
        palette.setColor(QPalette::Disabled, role, 0x8C8C8C);
    }
    return palette;
}

struct Style {
    QString name, key, caption;  // without a key the caption is never translated
    QPalette (*palette)();
};
const Style kStyles[] = {
    {u"Windows"_s, {}, u"Windows"_s, [] { return QApplication::style()->standardPalette(); }},
    {u"Sapphire Kamri"_s, u"msgLight"_s, u"Jasny"_s, Light},
    {u"Carbon"_s, u"msgDark"_s, u"Ciemny"_s, Dark},
};

}  // namespace

QString THalvaneApplicationStylesUtils::GetCurrentStyleName() {
    return AppIniReadString(kSection, kKey, u"Sapphire Kamri"_s);
}

bool THalvaneApplicationStylesUtils::TrySetActiveStyle() try {
    const QString name = GetCurrentStyleName();
    const auto style =
        std::ranges::find_if(kStyles, [&](const Style& s) { return s.name.compare(name, Qt::CaseInsensitive) == 0; });
    if (style == std::end(kStyles)) return false;
    QApplication::setPalette(style->palette());
    return true;
} catch (const std::exception&) {
    return false;  // what ails the settings file is told where it matters
}

void THalvaneApplicationStylesUtils::AddVclStyleSelectorMenu(QMenu& menu, QAction* before) {
    auto* submenu = new QMenu(GetTranslatedMessage(u"msgColorStyle"_s, u"Styl kolorów"_s), &menu);
    menu.insertMenu(before, submenu);
    auto* group = new QActionGroup(submenu);
    const QString current = GetCurrentStyleName();
    for (const Style& style : kStyles) {
        const QString caption = style.key.isEmpty() ? style.caption : GetTranslatedMessage(style.key, style.caption);
        QAction* item = platform::AddItem(*submenu, {}, caption, {}, [&style] {
            QApplication::setPalette(style.palette());
            AppIniWriteString(kSection, kKey, style.name);
        });
        item->setCheckable(true);
        item->setChecked(style.name == current);
        group->addAction(item);
        if (&style == &kStyles[0]) submenu->addSeparator();
    }
}

}  // namespace misc
