#include "COMMON/CAD/exchange/DrawEntities.h"

#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/model/ComplexEntity.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/standin/core/Geometry.h"
#include "COMMON/CAD/standin/testing/HostileTexts.h"
#include "COMMON/CAD/standin/testing/TestHost.h"
#include "COMMON/CAD/standin/ustn/UstnSettings.h"

namespace cad {
namespace {

using standin::Road, standin::TestHost;
using std::numbers::pi;

constexpr double kEast = 7500000.123, kNorth = 5812345.678;
TCadPoint3D At(double east, double north, double height = 0) { return {kEast + east, kNorth + north, height}; }

struct Way {
    Road road;
    DrawLosses (*draw)(const Ref<ICadModelEntitiesCollection>&);
};
const std::vector<Way> kWaysWithObjects = {{standin::kAcad, CadDrawEntities},
                                           {standin::kIcad, CadDrawEntities},
                                           {standin::kUstn8, CadDrawEntities},
                                           {standin::kUstn8, UstnCreateEntities},
                                           {standin::kUstn10, UstnCreateEntities}};
const std::vector<Way> kBlindWays = {
    {standin::kAcadDde, CadDrawEntities}, {standin::kUstn7, CadDrawEntities}, {standin::kUstn8Dde, UstnCreateEntities}};

struct Scene {
    explicit Scene(const Way& way) : host(way.road), draw(way.draw) {
        host.drawing.Adopt(host.drawing.New("LINE", {{10, standin::ValueOf({})}, {11, standin::ValueOf({1, 0})}}),
                           host.drawing.AddEntry("BLOCK", "ZNAK"));
    }
    DrawLosses Draw() { return draw(entities); }

