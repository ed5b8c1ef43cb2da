/*
 * Tests the difference export: a drawing is compared with the register's file, and as a rule only
 * changed, new and closed objects may come out. The usual path is to Import a map, edit its
 * entities, Export them against the same map imported once more with true, and count the members
 * of the result by their text. Export without a second argument writes the whole drawing, which
 * several tests use as the next source. A bare call of Reported discards older messages before the
 * step that matters. Edits stay in a drawing, so the order of steps within a test counts.
 */
#include "APPS/Morvel/gml/tests/GmlOfMap.h"

namespace {

TEST_F(Gml, DifferenceFileHasOnlyWhatChanged) {
    const QString source = kData + "Map2021.gml";
    EXPECT_THAT(MembersOf(Export(Import(source), Import(source, true))), IsEmpty());

    const Drawing drawing = Import(source);
    // Four edits, four messages: the pipe and the height are modified, the slope is deleted, and
    // the fence on the layer inna is not exported. Leaving the fence out must not close it, so
    // koniecObiekt occurs once, for the slope.
    Set(With(drawing, "srednica"), "srednica", "160");
    With(drawing, "rzednaGory=210")->Move({0.01, 0});
    drawing->Remove(*With(drawing, "GorySkarpy"));
    With(drawing, "rodzajOgrodzenia")->Set_LayerName("inna");
    const QStringList members = MembersOf(Export(drawing, Import(source, true)));
    EXPECT_THAT(
        Reported(),
        UnorderedElementsAre("Zmodyfikowany obiekt", "Zmodyfikowany obiekt", "Usunięty obiekt",
                             "Nie wyeksportowano: warstwa, styl, symbol lub geometria nie pasują do szablonu obiektu"));
    EXPECT_EQ(members.filter("koniecObiekt").size(), 1);
    EXPECT_EQ(members.filter("srednica=110").filter("koniecWersjaObiekt").size(), 1);
    // The height now stands at x = 7500020.01. The second word of its member is its identifier,
    // and one with 2022 would still be that of the imported version.
    const QString newHeight = members.filter("7500020.01 ges:rzednaGory").value(0).section(' ', 1, 1);
    EXPECT_FALSE(newHeight.contains("2022"));
    // The new version of the pipe must point to the new version of the height, not to the closed
    // one.
    EXPECT_EQ(members.filter("srednica=160").filter("rzednaObiektu#" + newHeight + ' ').size(), 1);
}

TEST_F(Gml, PuttingAttributesInOrderMakesNoNewVersionOfWhatNobodyChanged) {
    GmlReorderImportedAttributes = true;
    const QString source =
        FileOf(TextOf(kData + "Map2021.gml").replace("<ges:srednica>", "<ges:funkcja></ges:funkcja><ges:srednica>"));
    const Drawing drawing = Import(source);
    EXPECT_THAT(MembersOf(Export(drawing, Import(source, true))), IsEmpty());
    Set(With(drawing, "srednica"), "srednica", "160");
    const QStringList members = MembersOf(Export(drawing, Import(source, true)));
    // The empty funkcja is dropped from the new version only; the closed one, with 110, must
    // repeat what the source has.
    EXPECT_FALSE(members.filter("srednica=160").value(0).contains("funkcja"));
    EXPECT_TRUE(members.filter("srednica=110").value(0).contains("funkcja"));
}

TEST_F(Gml, AnObjectIsNotClosedUntilItsLastPartIsErased) {
    const QString source = kData + "Map2021.gml";
    const Drawing drawing = Import(source);
    const EntityRef first = With(drawing, "idBudynku");
    drawing->Remove(*first);
    // In the first pass the linked parts still stand, so nothing is closed and one message tells
    // of them. RemoveIf then erases them, and the second pass expects one closed object and no
    // message.
    for (const int closed : {0, 1}) {
        const QStringList members = MembersOf(Export(drawing, Import(source, true)));
        EXPECT_EQ(members.filter("koniecObiekt").size(), closed);
        EXPECT_EQ(Reported().filter("element bez jego atrybutów").size(), 1 - closed);
        drawing->RemoveIf(
            [&](const ICadModelEntity& entity) { return entity.Get_XDataString() == "LINK=" + first->Get_Handle(); });
    }
}

TEST_F(Gml, AnObjectThatLostItsAttributesIsNotClosedWhileItStands) {
    const QString source = kData + "Map2021.gml";
    for (const char* object : {"rodzajOgrodzenia", "idBudynku", "rzednaGory=210", "OT_ZagospodarowanieTerenu"})
        for (const bool withParts : {false, true}) {
            // A fresh drawing for each case, as the loop below wipes attributes and moves
            // entities.
            const Drawing drawing = Import(source);
            const EntityRef first = With(drawing, object);
            for (const EntityRef& entity : *drawing)
                if (entity == first || (withParts && entity->Get_XDataString() == "LINK=" + first->Get_Handle())) {
                    entity->Set_XDataString({});
                    entity->Move({0.004, 0.004});  // which the register has rounded away
                }
            EXPECT_EQ(MembersOf(Export(drawing, Import(source, true))).filter("koniecObiekt"), QStringList()) << object;
            // One message for the object, also when its linked parts have lost their attributes
            // too.
            EXPECT_EQ(Reported().filter("element bez jego atrybutów").size(), 1) << object;
        }
}

TEST_F(Gml, BoundariesOfLandCoverThatLostTheirAttributesAreNotClosedWhileTheyStand) {
    const auto drawing = std::make_shared<CmEntities>();
    for (const double y : {0, 20}) Draw(drawing, "OTKK", {{0, y}, {9, y}}, false);
    const QString source = Export(drawing);
    drawing->Item(0)->Set_XDataString({});
    // Set only after the source was written, so the source was made without this option and the
    // export compared with it runs with it.
    GmlCoverSurfaces = true;
    EXPECT_EQ(MembersOf(Export(drawing, Import(source, true))).filter("koniecObiekt"), QStringList());
    EXPECT_EQ(Reported().filter("element bez jego atrybutów").size(), 1);
}

TEST_F(Gml, AnObjectThatIsGoneIsClosedWhateverElseStandsThere) {
    const QString source = kData + "Map2021.gml";
    for (const char* object : {"srednica", "idBudynku"}) {
        const Drawing drawing = Import(source);
        // The corner stands on the first point of the gone object and will have no attributes; the
        // neighbour will carry a link to another handle. Neither may be taken for a remnant that
        // keeps the object open.
        const EntityRef gone = With(drawing, object), corner = Draw(drawing, "EGPG", {gml::PointsOf(gone)[0]}),
                        neighbour = Draw(drawing, "EGBU", Square(7500022, 5800010, 5));
        const QString part = "LINK=" + gone->Get_Handle();
        drawing->RemoveIf([&](const ICadModelEntity& entity) { return entity.Get_XDataString().startsWith(part); });
        drawing->Remove(*gone);
        corner->Set_XDataString({});
        neighbour->Set_XDataString("LINK=DEAD");  // it has lost its first part
        EXPECT_EQ(MembersOf(Export(drawing, Import(source, true))).filter("koniecObiekt").size(), 1) << object;
        EXPECT_EQ(Reported().filter("Nie zamknięto"), QStringList()) << object;
    }
}

// Expected where the source file does not contain the closed object at all.
const QString kLeftOut = "Pominięto zamkniętą wersję obiektu, której nie ma w źródłowym pliku GML";

// Expected where the source file contains the object but has already closed that version.
const QString kChangeLeftOut = "Pominięto zmianę w zamkniętej wersji obiektu";

TEST_F(Gml, AnObjectThatTheUserHasClosedHasNoNewVersion) {
    const QString source = kData + "Map2021.gml", yesterday = "2024-05-16T09:00:00";
    const Drawing drawing = Import(source);
    const auto* one = "Podano datę końca tylko obiektu albo tylko jego wersji. Usunięty obiekt ma obie";
    Set(With(drawing, "srednica"), "koniecWersjaObiekt", yesterday);
    Export(drawing, Import(source, true));
    EXPECT_THAT(Reported(), Contains(QString(one)));
    // With both dates the object is closed: one member, which keeps the imported wersjaId and gets
    // the user's date, and no new version beside it.
    Set(With(drawing, "srednica"), "koniecObiekt", yesterday);
    const QStringList members = MembersOf(Export(drawing, Import(source, true)));
    ASSERT_EQ(members.size(), 1);
    for (const char* item : {"wersjaId=2022-03-04T10:00:00", "koniecWersjaObiekt=2024-05-16T09:00:00"})
        EXPECT_TRUE(members[0].contains(item)) << item;
    EXPECT_THAT(Reported(), ElementsAre(QString("Zmodyfikowany obiekt")));

    // The lazy match ends at the first closing tag after the pipe begins, and the option lets the
    // dot cross line breaks; without it a member that spans several lines would stay in the text.
    const QRegularExpression pipe("<gml:featureMember><ges:GES_PrzewodWodociagowy.*?</gml:featureMember>",
                                  QRegularExpression::DotMatchesEverythingOption);
    const Drawing answer = Import(FileOf(TextOf(source).remove(pipe)), true);
    EXPECT_THAT(MembersOf(Export(drawing, answer)), IsEmpty()) << "the register has taken it in";
    EXPECT_THAT(Reported(), ElementsAre(kLeftOut));

    // Ends with the opening tag that it replaces, so that the document stays well formed.
    const QString ends =
        "<ges:koniecWersjaObiekt>2024-05-17T08:00:00</ges:koniecWersjaObiekt>"
        "<ges:koniecObiekt>2024-05-17T08:00:00</ges:koniecObiekt><ges:srednica>";
    const Drawing history = Import(FileOf(TextOf(source).replace("<ges:srednica>", ends)), true);
    // The register's end is a day later than the user's. It stands, and no member tries to replace
    // it.
    EXPECT_THAT(MembersOf(Export(drawing, history)), IsEmpty()) << "the register has closed it by its own date";
    EXPECT_THAT(Reported(), ElementsAre(kChangeLeftOut));
}

TEST_F(Gml, AnObjectThatWasDrawnAndClosedIsNoNewOne) {
    const QString source = kData + "Map2021.gml";
    const Drawing drawing = Import(source);
    const EntityRef tree = Draw(drawing, "OTZL", {{7500050, 5800050}});
    // A word in place of a date does not end the object, so the tree is still exported as a new
    // one.
    Set(tree, "koniecObiekt", "inapplicable");
    EXPECT_EQ(MembersOf(Export(drawing, Import(source, true))).filter("OT_").size(), 1) << "it has no end";
    const QString delivered = Export(drawing);
    // Now the tree has both ends. Against the file that has it open, one member closes it; against
    // the map that lacks it, nothing is written.
    for (const char* end : {"koniecWersjaObiekt", "koniecObiekt"}) Set(tree, end, "2024-05-16T09:00:00");
    EXPECT_EQ(MembersOf(Export(drawing, Import(delivered, true))).size(), 1) << "that of the register is closed";
    Reported();
    EXPECT_THAT(MembersOf(Export(drawing, Import(source, true))), IsEmpty()) << "the register has taken it in";
    // The tree still counts as new in the messages, though it is left out of the file.
    EXPECT_THAT(Reported(), ElementsAre("Nowy obiekt", kLeftOut));
}

TEST_F(Gml, WhatTheRegisterHasClosedIsNotChangedWithoutAWord) {
    const auto withEnd = [&](const QString& name) {
        // The single arg call fills both places marked %1, the opening and the closing tag.
        const QString end = "<ges:%1>2023-01-01T00:00:00</ges:%1><ges:srednica>";
        return FileOf(TextOf(kData + "Map2021.gml").replace("<ges:srednica>", end.arg(name)));
    };
    // This drawing knows nothing of the end that the source has. In the second half drawing and
    // source both have the ended version, and the change of the diameter to 90 must be left out
    // with a message.
    const Drawing older = Import(kData + "Map2021.gml");
    Export(older, Import(withEnd("koniecObiekt"), true));
    EXPECT_THAT(Reported(), Contains(QString("Obiekt jest zamknięty w źródłowym pliku GML")));

    const QString source = withEnd("koniecWersjaObiekt");
    const Drawing drawing = Import(source);
    Set(With(drawing, "srednica"), "srednica", "90");
    EXPECT_THAT(MembersOf(Export(drawing, Import(source, true))), IsEmpty());
    EXPECT_THAT(Reported(), ElementsAre(kChangeLeftOut));
}

TEST_F(Gml, DifferenceFileOf2015ClosesBothKindsOfLifeCycle) {
    misc::SetGesutSchemaVersion(2);
    const QString source = kData + "Map2015.gml";
    // Each of the two kinds is changed in one pass and deleted in the other.
    for (const auto& [changed, deleted] : {std::pair{"EGB_", "BDZ_"}, {"BDZ_", "EGB_"}}) {
        const Drawing drawing = Import(source);
        With(drawing, changed)->Move({1, 0});
        drawing->Remove(*With(drawing, deleted));
        const QString path = Export(drawing, Import(source, true));
        const QStringList members = MembersOf(path);
        EXPECT_THAT(Reported(), IsSupersetOf({"Zmodyfikowany obiekt", "Usunięty obiekt"}));
        EXPECT_THAT(MembersOf(Export(Import(path))), ElementsAreArray(members));  // with two versions of one object
        // One for the former version of the moved object and one for the deleted object. The
        // pattern stops short of the ending, so that it fits koniecWersja as well as koniecWersji.
        EXPECT_EQ(members.filter(":koniecWersj").size(), 2);
        EXPECT_EQ(members.filter(deleted).filter(":koniecObiekt").size(), 1);
    }
}

TEST_F(Gml, ObjectsGoOnWhenTheRegisterHasOtherVersionsOfThem) {
    const QString text = TextOf(kData + "Map2021.gml"),
                  height = "PL.PZGiK.12.GESUT_00000000-0000-0000-0000-000000000008";
    // Gives the height another identifier wherever that stands in the map. The copy is needed
    // because replace works in place.
    const auto naming = [&](const char* name) {
        return FileOf(QString(text).replace(height + "_2022-03-04T10-00-00", name));
    };
    EXPECT_THAT(MembersOf(Export(Import(naming("r1")), Import(naming("r2"), true))), IsEmpty()) << "anew in each file";
    // The register had its own name for the height, and took that of the new version.
    const Drawing drawing = Import(naming("r1"));
    // The pattern stops after the hour, so that it changes times written as T10:00:00 and
    // identifiers written with T10-00-00 alike.
    const QString source = FileOf(QString(text).replace("2022-03-04T10", "2024-03-04T10"));
    EXPECT_THAT(MembersOf(Export(drawing, Import(source, true))), IsEmpty());
    With(drawing, "srednica")->Move({1, 0});
    const QStringList members = MembersOf(Export(drawing, Import(source, true)));
    // These are the closed version and the new one of the pipe. There must be no koniecObiekt, as
    // the object itself goes on.
    EXPECT_EQ(members.filter("srednica").size(), 2) << qPrintable(members.join('\n'));
    EXPECT_EQ(members.filter("koniecWersjaObiekt").size(), 1);
    EXPECT_EQ(members.filter("koniecObiekt").size(), 0);
}

TEST_F(Gml, WhatTheLastExportOrTheRegisterRoundedHasNotChangedSince) {
    for (const int decimals : {2, -1}) {
        // Puts the global setting back at the end of each pass, also after the assignment below.
        const QScopedValueRollback rounded(GmlCoordinateDecimals, 2);
        const Drawing drawing = Import(kData + "Map2021.gml");
        With(drawing, "srednica")->Move({0.123456, 0});
        const QString path = Export(drawing);
        GmlCoordinateDecimals = decimals;
        // The drawing keeps the whole shift of 0.123456 while the file was written with two
        // decimals. That difference must not count, whichever setting the second export has; the
        // shift of 0.01 that follows is one unit of the last written place and must count.
        EXPECT_THAT(MembersOf(Export(drawing, Import(path, true))), IsEmpty());
        With(drawing, "srednica")->Move({0.01, 0});
        EXPECT_EQ(MembersOf(Export(drawing, Import(path, true))).filter("koniecWersjaObiekt").size(), 1);
    }
}

TEST_F(Gml, ASymbolThatStandsOnItsHeadIsTurnedAsInTheRegisterThatRoundsItsAngle) {
    const auto turned = [this](const char* angle) {
        return FileOf(
            TextOf(kData + "Map2021.gml").replace(">0.5</ges:katObrotu>", '>' + QString(angle) + "</ges:katObrotu>"));
    };
    // The drawing has 3.14159. An angle of 3.1416 differs by 0.00001 and passes; 3.2416 differs by
    // 0.1 and is reported; -3.1415 is about 3.14169 after a full turn, only 0.0001 away, and
    // passes.
    for (const auto& [angle, reported] : {std::pair("3.1416", 0), {"3.2416", 1}, {"-3.1415", 0}}) {
        Export(Import(turned("3.14159")), Import(turned(angle), true));
        EXPECT_EQ(Reported().filter("obrot").size(), reported) << angle;
    }
}

TEST_F(Gml, TheSecondLeaderOfALabelIsReported) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    const auto label = drawing->AddText("opis", {7500010, 5799990}, 1);
    label->Set_Handle("D0");
    label->Set_XDataString("LINK=" + With(drawing, "srednica")->Get_Handle());
    // Both lines end at the label, one coming from above and one from below. Just one message is
    // expected, for the second of them.
    for (const double y : {5799995, 5799985})
        drawing->Add3DPoly(TCadPoint3DArray{{7500020, y}, {7500012, 5799990}, {7500010, 5799990}})
            ->Set_XDataString("LINK=D0");
    Export(drawing);
    EXPECT_THAT(Reported(), ElementsAre("Nie wyeksportowano drugiego odnośnika opisu"));
}

