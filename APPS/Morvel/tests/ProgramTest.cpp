#include "APPS/Morvel/tests/RunningMorvel.h"

namespace morvel {
namespace {

TEST_P(Program, JoinedAndDividedParcelsNameTheBoundaryPointsOfTheirOutlines) {
    ImportGml(kSample);
    const auto at = [](double north, double east) { return Click(7483000 + east, 5796000 + north); };
    host.user = {at(278.065, 501.765), at(289.01, 531.835)};
    driver.Press("Polacz");
    host.user = {at(267.12, 471.695), at(249.44, 461.11), at(260.38, 491.18)};
    driver.Press("Podziel");
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",EGiB,GESUT,BDOT500,"});
    const QMap<QString, QStringList> written = ContentOf(dir.filePath("mapa.gml"));
    for (const auto& [parcel, facts] : written.asKeyValueRange())
        for (const QString& link : facts.filter("punktGranicyDzialki->"))
            for (const QString& fact : written[link.section("->", 1)])
                EXPECT_TRUE(fact.contains('=') || facts.contains(fact)) << parcel.toStdString() << fact.toStdString();
    EXPECT_EQ(QString::fromStdString(Reported()).count("więcej załamań granicy niż punktów granicznych"), 2);
    driver.Told();
}

TEST_P(Program, AParcelThatWasDrawnBackToItsFirstPointIsDividedIntoParcels) {
    host.user = {Click(0, 0), Click(50, 0), Click(50, 50), Click(0, 50), Click(0, 0), kReset};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("EGDE"));
    host.user = {Click(50, 25), Click(20, 0), Click(20, 50)};
    driver.Press("Podziel");
    const auto parts = cad::CadReadAllElements();
    ASSERT_EQ(parts->Count(), 2);
    for (const auto& part : *parts) EXPECT_TRUE(cad::IsClosedShape(*part));
}

TEST_P(Program, ADrainThatWasDrawnRoundAYardStaysALine) {
    host.user = {Click(0, 0), Click(50, 0), Click(50, 50), Click(0, 50), Click(0, 0.00005), kReset};
    Morvel().ExecuteTemplate(*std::ranges::find_if(
        Morvel().Templates(), [](const auto& t) { return t.Code == u"SUKL" && t.GeometryType == u"Linear"; }));
    ExportGml({.Path = dir.filePath("mapa.gml"), .Bases = ",GESUT,"});
    QFile map(dir.filePath("mapa.gml"));
    ASSERT_TRUE(map.open(QIODevice::ReadOnly));
    EXPECT_FALSE(map.readAll().contains("<gml:Polygon"));
    driver.Told();
    host.user = {Click(50, 25), Click(20, 0)};
    driver.Press("Podziel");
    const auto parts = cad::CadReadAllElements();
    ASSERT_EQ(parts->Count(), 2);
    for (const auto& part : *parts) EXPECT_FALSE(cad::IsClosedShape(*part));
}

TEST_P(Program, ANewSlopeIsHatchedFromTheCrestThatIsShown) {
    const double x = 7483500.125, y = 5796200.375;
    host.user = {Click(x, y), Click(x + 20, y), Click(x + 20, y - 5), Click(x, y - 5), Click(x, y)};
    if (!cad::Bridge().IsUstn()) host.user.push_back(kReset);
    host.user.insert(host.user.end(), {Click(x + 0.3, y), Click(x + 19, y + 1)});
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("OTRK"));
    EXPECT_TRUE(FirstOn("OTRK")->Get_XDataString().contains(
        "poczatekGorySkarpy=5796200.375 7483500.125;koniecGorySkarpy=5796200.375 7483520.125"));
    EXPECT_NEAR(FirstOn("OTRK_wypelnienie")->GetBoundingBox()->Max.Y, y, 1e-3);
}

TEST_P(Program, ThePaletteDoesNotHideTheDialogThatItWaitsFor) {
    const auto isOnTop = [&] { return window.windowHandle()->flags().testFlag(Qt::WindowStaysOnTopHint); };
    driver.OnDialog("TGML_ExportFrm", [&](Driver& dialog) {
        EXPECT_FALSE(isOnTop());
        dialog.Press("Anuluj");
    });
    driver.Press("EksportGml");
    EXPECT_TRUE(isOnTop());
}

