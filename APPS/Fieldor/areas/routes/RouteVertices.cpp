#include "APPS/Fieldor/areas/routes/RouteVertices.h"

namespace fieldor {

static bool Follow(const RouteVertex& vertex, const RouteVertex& next) {
    const auto fits = [](const QString& typed, const QString& number) { return typed.isEmpty() || typed == number; };
    return fits(vertex.after, next.number) && fits(next.before, vertex.number);
}

std::vector<RouteRows> RoutesOf(const std::vector<RouteVertex>& vertices) {
    std::vector<RouteRows> routes;
    for (int row = 0; row < int(vertices.size()); ++row) {
        if (row == 0 || vertices[row].hasChainage || !Follow(vertices[row - 1], vertices[row]))
            routes.push_back({row, row});
        else
            routes.back().last = row;
    }
    return routes;
}

}  // namespace fieldor
