#include <gtest/gtest.h>

#include "APPS/Morvel/base/SystemOfDrawing.h"
#include "APPS/Morvel/base/testing/TestMorvel.h"
#include "APPS/Morvel/services/Geoportal.h"
#include "APPS/Morvel/services/GeoportalGmlReader.h"
#include "APPS/Morvel/services/TerrainSheetsWindow.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/model/Document.h"
#include "COMMON/GisCommons/services/CacheInfo.h"
#include "COMMON/GisCommons/services/testing/LocalServices.h"
#include "COMMON/Misc/async/windows/ProgressBar.h"
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/system/TemporaryFiles.h"
#include "PLATFORM/testing/Print.h"
#include "PLATFORM/testing/ScriptedProgress.h"

using namespace Qt::StringLiterals;
using namespace cad::standin;
using gis::LocalServices;
using Reply = LocalServices::Reply;

namespace morvel {
namespace {

// By cs2cs, in 2000/7: the district's corner, and the corner of the enclave, 40 m east and 25 m north of it in 1992.
constexpr Point kCorner2000{7500430.4024, 5787709.8186}, kEnclave2000{7500471.0929, 5787733.7148};
const QByteArray kReport =
    "<ows:ExceptionReport xmlns:ows='o'><ows:Exception><ows:ExceptionText>Zła warstwa"
    "</ows:ExceptionText></ows:Exception></ows:ExceptionReport>";

Input At(double east, double north) { return Click(637000 + east, 486000 + north); }

QByteArray Features(const QByteArray& members) {
    return "<wfs:FeatureCollection xmlns:wfs='http://www.opengis.net/wfs/2.0' "
           "xmlns:gml='http://www.opengis.net/gml/3.2'"
           " xmlns:ms='http://mapserver.gis.umn.edu/mapserver'>" +
           members + "</wfs:FeatureCollection>";
}

const QByteArray kPhotoPoint =
    "<wfs:member><ms:Fotopunkty><ms:msGeometry><gml:Point srsName='urn:ogc:def:crs:EPSG::2180'><gml:pos>486025 637040"
    "</gml:pos></gml:Point></ms:msGeometry><ms:Numer_punktu>F;1</ms:Numer_punktu></ms:Fotopunkty></wfs:member>";

struct Desk : TestMorvel {
    explicit Desk(const Road& road = kAcad) : TestMorvel(road) {
        platform::SetProgramFolder(QStringLiteral(PROJECTIONS));
        services.AddDistrict();
        const cad::Connection connection;
        workspace.ChosenSystems[*cad::CadIdentifyDrawing()].Name = u"1992"_s;  // the coordinates fit GUGiK-80 too
    }
    ~Desk() { platform::SetProgramFolder(folderBefore); }

    QString TextsOn(const QString& layer) const {
        QStringList texts;
        for (const auto& entity : host.drawing.entities)
            if (entity->kind == u"TEXT" && entity->Get(8).Text() == layer) texts << entity->Get(1).Text();
        texts.sort();
        return texts.join(u' ');
    }
    QString Numbers() const { return TextsOn(u"Geoportal_dzialki-numery"_s); }
    bool HasPointAt(const Point& place) const {
        for (const auto& entity : host.drawing.entities)
            for (const Point& p : entity->Points())
                if (std::hypot(p.x - place.x, p.y - place.y) < 0.002) return true;
        return false;
    }
    bool WasShown(const QString& text) const { return (host.received.join(u' ') + host.prompt).contains(text); }

