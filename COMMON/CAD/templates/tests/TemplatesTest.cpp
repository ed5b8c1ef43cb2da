#include <gtest/gtest.h>

#include <numbers>

#include "COMMON/CAD/model/Document.h"
#include "COMMON/CAD/templates/EntityTemplates.h"
#include "COMMON/CAD/templates/TemplateBase.h"
#include "COMMON/CAD/tools/tests/Drawing.h"

using namespace cad;
using namespace cad::test;

namespace {

TCadObjTemplate Template(const QString& code, const QString& geometry, const QString& path = {}) {
    TCadObjTemplate t{.Code = code, .Description = u"opis "_qs + code, .GeometryType = geometry};
    t.ent = path.split(u'/');
    t.Category = t.ent.value(1);
    t.Subcategory = t.ent.value(2);
    for (int i = 0; i < t.ent.size(); ++i) t.menucolor.push_back(10 * i);
    return t;
}

TCadObjTemplateBase Catalogue(const std::vector<TCadObjTemplate>& templates) {
    TCadObjTemplateBase base;
    for (const auto& t : templates) base.Add(t);
    return base;
}

std::string Codes(const TCadObjTemplateBase& base) { return base.GetAllCodes().join(u' ').toStdString(); }

}  // namespace

TEST(Templates, AreFoundByCodeAndGeometry) {
    auto base =
        Catalogue({Template(u"A"_qs, u"Text"_qs), Template(u"A"_qs, u"Shape"_qs), Template(u"B"_qs, u"Symbol"_qs)});
    EXPECT_EQ(base.GetItemByCode(u"A"_qs).GeometryType, u"Text");
    EXPECT_EQ(base.GetItemByCode(u"A"_qs, u"Linear"_qs).GeometryType, u"Shape");
    EXPECT_EQ(base.GetItemByCode(u"A"_qs, u"Text"_qs).GeometryType, u"Text");
    EXPECT_FALSE(IsTemplateAssigned(base.GetItemByCode(u"B"_qs, u"Linear"_qs)));
    EXPECT_FALSE(IsTemplateAssigned(base.GetItemByCode(u"a"_qs)));
    EXPECT_THROW(base.GetItem(3), std::out_of_range);
    EXPECT_THROW(base.Delete(-1), std::out_of_range);

    base.Delete(0);
    EXPECT_EQ(base.GetItemByCode(u"A"_qs).GeometryType, u"Shape");
    TCadObjTemplate changed = base.GetItem(1);
    changed.Code = u"C"_qs;
    changed.LongId = u"C-1"_qs;
    base.SetItem(1, changed);
    EXPECT_FALSE(IsTemplateAssigned(base.GetItemByCode(u"B"_qs)));
    EXPECT_EQ(base.FindTemplateByLongId(u"C-1"_qs).Code, u"C");
}

TEST(Templates, AreFoundByTheirRelatives) {
    const auto withId = [](const QString& code, const QString& path) {
        TCadObjTemplate t = Template(code, u"Text"_qs, path);
        t.Id = u"opis"_qs;
        return t;
    };
    const auto base = Catalogue({withId(u"far"_qs, u"/Drogi/Osie"_qs), withId(u"near"_qs, u"/Budynki/Garaże"_qs),
                                 withId(u"same"_qs, u"/Budynki/Domy"_qs), withId(u"next"_qs, u"/Budynki/Domy"_qs)});
    const auto related = [&](const QString& path) {
        return base.FindRelatedTemplateById(Template({}, {}, path), u"opis"_qs).Code.toStdString();
    };
    EXPECT_EQ(related(u"/Budynki/Domy"_qs), "same");
    EXPECT_EQ(related(u"/Budynki/Wieże"_qs), "near");
    EXPECT_EQ(related(u"/Wody/Domy"_qs), "far");
    EXPECT_EQ(base.FindTextTemplate(base.GetItem(2)).Code, u"next");
    EXPECT_EQ(base.FindTextTemplate(Template(u"x"_qs, {}, u"/Budynki/Domy"_qs)).Code, u"same");
    EXPECT_FALSE(IsTemplateAssigned(base.FindTextTemplate(base.GetItem(3))));
}