    TestHost host;
    decltype(Way::draw) draw;
    Ref<CmEntities> entities = std::make_shared<CmEntities>();
};

void OnEach(const std::vector<Way>& ways, const std::function<void(Scene&)>& test) {
    for (const Way& way : ways) {
        SCOPED_TRACE(std::string(way.road.name) + (way.draw == CadDrawEntities ? ", by the bridge" : ", by objects"));
        Scene scene(way);
        test(scene);
    }
}

QString AttributesInHost(const QString& handle) {
    const Connection connection;
    QString text;
    CadReadElementXData(CadGetElementByHandle(handle), kXDataAppName, text);
    return text;
}

TEST(DrawEntities, EveryKindLandsInItsPlaceWithItsPropertiesAndAttributes) {
    using Make = std::function<Ref<ICadModelEntity>(CmEntities&)>;
    const struct {
        const char* name;
        Make make;
        TCadPoint3D min, max;
    } kinds[] = {
        {"point", [](CmEntities& in) { return in.AddPoint(At(1, 2)); }, At(1, 2), At(1, 2)},
        {"line",
         [](CmEntities& in) {
             return in.Add3DPoly(std::array{At(0, 0), At(1, 3), At(2, 1)});
         },
         At(0, 0), At(2, 3)},
        {"polyarc",
         [](CmEntities& in) {
             const auto line = in.AddPolyline(std::array{At(0, 0), At(4, 0)});
             line->SetBulge(0, -1);
             return line;
         },
         At(0, 0), At(4, 2)},
        {"arc", [](CmEntities& in) { return in.AddArc(At(1, 0), 2, pi / 2, pi); }, At(-1, 0), At(1, 2)},
        {"circle", [](CmEntities& in) { return in.AddCircle(At(1, 0), 2); }, At(-1, -2), At(3, 2)},
        {"ellipse",
         [](CmEntities& in) {
             return in.AddEllipse(At(0, 0), {2, 1, 0}, {}, 0, 0);
         },
         At(-1, -2), At(1, 2)},
        {"symbol", [](CmEntities& in) { return in.InsertBlock(At(1, 2), "ZNAK", 3, 3, 3, pi / 2); }, At(1, 2),
         At(1, 5)},
        {"symbol without a block", [](CmEntities& in) { return in.InsertBlock(At(1, 2), "", 1, 1, 1, 0); }, At(1, 2),
         At(1, 2)},
        {"text",
         [](CmEntities& in) {
             const auto text = in.AddText("a", At(1, 2), 10);
             text->Set_Rotation(pi / 2);
             return text;
         },
         At(-9, 2), At(1, 9)},
    };
    for (const auto& kind : kinds)
        for (const auto* ways : {&kWaysWithObjects, &kBlindWays})
            OnEach(*ways, [&](Scene& scene) {
                SCOPED_TRACE(kind.name);
                const Ref<ICadModelEntity> entity = kind.make(*scene.entities);
                entity->Set_LayerName("Sieć");
                entity->Set_Color(3);
                entity->Set_Lineweight(25);
                entity->Set_XDataString("KOD=Ł");
                entity->Set_Handle("old");
                const bool takesAttributes = Bridge().HasObjects() || Bridge().IsAcadFamily();
                EXPECT_EQ(scene.Draw(), DrawLosses{.withoutAttributes = !takesAttributes});

                ASSERT_EQ(scene.host.drawing.entities.size(), 1u);
                const standin::Record& drawn = *scene.host.drawing.Last();
                EXPECT_EQ(drawn.Get(8).Text() + ' ' + drawn.Get(62).Text() + ' ' + drawn.Get(370).Text(), "Sieć 3 25");
                const standin::Box box = *ExtentOf(scene.host.drawing);
                EXPECT_LT(kind.min.DistanceHorizontal({box.min.x, box.min.y}), 0.003);
                EXPECT_LT(kind.max.DistanceHorizontal({box.max.x, box.max.y}), 0.003);
                EXPECT_EQ(entity->Get_Handle(), CadGetLastElementHandle());
                if (Bridge().HasObjects()) EXPECT_EQ(AttributesInHost(entity->Get_Handle()), "KOD=Ł");
                EXPECT_EQ(drawn.xdata.empty(), !takesAttributes);
            });
}

TEST(DrawEntities, WithoutAnObjectModelEachElementGetsItsOwnAttributesOrNone) {
    Scene scene({standin::kAcadDde, CadDrawEntities});
    scene.host.drawing.Add("LINE", {{10, standin::ValueOf({})}, {11, standin::ValueOf({1, 0})}});
    scene.entities->AddText("a", At(0, 0), 1)->Set_XDataString("LINK=1A");
    scene.entities->InsertBlock(At(0, 0), "ZNAK", 1, 1, 1, 0);
    scene.entities->AddText("b", At(0, 0), 1)->Set_XDataString("LINK=1B");
    EXPECT_EQ(scene.Draw(), DrawLosses{});
    const auto links = [&] {
        QStringList all;
        for (const standin::Ref& drawn : scene.host.drawing.entities)
            all << (drawn->xdata.empty() ? QString() : drawn->xdata[kXDataAppName].back().value.Text());
        return all;
    };
    EXPECT_EQ(links(), QStringList({"", "1A", "", "1B"}));

    scene.entities->InsertBlock(At(0, 0), "BRAK", 1, 1, 1, 0);  // draws nothing, and nobody knows which one
    EXPECT_EQ(scene.Draw().withoutAttributes, 2);
    EXPECT_EQ(links().mid(4), QStringList({"", "", ""}));

    scene.entities->Clear();
    scene.host.drawing.AddEntry("LAYER", "OPIS", {{70, 4}});  // locked
    for (const char* layer : {"OPIS", "INNA", "INNA"}) {
        const auto text = scene.entities->AddText("c", At(0, 0), 1);
        text->Set_LayerName(layer);
        text->Set_XDataString("LINK=1C");
    }
    EXPECT_EQ(scene.Draw(), DrawLosses{.withoutAttributes = 1});
    EXPECT_EQ(links().mid(7), QStringList({"", "1C", "1C"}));
}

TEST(DrawEntities, AnAreaIsClosedAndKeepsItsHoles) {
    for (const auto* ways : {&kWaysWithObjects, &kBlindWays})
        OnEach(*ways, [](Scene& scene) {
            const auto area = scene.entities->Add3DPoly(std::array{At(0, 0), At(9, 0), At(0, 9, 101.5)});
            area->Set_Closed(true);
            area->Set_XDataString("KOD=A");
            area->Interiors()->Add3DPoly(std::array{At(1, 1), At(2, 1), At(1, 2)});
            EXPECT_EQ(scene.Draw().withoutHeights, 1);
            ASSERT_EQ(scene.host.drawing.entities.size(), 2u);
            for (const standin::Ref& ring : scene.host.drawing.entities)
                EXPECT_TRUE(ring->Get(70).Int() == 1 || ring->Points().front() == ring->Points().back());
            if (!Bridge().HasObjects()) return;
            EXPECT_EQ(AttributesInHost(area->Get_Handle()), "KOD=A");
            EXPECT_EQ(AttributesInHost(CadGetLastElementHandle()), "LINK=" + area->Get_Handle());
        });
}

TEST(DrawEntities, ASymbolNamesTheTextsThatShowItsValues) {
    OnEach(kWaysWithObjects, [](Scene& scene) {
        const auto symbol = scene.entities->InsertBlock(At(0, 0), "ZNAK", 1, 1, 1, 0);
        symbol->Set_XDataString("NR=12;OPIS=ABC");
        const auto number = symbol->GetAttributes()->AddText("012.0", At(1, 2), 1);
        number->Set_XDataString("AL=NR");
        symbol->GetAttributes()->AddText("abc", At(1, 4), 1)->Set_XDataString("AL=OPIS");
        symbol->GetAttributes()->AddText("", At(1, 6), 1);
        EXPECT_EQ(scene.Draw(), DrawLosses{});
        EXPECT_EQ(scene.host.drawing.entities.size(), 3u);
        EXPECT_EQ(AttributesInHost(symbol->Get_Handle()),
                  "NR=$texthandle[" + number->Get_Handle() + ",\"12\"];OPIS=ABC");
        EXPECT_EQ(AttributesInHost(number->Get_Handle()), "LINK=" + symbol->Get_Handle());
    });
}

TEST(DrawEntities, AnAttributeOfTheBlockTakesTheTextOfItsTag) {
    Scene scene(kWaysWithObjects.front());
    standin::Drawing& drawing = scene.host.drawing;
    drawing.Adopt(drawing.New("ATTDEF", {{2, "NUMER"}, {1, ""}, {10, standin::ValueOf({})}}),
                  drawing.Entry("BLOCK", "ZNAK"));
    const auto text =
        scene.entities->InsertBlock(At(0, 0), "ZNAK", 1, 1, 1, 0)->GetAttributes()->AddText("12", At(1, 2), 1);
    text->Set_XDataString("AT=NUMER");
    scene.Draw();
    ASSERT_EQ(drawing.entities.size(), 1u);
    EXPECT_EQ(drawing.Last()->parts.at(0)->Get(1).Text(), "12");
    EXPECT_EQ(text->Get_Handle(), drawing.Last()->parts.at(0)->Handle());
    EXPECT_EQ(text->Get_XDataString(), "");
}

TEST(DrawEntities, MasksLeadersAndMembersArrive) {
    OnEach(kWaysWithObjects, [](Scene& scene) {
        const auto complex = std::make_shared<CmComplexEntity>();
        scene.entities->AddObject(complex);
        complex->Set_XDataString("KOD=A");
        complex->Get_Members()->AddText("a", At(0, 0), 1)->Set_Mask(true);
        complex->Get_Members()
            ->AddText("b", At(0, 0), 1)
            ->Set_Leader(std::make_shared<CmEntities>()->Add3DPoly(std::array{At(0, 0), At(1, 2)}));
        EXPECT_EQ(scene.Draw(), DrawLosses{});
        const std::vector<standin::Ref>& drawn = scene.host.drawing.entities;
        ASSERT_EQ(drawn.size(), 3u);
        EXPECT_EQ(drawn[0]->Get(90, 0).Int(), 3);
        EXPECT_EQ(drawn[1]->Get(90, 0).Int(), 0);
        EXPECT_NE(complex->Get_Handle(), CadGetLastElementHandle());
        EXPECT_EQ(AttributesInHost(complex->Get_Handle()), "KOD=A");
    });
}

TEST(DrawEntities, WhatIsNotDrawnIsCountedAndTakesOverNoOtherElement) {
    OnEach(kWaysWithObjects, [](Scene& scene) {
        const auto point = scene.entities->AddPoint(At(0, 0));
        point->Set_XDataString("KOD=A");
        const auto dot = scene.entities->Add3DPoly(std::array{At(1, 2)});
        dot->Set_XDataString("KOD=B");
        dot->Set_Handle("old");
        EXPECT_EQ(scene.Draw().Message(), "Obiekty, których nie udało się narysować: 1.");
        EXPECT_EQ(dot->Get_Handle(), "");
        EXPECT_EQ(AttributesInHost(point->Get_Handle()), "KOD=A");
    });
}

TEST(DrawEntities, AnErrorOfTheHostLeavesItsTextStyleAsItWas) {
    Scene scene({standin::kUstn8, UstnCreateEntities});
    scene.entities->AddText("a", At(0, 0), 1)->Set_Mask(true);
    scene.entities->InsertBlock(At(0, 0), "BRAK", 1, 1, 1, 0);
    EXPECT_THROW(scene.Draw(), HostError);
    EXPECT_EQ(SettingsOf(scene.host).textStyle->Get(90, 0).Int(), 0);
}

TEST(DrawEntities, ChordsStandInForAChainThatTheHostRefuses) {
    Scene scene({Refusing(standin::kUstn10, {"CreateComplexStringElement1"}), UstnCreateEntities});
    scene.entities->AddPolyline(std::array{At(0, 0), At(4, 0)})->SetBulge(0, -1);
    EXPECT_EQ(scene.Draw(), DrawLosses{});
    EXPECT_NEAR(ExtentOf(scene.host.drawing)->max.y, kNorth + 2, 0.002);
}

TEST(DrawEntities, HostileTextsAreOnlyTexts) {
    for (const auto* ways : {&kWaysWithObjects, &kBlindWays})
        OnEach(*ways, [](Scene& scene) {
            for (const auto& hostile : standin::HostileTexts()) {
                const auto text = scene.entities->AddText(hostile.text, At(0, 0), 1);
                text->Set_LayerName(hostile.text);
                text->Set_XDataString("OPIS=" + hostile.text);
            }
            scene.Draw();
            for (const standin::Ref& drawn : scene.host.drawing.entities) EXPECT_TRUE(IsText(*drawn));
            if (!Bridge().HasObjects()) return;
            for (const Ref<ICadModelEntity>& text : *scene.entities)
                EXPECT_EQ(AttributesInHost(text->Get_Handle()), text->Get_XDataString());
        });
}

}  // namespace
}  // namespace cad