// Which writes the ends of a slope with other decimals.
TEST_F(Gml, AnUntouchedMapOf2015IsAsInItsLastExport) {
    misc::SetGesutSchemaVersion(2);
    const Drawing drawing = Import(kData + "Map2015.gml");
    const QString path = Export(drawing);
    EXPECT_THAT(MembersOf(Export(drawing, Import(path, true))), IsEmpty());
}

TEST_F(Gml, ADemolishedHouseIsClosedThoughItsFormerVersionIsInTheDrawing) {
    const auto house = std::make_shared<CmEntities>();
    for (const double x : {7500000, 7500100}) Draw(house, "EGBU", Square(x, 5800000, 9));
    const QString source = Export(house);
    const Drawing drawing = Import(source);
    const EntityRef former = drawing->Item(0);
    // Moves the version back by a thousand years, say from 2024 to 1024. The drawing then holds a
    // former version of the first house, and the one that the source has is missing, which must
    // count as a deletion.
    former->Set_XDataString(former->Get_XDataString().replace("wersjaId=2", "wersjaId=1"));
    Set(former, "koniecWersjaObiekt", "2024-05-17T12:00:00");
    Export(drawing, Import(source, true));
    EXPECT_EQ(Reported().filter("Usunięty obiekt").size(), 1);
}

