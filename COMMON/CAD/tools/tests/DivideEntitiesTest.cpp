#include "COMMON/CAD/tools/DivideEntities.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/tests/Drawing.h"

using namespace cad;
using namespace cad::test;

namespace {

double AreaOf(const Ref<ICadModelEntity>& entity) {
    const auto rings = TraceRings(*entity, 0.1);
    double area = std::abs(TPointListTools::Area(rings.front()));
    for (std::size_t i = 1; i < rings.size(); ++i) area -= std::abs(TPointListTools::Area(rings[i]));
    return area;
}

double LengthOf(const Ref<ICadModelEntity>& entity) {
    return TPointListTools::LengthHorizontal(TracePoints(*entity, 0.1), IsClosedCurve(*entity));
}

// Notes each piece: "*" for the whole entity, then its side.
class Notes : public TEntitiesDivideInsideOutside::ICallback {
public:
    Notes(const Ref<CmEntities>& sources, const Ref<ICadModelPolylineEntity>& buffer)
        : fSources(sources), fBuffer(buffer) {}
    Ref<ICadModelEntities> GetSourceEntities() override { return fSources; }
    Ref<ICadModelPolylineEntity> GetBuffer() override { return fBuffer; }
    Ref<ICadModelEntities> GetResult() override { return nullptr; }
    void EntityClassified(const Ref<ICadModelEntity>& entity, const Ref<ICadModelEntity>& piece, bool inside) override {
        const bool isWhole = piece == entity;
        Sides += isWhole ? (inside ? "*in " : "*out ") : inside ? "in " : "out ";
        Area[inside] += AreaOf(piece);
        Length[inside] += LengthOf(piece);
        Pieces.push_back(piece);
    }

    std::string Sides;
    double Area[2]{}, Length[2]{};  // outside and inside
    std::vector<Ref<ICadModelEntity>> Pieces;

private:
    Ref<CmEntities> fSources;
    Ref<ICadModelPolylineEntity> fBuffer;
};

Ref<Notes> Divide(const Ref<CmEntity>& entity, const Ref<ICadModelPolylineEntity>& buffer) {
    const auto notes = std::make_shared<Notes>(Entities({entity}), buffer);
    TEntitiesDivideInsideOutside::Run(notes);
    return notes;
}

}  // namespace

TEST(Division, SortsLinesByTheirRuns) {
    const auto buffer = Square(0, 0, 10);
    buffer->Interiors()->AddObject(Square(4, 4, 2));
    const struct {
        const char* name;
        Ref<CmEntity> line;
        const char* sides;
        double inside;
    } cases[] = {
        {"in", Line({{-5, 1}, {5, 1}}), "out in ", 5},
        {"through, to the right", Line({{-5, 1}, {15, 1}}), "out in out ", 10},
        {"through, to the left", Line({{15, 1}, {-5, 1}}), "out in out ", 10},
        {"through the hole", Line({{5, -1}, {5, 11}}), "out in out in out ", 8},
        {"through two corners", Line({{-1, -1}, {11, 11}}), "out in out in out ", 8 * std::numbers::sqrt2},
        {"touching a corner", Line({{-5, 5}, {5, -5}}), "*out ", 0},
        {"touching from inside", Line({{1, 1}, {0, 2}, {1, 3}}), "*in ", 2 * std::numbers::sqrt2},
        {"along an edge", Line({{-5, 10}, {5, 10}}), "out in ", 5},
        {"from an edge inwards", Line({{0, 1}, {1, 1}}), "*in ", 1},
        {"from an edge outwards", Line({{0, 1}, {-1, 1}}), "*out ", 0},
        {"a wall standing on the edge", Line({{-1, 1}, {0, 1}, {0, 1, 5}, {2, 1}}), "out in ", 2},
        {"far away", Line({{50, 1}, {60, 1}}), "*out ", 0},
        {"a single vertex", Line({{1, 1}}), "*in ", 0},
        {"there and back", Line({{5, 1}, {15, 1}}, true), "in out in ", 10},
        {"half a circle", ArcOf({0, 1}, 0.5, std::numbers::pi / 2, -std::numbers::pi), "*in ", 0.5 * std::numbers::pi},
        {"nothing", Line({}), "", 0},
        {"a text", Text(u"a"_qs, {1, 1}), "", 0},
    };
    for (const auto& c : cases) {
        const auto notes = Divide(c.line, buffer);
        EXPECT_EQ(notes->Sides, c.sides) << c.name;
        EXPECT_NEAR(notes->Length[true], c.inside, 0.02) << c.name;
    }
    EXPECT_EQ(buffer->CoordinatesCount(), 4) << "the buffer stays as it was";
}

