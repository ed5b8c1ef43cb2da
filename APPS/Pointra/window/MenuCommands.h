#pragma once
#include <QString>
#include <functional>

namespace pointra {

class TPnMain;

// Tells the main window what its menu items do, by their names in Menus.cpp. An item without a command is grey. The
// command of an item with a check mark runs after the mark has changed.
//
//     const Commands kCommands{{"MenuItemSort", Sort}, {"MenuItemSwapXY", [](TPnMain& main) { … }}};
class Commands {
public:
    using Command = std::function<void(TPnMain&)>;
    Commands(std::initializer_list<std::pair<const char*, Command>> commands);
    static const Command* Find(const QString& name);
};

}  // namespace pointra
