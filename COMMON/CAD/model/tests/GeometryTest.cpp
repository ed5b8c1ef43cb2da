#include <gtest/gtest.h>

#include <random>

#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/model/ComplexEntity.h"
#include "COMMON/CAD/model/PolyarcOffset.h"
#include "COMMON/CAD/model/SymbolEntity.h"
#include "COMMON/CAD/model/TextEntity.h"
#include "COMMON/CAD/model/VertexEntities.h"

using namespace cad;

namespace {

constexpr double kPi = std::numbers::pi;

// A figure and, computed apart from it, points that follow its line closely.
struct Figure {
    const char* name;
    Ref<CmEntity> Entity;
    TCadPoint3DArray Points;
};

class Figures {
public:
    std::vector<Figure> Some() { return {Circle(), Arc(), Ellipse(), Polyline(), Polyarc()}; }

    double Between(double low, double high) { return std::uniform_real_distribution(low, high)(fRandom); }
    TCadPoint3D Point() { return {Between(-10, 10), Between(-10, 10), Between(100, 110)}; }

private:
    static constexpr int kSteps = 4000;

    template <class Curve>
    static TCadPoint3DArray Trace(Curve&& at) {
        TCadPoint3DArray points;
        for (int i = 0; i <= kSteps; ++i) points.push_back(at(double(i) / kSteps));
        return points;
    }

    Figure Circle() {
        const auto circle = std::make_shared<CmCircleEntity>();
        const TCadPoint3D center = Point();
        const double radius = Between(0.1, 8);
        circle->Set_InsertionPoint(center);
        circle->Set_Radius(radius);
        return {"circle", circle, Trace([&](double t) { return PolarDelta(2 * kPi * t, radius).Add(center); })};
    }

    Figure Arc() {
        const auto arc = std::make_shared<CmArcEntity>();
        const TCadPoint3D center = Point();
        const double radius = Between(0.1, 8), start = Between(0, 6), sweep = Between(-6, 6);
        arc->Set_InsertionPoint(center);
        arc->Set_Radius(radius);
        arc->Set_StartAngle(start);
        arc->Set_SweepAngle(sweep);
        return {"arc", arc, Trace([&](double t) { return PolarDelta(start + sweep * t, radius).Add(center); })};
    }

    // By its definition: the sum of the distances to the two foci.
    Figure Ellipse() {
        const auto ellipse = std::make_shared<CmEllipseEntity>();
        const TCadPoint3D center = Point();
        const double minor = Between(0.1, 4), major = minor + Between(0, 4), azimuth = Between(0, 6);
        ellipse->Set_InsertionPoint(center);
        ellipse->Set_MajorRadius(major);
        ellipse->Set_MinorRadius(minor);
        ellipse->Set_Rotation(azimuth);
        const double toFocus = std::sqrt(major * major - minor * minor);
        return {"ellipse", ellipse, Trace([&](double t) {
                    const double angle = 2 * kPi * t, cosine = std::cos(angle - (kPi / 2 - azimuth));
                    const double distance = minor * minor / (major - toFocus * cosine);  // from the far focus
                    const TCadPoint3D focus = PolarDelta(kPi / 2 - azimuth, -toFocus).Add(center);
                    return PolarDelta(angle, distance).Add(focus);
                })};
    }

    Figure Polyline() {
        const auto polyline = std::make_shared<CmPolylineEntity>();
        TCadPoint3DArray points;
        for (int i = 0; i < 5; ++i) polyline->AppendVertex(points.emplace_back(Point()));
        polyline->Set_Closed(Between(0, 1) < 0.5);
        if (polyline->Get_Closed()) points.push_back(points.front());
        return {"polyline", polyline, points};
    }

    Figure Polyarc() {
        const auto polyarc = std::make_shared<CmPolyarcEntity>();
        TCadPoint3DArray vertices, points;
        for (int i = 0; i < 5; ++i) vertices.push_back(Point());
        polyarc->Set_Closed(Between(0, 1) < 0.5);
        for (int i = 0; i < 5; ++i) {
            const TCadPoint3D &a = vertices[i], &b = vertices[(i + 1) % 5];
            const double bulge = Between(0, 1) < 0.3 ? 0 : Between(-1.5, 1.5);
            polyarc->AddVertexB(a.X, a.Y, a.Z, bulge);
            if (i == 4 && !polyarc->Get_Closed()) break;
            const auto segment = BulgeArcToPolyline(a, b, bulge, 1e-5);
            points.insert(points.end(), segment.begin(), segment.end());
        }
        return {"polyarc", polyarc, points};
    }

