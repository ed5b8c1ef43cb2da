#include <gtest/gtest.h>

#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/GisCommons/writers/GeoTableWriters.h"
#include "PLATFORM/testing/Print.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/text/Xml.h"

using namespace gis;

namespace {

struct Writers : testing::Test {
    const QTemporaryDir dir;
    const std::unique_ptr<TGeoTable> table = CreateMemoryGeoTable();
    const QString path = dir.filePath("out");
    const QString hostile = "Żółć \"<&>\\ %1";

    QByteArray Written() const {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "no file";
    }
    QStringList Lines() const { return platform::Decode(Written()).split("\r\n"); }
};

}  // namespace

TEST_F(Writers, GpxAndGeoJsonAreReadBack) {
    table->AddPoint({hostile, "K\"1", 50, 19, 100.25});
    table->AddPoint({"unplaced", "", 50.5});
    table->AddPoint({"2", "", 51, 21});
    for (const auto& [format, name] : {std::pair{gtefGPX, "a.gpx"}, {gtefGeoJSON, "a.geojson"}}) {
        ASSERT_TRUE(ExportGisFile(*table, format, dir.filePath(name)));
        const auto back = CreateMemoryGeoTable();
        ASSERT_TRUE(back->ImportFile(dir.filePath(name)));
        const TGeoPoint first = format == gtefGPX ? TGeoPoint{hostile, "", 50, 19} : *table->GetNrCXYHbyIndex(1);
        EXPECT_EQ(GetGeoPointList(*back), (std::vector{first, {"2", "", 51, 21}}));
    }
    ASSERT_TRUE(platform::WriteFile(dir.filePath("b.geojson"),
                                    R"({"type": "Feature", "geometry": {"type": "Point", "coordinates": [19, 50]},
                                        "properties": {"fid": 1, "nr_pkt": "7", "opis": "OSP", "H": 100.25}})"));
    const auto foreign = CreateMemoryGeoTable();
    ASSERT_TRUE(foreign->ImportFile(dir.filePath("b.geojson")));
    EXPECT_EQ(GetGeoPointList(*foreign), (std::vector{TGeoPoint{"7", "OSP", 50, 19, 100.25}}));
    EXPECT_EQ(platform::LoadXml(dir.filePath("a.gpx"))->Child(u"bounds")->Attribute(u"maxlon"), "21.000000000");

    ASSERT_TRUE(ExportGisFile(*table, gtefKML, path));
    const auto kml = platform::LoadXml(path);
    EXPECT_EQ(kml->Find(u"Placemark")->Child(u"name")->text, hostile);
    EXPECT_EQ(kml->Find(u"coordinates")->text, "19.000000000,50.000000000");
    EXPECT_EQ(kml->Find(u"latitude")->text, "50.500000000");
}

TEST_F(Writers, ReceiversGetTheirLines) {
    table->AddPoint({"P1", "", 52.5, 9.25});
    table->AddPoint({"ą,2", "", -5.9999999999, -21.5, 7});
    const struct {
        TGeoTableGisExportFormat format;
        QString first, second;  // their beginnings
    } cases[] = {
        {gtefPCX, "W  P1     N5230.00000 E00915.00000 ", "W  ą,2    S0600.00000 W02130.00000 "},
        {gtefWPT, "1,P1,52.500000000,9.250000000,,0,1,3,0,65535,P1,0,0,0,-777,6,0,17", "2,ą.2,-6.000000000,"},
        {gtefFugawi, "P1,P1,,52.500000000,9.250000000,-99999999.0,20", "ą.2,ą.2,,-6.000000000,-21.500000000,7.00,"},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(ExportGisFile(*table, c.format, path));
        EXPECT_EQ(Lines().last(3)[0].left(c.first.size()), c.first);
        EXPECT_EQ(Lines().last(3)[1].left(c.second.size()), c.second);
    }
}

TEST_F(Writers, InstrumentsGetNoHeightThatNobodyMeasured) {
    table->AddPoint({"A 1", QString(600, u'~'), 5600123.456, 20, -1.2});
    table->AddPoint({"2", "", 1, 2});
    ASSERT_TRUE(WriteGsiFile(*table, false, path));
    EXPECT_EQ(Written(),
              "110000+000000A1 81..10+00020000 82..10+5600123456 83..10-00001200 \r\n"
              "110001+00000002 81..10+00002000 82..10+00001000 \r\n");
    ASSERT_TRUE(WriteSokkiaSdrFile(*table, path));
    EXPECT_EQ(Lines()[3], "08TP               21.0000          2.0000" + QString(42, u' '));
    int sum = 0;
    for (const QChar c : Lines().mid(1, 3).join("")) sum += c.unicode();
    EXPECT_EQ(Lines()[4], "\x03" + QString::number(sum % 65536));
}

TEST_F(Writers, AFailureLeavesTheOldFile) {
    ASSERT_TRUE(ExportGisFile(*table, gtefGeoJSON, path));
    const QByteArray empty = Written();
    EXPECT_TRUE(QJsonDocument::fromJson(empty).isObject());
    table->AddPoint({"12345678901234567", "", 1, 2});
    EXPECT_FALSE(WriteSokkiaSdrFile(*table, path));
    EXPECT_FALSE(WriteGsiFile(*table, true, path));
    table->AddPoint({"点", "", 1, 2});
    EXPECT_FALSE(WriteGsiFile(*table, true, path));
    const auto twins = CreateMemoryGeoTable();
    for (const char* name : {"12", "0012"}) twins->AddPoint({name, "", 1, 2});
    EXPECT_FALSE(WriteGsiFile(*twins, true, path)) << "both would get one number";
    EXPECT_EQ(Written(), empty);
    EXPECT_FALSE(ExportGisFile(*table, gtefKML, dir.filePath("none/a.kml")));
}
