#pragma once
#include <QString>
#include <functional>
#include <vector>

// The table of the program's commands. A tool adds its rows from its own file, in a module with WINDOWS_OF morvel:
//
//     const Commands kCommands(Menu::Drafting, 30, {{"Schody", "Schody", DrawStairsCommand}});
namespace morvel {

enum class Menu {
    File,
    Import,
    Export,
    Services,
    Labels,
    Drafting,
    Editing,
    Tools,
    Help,
    Toolbar,  // a button under the menus; the icon is found by the caption (PLATFORM/ui/Icons.h)
    Element,  // an action of the attribute window, for Workspace::ShownElement
};

struct MenuCommand {
    QString Name;  // of its item, by which tests find it; once in the program
    QString Caption;
    std::function<void()> Run;  // in the command guard
    QString Shortcut = {};      // "Ctrl+E"
    QString Submenu = {};       // the caption of the submenu that holds it
};

// Rows that stand together, between separators. `place` orders the groups of a menu.
class Commands {
public:
    Commands(Menu menu, int place, std::vector<MenuCommand> rows);

    static std::vector<std::vector<MenuCommand>> Of(Menu menu);
    static const MenuCommand& Named(const QString& name);  // throws std::out_of_range
};

}  // namespace morvel
