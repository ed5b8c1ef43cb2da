#include "COMMON/CAD/bridge/SendKeys.h"

namespace cad {

using platform::HostWindows;

bool TSendKeys::GetWindowHandle(const QString& text) {
    const std::vector<HostWindows::Window> windows = HostWindows::The().TopWindows();
    const auto found = std::ranges::find_if(
        windows, [&](const HostWindows::Window& window) { return window.title.left(text.size() + 1).contains(text); });
    WindowHandle = found == windows.end() ? 0 : found->id;
    return found != windows.end();
}

bool TSendKeys::SendKeys(const QString& buffer) const {
    return HostWindows::The().BringToForeground(WindowHandle) && HostWindows::The().TypeText(WindowHandle, buffer);
}

bool SendKeysToWindow(HostWindows::Id window, const QString& text) { return TSendKeys{window}.SendKeys(text); }

}  // namespace cad
