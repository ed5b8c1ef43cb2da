#include "APPS/Fieldor/areas/routes/RouteVertices.h"

#include <QSet>

namespace fieldor {
namespace {

bool IsUnfinished(const RouteVertex& vertex) { return vertex.before.isEmpty() != vertex.after.isEmpty(); }

bool Continues(const RouteVertex& vertex, const RouteVertex& next) {
    const auto fits = [](const QString& typed, const QString& number) { return typed.isEmpty() || typed == number; };
    return !IsUnfinished(vertex) && !IsUnfinished(next) && fits(vertex.after, next.number) &&
           fits(next.before, vertex.number);
}

bool ShareNumber(const RouteVertex& a, const RouteVertex& b) {
    const auto numbers = [](const RouteVertex& vertex) { return QSet{vertex.before, vertex.number, vertex.after}; };
    return numbers(a).intersects(numbers(b) - QSet{QString()});
}

}  // namespace

std::vector<RouteRows> RoutesOf(const std::vector<RouteVertex>& vertices) {
    std::vector<RouteRows> routes;
    for (int row = 0; row < int(vertices.size()); ++row) {
        const auto begins = [&] {
            const RouteVertex &last = vertices[row - 1], &next = vertices[row];
            if (!Continues(last, next)) return true;
            if (last.hasCurve) return false;
            if (routes.back().IsAlone()) return !last.before.isEmpty();  // a bend
            return next.hasStart || (last.before.isEmpty() && !next.before.isEmpty());
        };
        if (row == 0 || begins())
            routes.push_back({row, row});
        else
            routes.back().last = row;
    }
    return routes;
}

std::vector<int> DoubtfulBends(const std::vector<RouteVertex>& vertices) {
    const auto isBare = [&](int row) { return !vertices[row].hasCurve && vertices[row].before.isEmpty(); };
    std::vector<int> bends;
    for (const RouteRows& route : RoutesOf(vertices))
        for (int row = route.first + 1; row + 1 < route.last; ++row)
            if (isBare(row) && isBare(row + 1)) bends.push_back(row);
    return bends;
}

std::vector<int> DoubtfulEnds(const std::vector<RouteVertex>& vertices) {
    const std::vector<RouteRows> routes = RoutesOf(vertices);
    // Its own row doesn't tell the way to the next vertex, or from the one before.
    const auto needsNeighbour = [&](const RouteRows& route, int row) {
        return vertices[row].before.isEmpty() && (vertices[row].hasCurve || route.IsAlone());
    };
    std::vector<int> ends;
    for (size_t i = 1; i < routes.size(); ++i) {
        const int end = routes[i - 1].last, start = routes[i].first;
        if (needsNeighbour(routes[i - 1], end) || needsNeighbour(routes[i], start) ||
            (!vertices[start].hasStart && ShareNumber(vertices[end], vertices[start])))
            ends.push_back(end);
    }
    return ends;
}

}  // namespace fieldor
