#include "APPS/Fieldor/areas/exchange/PlotReaders.h"
#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/exchange/points/RegisterPoints.h"
#include "APPS/Morvel/editing/Parcels.h"
#include "APPS/Morvel/editing/testing/TestMap.h"
#include "APPS/Morvel/exports/EwMapa.h"
#include "APPS/Morvel/exports/Tango.h"
#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "PLATFORM/testing/Print.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/TextFile.h"

using namespace cad;
using namespace cad::test;
using namespace morvel;
using platform::Driver;

namespace {

class Exports : public testing::TestWithParam<standin::Road> {
protected:
    QStringList Written() const {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? platform::Decode(file.readAll()).split("\r\n") : QStringList();
    }
    bool Export(const QString& command, const QString& window, std::function<void(Driver&)> fill = {}) {
        map.InDialog(window, "BtnOK", fill);
        map.user.ReplyFiles("Eksport", QStringList(path));
        return map.Run(command);
    }

    platform::TextReader Opened() const { return *platform::TextReader::Open(path); }

    TestMap map{GetParam()};
    const QTemporaryDir folder;
    QString path = folder.filePath("mapa.txt");
};
INSTANTIATE_TEST_SUITE_P(Hosts, Exports, testing::Values(standin::kAcad, standin::kUstn8),
                         [](const auto& info) { return info.param.name; });

// With plain numbers in place of the long ones.
QStringList Short(QStringList lines) {
    for (QString& line : lines) {
        QStringList fields = line.split(' ', Qt::SkipEmptyParts);
        for (QString& field : fields)
            if (field.size() >= 22 && field.contains('E')) field = QString::number(field.toDouble(), 'g', 6);
        line = fields.join(' ');
    }
    return lines;
}

TEST_P(Exports, EwMapaGetsLinesArcsSymbolsAndLabels) {
    map.Draw(Polyarc({{0, 1, -1}, {10, 1}, {10, -7}}, true), {}, "EGDE");
    map.Draw(Text("12 \"a\"", {3, 4}, 1.25), {}, "EGDE_opis");
    map.Draw(Symbol("GRANICZNY", {10, 1}), {}, "EGPG");
    map.Draw(Circle({20, 30}, 2), {}, "EGDE");
    map.Draw(Square(50, 50, 5), {}, "obca");
    ASSERT_TRUE(Export("EksportEwMapa", "TEwMapa_ExportFrm", [](Driver& d) { d.Fill("EditOperat", "123/2024"); }));
    EXPECT_EQ(Short(Written()), QStringList({"mtTypExportu=2", "****", "EGIB 151", "1 1 21 1 0 1 10 -5 0 1 7#123/2024",
                                             "1 1 20 1 10 -7 10 0 1 7#123/2024", "1 1 20 -7 10 1 0 0 1 7#123/2024",
                                             "1 1 22 30 20 2 0 1 7#123/2024", "**", "EGIB 249",
                                             "1 2 1 10 1 6.28319 0 \"ţGRANICZNY\" 7#123/2024",
                                             "1 1 4 3 1.25 6.28319 1 \"12 'a'\" 7#123/2024", "**", ""}));
    EXPECT_TRUE(Written().value(5).startsWith("1 1 20 -7.00000000000000E+0000  1.00000000000000E+0001 "));

    // Fieldor reads the points and the plots of that system. Layers are neither, though they begin with numbers.
    platform::TextReader asPoints = Opened(), asPlots = Opened();
    const fieldor::PointFile points = fieldor::ReadEwmapaPoints(asPoints);
    EXPECT_TRUE(points.points.empty() && points.errors.size() == 1);
    const fieldor::PlotFile plots = fieldor::ReadEwmapaPlots(asPlots);
    EXPECT_TRUE(plots.plots.empty() && plots.error);
}

TEST_P(Exports, ATextOfASymbolGoesOutLikeAnyOther) {
    const auto point = cad::As<ICadModelSymbolEntity>(Symbol("PUNKT", {10, 1}));
    const auto height = point->GetAttributes()->AddText("112.4", {11, 2}, 0.75);
    height->Set_LayerName("OTRN_opis");
    height->Set_XDataString("AT=WYS;AL=rzedna");
    map.Draw(point, {}, "OTRN");
    EwMapaExport(path, "_");
    EXPECT_EQ(Written().filter("\"112.4\"").size(), 1);
    TANGOExport(path, {});
    EXPECT_EQ(Written().filter("\"112.4\"").size(), 1);
}

TEST_P(Exports, OnlyWhatTheMapLosesIsSaid) {
    map.Draw(Square(1, 20, 5), {}, "EGDE");
    map.Draw(Square(50, 50, 5), {}, "obca");
    for (const auto& [layer, told] : {std::pair("obca", 0), {"EGDE", 2}}) {
        map.host.drawing.Add("HATCH", {{8, layer}});
        EwMapaExport(path, "_");
        TANGOExport(path, {});
        EXPECT_EQ(map.user.Told().filter("(1), m.in. na warstwie \"EGDE\"").size(), told);
    }
}

TEST_P(Exports, WhatTheCatalogueDoesNotSendIsToldByLayer) {
    map.Draw(Square(1, 20, 5), {}, "EGDE");
    map.Draw(Symbol("PUNKT", {10, 1}), {}, "OTRN");
    map.Draw(Text("101.3", {11, 2}), {}, "OTRN_opis");  // goes out with its symbol
    for (int i = 0; i < 2; ++i) map.Draw(Square(50, 50 + 9 * i, 5), {}, "obca");
    map.Draw(Square(80, 80, 5), {}, "Geoportal_dzialki-granice");  // nobody misses what he has downloaded
    EwMapaExport(path, "_");
    TANGOExport(path, {});
    const QString told =
        "Nie wyeksportowano obiektów, których nie przewiduje ten format lub katalog. "
        "Ich warstwy: obca (2).";
    EXPECT_EQ(map.user.Told(), QStringList({told, told}));
}

TEST_P(Exports, AnOlderFileStaysUnlessTheNewOneIsWhole) {
    ASSERT_TRUE(platform::WriteTextFile(path, "old"));
    TANGOExport(path, {});
    map.Draw(Square(50, 50, 5), {}, "obca");
    EwMapaExport(path, "_");
    TANGOExport(path, {});
    const QString nothing = "Nic nie zostało wyeksportowane.";
    EXPECT_EQ(map.user.Told(), QStringList({"Brak elementów do wyeksportowania", nothing, nothing}));

    for (int i = 0; i < 3; ++i) map.Draw(Square(i, 20, 5), {}, "EGDE");
    for (const auto& [command, window] :
         {std::pair("EksportEwMapa", "TEwMapa_ExportFrm"), {"EksportTango", "TTANGO_ExportFrm"}}) {
        platform::ScriptedProgress progress;
        progress.StopAfter(1);
        EXPECT_FALSE(Export(command, window));
    }
    EXPECT_EQ(Written().value(0), "old");
    EXPECT_THROW(TANGOExport(folder.filePath("none/mapa.tng"), {}), std::runtime_error);
}

TEST_P(Exports, TangoGetsObjectsAndPointsThatFieldorReadsBack) {
    map.Draw(Circle({100, 200}, 2), {}, "EGDE");
    map.Draw(ArcOf({0, 50}, 10, std::numbers::pi, -std::numbers::pi), {}, "SUWP");
    const auto symbol = Symbol("PUNKT", {7'500'010.25, 5'600'020.5});
    symbol->Set_Rotation(0.5);
    map.Draw(symbol, {}, "OTRN");
    map.Draw(Symbol("PUNKT", {7'500'040, 5'600'050}), {}, "OTRN");  // on no surveyed point
    map.Draw(Text("101.3", {7'500'011, 5'600'021}), {}, "OTRN_opis");
    map.workspace.Tables.AddPoint({"17", "", 5'600'020.5, 7'500'010.25, 101.3});
    UsePolishSystems();
    ASSERT_TRUE(Export("EksportTango", "TTANGO_ExportFrm", [this](Driver& d) {
        EXPECT_FALSE(d.Find("RadioButtonGI6").isEnabled());
        map.user.Reply("Rysunek leży w układzie 2000_21, a wybrano 2000_15.", platform::Prompts::Answer::Yes);
        d.Fill("EditOperat", "7/24");
    }));

    const QString text = Written().join('|'), origin = "C,KRG.n=7/24|C,MPD.n=P|";
    EXPECT_TRUE(text.startsWith("[OPCJE]|WersjaFormatu=1.00|System=GEO-INFO V|Skala=500|Układ=2000_21||[OBIEKTY]|"));
    const QStringList blocks{"A,GSPINN,1,,,|B,,5600020.50,7500010.25,101.30,|" + origin + "C,NRI=17||",
                             "A,EGDE,3,,,|B,,200.00,98.00,,33|B,,202.00,100.00,,1|B,,200.00,102.00,,33|B,,198.00,100."
                             "00,,1|B,,200.00,98.00,,1|" +
                                 origin,
                             "A,SUWP,2,,,|B,,50.00,10.00,,33|B,,60.00,0.00,,1|B,,50.00,-10.00,,1|" + origin,
                             "A,OTRN,1,,68.1690114,|B,,5600020.50,7500010.25,101.30,1|C,Numer=17|C,NRI=17|" + origin +
                                 "D,2.1,\"101.3\",5600021.00,7500011.00,100.00,7,1.00,,,1||"};
    for (const QString& block : blocks)
        EXPECT_TRUE(text.contains(block)) << block.toStdString() << "\n" << text.toStdString();

    platform::TextReader file = Opened();
    const fieldor::PointFile read = fieldor::ReadTangoPoints(file);
    EXPECT_TRUE(read.errors.empty());
    ASSERT_FALSE(read.points.empty());
    const fieldor::Punkt& point = read.points[0].point;
    EXPECT_EQ(std::tuple(point.Nr, point.X, point.Y, point.H),
              std::tuple(QString("17"), 5'600'020.5, 7'500'010.25, 101.3));
}

TEST_P(Exports, FieldorReadsTangoPlotsBackAndNoticesTheirArcs) {
    map.Draw(Line({{0, 1}, {10, 1}, {10, 7}}, true), {}, "EGDE");
    map.Draw(Circle({100, 200}, 2), {}, "EGDE");
    TANGOExport(path, {});
    platform::TextReader file = Opened();
    const auto read = fieldor::ReadTangoPlots(file);
    ASSERT_TRUE(read && read->plots.size() == 2);
    const fieldor::Punkt& corner = read->plots[0].corners.at(2).point;
    EXPECT_EQ(std::pair(corner.X, corner.Y), std::pair(7.0, 10.0));
    EXPECT_EQ(std::pair(read->plots[0].isPartial, read->plots[1].isPartial), std::pair(false, true));
}

TEST_P(Exports, ACourtyardIsNoBuildingInTango) {
    const QString part = "LINK=" + map.Draw(Square(-5, -5, 20), "KOD=EGBU", "EGBU");
    map.Draw(Square(12, 0, 3), part, "EGBU");   // beside its outer wall
    map.Draw(Square(50, 0, 20), part, "EGBU");  // the same building goes on beyond the street
    TANGOExport(path, {});
    EXPECT_EQ(Written().filter("A,EGBU,"), QStringList({"A,EGBU,3,,,", "A,EGBU,2,,,", "A,EGBU,3,,,"}));
    EXPECT_EQ(map.user.Told().filter("jako linie: 1.").size(), 1);
}

TEST_P(Exports, FieldorReadsTheBatchOfParcelsBack) {
    const double x = 7'500'000, y = 5'600'000;
    map.workspace.Tables.AddPoint({"g7", "", y, x + 30});
    BoundaryPoints points(map.workspace.Tables, "n1");
    const auto parcels = FindParcels({Line({{x, y}, {x + 30, y}, {x + 30, y + 20.25}}, true), Square(x + 50, y, 10)},
                                     {Text("12/1", {x + 25, y + 5}), Text("13", {x + 55, y + 5})});
    ASSERT_TRUE(platform::WriteTextFile(path, DescribeParcels(parcels, points).Batch.join('\n') + '\n'));

    platform::TextReader file = Opened();
    const fieldor::PlotFile read = fieldor::ReadEwmapaPlots(file);
    ASSERT_TRUE(!read.error && read.plots.size() == 2);
    const auto triangle = std::ranges::find(read.plots, "12/1", &fieldor::FilePlot::nr);
    ASSERT_TRUE(triangle != read.plots.end());
    std::set<std::tuple<bool, double, double>> corners;
    for (const fieldor::PointLine& corner : triangle->corners)
        corners.emplace(corner.point.Nr == "g7", corner.point.X, corner.point.Y);
    EXPECT_EQ(corners, decltype(corners)({{false, y, x}, {true, y, x + 30}, {false, y + 20.25, x + 30}}));
}

TEST_P(Exports, PointListsHoldTheTablesAgainstTheMap) {
    const auto list = [&](const QString& command) {
        map.user.ReplyFiles("Wykaz punktów", QStringList(path));
        EXPECT_TRUE(map.Run(command));
        return Written();
    };
    map.Draw(Line({{10, 20}, {50, 20}}), {}, "OTRK_wypelnienie");
    map.Draw(Line({{10, 20}, {30, 20}, {30, 45}}, true), "KOD=EGBU", "EGBU");
    map.Draw(Symbol("PUNKT", {7, 8}), "KOD=SURZ;rzedna=99.5", "SURZ");
    ASSERT_TRUE(map.Run("WykazZKodami"));
    EXPECT_EQ(map.user.Told(), QStringList("Najpierw dołącz wykaz współrzędnych."));

    for (const gis::TGeoPoint& point :
         {gis::TGeoPoint{"1", "x", 20.005, 10, 101.25}, {"2", "y", 20, 50}, {"3", "7", 20.01, 30}})
        map.workspace.Tables.AddPoint(point);
    EXPECT_EQ(list("WykazNieskartowanych"), QStringList({"3\t20.010\t30.000\t\t7", ""}));
    EXPECT_EQ(list("WykazZMapy").mid(4),
              QStringList({"5\t45.000\t30.000\t\tEGBU", "6\t8.000\t7.000\t99.500\tSURZ", ""}));
    list("WykazZKodami");
    CoordinateTables read;
    ASSERT_TRUE(read.Attach(path));
    EXPECT_EQ(
        gis::GetGeoPointList(read),
        std::vector<gis::TGeoPoint>({{"1", "EGBU", 20.005, 10, 101.25}, {"2", "y", 20, 50}, {"3", "7", 20.01, 30}}));
}

TEST(ParcelAreas, AreReducedAsFieldorReducesThem) {
    UsePolishSystems();
    const double north = 5'612'345, area = 250'000;
    for (const double east : {7'500'000.0, 7'590'000.0, 6'420'000.0, 5'530'000.0, 8'450'000.0})
        EXPECT_NEAR(ReducedAreaIn2000Zone(area, east, north).value_or(0),
                    area - fieldor::AreaCorr2000(area, north, east), 0.51)
            << east;
    EXPECT_FALSE(ReducedAreaIn2000Zone(area, 500, 700));
}

TEST(Tango, MapsTheCodesOfObjectsToThoseOfTheirPoints) {
    for (const auto& [object, point] : {std::pair("GULWOD", "GUPWPZ"),
                                        {"GUSKAN", "GUPKPI"},
                                        {"GELDZI", "GEPINN"},
                                        {"GUPELN", "GUPELN"},
                                        {"GSLOGR", "GSPINN"},
                                        {"GUL", "GSPINN"},
                                        {"", "GSPINN"}})
        EXPECT_EQ(TangoPointCode(object), point) << object;
}

}  // namespace