// Though each export makes new identifiers for them.
TEST_F(Gml, WhatWasDrawnGoesOnAsTheObjectsOfItsLastExport) {
    constexpr int kDay = 24 * 3600 * 1000;
    platform::StandingClock clock;
    // Time moves only through Wait, so a whole day can pass between two exports.
    platform::Clock::Use(&clock);
    GmlCoordinateDecimals = 2;
    for (const bool is2021 : {true, false}) {
        misc::SetGesutSchemaVersion(is2021 ? 3 : 2);
        const QString prefix = is2021 ? "ges:GES_" : "bdz:BDZ_";
        const QString items =
            "startObiekt=$attr($gmldatetime);" +
            QString(is2021 ? "startWersjaObiekt=$attr($gmldatetime)"
                           : "cyklZyciaObiektu=(bt:BT_CyklZyciaInfo=(bt:poczatekWersjiObiektu=$attr($gmldatetime)))") +
            ";$geom;dataPomiaru=$attr($del);obiekt2=$attr($del)";
        moreRules = {OlderRule("PLAC", "GM_Surface", prefix + "Plac", items),
                     OlderRule("SLUP", "GM_Point", prefix + "Slup", items)};
        // Draws the same map anew at each call. Items 0 to 3 are squares, 4 and 5 are poles, and 6
        // is a clockwise surface that is not edited; the indexes below rely on this order.
        const auto draw = [](bool isChanged) {
            const auto drawing = std::make_shared<CmEntities>();
            for (const double x : {0.123456, 20., 40., 60.}) Put(drawing, "PLAC", Square(x, 0, 10));
            for (const double x : {1, 80}) Put(drawing, "SLUP", {{x, 1}});
            Put(drawing, "PLAC", {{100.123456, 0}, {100, 10}, {110, 10}, {110, 0}});  // clockwise
            const EntityRef deleted = drawing->Item(0), moved = drawing->Item(1), onOtherLayer = drawing->Item(2),
                            ofOtherDrawing = drawing->Item(3), pole = drawing->Item(4), movedPole = drawing->Item(5);
            As<ICadModelPolylineEntity>(moved)->Coordinates().AddPoint({20, 10});  // a second time
            Set(pole, "obiekt2", moved->Get_Handle());
            for (const EntityRef& entity : *drawing) Set(entity, "startObiekt", "2024-05-17T12:00:00");
            for (const EntityRef& entity : {pole, movedPole}) Set(entity, "dataPomiaru", "2024-05-17");
            if (!isChanged) return drawing;
            moved->Move({1, 0});
            onOtherLayer->Set_LayerName("inna");
            ofOtherDrawing->Move({500, 0});
            movedPole->Move({0.5, 0});
            drawing->Remove(*deleted);
            return drawing;
        };
        // The first pass of the loop leaves a date here, which would otherwise enter the first
        // export of the second pass.
        GmlUniformMeasurementDate.clear();
        const QString path = Export(draw(false));
        clock.Wait(kDay);
        GmlUniformMeasurementDate = "2024-05-18";  // for new objects
        // Nothing may count as changed: neither 0.123456 written with two decimals, nor the
        // repeated point, the clockwise ring, the passing of a day or the new measurement date.
        EXPECT_THAT(MembersOf(Export(draw(false), Import(path, true))), IsEmpty());

        Reported();
        // Puts the untouched objects into the file as well, so that it can serve as the complete
        // source for the last export of the pass.
        GmlExportUnchanged = true;
        const QString difference = Export(draw(true), Import(path, true));
        GmlExportUnchanged = false;
        clock.Wait(kDay);
        // The square shifted by 1 and the pole shifted by 0.5 are modified. The square shifted by
        // 500 is too far away to be recognised, so it counts as deleted and as new, which with the
        // erased square makes two deletions. The one on the layer inna is not exported.
        EXPECT_THAT(
            Reported(),
            UnorderedElementsAre(
                "Zmodyfikowany obiekt", "Zmodyfikowany obiekt", "Usunięty obiekt", "Usunięty obiekt", "Nowy obiekt",
                "Nie wyeksportowano: warstwa, styl, symbol lub geometria nie pasują do szablonu obiektu"));
        EXPECT_EQ(MembersOf(difference).filter("dataPomiaru=2024-05-18").size(), 1);  // of the pole that was moved
        EXPECT_THAT(MembersOf(Export(draw(true), Import(difference, true))), IsEmpty());
    }
    GmlUniformMeasurementDate.clear();
    GmlCoordinateDecimals = -1;
    // The clock is a local object, so it must be out of use before the test returns.
    platform::Clock::Use(nullptr);
}

