#include "APPS/Morvel/tests/RunningMorvel.h"

namespace morvel {
namespace {

TEST_P(Program, HeightsCorrectedOnTheMapReachTheFile) {
    ImportCentimetres();
    const QString path = dir.filePath("mapa.gml");
    CopyWhatLiesIn(BoxOf({7483469, 5796252}, {7483475, 5796256}), host.drawing, {3, 20});
    const auto heights = [&] {
        ExportGml({.Path = path, .Bases = ",BDOT500,"});
        EXPECT_THAT(Reported(), testing::Not(testing::HasSubstr("Opis")));
        QStringList found;
        for (const QStringList& facts : ContentOf(path)) found += facts.filter(QRegularExpression("^rzedna=11(2.4|5)"));
        found.sort();
        return found;
    };
    EXPECT_EQ(heights(), QStringList({"rzedna=112.43", "rzedna=112.43"}));
    TextThatSays("112.4")->Set(1, u"115.0"_s);
    EXPECT_EQ(heights(), QStringList({"rzedna=112.43", "rzedna=115.0"}));
    TextThatSays("112.4")->Set(1, u"115.4"_s);  // of the copy
    UpdateAllLabels();
    EXPECT_EQ(heights(), QStringList({"rzedna=115.0", "rzedna=115.4"}));
    driver.Told();
}

TEST_P(Program, ATypedHeightHoldsOverItsLabelAlsoInACopy) {
    Import(kSample);
    CopyWhatLiesIn(BoxOf({7483469, 5796252}, {7483475, 5796256}), host.drawing, {3, 20});
    for (const auto map = cad::CadReadAllElements(); const auto& entity : *map) {
        if (entity->Get_LayerName() != "OTRN" || !entity->Get_XDataString().contains("112.4")) continue;
        Morvel().ShowElement(entity);
        driver.Use(window.Attributes());
        driver.Fill("rzedna", "116.33");
        driver.Press("Zapisz");
        TextThatSays("116.3")->Set(1, u"117.2"_s);
    }
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",BDOT500,"});
    EXPECT_EQ(QString::fromStdString(Reported()).count(uR"(Opis "117.2" różni się od atrybutów obiektu: "116.3")"_s),
              2);
    int written = 0;
    for (const QStringList& facts : ContentOf(dir.filePath("mapa.gml"))) written += facts.contains("rzedna=116.33");
    EXPECT_EQ(written, 2);
    driver.Told();
}

TEST(MapOfAutoCad, HeightsCorrectedInMicroStationReachTheFile) {
    const QTemporaryDir dir;
    const QString map = dir.filePath("mapa.dxf"), path = dir.filePath("mapa.gml");
    UseShippedProjections(dir.path());
    {
        TestMorvel acad(kAcad);
        ImportGml(kSample);
        acad.host.Save(map);
    }
    TestMorvel ustn(kUstn8);
    ustn.host.Open(map);
    ASSERT_TRUE(ustn.Run("TagiRysunku"));
    const auto saysIt = [](const Ref& text) { return text->Get(1).Text() == "112.4"; };
    (*std::ranges::find_if(ustn.host.drawing.entities, saysIt))->Set(1, u"115.0"_s);
    ExportGml({.Path = path, .Bases = ",BDOT500,"});
    EXPECT_EQ(Reported(), "");
    EXPECT_TRUE(std::ranges::any_of(ContentOf(path), [](const auto& facts) { return facts.contains("rzedna=115.0"); }));
}

TEST_P(Program, ALabelStaysWhereItLiesWhenItsObjectIsMoved) {
    ImportGml(kSample);
    for (const Ref& entity : host.drawing.entities)
        if (entity->Get(8).Text() == "EGBU" || entity->Get(8).Text() == "EGDE")
            Transform(*entity, Affine::Shift({5.39, 7}));
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"});
    const QMap<QString, QStringList> written = ContentOf(dir.filePath("mapa.gml"));
    for (const auto& [id, facts] : ContentOf(kSample).asKeyValueRange())
        if (id.startsWith("label of ")) EXPECT_EQ(Differences(facts, written[id]), "") << id.toStdString();
    driver.Told();
}

