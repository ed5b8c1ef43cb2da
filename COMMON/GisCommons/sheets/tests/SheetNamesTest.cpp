#include "COMMON/GisCommons/sheets/SheetNames.h"

#include <gtest/gtest.h>

#include "COMMON/GisCommons/kernel/Reduction2000.h"

namespace gis {
namespace {

TEST(Emblems, NameTheirSheets) {
    const struct {
        const char *emblem, *system;
        MapSheet sheet;
    } cases[] = {
        {"6.115.27", "2000", {5495000, 6548000, 5000, 8000, 10000}},
        {"6.115.27.2", "2000", {5497500, 6552000, 2500, 4000, 5000}},
        {"6.115.27.12", "2000", {5497000, 6549600, 1000, 1600, 2000}},
        {"6.115.27.12.1.4", "2000", {5497500, 6550000, 250, 400, 500}},
        {"6.115.7.2", "2000", {5495000, 6388000, 5000, 8000, 10000}},
        {"N1-4O1-4", "lokalny Warszawa", {0, 0, 6000, 8000, 10000}},
        {"S1-4W1-4", "lokalny Warszawa", {-6000, -8000, 6000, 8000, 10000}},
        {"5n1o1", "lokalny Warszawa", {1200, 1600, 300, 400, 500}},
        {"7 S3-4W1-2", "lokalny Warszawa", {-4200, -3200, 600, 800, 1000}},
        {"1", "lokalny Gromnik", {54500, 80000, 500, 800, 1000}},
        {"1a", "lokalny Gromnik", {54750, 80000, 250, 400, 500}},
        {"1150", "lokalny Gromnik", {57500, 87200, 500, 800, 1000}},
        {"1250", "lokalny Gromnik", {57500, 87200, 500, 800, 1000}},
        {"7-1", "lokalny Szczecin", {30000, 100000, 5000, 8000, 10000}},
        {"7-01 A-05", "lokalny Szczecin", {34750, 93600, 250, 400, 500}},
        {"7-01 II b", "lokalny Szczecin", {34500, 94400, 500, 800, 1000}},
        {"12.5", "1965", {5560000, 4672000, 40000, 64000, 100000}},
        {"343_434", "1965", {5960000, 3496000, 5000, 8000, 10000}},
        {"343.434.0512", "1965", {5964750, 3502800, 250, 400, 500}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(ParseMapSheetName(c.emblem), c.sheet) << c.emblem;
        EXPECT_EQ(SheetSystemName(), c.system) << c.emblem;
    }
    for (const char* wrong : {"", "0", "-5", "7-2", "7-01 A-5", "7-01 II ", "643.1", "3E45", "+N1O1", "6.115.27.26"}) {
        EXPECT_EQ(ParseMapSheetName(wrong).Scale, 0) << wrong;
        EXPECT_EQ(SheetSystemName(), "") << wrong;
    }
}

TEST(Emblems, OfAPointLeadBackToIt) {
    const struct {
        double X, Y;
        const char* system;
    } places[] = {{5497612.3, 6550011.7, "2000/6"},  {5964801, 3502911, "1965/3"},
                  {5500123, 4600456, "1965/1"},      {880011, 230022, "1965/5"},
                  {50000, 91234, "lokalny Gromnik"}, {56001, 81002, "lokalny Gromnik"},
                  {46001, 79002, "lokalny Gromnik"}};
    for (const auto& [X, Y, system] : places)
        for (const int scale : {500, 1000, 2000, 5000, 10000}) {
            const QString emblem = MapSheetNameAtPoint(scale, X, Y);
            EXPECT_EQ(SheetSystemName(), system);
            if (X < 1e5 && scale > 1000) {
                EXPECT_EQ(emblem, "");
                continue;
            }
            const MapSheet s = ParseMapSheetName(emblem);
            EXPECT_TRUE(s.Scale == scale && s.X <= X && X <= s.X + s.DX && s.Y <= Y && Y <= s.Y + s.DY)
                << qPrintable(emblem);
        }
    EXPECT_EQ(MapSheetNameAtPoint(500, 5964801, 3502911), "343.434.0512");
    EXPECT_EQ(MapSheetNameAtPoint(250, 5497612, 6550011), "");
    EXPECT_EQ(MapSheetNameAtPoint(500, 1e20, 7), "");
}

TEST(Emblems, CoverARectangle) {
    EXPECT_EQ(MapSheetNamesInRectangle(2000, 5497000, 6549600, 5498000, 6551200), "6.115.27.12");
    EXPECT_EQ(MapSheetNamesInRectangle(2000, 5498100, 6551300, 5497900, 6551100),
              "6.115.27.12,6.115.27.13,6.115.27.07,6.115.27.08");
    EXPECT_EQ(MapSheetNamesInRectangle(2000, 5497100, 6549700, 5497100, 6551300), "");
    EXPECT_EQ(StripCommonSheetPrefix("6.115.27.12", "6.115.27.13"), "12");
    EXPECT_EQ(StripCommonSheetPrefix("6.115.27.12", "6.115.28.13"), "6.115.27.12");
    EXPECT_EQ(StripCommonSheetPrefix("1234", "1235"), "1234");
}

TEST(Reduction2000, GrowsAwayFromTheMeridian) {
    constexpr double X = 5800000 * 0.999923;
    EXPECT_NEAR(ReduceAreaFor2000Projection(6, 5500000, 6500000, 10000), 10001.54, 0.005);
    EXPECT_NEAR(ReduceAreaFor2000Projection(7, X, 7580000, 10000), 9999.97, 0.005);
    EXPECT_NEAR(ReduceAreaFor2000Projection(7, X, 7610000, 10000), 9998.57, 0.005);
}

}  // namespace
}  // namespace gis
