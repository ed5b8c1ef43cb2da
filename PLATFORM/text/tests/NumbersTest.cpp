#include "PLATFORM/text/Numbers.h"

#include <gtest/gtest.h>

using namespace platform;
using namespace Qt::StringLiterals;

TEST(Numbers, ReadsWholeFiniteNumbersOnly) {
    EXPECT_EQ(ReadNumber(u" 12.5 "), 12.5);
    EXPECT_EQ(ReadNumber(u"-1.5E-3"), -0.0015);
    EXPECT_EQ(ReadNumber(u"12,5", DecimalMark::Comma), 12.5);
    EXPECT_EQ(ReadNumber(u"12.5", DecimalMark::Either), 12.5);
    EXPECT_EQ(ReadNumber(u"12,5", DecimalMark::Either), 12.5);
    for (const auto* text : {u"", u"nan", u"inf", u"1e999", u"12.5m", u"1 2", u"12,5", u"1.2.3"})
        EXPECT_FALSE(ReadNumber(text)) << QStringView(text).toUtf8().toStdString();
    EXPECT_FALSE(ReadNumber(u"1.234,5", DecimalMark::Either));
    EXPECT_FALSE(ReadNumber(u"12.5", DecimalMark::Comma));

    EXPECT_EQ(ReadInteger(u" -12 "), -12);
    EXPECT_EQ(ReadInt(u"2147483647"), 2147483647);
    EXPECT_FALSE(ReadInt(u"2147483648"));
    EXPECT_FALSE(ReadInteger(u"12.0"));
}

TEST(Numbers, RoundsHalvesToTheEvenDigit) {
    const struct {
        double value;
        int decimals;
        const char* expected;
    } cases[] = {
        {2.125, 2, "2.12"},
        {2.135, 2, "2.14"},
        {2.115, 2, "2.12"},
        {0.5, 0, "0"},
        {1.5, 0, "2"},
        {2.5, 0, "2"},
        {-2.125, 2, "-2.12"},
        {-0.001, 2, "0.00"},
        {5712345.675, 2, "5712345.68"},
        {7512345.6785, 3, "7512345.678"},
        {0.1 + 0.2, 17, "0.30000000000000004"},
        {12345678.123456789, 10, "12345678.1234567892"},
        {1e22, 0, "10000000000000000000000"},
    };
    for (const auto& c : cases) EXPECT_EQ(FixedNumber(c.value, c.decimals).toStdString(), c.expected) << c.value;
    EXPECT_EQ(DecimalRound(1250, -2), 1200);
    EXPECT_EQ(DecimalRound(1350, -2), 1400);
}

TEST(Numbers, RoundingAgreesWithWholeHalves) {
    for (int thousandths = 5; thousandths < 20'000'000; thousandths += 9'970) {
        const int hundredths = thousandths / 10, even = hundredths + hundredths % 2;
        EXPECT_EQ(FixedNumber(thousandths / 1000.0, 2).remove(u'.').toInt(), even) << thousandths;
    }
}

TEST(Numbers, WritesTheShortestText) {
    const struct {
        double value;
        const char* expected;
    } cases[] = {
        {0.1, "0.1"},         {0.1 + 0.2, "0.3"},        {1250, "1250"}, {100, "100"},
        {-2.50, "-2.5"},      {1e14, "100000000000000"}, {1e15, "1E15"}, {1.5e20, "1.5E20"},
        {0.00001, "0.00001"}, {0.000001, "1E-6"},        {0, "0"},       {999999.9999999999, "1000000"},
    };
    for (const auto& c : cases) EXPECT_EQ(GeneralNumber(c.value).toStdString(), c.expected) << c.value;
    EXPECT_EQ(GeneralNumber(1234.5, 15, {u','}), u"1234,5"_s);
}

TEST(Numbers, FollowsMasks) {
    const struct {
        double value;
        QString mask, expected;
    } cases[] = {
        {1.5, u"0.000"_s, u"1.500"_s}, {1.5, u"0"_s, u"2"_s},       {7, u"000"_s, u"007"_s},
        {-7, u"000"_s, u"-007"_s},     {1.5, u"0.0##"_s, u"1.5"_s}, {1.256, u"0.0##"_s, u"1.256"_s},
        {1, u"0.##"_s, u"1"_s},        {10, u"0"_s, u"10"_s},       {2, u"0.0 m"_s, u"2.0 m"_s},
    };
    for (const auto& c : cases) EXPECT_EQ(MaskedNumber(c.value, c.mask), c.expected) << c.mask.toStdString();
}
