#include "APPS/Fieldor/exchange/points/CadastreFormats.h"

#include <gtest/gtest.h>

#include "PLATFORM/testing/Print.h"
#include "PLATFORM/text/CodePage.h"

using namespace fieldor;

TEST(CadastreFormats, GeoInfoTakesTextsOfTheUserToTheLetter) {
    const PointFormat own = GeoInfoFormat({{}, "100%s", "1", "2", "3", "4", "5"});
    EXPECT_EQ(own.columns, "knxyh");
    EXPECT_EQ(platform::Format(own.line, {"ABC", "12", "5.00", "6.00", "7.000"}),
              "ABC;12;100%s;1;2;3;4;5;5.00;6.00;7.000");
    const PointFormat fixed = GeoInfoFormat({"EP%d", "P.12;3", "", "", "", "", ""});
    EXPECT_EQ(platform::Format(fixed.line, {"12", "5", "6", "7"}), "EP%d;12;P.12.3;;;;;;5;6;7");
    EXPECT_EQ(fixed.header.count(u';'), 10);
    EXPECT_TRUE(platform::Encode(fixed.header)
                    ->contains("Po\x88o\xBE"
                               "enie;"))
        << "in the code page of DOS";
}

TEST(CadastreFormats, EwmapaLines) {
    using enum EwmapaFormat::From;
    const Punkt point{"7", 5500000.125, 7500000, 0, "n", 0}, marked{"7", 1, 2, 0, "Z12", 3}, bare{"7", 1, 2},
        spaced{"7", 1, 2, 0, "dom 2"};
    EXPECT_EQ(EwmapaFormat{.prefix = "12-"}.FormatPoint(point, 2),
              "         12-7          5500000.12 7500000.00       80  T");
    const struct {
        EwmapaFormat::From from;
        const Punkt& point;
        const char* end;
    } cases[] = {{Code, point, "        n  N"},  {Code, marked, "      Z12  T"}, {Code, bare, "            "},
                 {Code, spaced, "    dom.2  T"}, {Type, point, "        0  N"},  {Type, marked, "        3  T"}};
    for (const auto& c : cases)
        EXPECT_EQ(EwmapaFormat({.featureFrom = c.from, .markFrom = c.from}).FormatPoint(c.point, 2).right(12), c.end);
    EXPECT_EQ(EwmapaFormat().FormatPoint2(bare, 2).mid(22),
              "       1.00       2.00       1.00       2.00       80  T N 7 _");
}

TEST(CadastreFormats, GivPoints) {
    const QStringList lines = GivPoint({"7%s", 5.5, 6}).split('\n');
    ASSERT_EQ(lines.size(), 8);
    EXPECT_EQ(lines[1], "B,,5.5000,6.0000,,");
    EXPECT_EQ(lines[2], "C,NRI=7%s");
    EXPECT_EQ(lines[6], "D,1.1,\"\",5.5000,6.0000,,,1,,,256");
}