TEST_F(Gml, ACopyGoesOnAsTheObjectOfItsLastExport) {
    const auto draw = [&](bool hasOriginal = true) {
        const Drawing drawing = Import(kData + "Map2021.gml");
        const EntityRef original = With(drawing, "srednica"), copy = original->Copy();
        cad::NoteOwnHandle(*original, "a");
        // Taken over after NoteOwnHandle, so both entities carry the same attributes, and only the
        // handle 999 and the place tell them apart.
        copy->Set_XDataString(original->Get_XDataString());
        copy->Set_Handle("999");
        copy->Move({50, 0});
        drawing->AddObject(copy);
        if (!hasOriginal) drawing->Remove(*original);
        return drawing;
    };
    const QString path = Export(draw());
    EXPECT_THAT(MembersOf(Export(draw(), Import(path, true))), IsEmpty());
    // With the original erased, one member closes it. The copy, shifted by 50, must neither be
    // taken for it nor be closed itself.
    const QStringList erased = MembersOf(Export(draw(false), Import(path, true)));
    EXPECT_EQ(erased.filter("srednica").size(), 1);
    EXPECT_EQ(erased.filter("srednica").filter("koniecObiekt").size(), 1) << qPrintable(erased.join('\n'));
}

TEST_F(Gml, ADifferenceFileTellsThatASlopeWasTurnedRound) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    const auto slope = As<ICadModelPolylineEntity>(With(drawing, "GorySkarpy"));
    TCadPoint3DArray points(slope->Coordinates().begin(), slope->Coordinates().end());
    // The first point stays and the rest is reversed: A B C D becomes A D C B. The points are the
    // same and only their direction differs, which for a slope is a change.
    std::reverse(points.begin() + 1, points.end());
    slope->Coordinates().Assign(points);
    EXPECT_EQ(MembersOf(Export(drawing, Import(kData + "Map2021.gml", true))).size(), 2);  // the former version too
}

