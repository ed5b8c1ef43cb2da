#pragma once
#include <QAction>
#include <QMenu>

namespace misc {

// The colours that the user chose for all windows; they are kept in the settings file.
class THalvaneApplicationStylesUtils {
public:
    static QString GetCurrentStyleName();

    // Before the first window. False: there is no such style, and the usual look stays.
    static bool TrySetActiveStyle();

    // The submenu "Styl kolorów", just before an item of `menu`.
    static void AddVclStyleSelectorMenu(QMenu& menu, QAction* before);
};

}  // namespace misc
