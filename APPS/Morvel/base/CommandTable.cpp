#include "APPS/Morvel/base/CommandTable.h"

#include <map>
#include <stdexcept>

namespace morvel {
namespace {

// The first caption settles equal places, so that the menus don't depend on the order of linking.
auto& Groups() {
    static std::multimap<std::tuple<Menu, int, QString>, std::vector<MenuCommand>> groups;
    return groups;
}

}  // namespace

Commands::Commands(Menu menu, int place, std::vector<MenuCommand> rows) {
    const QString first = rows.at(0).Caption;
    Groups().emplace(std::tuple(menu, place, first), std::move(rows));
}

std::vector<std::vector<MenuCommand>> Commands::Of(Menu menu) {
    std::vector<std::vector<MenuCommand>> groups;
    for (const auto& [key, rows] : Groups())
        if (std::get<Menu>(key) == menu) groups.push_back(rows);
    return groups;
}

const MenuCommand& Commands::Named(const QString& name) {
    for (const auto& [key, rows] : Groups())
        for (const MenuCommand& row : rows)
            if (row.Name == name) return row;
    throw std::out_of_range("no command " + name.toStdString());
}

}  // namespace morvel
