#include "COMMON/CAD/tools/Complexes.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "COMMON/CAD/tools/tests/Drawing.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

using namespace cad;
using namespace cad::test;

namespace {

std::string PointsOf(const Ref<ICadModelEntity>& entity) {
    const auto line = As<ICadModelPolylineEntity>(entity);
    const auto polyarc = As<ICadModelPolyarcEntity>(entity);
    QStringList points;
    for (int i = 0; line && i < line->CoordinatesCount(); ++i) {
        const TCadPoint3D p = line->Get_Vertex(i);
        points.append(misc::FloatToStrRoundedInv(p.X, 0) + u',' + misc::FloatToStrRoundedInv(p.Y, 0));
        if (polyarc && polyarc->GetBulge(i) != 0) points.back() += u'~' + QString::number(polyarc->GetBulge(i), 'g', 3);
    }
    return points.join(u' ').toStdString();
}

}  // namespace

TEST(ComplexToOne, JoinsItsMembersEndToEnd) {
    const double kQuarter = std::numbers::pi / 2;  // of a circle: a bulge of 0.414
    const struct {
        const char* name;
        Ref<CmEntity> complex;
        const char* result;
    } cases[] = {
        {"the second turned round", Complex({Line({{0, 0}, {1, 0}}), Line({{2, 0}, {1, 0}})}), "0,0 1,0 2,0"},
        {"before the first", Complex({Line({{1, 0}, {2, 0}}), Line({{1, 0}, {0, 0}}), Line({{-1, 0}, {0, 0}})}),
         "-1,0 0,0 1,0 2,0"},
        {"in any order",
         Complex({Line({{0, 0}, {1, 0}}), Line({{3, 0}, {4, 0}}), Line({{3, 0}, {2, 0}}), Line({{1, 0}, {2, 0}})}),
         "0,0 1,0 2,0 3,0 4,0"},
        {"both begin at its end", Complex({Line({{0, 0}, {1, 0}}), Line({{1, 0}, {2, 0}}), Line({{1, 0}, {0, 0}})}),
         "1,0 0,0 1,0 2,0"},
        {"apart", Complex({Line({{0, 0}, {1, 0}}), Line({{1.001, 0}, {2, 0}})}), ""},
        {"at another height", Complex({Line({{0, 0}, {1, 0}}), Line({{1, 0, 5}, {2, 0}})}), ""},
        {"an arc", Complex({Line({{-9, 0}, {1, 0}}), ArcOf({}, 1, 0, kQuarter)}), "-9,0 1,0~0.414 0,1"},
        {"an arc turned round", Complex({Line({{9, 0}, {1, 0}}), ArcOf({}, 1, -kQuarter, kQuarter)}),
         "9,0 1,0~-0.414 0,-1"},
        {"an arc turned round before it", Complex({Polyarc({{1, 0, 0.5}, {9, 0}}), ArcOf({}, 1, 0, -kQuarter)}),
         "0,-1~0.414 1,0~0.5 9,0"},
        {"a full circle", Complex({ArcOf({}, 1, 0, 4 * kQuarter), Line({{1, 0}, {2, 0}})}), "1,0~1 -1,0~1 1,0 2,0"},
        {"a closed line", Complex({Square(0, 0, 1), Line({{0, 0}, {-1, 0}})}), ""},
        {"a point", Complex({Line({{0, 0}, {1, 0}}), Point({1, 0})}), ""},
        {"a line without vertices", Complex({Line({{0, 0}, {1, 0}}), Line({})}), ""},
        {"symbols", Complex({Symbol({}, {1, 1}), Symbol({}, {2, 1}), Symbol({}, {1, 1})}), "1,1 2,1 1,1"},
        {"symbols with a name", Complex({Symbol({}, {1, 1}), Symbol(u"GOSP"_qs, {2, 1})}), ""},
        {"nothing", Complex({}), ""},
        {"a straight polyarc", Polyarc({{0, 0}, {1, 0}}), "0,0 1,0"},
        {"a polyline", Line({{0, 0}, {1, 0}}), ""},
    };
    for (const auto& c : cases) EXPECT_EQ(PointsOf(ComplexEntityToPolyarc(c.complex, true)), c.result) << c.name;

    EXPECT_EQ(ComplexEntityToPolyarc(Complex({Symbol({}, {1, 1}), Symbol({}, {2, 1})}), false), nullptr);
    const auto text = Text(u"a"_qs, {});
    const auto complex = Complex({text});
    EXPECT_EQ(ComplexEntityToPolyarc(complex, false), text);
    EXPECT_TRUE(complex->Get_Members()->IsEmpty());

    const auto straight = Named(u"1F"_qs, Polyarc({{0, 0}, {9, 0}, {9, 9}}, true), u"KOD=BUBD"_qs);
    straight->Interiors()->AddCircle({6, 2}, 1);
    const auto polyline = As<ICadModelPolylineEntity>(ComplexEntityToPolyarc(straight, false));
    EXPECT_EQ(polyline->Get_EntityType(), kPolyline);
    EXPECT_TRUE(polyline->Get_Closed());
    EXPECT_EQ(polyline->Interiors()->Count(), 1);
    EXPECT_EQ(polyline->Get_Handle() + polyline->Get_XDataString(), u"1FKOD=BUBD");
}

