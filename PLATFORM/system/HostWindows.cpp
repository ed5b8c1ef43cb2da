#include "PLATFORM/system/HostWindows.h"

#include <algorithm>

namespace platform {
namespace {

HostWindows* inUse = nullptr;

template <typename Fits>
std::optional<HostWindows::Window> Topmost(const std::vector<HostWindows::Window>& windows, Fits fits) {
    const auto found = std::ranges::find_if(windows, fits);
    return found == windows.end() ? std::nullopt : std::optional(*found);
}

}  // namespace

HostWindows& HostWindows::The() {
    static HostWindows none;
    return inUse ? *inUse : none;
}

void HostWindows::Use(HostWindows* windows) { inUse = windows; }

std::optional<HostWindows::Window> HostWindows::FindByTitle(const QString& text, Title how) {
    return Topmost(TopWindows(), [&](const Window& window) {
        return how == Title::Contains ? window.title.contains(text) : window.title.startsWith(text);
    });
}

std::optional<HostWindows::Window> HostWindows::FindByClass(const QString& className) {
    return Topmost(TopWindows(),
                   [&](const Window& window) { return window.className.compare(className, Qt::CaseInsensitive) == 0; });
}

}  // namespace platform
