#pragma once
#include <QString>
#include <optional>
#include <vector>

namespace platform {

// The top-level windows of this and other programs, for those that drive another program through its window. The one in
// use knows no window; PLATFORM/ui and the simulated hosts put theirs in.
class HostWindows {
public:
    using Id = quintptr;
    struct Window {
        Id id = 0;
        QString title, className;
        QString program;          // file name of the program that owns it
        bool own = false;         // this one
        bool outOfReach = false;  // it or this one runs as administrator, which hides its objects
    };

    static HostWindows& The();
    static void Use(HostWindows* windows);  // nullptr: the one without windows
    virtual ~HostWindows() = default;

    virtual std::vector<Window> TopWindows() { return {}; }  // from the topmost down
    virtual std::optional<Window> Foreground() { return std::nullopt; }
    virtual bool BringToForeground(Id) { return false; }
    virtual bool SetStayOnTop(Id, bool) { return false; }
    // As if the user had typed it, character by character, into what has the focus there. Without a window: in the
    // active one.
    virtual bool TypeText(std::optional<Id>, const QString&) { return false; }

    enum class Title { Contains, StartsWith };
    std::optional<Window> FindByTitle(const QString& text, Title how);
    std::optional<Window> FindByClass(const QString& className);
};

}  // namespace platform