TEST_P(Program, LabelsThatADifferenceFileLeavesOutAreCountedUntilTheRegisterHasThem) {
    ImportGml(kSample);
    Transform(*TextThatSays("123"), Affine::Shift({1, 2}));
    host.drawing.Erase(TextThatSays("124/1"));
    const auto labels = std::make_shared<cad::CmEntities>();
    labels->AddText("e", {7483510.125, 5796245}, 1)->Set_XDataString("LINK=" + FirstOn("SUEP")->Get_Handle());
    DrawInHost(labels);
    const QString map = dir.filePath("mapa.gml"), bases = ",EGiB,GESUT,BDOT500,";
    ExportGml({.Path = map, .Bases = bases});
    GmlExportUnchanged = false;
    for (const auto& [source, reported] : {std::pair(kSample, "Takich obiektów: 3."), {map, ""}}) {
        ExportGml({.Path = dir.filePath("roznice.gml"), .SourcePath = source, .Bases = bases});
        EXPECT_THAT(Reported(), testing::HasSubstr(reported));
        EXPECT_EQ(ExchangeReport::The().EntriesCount(), source == kSample);
    }
    driver.Told();
}

TEST_P(Program, ALabelWhoseObjectIsMissingIsThatOfTheAreaInWhichItLiesAndIsReported) {
    Import(kSample);
    const Ref label = TextThatSays("124/2");
    label->Set(1, u"999"_s);
    label->xdata[cad::kXDataAppName] = {{1000, "LINK=99999"}};
    Export(dir.filePath("mapa.gml"));
    EXPECT_THAT(Reported(),
                testing::HasSubstr("Przy opisie \"999\" nie ma obiektu, do którego należał. W pliku ma go obszar"));
    EXPECT_EQ(ContentOf(dir.filePath("mapa.gml")).keys(), ContentOf(kSample).keys());
    driver.Told();
}

TEST_P(Program, ALabelAndItsLeaderAreInTheFileWhereverTheyStand) {
    const double x = 7483500.125, y = 5796200.375;
    host.user = {Click(x, y), Click(x + 20, y), Click(x + 20, y + 12), Click(x, y + 12), Click(x, y)};
    if (!cad::Bridge().IsUstn()) host.user.push_back(kReset);
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("EGBU"));
    host.drawing.selection = host.drawing.entities;
    driver.Press("OpisZaznaczonych");
    host.drawing.selection.clear();
    Transform(*host.drawing.Last(), Affine::Shift({40, 5}));  // its middle was that of the building

    Morvel().SetActiveTemplate(Morvel().Templates().GetItemByCode("SUWP"), true, true);
    host.user = {Click(x + 50, y + 11), Click(x + 18, y + 10), kReset};
    driver.Press("SBOdnosnik");
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,"});
    const QMap<QString, QStringList> written = ContentOf(dir.filePath("mapa.gml"));
    ASSERT_EQ(written.size(), 2);
    EXPECT_THAT(written.last(), testing::IsSupersetOf({"7483550.1250", "7483518.1250"}));
    driver.Told();
}

TEST_P(Program, UpdatingLabelsCorrectsHeightsAndSparesWhatIsNotTheObjects) {
    QFile awkward(TEST_DATA "/Awkward.gml");
    ASSERT_TRUE(awkward.open(QIODevice::ReadOnly));
    host.drawing.path = dir.filePath("mapa.dgn");
    ASSERT_TRUE(platform::WriteFile(host.drawing.path, {}));
    const QString text = QString::fromUtf8(awkward.readAll()).remove(QRegularExpression("<e:tekst>.*</e:tekst>"));
    ASSERT_TRUE(platform::WriteFile(dir.filePath("powiat.gml"), text.toUtf8()));
    driver.Reply("walidację składniową", platform::Prompts::Answer::No);
    ImportGml(dir.filePath("powiat.gml"));

    for (const auto drawing = cad::CadReadAllElements(); const auto& entity : *drawing) {
        QString attributes = entity->Get_XDataString();
        if (!attributes.contains("rzednaDolu=")) continue;
        misc::SetXDataValue(attributes, u"rzednaDolu"_s, u"210.85"_s);
        ASSERT_TRUE(cad::CadWriteElementXDataByHandle(entity->Get_Handle(), attributes));
    }
    host.user = {Click(7499990, 5799990), Click(7500025, 5799990), Click(7500025, 5800025), Click(7499990, 5800025),
                 Click(7499990, 5799990)};
    if (!cad::Bridge().IsUstn()) host.user.push_back(kReset);
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("EGBU"));  // it has no label, and encloses another's
    UpdateAllLabels();

    QStringList shown;
    for (const auto drawing = cad::CadReadAllElements(); const auto& entity : *drawing) {
        if (const auto label = cad::As<cad::ICadModelTextEntity>(entity)) shown += label->Get_TextString();
        for (const gml::Text& label : gml::TextsOfSymbol(*entity)) shown += label->Get_TextString();
    }
    EXPECT_THAT(shown, testing::UnorderedElementsAre("208.00", "212.00", "210.85", "m2", "7a", "w", "w110"));
}