TEST_P(Program, WithoutAHostItSaysSoAndConnectsWhenOneComes) {
    const Product running = host.product;
    for (int round = 0; round < 2; ++round) {  // not started yet; then closed meanwhile
        host.product.className = host.product.ddeService = "gone";
        if (round == 0) window.ConnectToHost();
        driver.Press("KreslPolilinie");
        EXPECT_EQ(driver.Text("LabelHost"), "Brak połączenia z programem CAD");
        EXPECT_TRUE(window.isVisible() && window.centralWidget()->isEnabled());

        host.product = running;
        host.user = {Click(0, 0), Click(5, 5), kReset};
        driver.Press("KreslPolilinie");
        EXPECT_TRUE(driver.Text("LabelHost").startsWith("Połączono"));
        EXPECT_EQ(host.Shown().size(), round + 1);
        cad::CadReleaseAutomationObjects();
    }
}

TEST_P(Program, AnAttributeOffersTheCodesOfItsOwnRegister) {
    host.user = {Click(0, 0), Click(5, 5), kReset};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("SUWP"));
    driver.Use(window.Attributes());
    driver.Choose("status", "p - projektowany");  // owners and buildings have a status too
    driver.Press("Zapisz");
    EXPECT_TRUE(FirstOn("SUWP")->Get_XDataString().contains(";status=p"));
}

TEST_P(Program, OpenToolsCloseWithTheMainWindow) {
    driver.Press("PowierzchnieDzialek");
    const auto isShown = [](const QWidget* widget) { return widget->isVisible(); };
    EXPECT_GE(std::ranges::count_if(QApplication::topLevelWidgets(), isShown), 2);
    EXPECT_TRUE(window.close());
    EXPECT_EQ(std::ranges::count_if(QApplication::topLevelWidgets(), isShown), 0);
}

TEST_P(Program, ASymbolIsDrawnByItsName) {
    host.user = {Click(10, 20), cad::Bridge().IsUstn() ? kReset : kEscape};
    driver.ReplyInput("Nazwa:", "HYDRANT");
    driver.Press("KreslenieSymboli");
    EXPECT_EQ(cad::As<cad::ICadModelSymbolEntity>(cad::CadReadAllElements()->Item(0))->Get_Name(), "HYDRANT");
}

TEST_P(Program, ARelationChangesOnlyWhenTheUserHasSeenWhatItWillName) {
    Import(kSample);
    const QString before = FirstOn("EGBU")->Get_XDataString(), pipe = FirstOn("SUWP")->Get_Handle();
    Morvel().ShowElement(FirstOn("EGBU"));
    driver.Use(window.Attributes());
    for (const auto& [typed, asked] :
         {std::pair<QString, QString>{pipe, "Po zmianie: Przewód wodociągowy"},
          {"987654", "Po zmianie: element 987654, którego nie ma"},
          {"999901_2.0001.124/2", "Po zmianie: Działka ewidencyjna 999901_2.0001.124/2"},
          {"999901_2.0001.9", "Po zmianie: obiekt o identyfikatorze 999901_2.0001.9, którego"},
          {"12/3 (Olszynek)|999901_2.0001.124/2", "Dotąd: Działka ewidencyjna"}}) {
        driver.Fill("dzialkaZabudowana", typed);
        driver.Reply(asked, platform::Prompts::Answer::No);
        driver.Press("Zapisz");
        EXPECT_EQ(FirstOn("EGBU")->Get_XDataString(), before);
    }
    driver.Reply("Czy zmienić relację?", platform::Prompts::Answer::Yes);
    driver.Press("Zapisz");
    const QStringList stored = misc::GetXDataValue(FirstOn("EGBU")->Get_XDataString(), u"dzialkaZabudowana").split('|');
    EXPECT_EQ(stored.value(0), "12/3 #$28Olszynek#$29");
    EXPECT_TRUE(cad::CadReadElementByHandle(stored.value(1)));
}

