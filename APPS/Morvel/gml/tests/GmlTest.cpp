#include <gmock/gmock.h>

#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QTemporaryDir>
#include <QXmlStreamReader>

#include "APPS/Morvel/catalogue/GmlRules.h"
#include "APPS/Morvel/catalogue/TemplateAttributes.h"
#include "APPS/Morvel/catalogue/TemplateFile.h"
#include "APPS/Morvel/gml/BaseMapImport.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/GmlReader.h"
#include "APPS/Morvel/gml/GmlWriter.h"
#include "APPS/Morvel/gml/Shapes.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/tools/Complexes.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/testing/ScriptedPrompts.h"
#include "PLATFORM/text/TextFile.h"

using namespace morvel;
using namespace cad;
using namespace testing;
using namespace Qt::StringLiterals;
using gml::EntityRef;

namespace {

const QString kData = QStringLiteral(TEST_DATA "/"), kShipped = kData + "../../program/Mapa2021/";
using Drawing = cad::Ref<CmEntities>;

QString TextOf(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

// What a file says, however it is laid out: for each member its id, and its values and links with their elements.
QStringList MembersOf(const QString& path) {
    QXmlStreamReader xml(TextOf(path));
    QStringList members, open;
    while (!xml.atEnd()) {
        xml.readNext();
        if (xml.isStartElement()) open += xml.qualifiedName().toString();
        if (xml.isEndElement()) open.removeLast();
        if (open.size() < 3) continue;
        if (xml.isStartElement() && open.size() == 3)
            members += open.last() + ' ' + xml.attributes().value("gml:id").toString();
        if (xml.isStartElement() && (!open.last().startsWith("gml:") || open.last() == "gml:interior"))
            members.last() += ' ' + open.last();
        if (xml.isStartElement())
            for (const char* name : {"xlink:href", "uom", "nilReason"}) members.last() += xml.attributes().value(name);
        if (!xml.isCharacters() || xml.isWhitespace()) continue;
        if (!open.last().startsWith("gml:pos") && !open.last().endsWith("GorySkarpy"))
            members.last() += '=' + xml.text().toString();
        else
            for (const QStringView number : xml.text().split(' '))
                members.last() += ' ' + gml::ShortestNumber(number.toDouble());
    }
    EXPECT_FALSE(xml.hasError()) << xml.errorString().toStdString();
    members.sort();
    return members;
}

QStringList Reported() {
    QStringList lines;
    for (const TEntityError& entry : ExchangeReport::The().EntList()) lines += entry.Desc;
    ExchangeReport::The().Clear();
    return lines;
}

EntityRef With(const Drawing& drawing, const QString& text) {
    for (const EntityRef& entity : *drawing)
        if (entity->Get_XDataString().contains(text)) return entity;
    throw std::runtime_error("nothing has " + text.toStdString());
}

void Set(const EntityRef& entity, const QString& key, const QString& value) {
    QString attributes = entity->Get_XDataString();
    misc::SetXDataValue(attributes, key, value);
    entity->Set_XDataString(attributes);
}

// With GML_KEEP set, the files written stay in that folder, for a check against the official schemas.
class Gml : public Test {
protected:
    Gml() {
        misc::SetGesutSchemaVersion(3);
        misc::LoadDictionaries(kShipped + "dictionaries.csv");
        GmlGeodeticAxisOrder = true;
        GmlCoverSurfaces = GmlReorderImportedAttributes = false;
        Reported();
    }

    static const TCadObjTemplateBase& Templates() {
        static const auto grid = TMorvelCsvGrid::Read(kShipped + "Obiekty.csv").value();
        return grid.Templates();
    }
    static const GmlRuleList& ImportRules() {
        static const GmlRuleList rules = GmCreateImportRules(Templates()).rules;
        return rules;
    }
    static const GmlRuleList& ExportRules() {
        static const GmlRuleList rules = GmCreateExportRules(Templates());
        return rules;
    }
    static bool Is2021() { return GmlEdition::The().Year == 2021; }

    // As a host gives it back: parts and holes on their own, and other handles.
    Drawing Import(const QString& path, bool isSource = false) {
        const auto drawing = std::make_shared<CmEntities>();
        const GmlRuleList rules = Is2021() ? ImportRules() : GmlRuleList();
        errorLine = ImportBaseMapGml(path, drawing, rules, 1, 1, isSource, {}, kGmlNotDetectedYet, 500);
        if (isSource) return drawing;
        FlattenComplexEntities(drawing);
        QStringList before, after;
        for (const EntityRef& entity : *drawing) {
            before += entity->Get_Handle();
            after += QString::number(256 + after.size(), 16).toUpper();
            entity->Set_Handle(after.last());
        }
        RemapModelHandleReferencesByLists(*drawing, before, after, false);
        return drawing;
    }

    QString Export(const Drawing& drawing, const Drawing& source = {}) {
        const QString path = u"%1/%2-%3-%4.gml"_s.arg(qEnvironmentVariable("GML_KEEP", folder.path()))
                                 .arg(GmlEdition::The().Year)
                                 .arg(UnitTest::GetInstance()->current_test_info()->name())
                                 .arg(++fFiles);
        GmlRuleList rules = Is2021() ? ExportRules() : GmlRuleList();
        rules.insert(rules.end(), moreRules.begin(), moreRules.end());
        EXPECT_TRUE(WriteGmlFile(
            path, drawing, source, kGmlOwn, "500", ",EGiB,GESUT,BDOT500,",
            [](const auto&) { return "urn:ogc:def:crs:EPSG::2178"; }, rules));
        return path;
    }

    QString FileOf(const QString& text) {
        EXPECT_TRUE(platform::WriteFile(folder.filePath("in.gml"), text.toUtf8()));
        return folder.filePath("in.gml");
    }

    static EntityRef CopyOf(const EntityRef& original, const QString& handle, double distance) {
        const EntityRef copy = original->Copy();
        copy->Set_XDataString(original->Get_XDataString());
        copy->Set_Handle(handle);
        copy->Move({distance, 0});
        return copy;
    }
    static EntityRef Draw(const Drawing& drawing, const TCadObjTemplate& t, const TCadPoint3DArray& points,
                          bool isClosed) {
        const EntityRef entity = t.GeometryType == "Symbol"
                                     ? EntityRef(drawing->InsertBlock(points[0], {}, 1, 1, 1, 0.3))
                                     : drawing->Add3DPoly(points);
        if (const auto line = As<ICadModelPolylineEntity>(entity)) line->Set_Closed(isClosed);
        entity->Set_Handle(QString::number(4096 + drawing->Count(), 16));
        entity->Set_XDataString(TXdAttributes::GetDefaultStrForNewEntity(t));
        TCadModelRulesProcessor::ApplyPropsToEntity(EntityPropsOf(t), *entity);
        return entity;
    }
    static EntityRef Draw(const Drawing& drawing, const QString& code, const TCadPoint3DArray& points,
                          bool isClosed = true) {
        for (const TCadObjTemplate& t : Templates())
            if (t.Code == code) return Draw(drawing, t, points, isClosed);
        throw std::runtime_error("no such code");
    }

    // The editions before 2021 have no catalogue. Their objects stand on the layer of their code.
    static misc::TGM_rule OlderRule(const QString& code, const QString& kind, const QString& name,
                                    const QString& items) {
        return {.EntityProps = "KOD=" + code + ";LA=" + code,
                .DestType = kind,
                .XML_Base = name.startsWith("ges") ? "GESUT" : "BDOT500",
                .XML_NsId = name.left(3),
                .XML_ElementName = name,
                .XML_ChildElements = "idIIP=($idiip);" + items,
                .GPPT = true};
    }
    static EntityRef Put(const Drawing& drawing, const QString& code, const TCadPoint3DArray& points) {
        const EntityRef entity = points.size() == 1 ? EntityRef(drawing->InsertBlock(points[0], {}, 1, 1, 1, 0))
                                                    : drawing->Add3DPoly(points);
        if (points.size() > 2) As<ICadModelPolylineEntity>(entity)->Set_Closed(true);
        entity->Set_Handle(QString::number(4096 + drawing->Count(), 16));
        entity->Set_LayerName(code);
        entity->Set_XDataString("KOD=" + code);
        return entity;
    }

    platform::ScriptedPrompts prompts;
    QTemporaryDir folder;
    unsigned errorLine = 0;
    GmlRuleList moreRules;

private:
    int fFiles = 0;
};

TCadPoint3DArray Square(double x, double y, double side) {
    return {{x, y}, {x + side, y}, {x + side, y + side}, {x, y + side}};
}

QString Collection(const QString& geometry) {
    return "<FeatureCollection xmlns='http://www.opengis.net/gml/3.2' xmlns:g='http://www.opengis.net/gml/3.2' "
           "xmlns:a='a'>\n"
           "<featureMembers><a:F g:id='f'><a:where>\n" +
           geometry + "\n</a:where></a:F></featureMembers></FeatureCollection>";
}

}  // namespace

TEST_F(Gml, ImportAndExportLoseNothing) {
    for (const bool reorder : {false, true}) {
        GmlReorderImportedAttributes = reorder;
        const QString once = Export(Import(kData + "Map2021.gml"));
        EXPECT_THAT(MembersOf(once), ElementsAreArray(MembersOf(kData + "Map2021.gml")));
        EXPECT_THAT(MembersOf(Export(Import(once))), ElementsAreArray(MembersOf(once)));
        EXPECT_THAT(TextOf(once).toStdString(), HasSubstr("<gml:MultiPoint "));
        EXPECT_THAT(Reported(), IsEmpty());
    }
}

TEST_F(Gml, ObjectsOf2015SurviveWithoutTemplates) {
    misc::SetGesutSchemaVersion(2);
    const Drawing drawing = Import(kData + "Map2015.gml");
    EXPECT_THAT(With(drawing, "BDZ_")->Get_XDataString().toStdString(), HasSubstr("idMaterialu=P.1201.2020.5;"));
    const auto label = As<ICadModelTextEntity>(With(drawing, "LINK="));
    EXPECT_EQ(label->Get_Alignment(), 12);
    EXPECT_NEAR(label->Get_Rotation(), 11 * std::numbers::pi / 6, 1e-9);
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
    Put(drawing, "OBOP01", {{7500000, 5800000}})->Set_Handle("A");
    As<ICadModelSymbolEntity>(drawing->Item(0))->Set_Rotation(std::numbers::pi / 6);
    const auto label = drawing->AddText("dąb", {7500003, 5800002}, 1.25);
    label->Set_XDataString("LINK=A");
    label->Set_Rotation(std::numbers::pi / 2);
    label->Set_Leader(gml::LineOf({{{{7500003, 5800004}}, {{7500003, 5800002}}, {{7500000, 5800000}}}}, false));

    const QString path = Export(drawing);
    for (const char* part :
         {"BDZ_BDOT500.xsd", ">rot:330.00000<", ">rot:270.00000 wys:1.25 just:L x:5800002 y:7500003<",
          "<bt:wysCzcionki>125<", "<bt:KR_Odnosnik>", "<bt:obiektPrzedstawiany1>", "<gml:identifier "})
        EXPECT_TRUE(TextOf(path).contains(part)) << part;

    const Drawing again = Import(path);
    EXPECT_NEAR(As<ICadModelSymbolEntity>(again->Item(0))->Get_Rotation(), std::numbers::pi / 6, 1e-6);
    const auto read = As<ICadModelTextEntity>(With(again, "LINK="));
    EXPECT_NEAR(read->Get_Rotation(), std::numbers::pi / 2, 1e-6);
    EXPECT_EQ(read->Get_InsertionPoint(), label->Get_InsertionPoint());
    ASSERT_TRUE(read->Get_Leader());
    EXPECT_EQ(gml::PointsOf(read->Get_Leader()), gml::PointsOf(label->Get_Leader()));
    EXPECT_EQ(MembersOf(Export(again)).filter("bdz:BDZ_"), MembersOf(path).filter("bdz:BDZ_"));
}

TEST_F(Gml, HeightPointsAndManholesOf2015FindTheirObjects) {
    misc::SetGesutSchemaVersion(2);
    const QString heights = "rodzajPunkt=$attr($del);$geom";
    moreRules = {OlderRule("RTPW02", "GM_Point", "bdz:BDZ_PunktOOkreslonejWysokosci", "$geom"),
                 OlderRule("KTKR", "GM_Curve", "bdz:BDZ_Kraweznik", heights),
                 OlderRule("KTPL", "GM_Surface", "bdz:BDZ_Plac", heights),
                 OlderRule("KTUL", "GM_Surface", "bdz:BDZ_Ulica", heights),
                 OlderRule("OBOP01", "GM_Point", "bdz:BDZ_ObiektPrzyrodniczy", heights),
                 OlderRule("SUBP02_01", "GM_Surface", "ges:GES_BudowlaPodziemna", "$geom"),
                 OlderRule("SUUS22_01", "GM_Point", "ges:GES_Urzadzenie", "$geom;wlazKomora=$attr($del)")};
    const Drawing drawing = Import(kData + "Map2015.gml");
    Put(drawing, "KTUL", Square(0, 0, 100));
    Put(drawing, "KTPL", Square(0, 0, 10));
    Put(drawing, "KTKR", {{1, 1}, {5, 1}});
    Put(drawing, "OBOP01", {{20, 20}});
    const QString chamber = Put(drawing, "SUBP02_01", Square(40, 40, 3))->Get_Handle();
    for (const double x : {41, 44}) Put(drawing, "SUUS22_01", {{x, 41}});
    const std::pair<TCadPoint3D, QString> owners[] = {
        {{5, 1}, "Kraweznik"}, {{5, 5}, "Plac"}, {{20, 20}, "Przyrodniczy"}, {{7500022, 5800002}, "BudowlaZiemna"}};
    QStringList points;
    for (const auto& [place, owner] : owners) points += Put(drawing, "RTPW02", {place})->Get_Handle();
    Put(drawing, "RTPW02", {{50, 50}});  // a street takes none

    const QStringList members = MembersOf(Export(drawing));
    const auto linking = [&](const QString& key, const QString& handle) {
        return members.filter(QRegularExpression(key + "urn:pzgik:id:\\S*" + handle + "( |$)"))
            .join('\n')
            .section(' ', 0, 0);
    };
    for (int i = 0; i < points.size(); ++i)
        EXPECT_TRUE(linking("rodzajPunkt", points[i]).endsWith(owners[i].second)) << owners[i].second.toStdString();
    EXPECT_EQ(members.filter(QRegularExpression("czwartyCzlon=5 bdz:rodzajPunkt\\S+ bdz:geometria")).size(), 1);
    EXPECT_EQ(linking(" 41 41 ges:wlazKomora", chamber), "ges:GES_Urzadzenie");
    QStringList reported = Reported();
    reported.removeAll("Nowy obiekt");
    EXPECT_THAT(reported, ElementsAre("Właz bez komory podziemnej", "Punkt wysokościowy sztuczny bez relacji"));
}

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

TEST_F(Gml, WhatTheEditionHasNoNamesForIsReportedAndLeftOut) {
    const Drawing drawing = Import(FileOf(
        TextOf(kData + "Map2021.gml").replace("<ges:rzednaGory>", "<x:own xmlns:x='urn:x'>1</x:own><ges:rzednaGory>")));
    EXPECT_THAT(MembersOf(Export(drawing)), ElementsAreArray(MembersOf(kData + "Map2021.gml")));
    EXPECT_THAT(Reported(), ElementsAre("Pominięto atrybut o nieprawidłowej nazwie: x:own"));

    const Drawing newer = Import(kData + "Map2021.gml");
    misc::SetGesutSchemaVersion(2);
    EXPECT_EQ(WriteGmlFile(FileOf("old"), newer, {}, 1, "500", "EGiB,GESUT,BDOT500", {}, ExportRules()).error(),
              "Brak obiektów do wyeksportowania.");
    EXPECT_THAT(Reported(), Contains("Nie wyeksportowano: obiekt spoza wybranego schematu"));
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

TEST_F(Gml, EveryRowOfTheCatalogueIsWrittenAndRecognisedAgain) {
    const auto drawing = std::make_shared<CmEntities>();
    QStringList codes;
    for (const TCadObjTemplate& t : Templates()) {
        if (t.GML_El_Name.isEmpty() || t.GML_Target == "CoverSet") continue;
        const EntityRef entity =
            Draw(drawing, t, Square(7500000 + 0.2 * codes.size(), 5800000, 10), t.GeometryType == "Shape");
        for (const TemplateAttribute& attribute : AttributesOf(t))
            if (!attribute.IsOptional && attribute.Default.isEmpty())
                Set(entity, attribute.Name, attribute.Name.startsWith("punktGranicy") ? "1001|1003|1005|1007" : "1001");
        for (const auto& [name, unit, area] : gml::AreaAttributesOf(entity))
            if (t.GML_Childs.contains(name)) Set(entity, name, area);
        if (t.Code == "EGDE") Set(entity, "klasouzytek", "(EGB_Klasouzytek=(OFU=B;powierzchnia(uom='ha')=0.0100))");
        drawing->AddText("a<b", gml::PointsOf(entity)[0], 1)->Set_XDataString("LINK=" + entity->Get_Handle());
        // What older drawings have under a former code comes back under the official one.
        codes += std::ranges::find_if(Templates(), [&](const TCadObjTemplate& official) {
                     return official.GML_El_Name == t.GML_El_Name && official.GML_Childs == t.GML_Childs;
                 })->Code;
    }
    const QString path = Export(drawing);
    EXPECT_EQ(Reported(), QStringList(codes.size(), "Nowy obiekt"));
    QStringList read;
    for (const Drawing again = Import(path); const EntityRef& entity : *again)
        if (entity->Get_EntityType() != kText) read += misc::GetXDataValue(entity->Get_XDataString(), u"KOD");
    codes.sort();
    read.sort();
    EXPECT_EQ(read, codes);

    EXPECT_THAT(MembersOf(Export(drawing, Import(path, true))), IsEmpty());  // it is the export of this drawing
    EXPECT_THAT(Reported(), IsEmpty());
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

TEST_F(Gml, DifferenceFileHasOnlyWhatChanged) {
    const QString source = kData + "Map2021.gml";
    EXPECT_THAT(MembersOf(Export(Import(source), Import(source, true))), IsEmpty());

    const Drawing drawing = Import(source);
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
    const QString newHeight = members.filter("7500020.01 ges:rzednaGory").value(0).section(' ', 1, 1);
    EXPECT_FALSE(newHeight.contains("2022"));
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
    EXPECT_FALSE(members.filter("srednica=160").value(0).contains("funkcja"));
    EXPECT_TRUE(members.filter("srednica=110").value(0).contains("funkcja"));
}

TEST_F(Gml, AnObjectIsNotClosedUntilItsLastPartIsErased) {
    const QString source = kData + "Map2021.gml";
    const Drawing drawing = Import(source);
    const EntityRef first = With(drawing, "idBudynku");
    drawing->Remove(*first);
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
            const Drawing drawing = Import(source);
            const EntityRef first = With(drawing, object);
            for (const EntityRef& entity : *drawing)
                if (entity == first || (withParts && entity->Get_XDataString() == "LINK=" + first->Get_Handle())) {
                    entity->Set_XDataString({});
                    entity->Move({0.004, 0.004});  // which the register has rounded away
                }
            EXPECT_EQ(MembersOf(Export(drawing, Import(source, true))).filter("koniecObiekt"), QStringList()) << object;
            EXPECT_EQ(Reported().filter("element bez jego atrybutów").size(), 1) << object;
        }
}

TEST_F(Gml, BoundariesOfLandCoverThatLostTheirAttributesAreNotClosedWhileTheyStand) {
    const auto drawing = std::make_shared<CmEntities>();
    for (const double y : {0, 20}) Draw(drawing, "OTKK", {{0, y}, {9, y}}, false);
    const QString source = Export(drawing);
    drawing->Item(0)->Set_XDataString({});
    GmlCoverSurfaces = true;
    EXPECT_EQ(MembersOf(Export(drawing, Import(source, true))).filter("koniecObiekt"), QStringList());
    EXPECT_EQ(Reported().filter("element bez jego atrybutów").size(), 1);
}

TEST_F(Gml, AnObjectThatIsGoneIsClosedWhateverElseStandsThere) {
    const QString source = kData + "Map2021.gml";
    for (const char* object : {"srednica", "idBudynku"}) {
        const Drawing drawing = Import(source);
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

const QString kLeftOut = "Pominięto zamkniętą wersję obiektu, której nie ma w źródłowym pliku GML";
const QString kChangeLeftOut = "Pominięto zmianę w zamkniętej wersji obiektu";

TEST_F(Gml, AnObjectThatTheUserHasClosedHasNoNewVersion) {
    const QString source = kData + "Map2021.gml", yesterday = "2024-05-16T09:00:00";
    const Drawing drawing = Import(source);
    const auto* one = "Podano datę końca tylko obiektu albo tylko jego wersji. Usunięty obiekt ma obie";
    Set(With(drawing, "srednica"), "koniecWersjaObiekt", yesterday);
    Export(drawing, Import(source, true));
    EXPECT_THAT(Reported(), Contains(QString(one)));
    Set(With(drawing, "srednica"), "koniecObiekt", yesterday);
    const QStringList members = MembersOf(Export(drawing, Import(source, true)));
    ASSERT_EQ(members.size(), 1);
    for (const char* item : {"wersjaId=2022-03-04T10:00:00", "koniecWersjaObiekt=2024-05-16T09:00:00"})
        EXPECT_TRUE(members[0].contains(item)) << item;
    EXPECT_THAT(Reported(), ElementsAre(QString("Zmodyfikowany obiekt")));

    const QRegularExpression pipe("<gml:featureMember><ges:GES_PrzewodWodociagowy.*?</gml:featureMember>",
                                  QRegularExpression::DotMatchesEverythingOption);
    const Drawing answer = Import(FileOf(TextOf(source).remove(pipe)), true);
    EXPECT_THAT(MembersOf(Export(drawing, answer)), IsEmpty()) << "the register has taken it in";
    EXPECT_THAT(Reported(), ElementsAre(kLeftOut));

    const QString ends =
        "<ges:koniecWersjaObiekt>2024-05-17T08:00:00</ges:koniecWersjaObiekt>"
        "<ges:koniecObiekt>2024-05-17T08:00:00</ges:koniecObiekt><ges:srednica>";
    const Drawing history = Import(FileOf(TextOf(source).replace("<ges:srednica>", ends)), true);
    EXPECT_THAT(MembersOf(Export(drawing, history)), IsEmpty()) << "the register has closed it by its own date";
    EXPECT_THAT(Reported(), ElementsAre(kChangeLeftOut));
}

TEST_F(Gml, AnObjectThatWasDrawnAndClosedIsNoNewOne) {
    const QString source = kData + "Map2021.gml";
    const Drawing drawing = Import(source);
    const EntityRef tree = Draw(drawing, "OTZL", {{7500050, 5800050}});
    Set(tree, "koniecObiekt", "inapplicable");
    EXPECT_EQ(MembersOf(Export(drawing, Import(source, true))).filter("OT_").size(), 1) << "it has no end";
    const QString delivered = Export(drawing);
    for (const char* end : {"koniecWersjaObiekt", "koniecObiekt"}) Set(tree, end, "2024-05-16T09:00:00");
    EXPECT_EQ(MembersOf(Export(drawing, Import(delivered, true))).size(), 1) << "that of the register is closed";
    Reported();
    EXPECT_THAT(MembersOf(Export(drawing, Import(source, true))), IsEmpty()) << "the register has taken it in";
    EXPECT_THAT(Reported(), ElementsAre("Nowy obiekt", kLeftOut));
}

TEST_F(Gml, WhatTheRegisterHasClosedIsNotChangedWithoutAWord) {
    const auto withEnd = [&](const QString& name) {
        const QString end = "<ges:%1>2023-01-01T00:00:00</ges:%1><ges:srednica>";
        return FileOf(TextOf(kData + "Map2021.gml").replace("<ges:srednica>", end.arg(name)));
    };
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
    for (const auto& [changed, deleted] : {std::pair{"EGB_", "BDZ_"}, {"BDZ_", "EGB_"}}) {
        const Drawing drawing = Import(source);
        With(drawing, changed)->Move({1, 0});
        drawing->Remove(*With(drawing, deleted));
        const QString path = Export(drawing, Import(source, true));
        const QStringList members = MembersOf(path);
        EXPECT_THAT(Reported(), IsSupersetOf({"Zmodyfikowany obiekt", "Usunięty obiekt"}));
        EXPECT_THAT(MembersOf(Export(Import(path))), ElementsAreArray(members));  // with two versions of one object
        EXPECT_EQ(members.filter(":koniecWersj").size(), 2);
        EXPECT_EQ(members.filter(deleted).filter(":koniecObiekt").size(), 1);
    }
}

TEST_F(Gml, ObjectsGoOnWhenTheRegisterHasOtherVersionsOfThem) {
    const QString text = TextOf(kData + "Map2021.gml"),
                  height = "PL.PZGiK.12.GESUT_00000000-0000-0000-0000-000000000008";
    const auto naming = [&](const char* name) {
        return FileOf(QString(text).replace(height + "_2022-03-04T10-00-00", name));
    };
    EXPECT_THAT(MembersOf(Export(Import(naming("r1")), Import(naming("r2"), true))), IsEmpty()) << "anew in each file";
    // The register had its own name for the height, and took that of the new version.
    const Drawing drawing = Import(naming("r1"));
    const QString source = FileOf(QString(text).replace("2022-03-04T10", "2024-03-04T10"));
    EXPECT_THAT(MembersOf(Export(drawing, Import(source, true))), IsEmpty());
    With(drawing, "srednica")->Move({1, 0});
    const QStringList members = MembersOf(Export(drawing, Import(source, true)));
    EXPECT_EQ(members.filter("srednica").size(), 2) << qPrintable(members.join('\n'));
    EXPECT_EQ(members.filter("koniecWersjaObiekt").size(), 1);
    EXPECT_EQ(members.filter("koniecObiekt").size(), 0);
}

TEST_F(Gml, WhatTheLastExportOrTheRegisterRoundedHasNotChangedSince) {
    for (const int decimals : {2, -1}) {
        const QScopedValueRollback rounded(GmlCoordinateDecimals, 2);
        const Drawing drawing = Import(kData + "Map2021.gml");
        With(drawing, "srednica")->Move({0.123456, 0});
        const QString path = Export(drawing);
        GmlCoordinateDecimals = decimals;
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
    former->Set_XDataString(former->Get_XDataString().replace("wersjaId=2", "wersjaId=1"));
    Set(former, "koniecWersjaObiekt", "2024-05-17T12:00:00");
    Export(drawing, Import(source, true));
    EXPECT_EQ(Reported().filter("Usunięty obiekt").size(), 1);
}

// Though each export makes new identifiers for them.
TEST_F(Gml, WhatWasDrawnGoesOnAsTheObjectsOfItsLastExport) {
    constexpr int kDay = 24 * 3600 * 1000;
    platform::StandingClock clock;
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
        GmlUniformMeasurementDate.clear();
        const QString path = Export(draw(false));
        clock.Wait(kDay);
        GmlUniformMeasurementDate = "2024-05-18";  // for new objects
        EXPECT_THAT(MembersOf(Export(draw(false), Import(path, true))), IsEmpty());

        Reported();
        GmlExportUnchanged = true;
        const QString difference = Export(draw(true), Import(path, true));
        GmlExportUnchanged = false;
        clock.Wait(kDay);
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
    platform::Clock::Use(nullptr);
}

TEST_F(Gml, ACopyGoesOnAsTheObjectOfItsLastExport) {
    const auto draw = [&](bool hasOriginal = true) {
        const Drawing drawing = Import(kData + "Map2021.gml");
        const EntityRef original = With(drawing, "srednica"), copy = original->Copy();
        cad::NoteOwnHandle(*original, "a");
        copy->Set_XDataString(original->Get_XDataString());
        copy->Set_Handle("999");
        copy->Move({50, 0});
        drawing->AddObject(copy);
        if (!hasOriginal) drawing->Remove(*original);
        return drawing;
    };
    const QString path = Export(draw());
    EXPECT_THAT(MembersOf(Export(draw(), Import(path, true))), IsEmpty());
    const QStringList erased = MembersOf(Export(draw(false), Import(path, true)));
    EXPECT_EQ(erased.filter("srednica").size(), 1);
    EXPECT_EQ(erased.filter("srednica").filter("koniecObiekt").size(), 1) << qPrintable(erased.join('\n'));
}

TEST_F(Gml, ADifferenceFileTellsThatASlopeWasTurnedRound) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    const auto slope = As<ICadModelPolylineEntity>(With(drawing, "GorySkarpy"));
    TCadPoint3DArray points(slope->Coordinates().begin(), slope->Coordinates().end());
    std::reverse(points.begin() + 1, points.end());
    slope->Coordinates().Assign(points);
    EXPECT_EQ(MembersOf(Export(drawing, Import(kData + "Map2021.gml", true))).size(), 2);  // the former version too
}

TEST_F(Gml, WhatWasPastedGoesOnAsItselfAndNotAsItsNeighbours) {
    moreRules = {OlderRule("SLUP", "GM_Point", "ges:GES_Slup", "$geom")};
    const auto drawing = std::make_shared<CmEntities>(), pasted = std::make_shared<CmEntities>();
    for (const double x : {1, 4, 7}) Put(drawing, "SLUP", {{x, 1}});
    for (const double x : {4, 7, 1}) Put(pasted, "SLUP", {{x, 1}});  // in the next drawing the handles are others
    EXPECT_THAT(MembersOf(Export(pasted, Import(Export(drawing), true))), IsEmpty());
}

TEST_F(Gml, TheDeletedDoubleOfACopiedObjectIsClosedAndNotTheObject) {
    const Drawing drawing = Import(kData + "Map2021.gml");
    const EntityRef pipe = With(drawing, "srednica");
    drawing->InternalAdd(CopyOf(pipe, "C0", 50));
    drawing->InternalAdd(CopyOf(pipe, "D0", 0));
    const QString path = Export(drawing);
    drawing->Delete(drawing->Count() - 1);
    const QStringList closed = MembersOf(Export(drawing, Import(path, true)));
    ASSERT_EQ(closed.size(), 1);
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
        for (int i = drawing->Count() - 1; i >= 0; --i) pasted->InternalAdd(drawing->Item(i));
        copy->Set_Handle("F0");
        copy->Move({double(moved), 0});
        if (isAlone) {  // the original was deleted, and the register has closed it
            source->Remove(*With(source, "srednica"));
            pasted->Remove(*pipe);
        }
        const QStringList versions = MembersOf(Export(pasted, source)).filter("srednica");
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
    untouched->Set_Handle("D0");
    cad::NoteOwnHandle(*untouched, "a");
    again->InternalAdd(CopyOf(untouched, "E0", 20));
    const QStringList changed = MembersOf(Export(again, Import(path, true))).filter("srednica");
    EXPECT_EQ(changed.size(), 2);
    EXPECT_EQ(changed.filter("XIDHD0").filter("koniecObiekt").size(), 1);
    EXPECT_EQ(changed.filter("XIDHE0").size(), 1);
}

TEST_F(Gml, ALineThatWasMovedToTheNodeOfAnotherIsNoNewOne) {
    moreRules = {OlderRule("RURA", "GM_Curve", "ges:GES_Rura", "startWersjaObiekt=2024-05-17T12:00:00;$geom")};
    const auto drawing = std::make_shared<CmEntities>();
    for (const double x : {10, 12}) Put(drawing, "RURA", {{x, 0}, {x, 30}});
    const QString path = Export(drawing);
    As<ICadModelPolylineEntity>(drawing->Item(1))->Coordinates().Assign({{10, 0}, {12, 30}});
    Reported();
    Export(drawing, Import(path, true));
    EXPECT_THAT(Reported(), ElementsAre("Zmodyfikowany obiekt"));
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

TEST_F(Gml, ASurfaceOfLandCoverIsNotClosedWhileItsMarkerStands) {
    GmlCoverSurfaces = true;
    const auto drawing = std::make_shared<CmEntities>();
    Draw(drawing, "GRPT", Square(0, 0, 10));
    Draw(drawing, "OTOO", {{0, 20}, {9, 20}}, false);
    EntityRef marker;
    for (const TCadObjTemplate& t : Templates())
        if (t.Description == "Znacznik trawnika") marker = Draw(drawing, t, {{1, 1}}, false);
    const QString source = Export(drawing);
    marker->Set_XDataString({});
    const auto closed = [&] { return MembersOf(Export(drawing, Import(source, true))).filter("koniecObiekt").size(); };
    EXPECT_EQ(closed(), 0);
    drawing->Remove(*marker);
    EXPECT_EQ(closed(), 1);
}

TEST_F(Gml, AnySpellingIsRead) {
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
            for (const auto& [x, y, z] : gml::PointsOf(entity))
                for (const double v : {x, y, z}) read += ' ' + gml::ShortestNumber(std::round(v * 1e6) / 1e6);
        }
        EXPECT_EQ(read, shape) << xml;
    }
}

TEST_F(Gml, UserIsAskedOnceForTheAxesOfALocalSystem) {
    prompts.Reply("kolejności współrzędnych", platform::Prompts::Answer::No);
    const Drawing drawing = Import(FileOf(Collection("<LineString g:id='g'><posList>1 2 3 4</posList></LineString>")));
    EXPECT_EQ(gml::PointsOf(drawing->Item(0))[0], (TCadPoint3D{1, 2}));
    EXPECT_FALSE(GmlGeodeticAxisOrder);
}

TEST_F(Gml, TheFileIsReadInTheCodePageThatItNames) {
    const auto named = [](const char* name, const QByteArray& bytes) {
        return "<?xml version='1.0' encoding='"_qba + name + "'?>" + Collection("?").toUtf8().replace("\n?\n", bytes);
    };
    const auto wide = [&](const char* name) -> QByteArray {
        return QStringEncoder(name, QStringEncoder::Flag::WriteBom)(QString::fromUtf8(named(name, "Śląsk")));
    };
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
        EXPECT_TRUE(Import(FileOf(text))->IsEmpty());
        EXPECT_EQ(errorLine, unsigned(line)) << text.left(60).toStdString();
        EXPECT_EQ(Reported().size(), 1);
    }
}

TEST_F(Gml, ProducerAndNamespacesAreFoundInTheText) {
    std::vector<GmlNamespaceCode> codes = {{"GESUT"}, {"PRG"}};
    EXPECT_EQ(DetectGmlProducer(kData + "Map2021.gml", codes), kGmlOwn);
    EXPECT_EQ(codes[0].Code + ',' + codes[1].Code, "12,");
    EXPECT_EQ(DetectGmlProducer(FileOf("<!-- GEO-INFO 7 -->\nEWMAPA")), kGmlGeoInfo);
    EXPECT_EQ(DetectGmlProducer(FileOf("<a:obiektPrzedstawiany/>\nEWMAPA")), kGmlUnknown);
    misc::AppIniWriteString("GML", "TurboEwid", "ewid.example");
    EXPECT_EQ(DetectGmlProducer(FileOf("<!-- www.ewid.example -->")), kGmlTurboEwid);
    misc::AppIniWriteString("GML", "TurboEwid", {});
}

TEST_F(Gml, EditionIsThatOfTheFileWhereItTells) {
    const QString both = FileOf(
        "<a xmlns:g='urn:gugik:specyfikacje:gmlas:ewidencjaGruntowBudynkow:1.0' "
        "xmlns:e='ewidencjaGruntowIBudynkow:1.0'/>");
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
    EXPECT_FALSE(WriteGmlFile(path + "/x.gml", drawing, {}, 1, "500", "EGiB", {}, rules));
    platform::ScriptedProgress user;
    user.StopAfter(1, "Zapis");
    EXPECT_THROW((void)WriteGmlFile(path, drawing, {}, 1, "500", "EGiB", {}, rules), platform::Progress::Stopped);
    EXPECT_EQ(TextOf(path), "old");
    user.StopAfter(0, "plik GML");
    EXPECT_THROW(Import(kData + "Map2021.gml"), platform::Progress::Stopped);
}