    std::mt19937 fRandom{7};
};

void ExpectBox(const CmEntity& entity, const TCadPoint3DArray& points, const char* name) {
    const auto box = entity.GetBoundingBox();
    const auto [min, max] = TPointListTools::GetBoundingBox(points);
    ASSERT_TRUE(box) << name;
    EXPECT_TRUE(box->Min.EqualsWithin(min, 1e-3) && box->Max.EqualsWithin(max, 1e-3))
        << name << ": " << box->Min.X << ' ' << box->Min.Y << ' ' << box->Max.X << ' ' << box->Max.Y << " but " << min.X
        << ' ' << min.Y << ' ' << max.X << ' ' << max.Y;
}

}  // namespace

// Each check goes along the traced points; a box, a crossing or a place that is off shows at once.
TEST(Geometry, AgreesWithTracedLinesAlsoAfterMovingTurningAndScaling) {
    Figures figures;
    for (int round = 0; round < 60; ++round)
        for (auto& [name, entity, points] : figures.Some()) {
            ExpectBox(*entity, points, name);
            const TCadPoint3D base = figures.Point(), shift = figures.Point();
            const double angle = figures.Between(-7, 7), factor = figures.Between(0.2, 3);
            entity->Rotate(base, angle);
            entity->ScaleEntity(base, factor);
            entity->Move(shift);
            for (TCadPoint3D& p : points) p.RotateAbout(base, angle).ScaleAbout(base, factor).Add(shift);
            ExpectBox(*entity, points, name);
            ExpectBox(static_cast<const CmEntity&>(*As<CmEntity>(entity->Copy())), points, name);

            const TCadPoint3D min = TCadPoint3D(points.front()).Add(figures.Point()),
                              max = TCadPoint3D(min).AddXYZ(figures.Between(0, 20), figures.Between(0, 20), 0);
            const bool isPolyline = entity->Get_EntityType() == kPolyline || entity->Get_EntityType() == kPolyarc;
            const bool crosses = TPointListTools::IsIntersectRect(points, min.X, min.Y, max.X, max.Y, false);
            EXPECT_EQ(entity->IsCrossingRect(min, max), crosses || (!isPolyline && entity->IsInsideRect(min, max)))
                << name << round;

            const TCadPoint3DArray triangle{min, max, figures.Point()};
            EXPECT_EQ(entity->IsIntersectPolyline(triangle, true),
                      TPointListTools::PolylinesIntersect(points, triangle, false, true))
                << name << round;
            EXPECT_EQ(entity->IsInsidePolygon(triangle), IsLineInsidePolygon(triangle, points, false)) << name << round;

            if (entity->Get_EntityType() == kEllipse) continue;  // its place is its centre
            const TCadPoint3D p = figures.Point();
            const auto traced = TPointListTools::GetHorizontalClosestProjectedPoint(points, p, false);
            EXPECT_NEAR(entity->GetClosestPoint(p)->DistanceHorizontal(p), traced->DistanceFromRef, 1e-4) << name;
            if (const auto polyarc = As<ICadModelPolyarcEntity>(Ref<CmEntity>(entity))) {
                const auto closest = polyarc->GetClosestPointEx(p);
                EXPECT_NEAR(closest->DistanceFromBegin, traced->DistanceFromBegin, 0.05) << round;
                EXPECT_NEAR(closest->Point.Z, traced->Point.Z, 0.01) << round;
                if (!polyarc->Get_Closed())
                    EXPECT_NEAR(polyarc->Length(), TPointListTools::LengthHorizontal(points, false), 0.01);
                else
                    EXPECT_NEAR(polyarc->Area(), TPointListTools::Area(points), 0.01);
            }
        }
}

TEST(Polyarc, HasTheAreaOfItsArcs) {
    const struct {
        const char* name;
        std::vector<std::array<double, 3>> vertices;  // x, y, bulge; counter-clockwise
        double area, length;
    } cases[] = {
        {"square with a half circle outside", {{0, 0, 1}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}}, 4 + kPi / 2, kPi + 4},
        {"square with a half circle inside", {{0, 0, -1}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}}, 4 - kPi / 2, kPi + 4},
        {"its first vertex repeated", {{0, 0, 1}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 1}}, 4 + kPi / 2, kPi + 6},
        {"circle of two arcs", {{-1, 0, 1}, {1, 0, 1}}, kPi, kPi},
        {"one arc", {{0, 0, 1}, {2, 0, 0}}, kPi / 2, kPi},
    };
    for (const auto& c : cases) {
        CmPolyarcEntity polyarc;
        for (const auto& [x, y, bulge] : c.vertices) polyarc.AddVertexB(5.5e6 + x, 7.5e6 + y, 0, bulge);
        EXPECT_NEAR(polyarc.Area(), -c.area, 1e-6) << c.name;
        EXPECT_NEAR(polyarc.Length(), c.length, 1e-6) << c.name;
    }
}

