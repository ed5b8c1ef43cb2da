#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "COMMON/CAD/tools/BulkEdits.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "COMMON/CAD/tools/EntityLabels.h"
#include "COMMON/CAD/tools/SplitPolyline.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/CAD/tools/tests/Drawing.h"

using namespace cad;
using namespace cad::test;

namespace {
constexpr double kPi = std::numbers::pi;
}

TEST(Split, GivesBothPartsThePointOnTheLine) {
    const auto line = Named(u"1F"_qs, Line({{0, 0, 10}, {10, 0, 20}, {10, 10, 30}}), u"KOD=A"_qs);
    line->Set_LayerName(u"EGB"_qs);
    const auto parts = SplitPolylineAtPoint(*line, {4, 3, 99});
    ASSERT_TRUE(parts);
    EXPECT_EQ(TCadPoint3DArray(parts->Part1->Coordinates().begin(), parts->Part1->Coordinates().end()),
              (TCadPoint3DArray{{0, 0, 10}, {4, 0, 14}}));
    EXPECT_EQ(TCadPoint3DArray(parts->Part2->Coordinates().begin(), parts->Part2->Coordinates().end()),
              (TCadPoint3DArray{{4, 0, 14}, {10, 0, 20}, {10, 10, 30}}));
    EXPECT_EQ(parts->Part2->Get_XDataString() + parts->Part2->Get_LayerName(), u"KOD=AEGB");
    EXPECT_TRUE(parts->Part2->Get_Handle().isEmpty());

    const auto atCorner = SplitPolylineAtPoint(*line, {9.9995, 0});
    EXPECT_EQ(atCorner->Part1->Coordinates().LastPoint(), (TCadPoint3D{10, 0, 20}));
    EXPECT_EQ(atCorner->Part2->CoordinatesCount(), 2);

    EXPECT_FALSE(SplitPolylineAtPoint(*line, {0.0005, 0}));
    EXPECT_FALSE(SplitPolylineAtPoint(*line, {10, 12}));
    EXPECT_FALSE(SplitPolylineAtPoint(*Line({{1, 1}}), {}));
    EXPECT_FALSE(SplitPolylineAtPoint(*Polyarc({{0, 0, 1}, {9, 0}}), {4, 0})) << "its arcs would be lost";
}

// Whatever is split keeps its length; a closed line split twice falls into two parts that make up its area.
TEST(Split, KeepsLengthsAndAreas) {
    std::mt19937 random(11);
    const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    for (int round = 0; round < 200; ++round) {
        const auto ring = std::make_shared<CmPolylineEntity>();
        for (int i = 0; i < 8; ++i)
            ring->AppendVertex(TCadPoint3D{5, 0}.RotateAboutOrigin(i * kPi / 4).ScaleBy(between(0.5, 2)));
        ring->Set_Closed(true);
        const double length = TPointListTools::LengthHorizontal(ring->Coordinates(), true);
        const auto open = SplitPolylineAtPoint(*ring, {between(-9, 9), between(-9, 9)});
        ASSERT_TRUE(open && !open->Part2);
        EXPECT_FALSE(open->Part1->Get_Closed());
        EXPECT_NEAR(open->Part1->Length(), length, 1e-9);
        const auto halves = SplitPolylineAtPoint(*open->Part1, {between(-9, 9), between(-9, 9)});
        if (!halves) continue;
        EXPECT_NEAR(halves->Part1->Length() + halves->Part2->Length(), length, 1e-9);
        EXPECT_NEAR(halves->Part1->Area() + halves->Part2->Area(), ring->Area(), 1e-9);
    }
}

TEST(Handles, ComeBackInTheOrderInWhichTheyWereTaken) {
    const auto leader = [](const QString& handle) { return Named(handle, Line({{0, 0}, {1, 1}})); };
    const auto symbol = Named(u"symbol"_qs, Symbol(u"GOSP"_qs, {}));
    for (const QString& value : {u"12"_qs, u""_qs, u"14"_qs}) {
        const auto text = symbol->GetAttributes()->AddText(value, {}, 1);
        text->Set_Handle(u"attribute"_qs + value);
        if (value == u"12") text->Set_Leader(leader(u"leader12"_qs));
    }
    const auto text = Named(u"text"_qs, Text(u"a"_qs, {}));
    text->Set_Leader(leader(u"leader"_qs));
    const auto complex = Named(
        u"complex"_qs, Complex({Named(u"m0"_qs, Point({})), Named(u"m1"_qs, Point({})), Named(u"m2"_qs, Point({}))}));
    const auto entities = Entities({symbol, text, complex});
    EXPECT_EQ(CollectEntityHandles(*entities).join(u' ').toStdString(),
              "symbol attribute12 attribute14 leader12 text leader complex m1 m2");

    QStringList handles;
    for (int i = 1; i <= 9; ++i) handles.append(QString::number(i));
    EXPECT_TRUE(AssignEntityHandles(*entities, handles));
    EXPECT_EQ(CollectEntityHandles(*entities), handles);
    EXPECT_EQ(complex->Get_Members()->Item(0)->Get_Handle(), u"7");
    EXPECT_FALSE(AssignEntityHandles(*entities, {u"A"_qs, u"B"_qs}));
    EXPECT_EQ(CollectEntityHandles(*entities).join(u' ').toStdString(), "A B 3 4 5 6 7 8 9");
    EXPECT_FALSE(AssignEntityHandles(*entities, handles + handles));
}