TEST(Division, CutsAreasAndTheirHoles) {
    const auto withHole = [](double x, double y, double side) {
        const auto square = Square(0, 0, 10);
        square->Interiors()->AddObject(Square(x, y, side));
        return square;
    };
    const struct {
        const char* name;
        Ref<CmEntity> area;
        Ref<CmPolylineEntity> buffer;
        const char* sides;
        double inside, outside;
    } cases[] = {
        {"inside", Square(1, 1, 2), Square(0, 0, 10), "*in ", 4, 0},
        {"outside", Square(11, 1, 2), Square(0, 0, 10), "*out ", 0, 4},
        {"half", Square(9, 1, 2), Square(0, 0, 10), "in out ", 2, 2},
        {"beside", Square(10, 1, 2), Square(0, 0, 10), "*out ", 0, 4},
        {"in a corner", Square(0, 0, 2), Square(0, 0, 10), "*in ", 4, 0},
        {"the same", Square(0, 0, 10), Square(0, 0, 10), "*in ", 100, 0},
        {"around the buffer", Square(0, 0, 10), Square(4, 4, 2), "in out ", 4, 96},
        {"around it with a hole there", withHole(3, 3, 4), Square(4, 4, 2), "*out ", 0, 84},
        {"around it with a hole across", withHole(3, 3, 2), Square(4, 4, 2), "in out ", 3, 93},
        {"in the buffer's hole", Square(4, 4, 1), withHole(3, 3, 4), "*out ", 0, 1},
        {"around the buffer's hole", Square(2, 2, 6), withHole(3, 3, 4), "in out ", 20, 16},
        {"a circle", Circle({10, 5}, 3), Square(0, 0, 10), "in out ", 4.5 * std::numbers::pi, 4.5 * std::numbers::pi},
        {"comes back to its beginning", Line({{9, 1}, {11, 1}, {11, 3}, {9, 3}, {9, 1}}), Square(0, 0, 10), "in out ",
         2, 2},
        {"crosses itself", Line({{8, 1}, {12, 5}, {12, 1}, {8, 5}}, true), Square(0, 0, 10), "in out ", 4, 4},
        {"has no area", Line({{8, 1}, {12, 1}, {9, 1}}, true), Square(0, 0, 10), "in out in ", 0, 0},
    };
    for (const auto& c : cases) {
        const auto notes = Divide(c.area, c.buffer);
        std::string sides = notes->Sides;
        if (sides == "out in ") sides = "in out ";  // their order means nothing
        EXPECT_EQ(sides, c.sides) << c.name;
        if (notes->Pieces.size() == 1) continue;
        EXPECT_NEAR(notes->Area[true], c.inside, 0.4) << c.name;
        EXPECT_NEAR(notes->Area[false], c.outside, 0.4) << c.name;
    }
}

TEST(Division, KeepsHeightsAttributesAndHandles) {
    const auto area = Named(u"1F"_qs, Line({{5, 1, 100}, {15, 1, 200}, {15, 9, 200}, {5, 9, 100}}, true), u"KOD=A"_qs);
    area->Set_LayerName(u"EGB"_qs);
    const auto line = Line({{5, 5, 100}, {15, 5, 200}});
    for (const Ref<CmEntity>& entity : {Ref<CmEntity>(area), Ref<CmEntity>(line)}) {
        const auto notes = Divide(entity, Square(0, 0, 10));
        ASSERT_EQ(notes->Pieces.size(), 2u);
        for (const auto& piece : notes->Pieces) {
            EXPECT_EQ(piece->Get_Handle() + piece->Get_XDataString() + piece->Get_LayerName(),
                      entity->Get_Handle() + entity->Get_XDataString() + entity->Get_LayerName());
            for (const TCadPoint3D& p : As<ICadModelPolylineEntity>(piece)->Coordinates())
                EXPECT_NEAR(p.Z, 50 + p.X * 10, 1e-6);
        }
    }
}

TEST(Division, CollectsTheSideAskedFor) {
    const auto buffer = Named(u"B"_qs, Square(0, 0, 10));
    const auto entities = Entities(
        {Square(1, 1, 1), Named(u"out"_qs, Square(20, 1, 1)), buffer, Named(u"in"_qs, Line({{1, 1}, {2, 2}}))});
    EXPECT_EQ(DropEntitiesByPolygon(entities, buffer, false, true)->Count(), 2);
    EXPECT_EQ(entities->Count(), 4);
    const auto outside = DropEntitiesByPolygon(entities, buffer, true, false);
    EXPECT_EQ(Handles(*outside), "out");
    EXPECT_EQ(entities->Count(), 3);
    EXPECT_EQ(outside->Item(0)->Get_Owner(), entities);

    const auto nameless = Square(0, 0, 10);
    EXPECT_EQ(DropEntitiesByPolygon(entities, nameless, true, true)->Count(), 2)
        << "entities without a handle count too";
}

