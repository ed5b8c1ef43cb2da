#include "COMMON/CAD/tools/EntityKinds.h"

#include <gtest/gtest.h>

#include <random>

#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/tests/Drawing.h"

using namespace cad;
using namespace cad::test;

TEST(EntityTests, TellShapesApart) {
    const auto ring = Line({{0, 0}, {1, 0}, {0.00001, 0}});
    const auto spline = Line({{0, 0}, {1, 0}});
    spline->Set_PolyType(2);
    const struct {
        const char* name;
        Ref<CmEntity> entity;
        bool isClosed, isClosedByItself, isStraight, isLinear;
        const char* type;
    } cases[] = {
        {"circle", Circle({}, 1), true, true, false, true, "Circle"},
        {"arc", ArcOf({}, 1, 0, 1), false, false, false, true, "Arc"},
        {"square", Square(0, 0, 1), true, true, true, true, "Shape"},
        {"line that comes back", ring, true, false, true, true, "Line"},
        {"two vertices at one place", Line({{1, 1}, {1, 1}}), false, false, true, true, "Line"},
        {"spline", spline, false, false, true, true, "Spline"},
        {"straight polyarc", Polyarc({{0, 0}, {1, 0}}), false, false, true, true, "Line"},
        {"polyarc", Polyarc({{0, 0, 1}, {1, 0}}, true), true, true, false, true, "Shape"},
        {"ellipse", std::make_shared<CmEllipseEntity>(), false, false, false, false, "Unknown"},
        {"text", Text(u"a"_qs, {}), false, false, false, false, "Text"},
        {"complex", Complex({}), false, false, false, false, "Complex"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(IsClosedShape(*c.entity), c.isClosed) << c.name;
        EXPECT_EQ(IsClosedShapeEx(*c.entity, false), c.isClosedByItself) << c.name;
        EXPECT_EQ(IsStraightPolyline(*c.entity), c.isStraight) << c.name;
        EXPECT_EQ(IsLinearEntity(*c.entity), c.isLinear) << c.name;
        EXPECT_EQ(EntityTypeName(*c.entity).toStdString(), c.type) << c.name;
    }
    EXPECT_TRUE(IsComplexOfPolylines(*Complex({})));
    EXPECT_FALSE(IsComplexOfPolylines(*Complex({ring, Circle({}, 1)})));
    EXPECT_TRUE(IsComplexOfClosedShapes(*Complex({ring, Circle({}, 1)}), true));
    EXPECT_FALSE(IsComplexOfClosedShapes(*Complex({ring, Circle({}, 1)}), false));
    EXPECT_FALSE(IsComplexOfPolylines(*ring));

    EXPECT_TRUE(HasZeroInsertionPoint(*Point({0, 0, 5})));
    EXPECT_TRUE(HasZeroInsertionPoint(*std::make_shared<CmEntity>()));
    EXPECT_FALSE(HasZeroInsertionPoint(*Circle({}, 1)));
}

TEST(EntityTests, FindPointsInAreasButNotInTheirHoles) {
    const auto area = Polyarc({{0, 0, 1}, {10, 0}, {10, 10}, {0, 10}}, true);  // a half circle below
    area->Interiors()->AddCircle({5, 5}, 2);
    area->Interiors()->AddPolyline(std::array<TCadPoint3D, 3>{{{1, 1}, {2, 1}, {1, 2}}});
    const auto all = Complex({area, Circle({30, 0}, 1)});
    const struct {
        double x, y;
        bool isInside;
    } cases[] = {{9, 9, true},      {5, -4, true}, {0.5, -4, false}, {5, 6, false},
                 {1.2, 1.2, false}, {30, 1, true}, {30, 1.1, false}};
    for (const auto& c : cases) EXPECT_EQ(IsPointInsideEntity(*all, c.x, c.y), c.isInside) << c.x << ' ' << c.y;
    EXPECT_FALSE(IsPointInsideEntity(*Text(u"a"_qs, {}), 0, 0));
}

TEST(EntityTests, FindPointsOnLines) {
    const auto line = Line({{0, 0}, {0, 0}, {10, 0}, {10, 10}});
    const auto arc = Polyarc({{0, 0, 1}, {10, 0}});
    const struct {
        const char* name;
        const ICadModelPolylineEntity& line;
        double x, y;
        bool isNear;
    } cases[] = {
        {"just beyond the end", *line, 10, 10.05, true},
        {"farther", *line, 10, 10.2, false},
        {"beside", *line, 5, -0.09, true},
        {"where it is not closed", *line, 5, 5, false},
        {"on the arc", *arc, 5, -5, true},
        {"on its chord", *arc, 5, 0, false},
    };
    for (const auto& c : cases) EXPECT_EQ(IsPointNearPolyline(c.line, c.x, c.y, 0.1), c.isNear) << c.name;
    line->Set_Closed(true);
    EXPECT_TRUE(IsPointNearPolyline(*line, 5, 5, 0.1));
    EXPECT_TRUE(PolylineHasVertexAt(*line, 10, 10));
    EXPECT_FALSE(PolylineHasVertexAt(*line, 10, 10.0001));
}

// Every chord's middle must be as near to the curve as asked, and the areas and lengths must come out.
TEST(Curves, AreFollowedCloselyByTheirChords) {
    const auto ellipse = std::make_shared<CmEllipseEntity>();
    ellipse->Set_InsertionPoint({100, 200, 5});
    ellipse->Set_MajorRadius(50);
    ellipse->Set_MinorRadius(20);
    ellipse->Set_Rotation(0.7);
    const auto part = std::static_pointer_cast<CmEllipseEntity>(As<CmEllipseEntity>(ellipse->Copy()));
    part->Set_StartAngle(1);
    part->Set_SweepAngle(2);
    const double kPi = std::numbers::pi;
    const struct {
        const char* name;
        Ref<CmEntity> entity;
        bool isClosed;
        double area;
    } cases[] = {
        {"circle", Circle({0, 0, 7}, 10), true, kPi * 100},
        {"arc", ArcOf({0, 0}, 10, 1, -2), false, 0},
        {"polyarc", Polyarc({{0, 0, 1}, {10, 0, 0}, {10, 10}, {0, 10}}, true), true, 100 + kPi * 12.5},
        {"closed by an arc", Polyarc({{0, 0}, {10, 0}, {10, 10}, {0, 10, 1}}, true), true, 100 + kPi * 12.5},
        {"ellipse", ellipse, true, kPi * 1000},
        {"part of an ellipse", part, false, 0},
    };
    for (const auto& c : cases) {
        c.entity->Set_LayerName(u"EGB"_qs);
        const auto line = EntityToPolylineApprox(*c.entity, 0.1);
        ASSERT_TRUE(line) << c.name;
        EXPECT_EQ(line->Get_Closed(), c.isClosed) << c.name;
        EXPECT_EQ(line->Get_LayerName(), u"EGB") << c.name;
        if (c.isClosed) {
            EXPECT_NEAR(std::abs(line->Area()), c.area, 0.1 * line->Length()) << c.name;
        }
        const auto fine = TracePoints(*c.entity, 1e-4);
        const Edges edges(line->Coordinates(), line->Get_Closed());
        for (int i = 0; i < edges.Count(); ++i) {
            const TCadPoint3D middle = MidPoint(edges.Start(i), edges.End(i));
            const auto nearest = TPointListTools::GetHorizontalClosestProjectedPoint(fine, middle, c.isClosed);
            EXPECT_LE(nearest->DistanceFromRef, 0.1001) << c.name << i;
        }
    }
    const auto partial = EntityToPolylineApprox(*part, 0.1);
    EXPECT_TRUE(SameCadPoint3D(partial->Coordinates().FirstPoint(), part->Get_StartPoint()));
    EXPECT_TRUE(SameCadPoint3D(partial->Coordinates().LastPoint(), part->Get_EndPoint()));
    for (const Ref<CmEntity>& none : {Ref<CmEntity>(Square(0, 0, 1)), Ref<CmEntity>(Polyarc({{0, 0}, {1, 0}, {1, 1}})),
                                      Ref<CmEntity>(Text(u"a"_qs, {}))})
        EXPECT_EQ(EntityToPolylineApprox(*none, 0.1), nullptr);
}
