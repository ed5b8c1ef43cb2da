#include "COMMON/CAD/tools/EntityQueries.h"

#include <gtest/gtest.h>

#include <random>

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
