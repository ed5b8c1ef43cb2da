#include <gtest/gtest.h>

#include <random>

#include "COMMON/CAD/model/ComplexEntity.h"
#include "COMMON/CAD/model/Document.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/model/LinetypePattern.h"
#include "COMMON/CAD/model/SymbolEntity.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

using namespace cad;

namespace {

QStringList Names(const ICadModelNamedObjectCollection& table) {
    QStringList names;
    for (int i = 0; i < table.Count(); ++i) names += As<ICadModelNamedObject>(table.BaseItem(i))->Get_Name();
    return names;
}

}  // namespace

TEST(Document, StartsWithItsUsualTables) {
    const auto document = CmDocument::Create();
    EXPECT_EQ(Names(*document->Get_Layers()), QStringList{u"0"_qs});
    EXPECT_EQ(Names(*document->Get_Linetypes()), (QStringList{u"CONTINUOUS"_qs, u"BYLAYER"_qs, u"BYBLOCK"_qs}));
    EXPECT_EQ(Names(*document->Get_Blocks()), (QStringList{u"*Model_Space"_qs, u"*Paper_Space"_qs}));
    EXPECT_TRUE(document->Get_TextStyles()->IsEmpty() && document->Get_SelectionSets()->IsEmpty());
    EXPECT_EQ(document->GetVariable(u"TEXTSIZE"_qs), 2.5);
    EXPECT_FALSE(document->GetVariable(u"textsize"_qs).isValid());
}

TEST(Document, GivesItsActiveSettingsToNewEntities) {
    const auto document = CmDocument::Create();
    document->SetVariable(u"CLAYER"_qs, u"EGB"_qs);
    document->SetVariable(u"CELTYPE"_qs, u"DASHED"_qs);
    document->SetVariable(u"CELTSCALE"_qs, u"2,5"_qs);
    document->SetVariable(u"CECOLOR"_qs, 3);
    document->Set_ActiveLineweight(25);
    EXPECT_THROW(document->SetVariable(u"CELTSCALE"_qs, u"wide"_qs), std::invalid_argument);
    EXPECT_THROW(document->SetVariable(u"TEXTSIZE"_qs, QVariant()), std::invalid_argument);

    const auto circle = document->Get_ModelSpace()->AddCircle({1, 1}, 1);
    EXPECT_EQ(circle->Get_LayerName(), u"EGB");
    EXPECT_EQ(circle->GetLayer(), document->Get_ActiveLayer());
    EXPECT_EQ(circle->Get_Linetype(), u"DASHED");
    EXPECT_EQ(circle->Get_LinetypeScale(), 2.5);
    EXPECT_EQ(circle->Get_DisplayColor(), kAciPalette[3]);
    EXPECT_EQ(circle->Get_Lineweight(), 25);

    document->SetVariable(u"LTSCALE"_qs, 5);
    document->SetVariable(u"LTSCALE"_qs, 6);
    EXPECT_EQ(document->GetVariable(u"LTSCALE"_qs), 6);
    document->Get_ActiveLayer()->Set_Color(1);
    document->Set_ActiveColor(kByLayer);
    EXPECT_EQ(document->Get_ActiveDisplayColor(), kAciPalette[1]);
}

TEST(Document, KeepsItsView) {
    const auto document = CmDocument::Create();
    document->Set_ActiveViewPort(std::make_shared<CmViewport>());
    const auto view = document->Get_ActiveViewPort();
    view->Set_Center({10, 10, 0});
    view->Set_Width(4);
    view->Set_Height(2);
    EXPECT_EQ(view->Get_MinPoint(), (TCadPoint3D{8, 9, 0}));
    EXPECT_EQ(view->Get_MaxPoint(), (TCadPoint3D{12, 11, 0}));
}

TEST(Document, ShowsEachLinetypeByItsPattern) {
    const auto document = CmDocument::Create();
    const auto point = document->Get_ModelSpace()->AddPoint({1, 1});
    point->Set_Linetype(u"fence"_qs);
    const auto layer = document->Get_ActiveLayer();
    layer->Set_Linetype(u"fence"_qs);
    EXPECT_EQ(point->GetLinetypeDefinition(), nullptr);
    const auto pattern = std::make_shared<TLDf>();
    As<CmLinetype>(document->Get_Linetypes()->GetByName(u"fence"_qs))->fDefinition = pattern;
    EXPECT_EQ(point->GetLinetypeDefinition(), pattern);
    EXPECT_EQ(layer->GetLinetypeDefinition(), pattern);
    layer->Set_Linetype(u"wall"_qs);
    EXPECT_EQ(layer->GetLinetypeDefinition(), nullptr);
    EXPECT_EQ(document->Get_Linetypes()->GetByName(u"wall"_qs), nullptr);
}

