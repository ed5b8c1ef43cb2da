#include "APPS/Morvel/tests/RunningMorvel.h"

namespace morvel {
namespace {

INSTANTIATE_TEST_SUITE_P(Morvel, Program, testing::Values(kAcad, kUstn8),
                         [](const auto& info) { return info.param.name; });

TEST_P(Program, TheCountysMapComesBackWholeWithANewFence) {
    Import(kSample);
    EXPECT_NO_THROW(FirstOn("OTRK_wypelnienie"));

    host.user = {Click(7483500.25, 5796200.5), Click(7483520.75, 5796205.5), kReset};
    driver.Type("EditSearch", "Ogrodzenie trw");
    driver.Key(Qt::Key_Return);
    driver.Use(window.Attributes());
    driver.Fill("informacjaDodatkowa", "$5 siatka (nowa); <żółta> & wysoka");
    driver.Reply("Zapisać zmienione atrybuty", platform::Prompts::Answer::Yes);  // he forgets to, before the export

    const QString path = qEnvironmentVariable("KEEP_GML", dir.filePath("mapa.gml"));  // to validate it by hand
    Export(path);
    for (const TEntityError& entry : ExchangeReport::The().EntList())
        EXPECT_EQ(entry.EntryType, TEntityError::kInformation) << entry.Desc.toStdString();

    QMap<QString, QStringList> written = ContentOf(path);
    const QMap<QString, QStringList> given = ContentOf(kSample);
    for (const auto& [id, facts] : given.asKeyValueRange()) ASSERT_EQ(written.take(id), facts) << id.toStdString();
    written.removeIf([](const auto& object) { return object.key().startsWith("label of "); });
    ASSERT_EQ(written.size(), 1);
    for (const char* fact :
         {"informacjaDodatkowa=$5 siatka (nowa); <żółta> & wysoka", "rodzajOgrodzenia=o", "7483520.7500"})
        EXPECT_TRUE(written.first().contains(fact)) << fact;
}

struct OtherRoads : Program {};
INSTANTIATE_TEST_SUITE_P(Morvel, OtherRoads, testing::Values(kAcadDde, kIcad, kUstn10, kUstn8Dde, kUstn7),
                         [](const auto& info) { return info.param.name; });

TEST_P(OtherRoads, TheSampleComesBackWholeOrTheReportSaysWhatIsLost) {
    const QString path = dir.filePath("mapa.gml");
    Import(kSample);  // nobody blames the file
    const std::string ofImport = Reported();
    EXPECT_GE(host.Shown().filter("INSERT").size(), 42);  // the symbols
    Export(path);
    if (cad::Bridge().IsUstn() && !cad::Bridge().HasObjects()) {
        EXPECT_THAT(ofImport, testing::HasSubstr("nie przenosi atrybutów"));
        EXPECT_THAT(Reported(), testing::HasSubstr("nie przenosi atrybutów"));
        EXPECT_EQ(ExchangeReport::The().EntriesCount(), 1);
        EXPECT_EQ(driver.Told(), QStringList("Eksport GML: Brak obiektów do wyeksportowania."));
        EXPECT_FALSE(QFile::exists(path));
        return;
    }
    EXPECT_EQ(ofImport + Reported(), "");
    EXPECT_EQ(driver.Told(), QStringList("Eksport GML: Zakończono."));
    QMap<QString, QStringList> written = ContentOf(path);
    const QMap<QString, QStringList> given = ContentOf(kSample);
    for (const auto& [id, facts] : given.asKeyValueRange())
        EXPECT_EQ(Differences(facts, written.take(id)), "") << id.toStdString();
    EXPECT_EQ(written.keys(), QStringList());
}

// The window keeps the source of the map before.
TEST_P(Program, AFileOfAnotherMapIsNotReportedAsDeletedUnasked) {
    const QString path = dir.filePath("roznice.gml");
    Import(kSample);
    driver.Reply("żadnego obiektu z pliku źródłowego Awkward.gml", platform::Prompts::Answer::No);
    EXPECT_THROW(ExportGml({.Path = path, .SourcePath = TEST_DATA "/Awkward.gml", .Bases = ",EGiB,GESUT,BDOT500,"}),
                 platform::Abort);
    EXPECT_FALSE(QFile::exists(path));
}

TEST_P(Program, AFileOfThisMapIsComparedUnasked) {
    const QString source = dir.filePath("mapa.gml"), path = dir.filePath("roznice.gml");
    const auto compare = [&] {
        driver.Told();
        ExportGml({.Path = path, .SourcePath = source, .Bases = ",EGiB,GESUT,BDOT500,"});
        EXPECT_THAT(Reported(), testing::Not(testing::HasSubstr("Usunięty obiekt")));
        EXPECT_EQ(driver.Told(), QStringList("Eksport GML: Zakończono."));
    };
    host.user = {Click(7483500, 5796200), Click(7483520, 5796205), kReset};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("SUWP"));
    Export(source);  // which gives the new objects their identifiers
    compare();