TEST_P(Program, ABuildingGetsAllItsParcelsAlsoWhereTheirLayerIsLocked) {
    QStringList handles;
    for (const QString& layer : {"EGDE", "EGDE", "EGBU"}) {
        const double north = 5796300 + 20 * handles.size();
        host.drawing.Add("LWPOLYLINE", RectangleGroups({7483600, north}, {7483620, north + 20}))->Set(8, layer);
        const auto drawn = cad::CadReadAllElements();
        handles << drawn->Item(drawn->Count() - 1)->Get_Handle();
        ASSERT_TRUE(cad::CadWriteElementXDataByHandle(handles.back(), u"KOD="_s + layer));
    }
    host.drawing.AddEntry("LAYER", "EGDE")->Set(70, 4);
    driver.Use(window.Attributes());
    Morvel().ShowElement(cad::CadReadElementByHandle(handles[2]));
    const QString both = handles[0] + u'|' + handles[1];
    for (const QString& parcels : {both, handles[0], both}) {
        driver.Fill("dzialkaZabudowana", parcels);
        driver.Reply("Czy zmienić relację?", platform::Prompts::Answer::Yes);
        driver.Press("Zapisz");
        EXPECT_EQ(driver.Told(), QStringList());
        EXPECT_EQ(misc::GetXDataValue(FirstOn("EGBU")->Get_XDataString(), u"dzialkaZabudowana"), parcels);
    }
}

TEST_P(Program, UndoTakesBackTheLastChangeAlone) {
    host.user = {Click(0, 0), Click(5, 5), kReset};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("SUWP"));
    driver.Use(window.Attributes());
    driver.Fill("srednica", "110");
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"saved attributes", [&] { driver.Press("Zapisz"); }}, {"imported", [] { ImportGml(kSample); }}};
    for (const auto& [name, change] : changes) {
        SCOPED_TRACE(name);
        host.drawing.Add("LINE", {{10, ValueOf({1, 2})}, {11, ValueOf({3, 5})}});
        const size_t before = host.drawing.Fingerprint();
        change();
        EXPECT_NE(host.drawing.Fingerprint(), before);
        host.drawing.UndoToMark();
        EXPECT_EQ(host.drawing.Fingerprint(), before);
    }
}

TEST_P(Program, AttributesAreNotSavedIntoAnotherObjectThatHasTheSameHandle) {
    host.user = {Click(0, 0), Click(5, 5), kReset};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("SUWP"));
    ASSERT_TRUE(cad::CadWriteElementXDataByHandle(FirstOn("SUWP")->Get_Handle(), "KOD=SUGP"));
    driver.Use(window.Attributes());
    driver.Fill("srednica", "110");
    driver.Press("Zapisz");
    EXPECT_EQ(driver.Told(), QStringList("Tego elementu nie ma już w rysunku."));
    EXPECT_EQ(FirstOn("SUWP")->Get_XDataString(), "KOD=SUGP");
}

TEST_P(Program, AttributesStayInTheDrawingOfTheirObject) {
    Import(kSample);
    for (const char* version : {"wczoraj.dxf", "dzis.dxf"}) host.Save(dir.filePath(version));
    Morvel().ShowElement(FirstOn("EGBU"));
    host.Open(dir.filePath("wczoraj.dxf"));
    const size_t before = host.drawing.Fingerprint();
    driver.Use(window.Attributes());
    driver.Fill("liczbaKondygnacjiNadziemnych", "5");
    driver.Press("Zapisz");
    EXPECT_THAT(driver.Told().join(' ').toStdString(), testing::HasSubstr("w innym rysunku"));
    EXPECT_EQ(host.drawing.Fingerprint(), before);
}

TEST_P(Program, AMissedPickEmptiesTheAttributeWindow) {
    Import(kSample);
    Morvel().ShowElement(FirstOn("EGBU"));
    ASSERT_TRUE(Morvel().ShownElement);
    host.user = {Click(0, 0), kReset};
    if (GetParam().type == 12) host.user.pop_back();
    driver.Use(window.Attributes());
    driver.Press("Wskaż element");
    EXPECT_FALSE(Morvel().ShownElement);
}

