#include <gtest/gtest.h>

#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "PLATFORM/system/Random.h"
#include "PLATFORM/testing/Print.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/text/TextFile.h"

using namespace gis;

namespace {

struct GeoTable : testing::Test {
    const QTemporaryDir dir;
    const std::unique_ptr<TGeoTable> table = CreateMemoryGeoTable();

    GeoTable() {
        table->AddPoint({"1", "OS\"N", 10, 20});
        table->AddPoint({"2", "", 30, 20, 100.5});
        table->AddPoint({"1", "", 50, 80});
    }
    QByteArray Written(const char* name) const {
        QFile file(dir.filePath(name));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "no file";
    }
};

}  // namespace

TEST_F(GeoTable, TakesOnlyNamedPointsWhileActive) {
    EXPECT_FALSE(table->AddPoint({"", "", 1, 2}));
    EXPECT_TRUE(table->AddPoint({QString(25, u'ż'), "", 1, 2}));
    EXPECT_TRUE(table->NrExists(QString(25, u'ż')));
    table->SetActive(false);
    EXPECT_FALSE(table->AddPoint({"4", "", 1, 2}));
    EXPECT_EQ(table->GetCount(), -1);
    EXPECT_FALSE(table->First());
}

TEST_F(GeoTable, SearchesFollowChangesAndMoveTheCursorOnlyToWhatTheyFind) {
    EXPECT_EQ(table->GetPointByName("2")->H, 100.5);
    EXPECT_FALSE(table->GetPointByName("3"));
    EXPECT_EQ(table->GetIndex(), 2);
    EXPECT_EQ(table->GetNrCXYHnearestToXY(20, 20)->point.name, "1");  // as near as 2
    table->Delete();
    EXPECT_EQ(table->GetNrCXYHnearestToXY(20, 20)->point.name, "2");
    EXPECT_EQ(table->GetPointByName("1")->X, 50);
    table->UpdatePointGNSS({.name = "7", .x = 500, .y = 500, .sourceType = 3, .selected = true});
    EXPECT_EQ(table->GetPointGNSSnearestToXY(497, 496, 3)->distance, 5);
    EXPECT_FALSE(table->GetPointGNSSnearestToXY(0, 0, 4));
    EXPECT_EQ(table->LastSelectedIndex(), 2);
    EXPECT_FALSE(table->GetNrCXYHbyIndex(0) || table->GetNrCXYHbyIndex(3));
}

TEST_F(GeoTable, TheIndexFindsWhatAWalkFinds) {
    platform::Random random(1);
    for (int i = 0; i < 400; ++i)
        table->AddPoint({QString::number(random.Below(9)), QString::number(i), double(random.Below(30)),
                         i % 50 ? random.Below(30) : kEmptyCoordinate, i % 3 ? kEmptyCoordinate : 1});
    for (int i = 0; i < 200; ++i) {
        const NearestQuery query{random.Below(80) / 2.0, random.Below(80) / 2.0, i % 4 ? "" : "5", i % 3 == 0};
        ASSERT_EQ(table->Nearest(query), table->TAbstractGeoTable::Nearest(query));
    }
    EXPECT_FALSE(FindNearestGeoPoint(*table, {50, 90}, 5));
    EXPECT_TRUE(FindNearestGeoPoint(*table, {50, 90}, 10));
}

TEST_F(GeoTable, StatisticsPassOverEmptyCoordinates) {
    const auto statistics = GetGeoTableStatistics(*table);
    EXPECT_EQ(statistics->N.mean, 30);
    EXPECT_EQ(statistics->E.max, 80);
    EXPECT_EQ(statistics->Z.mean, 100.5);
    EXPECT_FALSE(GetGeoTableStatistics(*CreateMemoryGeoTable()));
}

TEST_F(GeoTable, ImportsAFileOrSaysWhyNot) {
    EXPECT_FALSE(table->ImportFile(dir.filePath("none.txt")));
    ASSERT_TRUE(platform::WriteFile(dir.filePath("a.txt"), "9 1,5 2 KOD\n"));
    EXPECT_TRUE(table->ImportFile(dir.filePath("a.txt")));
    EXPECT_EQ(GetGeoPointList(*table).back(), (TGeoPoint{"9", "KOD", 1.5, 2}));
}

TEST_F(GeoTable, ExportsText) {
    ASSERT_TRUE(table->ExportFile(dir.filePath("a.CSV")));
    EXPECT_EQ(Written("a.CSV").split('\n')[0],
              "\"1\";\"10.000\";\"20.000\";\"100000000000000000000.000\";\"OS\"\"N\"\r");
    ASSERT_TRUE(table->ExportFile4("H;X;Y;N;?", ",", false, dir.filePath("b"), false, {-1, 1, true, 0, 1, 8}));
    EXPECT_EQ(Written("b"), ",20,-10,1,\r\n100.5,20,-30,2,\r\n,80,-50,1,\r\n");
    ASSERT_TRUE(table->ExportFile3("N;X", "", true, dir.filePath("c"), true));
    EXPECT_EQ(Written("c"), "N X\r\n");

    platform::ScriptedProgress user;
    user.StopAfter(1);
    ASSERT_TRUE(table->ExportFile2(dir.filePath("d"), false));
    EXPECT_EQ(Written("d").split('\n').mid(1),
              QByteArrayList({"1\t10.000\t20.000\t\tOS\"N\t0.00000000\t0.00000000\t0.000\t0\t\t\r", ""}));
    EXPECT_FALSE(table->ExportFile(dir.filePath("none/e")));
    EXPECT_FALSE(CreateMemoryGeoTable()->ExportFile(dir.filePath("f")));
    EXPECT_EQ(Written("f"), "no file");
}