TEST(Document, FindsHandlesInsideItsEntities) {
    const auto document = CmDocument::Create();
    const auto space = document->Get_ModelSpace();
    space->AddPoint({1, 1});
    const auto complex = std::make_shared<CmComplexEntity>();
    space->AddObject(complex);
    const auto symbol = complex->Get_Members()->InsertBlock({}, u"GOSP"_qs, 1, 1, 1, 0);
    const auto text = symbol->GetAttributes()->AddText(u"12"_qs, {}, 1);
    text->Set_Handle(u"2A"_qs);
    EXPECT_EQ(document->HandleToObject(u"2A"_qs), text);
    EXPECT_EQ(document->HandleToObject(u"2a"_qs), nullptr);
    complex->Delete();
    EXPECT_EQ(document->HandleToObject(u"2A"_qs), nullptr);
}

// Complex entities and symbols one inside the other, changed in random order, against a search through all of them.
TEST(Document, FindsHandlesWhateverWasChangedInsideBefore) {
    std::mt19937 random(2);
    const auto upTo = [&](int n) { return std::uniform_int_distribution(0, n)(random); };
    const auto handle = [&] { return QString::number(upTo(20)); };
    const auto document = CmDocument::Create();
    std::vector<Ref<ICadModelEntities>> places{document->Get_ModelSpace()};
    for (int step = 0; step < 5000; ++step) {
        const auto place = places[upTo(int(places.size()) - 1)];
        const int last = place->Count() - 1;
        const auto entity = last < 0 ? nullptr : place->Item(upTo(last));
        if (const int change = upTo(9); !entity || change < 2) {
            const auto complex = std::make_shared<CmComplexEntity>();
            place->AddObject(complex);
            places.push_back(complex->Get_Members());
        } else if (change < 4) {
            const auto symbol = place->InsertBlock({}, u"GOSP"_qs, 1, 1, 1, 0);
            if (change == 2) symbol->GetAttributes()->AddText(u"1"_qs, {}, 1)->Set_Handle(handle());
        } else if (change == 4) {
            entity->Delete();
        } else if (const auto symbol = As<ICadModelSymbolEntity>(entity)) {
            const auto texts = symbol->GetAttributes();
            texts->IsEmpty() ? void(texts->AddText(u"1"_qs, {}, 1)) : texts->Item(0)->Set_Handle(handle());
        } else if (place != document->Get_ModelSpace()) {
            entity->Set_Handle(handle());
        }
        const QString asked = handle();
        ASSERT_EQ(document->HandleToObject(asked), FindEntityByHandle(*document->Get_ModelSpace(), asked, true))
            << step;
    }
}

TEST(Selection, TakesWhatItsModeSays) {
    const auto document = CmDocument::Create();
    const auto space = document->Get_ModelSpace();
    const auto add = [&](const QString& name, const Ref<ICadModelEntity>& entity) { entity->Set_Handle(name); };
    add(u"in "_qs, space->Add3DPoly(std::array<TCadPoint3D, 2>{{{1, 1}, {2, 2}}}));
    add(u"cut "_qs, space->Add3DPoly(std::array<TCadPoint3D, 2>{{{1, 1}, {20, 2}}}));
    add(u"out "_qs, space->AddCircle({30, 30}, 1));
    add(u"text "_qs, space->AddText(u"a"_qs, {5, 5}, 1));
    add(u"symbol "_qs, space->InsertBlock({6, 6}, u"none"_qs, 1, 1, 1, 0));
    add(u"hidden "_qs, space->AddCircle({5, 5}, 1));
    space->Item(5)->Set_Visible(false);
    document->SetActiveLayer(u"off"_qs);
    document->Get_ActiveLayer()->Set_LayerOn(false);
    add(u"off"_qs, space->AddCircle({5, 5}, 1));

    const TCadPoint3D min{0, 0}, max{10, 10};
    const TCadPoint3DArray square{min, {0, 10}, max, {10, 0}};
    const struct {
        int mode;
        bool texts;
        const char* found;
    } cases[] = {
        {kWindow, true, "in text symbol "},
        {kCrossing, true, "in cut text symbol "},
        {kCrossing, false, "in cut symbol "},
        {kAll, false, "in cut out symbol hidden off"},
        {kFence, true, "cut "},
        {kWindowPolygon, true, "in text symbol "},
        {kCrossingPolygon, true, "in cut text symbol "},
        {4, true, ""},
    };
    for (const auto& c : cases) {
        const auto set = As<ICadModelSelectionSet>(document->Get_SelectionSets()->Add(u"test"_qs));
        if (c.mode == kFence || c.mode >= kWindowPolygon)
            set->SelectByPolygon(c.mode, square, true, c.texts, true);
        else
            set->Select(c.mode, min, max, true, c.texts, true);
        QString found;
        for (const Ref<ICadModelEntity>& entity : *set) found += entity->Get_Handle();
        EXPECT_EQ(found.toStdString(), c.found) << c.mode;
        EXPECT_TRUE(set->IsEmpty() || set->Item(0)->Get_Owner() == space) << "a selection adopts nothing";
        set->Delete();
        set->Delete();
        EXPECT_TRUE(document->Get_SelectionSets()->IsEmpty());
    }
}

