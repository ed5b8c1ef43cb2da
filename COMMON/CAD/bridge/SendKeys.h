#pragma once
#include "PLATFORM/system/HostWindows.h"

namespace cad {

// Types into another program's window as if the user did.
class TSendKeys {
public:
    platform::HostWindows::Id WindowHandle = 0;

    // Takes the topmost window whose title has the text at its beginning or one character later. False when none has.
    bool GetWindowHandle(const QString& text);
    bool SendKeys(const QString& buffer) const;  // nothing is typed unless the window came to the front
};

bool SendKeysToWindow(platform::HostWindows::Id window, const QString& text);

}  // namespace cad