// A smooth convex outline grows by its length times the distance, and by a circle of that radius.
TEST(Polyarc, IsOffsetAtTheSameDistanceEverywhere) {
    const double quarter = std::tan(kPi / 8);
    const std::vector<BulgeVertex> rounded{{{1, 0}}, {{5, 0}, quarter}, {{6, 1}}, {{6, 3}, quarter},
                                           {{5, 4}}, {{1, 4}, quarter}, {{0, 3}}, {{0, 1}, quarter}};
    const std::vector<BulgeVertex> halfRound{{{0, 0}}, {{4, 0}, 0.3}, {{4, 4}, -0.2}, {{0, 4}}};
    const std::vector<BulgeVertex> hollow{{{34.81, 0}, -0.34}, {{-10.48, 18.15}}, {{-22.22, -38.48}, -0.18}};
    const struct {
        const char* name;
        std::vector<BulgeVertex> line;
        bool isClosed, isSmooth;
        double distance;
        bool isPossible;
    } cases[] = {
        {"outside", rounded, true, true, 0.7, true},
        {"inside", rounded, true, true, -0.7, true},
        {"inside, farther than its corners allow", rounded, true, true, -1.2, false},
        {"open", rounded, false, false, 0.7, true},
        {"with corners, outside", halfRound, true, false, 0.3, true},
        {"with corners, inside", halfRound, true, false, -0.3, true},
        {"inside, where its arcs would cross", hollow, true, false, -2.17, false},
        {"circle", {{{-1, 0}, 1}, {{1, 0}, 1}}, true, true, 2, true},
        {"circle, through its centre", {{{-1, 0}, 1}, {{1, 0}, 1}}, true, true, -2, false},
    };
    for (const auto& c : cases) {
        CmPolyarcEntity source;
        for (const auto& [p, bulge] : c.line) source.AddVertexB(p.X, p.Y, p.Z, bulge);
        source.Set_Closed(c.isClosed);
        const auto parallel = As<ICadModelPolyarcEntity>(source.Offset(c.distance));
        ASSERT_EQ(parallel != nullptr, c.isPossible) << c.name;
        if (!parallel) continue;
        if (c.isSmooth) {
            CmPolyarcEntity whole;  // its length with the closing segment
            for (const auto& [p, bulge] : c.line) whole.AddVertexB(p.X, p.Y, p.Z, bulge);
            whole.AppendVertex(c.line[0].Point);
            EXPECT_NEAR(-parallel->Area(), -source.Area() + whole.Length() * c.distance + kPi * c.distance * c.distance,
                        1e-9)
                << c.name;
        }
        for (int i = 0; i < source.CoordinatesCount() - 1; ++i) {
            const TCadPoint3D &a = source.Get_Vertex(i), &b = source.Get_Vertex(i + 1);
            const double bulge = source.GetBulge(i);
            const TCadPoint3D middle = BulgeArcMidPoint(a, b, bulge);
            EXPECT_NEAR(parallel->GetClosestPoint(middle)->DistanceHorizontal(middle), std::abs(c.distance), 1e-9)
                << c.name << i;
        }
    }
}

TEST(Polyarc, KeepsItsBulgesWithTheirVertices) {
    CmPolyarcEntity polyarc;
    polyarc.AppendVertex(0, 0, 0);
    polyarc.AddVertexB(1, 0, 0, 0.5);
    polyarc.InsertVertex(0, -1, 0, 0);
    const auto bulges = [&] {
        std::vector<double> all;
        for (int i = 0; i < polyarc.CoordinatesCount(); ++i) all.push_back(polyarc.GetBulge(i));
        return all;
    };
    EXPECT_EQ(bulges(), (std::vector<double>{0, 0, 0.5}));
    polyarc.DeleteVertex(0);
    EXPECT_EQ(bulges(), (std::vector<double>{0, 0.5}));
    polyarc.Coordinates().DeletePoint(1);
    polyarc.AppendVertex(2, 0, 0);
    EXPECT_EQ(bulges(), (std::vector<double>{0, 0})) << "the bulge went with its vertex";
    EXPECT_THROW(polyarc.GetBulge(2), std::out_of_range);
    EXPECT_THROW(polyarc.SetBulge(-1, 1), std::out_of_range);
}

TEST(Polyline, TakesItsHolesAlong) {
    const auto outline = std::make_shared<CmPolylineEntity>();
    outline->Interiors()->AddCircle({1, 1}, 0.5);
    outline->Move(TCadPoint3D{10, 0, 0});
    const auto copy = As<ICadModelPolylineEntity>(outline->Copy());
    outline->Move(TCadPoint3D{10, 0, 0});
    EXPECT_EQ(copy->Interiors()->GetBoundingBox(), (Box3D{{10.5, 0.5, 0}, {11.5, 1.5, 0}}));
    EXPECT_EQ(outline->Interiors()->GetBoundingBox(), (Box3D{{20.5, 0.5, 0}, {21.5, 1.5, 0}}));
}