TEST(Labels, AreFoundByTheirLinkOrInsideAnArea) {
    const auto area = Named(u"1F"_qs, Square(0, 0, 10));
    const auto inside = Text(u"inside"_qs, {5, 5}), linked = Text(u"linked"_qs, {50, 50});
    inside->Set_LayerName(u"EGB_opis"_qs);
    linked->Set_XDataString(u"AT=NR;LINK=1F"_qs);
    const auto entities = Entities({area, inside, linked});
    entities->SelectAll();
    const auto find = [&](const QString& layer) {
        std::string found;
        for (const auto& text : FindEntityLabels(*area, *entities, layer, true))
            found += text->Get_TextString().toStdString();
        return found;
    };
    EXPECT_EQ(find(u"EGB_opis"_qs), "linked");
    EXPECT_TRUE(linked->Get_Selected() && !inside->Get_Selected() && !area->Get_Selected());
    linked->Set_XDataString({});
    EXPECT_EQ(find(u"EGB_opis"_qs), "inside");
    EXPECT_EQ(find({}), "");
    area->Set_Handle({});
    EXPECT_EQ(find({}), "") << "texts without a link belong to nobody";
}

TEST(Labels, StandWhereTheirEntityIsBestRead) {
    const auto document = CmDocument::Create();
    document->SetActiveLayer(u"OPIS"_qs);
    const auto space = document->Get_ModelSpace();
    const struct {
        const char* name;
        Ref<CmEntity> entity;
        int alignment;
        TCadPoint3D place;
        double rotation;
        int code;
    } cases[] = {
        {"area", Square(0, 0, 10), -1, {5, 5}, 0, 10},
        {"line to the east", Line({{0, 0, 7}, {10, 0, 7}}), -1, {5, 0}, 0, 10},
        {"line to the west", Line({{10, 0}, {0, 0}}), 13, {5, 0}, 0, 13},
        {"line uphill to the left", Line({{0, 0}, {-10, 10}}), -1, {-5, 5}, kPi * 7 / 4, 10},
        {"line of arcs", Polyarc({{-5, 0, 1}, {5, 0}}), -1, {0, -5}, 0, 10},
        {"arc", ArcOf({}, 5, 0, kPi), -1, {0, 5}, 0, 10},
        {"large circle", Circle({1, 1, 3}, 10), -1, {1, 1}, 0, 10},
        {"small circle", Circle({1, 1}, 1), -1, {1.8, 1.8}, 0, 0},
        {"point", Point({1, 1, 3}), -1, {2, 1}, 0, 0},
        {"point, to its left", Point({1, 1}), 11, {0, 1}, 0, 11},
        {"point, above", Point({1, 1}), 13, {1, 1}, 0, 13},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(CreateEntityLabel(*document, *c.entity, u"12345"_qs, {.Height = 1, .Alignment = c.alignment}))
            << c.name;
        const auto text = As<ICadModelTextEntity>(space->Item(space->Count() - 1));
        const TCadPoint3D p = text->Get_InsertionPoint();
        EXPECT_TRUE(p.EqualsWithin(c.place, 0.002)) << c.name << ' ' << p.X << ' ' << p.Y << ' ' << p.Z;
        EXPECT_NEAR(std::remainder(text->Get_Rotation() - c.rotation, 2 * kPi), 0, 0.01) << c.name;
        EXPECT_EQ(text->Get_Alignment(), c.code) << c.name;
        EXPECT_EQ(text->Get_LayerName(), u"OPIS") << c.name;
    }
    const int count = space->Count();
    EXPECT_FALSE(CreateEntityLabel(*document, *Point({1, 1}), {}, {.Height = 1}));
    EXPECT_FALSE(CreateEntityLabel(*document, *Line({{1, 1}}), u"1"_qs, {.Height = 1}));
    EXPECT_FALSE(CreateEntityLabel(*document, *Text(u"a"_qs, {}), u"1"_qs, {.Height = 1}));

    const auto symbol = Symbol(u"GOSP"_qs, {1, 1});
    symbol->Set_XDataString(u"NR=12#$28a#$29"_qs);
    CreateLabelsForEntities(*document, *Entities({symbol, Point({2, 2})}), u"NR"_qs, true);
    EXPECT_EQ(space->Count(), count);
    EXPECT_EQ(symbol->GetAttrString(false), u"AT=NR=12(a)");
    EXPECT_TRUE(CreateEntityLabel(*document, *Complex({symbol, Point({2, 2})}), u"7"_qs, {.Height = 1}));
    EXPECT_EQ(space->Count(), count + 1);
    EXPECT_EQ(symbol->GetAttrString(false), u"AT=NR=12(a);AT=LABEL=7");
}

