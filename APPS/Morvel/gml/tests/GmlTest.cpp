#include "APPS/Morvel/gml/tests/GmlOfMap.h"

namespace {

TEST_F(Gml, MovingAnObjectKeepsTheLabelsThatAreNotDrawn) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    With(drawing, "rodzajOgrodzenia")->Move({1, 0});
    EXPECT_EQ(MembersOf(Export(drawing)).filter(" p15 "), MembersOf(kData + "Map2021.gml").filter(" p15 "));
}

TEST_F(Gml, ACopiedHeightPointHasTheHeightsThatItShows) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    const auto copy = As<ICadModelSymbolEntity>(With(Import(kData + "Map2021.gml"), "rzednaGory=210"));
    copy->Set_Handle("C0");
    As<ICadModelTextEntity>(copy->GetAttributes()->Item(0))->Set_TextString("210.1");  // the same, rounded
    As<ICadModelTextEntity>(copy->GetAttributes()->Item(1))->Set_TextString("207,95");
    Set(copy, "rzednaDolu", "$texthandle[DEAD,\"208.40\"]");
    Set(copy, "koniecObiekt", "2023-01-01T00:00:00");  // the end of the original is not that of the copy
    drawing->AddObject(copy);
    const QStringList copied = MembersOf(Export(drawing)).filter("rzednaGory=210.15 ges:rzednaDolu=207.95");
    EXPECT_EQ(copied.size(), 1);
    EXPECT_EQ(copied.filter("koniecObiekt"), QStringList());
}

TEST_F(Gml, ACopyKeepsTheHeightsThatWereCopiedWithItAndNotThoseOfItsOriginal) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    const EntityRef pipe = With(drawing, "srednica"), height = With(drawing, "rzednaGory=210");
    const EntityRef copy = CopyOf(pipe, "C0", 50), alone = CopyOf(pipe, "E0", 100), beside = CopyOf(pipe, "F0", 0);
    beside->Move({0, 0.25});  // in the same trench
    for (const EntityRef& entity : {copy, CopyOf(height, "D0", 50), alone, beside}) drawing->InternalAdd(entity);
    Set(copy, "rzednaObiektu", height->Get_Handle() + "|D0");
    const QString path = Export(drawing);
    const QStringList pipes = MembersOf(path).filter("srednica");
    EXPECT_EQ(pipes.filter("XIDHC0").filter(QRegularExpression("rzednaObiektu\\S+XIDHD0")).size(), 1);
    EXPECT_EQ(pipes.filter("rzednaObiektu").size(), 2) << qPrintable(pipes.join('\n'));  // the original too
    EXPECT_EQ(pipes.join(' ').count("rzednaObiektu"), 2);
    EXPECT_THAT(MembersOf(Export(drawing, Import(path, true))), IsEmpty());
}

TEST_F(Gml, AHeightWhoseTextIsDeletedOrInAnotherDrawingKeepsItsValue) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    const EntityRef height = With(drawing, "rzednaGory=210");
    const QString other = drawing->AddText("199.99", {7501000, 5800000}, 1)->Get_Handle();
    for (const QString& text : {QString("DEAD"), other}) {
        Set(height, "rzednaGory", "$texthandle[" + text + ",\"210.15\"]");  // as a transfer binds it
        EXPECT_THAT(MembersOf(Export(drawing)), ElementsAreArray(MembersOf(kData + "Map2021.gml")))
            << text.toStdString();
    }
}