    const QString folderBefore = platform::ProgramFolder();
    LocalServices services;
};

TEST(ParcelCommands, ClickedParcelsLandInTheDrawingsSystemOnce) {
    for (const Road& road : {kAcad, kIcad, kUstn10, kUstn8}) {
        SCOPED_TRACE(road.name);
        Desk desk(road);
        const Input inParcel = Click(kEnclave2000.x - 5, kEnclave2000.y),
                    inEnclave = Click(kEnclave2000.x + 5, kEnclave2000.y + 5);
        desk.host.user = {inParcel, inParcel, inEnclave, Click(10, 20), kReset};
        EXPECT_TRUE(desk.Run(u"DzialkaWpunkcie"_s));
        EXPECT_EQ(desk.Numbers(), u"4 5"_s);
        EXPECT_EQ(desk.TextsOn(u"Geoportal_dzialki-ID"_s), u"149901_2.0007.4 149901_2.0007.5"_s);
        EXPECT_EQ(desk.services.requests.size(), 2);
        EXPECT_TRUE(desk.HasPointAt(kEnclave2000));
        for (const auto& entity : desk.host.drawing.entities) EXPECT_GT(entity->Points().at(0).x, 7e6);
        EXPECT_EQ(desk.prompts.Told(), QStringList(u"Nie rozpoznano układu współrzędnych."_s));
    }
}

TEST(ParcelCommands, WhereSeveralSystemsFitTheUserIsAskedOnceForADrawing) {
    Desk desk;
    desk.workspace.ChosenSystems.clear();
    desk.prompts.Reply(u"Czy rysunek jest w układzie 1992?"_s, platform::Prompts::Answer::No);
    desk.host.user = {At(5, 5), At(9, 9), kReset};
    EXPECT_TRUE(desk.Run(u"DzialkaWpunkcie"_s));

    const QString first = QDir(platform::TemporaryFolder()).filePath(u"pierwszy zapis.dxf"_s);
    desk.host.Save(first);
    desk.host.user = {At(7, 7), kReset};
    EXPECT_TRUE(desk.Run(u"DzialkaWpunkcie"_s));
    for (const auto& chosen : desk.workspace.ChosenSystems) EXPECT_EQ(chosen.Name, u"GUGiK-80"_s);

    desk.host.Open({});
    desk.host.drawing.unsavedName = u"Rysunek2"_s;
    desk.prompts.Reply(u"Czy rysunek jest w układzie 1992?"_s, platform::Prompts::Answer::Yes);
    desk.host.user = {At(5, 5), kReset};
    EXPECT_TRUE(desk.Run(u"DzialkaWpunkcie"_s));

    desk.host.Open(first);
    desk.host.user = {At(3, 3), kReset};
    EXPECT_TRUE(desk.Run(u"DzialkaWpunkcie"_s));

    while (!desk.host.HasNone()) desk.host.Close();
    desk.host.Open({});  // as after a restart
    desk.host.drawing.unsavedName = u"Rysunek2"_s;
    desk.prompts.Reply(u"Czy rysunek jest w układzie 1992?"_s, platform::Prompts::Answer::No);
    desk.host.user = {At(5, 5), kReset};
    EXPECT_TRUE(desk.Run(u"DzialkaWpunkcie"_s));
    desk.prompts.Told();
}

TEST(ParcelCommands, AZoneOf2000IsTakenWithoutAQuestion) {
    Desk desk;
    auto& systems = misc::TProjectionsManager::The();
    systems.EnableProjectionsByCountry(u"Polska"_s, false);  // 1942 too
    systems.WriteDatabase();
    const auto shippedAgain = qScopeGuard([&] { QFile::remove(systems.ProjectionsDatabasePath()); });
    EXPECT_EQ(SystemOfDrawing(cad::TCadPoint3DArray{{7483500, 5796200}}).Name, u"2000/7"_s);
}

TEST(ParcelCommands, OnASheetNothingIsPicked) {
    for (const QString& command : {u"DzialkaWpunkcie"_s, u"DzialkaProstokat"_s}) {
        Desk desk;
        desk.host.drawing.variables[u"TILEMODE"_s] = 0;
        desk.host.drawing.variables[u"CVPORT"_s] = 1;
        EXPECT_FALSE(desk.Run(command));
        EXPECT_TRUE(desk.prompts.Told().join(u' ').contains(u"arkusz"_s));
    }
}

TEST(ParcelCommands, AHostWithoutAttributesGetsEachParcelOnce) {
    Desk desk(kUstn7);
    const auto countAfterClicks = [&](const Input& click) {
        desk.host.user = {click, click, kReset};
        EXPECT_TRUE(desk.Run(u"DzialkaWpunkcie"_s));
        return desk.host.drawing.entities.size();
    };
    EXPECT_EQ(countAfterClicks(Click(kEnclave2000.x - 5, kEnclave2000.y)), 4u);  // with its hole and two labels
    EXPECT_EQ(countAfterClicks(Click(kEnclave2000.x + 5, kEnclave2000.y + 5)), 7u);
    EXPECT_EQ(desk.prompts.Told(), QStringList());
}

TEST(ParcelCommands, AnArcIsFollowedAndNotItsChord) {
    Desk desk;
    const Point from = At(32, 18).point, to = At(58, 18).point;
    desk.host.drawing.Add(u"LWPOLYLINE"_s,
                          {{70, 0}, {10, HostArray{from.x, from.y}}, {42, -1.0}, {10, HostArray{to.x, to.y}}});
    desk.host.user = {At(32, 18), kEscape};
    EXPECT_TRUE(desk.Run(u"DzialkaNaLinii"_s));
    EXPECT_EQ(desk.Numbers(), u"3 4 5"_s);
}

TEST(ParcelCommands, AnAreaIsCoveredAndItsGapIsTold) {
    Desk desk;
    desk.host.user = {At(2, 2), At(118, 58), kEscape};
    EXPECT_TRUE(desk.Run(u"DzialkaProstokat"_s));
    EXPECT_EQ(desk.Numbers(), u"1 2 3 4 5 7 7 8/1 8/2 9"_s);
    EXPECT_TRUE(desk.prompts.Told().value(0).startsWith(u"Zakończono. Wczytano 9 działek. Dla części"));
}

TEST(ParcelCommands, AClosedLineIsWalkedAllRoundAndAPolygonIsFilled) {
    for (const auto& [command, numbers] :
         {std::pair{u"DzialkaNaLinii"_s, u"3 4 7 7 9"_s}, {u"DzialkaNaPoligonie"_s, u"3 4 5 7 7 9"_s}}) {
        Desk desk;
        Groups ring = {{70, 1}};
        for (const Input& corner : {At(20, 50), At(55, 50), At(55, 10), At(35, 10)})
            ring.push_back({10, HostArray{corner.point.x, corner.point.y}});
        desk.host.drawing.Add(u"LWPOLYLINE"_s, ring);
        desk.host.user = {At(45, 50), kEscape};
        EXPECT_TRUE(desk.Run(command));
        EXPECT_EQ(desk.Numbers(), numbers);
    }
}

TEST(ParcelCommands, AFailureIsToldAndDrawsNothing) {
    Desk desk;
    const QByteArray first = LocalServices::LookupReply({u"1"_s, {{LocalServices::Rectangle(0, 0, 30, 20)}}});
    desk.services.next = {{first}, {first, 200, Reply::CutShort}};
    desk.host.user = {At(2, 2), At(118, 58), kEscape};
    EXPECT_TRUE(desk.Run(u"DzialkaProstokat"_s));
    EXPECT_EQ(desk.prompts.Told(), QStringList(u"Problem z połączeniem internetowym."_s));
    EXPECT_EQ(desk.host.Shown(), QStringList());
}

TEST(ParcelCommands, TheWindowStopsASilentService) {
    Desk desk;
    desk.services.next = {{{}, 200, Reply::Silent}};
    QTimer user;
    user.callOnTimeout([&] {
        if (!desk.services.next.empty()) return;
        user.stop();
        QApplication::activeModalWidget()->findChild<QAbstractButton*>(u"btnCancel"_s)->click();
    });
    user.start(10);
    desk.prompts.Reply(u"Czy na pewno przerwać"_s, platform::Prompts::Answer::Yes);
    desk.host.user = {At(2, 2), At(118, 58), kEscape};
    EXPECT_TRUE(desk.Run(u"DzialkaProstokat"_s));
    EXPECT_EQ(desk.services.requests.size(), 1);
    EXPECT_EQ(desk.prompts.Told(), QStringList());
}

TEST(ParcelCommands, AnAreaIsReturnedInsteadOfDrawn) {
    Desk desk;
    const auto parcels =
        TMrvGeoportal::PobierzDziałkiZGeoportaluWObszarze(LocalServices::Rectangle(2, 2, 40, 10), false);
    EXPECT_EQ(parcels->Count(), 3);
    EXPECT_EQ(desk.host.Shown(), QStringList());
}

TEST(FeatureImport, ControlPointsLandInTheDrawingsSystem) {
    Desk desk;
    desk.services.next = {{Features(kPhotoPoint)}};
    desk.host.user = {Click(kCorner2000.x, kCorner2000.y), Click(kCorner2000.x + 1000, kCorner2000.y + 100)};
    EXPECT_TRUE(desk.Run(u"OsnowyFotogrametryczne"_s));
    EXPECT_TRUE(desk.services.requests.value(0).contains(u"BBOX=486000,636997,486128,637999,"))
        << desk.services.requests.value(0).toStdString();
    EXPECT_TRUE(desk.HasPointAt(kEnclave2000));
    EXPECT_EQ(desk.TextsOn(u"Geoportal_fotopunkty-numer"_s), u"F;1"_s);
    EXPECT_TRUE(desk.WasShown(u"Zakończono. Wczytano 1 obiektów."_s));
}

TEST(FeatureImport, ControlPointsAreTwoLayers) {
    Desk desk;
    const auto reply = [](const QByteArray& layer, const QByteArray& nr) {
        return Features("<wfs:member><ms:" + layer + "><ms:msGeometry><gml:Point><gml:pos>486025 637040</gml:pos>" +
                        "</gml:Point></ms:msGeometry><ms:nr_punktu>" + nr + "</ms:nr_punktu></ms:" + layer +
                        "></wfs:member>");
    };
    desk.services.next = {{reply("Bazowa_pozioma", "1633")}, {reply("Fundamentalna_pozioma", "7")}};
    desk.host.user = {At(0, 0), At(100, 100)};
    EXPECT_TRUE(desk.Run(u"OsnowaPodstawowa"_s));
    EXPECT_EQ(desk.TextsOn(u"Geoportal_osnowa_bazowa_pozioma-numer"_s), u"1633"_s);
    EXPECT_EQ(desk.TextsOn(u"Geoportal_osnowa_fundamentalna_pozioma-numer"_s), u"7"_s);
    EXPECT_TRUE(desk.WasShown(u"Zakończono. Wczytano 2 obiektów."_s));
}

TEST(FeatureImport, ABadReplyIsNoSuccess) {
    const std::pair<Reply, QString> cases[] = {
        {{kReport}, u"Zła warstwa"_s},
        {{"<html><body>Przerwa</body></html>"}, u"nie zwrócił poprawnej odpowiedzi"_s},
        {{Features(kPhotoPoint + kPhotoPoint).chopped(90)}, u"uszkodzona"_s},
        {{Features({})}, u"Brak obiektów"_s},
        {{Features(kPhotoPoint), 500}, u"Pobieranie nie powiodło się."_s},
        {{{}, 200, Reply::Silent}, u"Przerwano."_s},
    };
    for (const auto& [reply, word] : cases) {
        Desk desk;
        platform::ScriptedProgress user;
        if (reply.manner == Reply::Silent) user.StopAfter(5);
        desk.services.next = {reply};
        desk.host.user = {At(10, 20)};
        EXPECT_TRUE(desk.Run(u"JednostkaEwidencyjna"_s));
        EXPECT_TRUE(desk.WasShown(word) && !desk.WasShown(u"Wczytano"_s)) << word.toStdString();
        EXPECT_TRUE(desk.services.requests.value(0).contains(u"BBOX=486015,637010,486020,637015,"));
        EXPECT_EQ(desk.host.Shown(), QStringList());
    }
}

TEST(GeoportalGml, AParcelGetsItsLabelsAndItsHoleIsConverted) {
    Desk desk;
    QTemporaryFile file;
    ASSERT_TRUE(file.open());
    const auto ring = [](const QByteArray& list) {
        return "<gml:LinearRing><gml:posList>" + list + "</gml:posList></gml:LinearRing>";
    };
    file.write(Features("<wfs:member><ms:dzialki><ms:geom><gml:Polygon><gml:exterior>" +
                        ring("486000 637000 486000 637099 486099 637099 486000 637000") +
                        "</gml:exterior><gml:interior>" +
                        ring("486025 637040 486025 637050 486030 637050 486025 637040") +
                        "</gml:interior></gml:Polygon></ms:geom><ms:id_dzialki>a.12</ms:id_dzialki>"
                        "<ms:NUMER_DZ>12</ms:NUMER_DZ><ms:UWAGI>items:3</ms:UWAGI></ms:dzialki></wfs:member>"));
    file.close();
    const cad::Ref<cad::ICadModelDocument> document = cad::CmDocument::Create();
    TGeoportalGmlReader reader(document);
    reader.DesiredCSname = u"2000/7"_s;
    reader.ReadGML(file.fileName());
    const auto space = document->Get_ModelSpace();
    ASSERT_EQ(space->Count(), 3);
    const auto parcel = cad::As<cad::ICadModelPolylineEntity>(space->Item(0));
    EXPECT_EQ(parcel->Get_LayerName(), u"Geoportal_dzialki-granice"_s);
    EXPECT_TRUE(parcel->Get_XDataString().startsWith(u"KOD=GPDZI;") &&
                parcel->Get_XDataString().contains(u";UWAGI=items:3"))
        << parcel->Get_XDataString().toStdString();
    EXPECT_NEAR(parcel->Interiors()->Item(0)->GetBoundingBox()->Min.X, kEnclave2000.x, 0.002);
    EXPECT_EQ(cad::As<cad::ICadModelTextEntity>(space->Item(1))->Get_TextString(), u"A.12"_s);
    EXPECT_EQ(cad::As<cad::ICadModelTextEntity>(space->Item(2))->Get_TextString(), u"12"_s);
}

TEST(Description, OfAControlPointIsOpened) {
    Desk desk;
    QStringList opened;
    platform::UseLauncher(
        [&](const QString&, const QStringList& arguments) { return !(opened << arguments).isEmpty(); });
    desk.host.drawing.AddEntry(u"BLOCK"_s, u"ospb"_s);
    desk.host.drawing.Add(u"INSERT"_s, {{2, u"ospb"_s}, {10, ValueOf(kEnclave2000)}});
    const QByteArray link = desk.services.Address().toUtf8() + "/opis.pdf";
    desk.services.next = {{"<a><ms:opis_topograficzny>" + link + "</ms:opis_topograficzny></a>"}, {"%PDF"}};
    for (int run = 0; run < 2; ++run) {
        desk.host.user = {Click(kEnclave2000.x, kEnclave2000.y)};
        EXPECT_TRUE(desk.Run(u"OpisTopoOsn"_s));
    }
    platform::UseLauncher({});
    EXPECT_TRUE(desk.services.requests.value(0).contains(u"BBOX=486024.50,637039.50,486025.50,637040.50"));
    EXPECT_TRUE(opened.size() == 1 && opened[0].endsWith(u"/opis.pdf"));
    EXPECT_EQ(desk.prompts.Told(), QStringList(u"Brak informacji o opisie topograficznym."_s));
}

TEST(TerrainModel, ASheetIsListedAndDownloadedOnce) {
    Desk desk;
    const QTemporaryDir cache, folder;
    gis::TCacheInfo::Init(nullptr, cache.path());
    const auto line = [&](const QByteArray& name, const QByteArray& date) {
        return "  skor_NMT_wg_akt.push({url:\"" + desk.services.Address().toUtf8() + "/NumDaneWys/NMT/1/" + name +
               "\",godlo:\"N-34\", aktualnosc:\"" + date +
               "\",bladSredniWysokosci:\"0,15\",calyArkuszWypelnionyTrescia:\"tak\"});\r\n";
    };
    const Reply layers{"<Layer><Name>SkorowidzeNMT2023iStarsze</Name></Layer><Layer><Name>SkorowidzeNMT2026</Name>"};
    desk.services.next = {{kReport},
                          layers,
                          {line("a.asc", "2021-02-30")},
                          layers,
                          {line("a.asc", "2021-02-03") + line("b.xyz", "2022-04-05")}};
    std::vector<TNumerycznyModelTerenu> sheets;
    for (const int code : {-2, -2, 0}) {
        desk.host.user = {At(10, 20)};
        EXPECT_EQ(TMrvGeoportal::NumerycznyModelTerenuInfo(sheets), code);
    }
    EXPECT_TRUE(desk.services.requests[2].contains(
        u"&layers=SkorowidzeNMT2023iStarsze,SkorowidzeNMT2026&CRS=EPSG:2180&bbox=486020,637010,486070,637060&"))
        << desk.services.requests[2].toStdString();
    ASSERT_EQ(sheets.size(), 2u);
    EXPECT_EQ(sheets[1].Aktualnosc, QDate(2022, 4, 5));
    EXPECT_EQ(sheets[1].BladSredniWysokosci, u"0,15"_s);

    const QString target = folder.filePath(u"nmt.asc"_s);
    desk.services.next = {{"<html>Przerwa</html>"}, {"ncols 2", 200, Reply::CutShort}, {"ncols 2"}};
    for (const int code : {-1, -1, 0, 0}) EXPECT_EQ(TMrvGeoportal::NumerycznyModelTerenuDownload(sheets[0]), code);
    EXPECT_EQ(TMrvGeoportal::NumerycznyModelTerenuDownload(sheets[0], target), 0);
    EXPECT_EQ(desk.services.requests.size(), 8);
    EXPECT_EQ(TMrvGeoportal::NumerycznyModelTerenuDownload(sheets[1], target), -1);
    EXPECT_EQ(QFileInfo(target).size(), 7);

    desk.services.next = {layers, {line("a.asc", "2021-02-03") + line("b.xyz", "2022-04-05")}, {"1 2 3"}};
    desk.host.user = {At(10, 20)};
    desk.prompts.ReplyFiles(u"Zapisz arkusz"_s, QStringList(target));
    QTimer user;
    user.callOnTimeout([] {
        auto* window = qobject_cast<TTerrainSheetsFrm*>(QApplication::activeModalWidget());
        if (!window) return;
        auto* list = window->findChild<QTreeWidget*>();
        list->setCurrentItem(list->topLevelItem(1));
        window->SetResult(platform::ModalResult::Ok);
    });
    user.start(10);
    EXPECT_TRUE(desk.Run(u"NumerycznyModelTerenu"_s));
    EXPECT_TRUE(desk.services.requests.last().endsWith(u"/b.xyz"));
    EXPECT_EQ(QFileInfo(target).size(), 5);
}

}  // namespace
}  // namespace morvel
