#pragma once
#include <QString>
#include <functional>

class QWidget;

namespace platform {
class Form;
}

namespace fieldor {

class Session;

// Windows make themselves known by the names of their classes, each from its own file:
//
//     const KnownWindow kThis("TFPunkty", [](Session& s, QWidget* owner) { return new TFPunkty(s, owner); });
//
// The main menu and the task catalogue name them; a command whose window isn't known is disabled.
class KnownWindow {
public:
    // A window ready to be shown. `owner`: the main window, or one inside it.
    using Maker = std::function<platform::Form*(Session& session, QWidget* owner)>;
    KnownWindow(const QString& className, Maker maker);

    static Maker Find(const QString& className);  // empty: there is no such window
    static QStringList Names();
};

}  // namespace fieldor
