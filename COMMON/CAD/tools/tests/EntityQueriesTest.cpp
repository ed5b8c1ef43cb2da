#include "COMMON/CAD/tools/EntityQueries.h"

#include <gtest/gtest.h>

#include <random>

#include "COMMON/CAD/tools/DuplicateEntities.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/CAD/tools/EntityLabels.h"
#include "COMMON/CAD/tools/tests/Drawing.h"

using namespace cad;
using namespace cad::test;

TEST(EntityQueries, FindByPartOfAHandleAndReadTexts) {
    const auto symbol = Named(u"2B"_qs, Symbol(u"GOSP"_qs, {}));
    symbol->GetAttributes()->AddText(u"12"_qs, {}, 1)->Set_Handle(u"3C_a"_qs);
    const auto entities = Entities({Complex({Named(u"3C_b"_qs, Point({}))}), symbol, Named(u"3C"_qs, Point({}))});
    EXPECT_EQ(FindEntityByHandlePart(*entities, u"C"_qs)->Get_Handle(), u"3C_a");
    EXPECT_EQ(FindEntityByHandlePart(*entities, u"c"_qs), nullptr);
    EXPECT_EQ(FindEntityByHandlePart(*entities, {}), nullptr);
    EXPECT_EQ(GetTextOfEntityByHandle(*entities, u"3C_a"_qs), u"12");
    EXPECT_EQ(GetTextOfEntityByHandle(*entities, u"3C"_qs), QString());
}

TEST(EntityQueries, ListLayersInTheOrderOfTheirUse) {
    const auto on = [](const QString& layer, auto entity) {
        entity->Set_LayerName(layer);
        return entity;
    };
    const auto symbol = on(u"SU"_qs, Symbol(u"GOSP"_qs, {}));
    symbol->GetAttributes()->AddText(u"12"_qs, {}, 1)->Set_LayerName(u"SU_opis"_qs);
    const auto text = on(u"egb"_qs, Text(u"m"_qs, {}));
    text->Set_Leader(on(u"odnosnik"_qs, Line({})));
    const auto entities = Entities({on(u"EGB"_qs, Point({})), symbol, text, on(u"SU"_qs, Point({}))});
    EXPECT_EQ(CollectLayerNames(*entities).join(u' ').toStdString(), "EGB SU SU_opis odnosnik");
    EXPECT_EQ(FilterEntitiesByLayer(u"SU"_qs, *entities)->Count(), 2);

    const auto document = CmDocument::Create();
    document->SetActiveLayer(u"EGB"_qs);
    EXPECT_EQ(LayerNamesText(*document->Get_Layers()), u"0\r\nEGB");
}

TEST(EntityQueries, TakeTheNearestFreeText) {
    const auto far = Text(u"19 m"_qs, {19, 0}, 2), near = Text(u"linked"_qs, {1, 0}, 2);
    near->Set_XDataString(u"LINK=1F"_qs);
    const auto small = Text(u"small"_qs, {18, 0}, 1);
    const auto entities = Entities({far, near, small});
    const auto find = [&](double x, double height) {
        const auto text = FindNearestFreeText(*entities, u""_qs, x, 0, height);
        return text ? text->Get_TextString().toStdString() : "";
    };
    EXPECT_EQ(find(0, 0), "small");
    EXPECT_EQ(find(-1.5, 0), "small");
    EXPECT_EQ(find(-2, 0), "") << "20 m is too far";
    EXPECT_EQ(find(4, 2), "19 m");
    EXPECT_EQ(find(3, 2), "") << "8 times the height";
    EXPECT_EQ(FindNearestFreeText(*entities, u"EGB"_qs, 0, 0, 0), nullptr);
}

TEST(EntityQueries, KnowWhereADrawingIs) {
    EXPECT_EQ(GetFirstReferencePoint(*Entities({})), std::nullopt);
    EXPECT_EQ(GetFirstReferencePoint(*Entities({Point({}), std::make_shared<CmEntity>()})), std::nullopt);
    const auto nested = Complex({Complex({Line({{3, 4}, {5, 6}})})});
    EXPECT_EQ(GetFirstReferencePoint(*Entities({Point({1, 1}), nested, Point({}), Point({2, 2})})), (TCadPoint3D{2, 2}))
        << "the middle one was never placed: the last one then";
    EXPECT_EQ(GetFirstReferencePoint(*Entities({Point({1, 1}), nested})), (TCadPoint3D{3, 4}));
}

// The search over a prepared drawing must agree with the selection of the document.
TEST(Nearby, IsWhatASelectionFinds) {
    std::mt19937 random(3);
    const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    const auto document = CmDocument::Create();
    const auto space = document->Get_ModelSpace();
    for (int i = 0; i < 300; ++i) {
        const auto place = [&] { return TCadPoint3D{between(0, 100), between(0, 100)}; };
        space->AddPoint(place());
        space->AddText(u"opis"_qs, place(), 2)->Set_Visible(i % 5 > 0);
        space->AddPolyline(std::array{place(), place()});
        const auto symbol = space->InsertBlock(place(), u"none"_qs, 1, 1, 1, 0);
        symbol->GetAttributes()->AddText(u"12"_qs, place(), 1);  // far from its symbol
    }
    const NearbyEntities nearby(*space);
    int found = 0;
    for (int i = 0; i < 300; ++i) {
        const double x = between(0, 100), y = between(0, 100), half = between(0, 3);
        const auto expected = FindClosestEntityInSquare(*document, true, true, x, y, half, true);
        EXPECT_EQ(nearby.FindClosest({x - half, y - half}, {x + half, y + half}), expected);
        found += expected != nullptr;

        const auto symbol = FindClosestEntityInSquare(*document, false, false, x, y, half, true);
        EXPECT_EQ(nearby.FindClosest({x - half, y - half}, {x + half, y + half},
                                     [](const ICadModelEntity& entity) { return entity.Get_EntityType() == kSymbol; }),
                  symbol);
    }
    EXPECT_GT(found, 100);
    EXPECT_LT(found, 300);
    EXPECT_TRUE(document->Get_SelectionSets()->IsEmpty());
}