// A winding line is cut into links, which are shuffled and turned round: it must come out whole.
TEST(ComplexToOne, MendsALineInPieces) {
    std::mt19937 random(9);
    for (int round = 0; round < 20; ++round) {
        std::vector<Corner> corners;
        for (int i = 0; i < 60; ++i)
            corners.push_back({i * 1.0, double(random() % 100), (int(random() % 5) - 2) * 0.3});
        const double length = Polyarc(corners)->Length();
        std::vector<Ref<CmEntity>> links;
        for (int i = 0; i + 1 < 60;) {
            const int end = std::min(59, i + 1 + int(random() % 4));
            std::vector<Corner> link(corners.begin() + i, corners.begin() + end + 1);
            if (random() % 2) {
                std::ranges::reverse(link);
                for (std::size_t k = 0; k + 1 < link.size(); ++k) link[k].Bulge = -link[k + 1].Bulge;
            }
            links.push_back(Polyarc(link));
            i = end;
        }
        std::ranges::shuffle(links, random);
        const auto whole = As<ICadModelPolyarcEntity>(ComplexEntityToPolyarc(Complex(links), false));
        ASSERT_TRUE(whole);
        EXPECT_EQ(whole->CoordinatesCount(), 60);
        EXPECT_NEAR(whole->Length(), length, 1e-6);
    }
}

TEST(Grouping, JoinsWhatIsLinked) {
    const auto outline = Named(u"1F"_qs, Square(0, 0, 9), u"KOD=OTKS;poczatekGorySkarpy=1 1;koniecGorySkarpy=2 2"_qs);
    outline->Set_LayerName(u"SKARPA"_qs);
    const auto next = [](const QString& handle, const QString& from, const QString& to) {
        return Named(handle, Line({{1, 1}, {2, 2}}),
                     u"LINK=1F;poczatekGoryKolejnejSkarpy=%1;koniecGoryKolejnejSkarpy=%2"_qs.arg(from, to));
    };
    const auto entities = Entities({
        next(u"a"_qs, u"3 3"_qs, u"4 4"_qs),
        outline,
        Named(u"text"_qs, Text(u"a"_qs, {}), u"LINK=1F"_qs),
        next(u"b"_qs, u"5 5"_qs, u"6 6"_qs),
        Named(u"self"_qs, Point({}), u"LINK=self"_qs),
        Named(u"lost"_qs, Point({}), u"LINK=2A"_qs),
        Named(u""_qs, Point({}), u"LINK="_qs),
        Named(u"c"_qs, Point({}), u"LINK=1F;poczatekGorySkarpy=7 7;koniecGorySkarpy=8 8"_qs),
    });
    GroupLinkedEntitiesIntoComplexes(entities);
    EXPECT_EQ(Handles(*entities), "1F text self lost ");
    const auto complex = As<ICadModelComplexEntity>(entities->Item(0));
    ASSERT_TRUE(complex);
    EXPECT_EQ(Handles(*complex->Get_Members()), "1F a b c");
    EXPECT_EQ(complex->Get_LayerName(), u"SKARPA");
    EXPECT_EQ(complex->Get_Owner(), entities);
    EXPECT_TRUE(outline->Get_XDataString().isEmpty());
    const QString attributes = complex->Get_XDataString();
    EXPECT_EQ(misc::GetXDataValue(attributes, u"poczatekGorySkarpy"), u"1 1|7 7");
    EXPECT_EQ(misc::GetXDataValue(attributes, u"koniecGoryKolejnejSkarpy"), u"6 6|4 4") << "of all that joined";
}