TEST_F(Gml, WhatWasPastedGoesOnAsItselfAndNotAsItsNeighbours) {
    moreRules = {OlderRule("SLUP", "GM_Point", "ges:GES_Slup", "$geom")};
    const auto drawing = std::make_shared<CmEntities>(), pasted = std::make_shared<CmEntities>();
    // Pairing by order would take the pole at 4 for that at 1, 7 for 4 and 1 for 7, and report
    // three changes. Each must be found by its place.
    for (const double x : {1, 4, 7}) Put(drawing, "SLUP", {{x, 1}});
    for (const double x : {4, 7, 1}) Put(pasted, "SLUP", {{x, 1}});  // in the next drawing the handles are others
    EXPECT_THAT(MembersOf(Export(pasted, Import(Export(drawing), true))), IsEmpty());
}

TEST_F(Gml, TheDeletedDoubleOfACopiedObjectIsClosedAndNotTheObject) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    const EntityRef pipe = With(drawing, "srednica");
    drawing->InternalAdd(CopyOf(pipe, "C0", 50));
    // Added at distance 0, so place alone cannot tell which of the two was deleted below.
    drawing->InternalAdd(CopyOf(pipe, "D0", 0));
    const QString path = Export(drawing);
    drawing->Delete(drawing->Count() - 1);
    const QStringList closed = MembersOf(Export(drawing, Import(path, true)));
    ASSERT_EQ(closed.size(), 1);
    // The identifier of an exported copy contains XIDH and the handle it had then, here D0.
    EXPECT_THAT(closed[0].toStdString(), HasSubstr("XIDHD0"));
}