TEST(Templates, StandInThePaletteByTheirPath) {
    const auto base = Catalogue({
        Template(u"1"_qs, {}, u"/Budynki/Domy/stary"_qs),
        Template(u"2"_qs, {}, u"x/Budynki/dom"_qs),
        Template(u"3"_qs, {}, u"/Budynki/DOMY/nowy"_qs),
        Template(u"4"_qs, {}, u"/budynki/Domy/inny"_qs),
        Template(u"5"_qs, {}),
        Template(u"6"_qs, {}, u"/Budynki/Domy/nowy"_qs),
    });
    EXPECT_EQ(base.GetCategories(), QStringList{u"Budynki"_qs});
    EXPECT_EQ(base.GetSubcategories(u"Budynki"_qs), (QStringList{u"Domy"_qs, u"dom"_qs}));
    const auto root = base.GetRootMenus();
    ASSERT_EQ(root.size(), 1u);
    const QStringList path{QString(), u"Budynki"_qs};
    EXPECT_EQ(root[0], (TTemplateMenuItem{-1, u"Budynki"_qs, 0, path}));
    const auto menu = base.GetSubMenus(root[0]);
    ASSERT_EQ(menu.size(), 2u);
    EXPECT_EQ(menu[0], (TTemplateMenuItem{-1, u"Domy"_qs, 20, path + QStringList{u"Domy"_qs}}));
    EXPECT_EQ(menu[1], (TTemplateMenuItem{1, u"opis 2"_qs, 20, base.GetItem(1).ent}));
    const auto houses = base.GetSubMenus(menu[0]);
    ASSERT_EQ(houses.size(), 2u);
    EXPECT_EQ(houses[1].TemplateIndex, 5);
}

TEST(Templates, AreRidOfRepeatedCodes) {
    const auto shape = [](const QString& code, int color) {
        TCadObjTemplate t = Template(code, u"Shape"_qs);
        t.CadProperties.Color = qint16(color);
        return t;
    };
    auto base = Catalogue(
        {shape(u"A"_qs, 1), shape(u"B"_qs, 1), shape(u"A"_qs, 2), shape(u"A"_qs, 1), Template(u"A"_qs, u"Text"_qs)});
    EXPECT_EQ(base.FindDuplicateCodes(base.GetItem(0), false, true).Count(), 3);
    EXPECT_EQ(base.FindDuplicateCodes(base.GetItem(0), true, false).Count(), 2);
    EXPECT_TRUE(base.RemoveDuplicateCodes(true));
    EXPECT_EQ(Codes(base), "A B A A");
    EXPECT_TRUE(base.RemoveDuplicateCodes());
    EXPECT_EQ(Codes(base), "A B");
    EXPECT_FALSE(base.RemoveDuplicateCodes());
}

TEST(TemplateProperties, AreWrittenIntoAttributesAndReadBack) {
    TCadProperties cad = InitCadProperties();
    EXPECT_EQ(CadPropertiesToString(cad, {}, {false, false, false, false}), QString());
    EXPECT_EQ(CadPropertiesToString(cad, {}, {false, true, false, false}), u"CO=-1");
    cad.Layer = u"EGB_Budynki (stare; nowe)"_qs;
    cad.Color = 3;
    cad.Linetype = u"DASHED"_qs;
    cad.Lineweight = 2;
    TCadProperties read = InitCadProperties();
    const QString attributes = u"KOD=BUBD;"_qs + CadPropertiesToString(cad, u"_opis"_qs);
    EXPECT_FALSE(CadPropertiesFromString(read, attributes));
    EXPECT_TRUE(CadPropertiesFromString(read, attributes, u"_opis"_qs));
    EXPECT_TRUE(EqualCadProperties(read, cad)) << attributes.toStdString();

    TTextProperties text{.DefaultValue = u"$?numer"_qs, .Height = 2.5, .ScaleFactor = 1};
    EXPECT_EQ(TextPropertiesToString(text), u"TH=2.50;TS=1.00;TA=L");
    for (const QString& value : {u"$?numer"_qs, u"a;b (c)"_qs, u"dom"_qs}) {
        text = {.DefaultValue = value, .Height = 2, .ScaleFactor = 0.8, .Alignment = 10, .Mask = true};
        TTextProperties back;
        EXPECT_TRUE(TextPropertiesFromString(back, TextPropertiesToString(text, u"_1"_qs, false), u"_1"_qs));
        EXPECT_TRUE(EqualTextProperties(back, text)) << value.toStdString();
    }
    EXPECT_DOUBLE_EQ(text.EffectiveTextHeight(), 1.6);
    text.ScaleFactor = 0;
    EXPECT_EQ(text.EffectiveTextHeight(), 2);
}