TEST(Grouping, AndFlatteningGiveBackTheSameEntities) {
    const auto entities = Entities({Named(u"1F"_qs, Point({1, 1}), u"KOD=A"_qs)});
    for (int i = 0; i < 5; ++i) entities->AddObject(Named(QString::number(i), Point({2.0 + i, 0}), u"LINK=1F"_qs));
    GroupLinkedEntitiesIntoComplexes(entities);
    ASSERT_EQ(entities->Count(), 1);
    FlattenComplexEntities(entities);
    EXPECT_EQ(Handles(*entities), "1F cplx_0_1 cplx_0_2 cplx_0_3 cplx_0_4 cplx_0_5");
    EXPECT_EQ(entities->Item(0)->Get_XDataString(), u"KOD=A");
    EXPECT_EQ(entities->Item(5)->Get_XDataString(), u"LINK=1F");
    EXPECT_EQ(entities->Item(5)->Get_Owner(), entities);
}

TEST(Flattening, LeavesNeitherComplexEntitiesNorHoles) {
    const auto area = [](const QString& handle) {
        const auto square = Named(handle, Square(0, 0, 9), u"KOD=BUBD"_qs);
        square->Set_LayerName(u"EGB"_qs);
        square->Interiors()->AddCircle({3, 3}, 1);
        square->Interiors()->AddCircle({6, 6}, 1);
        return square;
    };
    const auto complex = Named(u"2A"_qs, Complex({area(u"x"_qs), Complex({Point({}), Point({})})}), u"KOD=KTUL"_qs);
    complex->Set_LayerName(u"KT"_qs);
    const auto entities = Entities({area(u"1F"_qs), Point({}), Complex({}), complex});
    FlattenComplexEntities(entities);
    EXPECT_EQ(Handles(*entities), "1F cplx_0_1 cplx_0_2  2A cplx_3_1 cplx_3_2 cplx_3_3 cplx_3_4");
    EXPECT_EQ(entities->Item(0)->Get_XDataString(), u"KOD=BUBD");
    EXPECT_EQ(entities->Item(2)->Get_LayerName(), u"EGB");
    EXPECT_EQ(entities->Item(4)->Get_XDataString(), u"KOD=KTUL");
    EXPECT_EQ(entities->Item(7)->Get_XDataString(), u"LINK=2A");
    EXPECT_EQ(entities->Item(7)->Get_LayerName(), u"EGB") << "as the first part";
    EXPECT_TRUE(As<ICadModelPolylineEntity>(entities->Item(4))->Interiors()->IsEmpty());
}

TEST(Holes, AreTheClosedLinesInsideAnother) {
    const auto one = Named(u"1F"_qs, Complex({Square(0, 0, 9), Square(1, 1, 2), Polyarc({{5, 5, 1}, {6, 5, 1}}, true)}),
                           u"KOD=BUBD"_qs);
    const auto two = Named(u"2A"_qs, Complex({Square(0, 0, 9), Square(8, 1, 2), Line({{1, 1}, {2, 2}})}));
    const auto entities = Entities({one, two});
    ComplexToPolygonWithInteriors(entities);
    const auto area = As<ICadModelPolylineEntity>(entities->Item(0));
    ASSERT_TRUE(area);
    EXPECT_EQ(area->Interiors()->Count(), 2);
    EXPECT_EQ(area->Get_Handle() + area->Get_XDataString(), u"1FKOD=BUBD");
    EXPECT_EQ(area->Get_Owner(), entities);
    EXPECT_EQ(entities->Item(1), two);
    EXPECT_EQ(two->Get_Members()->Count(), 3);
}