TEST(Symbol, HasTheBoxOfItsBlock) {
    const auto document = CmDocument::Create();
    const auto symbol = document->Get_ModelSpace()->InsertBlock({10, 10, 5}, u"tree"_qs, 2, 1, 1, 0);
    EXPECT_EQ(symbol->GetBoundingBox(), (Box3D{{9.8, 9.8, 5}, {10.2, 10.2, 5}}));
    EXPECT_EQ(symbol->Explode(), nullptr);

    const auto block = As<ICadModelBlock>(document->Get_Blocks()->Add(u"tree"_qs));
    block->Add3DPoly(std::array<TCadPoint3D, 2>{{{0, 0}, {3, 1}}});
    EXPECT_EQ(symbol->GetBoundingBox(), (Box3D{{10, 10, 5}, {16, 11, 5}}));
    EXPECT_TRUE(symbol->IsCrossingRect({12, 10.5}, {14, 10.6}));
    EXPECT_FALSE(symbol->IsCrossingRect({10, 10.9}, {11, 11})) << "in the box but off the line";

    block->InsertBlock({}, u"tree"_qs, 1, 1, 1, 0);  // a damaged file may say so
    EXPECT_EQ(symbol->GetBoundingBox(), (Box3D{{10, 10, 5}, {16, 11, 5}}));
    EXPECT_FALSE(symbol->IsCrossingRect({10, 10.9}, {11, 11}));
}

TEST(Symbol, TakesItsAttributesAlong) {
    CmSymbolEntity symbol;
    for (const auto& [tag, value] : {std::pair(u"NR"_qs, u"12"_qs), {u"OPIS"_qs, QString()}})
        symbol.GetAttributes()->AddText(value, {1, 0}, 1)->Set_XDataString(tag);
    EXPECT_EQ(symbol.GetAttrString(false), u"NR=12;OPIS=");
    EXPECT_EQ(symbol.GetAttrString(true), u"NR=12");
    symbol.Move(TCadPoint3D{5, 5, 0});
    EXPECT_EQ(As<ICadModelTextEntity>(symbol.GetAttributes()->Item(0))->Get_InsertionPoint(), (TCadPoint3D{6, 5, 0}));
}

TEST(Symbol, IsReplacedByWhatItShows) {
    const auto document = CmDocument::Create();
    const auto block = As<ICadModelBlock>(document->Get_Blocks()->Add(u"well"_qs));
    block->AddPoint({1, 0});
    const auto symbol = document->fModelSpace->InsertBlock({10, 10}, u"well"_qs, 2, 2, 2, std::numbers::pi / 2);
    const auto parts = symbol->Explode();
    ASSERT_EQ(document->fModelSpace->Count(), 1);
    const auto point = As<ICadModelInsertionPointEntity>(document->fModelSpace->Item(0));
    EXPECT_EQ(point, parts->Item(0));
    EXPECT_TRUE(SameCadPoint3D(point->Get_InsertionPoint(), {10, 12}));
    EXPECT_EQ(point->Get_Document(), document);
    EXPECT_NE(point, block->Item(0));
}

TEST(LinetypePattern, IsTakenFromWhatIsDrawn) {
    const auto drawing = std::make_shared<CmEntities>();
    drawing->Add3DPoly(std::array<TCadPoint3D, 2>{{{100, 200}, {100, 200.5}}});
    drawing->AddPoint({100.1, 200.75});
    drawing->AddCircle({0, 0}, 50);
    drawing->SelectAll();
    drawing->AddPoint({300, 300});

    platform::ScriptedPrompts prompts;
    prompts.ReplyInput(u"Potwierdź długość segmentu linii dy="_qs, u"1,25"_qs);
    const PLDf pattern = BuildLinetypeDefinition(*drawing, u"Ogrodzenie trwałe z furtką"_qs, 100, 200, -1);
    EXPECT_EQ(pattern->name, u"Ogrodzenie trwałe z ");
    const double expected[][3] = {{-1, 0, 0}, {-2, 0, 50}, {-3, -10, 25}, {-1, 0, 50}};
    ASSERT_EQ(pattern->ElLLst.size(), std::size(expected));
    for (std::size_t i = 0; i < std::size(expected); ++i) {
        EXPECT_EQ(pattern->ElLLst[i].Kind, expected[i][0]) << i;
        EXPECT_NEAR(pattern->ElLLst[i].X, expected[i][1], 1e-6) << i;
        EXPECT_NEAR(pattern->ElLLst[i].Y, expected[i][2], 1e-6) << i;
    }
    EXPECT_NEAR(pattern->size, 0.75, 1e-9);
    EXPECT_EQ(As<ICadModelInsertionPointEntity>(drawing->Item(1))->Get_InsertionPoint(), (TCadPoint3D{100.1, 200.75}))
        << "the drawing stays where it was";

    prompts.ReplyInput(u"dy="_qs, u"długa"_qs);
    EXPECT_THROW(BuildLinetypeDefinition(*drawing, {}, 0, 0, -1), std::invalid_argument);
    prompts.ReplyInput(u"dy="_qs, {});
    EXPECT_THROW(BuildLinetypeDefinition(*drawing, {}, 0, 0, -1), platform::Abort);
}