TEST(EntityIndex, AnswersAsAWalkOfTheDrawingDoes) {
    std::mt19937 random(7);
    const auto any = [&] { return double(random() % 2000) / 10; };
    const auto entities = Entities({});
    for (int i = 0; i < 150; ++i) {
        const QString handle = u"PL.1_id_%1_v%2"_qs.arg(i).arg(i % 2);
        entities->AddObject(Named(handle, Square(any(), any(), 20), u"ot:idIIP=(ot:lokalnyId=%1)"_qs.arg(i / 2)));
        const auto text = Named({}, Text(u"m"_qs, {any(), any()}, 1 + i % 2), i % 3 ? QString() : u"LINK="_qs + handle);
        text->Set_LayerName(i % 5 ? u"opis"_qs : u"OPIS"_qs);
        entities->AddObject(text);
    }
    const EntityIndex index(*entities);
    for (int i = 0; i < 150; ++i) {
        const auto area = entities->Item(2 * i);
        EXPECT_EQ(index.FindEntityLabels(*area, u"opis"_qs), FindEntityLabels(*area, *entities, u"opis"_qs, false));
        EXPECT_EQ(index.FindByLocalId(QString::number(i / 2)).at(i % 2), area);
        for (const QString& part : {u"_id_%1_"_qs.arg(2 * i), u"_%1_v0"_qs.arg(i), QString::number(i)})
            EXPECT_EQ(index.FindEntityByHandlePart(part), FindEntityByHandlePart(*entities, part));
        const double x = any(), y = any();
        EXPECT_EQ(index.FindNearestFreeText(u"Opis"_qs, x, y, i % 3),
                  FindNearestFreeText(*entities, u"Opis"_qs, x, y, i % 3));
    }
    entities->Item(1)->Set_XDataString({});
    EXPECT_TRUE(index.FindLinkedTexts(entities->Item(0)->Get_Handle()).empty());
}

TEST(ManyEntities, LeaveAtOnceAndAreFoundNoMore) {
    const auto entities = Entities(
        {Named(u"A"_qs, Point({})), Named(u"B"_qs, Complex({Named(u"b"_qs, Point({}))})), Named(u"C"_qs, Point({}))});
    const auto inner = FindEntityByHandle(*entities, u"b"_qs, true);
    ASSERT_TRUE(inner);
    EXPECT_EQ(entities->RemoveIf([](const ICadModelEntity& e) { return e.Get_Handle() == u"B"; }), 1);
    EXPECT_EQ(Handles(*entities), "A C");
    EXPECT_EQ(FindEntityByHandle(*entities, u"b"_qs, true), nullptr);
    EXPECT_EQ(FindEntityByHandle(*entities, u"C"_qs, true), entities->Item(1));
}

TEST(ManyEntities, AFarOneStopsNoSearch) {
    for (const double far : {1e13, 1e20, double(INFINITY), double(NAN)}) {
        const auto entities = Entities({Point({far, 5}), Point({1, 2}), Point({1, 2}), Line({{far, far}, {0, 0}})});
        EXPECT_GE(FindDuplicateEntities(*entities, {})->Count(), 1) << far;
        EXPECT_EQ(NearbyEntities(*entities).FindClosest({0.9, 1.9}, {1.1, 2.1}), entities->Item(1)) << far;
    }
}

TEST(ManyEntities, AreSelectedByAPolygonAsEachOfThemSays) {
    const auto document = CmDocument::Create();
    for (int i = 0; i < 400; ++i) document->Get_ModelSpace()->AddObject(Square(i % 20 * 5.1, i / 20 * 5.1, 3));
    const TCadPoint3DArray polygon{{1, 1}, {90, 1}, {90, 30}, {30, 31}, {31, 90}, {1, 90}};
    const auto set = As<ICadModelSelectionSet>(document->Get_SelectionSets()->Add(u"set"_qs));
    set->SelectByPolygon(kWindowPolygon, polygon);
    for (const Ref<ICadModelEntity>& entity : *document->Get_ModelSpace())
        EXPECT_EQ(set->IndexOf(*entity) >= 0, entity->IsInsidePolygon(polygon));
}

TEST(NegativeScale, TurnsArcsAndTextsByHalf) {
    const auto arc = ArcOf({}, 1, 0, std::numbers::pi / 2);
    arc->ScaleEntity({}, -1);
    EXPECT_NEAR(arc->Get_MidPoint().X, -std::sqrt(0.5), 1e-12);
    EXPECT_NEAR(arc->Get_MidPoint().Y, -std::sqrt(0.5), 1e-12);
    const auto text = Text(u"m"_qs, {1, 2});
    text->ScaleEntity({}, -2);
    EXPECT_DOUBLE_EQ(text->Get_Rotation(), std::numbers::pi);
}
