#include <QClipboard>
#include <QDir>
#include <QPlainTextEdit>
#include <QRegularExpression>
#include <QWindow>
#include <QXmlStreamReader>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/testing/TestMorvel.h"
#include "APPS/Morvel/exchange/GmlExchange.h"
#include "APPS/Morvel/exchange/LabelUpdate.h"
#include "APPS/Morvel/exchange/ValidatorWindow.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/Expansion.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/Labels.h"
#include "APPS/Morvel/shell/AttributeWindow.h"
#include "APPS/Morvel/shell/MainWindow.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/HostObjects.h"
#include "COMMON/CAD/codes/Colors.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/standin/core/Copies.h"
#include "COMMON/CAD/standin/core/Geometry.h"
#include "COMMON/CAD/standin/core/Shapes.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/testing/Driver.h"

using namespace Qt::StringLiterals;
using namespace cad::standin;
using platform::Driver;

namespace morvel {
namespace {

constexpr double kHighest = 2500;  // what is less is a height, which the registers don't keep
const QString kSample = TEST_DATA "/../sample/Olszynek.gml";

// What the file says of each object, by its identifier: values, links, and the numbers of its geometry. Labels, which
// get new identifiers, stand under the object that they describe.
QMap<QString, QStringList> ContentOf(const QString& path) {
    QMap<QString, QStringList> objects;
    QFile file(path);
    EXPECT_TRUE(file.open(QIODevice::ReadOnly));
    QXmlStreamReader xml(&file);
    QStringList open, facts;
    QString id;
    while (!xml.atEnd()) {
        xml.readNext();
        const bool isLabel = open.value(2) == u"PrezentacjaGraficzna";
        if (xml.isStartElement()) {
            open << xml.name().toString();
            const QString link = xml.attributes().value("http://www.w3.org/1999/xlink", "href").toString().remove(u'#');
            if (open.size() == 3) id = xml.attributes().value("http://www.opengis.net/gml/3.2", "id").toString();
            if (isLabel && !link.isEmpty()) id = u"label of "_s + link;
            if (open.last() == u"interior") facts << u"hole %1"_s.arg(facts.filter(u"hole "_s).size() + 1);
            if (!link.isEmpty()) facts << open.last() + u"->"_s + link;
        } else if (xml.isCharacters() && !xml.isWhitespace() && open.size() > 3) {
            const QString text = xml.text().toString().simplified();
            if (!open.last().startsWith(u"pos") && !open.last().endsWith(u"GorySkarpy"))
                facts << open.last() + u'=' + xml.text().toString();
            else
                for (const QString& number : text.split(u' '))
                    if (number.toDouble() > kHighest) facts << QString::number(number.toDouble(), 'f', 4);
        } else if (xml.isEndElement()) {
            if (open.size() == 3) {
                facts.sort();
                facts.removeDuplicates();
                objects[id] = std::exchange(facts, {});
            }
            open.removeLast();
        }
    }
    EXPECT_FALSE(xml.hasError());
    return objects;
}

std::string Differences(const QStringList& given, const QStringList& written) {
    const QSet<QString> a(given.begin(), given.end()), b(written.begin(), written.end());
    QString text;
    for (const QString& fact : a - b) text += u" lost "_s + fact;
    for (const QString& fact : b - a) text += u" added "_s + fact;
    return text.toStdString();
}

std::string Reported() {
    QString lines;
    for (const TEntityError& entry : ExchangeReport::The().EntList())
        lines += entry.Desc + u' ' + entry.EntityID + u'\n';
    return lines.toStdString();
}

struct Program : testing::TestWithParam<Road> {
    void SetUp() override {
        UseShippedProjections(dir.path());
        ASSERT_TRUE(window.LoadConfiguration(ShippedConfiguration()));
        window.show();
        driver.Use(window);
    }
    void Import(const QString& path) {
        driver.ReplyFiles("Import GML", QStringList(path));
        driver.Press("ImportGml");
    }
    // The sample as a register that keeps centimetres: its label "112.4" is rounded.
    QString ImportCentimetres() {
        QFile sample(kSample);
        EXPECT_TRUE(sample.open(QIODevice::ReadOnly));
        const QString source = dir.filePath("powiat.gml");
        EXPECT_TRUE(platform::WriteFile(source, sample.readAll().replace(">112.4<", ">112.43<")));
        Import(source);
        return source;
    }
    void Export(const QString& path) {
        driver.OnDialog("TGML_ExportFrm", [](Driver& dialog) { dialog.Press("OK"); });
        driver.ReplyFiles("Eksport do GML", QStringList(path));
        driver.Use(window);
        driver.Press("EksportGml");
    }
    cad::Ref<cad::ICadModelEntity> FirstOn(const QString& layer) {
        if (const auto drawing = cad::CadReadAllElements())
            for (const auto& entity : *drawing)
                if (entity->Get_LayerName() == layer) return entity;
        throw std::runtime_error("nothing on " + layer.toStdString());
    }
    Ref TextThatSays(const QString& text) const {
        std::vector<Ref> texts = host.drawing.entities;
        for (const Ref& entity : host.drawing.entities) std::ranges::copy(entity->parts, std::back_inserter(texts));
        return *std::ranges::find_if(texts, [&](const Ref& one) { return one->Get(1).Text() == text; });
    }
    QString TextOn(const QString& layer) { return cad::As<cad::ICadModelTextEntity>(FirstOn(layer))->Get_TextString(); }

    const QTemporaryDir dir;
    TestHost host{GetParam()};
    Driver driver;
    TMorvelFrm window;
};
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

// A host copies attributes to the letter.
void CopyWhatLiesIn(const Box& place, Drawing& drawing, const Point& by = {100, 7}) {
    for (const Ref& entity : std::vector(drawing.entities)) {
        if (const auto box = BoxOf(drawing, *entity); !box || !place.Holds(*box)) continue;
        const Ref copy = entity->Copy();
        Transform(*copy, Affine::Shift(by));
        drawing.Adopt(copy);
    }
}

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
    for (const auto& entity : *cad::CadReadAllElements()) {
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
