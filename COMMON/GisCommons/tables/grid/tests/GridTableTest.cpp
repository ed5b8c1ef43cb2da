#include <gtest/gtest.h>

#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/GisCommons/tables/grid/GeoTableStringGrid.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Random.h"
#include "PLATFORM/testing/Print.h"

using namespace gis;

TEST(GridTable, ReusesTheEmptyRowAndVisitsWhatIsSelected) {
    misc::TNvGrid grid;
    grid.SetColCount(6);
    TStringGridGeoTable table(grid);
    EXPECT_EQ(table.GetCount(), 0);
    table.AddPoint({"Ż1", "K", -0.001, 2.5});
    EXPECT_EQ(grid.RowCount(), 2);
    EXPECT_EQ(QStringList({grid.Cell(1, 1), grid.Cell(2, 1), grid.Cell(3, 1), grid.Cell(4, 1), grid.Cell(5, 1)}),
              QStringList({"Ż1", "0.00", "2.50", "", "K"}));
    table.AddPoint({"2", "", 3, 4, 5});
    table.AddPoint({"3", "", 6, 7, 8});
    EXPECT_FALSE(table.First());
    table.SetSelected(2, true);
    grid.SetCell(kColX, 2, "1 000,5");
    EXPECT_EQ(GetGeoPointList(table), (std::vector<TGeoPoint>{{"2", "", 1000.5, 4, 5}}));
    EXPECT_FALSE(table.GetPointByName("Ż1")->HasZ());
}

TEST(GridTable, WritesCoordinatesAsTheCommonFormatterDoes) {
    platform::Random random(2);
    for (int i = 0; i < 5000; ++i) {
        const double value = (random.Below(2'000'000'000) - 1e9) / (i % 2 ? 1000 : 8) * (i % 97 ? 1 : 1e9);
        misc::GridRow row;
        SetCoordinate(row, kColY, value, i % 7);
        ASSERT_EQ(row.Text(kColY), misc::FloatToStrDec(value, i % 7));
    }
}

TEST(GridTable, AGeneralTableFindsItsColumnsByTitle) {
    misc::TNvGrid grid;
    grid.SetNaglowek({"", "z", "Numer", "Y", "X"});
    TGeoTable table;
    table.GeoTableType = gttNvGrid;
    table.NvGrid = TitledColumns(grid);
    table.SetActive(true);
    QGuiApplication::clipboard()->setText("1 10 20 30\n2 11 21\n1 12 22 32");
    ASSERT_TRUE(ImportFromClipboard(table));
    EXPECT_EQ(grid.Cell(1, 1), "32.000");
    EXPECT_EQ(GetGeoPointList(table), (std::vector<TGeoPoint>{{"1", "", 12, 22, 32}, {"2", "", 11, 21}}));
}