TEST_P(Program, LabelsFollowTheAttributes) {
    Import(kSample);
    const auto isLabel = [](const Ref& entity) { return entity->Get(8).Text() == "EGBU_opis"; };
    const Ref ofNeighbour = (*std::ranges::find_if(host.drawing.entities, isLabel))->Copy();
    Transform(*ofNeighbour, Affine::Shift({20, 15}));
    ofNeighbour->Set(1, u"g1"_s);  // a label is copied, and corrected there
    host.drawing.Adopt(ofNeighbour);
    const auto building = FirstOn("EGBU");
    Morvel().ShowElement(building);
    driver.Use(window.Attributes());
    driver.Fill("liczbaKondygnacjiNadziemnych", "7");
    driver.Press("Zapisz");
    EXPECT_EQ(TextOn("EGBU_opis"), "m7");
    if (!cad::Bridge().IsUstn()) {
        const Ref layer = host.drawing.Entry("LAYER", "EGBU_opis");
        layer->Set(70, 4);  // locked
        driver.Fill("liczbaKondygnacjiNadziemnych", "8");
        driver.Press("Zapisz");
        EXPECT_EQ(driver.Told(), QStringList("Nie udało się zmienić opisów: 1. Sprawdź, czy ich warstwy nie są "
                                             "zablokowane."));
        layer->Set(70, 0);
        driver.Fill("liczbaKondygnacjiNadziemnych", "7");
        driver.Press("Zapisz");
    }

    QString attributes = FirstOn("EGBU")->Get_XDataString();
    EXPECT_EQ(attributes, building->Get_XDataString().replace("Nadziemnych=2", "Nadziemnych=7"));
    ASSERT_TRUE(cad::CadWriteElementXDataByHandle(building->Get_Handle(), attributes.replace("nych=7", "nych=9")));
    driver.Use(window);
    driver.Press("AktualizacjaOpisow");
    EXPECT_EQ(TextOn("EGBU_opis"), "m9");
    EXPECT_EQ(ofNeighbour->Get(1).Text(), "g1");

    Morvel().ShowElement(FirstOn("EGBU"));
    driver.Use(window.Attributes());
    driver.Fill("powZabudowy", "");
    driver.Press("Zapisz");
    EXPECT_EQ(driver.Told(), QStringList("Brak wymaganego atrybutu \"Pow. zabudowy [m²]\""));
    driver.Reply("Zapisać zmienione atrybuty", platform::Prompts::Answer::Yes);
    EXPECT_FALSE(window.Attributes().Close());
    EXPECT_EQ(driver.Told(), QStringList("Brak wymaganego atrybutu \"Pow. zabudowy [m²]\""));
    driver.Reply("Zapisać zmienione atrybuty", platform::Prompts::Answer::No);
    EXPECT_TRUE(window.Attributes().Close());
    Morvel().ShowElement(FirstOn("EGBU"));
    driver.Fill("powZabudowy", "5,5");
    driver.Fill("numerKW", "KR1/7");
    driver.Fill("lacznaPowUzytkowaLokaliWyodrebnionych", "12");
    driver.Press("Zapisz");
    Export(qEnvironmentVariable("KEEP_GML", dir.filePath("mapa.gml")));
    EXPECT_THAT(Reported(), testing::HasSubstr("Nieprawidłowa wartość atrybutu \"Pow. zabudowy [m²]\": 5,5 "));
}

TEST_P(Program, ALabelThatTheUserCorrectsOnTheMapStaysAndIsReported) {
    Import(kSample);
    const auto isLabel = [](const Ref& entity) { return entity->Get(8).Text() == "EGBU_opis"; };
    const Ref label = *std::ranges::find_if(host.drawing.entities, isLabel);
    label->Set(1, u"m3"_s);
    Morvel().ShowElement(FirstOn("EGBU"));
    driver.Use(window.Attributes());
    driver.Fill("powZabudowy", "121");
    driver.Press("Zapisz");
    EXPECT_EQ(label->Get(1).Text(), "m3");
    Export(dir.filePath("mapa.gml"));
    EXPECT_EQ(Reported(), "Opis \"m3\" różni się od atrybutów obiektu: \"m2\" \n");

    driver.Use(window.Attributes());
    driver.Fill("liczbaKondygnacjiNadziemnych", "4");
    driver.Press("Zapisz");
    EXPECT_EQ(label->Get(1).Text(), "m4");
    label->Set(1, u"m 4"_s);
    Export(dir.filePath("mapa.gml"));
    EXPECT_EQ(Reported(), "");
}