// In another drawing nothing tells it from its original but the place.
TEST_F(Gml, ACopyThatIsPastedBeforeItsOriginalGoesOnAsItself) {
    for (const auto& [isAlone, moved] : {std::pair(false, 0), {true, 0}, {false, 1}, {true, 1}}) {
        const Drawing drawing = Import(kData + "Map2021.gml");
        const EntityRef pipe = With(drawing, "srednica"), copy = CopyOf(pipe, "C0", 50);
        drawing->InternalAdd(copy);
        const Drawing source = Import(Export(drawing), true);
        const auto pasted = std::make_shared<CmEntities>();
        // Goes backwards, so that the copy comes before its original.
        for (int i = drawing->Count() - 1; i >= 0; --i) pasted->InternalAdd(drawing->Item(i));
        copy->Set_Handle("F0");
        copy->Move({double(moved), 0});
        if (isAlone) {  // the original was deleted, and the register has closed it
            source->Remove(*With(source, "srednica"));
            pasted->Remove(*pipe);
        }
        const QStringList versions = MembersOf(Export(pasted, source)).filter("srednica");
        // An unmoved copy gives no member. One moved by 1 gives two, its closed version and its
        // new one, both under the identifier made from C0, although its handle is now F0.
        EXPECT_EQ(versions.size(), 2 * moved) << isAlone;
        EXPECT_EQ(versions.filter("XIDHC0").size(), 2 * moved) << isAlone;
    }
}