TEST(BulkEdits, GiveADocumentWhatItsEntitiesName) {
    const auto document = CmDocument::Create();
    const auto symbol = Symbol(u"GOSP"_qs, {}), inner = Symbol(u"RURA"_qs, {});
    symbol->Set_LayerName(u"SU"_qs);
    symbol->Set_Linetype(u"-1"_qs);
    symbol->GetAttributes()->AddText(u"a"_qs, {}, 1)->Set_LayerName(u"SU_opis"_qs);
    const auto text = Text(u"a"_qs, {});
    text->Set_Leader(Line({}));
    text->Get_Leader()->Set_LayerName(u"odnosnik"_qs);
    text->Get_Leader()->Set_Linetype(u"DASHED"_qs);
    RegisterEntityTables(*document, *Entities({symbol, Complex({inner}), text}), true);
    EXPECT_EQ(document->Get_Layers()->Count(), 4);
    EXPECT_EQ(document->GetVariable(u"CLAYER"_qs), u"odnosnik"_qs);
    EXPECT_EQ(document->GetVariable(u"CELTYPE"_qs), u"DASHED"_qs);
    EXPECT_EQ(document->Get_Linetypes()->GetByName(u"-1"_qs), nullptr);
    EXPECT_EQ(As<ICadModelBlock>(document->Get_Blocks()->GetByName(u"GOSP"_qs))->Count(), 1);
    EXPECT_EQ(As<ICadModelBlock>(document->Get_Blocks()->GetByName(u"RURA"_qs))->Count(), 0);

    for (const int color : {3, kByLayer, kDirectColor}) {
        document->Set_ActiveColor(color);
        if (color == kDirectColor) document->Set_ActiveDisplayColor(Rgb(1, 2, 3));
        const auto target = CmDocument::Create();
        CopyActiveProperties(*document, *target);
        EXPECT_EQ(target->Get_ActiveColor(), color);
        EXPECT_EQ(target->Get_ActiveDisplayColor(), document->Get_ActiveDisplayColor());
        EXPECT_EQ(target->GetVariable(u"CELTYPE"_qs), u"DASHED"_qs);
    }
}

TEST(BulkEdits, ChangeAllEntities) {
    const auto entities = Entities({Named(u"1"_qs, Point({1, 1}), u"KOD=A;GPt=1"_qs), Named(u"2"_qs, Point({2, 2}))});
    DeleteXDataKeyFromEntities(*entities, u"GPt"_qs);
    SetEntitiesColor(*entities, 5);
    EXPECT_EQ(entities->Item(0)->Get_XDataString(), u"KOD=A");
    EXPECT_EQ(entities->Item(1)->Get_Color(), 5);
    const auto document = CreateDocumentWithEntities(entities);
    EXPECT_EQ(document->HandleToObject(u"2"_qs), entities->Item(1));
    EXPECT_EQ(entities->Item(0)->Get_Document(), nullptr);
}

TEST(TextReferences, WhatIsCorrectedInATextHoldsButNotWhatIsRounded) {
    const struct {
        const char *stored, *text, *value;
    } cases[] = {{"112.43", "112.4", "112.43"},
                 {"112.43", "115.0", "115.0"},
                 {"112.43", "112.50", "112.50"},
                 {"112.43", "", "112.43"},
                 {"112,4", "112.4", "112,4"},
                 {"12", "12A", "12A"},
                 {"012", "12", "12"}};
    for (const auto& [stored, text, value] : cases)
        EXPECT_EQ(CorrectedValue(TextReference("1F", stored), text), QString(value)) << stored << ' ' << text;
}

TEST(TextReferences, ATextThatSaysMoreThanTheValueIsNotItsLabel) {
    for (const auto& [text, isLabel] :
         {std::pair("112.4", true), {"112.40", true}, {"112.43", false}, {"112", false}}) {
        const auto entities = std::make_shared<CmEntities>();
        const auto symbol = entities->AddText("PUNKT", {}, 1), label = entities->AddText(text, {}, 1);
        label->Set_Handle("1F");
        symbol->Set_XDataString("rzedna=112.4");
        ReferToText(*symbol, "rzedna", *label);
        EXPECT_EQ(symbol->Get_XDataString().contains("texthandle"), isLabel) << text;
    }
}
