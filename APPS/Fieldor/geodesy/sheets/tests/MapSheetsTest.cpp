/*
 * Checks sheet names at chosen points, then leads names back to extents, and makes sure that wrong
 * names find nothing. Many points lie on a border or a metre from it, where a small error already
 * gives the name of a neighbour. ConvertCoords() supplies the points whose place is easier to
 * state in another system than the one under test.
 */
#include "APPS/Fieldor/geodesy/sheets/MapSheets.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "APPS/Fieldor/geodesy/ConvertCoords.h"
#include "PLATFORM/testing/Print.h"

using namespace fieldor;
using namespace Qt::StringLiterals;

TEST(MapSheets, NamesAtEveryScale) {
    // Row 4 begins three sheets of 40000 m south of row 1, and column 3 two sheets of 64000 m east
    // of column 1.
    const double X65 = 6120000 - 3 * 40000 - 1, Y65 = 3328000 + 2 * 64000 + 1;  // just inside sheet 343
    // One metre inside the south-west corner of its 1:10000 sheet, so the marks below are those of
    // south-west parts: 21 of 25, then 3 of 4.
    const PointXY lublin = {5680001, 8380001};
    const struct {
        int system, scale;
        double X, Y;
        const char* name;
    } cases[] = {
        {3, 10000, 6120000 - 1, 3328000 + 1, "311.111"},
        {3, 100000, X65, Y65, "343"},
        {3, 50000, X65, Y65, "343.1"},
        {3, 25000, X65, Y65, "343.11"},
        {3, 10000, X65, Y65, "343.111"},
        {3, 5000, X65, Y65, "343.111.1"},
        {3, 2000, X65, Y65, "343.111.01"},
        {3, 1000, X65, Y65, "343.111.011"},
        {3, 500, X65 - 250, Y65 + 400, "343.111.011.4"},
        {3, 500, X65 + 5e6, Y65, ""},  // far from the zone
        {5, 10000, 955000, 180000, "510.223"},
        {7, 10000, 5500000, 6500000, "6.116.21"},
        {7, 10000, lublin.X, lublin.Y, "8.152.06"},
        {7, 5000, lublin.X, lublin.Y, "8.152.06.3"},
        {7, 2000, lublin.X, lublin.Y, "8.152.06.21"},
        {7, 1000, lublin.X, lublin.Y, "8.152.06.21.3"},
        {7, 500, lublin.X, lublin.Y, "8.152.06.21.3.3"},
        {7, 500, 5680000, 8380000, "8.152.06.21.3.3"},  // on the corner of all of them
        {7, 500, 5680000, 4380000, ""},
        {8, 500, 17200, 13000, "13 N12O7"},
        {8, 500, -1, -1, "5 S1W1"},
        {8, 500, 1, 1, "21 N1O1"},
        {8, 1000, 7600, -9000, "14 N5-6W5-6"},
        {8, 5000, -16000, 1, "1 S11-20O1-10"},
        {9, 500, 5500000, 7400000, ""},
        {2, 500, std::numeric_limits<double>::quiet_NaN(), 0, ""},
        {0, 500, 5500000, 6500000, ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(SheetName(c.system, c.scale, c.X, c.Y), QString::fromLatin1(c.name)) << c.system << " 1:" << c.scale;
}

// A sheet found by its name is the one that holds the point, and has the size that grids are drawn with.
TEST(MapSheets, NamesLeadBackToTheSheet) {
    // The fixed seed gives the same points in every run, so a failure can be repeated.
    std::mt19937 random(1965);
    // Indexed by system - 1. The empty entry stands for 1992, which the loop leaves out.
    const PointXY southWest[] = {{5360000, 4450000}, {5700000, 4450000}, {5900000, 3350000},
                                 {5500000, 3600000}, {700000, 195000},   {},
                                 {5450000, 7400000}};
    for (const int system : {1, 2, 3, 4, 5, 7})
        for (const int scale : {500, 1000, 2000, 5000, 10000, 25000, 50000, 100000})
            for (int i = 0; i < 200; ++i) {
                // Whole metres: many lie on borders.
                const double X = southWest[system - 1].X + random() % 200 * 1000.0;
                // Steps of 400 m are the width of a 1:500 sheet.
                const double Y = southWest[system - 1].Y + random() % 250 * 400.0;
                const QString name = SheetName(system, scale, X, Y);
                const auto sheet = SheetCorners(system, name);
                ASSERT_TRUE(sheet) << name.toStdString();
                // Both ends count, as a point on a border belongs to the extent of either
                // neighbour.
                EXPECT_TRUE(sheet->Xmin <= X && X <= sheet->Xmax && sheet->Ymin <= Y && Y <= sheet->Ymax)
                    << name.toStdString();
                // Names in 2000 begin with sheets of 1:10000, so 25000 and above are answered with
                // those.
                const SheetSize size = SheetSize1965(system == 7 ? std::min(scale, 10000) : scale);
                // Exact comparison works because these sizes are whole metres, down to 250 by 400.
                EXPECT_EQ(sheet->Xmax - sheet->Xmin, size.X) << name.toStdString();
                EXPECT_EQ(sheet->Ymax - sheet->Ymin, size.Y) << name.toStdString();
            }
}

TEST(MapSheets, WrongNamesHaveNoSheet) {
    const struct {
        int system;
        std::vector<const char*> names;
    } cases[] = {{3,
                  {"343.434.9", "343a", "343.434.26", "343.434.00", "34", "643", "343434", "343.", "343.434.4.1",
                   "343.434.072.1.1"}},
                 {7, {"6.116.2", "4.116.21", "6.116.21.", "6.116.21.5", "6.116.21.044", "61162100", "", "6.11.621"}},
                 {6, {"N34"}},
                 {9, {"1124"}}};
    for (const auto& c : cases)
        for (const char* name : c.names) EXPECT_FALSE(SheetCorners(c.system, QString::fromLatin1(name))) << name;
    // The name without additions is found, so the refusals of its longer forms are due to what was
    // appended.
    const auto sheet = SheetCorners(7, u"6.116.21");
    ASSERT_TRUE(sheet);
    EXPECT_EQ(sheet->Xmin, 5500000);
    EXPECT_EQ(sheet->Ymin, 6500000);
    EXPECT_EQ(sheet->Xmax, 5505000);
    EXPECT_EQ(sheet->Ymax, 6508000);
}

TEST(MapSheets, TheMapOfTheWorldIsDividedByDegrees) {
    // A place on a border belongs to the sheet south of 52° and to the one east of 18° or 24°.
    const struct {
        double latitude, longitude;
        const char* name;
    } cases[] = {{52, 19, "M34"}, {52.01, 17.99, "N33"}, {50, 18, "M34"}, {51, 24, "M35"}, {54, 23.99, "N34"}};
    for (const auto& c : cases) {
        // SheetName() turns the metres back into degrees, so the border cases also try its
        // allowance for rounding.
        const auto point = ConvertCoords(CoordSystem::Blh84, CoordSystem::Uklad92, {c.latitude, c.longitude},
                                         {.DecimalDegrees = true});
        ASSERT_TRUE(point) << c.name;
        EXPECT_EQ(SheetName(6, 10000, point->X, point->Y), QString::fromLatin1(c.name)) << c.latitude;
    }
}

// In Kraków: quarters A to D and 1 to 4 run from the north-west of the terrain to its south-east.
TEST(MapSheets, KrakowIsDividedFromTheNorthWest) {
    const auto nameAt = [](double north, double east) {
        // The middle of a sheet of 1:2000.
        const auto start = ConvertCoords(CoordSystem::Krakow, CoordSystem::Uklad2000, {-30500, 290400});
        // The steps are made in 2000, where adding goes north and east; the axes of Kraków point
        // south and west.
        const auto point =
            ConvertCoords(CoordSystem::Uklad2000, CoordSystem::Krakow, {start->X + north, start->Y + east});
        return SheetName(9, 500, point->X, point->Y);
    };
    // Half a sheet is 500 m high and 800 m wide, so 400 and 700 m stay inside it and reach the
    // outer 1:500 sheet of each quarter.
    EXPECT_EQ(nameAt(400, -700), u"1124A-1");
    EXPECT_EQ(nameAt(400, 700), u"1124B-2");
    EXPECT_EQ(nameAt(-400, -700), u"1124C-3");
    EXPECT_EQ(nameAt(-400, 700), u"1124D-4");
    // 900 m south crosses the border at 500 m into the next row, 50 numbers on; 1700 m east
    // crosses the one at 800 m into the next column.
    EXPECT_EQ(nameAt(-900, 0).left(4), u"1174");
    EXPECT_EQ(nameAt(0, 1700).left(4), u"1125");
}