// "f" and Enter, meant for the host, would make it "pomiar fotogrametryczny".
TEST_P(Program, TheAttributesOfANewObjectComeWithoutTakingTheKeyboard) {
    window.Attributes().Show();
    driver.Wait();
    QApplication::setActiveWindow(&window);
    host.user = {Click(7483500.25, 5796200.5), Click(7483520.75, 5796205.5), kReset};
    driver.Type("EditSearch", "Ogrodzenie trw");
    driver.Key(Qt::Key_Return);
    EXPECT_TRUE(Morvel().ShownElement);
    EXPECT_EQ(QApplication::activeWindow(), &window);
}

TEST_P(Program, WhileACommandWaitsNoOtherWindowStartsOne) {
    driver.Press("PowierzchnieDzialek");
    const auto tool = [] {
        for (QWidget* shown : QApplication::topLevelWidgets())
            if (shown->isVisible() && shown->objectName() == u"AreasFrm") return shown;
        throw std::runtime_error("no tool is open");
    };
    bool wasEnabled = true;
    host.AwaitUser = [&, act = host.AwaitUser] {
        wasEnabled = tool()->isEnabled();
        act();
    };
    host.user = {Click(0, 0), Click(5, 5)};
    const HostCommand command({});
    PickPoint("Punkt");
    PickPoint("Punkt");
    EXPECT_FALSE(wasEnabled);
}

TEST_P(Program, APlainLineAfterAnObjectHasNoAttributes) {
    host.user = {Click(0, 0), Click(5, 5), kReset, Click(1, 0), Click(7, 5), kReset};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("SUWP"));
    driver.Use(window.Attributes());
    driver.Press("tbaPolyline");
    EXPECT_EQ(cad::CadReadAllElements()->Item(1)->Get_XDataString(), "");
    Export(dir.filePath("mapa.gml"));
    EXPECT_EQ(ContentOf(dir.filePath("mapa.gml")).size(), 1);
}

TEST(Settings, ASymbolsRotationCountsFromTheirAngle) {
    struct WatchedHost : TestHost {
        using TestHost::TestHost;
        void Wait(int milliseconds) override {
            if (AsksUser()) base = drawing.variables["ANGBASE"].Number();
            TestHost::Wait(milliseconds);
        }
        double base = 0;
    } host(kAcad);
    Driver driver;
    TMorvelFrm& window = driver.Open(new TMorvelFrm);
    ASSERT_TRUE(window.LoadConfiguration(ShippedConfiguration()));
    driver.Fill("EditSymbolAngle", "-22,5");
    cad::TCadObjTemplate turned = Morvel().Templates().GetItemByCode("EGPG");
    turned.PlacementMode = 1;
    host.user = {Click(10, 20), Click(10, 30), kEscape};
    Morvel().ExecuteTemplate(turned);
    EXPECT_NEAR(host.base, -M_PI / 8, 1e-9);
}

TEST(Settings, AScaleThatNoMapHasIsNotTaken) {
    Driver driver;
    ASSERT_TRUE(driver.Open(new TMorvelFrm).LoadConfiguration(ShippedConfiguration()));
    for (const char* typed : {"1e20", "0", "abc"}) {
        driver.Fill("EditDrawingScale", typed);
        EXPECT_EQ(driver.Text("EditDrawingScale"), "500") << typed;
    }
}

TEST_P(Program, AllLinesOfAPastedRemarkAreStored) {
    Import(kSample);
    Morvel().ShowElement(FirstOn("OTOO"));
    driver.Use(window.Attributes());
    driver.Enter("informacjaDodatkowa");
    QGuiApplication::clipboard()->setText("studnia\r\nzasypana");
    driver.Key(Qt::Key_V, Qt::ControlModifier);
    driver.Press("Zapisz");
    EXPECT_TRUE(FirstOn("OTOO")->Get_XDataString().contains("informacjaDodatkowa=studnia, zasypana;"));
}

