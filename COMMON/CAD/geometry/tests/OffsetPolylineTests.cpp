#include "COMMON/CAD/geometry/OffsetPolyline.h"
#include "COMMON/CAD/geometry/PointListTools.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

using namespace cad;
using namespace cad::TPointListTools;

TEST(OffsetPolyline, KnownShapes) {
    const TCadPoint3DArray line{{0, 0}, {10, 0}}, bend{{0, 0}, {5, 0}, {5, 3}}, back{{0, 0}, {10, 0}, {5, 0}};
    const TCadPoint3DArray square{{0, 0}, {0, 10}, {10, 10}, {10, 0}}, slab{{0, 0}, {0, 4}, {10, 4}, {10, 0}};
    const TCadPoint3DArray notched{{0, 0}, {0, 10}, {4, 10}, {4, 2}, {6, 2}, {6, 10}, {10, 10}, {10, 0}};
    const TCadPoint3DArray bay{{0, 0}, {4, 0}, {4, 1}, {6, 1}, {6, 0}, {10, 0}, {10, -10}, {0, -10}};
    const TCadPoint3DArray hairpin{{0, 0}, {10, 0}, {10, 1}, {4, 0.5}};
    const struct {
        const char* name;
        TCadPoint3DArray line;
        bool isClosed;
        double distance;
        TCadPoint3DArray expected;  // empty: no parallel
    } cases[] = {
        {"right of a line", line, false, 1, {{0, -1}, {10, -1}}},
        {"left of a line", line, false, -1, {{0, 1}, {10, 1}}},
        {"into a square", square, true, 1, {{1, 1}, {1, 9}, {9, 9}, {9, 1}}},
        {"out of a square", square, true, -1, {{-1, -1}, {-1, 11}, {11, 11}, {11, -1}}},
        {"to the middle", square, true, 5, {}},
        {"past the middle", square, true, 6, {}},
        {"into a slab", slab, true, 1.5, {{1.5, 1.5}, {1.5, 2.5}, {8.5, 2.5}, {8.5, 1.5}}},
        {"slab shrinks to a line", slab, true, 2, {}},
        {"the whole distance after an edge is gone", bend, false, -4, {{0, 4}, {2, 4}}},
        {"falls apart at a notch", notched, true, 1.5, {}},
        {"a bay disappears", bay, true, 1.5, {{1.5, -1.5}, {5, -1.5}, {8.5, -1.5}, {8.5, -8.5}, {1.5, -8.5}}},
        {"wider than a hairpin bend", hairpin, false, -3, {}},
        {"turns back on itself", back, false, 1, {}},
        {"two vertices closed", line, true, 1, {}},
        {"no distance", bend, false, 0, bend},
        {"nothing", {}, false, 1, {}},
    };
    for (const auto& c : cases) {
        const auto found = OffsetPolyline(c.line, c.isClosed, c.distance);
        EXPECT_EQ(found.has_value(), !c.expected.empty()) << c.name;
        EXPECT_TRUE(Equals(found.value_or(TCadPoint3DArray{}), c.expected, false)) << c.name;
    }
}

// Random outlines, shrunk and grown: every point of the parallel keeps its distance from the whole outline.
TEST(OffsetPolyline, KeepsItsDistance) {
    std::mt19937 random(11);
    std::uniform_real_distribution<double> radius(30, 60), distance(-15, 15);
    int made = 0;
    for (int round = 0; round < 400; ++round) {
        TPointList outline;
        for (int i = 0; i < 12; ++i) {
            const double angle = -i * std::numbers::pi / 6, r = radius(random);
            outline.AddPoint(5500000 + r * std::cos(angle), 7500000 + r * std::sin(angle));
        }
        const double d = distance(random);
        const auto parallel = OffsetPolyline(outline, true, d);
        if (!parallel) continue;
        ++made;
        EXPECT_EQ(Area(*parallel) < outline.Area(), d > 0);
        for (std::size_t i = 0; i < parallel->size(); ++i) {
            const TCadPoint3D &a = (*parallel)[i], &b = (*parallel)[(i + 1) % parallel->size()];
            double least = 1000;
            for (double share = 0; share <= 1; share += 0.05) {
                const TCadPoint3D p{std::lerp(a.X, b.X, share), std::lerp(a.Y, b.Y, share)};
                least = std::min(least, GetHorizontalClosestProjectedPoint(outline, p, true)->DistanceFromRef);
                EXPECT_EQ(outline.IsPointInPolygon(p), d > 0);
            }
            EXPECT_GE(least, std::abs(d) - 1e-3);
        }
    }
    EXPECT_GT(made, 200);
}