TEST_F(Gml, LabelsAreDrawnAndFollowTheirTexts) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    const auto height = As<ICadModelSymbolEntity>(With(drawing, "rzednaGory=210"));
    EXPECT_EQ(height->Get_LayerName(), "SURZ_W_przewod");
    EXPECT_NEAR(height->Get_Rotation(), 2 * std::numbers::pi - 0.5, 1e-9);
    ASSERT_EQ(height->GetAttributes()->Count(), 2);
    const auto bottom = As<ICadModelTextEntity>(height->GetAttributes()->Item(1));
    EXPECT_EQ(bottom->Get_TextString(), "208.40");
    EXPECT_NEAR(bottom->Get_InsertionPoint().Y, 5799998 - 1.2 * 0.75, 1e-6);

    for (const EntityRef& entity : *drawing)
        if (entity->Get_EntityType() == kText) entity->Move({1, 0});
    bottom->Move({1, 0});
    height->Set_Rotation(0);
    const std::string written = MembersOf(Export(drawing)).join('\n').toStdString();
    EXPECT_THAT(written, HasSubstr("5800030 7500021 egb:justyfikacja=5 egb:katObrotu=0.12346 "
                                   "egb:parametrPrzeskalowania=0.75 egb:tekst=15/2 egb:nazwaAtrybutu=idDzialki"));
    EXPECT_THAT(written, HasSubstr("ges:justyfikacja=5 ges:odnosnik 5799995 7500020 ges:obiektPrzedstawiany"));
}

TEST_F(Gml, TheAreaOfAParcelIsThatOnTheEllipsoid) {
    for (const auto& [area, isReported] : {std::pair("1.0002", false), {"0.9998", false}, {"1.0010", true}}) {
        const auto drawing = std::make_shared<CmEntities>();
        Set(Draw(drawing, Templates().GetItemByCode("EGDE"), Square(7500000, 5800000, 100), true), "poleEwidencyjne",
            area);
        Export(drawing);
        EXPECT_EQ(Reported().filter("nie zgadza się z powierzchnią obrysu").size(), isReported) << area;
    }
}

TEST_F(Gml, TheLandUsesOfANewParcelMustCoverIt) {
    const QString use = "(EGB_Klasouzytek=(OFU=B;powierzchnia(uom='ha')=%1))";
    for (const auto& [uses, isReported] : {std::pair(use.arg("0"), true),
                                           {use.arg("1.0000"), false},
                                           {use.arg("0.4001") + '|' + use.arg("0.5999"), false},
                                           {use.arg("0.4001") + '|' + use.arg("0.6"), true}}) {
        const auto drawing = std::make_shared<CmEntities>();
        const auto parcel = Draw(drawing, Templates().GetItemByCode("EGDE"), Square(7500000, 5800000, 100), true);
        Set(parcel, "poleEwidencyjne", "1.0000");
        Set(parcel, "klasouzytek", uses);
        Export(drawing);
        EXPECT_EQ(Reported().filter("nie dają jej pola").size(), isReported) << uses.toStdString();
    }
}

TEST_F(Gml, WhatARegisterWouldRefuseIsReported) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    const EntityRef copy = With(drawing, "srednica")->Copy();
    copy->Set_XDataString(With(drawing, "srednica")->Get_XDataString());
    drawing->AddObject(copy);
    Set(copy, "srednica", "5,5");
    drawing->Remove(*With(drawing, "rzednaGory=210"));
    Draw(drawing, "OTRN", Square(0, 0, 1));
    With(drawing, "GorySkarpy")->Move({0.5, 0.5});
    Draw(drawing, "EGBU", Square(0, 0, 1))->Set_XDataString("LINK=DEAD");
    Draw(drawing, "EGBT", Square(7500027.9, 5800010, 2));  // 5.9 from a corner of the building
    Draw(drawing, "EGBT", Square(7500028, 5800022, 2));
    EXPECT_EQ(MembersOf(Export(drawing)).filter("budynekZElementamiZwiazanymi#budynek").size(), 1);
    EXPECT_THAT(Reported(),
                IsSupersetOf({"ID obiektu nie jest unikatowe. Przekonwertowano na nowy obiekt.",
                              "Nieprawidłowa wartość atrybutu \"Średnica\": 5,5", "Brak wymaganego atrybutu \"Rzędna\"",
                              "Pominięto relację do obiektu, którego nie ma w rysunku", "Obiekt bez relacji do budynku",
                              "Punkt \"Początek góry skarpy\" nie leży na obrysie obiektu",
                              "Nie wyeksportowano: część obiektu, którego nie ma w rysunku"}));
}