TEST(ApplyTemplate, SetsWhatTheTemplateHolds) {
    TCadObjTemplate t;
    t.CadProperties = {.Layer = u"EGB"_qs, .Color = 3, .Linetype = u"DASHED"_qs, .Lineweight = 2};
    t.SymbolScale = 0.5;
    const auto symbol = Symbol(u"GOSP"_qs, {});
    ApplyTemplateToEntity(*symbol, t, false);
    EXPECT_EQ(symbol->Get_LayerName() + symbol->Get_Linetype(), u"EGBBYLAYER");
    EXPECT_EQ(symbol->Get_Color(), kByLayer);
    EXPECT_EQ(symbol->Get_Lineweight(), -1);
    EXPECT_EQ(symbol->Get_YScale(), 0.5);
    ApplyTemplateToEntity(*symbol, t, true);
    EXPECT_EQ(symbol->Get_Linetype(), u"DASHED");
    EXPECT_EQ(symbol->Get_Color(), 3);
    EXPECT_EQ(symbol->Get_Lineweight(), 25);

    t = {};
    t.CadProperties = InitCadProperties();
    ApplyTemplateToEntity(*symbol, t, true);
    EXPECT_EQ(symbol->Get_Color(), kByLayer) << "what is not set goes by layer";
    EXPECT_EQ(symbol->Get_Lineweight(), -1);
    EXPECT_EQ(symbol->Get_Linetype(), u"BYLAYER");
    EXPECT_EQ(symbol->Get_XScale(), 0.5) << "and nothing vanishes";

    const auto text = Text(u"a"_qs, {}, 5);
    t.TextCadProperties.Layer = u"OPIS"_qs;
    ApplyTemplateToEntity(*text, t, true);
    EXPECT_EQ(text->Get_Height(), 5);
    t.TextProperties = {.Height = 2, .Alignment = 10, .Mask = true};
    ApplyTemplateToEntity(*text, t, true);
    EXPECT_EQ(text->Get_LayerName(), u"OPIS");
    EXPECT_EQ(text->Get_Height(), 2);
    EXPECT_EQ(text->Get_ScaleFactor(), 1);
    EXPECT_TRUE(text->Get_Mask() && text->Get_Alignment() == 10);
}

TEST(LabelsAlongLines, StandAtTheirIntervals) {
    const auto line = Named(u"1F"_qs, Line({{0, 0}, {100, 0}}));
    const auto road = Line({{0, 0}, {100, 0}, {100, 4}, {0, 4}}, true), yard = Named(u"1F"_qs, Square(0, 0, 100));
    const struct {
        const char* name;
        Ref<CmEntity> entity;
        double interval;
        std::vector<double> stations;  // x of the labels
        double y;
    } cases[] = {
        {"line", line, 30, {30, 60}, 0},
        {"line, in the middle", line, 0, {50}, 0},
        {"line, too long an interval", line, 60, {50}, 0},
        {"line, no sensible interval", line, -5, {}, 0},
        {"line to the west", Line({{100, 0}, {0, 0}}), 30, {70, 40}, 0},
        {"line without length", Line({{1, 1}, {1, 1}}), 0, {}, 0},
        {"arc", Polyarc({{0, 0, 1}, {100, 0}}), 0, {50}, -50},
        {"road, in the middle", road, 0, {50}, 2},
        {"yard", yard, 0, {50}, 50},
    };
    const TCadProperties look{.Layer = u"OPIS"_qs, .Color = 3};
    for (const auto& c : cases) {
        const auto labels = std::make_shared<CmEntities>();
        EXPECT_EQ(PlaceLabelAlongCenterLine(*labels, *c.entity, u"ul. Polna"_qs, look, {.Height = 2}, c.interval),
                  int(c.stations.size()))
            << c.name;
        ASSERT_EQ(labels->Count(), int(c.stations.size())) << c.name;
        for (int i = 0; i < labels->Count(); ++i) {
            const auto text = As<ICadModelTextEntity>(labels->Item(i));
            EXPECT_TRUE(text->Get_InsertionPoint().EqualsWithin({c.stations[i], c.y}, 0.01)) << c.name;
            EXPECT_NEAR(std::remainder(text->Get_Rotation(), 2 * std::numbers::pi), 0, 0.01) << c.name;
            EXPECT_EQ(text->Get_XDataString(), c.entity->Get_Handle().isEmpty() ? QString() : u"LINK=1F"_qs) << c.name;
            EXPECT_EQ(text->Get_LayerName() + text->Get_TextString(), u"OPISul. Polna");
        }
    }
    EXPECT_EQ(PlaceLabelAlongCenterLine(*Entities({}), *Circle({}, 1), u"a"_qs, look, {}, 0), -1);

    // A slanting road: texts run along it and stay near its middle.
    road->Rotate({}, 0.5);
    const auto labels = std::make_shared<CmEntities>();
    EXPECT_EQ(PlaceLabelAlongCenterLine(*labels, *road, u"ul. Polna"_qs, look, {.Height = 2}, 20), 4);
    for (int i = 0; i < labels->Count(); ++i) {
        const auto text = As<ICadModelTextEntity>(labels->Item(i));
        EXPECT_NEAR(text->Get_Rotation(), 0.5, 0.05);
        EXPECT_NEAR(text->Get_InsertionPoint().RotateAboutOrigin(-0.5).Y, 2, 0.3);
    }
}
