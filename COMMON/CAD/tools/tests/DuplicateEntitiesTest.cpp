#include "COMMON/CAD/tools/DuplicateEntities.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "COMMON/CAD/tools/tests/Drawing.h"

using namespace cad;
using namespace cad::test;

TEST(SameGeometry, ComparesWhatIsDrawn) {
    const double kPi = std::numbers::pi;
    const auto withHole = [](double x) {
        const auto square = Square(0, 0, 10);
        square->Interiors()->AddCircle({x, 5}, 1);
        return square;
    };
    const TCadPoint3DArray round{{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}, notQuite{{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    const struct {
        const char* name;
        Ref<CmEntity> a, b;
        bool isSame;
    } cases[] = {
        {"the other way", Line({{0, 0}, {1, 0}, {2, 5}}), Line({{2, 5}, {1, 0}, {0, 0.00005}}), true},
        {"too far", Line({{0, 0}, {1, 0}}), Line({{0, 0}, {1, 0.0002}}), false},
        {"at another height", Line({{0, 0}, {1, 0}}), Line({{0, 0}, {1, 0, 1}}), false},
        {"an arc and its chord", Polyarc({{0, 0, 0.1}, {10, 0}}), Line({{0, 0}, {10, 0}}), false},
        {"a straight polyarc", Polyarc({{0, 0}, {10, 0}}), Line({{0, 0}, {10, 0}}), true},
        {"an arc the other way", Polyarc({{0, 0, 0.1}, {10, 0}, {20, 0}}), Polyarc({{20, 0}, {10, 0, -0.1}, {0, 0}}),
         true},
        {"on the chord's other side", Polyarc({{0, 0, 0.1}, {10, 0}}), Polyarc({{0, 0, -0.1}, {10, 0}}), false},
        {"closed by arcs, the other way", Polyarc({{0, 0, 0.1}, {9, 0, 0}, {5, 5, -0.3}}, true),
         Polyarc({{5, 5, 0}, {9, 0, -0.1}, {0, 0, 0.3}}, true), true},
        {"another closing arc", Polyarc({{0, 0}, {9, 0}, {5, 5, -0.3}}, true), Polyarc({{0, 0}, {9, 0}, {5, 5}}, true),
         false},
        {"closed, and once round", Square(0, 0, 1), Line(round), true},
        {"closed, and not all round", Square(0, 0, 1), Line(notQuite), false},
        {"the same hole", withHole(5), withHole(5), true},
        {"another hole", withHole(5), withHole(6), false},
        {"no hole", withHole(5), Square(0, 0, 10), false},
        {"circles", Circle({5, 5}, 1), Circle({5, 5}, 1.00005), true},
        {"circle and arc", Circle({5, 5}, 1), ArcOf({5, 5}, 1, 0, 2 * kPi), false},
        {"arcs on both sides of zero", ArcOf({}, 5, 1e-6, 1), ArcOf({}, 5, 2 * kPi - 1e-6, 1), true},
        {"a shorter arc", ArcOf({}, 5, 0, 1), ArcOf({}, 5, 0, 1.001), false},
        {"a complex entity of one member", Complex({Circle({}, 1)}), Circle({}, 1), true},
        {"of two", Complex({Circle({}, 1), Point({})}), Circle({}, 1), false},
        {"ellipses", std::make_shared<CmEllipseEntity>(), std::make_shared<CmEllipseEntity>(), false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(SameEntityGeometry(*c.a, *c.b), c.isSame) << c.name;
        EXPECT_EQ(SameEntityGeometry(*c.b, *c.a), c.isSame) << c.name;
    }
}

TEST(Duplicates, AreAlikeAsTheRulesSay) {
    const auto changed = [](const QString& handle, auto&& change) {
        const auto symbol = Named(handle, Symbol(u"DRZEWO"_qs, {5, 5}));
        change(*symbol);
        return symbol;
    };
    const auto entities = Entities({
        changed(u"first"_qs, [](auto&) {}),
        changed(u"layer"_qs, [](auto& s) { s.Set_LayerName(u"SU"_qs); }),
        changed(u"color"_qs, [](auto& s) { s.Set_Color(3); }),
        changed(u"weight"_qs, [](auto& s) { s.Set_Lineweight(25); }),
        changed(u"linetype"_qs, [](auto& s) { s.Set_Linetype(u"DASHED"_qs); }),
        changed(u"scale"_qs, [](auto& s) { s.Set_XScale(2); }),
        changed(u"block"_qs, [](auto& s) { s.Set_Name(u"KRZEW"_qs); }),
        Named(u"point"_qs, Point({5, 5})),
    });
    const struct {
        DuplicateRules rules;
        const char* found;
    } cases[] = {
        {{}, "layer color weight linetype scale"},
        {{.SameLayer = true}, "color weight linetype scale"},
        {{.SameColor = true}, "layer weight linetype scale"},
        {{.SameLineweight = true}, "layer color linetype scale"},
        {{.SameLinetype = true}, "layer color weight scale"},
        {{.SameScale = true}, "layer color weight linetype"},
    };
    for (const auto& c : cases) EXPECT_EQ(Handles(*FindDuplicateEntities(*entities, c.rules)), c.found);
    EXPECT_EQ(entities->Item(1)->Get_Owner(), entities) << "they stay in their drawing";
}

TEST(Duplicates, LeaveOneOfEachStyle) {
    std::vector<Ref<CmEntity>> lines;
    for (const QString& style : {u"DASHED"_qs, u"ByLayer"_qs, u"DOTTED"_qs}) {
        lines.push_back(Named(style, Line({{0, 0}, {5, 5}}, false)));
        lines.back()->Set_Linetype(style);
    }
    EXPECT_EQ(Handles(*FindDuplicateEntities(*Entities(lines), {.SameLinetype = true})), "ByLayer");
}

// Compared with a search over all pairs, in places so close that the cells of any table cut between them.
TEST(Duplicates, AreThoseThatComparingAllPairsFinds) {
    std::mt19937 random(5);
    const auto pick = [&](int n) { return int(random() % n); };
    for (int round = 0; round < 30; ++round) {
        std::vector<Ref<CmEntity>> items;
        for (int i = 0; i < 120; ++i) {
            const auto place = [&] { return TCadPoint3D{7.5e6 + pick(3) * 0.5 + pick(4) * 4e-5, 5.5e6 + pick(2)}; };
            const auto one = place(), two = place();
            Ref<CmEntity> item = Point(one);
            if (pick(4) == 0) item = Line({one, two, {7.5e6, 5.5e6}}, pick(2));
            if (pick(4) == 0)
                item = Polyarc({{one.X, one.Y, double(pick(2))}, {two.X, two.Y, double(pick(2))}}, pick(2));
            if (pick(4) == 0) item = Complex({Circle(one, 1 + pick(2))});
            items.push_back(Named(QString::number(i), item));
        }
        const auto entities = Entities(items);
        QStringList expected;
        for (int i = 0; i < entities->Count(); ++i)
            for (int k = i + 1; k < entities->Count(); ++k)
                if (items[i]->Get_EntityType() == items[k]->Get_EntityType() &&
                    SameEntityGeometry(*items[i], *items[k]) && !expected.contains(QString::number(i)) &&
                    !expected.contains(QString::number(k)))
                    expected.append(QString::number(k));
        EXPECT_EQ(Handles(*FindDuplicateEntities(*entities, {})), expected.join(u' ').toStdString());
    }
}
