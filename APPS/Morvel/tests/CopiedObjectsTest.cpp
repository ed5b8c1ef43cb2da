#include "APPS/Morvel/tests/RunningMorvel.h"

namespace morvel {
namespace {

TEST_P(Program, ACopyIsANewObjectAndTheOriginalStaysAsItWas) {
    const QString source = TEST_DATA "/Awkward.gml", path = dir.filePath("roznice.gml");
    driver.Reply("walidację składniową", platform::Prompts::Answer::No);
    ImportGml(source);
    CopyWhatLiesIn(BoxOf({7499999, 5799999}, {7500059, 5800022}), host.drawing);  // a building
    GmlExportUnchanged = false;
    ExportGml({.Path = path, .SourcePath = source, .Bases = ",EGiB,GESUT,BDOT500,"});
    const QMap<QString, QStringList> written = ContentOf(path);
    ASSERT_EQ(written.size(), 2) << Reported();  // with its label
    const QStringList copy = written.first();
    EXPECT_TRUE(copy.contains("hole 2") && copy.contains("7500150.0000") && !copy.contains("7500000.0000"))
        << copy.join(' ').toStdString();
    EXPECT_EQ(written.last().filter("justyfikacja").size(), 2);
    driver.Told();
}

TEST_P(Program, CopiesWhoseOriginalWasErasedStandAsBefore) {
    const QString source = dir.filePath("mapa.gml"), path = dir.filePath("roznice.gml");
    const Box tree = BoxOf({7483490, 5796264}, {7483498, 5796272});
    Import(kSample);
    for (int i = 0; i < 2; ++i) CopyWhatLiesIn(tree, host.drawing, {3.0 + i, 20});
    Export(source);
    const auto isOriginal = [&](const Ref& entity) {
        const auto box = BoxOf(host.drawing, *entity);
        return box && tree.Holds(*box);
    };
    host.drawing.Erase(*std::ranges::find_if(host.drawing.entities, isOriginal));
    GmlExportUnchanged = false;
    ExportGml({.Path = path, .SourcePath = source, .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_EQ(ContentOf(path).size(), 1) << Reported();
    EXPECT_THAT(Reported(), testing::StartsWith("Usunięty obiekt"));
    driver.Told();
}

TEST_P(Program, ACorrectedCopyOfAHeightStaysWhatTheRegisterTookIn) {
    const QString source = ImportCentimetres(), path = dir.filePath("roznice.gml");
    TextThatSays("112.4")->Set(1, u"115.0"_s);
    CopyWhatLiesIn(BoxOf({7483469, 5796252}, {7483475, 5796256}), host.drawing, {3, 20});
    TextThatSays("115.0")->Set(1, u"112.4"_s);  // of the original
    Export(source);
    GmlExportUnchanged = false;
    ExportGml({.Path = path, .SourcePath = source, .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_EQ(ContentOf(path).keys(), QStringList());
    driver.Told();
}

TEST_P(Program, ACopiedHeightHasTheLeaderOfItsLabel) {
    driver.Reply("walidację składniową", platform::Prompts::Answer::No);
    ImportGml(TEST_DATA "/Awkward.gml");
    CopyWhatLiesIn(BoxOf({7499999, 5799994}, {7500010, 5800005}), host.drawing);
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"});
    const QMap<QString, QStringList> written = ContentOf(dir.filePath("mapa.gml"));
    const auto isLabelOfCopy = [&](const QString& id) {
        return id.startsWith("label of ") && written[id].contains("7500101.0000");
    };
    const QStringList ids = written.keys();
    const auto label = std::ranges::find_if(ids, isLabelOfCopy);
    ASSERT_NE(label, ids.end());
    EXPECT_THAT(written[*label], testing::IsSupersetOf({"7500100.0000", "5800002.0000"}));
    driver.Told();
}

TEST_P(Program, WhatWasCutOutAndInsertedElsewhereHasItsCrestsAndLabels) {
    ImportGml(kSample);
    const Affine there = Affine::Shift({100, 7});
    for (const Ref& entity : std::vector(host.drawing.entities)) {
        const Ref copy = entity->Copy();
        Transform(*copy, there);
        host.drawing.Adopt(copy);
        host.drawing.Erase(entity);
    }
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_THAT(Reported(), testing::Not(testing::AnyOf(testing::HasSubstr("Opis \""), testing::HasSubstr("Skarpy"))));
    const auto labels = [](const QString& path) { return ContentOf(path).keys().filter("label of "); };
    EXPECT_EQ(labels(dir.filePath("mapa.gml")), labels(kSample));
    driver.Told();
}

TEST_P(Program, ALabelThatWasCopiedAndCorrectedIsThatOfTheObjectWhereItLies) {
    Import(kSample);
    const auto numbered = [&](const char* number) {
        return *std::ranges::find_if(host.drawing.entities,
                                     [&](const Ref& entity) { return entity->Get(1).Text() == number; });
    };
    numbered("124/2")->xdata = numbered("124/1")->xdata;
    Export(dir.filePath("mapa.gml"));
    const QMap<QString, QStringList> written = ContentOf(dir.filePath("mapa.gml"));
    for (const auto& [id, facts] : ContentOf(kSample).asKeyValueRange())
        EXPECT_EQ(Differences(facts, written[id]), "") << id.toStdString();
    driver.Told();
}

TEST_P(Program, ALabelThatWasCopiedFarFromItsObjectIsReportedAndNotInTheFile) {
    Import(kSample);
    Export(dir.filePath("mapa.gml"));
    const auto before = ContentOf(dir.filePath("mapa.gml"));
    for (const char* text : {"m2", "w110"}) {
        host.drawing.Adopt(TextThatSays(text)->Copy());
        Transform(*host.drawing.Last(), Affine::Shift({3000, 0}));
        Export(dir.filePath("mapa.gml"));
        EXPECT_THAT(Reported(), testing::HasSubstr(u"Przy opisie \"%1\" nie ma obiektu"_s.arg(text).toStdString()));
        EXPECT_EQ(ContentOf(dir.filePath("mapa.gml")), before);
    }
    driver.Told();
}

// A host doesn't rename what the attributes name.
TEST_P(Program, WhatIsPastedFromAnotherMapIsWholeAndChangesNoObjectOfThisOne) {
    const QString pasted = TEST_DATA "/Awkward.gml";
    driver.Reply("walidację składniową", platform::Prompts::Answer::No);
    ImportGml(pasted);
    const std::vector<Ref> map = host.drawing.entities;
    std::vector<Ref> texts = map;  // a height is corrected where it is shown
    for (const Ref& entity : map) std::ranges::copy(entity->parts, std::back_inserter(texts));
    for (const Ref& text : texts)
        if (text->Get(1).Text() == "211.10") text->Set(1, u"211.35"_s);
    for (const Affine& place : {Affine::Shift({0, 0}), Affine::Shift({-16520, -3790})}) {  // the other lies there
        std::vector<Ref> cut;
        for (const Ref& entity : map) {
            cut.push_back(entity->Copy());
            if (BoxOf(host.drawing, *entity)) Transform(*cut.back(), place);
        }
        host.Open({});
        ImportGml(kSample);
        for (const Ref& entity : cut) host.drawing.Adopt(entity);
        ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"});
        const QMap<QString, QStringList> written = ContentOf(dir.filePath("mapa.gml"));
        for (const auto& [id, facts] : ContentOf(kSample).asKeyValueRange())
            EXPECT_EQ(Differences(facts, written[id]), "") << id.toStdString();
        for (const auto& [id, facts] : ContentOf(pasted).asKeyValueRange())
            EXPECT_EQ(Differences(facts.filter("->"), written[id].filter("->")), "") << id.toStdString();
        EXPECT_THAT(written["B1"], testing::IsSupersetOf({"hole 1", "hole 2"}));
        EXPECT_THAT(written["r2"], testing::Contains("rzednaDolu=211.35"));
    }
    driver.Told();
}

TEST_P(Program, ARelationThatIsTypedAfterAPasteNamesTheElementThatTheUserMeant) {
    const auto pasteIntoNewDrawing = [&](int elementsBefore) {
        std::vector<Ref> cut;
        for (const Ref& entity : host.drawing.entities) cut.push_back(entity->Copy());
        host.Open({});
        for (int i = 0; i < elementsBefore; ++i)
            host.drawing.Add("LINE", {{10, ValueOf({0, 0})}, {11, ValueOf({9, 9})}});
        for (const Ref& entity : cut) host.drawing.Adopt(entity);
    };
    ImportGml(kSample);
    pasteIntoNewDrawing(3);  // nearly all have the handles of their neighbours
    const Ref drawn = host.drawing.Add("LWPOLYLINE", RectangleGroups({7483600, 5796300}, {7483620, 5796320}));
    drawn->Set(8, u"EGDE"_s);
    drawn->xdata[cad::kXDataAppName] = {{1000, "KOD=EGDE"}};

    std::vector<cad::Ref<cad::ICadModelEntity>> buildings, parcels;
    for (const auto map = cad::CadReadAllElements(); const auto& entity : *map) {
        if (entity->Get_LayerName() == "EGBU") buildings.push_back(entity);
        if (entity->Get_LayerName() == "EGDE") parcels.push_back(entity);
    }
    driver.Use(window.Attributes());
    for (const auto& [building, parcel] : {std::pair(buildings[0], parcels[3]), {buildings[1], parcels.back()}}) {
        Morvel().ShowElement(building);
        driver.Fill("dzialkaZabudowana", parcel->Get_Handle());
        driver.Reply("Czy zmienić relację?", platform::Prompts::Answer::Yes);
        driver.Press("Zapisz");
    }
    const auto id = [](const auto& entity) { return gml::GmlIdOf(entity->Get_XDataString()); };
    const QMap<QString, QStringList> given = ContentOf(kSample);
    for (const int elementsBefore : {0, 7}) {
        if (elementsBefore > 0) pasteIntoNewDrawing(elementsBefore);
        ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"});
        QMap<QString, QStringList> written = ContentOf(dir.filePath("mapa.gml"));
        const QStringList first = written.take(id(buildings[0])).filter("Zabudowana->"),
                          second = written.take(id(buildings[1])).filter("Zabudowana->");
        EXPECT_EQ(first, QStringList("dzialkaZabudowana->" + id(parcels[3])));
        ASSERT_EQ(second.size(), 1);
        EXPECT_TRUE(written[second[0].section("->", 1)].contains("7483620.0000"));
        for (const auto& [other, facts] : written.asKeyValueRange())
            EXPECT_EQ(Differences(given[other].filter("->"), facts.filter("->")), "") << other.toStdString();
    }
    driver.Told();
}

TEST_P(Program, AnotherVersionOfTheMapThatIsPastedBesideItHasItsRelations) {
    ImportGml(kSample);
    std::vector<Ref> cut;
    for (const Ref& entity : host.drawing.entities)
        Transform(*cut.emplace_back(entity->Copy()), Affine::Shift({400, 7}));
    host.Open({});
    ImportGml(kSample);  // there all have the same handles
    for (const Ref& entity : cut) host.drawing.Adopt(entity);
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_THAT(Reported(), testing::Not(testing::HasSubstr("relację")));
    driver.Told();
}

TEST_P(Program, WhatWasCopiedFindsItsRelationsInTheNextDrawingToo) {
    ImportGml(kSample);
    for (const Ref& entity : std::vector(host.drawing.entities)) {
        host.drawing.Adopt(entity->Copy());
        Transform(*host.drawing.Last(), Affine::Shift({10, -400}));
    }
    host.user = {Click(7483481.695, 5795867.12), Click(7483471.11, 5795849.44), Click(7483501.18, 5795860.38)};
    driver.Press("Podziel");  // a copied parcel
    host.user = {Click(7483501.765, 5796278.065), Click(7483531.835, 5796289.01)};
    driver.Press("Polacz");
    std::vector<Ref> cut;
    for (const Ref& entity : host.drawing.entities) cut.push_back(entity->Copy());
    host.Open({});
    host.drawing.Add("LINE", {{10, ValueOf({0, 0})}, {11, ValueOf({9, 9})}});
    for (const Ref& entity : cut) host.drawing.Adopt(entity);
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_THAT(Reported(), testing::Not(testing::HasSubstr("relację")));
    driver.Told();
}

TEST_P(Program, AMapThatIsImportedTwiceHasAllItsLabelsTwice) {
    for (int i = 0; i < 2; ++i) ImportGml(kSample);
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"});
    const auto labels = [](const QString& path) { return ContentOf(path).keys().filter("label of ").size(); };
    EXPECT_EQ(labels(dir.filePath("mapa.gml")), 2 * labels(kSample));
    driver.Told();
}

TEST_P(Program, ABuildingThatWasCopiedFarAwayStandsOnNoParcelOfThisPlace) {
    ImportGml(kSample);
    const auto isBuilding = [](const Ref& entity) { return entity->Get(8).Text() == "EGBU"; };
    const Ref building = *std::ranges::find_if(host.drawing.entities, isBuilding);
    for (const bool isRenamed : {false, true}) {  // what a copy says of itself; hosts differ in that
        const Ref copy = building->Copy();
        Transform(*copy, Affine::Shift({1000, 7}));
        host.drawing.Adopt(copy);
        if (isRenamed) FollowCopies({building}, {copy});
    }
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_THAT(Reported(), testing::HasSubstr("Pominięto relację do obiektu, którego nie ma w rysunku"));
    QMap<QString, QStringList> written = ContentOf(dir.filePath("mapa.gml"));
    const QMap<QString, QStringList> given = ContentOf(kSample);
    for (const auto& [id, facts] : given.asKeyValueRange())
        EXPECT_EQ(Differences(facts, written.take(id)), "") << id.toStdString();
    ASSERT_EQ(written.size(), 2);
    for (const QStringList& copy : written) EXPECT_EQ(copy.filter("->"), QStringList());
    driver.Told();
}

TEST_P(Program, ABuildingThatWasCopiedOntoTheNextParcelIsReported) {
    ImportGml(kSample);
    const auto isBuilding = [](const Ref& entity) { return entity->Get(8).Text() == "EGBU"; };
    const Ref building = *std::ranges::find_if(host.drawing.entities, isBuilding);
    for (const Point& shift : {Point{-4.56, -8.05}, Point{30, 11}}) {  // into the parcel's corner, and beside it
        const Ref copy = building->Copy();
        Transform(*copy, Affine::Shift(shift));
        host.drawing.Adopt(copy);
    }
    for (const int reported : {1, 0}) {
        ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"});
        EXPECT_EQ(QString::fromStdString(Reported()).count("nie leży na działce"), reported);
        for (const Ref& entity : host.drawing.entities)
            if (entity->Get(8).Text() == "EGDE") entity->kind = "HATCH";  // can't be read, so nobody knows its place
    }
    driver.Told();
}

TEST_P(Program, TheLabelOfACopyIsTheCopysWhereverItLies) {
    const Ref building = host.drawing.Add("LWPOLYLINE", RectangleGroups({7483600, 5796300}, {7483612, 5796308}));
    const Ref label = host.drawing.Add("TEXT", {{10, ValueOf({7483603, 5796303})}, {40, 1.0}, {1, "2"}});
    const auto handleOf = [](int i) { return cad::CadReadAllElements()->Item(i)->Get_Handle(); };
    const auto textOf = [](int i) {
        return cad::As<cad::ICadModelTextEntity>(cad::CadReadAllElements()->Item(i))->Get_TextString();
    };
    building->Set(8, "EGBU");
    label->Set(8, "EGBU_opis");
    ASSERT_TRUE(cad::CadWriteElementXDataByHandle(handleOf(0), "KOD=EGBU;liczbaKondygnacjiNadziemnych=2"));
    ASSERT_TRUE(cad::CadWriteElementXDataByHandle(handleOf(1), "LINK=" + handleOf(0)));
    for (const auto& [east, copy] : {std::pair{40, 2}, {400, 4}}) {
        for (const Ref& original : {building, label}) {
            host.drawing.Adopt(original->Copy());
            Transform(*host.drawing.Last(), Affine::Shift({double(east), 7}));
        }
        host.user = {Click(7483603 + east, 5796310)};
        window.Attributes().Pick();
        ASSERT_TRUE(Morvel().ShownElement);
        EXPECT_EQ(Morvel().ShownElement->Get_Handle(), handleOf(copy)) << east;

        Morvel().ShowElement(cad::CadReadElementByHandle(handleOf(copy)));
        driver.Use(window.Attributes());
        driver.Fill("liczbaKondygnacjiNadziemnych", "7");
        driver.Press("Zapisz");
        EXPECT_EQ(textOf(copy + 1), "7") << east;
        EXPECT_EQ(textOf(1), "2") << east;
    }
}

TEST_P(Program, HousesThatWereCopiedAlongAStreetHaveEachItsLabel) {
    Import(kSample);
    const auto firstOn = [&](const char* layer) {
        return *std::ranges::find_if(host.drawing.entities, [&](const Ref& e) { return e->Get(8).Text() == layer; });
    };
    const Ref house = firstOn("EGBU"), label = firstOn("EGBU_opis");
    QStringList houses(FirstOn("EGBU")->Get_Handle()), shown(4, label->Get(1).Text());
    std::vector<Ref> labels{label};
    for (const double east : {60, 73, 86}) {
        for (const Ref& original : {house, label}) {
            host.drawing.Adopt(original->Copy());
            Transform(*host.drawing.Last(), Affine::Shift({east, -25}));
        }
        labels.push_back(host.drawing.Last());
        const auto map = cad::CadReadAllElements();
        houses << map->Item(map->Count() - 2)->Get_Handle();
    }
    Transform(*labels[2], Affine::Shift({1, 1}));
    for (const int i : {0, 3, 1, 2, 0}) {
        Morvel().ShowElement(cad::CadReadElementByHandle(houses[i]));
        driver.Use(window.Attributes());
        driver.Fill("liczbaKondygnacjiNadziemnych", QString::number(i + 5));
        driver.Press("Zapisz");
        shown[i] = u"m%1"_s.arg(i + 5);
        QStringList now;
        for (const Ref& text : labels) now << text->Get(1).Text();
        EXPECT_EQ(now, shown) << i;
    }

    Transform(*labels[3], Affine::Shift({0, 20}));
    Transform(*labels[2], Affine::Shift({12, 0}));  // into the next house
    driver.Use(window);
    driver.Press("AktualizacjaOpisow");
    for (int i = 0; i < 4; ++i) EXPECT_EQ(labels[i]->Get(1).Text(), shown[i]);
}

}  // namespace
}  // namespace morvel