TEST_P(Program, AFurtherLabelIsReportedWhenItContradictsItsObject) {
    Import(kSample);
    const struct {
        const char *label, *copy;
        bool isReported;
    } cases[] = {{"w110", "w90", true}, {"w110", "110", false},
                 {"m2", "m3", true},    {"m2", "12a", false},  // the number of the house
                 {"122", "123", true},  {"122", "122", false}};
    for (const auto& [label, corrected, isReported] : cases) {
        const Ref copy = TextThatSays(label)->Copy();
        Transform(*copy, Affine::Shift({0.5, 0}));
        copy->Set(1, QString(corrected));
        host.drawing.Adopt(copy);
        Export(dir.filePath("mapa.gml"));
        const QString report = u"Opis \"%1\" różni się od atrybutów obiektu: \"%2\" \n"_s.arg(corrected, label);
        EXPECT_EQ(Reported(), isReported ? report.toStdString() : "");
        host.drawing.Erase(copy);
    }
}

TEST_P(Program, TheOneLabelOfAPointWithTwoHeightsFollowsTheOneThatItShows) {
    host.user = {Click(7483500, 5796200), cad::Bridge().IsUstn() ? kReset : kEscape};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("SURZ"));
    const auto labels = std::make_shared<cad::CmEntities>();
    labels->AddText("102.35", {7483501, 5796201}, 1)->Set_XDataString("LINK=" + Morvel().ShownElement->Get_Handle());
    DrawInHost(labels);
    const Ref label = TextThatSays("102.35");
    driver.Use(window.Attributes());
    const auto save = [&](const char* top, const char* bottom) {
        driver.Fill("rzednaGory", top);
        driver.Fill("rzednaDolu", bottom);
        driver.Press("Zapisz");
        return label->Get(1).Text();
    };
    save("102.35", "109.80");
    EXPECT_EQ(save("112.35", "109.80"), "112.35");

    label->Set(1, u"112.53"_s);
    Export(dir.filePath("mapa.gml"));
    EXPECT_THAT(Reported(), testing::HasSubstr("Opis \"112.53\" różni się od atrybutów obiektu: \"112.35\""));
    driver.Press("AktualizacjaOpisow");
    EXPECT_EQ(label->Get(1).Text(), "112.35");

    label->Set(1, u"109.80"_s);
    driver.Use(window.Attributes());
    EXPECT_EQ(save("112.35", "109.85"), "109.85");

    label->Set(1, u"112.35"_s);
    host.drawing.Adopt(label->Copy());
    const Ref second = host.drawing.Last();
    EXPECT_EQ(save("112.45", "109.85"), "112.45");
    EXPECT_EQ(second->Get(1).Text(), "112.45");
    Export(dir.filePath("mapa.gml"));
    EXPECT_THAT(Reported(), testing::Not(testing::HasSubstr("Opis")));
    host.drawing.Erase(second);

    save("112.35", "");
    for (const char* height : {"112.35", "113.90"}) {
        host.drawing.Adopt(label->Copy());
        host.drawing.Last()->Set(1, QString(height));
    }
    Export(dir.filePath("mapa.gml"));
    EXPECT_THAT(Reported(), testing::HasSubstr("Opis \"113.90\" różni się od atrybutów obiektu: \"112.35\""));
}

TEST_P(Program, AHeightWhoseTextWasErasedIsReported) {
    Import(kSample);
    TextThatSays("112.4")->Set(1, u""_s);
    Export(dir.filePath("mapa.gml"));
    EXPECT_EQ(Reported(), "Usunięto opis z wartością obiektu. W pliku jest poprzednia: \"112.4\" \n");
}

TEST_P(Program, AHeightThatWasCorrectedInATextGoesOutAlsoWhenItsLayerIsHidden) {
    Import(kSample);
    TextThatSays("112.4")->Set(1, u"115.9"_s);
    host.drawing.Entry("LAYER", "OTRN_opis")->Set(62, -7);
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",BDOT500,", .OnlyVisibleLayers = true});
    int corrected = 0;
    for (const QStringList& facts : ContentOf(dir.filePath("mapa.gml"))) corrected += facts.contains("rzedna=115.9");
    EXPECT_EQ(corrected, 1);
    driver.Told();
}

TEST_P(Program, AHeightThatStandsInATextIsShownAndCorrectedAsANumber) {
    Import(kSample);
    Morvel().ShowElement(FirstOn("OTRN"));
    driver.Use(window.Attributes());
    EXPECT_EQ(driver.Text("rzedna"), "112.4");
    driver.Fill("rzedna", "116.33");
    driver.Press("Zapisz");
    EXPECT_EQ(misc::GetXDataValue(FirstOn("OTRN")->Get_XDataString(), u"rzedna"), "116.33");
}

}  // namespace
}  // namespace morvel