TEST_F(Gml, WhatIsNoObjectOfTheRegisterIsMissedWithItsReason) {
    const auto drawing = std::make_shared<CmEntities>();
    Draw(drawing, "EGBU", Square(7500000, 5800000, 10), false);
    Draw(drawing, "EGBU", Square(7500050, 5800000, 10));
    const EntityRef downloaded = drawing->Add3DPoly(Square(7500020, 5800000, 10));
    downloaded->Set_LayerName("Geoportal_dzialki-granice");
    downloaded->Set_XDataString("KOD=GPDZI;id_localid=149901_2.0007.4");
    Export(drawing);
    EXPECT_THAT(Reported().filter("Nie wyeksportowano"), ElementsAre("Nie wyeksportowano: obszar nie jest zamknięty"));
}

TEST_F(Gml, ACopyThatKeepsTheNumberOfItsOriginalIsReported) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    Export(drawing);
    EXPECT_EQ(Reported().filter("Ten sam numer").size(), 0);
    const EntityRef original = With(drawing, "idDzialki"), copy = original->Copy();
    copy->Set_XDataString(original->Get_XDataString());
    copy->Move({500, 0});
    drawing->AddObject(copy);
    Export(drawing);
    const QString number = misc::GetXDataValueAnyPrefix(original->Get_XDataString(), "idDzialki");
    EXPECT_THAT(Reported(), Contains(QString("Ten sam numer mają dwa obiekty: " + number)));
}

TEST_F(Gml, ANumberThatTheRegisterGaveTwiceIsNotReportedButOneThatWasTypedTwiceIs) {
    const auto houses = std::make_shared<CmEntities>();
    for (const char* number : {"1", "2", "3", "3"})
        Set(Draw(houses, "EGBU", Square(7500000 + 20 * houses->Count(), 5800000, 9)), "idBudynku", number);
    const QString source = Export(houses);
    Reported();
    const struct {
        const char* name;
        std::function<void(const Drawing&)> change;
        QStringList reported;
    } cases[] = {
        {"untouched", [](const Drawing&) {}, {}},
        {"typed", [](const Drawing& map) { Set(With(map, "idBudynku=2"), "idBudynku", "1"); }, {"1"}},
        {"drawn anew beside its former version",
         [](const Drawing& map) {
             Set(With(map, "idBudynku=1"), "koniecWersjaObiekt", "2024-05-17T12:00:00");
             Set(Draw(map, "EGBU", Square(7500000, 5800100, 9)), "idBudynku", "1");
         },
         {}},
    };
    for (const auto& [name, change, numbers] : cases) {
        const Drawing drawing = Import(source);
        change(drawing);
        Export(drawing, Import(source, true));
        EXPECT_EQ(Reported().filter("Ten sam numer").replaceInStrings("Ten sam numer mają dwa obiekty: ", ""), numbers)
            << name;
    }
}

TEST_F(Gml, NoObjectNamesAnElementWithoutAttributes) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    With(drawing, "idDzialki")->Set_XDataString({});
    EXPECT_EQ(MembersOf(Export(drawing)).filter("XIDH"), QStringList());
    EXPECT_THAT(Reported(), Contains("Pominięto relację do obiektu, którego nie ma w rysunku"));
}

TEST_F(Gml, AnOriginalThatWasDrawnAnewKeepsItsIdentityBesideItsCopy) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    const QString pipe = MembersOf(Export(drawing)).filter("srednica").value(0);
    const EntityRef copy = With(drawing, "srednica"), original = copy->Copy();
    original->Set_Handle("999");
    original->Set_XDataString(copy->Get_XDataString());
    cad::NoteOwnHandle(*original, "a");
    copy->Set_XDataString(original->Get_XDataString());
    copy->Move({500, 0});
    drawing->AddObject(original);
    EXPECT_THAT(MembersOf(Export(drawing)), Contains(pipe));
}