    host.Open({});
    Import(kSample);
    QFile sample(kSample);
    ASSERT_TRUE(sample.open(QIODevice::ReadOnly));
    ASSERT_TRUE(platform::WriteFile(source, sample.readAll().replace("2024-05-06T10", "2025-05-06T10")));  // versions
    compare();

    host.Open({});  // only land cover, which an export detects
    const QScopedValueRollback detected(GmlCoverSurfaces, true);
    host.user = {Click(7483500, 5796200),
                 Click(7483509, 5796200),
                 Click(7483509, 5796209),
                 Click(7483500, 5796200),
                 kReset,
                 Click(7483507, 5796203),
                 kEscape};
    for (const auto& [code, kind] : {std::pair("GRPT", "Linear"), {"OTZT", "Symbol"}})
        Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode(code, kind));
    ExportGml({.Path = source, .Bases = ",BDOT500,"});
    compare();
}

TEST_P(Program, AnAwkwardFileComesBackWholeAndUnchanged) {
    const QString source = qEnvironmentVariable("GIVEN_GML", TEST_DATA "/Awkward.gml");
    const QString path = qEnvironmentVariable("KEEP_GML", dir.filePath("mapa.gml"));
    host.drawing.path = dir.filePath("mapa.dgn");  // very long attributes are kept beside it
    ASSERT_TRUE(platform::WriteFile(host.drawing.path, {}));
    driver.ReplyFiles("Import GML", QStringList(source));
    driver.Reply("walidację składniową", platform::Prompts::Answer::No);  // some of its objects have no template
    driver.Press("ImportGml");
    ASSERT_EQ(driver.Told(), QStringList());
    EXPECT_EQ(Reported(), "");
    Export(path);
    EXPECT_EQ(Reported(), "");
    QMap<QString, QStringList> written = ContentOf(path);
    const QMap<QString, QStringList> given = ContentOf(source);
    for (const auto& [id, facts] : given.asKeyValueRange())
        EXPECT_EQ(Differences(facts, written.take(id)), "") << id.toStdString();
    EXPECT_EQ(written.keys(), QStringList());

    GmlExportUnchanged = false;
    ExportGml({.Path = dir.filePath("roznice.gml"), .SourcePath = source, .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_EQ(Reported(), "");
    EXPECT_EQ(ContentOf(dir.filePath("roznice.gml")).keys(), QStringList());
    driver.Told();
}

// Its producer gives an upright symbol a quarter turn.
TEST_P(Program, SymbolsThatNobodyTurnedGoOutAsTheyCame) {
    QFile awkward(TEST_DATA "/Awkward.gml");
    ASSERT_TRUE(awkward.open(QIODevice::ReadOnly));
    const QString source = dir.filePath("powiat.gml"), path = dir.filePath("mapa.gml");
    const QByteArray text = awkward.readAll().replace("?>", "?><!-- GEO-INFO 7 -->").replace(">1.25<", ">4.71238898<");
    ASSERT_TRUE(platform::WriteFile(source, text));
    driver.Reply("walidację składniową", platform::Prompts::Answer::No);
    ImportGml(source);
    GmlExportUnchanged = true;
    for (const QString& compared : {QString(), source}) {
        ExportGml({.Path = path, .SourcePath = compared, .Bases = ",EGiB,GESUT,BDOT500,"});
        const QMap<QString, QStringList> written = ContentOf(path), given = ContentOf(source);
        for (const auto& [id, facts] : given.asKeyValueRange())
            EXPECT_EQ(Differences(facts, written[id]), "") << id.toStdString();
    }
    GmlExportUnchanged = false;
    ExportGml({.Path = path, .SourcePath = source, .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_THAT(Reported(), testing::Not(testing::HasSubstr("Plik różnicowy nie zawiera")));
    driver.Told();
}

TEST_P(Program, ElementsWithoutAttributesAndTextsWithoutObjectsAreCountedByLayer) {
    host.user = {Click(7483500, 5796200), kReset};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("OTZL"));
    host.user = {Click(7483500, 5796210), Click(7483550, 5796210), kReset};
    driver.ReplyInput("Nazwa symbolu", "LISCIASTE");
    driver.ReplyInput("Liczba symboli", "6");
    driver.Use(window);
    driver.Press("Szpaler");
    const auto own = std::make_shared<cad::CmEntities>();
    own->AddText("e", {7483510, 5796245}, 1)->Set_LayerName("SUEP_opis");
    own->AddText("uwaga", {7483510, 5796249}, 1)->Set_LayerName("moje");
    for (const char* layer : {"moje", "EGBU", "EGBU"})  // two walls of a house
        own->Add3DPoly(cad::TCadPoint3DArray{{7483510, 5796249}, {7483520, 5796249}})->Set_LayerName(layer);
    own->InsertBlock({7483510, 5796255}, "LISCIASTE", 1, 1, 1, 0)->Set_LayerName("OTKJ");
    DrawInHost(own);
    Export(dir.filePath("mapa.gml"));
    EXPECT_THAT(Reported(), testing::AllOf(testing::HasSubstr("bez atrybutów na warstwie OTZL: 6."),
                                           testing::HasSubstr("nie pasują do obiektów warstwy EGBU: 2"),
                                           testing::HasSubstr("nie pasują do obiektów warstwy OTKJ: 1"),
                                           testing::HasSubstr("SUEP_opis, które nie są opisami żadnego obiektu: 1."),
                                           testing::HasSubstr("Nowy obiekt")));
    EXPECT_EQ(ExchangeReport::The().EntriesCount(), 5);
}

TEST_P(Program, AnAreaThatNoLongerFitsItsOutlineIsReported) {
    Import(kSample);
    const auto extendLast = [&](const char* layer) {
        const auto isOnIt = [&](const Ref& entity) { return entity->Get(8).Text() == layer; };
        const auto last = std::ranges::find_if(host.drawing.entities.rbegin(), host.drawing.entities.rend(), isOnIt);
        Transform(**last, Affine::Scale((*last)->Points()[0], 1, 2));
    };
    extendLast("OTKJ");
    extendLast("EGDE");
    host.user = {Click(7483600, 5796200), Click(7483606, 5796200), Click(7483606, 5796205), Click(7483600, 5796205),
                 Click(7483600, 5796200)};
    if (!cad::Bridge().IsUstn()) host.user.push_back(kReset);
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("EGBU"));
    extendLast("EGBU");
    for (const bool isDifference : {false, true}) {
        ExportGml({.Path = dir.filePath("mapa.gml"),
                   .SourcePath = isDifference ? kSample : QString(),
                   .Bases = ",EGiB,GESUT,BDOT500,"});
        const QString reported = QString::fromStdString(Reported());
        EXPECT_TRUE(reported.contains("Atrybut \"Pow. zabudowy [m²]\" (30) nie zgadza się z powierzchnią obrysu (60)"));
        EXPECT_EQ(reported.count("z powierzchnią obrysu"), isDifference ? 2 : 1) << Reported();
    }
    driver.Told();
}

TEST_P(Program, AnObjectThatCannotBeReadIsInTheReportOfTheExport) {
    host.drawing.Add("HATCH", {});
    host.drawing.Add("HATCH", {})->xdata[cad::kXDataAppName] = {{1000, "KOD=EGBU"}};
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,"});
    ASSERT_EQ(ExchangeReport::The().EntriesCount(), 1);
    EXPECT_THAT(Reported(), testing::HasSubstr("Pominięto obiekt"));
    driver.Told();
}

TEST_P(Program, AnObjectThatCannotBeReadIsNotDeletedInTheRegister) {
    Import(kSample);
    const auto isBuilding = [](const Ref& entity) { return entity->Get(8).Text() == "EGBU"; };
    (*std::ranges::find_if(host.drawing.entities, isBuilding))->kind = "HATCH";
    GmlExportUnchanged = false;
    ExportGml({.Path = dir.filePath("roznice.gml"), .SourcePath = kSample, .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_THAT(Reported(), testing::AllOf(testing::HasSubstr("Pominięto obiekt"),
                                           testing::Not(testing::HasSubstr("Opis \""))));  // of its label
    EXPECT_EQ(ContentOf(dir.filePath("roznice.gml")).keys(), QStringList());
    driver.Told();
}

// A road's boundary points beyond the map are not in the county's file, so their identifiers stand in its attributes.
TEST_P(Program, ALongParcelIsNotDeletedInTheRegisterWhenItsDrawingIsSavedUnderAnotherName) {
    QFile sample(kSample);
    ASSERT_TRUE(sample.open(QIODevice::ReadOnly));
    QByteArray text = sample.readAll(), points;
    for (int i = 0; i < 200; ++i)
        points += "<egb:punktGranicyDzialki xlink:href=\"PL.PZGiK.9999.EGiB_" + QByteArray(60, 'a') +
                  QByteArray::number(i) + "\"/>";
    const QString source = dir.filePath("powiat.gml"), path = dir.filePath("roznice.gml");
    ASSERT_TRUE(platform::WriteFile(source, text.insert(text.indexOf("<egb:punktGranicyDzialki"), points)));
    host.Save(dir.filePath("wczoraj.dgn"));
    host.Open(dir.filePath("wczoraj.dgn"));
    Import(source);
    host.Save(dir.filePath("dzis.dgn"));
    host.Open(dir.filePath("dzis.dgn"));
    GmlExportUnchanged = false;
    ExportGml({.Path = path, .SourcePath = source, .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_EQ(ContentOf(path).keys(), QStringList());
    EXPECT_THAT(Reported(), testing::HasSubstr(cad::Bridge().IsUstn() ? "nie ma w pliku dzis.dgn.nvb" : ""));
    driver.Told();
}

TEST_P(Program, TheFileNamesTheCoordinateSystemOfItsObjects) {
    Import(kSample);
    for (int i = 0; i < 120; ++i)  // a legend
        host.drawing.Add("LINE", {{10, ValueOf({100, 100.0 + i})}, {11, ValueOf({110, 100.0 + i})}});
    host.user = {Click(6500000, 5796200), Click(6500020, 5796205), kReset};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("OTOO"));
    Export(dir.filePath("mapa.gml"));
    EXPECT_THAT(Reported(), testing::HasSubstr("Obiekt leży poza układem współrzędnych pliku (2000/7)"));
    QFile file(dir.filePath("mapa.gml"));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QByteArray text = file.readAll();
    EXPECT_GT(text.count("srsName=\"urn:ogc:def:crs:EPSG::2178\""), 100);
}

// Its producer counts the angles of labels from the north, so 30 is 60 degrees in the drawing.
TEST_P(Program, AFileOf2015ComesBackWithItsLabelsTurnedAsTheyWere) {
    Morvel().Config.SchemaYear = 2015;
    Morvel().ApplyConfiguration();
    QFile map(TEST_DATA "/../gml/tests/Map2015.gml");
    ASSERT_TRUE(map.open(QIODevice::ReadOnly));
    const QString source = dir.filePath("powiat.gml"),
                  path = qEnvironmentVariable("KEEP_GML", dir.filePath("mapa.gml"));
    ASSERT_TRUE(platform::WriteFile(source, map.readAll().replace("Ukl.Geod.", "GEO-INFO 7")));
    ImportGml(source);
    Morvel().ShowElement(FirstOn("EGDE"));  // a parcel looks like one, but has the attributes of its own edition
    EXPECT_EQ(window.Attributes().findChild<QWidget*>("numerKW"), nullptr);
    ExportGml({.Path = path, .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_EQ(Reported(), "");
    QMap<QString, QStringList> given = ContentOf(source), written = ContentOf(path);
    EXPECT_NEAR(written["k1"].filter("katObrotu").value(0).section(u'=', 1).toDouble(), 300, 1e-4);
    given.remove("k1");
    for (const auto& [id, facts] : given.asKeyValueRange())
        EXPECT_EQ(Differences(facts, written[id]), "") << id.toStdString();

    GmlExportUnchanged = true;
    ExportGml({.Path = path, .SourcePath = source, .Bases = ",EGiB,GESUT,BDOT500,"});
    EXPECT_EQ(Reported(), "");
    EXPECT_TRUE(ContentOf(path)["k1"].contains("katObrotu=30"));
    driver.Told();

    host.user = {Click(7500000, 5800020), Click(7500010, 5800020), kReset};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("SUWP"));
    ExportGml({.Path = dir.filePath("nowa.gml"), .Bases = ",GESUT,"});
    EXPECT_TRUE(Reported().starts_with("Szablon obiektu jest z innej wersji schematu niż wybrana (2015)"));
}

TEST_P(Program, AGermanFileHasItsLabelsAndMarksOfAccuracy) {
    Import(TEST_DATA "/German.xml");
    const auto point = cad::As<cad::ICadModelSymbolEntity>(FirstOn("GST 2 (Abweichung bis 6 cm)"));
    EXPECT_EQ(point->Get_InsertionPoint(), (cad::TCadPoint3D{400010.5, 5700020.25}));
    const auto label = cad::As<cad::ICadModelTextEntity>(FirstOn("AX_Flurstueck_O"));
    EXPECT_EQ(label->Get_TextString(), "17/3");
    EXPECT_EQ(misc::GetXDataValue(label->Get_XDataString(), u"LINK"), FirstOn("AX_Flurstueck")->Get_Handle());
    EXPECT_EQ(label->Get_Alignment(), 8);
    EXPECT_NEAR(label->Get_Rotation(), 0.5, 1e-6);
    EXPECT_EQ(TextOn("AP_PTO_O"), "Mühlstraße");
}

TEST_P(Program, AttributesAddedToAnImportedObjectStandWhereTheSchemaHasThem) {
    driver.Reply("walidację składniową", platform::Prompts::Answer::No);
    ImportGml(TEST_DATA "/../gml/tests/Map2021.gml");
    Morvel().ShowElement(FirstOn("SURZ_W_przewod"));
    driver.Use(window.Attributes());
    for (const auto& [key, value] :
         {std::pair{"rzedna", "209"}, {"rzednaGory", ""}, {"rzednaGory", "210.25"}, {"numerOperatu", "P.1"}}) {
        driver.Fill(key, value);
        driver.Press("Zapisz");
    }
    Export(dir.filePath("mapa.gml"));
    QFile written(dir.filePath("mapa.gml"));
    ASSERT_TRUE(written.open(QIODevice::ReadOnly));
    EXPECT_TRUE(
        QString::fromUtf8(written.readAll())
            .contains(QRegularExpression(
                R"(P\.1</ges:numerOperatu>\s*<ges:geometria>[^_]*<ges:rzednaGory>210.25\S*\s*<ges:rzednaDolu>\S*\s*<ges:rzedna>209<)")));
}

// Stops the command at the first and at a later step of each of its stages in turn. Gives their titles.
QStringList StopAtEveryStage(const std::function<void()>& command, const std::function<void()>& checkAfterStop) {
    platform::ScriptedProgress user;
    QSet<std::pair<QString, qint64>> tried;
    QStringList stages;
    user.BeforeStep = [&](const platform::Progress& work) {
        if ((work.Done() != 0 && work.Done() != 20) || tried.contains({work.Title(), work.Done()})) return;
        tried.insert({work.Title(), work.Done()});
        stages << work.Title();
        user.StopAfter(work.Done());
    };
    for (qsizetype before = 0;; before = stages.size()) {
        try {
            command();
            EXPECT_EQ(stages.size(), before) << "not stopped at " << stages.last().toStdString();
            return stages;
        } catch (const platform::Progress::Stopped&) {
            SCOPED_TRACE(stages.last().toStdString());
            checkAfterStop();
        }
    }
}

TEST_P(Program, AStoppedImportOrExportLeavesTheDrawingAndTheFileAsTheyWere) {
    host.drawing.Add("CIRCLE", {{10, ValueOf({7483500, 5796200})}, {40, 1.0}});
    const QStringList shown = host.Shown();
    QStringList stages = StopAtEveryStage([] { ImportGml(kSample); }, [&] { EXPECT_EQ(host.Shown(), shown); });
    EXPECT_TRUE(stages.contains(cad::Bridge().IsUstn() ? "Zapisuję atrybuty..." : "Ładuję obiekty..."));

    const QDir folder(dir.filePath("wynik"));
    ASSERT_TRUE(folder.mkpath("."));
    stages =
        StopAtEveryStage([&] { ExportGml({.Path = folder.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"}); },
                         [&] { EXPECT_TRUE(folder.isEmpty()); });
    EXPECT_TRUE(stages.contains("Analizuję obiekty na mapie..."));
    EXPECT_EQ(ContentOf(folder.filePath("mapa.gml")).keys(), ContentOf(kSample).keys());
    driver.Told();
}

TEST_P(Program, OnlyOfficialCodesReachTheRegister) {
    for (const char* code : {"SUWP", "SURZ"}) {
        host.user = {Click(7483500, 5796200), Click(7483520, 5796205), kReset};
        Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode(code));
        const auto labels = std::make_shared<cad::CmEntities>();
        labels->AddText("opis", {7483510, 5796203}, 1)->Set_XDataString("LINK=" + Morvel().ShownElement->Get_Handle());
        DrawInHost(labels);
    }
    Export(dir.filePath("mapa.gml"));
    const auto objects = ContentOf(dir.filePath("mapa.gml"));
    QStringList codes;
    for (const QStringList& facts : objects) codes += facts.filter("kodObiektu");
    EXPECT_EQ(objects.keys().filter("label of ").size(), 2);
    EXPECT_EQ(codes, QStringList("kodObiektu=SUWP"));
}

TEST_P(Program, ImportedAndDrawnObjectsHaveTheirHuesInTheHostsOwnNumbers) {
    const auto hueOn = [&](const QString& layer) {
        const cad::Palette& palette = cad::Bridge().IsUstn() ? cad::kUstnPalette : cad::kAciPalette;
        return QColor(cad::SwapRedBlue(palette.at(FirstOn(layer)->Get_Color()))).hue();
    };
    Import(kSample);
    host.user = {Click(0, 0), Click(5, 5), kReset};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("SUCP"));
    constexpr int kNone = -1, kRed = 0, kBrown = 30, kGreen = 120, kBlue = 240, kViolet = 300;
    for (const auto& [layer, hue] : {std::pair("EGBU", kNone),
                                     {"EGBU_opis", kNone},
                                     {"EGDE", kGreen},
                                     {"SUWP", kBlue},
                                     {"SUKP", kBrown},
                                     {"SUEP", kRed},
                                     {"SUCP", kViolet}})
        EXPECT_NEAR(hueOn(layer), hue, 10) << layer;
}

TEST_P(Program, WhatTheRegisterWritesBesideItsObjectsIsNotReported) {
    QFile sample(kSample);
    ASSERT_TRUE(sample.open(QIODevice::ReadOnly));
    for (const char* text : {"w110\nPE", "w110\\nPE", "stary (g63); 1"}) {
        const QByteArray label = "<ges:tekst>" + QByteArray(text) + "</ges:tekst></ges:Etykieta>";
        sample.seek(0);
        ASSERT_TRUE(
            platform::WriteFile(dir.filePath("powiat.gml"), sample.readAll().replace("</ges:Etykieta>", label)));
        host.Open({});
        Import(dir.filePath("powiat.gml"));
        Export(dir.filePath("mapa.gml"));
        EXPECT_EQ(Reported(), "") << text;
    }
}

TEST_P(Program, ADamagedFileLeavesTheDrawingEmptyAndIsOfferedForValidation) {
    QFile sample(kSample);
    ASSERT_TRUE(sample.open(QIODevice::ReadOnly));
    ASSERT_TRUE(platform::WriteFile(dir.filePath("cut.gml"), sample.read(9000)));
    driver.ReplyFiles("Import GML", QStringList(dir.filePath("cut.gml")));
    driver.Reply("walidację składniową", platform::Prompts::Answer::Yes);
    driver.Press("ImportGml");
    EXPECT_EQ(host.Shown(), QStringList());
    EXPECT_TRUE(driver.Told().value(0).startsWith("Brak preinstalowanych schematów"));
    EXPECT_TRUE(TXmlValidFrmMain::Shown().findChild<QPlainTextEdit*>()->toPlainText().contains("NEGATYWNY"));
    for (QWidget* shown : {window.findChild<QWidget*>("EntityErrorListFrm"), (QWidget*)&TXmlValidFrmMain::Shown()})
        EXPECT_EQ(shown->windowHandle()->transientParent(),
                  window.windowHandle());  // or it would lie under the palette

    Export(dir.filePath("none.gml"));
    EXPECT_EQ(driver.Told(), QStringList("Eksport GML: Brak obiektów do wyeksportowania."));
    EXPECT_FALSE(QFile::exists(dir.filePath("none.gml")));
}

}  // namespace
}  // namespace morvel