TEST(Entity, IsCopiedWithoutItsPlaceInTheDrawing) {
    const auto entities = std::make_shared<CmEntities>();
    const Ref<ICadModelEntity> originals[] = {
        std::make_shared<CmEntity>(),         std::make_shared<CmInsertionPointEntity>(),
        std::make_shared<CmPolylineEntity>(), std::make_shared<CmPolyarcEntity>(),
        std::make_shared<CmCircleEntity>(),   std::make_shared<CmArcEntity>(),
        std::make_shared<CmEllipseEntity>(),  std::make_shared<CmTextEntity>(),
        std::make_shared<CmSymbolEntity>(),   std::make_shared<CmComplexEntity>()};
    for (const auto& original : originals) {
        entities->AddObject(original);
        original->Set_Handle(u"1F"_qs);
        original->Set_XDataString(u"KOD=BUBD"_qs);
        original->Set_LayerName(u"EGB"_qs);
        original->Set_DisplayColor(Rgb(1, 2, 3));
        original->Set_Selected(true);
        original->Set_Visible(false);
        const auto copy = original->Copy();
        EXPECT_EQ(copy->Get_EntityType(), original->Get_EntityType());
        EXPECT_EQ(copy->Get_XDataString(), u"KOD=BUBD");
        EXPECT_EQ(copy->Get_LayerName(), u"EGB");
        EXPECT_EQ(copy->Get_DisplayColor(), Rgb(1, 2, 3));
        EXPECT_EQ(copy->Get_Color(), kDirectColor);
        EXPECT_TRUE(copy->Get_Selected() && copy->Get_Visible());
        EXPECT_TRUE(copy->Get_Handle().isEmpty());
        EXPECT_EQ(copy->Get_Owner(), nullptr);
    }
    EXPECT_THROW(originals[4]->CopyGeometryFromEntity(*originals[2]), std::bad_cast);
}

TEST(Entity, HasABoxOnlyWhereItWasPlaced) {
    CmInsertionPointEntity point;
    EXPECT_FALSE(point.GetBoundingBox());
    point.Move({}, {1, 0, 0});
    EXPECT_EQ(point.GetBoundingBox(), (Box3D{{1, 0, 0}, {1, 0, 0}}));
    EXPECT_FALSE(CmPolyarcEntity().GetBoundingBox());
    EXPECT_FALSE(CmComplexEntity().GetBoundingBox());
    EXPECT_FALSE(CmEntity().GetBoundingBox());
}

TEST(Text, StandsByItsAlignment) {
    const struct {
        int alignment;
        TCadPoint3D bottomLeft;
    } cases[] = {{12, {0, 0}}, {0, {0, -0.48}}, {2, {-6, -0.48}}, {7, {-3, -2.4}}, {10, {-3, -1.2}}, {99, {-3, -1.2}}};
    for (const auto& c : cases) {
        CmTextEntity text;
        text.Set_TextString(u"DROG"_qs);
        text.Set_Height(2);
        text.Set_Alignment(c.alignment);
        const TextBox box = text.GetTextBox();
        EXPECT_TRUE(SameCadPoint3D(box.BottomLeft, c.bottomLeft)) << c.alignment;
        EXPECT_TRUE(SameCadPoint3D(box.TopRight, TCadPoint3D(c.bottomLeft).AddXYZ(6, 2.4, 0))) << c.alignment;

        // Its box turns and grows with it.
        text.Rotate({}, kPi / 2);
        text.ScaleEntity({}, 2);
        EXPECT_TRUE(SameCadPoint3D(text.GetTextBox().BottomLeft, {-2 * c.bottomLeft.Y, 2 * c.bottomLeft.X}));
        EXPECT_TRUE(
            SameCadPoint3D(text.GetTextBox().TopRight, {-2 * (c.bottomLeft.Y + 2.4), 2 * (c.bottomLeft.X + 6)}));
        EXPECT_EQ(text.Get_Height(), 4);
    }
}

TEST(Text, DescribesTheEndOfItsLeader) {
    CmTextEntity text;
    text.Set_InsertionPoint({1, 1, 0});
    const auto leader = std::make_shared<CmPolylineEntity>();
    text.Set_Leader(leader);
    leader->AppendVertex(1, 1, 0);
    leader->AppendVertex(2, 2, 0);
    EXPECT_EQ(text.GetDestinationPoint(), (TCadPoint3D{1, 1, 0}));
    leader->AppendVertex(3, 2, 0);
    EXPECT_EQ(text.GetDestinationPoint(), (TCadPoint3D{3, 2, 0}));
}
