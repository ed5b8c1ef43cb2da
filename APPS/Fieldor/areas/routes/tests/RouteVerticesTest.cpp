#include "APPS/Fieldor/areas/routes/RouteVertices.h"

#include <gtest/gtest.h>

#include <QStringList>

using namespace fieldor;

namespace {

// "1>2>3": the vertex 2 with both neighbours typed; "2": without them; "1@": with a chainage.
std::vector<RouteVertex> Typed(const char* rows) {
    std::vector<RouteVertex> vertices;
    for (const QString& row : QString::fromLatin1(rows).split(u' ')) {
        const QStringList numbers = row.contains(u'>') ? row.split(u'>') : QStringList{{}, row, {}};
        RouteVertex vertex = {numbers[1], numbers[0], numbers[2], row.contains(u'@')};
        vertex.number.remove(u'@');
        vertices.push_back(vertex);
    }
    return vertices;
}

// "1 2 | 7 8" are two routes.
std::string Routes(const std::vector<RouteVertex>& vertices) {
    QStringList routes;
    for (const RouteRows& route : RoutesOf(vertices)) {
        if (route.first > 0) routes << "|";
        for (int row = route.first; row <= route.last; ++row) routes << vertices[row].number;
    }
    return routes.join(u' ').toStdString();
}

}  // namespace

TEST(RouteVertices, ARouteBeginsWhereTheUserSaysSo) {
    const struct {
        const char *name, *rows, *routes;
    } cases[] = {
        {"without neighbours", "1@ 2 3 4", "1 2 3 4"},
        {"two routes", "1@ 2 3 7@ 8 9", "1 2 3 | 7 8 9"},
        {"a chainage in the middle", "1@ 2 3@ 4", "1 2 | 3 4"},
        {"curve by curve", "1>2>3 2>3>4 3>4>5", "2 3 4"},
        {"a curve elsewhere", "1>2>3 2>3>4 9>7>8", "2 3 | 7"},
        {"curves on both sides of a route", "7>8>9 1@ 2 3 4 7>8>9", "8 | 1 2 3 4 | 8"},
        {"a curve deleted between others", "1>2>3 3>4>5", "2 | 4"},
    };
    for (const auto& c : cases) EXPECT_EQ(Routes(Typed(c.rows)), c.routes) << c.name;
}
