#pragma once
#include <QLabel>

#include "PLATFORM/ui/Form.h"

// What the station windows show and hide as their options change.
namespace fieldor {

// A control bound to a column of the header, with the caption before it.
inline void ShowInput(platform::Form& form, const char* column, bool show) {
    auto* control = form.findChild<QWidget*>(QStringLiteral("Edit") + QLatin1String(column));
    control->setVisible(show);
    for (auto* label : form.findChildren<QLabel*>())
        if (label->buddy() == control) label->setVisible(show);
}

// A menu item of the form that is on or off, and calls its command at every change.
inline QAction& MakeSwitch(platform::Form& form, const char* name, bool on) {
    auto* item = form.findChild<QAction*>(QLatin1String(name));
    item->setCheckable(true);
    item->setChecked(on);
    return *item;
}

}  // namespace fieldor