// Random stars are divided by each other. The pieces must make up the whole, and the share inside must be that of
// points thrown at random.
TEST(Division, AddsUpForRandomFigures) {
    std::mt19937 random(21);
    const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    const auto star = [&](double x, double y, double size) {
        const auto line = std::make_shared<CmPolylineEntity>();
        for (int i = 0; i < 9; ++i)
            line->AppendVertex(TCadPoint3D{size * between(0.3, 1), 0}
                                   .RotateAboutOrigin(i * 2 * std::numbers::pi / 9)
                                   .AddXYZ(7.5e6 + x, 5.5e6 + y, 0));
        line->Set_Closed(true);
        return line;
    };
    for (int round = 0; round < 150; ++round) {
        const auto buffer = star(0, 0, 10), area = star(between(-9, 9), between(-9, 9), 10);
        if (round % 2) {
            const TCadPoint3D middle = TPointListTools::CenterOfMass(area->Coordinates());
            area->Interiors()->AddObject(star(middle.X - 7.5e6, middle.Y - 5.5e6, 2));
        }
        const auto notes = Divide(area, buffer);
        EXPECT_NEAR(notes->Area[true] + notes->Area[false], AreaOf(area), 0.005) << round;

        int hits = 0;
        constexpr int kThrows = 4000;
        const auto rings = TraceRings(*area, 0.1);
        for (int i = 0; i < kThrows; ++i) {
            const TCadPoint3D p{7.5e6 + between(-10, 10), 5.5e6 + between(-10, 10)};
            const bool isInHole = rings.size() > 1 && PointInPolygon(rings[1], p);
            hits += buffer->Coordinates().IsPointInPolygon(p) && PointInPolygon(rings[0], p) && !isInHole;
        }
        EXPECT_NEAR(notes->Area[true], 400.0 * hits / kThrows, 15) << round;

        area->Interiors()->Clear();
        area->Set_Closed(false);
        const auto runs = Divide(area, buffer);
        EXPECT_NEAR(runs->Length[true] + runs->Length[false], area->Length(), 1e-6) << round;
    }
}

// Figures on a grid share edges and corners all the time. What lies inside is counted by cells and by short steps.
TEST(Division, IsRightWhereEdgesCoincide) {
    std::mt19937 random(33);
    const auto pick = [&](int low, int high) { return low + int(random() % (high - low + 1)); };
    struct Cells {  // a rectangle with a hole
        int X1, Y1, X2, Y2, HoleX1, HoleY1, HoleX2, HoleY2;

        bool Has(double x, double y) const {
            const bool isInHole = x > HoleX1 && x < HoleX2 && y > HoleY1 && y < HoleY2;
            return x >= X1 && x <= X2 && y >= Y1 && y <= Y2 && !isInHole;
        }
        Ref<CmPolylineEntity> Entity() const {
            const auto ring = [](double x1, double y1, double x2, double y2) {
                return Line({{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}}, true);
            };
            const auto area = ring(X1, Y1, X2, Y2);
            if (HoleX1 < HoleX2 && HoleY1 < HoleY2) area->Interiors()->AddObject(ring(HoleX1, HoleY1, HoleX2, HoleY2));
            return area;
        }
    };
    const auto cells = [&] {
        const int x1 = pick(0, 4), y1 = pick(0, 4), x2 = pick(x1 + 1, 8), y2 = pick(y1 + 1, 8);
        const int holeX1 = pick(x1, x2), holeY1 = pick(y1, y2);
        return Cells{x1, y1, x2, y2, holeX1, holeY1, pick(holeX1, x2), pick(holeY1, y2)};
    };
    for (int round = 0; round < 400; ++round) {
        const Cells one = cells(), two = cells();
        int inside = 0, all = 0;
        for (double x = 0.5; x < 8; ++x)
            for (double y = 0.5; y < 8; ++y) {
                all += one.Has(x, y);
                inside += one.Has(x, y) && two.Has(x, y);
            }
        if (all == 0) continue;
        const auto notes = Divide(one.Entity(), two.Entity());
        EXPECT_NEAR(notes->Area[true], inside, 1e-3) << round;
        EXPECT_NEAR(notes->Area[false], all - inside, 1e-3) << round;

        TCadPoint3DArray way;
        for (int i = 0; i < 5; ++i) way.push_back({double(pick(0, 8)), double(pick(0, 8))});
        if (way.front() == way.back()) continue;  // an area
        constexpr int kSteps = 2000;
        double length = 0;
        for (std::size_t i = 1; i < way.size(); ++i)
            for (int k = 0; k < kSteps; ++k) {
                const double share = (k + 0.5) / kSteps;
                const double x = std::lerp(way[i - 1].X, way[i].X, share), y = std::lerp(way[i - 1].Y, way[i].Y, share);
                length += two.Has(x, y) ? way[i - 1].DistanceHorizontal(way[i]) / kSteps : 0;
            }
        EXPECT_NEAR(Divide(Line(way), two.Entity())->Length[true], length, 0.05) << round;
    }
}
