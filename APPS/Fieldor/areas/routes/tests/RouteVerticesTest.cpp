#include "APPS/Fieldor/areas/routes/RouteVertices.h"

#include <gtest/gtest.h>

#include <QStringList>

using namespace fieldor;

namespace {

// "1>2r>3": the curve at 2 with both neighbours typed; "2r": without them; "1@": a vertex alone, with a chainage.
std::vector<RouteVertex> Typed(const char* rows) {
    std::vector<RouteVertex> vertices;
    for (const QString& row : QString::fromLatin1(rows).split(u' ')) {
        const QStringList numbers = row.contains(u'>') ? row.split(u'>') : QStringList{{}, row, {}};
        RouteVertex vertex = {numbers[1], numbers[0], numbers[2], row.contains(u'r'), row.contains(u'@')};
        vertex.number.remove(u'r').remove(u'@');
        vertices.push_back(vertex);
    }
    return vertices;
}

// "1 2 | 7 8" are two routes, "1 2 ! 7 8" two that may have been meant as one, and "1 2 ? 7 8" the other way round.
std::string Routes(const std::vector<RouteVertex>& vertices) {
    const std::vector<int> doubtful = DoubtfulEnds(vertices), bends = DoubtfulBends(vertices);
    QStringList routes;
    for (const RouteRows& route : RoutesOf(vertices)) {
        if (route.first > 0) routes << (std::ranges::count(doubtful, route.first - 1) ? "!" : "|");
        for (int row = route.first; row <= route.last; ++row) {
            routes << vertices[row].number;
            if (std::ranges::count(bends, row)) routes << "?";
        }
    }
    return routes.join(u' ').toStdString();
}

}  // namespace

TEST(RouteVertices, TypedNumbersTellWhichRowsAreOneRoute) {
    const struct {
        const char *name, *rows, *routes;
    } cases[] = {
        {"without neighbours", "1@ 2r 3 4r 5@", "1 2 3 4 5"},
        {"curve by curve", "1>2r>3 2>3r>4 3>4r>5", "2 3 4"},
        {"a curve elsewhere", "1>2r>3 2>3r>4 9>7r>8", "2 3 | 7"},
        {"curves on both sides of a route", "7>8r>9 1@ 2r 3r 4 7>8r>9", "8 | 1 2 3 4 | 8"},
        {"a half-typed curve before a route", "7>8r> 1 2r 3", "8 | 1 2 3"},
        {"two routes", "1@ 2r 3 7@ 8r 9", "1 2 3 | 7 8 9"},
        {"two routes from zero", "1 2r 3 7 8r 9", "1 2 3 ? 7 8 9"},
        {"two routes that meet", "1@ 2r 3 3@ 8r 9", "1 2 3 | 3 8 9"},
        {"a curve from the end of a route", "1@ 2r 3 3>8r>9", "1 2 3 ! 8"},
        {"a bend before the curves", "1>2>3 2>3r>4 3>4r>5", "2 ! 3 4"},
        {"a bend between curves", "1>2r>3 2>3>4 3>4r>5", "2 3 4"},
        {"a vertex put between curves", "1>2r>3 25r 2>3r>4", "2 ! 25 ! 3"},
        {"a curve put between curves", "1>2r>3 2>25r>3 2>3r>4", "2 ! 25 ! 3"},
        {"a curve deleted between others", "1>2r>3 3>4r>5", "2 ! 4"},
        {"a curve deleted after the start", "1@ 2>3r>4 4", "1 ! 3 4"},
        {"a route without its end", "1@ 2r 3r 9>7r>8", "1 2 3 ! 7"},
    };
    for (const auto& c : cases) EXPECT_EQ(Routes(Typed(c.rows)), c.routes) << c.name;
}