TEST_F(Gml, ACopyOfACopyIsNotTheDeletedOriginal) {
    for (const bool isPasted : {false, true}) {  // with the map, so that nothing tells copies from originals
        const Drawing drawing = Import(kData + "Map2021.gml");
        const EntityRef pipe = With(drawing, "srednica");
        if (!isPasted) cad::NoteOwnHandle(*pipe, "a");
        const EntityRef copy = CopyOf(pipe, "C0", 50), second = CopyOf(pipe, "D0", 100);
        drawing->InternalAdd(copy);
        const Drawing source = Import(Export(drawing), true);
        // The pipe is now gone on both sides, and the source still has the copy C0. The second
        // copy must therefore come out as one new object under its own handle D0, and not as the
        // pipe come back or as a changed C0.
        source->Remove(*With(source, "srednica"));
        drawing->Remove(*pipe);
        drawing->InternalAdd(second);
        const QStringList added = MembersOf(Export(drawing, source)).filter("srednica");
        ASSERT_EQ(added.size(), 1);
        EXPECT_THAT(added[0].toStdString(), HasSubstr("XIDHD0")) << isPasted;
    }
}

TEST_F(Gml, WhatTheRegisterHasClosedIsNoNewObjectWhenItIsCutAndPasted) {
    const Drawing drawing = Import(kData + "Map2021.gml"), source = Import(kData + "Map2021.gml", true);
    // Both sides get the same end date, so what remains to tell the pasted entity from the source
    // is its handle.
    for (const Drawing& map : {drawing, source})
        Set(With(map, "srednica"), "koniecWersjaObiekt", "2024-05-08T10:00:00");
    const EntityRef pasted = With(drawing, "srednica");
    cad::NoteOwnHandle(*pasted, "a");
    pasted->Set_Handle("C0");
    EXPECT_THAT(MembersOf(Export(drawing, source)), IsEmpty());
}