TEST_F(Gml, WhatWasPastedFromAnOlderDrawingNamesNoStrangerFarAway) {
    for (const bool isStranger : {false, true}) {
        const Drawing drawing = Import(kData + "Map2021.gml");
        const EntityRef height = With(drawing, "rzednaGory=210");
        height->Move({500, 0});
        if (isStranger) cad::NoteOwnHandle(*height, "a");  // and the pipe doesn't
        EXPECT_EQ(MembersOf(Export(drawing)).filter("rzednaObiektu#").size(), isStranger ? 0 : 1);
    }
}

TEST_F(Gml, SlopesAndLandCoverBecomeSurfaces) {
    const auto drawing = std::make_shared<CmEntities>();
    drawing->Add3DPoly(TCadPoint3DArray{{30, 0}, {7, -1}, {-20, 0}})->Set_Handle("A");
    Set(Draw(drawing, "OTRK", {{5, 4}, {9, 4}}, false), "->", "A");
    GmlCoverSurfaces = true;
    for (const auto& ring : {Square(100, 0, 10), Square(104, 4, 2)}) Draw(drawing, "GRPT", ring);
    for (const TCadObjTemplate& t : Templates())
        if (t.Description == "Znacznik trawnika")
            for (const double x : {101, 300}) Draw(drawing, t, {{x, 1}}, false);
    const QString path = Export(drawing);
    const QStringList members = MembersOf(path);
    EXPECT_THAT(Reported(),
                ElementsAre("Nie wyeksportowano: znacznik pokrycia terenu nie leży w zamkniętej powierzchni",
                            "Nowy obiekt", "Nowy obiekt - wykrywanie powierzchni"));
    EXPECT_THAT(members.value(0).toStdString(),
                AllOf(HasSubstr(" -1 7 "), EndsWith("poczatekGorySkarpy 4 5 ot:koniecGorySkarpy 4 9")));
    EXPECT_THAT(members.value(1).toStdString(), AllOf(HasSubstr("gml:interior"), EndsWith("rodzajObiektu=t")));
    EXPECT_THAT(MembersOf(Export(drawing, Import(path, true))), IsEmpty());
}

TEST_F(Gml, MarkersOfLandCoverWithoutAttributesAreCountedOrKnownByTheirLook) {
    for (const auto& [isDetected, onlyWithAttributes, reported] :
         {std::tuple(true, true, "bez atrybutów na warstwie Pokrycie_znaczniki: 2."),
          {false, true, "wykrywanie powierzchni jest wyłączone"},
          {true, false, "wykrywanie powierzchni"}}) {
        const auto drawing = std::make_shared<CmEntities>();
        for (const double x : {0, 100}) Draw(drawing, "GRPT", Square(x, 0, 10));
        Draw(drawing, "OTOO", {{0, 20}, {9, 20}}, false);
        const EntityRef lawn = drawing->InsertBlock({1, 1}, "TRAWA", 1, 1, 1, 0),
                        path = drawing->AddText("ch.", {101, 1}, 1);
        for (const EntityRef& marker : {lawn, path}) marker->Set_LayerName("Pokrycie_znaczniki");
        GmlCoverSurfaces = isDetected;
        const QScopedValueRollback all(GmlOnlyWithAttributes, onlyWithAttributes);
        const QStringList members = MembersOf(Export(drawing));
        EXPECT_FALSE(Reported().filter(reported).isEmpty()) << reported;
        for (const char* kind : {"rodzajObiektu=t", "rodzajObiektu=c"})
            EXPECT_EQ(members.filter(kind).size(), !onlyWithAttributes) << kind;
    }
}

}  // namespace