TEST_P(Program, WhoClicksTheWallOfACourtyardChangesItsBuilding) {
    Import(kSample);
    host.user = {Click(7483493.59, 5796206.98)};
    window.Attributes().Pick();
    driver.Use(window.Attributes());
    driver.Fill("liczbaKondygnacjiNadziemnych", "4");
    driver.Press("Zapisz");
    Export(dir.filePath("mapa.gml"));
    QStringList holes;
    for (const QStringList& facts : ContentOf(dir.filePath("mapa.gml")))
        if (facts.contains("liczbaKondygnacjiNadziemnych=4")) holes += facts.filter("hole ");
    EXPECT_EQ(holes, QStringList("hole 1"));
}

TEST_P(Program, WhatWasDrawnWithTheHostsOwnToolsGetsAllThatNewObjectsHave) {
    Morvel().Config.DefaultAttributes = u"zrodlo=D;numerOperatu=P.12"_s;
    driver.Use(window.Attributes());
    for (const auto& [layer, typed, expected] : {std::tuple{"EGBU", "idBudynku", u"powZabudowy=92"_s},
                                                 {"OTKC", "informacjaDodatkowa", u"zrodlo=D;numerOperatu=P.12"_s}}) {
        host.drawing.Add("LWPOLYLINE", RectangleGroups({7483600, 5796300}, {7483612, 5796308}))->Set(8, layer);
        const auto drawn = FirstOn(layer);
        host.drawing.Add("LWPOLYLINE", RectangleGroups({7483604, 5796304}, {7483606, 5796306}))->Set(8, layer);
        const auto all = cad::CadReadAllElements();
        cad::CadWriteElementXDataByHandle(all->Item(all->Count() - 1)->Get_Handle(), "LINK=" + drawn->Get_Handle());
        Morvel().ShowElement(drawn);
        driver.Fill(typed, "7");
        driver.Press("Zapisz");
        EXPECT_THAT(FirstOn(layer)->Get_XDataString().remove(u"informacjaDodatkowa=7;"_s).toStdString(),
                    testing::HasSubstr(expected.toStdString()));
        EXPECT_EQ(driver.Text(expected.section(u'=', -2, -2).section(u';', -1)), expected.section(u'=', -1));
    }
}

TEST_P(Program, WhatWasTypedOutlastsACancelledQuestionAndTheFirstSavingOfTheDrawing) {
    host.user = {Click(0, 0), Click(5, 5), kReset};
    Morvel().ExecuteTemplate(Morvel().Templates().GetItemByCode("SUWP"));
    driver.Use(window.Attributes());
    driver.Fill("informacjaDodatkowa", "nowy");
    for (int i = 0; i < 2; ++i) driver.Reply("Zapisać zmienione atrybuty", platform::Prompts::Answer::Cancel);
    driver.Use(window);
    driver.Press("tbaPolyline");  // doesn't start: nobody clicks for it
    EXPECT_FALSE(window.Attributes().Close());
    driver.Use(window.Attributes());
    EXPECT_EQ(driver.Text("informacjaDodatkowa"), "nowy");

    if (!cad::Bridge().IsUstn()) host.Save(dir.filePath("mapa.dxf"));  // MicroStation has no drawing without a file
    driver.Press("Zapisz");
    EXPECT_EQ(driver.Told(), QStringList());
    EXPECT_THAT(FirstOn("SUWP")->Get_XDataString().toStdString(), testing::HasSubstr("informacjaDodatkowa=nowy"));
}

TEST_P(Program, AHostThatEndsWhileItsToolRunsIsMissedAtOnce) {
    host.OnRaised = [&] { host.product.refuses += {"ActiveDocument", "ActiveDesignFile", "CadInputQueue"}; };
    driver.Press("tbaPolyline");
    EXPECT_EQ(driver.Told().size(), 1);
}

TEST(HostTools, AskNothingThatTheHostCantDo) {
    for (const auto& [road, command] : {std::pair{kUstn10, "SkalowanieTekstow"},
                                        {kUstn10, "Obracanie"},
                                        {kAcad, "SzerokoscCzcionek"},
                                        {kUstn8, "PokazUkryte"}}) {
        TestMorvel morvel(road);
        morvel.Run(command);
        EXPECT_EQ(morvel.prompts.Told(), QStringList("Ten program CAD nie obsługuje tego polecenia.")) << command;
    }
}

}  // namespace
}  // namespace morvel
