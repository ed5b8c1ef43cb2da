/*
 * Round trips and failure cases of GML import and export. A test reads a sample map or builds a
 * drawing by hand, writes it with Export, and compares what the files say through MembersOf rather
 * than byte by byte. Messages gather in one shared report that Reported() both returns and
 * empties, so a check on it covers what happened since the previous check. The schema edition is
 * global too and must be set before Import or Export, because both choose their rules by it.
 */
#include "APPS/Morvel/gml/tests/GmlOfMap.h"

namespace {

TEST_F(Gml, ImportAndExportLoseNothing) {
    for (const bool reorder : {false, true}) {
        GmlReorderImportedAttributes = reorder;
        // The first trip is compared with the sample and the second with the first, so a loss that
        // shows only when our own output is read again is caught as well.
        const QString once = Export(Import(kData + "Map2021.gml"));
        EXPECT_THAT(MembersOf(once), ElementsAreArray(MembersOf(kData + "Map2021.gml")));
        EXPECT_THAT(MembersOf(Export(Import(once))), ElementsAreArray(MembersOf(once)));
        // MembersOf leaves out the names of gml: elements, so the kind of geometry has to be
        // looked up in the text itself.
        EXPECT_THAT(TextOf(once).toStdString(), HasSubstr("<gml:MultiPoint "));
        EXPECT_THAT(Reported(), IsEmpty());
    }
}

TEST_F(Gml, ObjectsOf2015SurviveWithoutTemplates) {
    misc::SetGesutSchemaVersion(2);
    const Drawing drawing = Import(kData + "Map2015.gml");
    // The parts of the identifier are joined with dots into one value. The next test puts a dot
    // inside a part, where such a joined value could no longer be split back into the same four.
    EXPECT_THAT(With(drawing, "BDZ_")->Get_XDataString().toStdString(), HasSubstr("idMaterialu=P.1201.2020.5;"));
    const auto label = As<ICadModelTextEntity>(With(drawing, "LINK="));
    EXPECT_EQ(label->Get_Alignment(), 12);
    EXPECT_NEAR(label->Get_Rotation(), 11 * std::numbers::pi / 6, 1e-9);
    // A superset is enough here: the export may add members, but those of the sample must come
    // back unchanged.
    EXPECT_THAT(MembersOf(Export(drawing)), IsSupersetOf(MembersOf(kData + "Map2015.gml")));
    EXPECT_THAT(Reported(), IsEmpty());
}

TEST_F(Gml, MaterialIdOf2015ThatHasNoDottedFormStaysAGroup) {
    misc::SetGesutSchemaVersion(2);
    const QString given = FileOf(TextOf(kData + "Map2015.gml").replace("Czlon>1201<", "Czlon>12.01<"));
    EXPECT_THAT(MembersOf(Export(Import(given))), IsSupersetOf(MembersOf(given)));
}

TEST_F(Gml, EditionOf2013KeepsRotationsAndLabelsInTheDescriptionsOfPoints) {
    misc::SetGesutSchemaVersion(1);
    moreRules = {OlderRule("OBOP01", "GM_Point", "bdz:BDZ_ObiektPrzyrodniczy", "$geom")};
    const auto drawing = std::make_shared<CmEntities>();
    // The handle is set by hand so that the LINK=A of the label below refers to this symbol.
    Put(drawing, "OBOP01", {{7500000, 5800000}})->Set_Handle("A");
    As<ICadModelSymbolEntity>(drawing->Item(0))->Set_Rotation(std::numbers::pi / 6);
    const auto label = drawing->AddText("dąb", {7500003, 5800002}, 1.25);
    label->Set_XDataString("LINK=A");
    label->Set_Rotation(std::numbers::pi / 2);
    // The leader starts above the text, passes through its insertion point and ends at the symbol.
    // All three points must survive the trip.
    label->Set_Leader(gml::LineOf({{{{7500003, 5800004}}, {{7500003, 5800002}}, {{7500000, 5800000}}}}, false));

    const QString path = Export(drawing);
    // Angles are expected in degrees with the opposite sense of turning: pi/6 is 30 degrees and
    // gives 360 - 30 = 330, pi/2 gives 270. The x of the description holds the drawing's y and the
    // other way round. The text height 1.25 appears once as it is and once as 125.
    for (const char* part :
         {"BDZ_BDOT500.xsd", ">rot:330.00000<", ">rot:270.00000 wys:1.25 just:L x:5800002 y:7500003<",
          "<bt:wysCzcionki>125<", "<bt:KR_Odnosnik>", "<bt:obiektPrzedstawiany1>", "<gml:identifier "})
        EXPECT_TRUE(TextOf(path).contains(part)) << part;

    const Drawing again = Import(path);
    EXPECT_NEAR(As<ICadModelSymbolEntity>(again->Item(0))->Get_Rotation(), std::numbers::pi / 6, 1e-6);
    const auto read = As<ICadModelTextEntity>(With(again, "LINK="));
    EXPECT_NEAR(read->Get_Rotation(), std::numbers::pi / 2, 1e-6);
    EXPECT_EQ(read->Get_InsertionPoint(), label->Get_InsertionPoint());
    // An assertion, since the next line takes the points of the leader and needs one to exist.
    ASSERT_TRUE(read->Get_Leader());
    EXPECT_EQ(gml::PointsOf(read->Get_Leader()), gml::PointsOf(label->Get_Leader()));
    EXPECT_EQ(MembersOf(Export(again)).filter("bdz:BDZ_"), MembersOf(path).filter("bdz:BDZ_"));
}

TEST_F(Gml, HeightPointsAndManholesOf2015FindTheirObjects) {
    misc::SetGesutSchemaVersion(2);
    // The link stands before the geometry in these rules, while the manhole rule below has its
    // link after the geometry. The patterns at the end of the test rely on that order.
    const QString heights = "rodzajPunkt=$attr($del);$geom";
    moreRules = {OlderRule("RTPW02", "GM_Point", "bdz:BDZ_PunktOOkreslonejWysokosci", "$geom"),
                 OlderRule("KTKR", "GM_Curve", "bdz:BDZ_Kraweznik", heights),
                 OlderRule("KTPL", "GM_Surface", "bdz:BDZ_Plac", heights),
                 OlderRule("KTUL", "GM_Surface", "bdz:BDZ_Ulica", heights),
                 OlderRule("OBOP01", "GM_Point", "bdz:BDZ_ObiektPrzyrodniczy", heights),
                 OlderRule("SUBP02_01", "GM_Surface", "ges:GES_BudowlaPodziemna", "$geom"),
                 OlderRule("SUUS22_01", "GM_Point", "ges:GES_Urzadzenie", "$geom;wlazKomora=$attr($del)")};
    const Drawing drawing = Import(kData + "Map2015.gml");
    // The shapes overlap on purpose, to show which owner wins. The point (5, 1) lies on the kerb
    // and inside both surfaces and goes to the kerb; (5, 5) lies in the square and the street and
    // goes to the square; (20, 20) lies in the street but coincides with a point object, which
    // takes it.
    Put(drawing, "KTUL", Square(0, 0, 100));
    Put(drawing, "KTPL", Square(0, 0, 10));
    Put(drawing, "KTKR", {{1, 1}, {5, 1}});
    Put(drawing, "OBOP01", {{20, 20}});
    const QString chamber = Put(drawing, "SUBP02_01", Square(40, 40, 3))->Get_Handle();
    // The chamber covers x from 40 to 43, so the manhole at 41 finds it and the one at 44 doesn't,
    // which gives the first of the two messages expected below.
    for (const double x : {41, 44}) Put(drawing, "SUUS22_01", {{x, 41}});
    const std::pair<TCadPoint3D, QString> owners[] = {
        {{5, 1}, "Kraweznik"}, {{5, 5}, "Plac"}, {{20, 20}, "Przyrodniczy"}, {{7500022, 5800002}, "BudowlaZiemna"}};
    QStringList points;
    for (const auto& [place, owner] : owners) points += Put(drawing, "RTPW02", {place})->Get_Handle();
    Put(drawing, "RTPW02", {{50, 50}});  // a street takes none

    const QStringList members = MembersOf(Export(drawing));
    // Finds the member whose link, written right after the key, ends with the handle, and returns
    // its element name, the first word of its line. The space or line end after the handle keeps
    // 1001 from matching 10010. With no match the result is empty and the comparisons fail.
    const auto linking = [&](const QString& key, const QString& handle) {
        return members.filter(QRegularExpression(key + "urn:pzgik:id:\\S*" + handle + "( |$)"))
            .join('\n')
            .section(' ', 0, 0);
    };
    for (int i = 0; i < points.size(); ++i)
        EXPECT_TRUE(linking("rodzajPunkt", points[i]).endsWith(owners[i].second)) << owners[i].second.toStdString();
    // The owner that came from the sample has no rule of its own among those above, so the place
    // of its link is checked: after the last part of the identifier and before the geometry.
    EXPECT_EQ(members.filter(QRegularExpression("czwartyCzlon=5 bdz:rodzajPunkt\\S+ bdz:geometria")).size(), 1);
    EXPECT_EQ(linking(" 41 41 ges:wlazKomora", chamber), "ges:GES_Urzadzenie");
    QStringList reported = Reported();
    // Objects drawn by hand are reported as new. Without these entries only the two real
    // complaints remain, one for a manhole and one for a height point.
    reported.removeAll("Nowy obiekt");
    EXPECT_THAT(reported, ElementsAre("Właz bez komory podziemnej", "Punkt wysokościowy sztuczny bez relacji"));
}

TEST_F(Gml, WhatTheEditionHasNoNamesForIsReportedAndLeftOut) {
    const Drawing drawing = Import(FileOf(
        TextOf(kData + "Map2021.gml").replace("<ges:rzednaGory>", "<x:own xmlns:x='urn:x'>1</x:own><ges:rzednaGory>")));
    // Only the foreign element may vanish. The result is compared with the untouched sample, so
    // its neighbours must stay as they were.
    EXPECT_THAT(MembersOf(Export(drawing)), ElementsAreArray(MembersOf(kData + "Map2021.gml")));
    EXPECT_THAT(Reported(), ElementsAre("Pominięto atrybut o nieprawidłowej nazwie: x:own"));

    // The drawing has to be read while the edition is still that of 2021. After the switch its
    // objects belong to no schema being written, and the export ends with an error instead of an
    // empty file.
    const Drawing newer = Import(kData + "Map2021.gml");
    misc::SetGesutSchemaVersion(2);
    EXPECT_EQ(WriteGmlFile(FileOf("old"), newer, {}, 1, "500", "EGiB,GESUT,BDOT500", {}, ExportRules()).error(),
              "Brak obiektów do wyeksportowania.");
    EXPECT_THAT(Reported(), Contains("Nie wyeksportowano: obiekt spoza wybranego schematu"));
}

TEST_F(Gml, EveryRowOfTheCatalogueIsWrittenAndRecognisedAgain) {
    const auto drawing = std::make_shared<CmEntities>();
    QStringList codes;
    for (const TCadObjTemplate& t : Templates()) {
        if (t.GML_El_Name.isEmpty() || t.GML_Target == "CoverSet") continue;
        // Shifting by 0.2 for each row drawn keeps two objects from having the same geometry.
        const EntityRef entity =
            Draw(drawing, t, Square(7500000 + 0.2 * codes.size(), 5800000, 10), t.GeometryType == "Shape");
        // Mandatory attributes without a default get the handle of an object that exists. Draw
        // numbers from 4096 plus the entity count, and a label follows each object, so the objects
        // have the handles 1001, 1003, 1005, 1007 and so on in hexadecimal. A boundary needs four
        // points, hence the list.
        for (const TemplateAttribute& attribute : AttributesOf(t))
            if (!attribute.IsOptional && attribute.Default.isEmpty())
                Set(entity, attribute.Name, attribute.Name.startsWith("punktGranicy") ? "1001|1003|1005|1007" : "1001");
        for (const auto& [name, unit, area] : gml::AreaAttributesOf(entity))
            if (t.GML_Childs.contains(name)) Set(entity, name, area);
        // The area has to agree with the shape: 10 by 10 is 100 square metres, or 0.0100 ha.
        if (t.Code == "EGDE") Set(entity, "klasouzytek", "(EGB_Klasouzytek=(OFU=B;powierzchnia(uom='ha')=0.0100))");
        // The text contains a character that XML must escape, and the link ties the label to the
        // object just drawn.
        drawing->AddText("a<b", gml::PointsOf(entity)[0], 1)->Set_XDataString("LINK=" + entity->Get_Handle());
        // What older drawings have under a former code comes back under the official one.
        codes += std::ranges::find_if(Templates(), [&](const TCadObjTemplate& official) {
                     return official.GML_El_Name == t.GML_El_Name && official.GML_Childs == t.GML_Childs;
                 })->Code;
    }
    const QString path = Export(drawing);
    EXPECT_EQ(Reported(), QStringList(codes.size(), "Nowy obiekt"));
    QStringList read;
    // Labels are skipped, for they have no row in the catalogue. Both lists are sorted before the
    // comparison because the order of reading doesn't matter.
    for (const Drawing again = Import(path); const EntityRef& entity : *again)
        if (entity->Get_EntityType() != kText) read += misc::GetXDataValue(entity->Get_XDataString(), u"KOD");
    codes.sort();
    read.sort();
    EXPECT_EQ(read, codes);

    // With a source given, the export holds just the differences from it. The file read back as
    // source matches the drawing, so no member may be left.
    EXPECT_THAT(MembersOf(Export(drawing, Import(path, true))), IsEmpty());  // it is the export of this drawing
    EXPECT_THAT(Reported(), IsEmpty());
}

// The geometry stands alone on the third line, which the tests of error lines count on. The GML
// namespace is both the default and bound to g, so elements can be written with or without a
// prefix.
QString Collection(const QString& geometry) {
    return "<FeatureCollection xmlns='http://www.opengis.net/gml/3.2' xmlns:g='http://www.opengis.net/gml/3.2' "
           "xmlns:a='a'>\n"
           "<featureMembers><a:F g:id='f'><a:where>\n" +
           geometry + "\n</a:where></a:F></featureMembers></FeatureCollection>";
}

TEST_F(Gml, AnySpellingIsRead) {
    // The expected shape is the number of the entity type, then x, y and z of its points, with z =
    // 0 where the text has none. The arc through (0, 0), (1, 1) and (2, 0) shows its centre (1,
    // 0). In the mixed curve the arc of radius 1 runs from (1, 0) to (0, 1), and the joint is
    // listed once. The polygon encloses no area, so it is only noted as omitted.
    const struct {
        const char *xml, *shape;
    } cases[] = {
        {"<LineString g:id='g' srsDimension='3'><posList>1 2 3\n4\t5 6</posList></LineString>", "2: 1 2 3 4 5 6"},
        {"<LineString g:id='g'><pos>+1 2E0</pos><pointProperty><Point><pos>3 <!-- "
         "-->4</pos></Point></pointProperty></LineString>",
         "2: 1 2 0 3 4 0"},
        {"<g:LineString g:id='g'><name>x</name><coordinates>1,2 3,4</coordinates></g:LineString>", "2: 1 2 0 3 4 0"},
        {"<Curve g:id='g'><segments><Arc><posList>0 0 1 1 2 0</posList></Arc></segments></Curve>", "4: 1 0 0"},
        {"<Curve g:id='g'><segments><Circle><posList>0 0 1 1 2 0</posList></Circle></segments></Curve>", "8: 1 0 0"},
        {"<Curve g:id='g'><segments><LineStringSegment><posList>5 0 1 "
         "0</posList></LineStringSegment><ArcByCenterPoint><pos>0 0</pos><radius>1</radius>"
         "<startAngle uom='deg'>0</startAngle><endAngle uom='deg'>90</endAngle></ArcByCenterPoint></segments></Curve>",
         "23: 5 0 0 1 0 0 0 1 0"},
        {"<Polygon g:id='g'><exterior><LinearRing><posList>0 0 1 0 0 0</posList></LinearRing></exterior></Polygon>",
         "omitted"}};
    for (const auto& [xml, shape] : cases) {
        const auto drawing = std::make_shared<CmEntities>();
        TCadModelGmlReader reader(drawing);
        reader.gmlCsNotChecked = false;
        reader.ReadFile(FileOf(Collection(xml)));
        QString read = reader.OmittedGeometries.empty() ? "" : "omitted";
        for (const EntityRef& entity : *drawing) {
            read += QString::number(entity->Get_EntityType()) + ':';
            // Rounding to six places removes the tiny remainders of computed arc points, which
            // would otherwise show in the text.
            for (const auto& [x, y, z] : gml::PointsOf(entity))
                for (const double v : {x, y, z}) read += ' ' + gml::ShortestNumber(std::round(v * 1e6) / 1e6);
        }
        EXPECT_EQ(read, shape) << xml;
    }
}

TEST_F(Gml, UserIsAskedOnceForTheAxesOfALocalSystem) {
    // The fixture turns the geodetic order on. The answer No must both leave 1 2 as x = 1, y = 2
    // and turn the global setting off.
    prompts.Reply("kolejności współrzędnych", platform::Prompts::Answer::No);
    const Drawing drawing = Import(FileOf(Collection("<LineString g:id='g'><posList>1 2 3 4</posList></LineString>")));
    EXPECT_EQ(gml::PointsOf(drawing->Item(0))[0], (TCadPoint3D{1, 2}));
    EXPECT_FALSE(GmlGeodeticAxisOrder);
}

TEST_F(Gml, TheFileIsReadInTheCodePageThatItNames) {
    // The raw bytes replace the whole line with the question mark, so they reach the file without
    // conversion. What surrounds them is plain ASCII and reads the same in these single-byte code
    // pages.
    const auto named = [](const char* name, const QByteArray& bytes) {
        return "<?xml version='1.0' encoding='"_qba + name + "'?>" + Collection("?").toUtf8().replace("\n?\n", bytes);
    };
    // Wide encodings change the markup too, so the finished document is converted as a whole, with
    // a byte order mark in front.
    const auto wide = [&](const char* name) -> QByteArray {
        return QStringEncoder(name, QStringEncoder::Flag::WriteBom)(QString::fromUtf8(named(name, "Śląsk")));
    };
    // The word is the same in all cases. The second one splits it into a character reference, a
    // CDATA section, plain text and a comment, which must be joined again into one value.
    const QByteArray cases[] = {named("utf8", "Śląsk"),
                                "\xEF\xBB\xBF" + named("UTF-8", "&#346;<![CDATA[lą]]><!-- -->s&#x6B;"),
                                named("windows-1250", "\x8Cl\xB9sk"),
                                named("ISO-8859-2", "\xA6l\xB1sk"),
                                wide("UTF-16"),
                                wide("UTF-16BE"),
                                wide("UTF-32")};
    for (const QByteArray& bytes : cases) {
        ASSERT_TRUE(platform::WriteFile(folder.filePath("in.gml"), bytes));
        EXPECT_NO_THROW(With(Import(folder.filePath("in.gml")), "where=Śląsk")) << &bytes - cases;
    }
}

// The file is parsed in blocks, which end in the middle of texts and of letters.
TEST_F(Gml, ALongFileIsReadWholeUpToItsDamage) {
    constexpr int kFeatures = 25'000;
    // The letter takes two bytes in UTF-8 and the numbers differ in length, so block ends fall at
    // varying places. Feature 12000 alone has 200,000 bytes of letters.
    const auto textOf = [](int i) { return QString::number(i) + QString(i == 12'000 ? 100'000 : 40, u'ż'); };
    QString text = "<FeatureCollection><featureMembers>\n";
    for (int i = 0; i < kFeatures; ++i) text += "<A><b c='1'>" + textOf(i) + "</b></A>\n";
    const auto drawing = std::make_shared<CmEntities>();
    TCadModelGmlReader reader(drawing);
    reader.AllowUnknownEntities = true;
    reader.ReadFile(FileOf(text + "<A></B>"));
    EXPECT_EQ(reader.errorLineNumber, kFeatures + 2u);
    ASSERT_EQ(drawing->Count(), kFeatures);
    for (int i = 0; i < kFeatures; ++i)
        ASSERT_EQ(drawing->Item(i)->Get_XDataString(), "GNt=;GOn=A;b(c=1)=" + textOf(i));
}

TEST_F(Gml, DamagedFilesAreRefusedWithTheirLine) {
    const QString map = TextOf(kData + "Map2021.gml"), cut = map.left(map.indexOf("210.15"));
    const std::pair<QString, int> cases[] = {
        {"", 1},
        {cut, cut.count('\n') + 1},
        {Collection("<Point g:id='g'><pos>1 2x</pos></Point>"), 3},
        {Collection("<LineString g:id='g'><posList>1 2 3 4 5</posList></LineString>"), 3},
        {"<!DOCTYPE a [<!ENTITY e SYSTEM 'file:///etc/hostname'>]>\n" + Collection("&e;"), 1},
        {"<!DOCTYPE a SYSTEM 'http://localhost:1/a.dtd'>\n" + Collection("&e;"), 4},
        {Collection(u"<a:b>"_s.repeated(1000)), 3}};
    for (const auto& [text, line] : cases) {
        // Unlike the reader used directly above, the import must leave nothing in the drawing
        // after an error, and add exactly one message.
        EXPECT_TRUE(Import(FileOf(text))->IsEmpty());
        EXPECT_EQ(errorLine, unsigned(line)) << text.left(60).toStdString();
        EXPECT_EQ(Reported().size(), 1);
    }
}

TEST_F(Gml, ProducerAndNamespacesAreFoundInTheText) {
    std::vector<GmlNamespaceCode> codes = {{"GESUT"}, {"PRG"}};
    EXPECT_EQ(DetectGmlProducer(kData + "Map2021.gml", codes), kGmlOwn);
    // The entries are filled in place: the first gets the code found in the sample, the second
    // stays empty because nothing there matches.
    EXPECT_EQ(codes[0].Code + ',' + codes[1].Code, "12,");
    EXPECT_EQ(DetectGmlProducer(FileOf("<!-- GEO-INFO 7 -->\nEWMAPA")), kGmlGeoInfo);
    EXPECT_EQ(DetectGmlProducer(FileOf("<a:obiektPrzedstawiany/>\nEWMAPA")), kGmlUnknown);
    misc::AppIniWriteString("GML", "TurboEwid", "ewid.example");
    EXPECT_EQ(DetectGmlProducer(FileOf("<!-- www.ewid.example -->")), kGmlTurboEwid);
    // The setting outlasts the test, so it is emptied again for those that follow.
    misc::AppIniWriteString("GML", "TurboEwid", {});
}

TEST_F(Gml, EditionIsThatOfTheFileWhereItTells) {
    const QString both = FileOf(
        "<a xmlns:g='urn:gugik:specyfikacje:gmlas:ewidencjaGruntowBudynkow:1.0' "
        "xmlns:e='ewidencjaGruntowIBudynkow:1.0'/>");
    // The second number is the edition set in the program, the third the one expected. The 2015
    // sample overrides 3 but not 1, so it doesn't tell editions 1 and 2 apart. Where old and new
    // namespaces stand together the new one decides, and a file that can't be read leaves the
    // setting as it is.
    for (const auto& [path, ours, edition] : {std::tuple(kData + "Map2015.gml", 3, 2),
                                              {kData + "Map2015.gml", 1, 1},
                                              {kData + "Map2021.gml", 2, 3},
                                              {both, 2, 3},
                                              {kData + "none.gml", 2, 2}}) {
        misc::SetGesutSchemaVersion(ours);
        EXPECT_EQ(DetectGmlEdition(path), edition) << path.toStdString() << ours;
    }
}

TEST_F(Gml, StoppedOrFailedExportLeavesTheOldFile) {
    const QString path = FileOf("old");
    const Drawing drawing = Import(kData + "Map2021.gml");
    const GmlRuleList& rules = ExportRules();
    EXPECT_FALSE(WriteGmlFile(path, std::make_shared<CmEntities>(), {}, 1, "500", "EGiB", {}, rules));
    const auto lines = std::make_shared<CmEntities>();  // which would delete the whole register
    lines->Add3DPoly(Square(0, 0, 10));
    EXPECT_FALSE(WriteGmlFile(path, lines, drawing, 1, "500", "EGiB", {}, rules));
    // The existing file is used here as if it were a folder, so the output can't be created.
    EXPECT_FALSE(WriteGmlFile(path + "/x.gml", drawing, {}, 1, "500", "EGiB", {}, rules));
    platform::ScriptedProgress user;
    user.StopAfter(1, "Zapis");
    EXPECT_THROW((void)WriteGmlFile(path, drawing, {}, 1, "500", "EGiB", {}, rules), platform::Progress::Stopped);
    // Checked after all the failures above, including the stop during writing: none of them may
    // have touched the file.
    EXPECT_EQ(TextOf(path), "old");
    user.StopAfter(0, "plik GML");
    EXPECT_THROW(Import(kData + "Map2021.gml"), platform::Progress::Stopped);
}

}  // namespace