TEST_F(Gml, AnImportedObjectIsNotItsNeighbourWhoseFormerHandleItHas) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    for (const auto& [handle, distance] : {std::pair("C0", 50), {"D0", 52}})
        drawing->InternalAdd(CopyOf(With(drawing, "srednica"), handle, distance));
    const QString path = Export(drawing);
    const Drawing again = Import(path);
    again->Remove(*With(again, "XIDHD0"));
    const EntityRef untouched = With(again, "XIDHC0");
    // This is the handle that the erased neighbour had in the exported drawing. A match by handle
    // would take this entity for that neighbour, moved from distance 52 to 50, and would then
    // close the wrong object.
    untouched->Set_Handle("D0");
    cad::NoteOwnHandle(*untouched, "a");
    again->InternalAdd(CopyOf(untouched, "E0", 20));
    const QStringList changed = MembersOf(Export(again, Import(path, true))).filter("srednica");
    // One member closes the neighbour and one brings the new copy E0; the untouched entity must
    // not appear.
    EXPECT_EQ(changed.size(), 2);
    EXPECT_EQ(changed.filter("XIDHD0").filter("koniecObiekt").size(), 1);
    EXPECT_EQ(changed.filter("XIDHE0").size(), 1);
}

TEST_F(Gml, ALineThatWasMovedToTheNodeOfAnotherIsNoNewOne) {
    moreRules = {OlderRule("RURA", "GM_Curve", "ges:GES_Rura", "startWersjaObiekt=2024-05-17T12:00:00;$geom")};
    const auto drawing = std::make_shared<CmEntities>();
    for (const double x : {10, 12}) Put(drawing, "RURA", {{x, 0}, {x, 30}});
    const QString path = Export(drawing);
    // The line from (12, 0) to (12, 30) now begins at (10, 0), the first point of the other line,
    // and keeps its end. That is one modified object, not a new one beside a deleted one.
    As<ICadModelPolylineEntity>(drawing->Item(1))->Coordinates().Assign({{10, 0}, {12, 30}});
    Reported();
    Export(drawing, Import(path, true));
    EXPECT_THAT(Reported(), ElementsAre("Zmodyfikowany obiekt"));
}

TEST_F(Gml, ASurfaceOfLandCoverIsNotClosedWhileItsMarkerStands) {
    GmlCoverSurfaces = true;
    const auto drawing = std::make_shared<CmEntities>();
    Draw(drawing, "GRPT", Square(0, 0, 10));
    Draw(drawing, "OTOO", {{0, 20}, {9, 20}}, false);
    EntityRef marker;
    for (const TCadObjTemplate& t : Templates())
        if (t.Description == "Znacznik trawnika") marker = Draw(drawing, t, {{1, 1}}, false);
    const QString source = Export(drawing);
    // The marker still stands within the square but has no attributes, and that must be enough to
    // keep the surface open.
    marker->Set_XDataString({});
    // Exports the drawing as it stands at each call, so the two results differ by the removal of
    // the marker alone.
    const auto closed = [&] { return MembersOf(Export(drawing, Import(source, true))).filter("koniecObiekt").size(); };
    EXPECT_EQ(closed(), 0);
    drawing->Remove(*marker);
    EXPECT_EQ(closed(), 1);
}

}  // namespace
