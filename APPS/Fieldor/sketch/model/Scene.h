#pragma once
#include <span>
#include <tuple>

#include "APPS/Fieldor/sketch/model/Nodes.h"

namespace fieldor {

// Which objects of a list a view shows, and where on its canvas. Left out are hidden layers, what lies outside the
// window, and texts too large to draw. Descriptions and texts of fixed size crowd each other when the view is smaller
// than on paper: of those that then overlap only the first is shown, and descriptions come last.
class Scene {
public:
    struct Item {
        int index;                       // in the list
        float left, top, right, bottom;  // its box; small, because a search runs through all items
    };

    Scene(std::span<const std::unique_ptr<T_Node>> list, const T_Viewport& view);
    bool IsOf(const T_Viewport& view) const { return KeyOf(view) == fKey; }

    std::span<const Item> Items() const { return fItems; }  // in the order of the list
    std::vector<int> Near(QPointF position) const;          // the indices of those within 5 pixels

private:
    using Key = std::tuple<double, double, double, double, int, QSize, bool, bool, bool>;
    static Key KeyOf(const T_Viewport& view);

    Key fKey;
    std::vector<Item> fItems;
};

}  // namespace fieldor
