#include "COMMON/Misc/text/InvariantNumbers.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

namespace misc {
namespace {

struct Written {
    const char* name;
    QString text;
    const char* expected;
};

TEST(Numbers, AreWrittenToTheDigit) {
    const double carries = 999999999999999.7;
    const Written cases[] = {
        {"whole", FloatToStrInv(3), "3"},
        {"no zeros at the end", FloatToStrInv(0.1), "0.1"},
        {"zeros before the point stay", FloatToStrInv(-1200), "-1200"},
        {"15 digits", FloatToStrInv(5600000.12345678912), "5600000.12345679"},
        {"smallest plain one", FloatToStrInv(0.00001), "0.00001"},
        {"small", FloatToStrInv(0.0000015), "1.5E-6"},
        {"largest plain one", FloatToStrInv(123456789012345.0), "123456789012345"},
        {"large", FloatToStrInv(1e20), "1E20"},
        {"rounds to 16 digits before the point", FloatToStrInv(carries), "1E15"},
        {"half at the last digit", FloatToStrInv(100000000000000.5), "100000000000001"},
        {"minus zero", FloatToStrInv(-0.0), "0"},
        {"18 digits", ExtToStrInv(123456789.012345678L), "123456789.012345678"},
        {"18 digits show how a double is stored", ExtToStrInv(0.1), "0.100000000000000006"},

        {"half goes up", FloatToStrFixedInv(2.5, 0), "3"},
        {"half below 0 goes down", FloatToStrFixedInv(-2.5, 0), "-3"},
        {"half with decimals", FloatToStrFixedInv(0.125, 2), "0.13"},
        {"stored below the half", FloatToStrFixedInv(1.005, 2), "1.00"},
        {"rounded once", FloatToStrFixedInv(0.4999999999999999, 0), "0"},
        {"carries", FloatToStrFixedInv(9.999, 2), "10.00"},
        {"below half a place", FloatToStrFixedInv(-0.001, 2), "0.00"},
        {"coordinate stored below the half", FloatToStrFixedInv(7500000.345, 2), "7500000.34"},
        {"beyond the 15th digit", FloatToStrFixedInv(1234567.891234567891, 12), "1234567.891234570000"},
        {"small with many places", FloatToStrFixedInv(0.00001234, 18), "0.000012340000000000"},
        {"at most 18 places", FloatToStrFixedInv(1, 30), "1.000000000000000000"},
        {"too long", FloatToStrFixedInv(-1.5e20, 2), "-1.5E20"},
        {"carries to too long", FloatToStrFixedInv(carries, 0), "1E15"},
        {"18 digits fixed", ExtToStrFixedInv(123456789012345.678L, 3), "123456789012345.678"},

        {"half to even", FloatToStrRoundedInv(2.5, 0), "2"},
        {"half to even with decimals", FloatToStrRoundedInv(0.375, 2), "0.38"},
        {"never an exponent", FloatToStrDec(1.5e20L, 1), "150000000000000000000.0"},
        {"no minus before zero", FloatToStrDec(-0.001L, 2), "0.00"},
    };
    for (const Written& c : cases) EXPECT_EQ(c.text.toStdString(), c.expected) << c.name;
}

// The C library prints the exact value too; it differs in halves only, which these numbers never are.
TEST(Numbers, AgreeWithTheCLibrary) {
    std::mt19937_64 random(7);
    std::uniform_real_distribution<double> exponent(-6, 9);
    for (int i = 0; i < 20000; ++i) {
        const double value = (i % 2 ? -1 : 1) * std::pow(10, exponent(random));
        const int decimals = i % 6;
        char fixed[64], general[64];
        std::snprintf(fixed, sizeof fixed, "%.*f", decimals, value);
        const std::string text = FloatToStrFixedInv(value, decimals).toStdString();
        ASSERT_EQ(std::stod(text), std::stod(fixed)) << fixed;
        ASSERT_EQ(text.size() + (fixed[0] == '-' && text[0] != '-'), std::strlen(fixed)) << fixed;
        std::snprintf(general, sizeof general, "%.15g", value);
        ASSERT_EQ(StrToFloatInv(FloatToStrInv(value)), std::stod(general)) << general;
    }
}

TEST(Numbers, AreRoundedToADigit) {
    EXPECT_EQ(RoundToDigit(1234.5, 1), 1230);
    EXPECT_EQ(RoundToDigit(0.125, -2), 0.12);
    EXPECT_EQ(RoundToDigit(-3.5, 0), -4);
    EXPECT_EQ(RoundToDigit(1.5e19, 3), 1.5e19);
    EXPECT_THROW(RoundToDigit(1, 21), std::invalid_argument);
    for (int i = 1; i < 10000; ++i)  // the very number that the text "x.xxxx" means
        ASSERT_EQ(RoundToDigit(i / 10000.0 + 1e-9, -4), i / 10000.0) << i;
}

TEST(Numbers, AreRead) {
    const struct {
        QStringView text;
        double strict, loose;
    } cases[] = {
        {u"1,5", 1.5, 1.5},
        {u"  -2.5e3", -2500, -2500},
        {u"+7", 7, 7},
        {u"", 0, 0},
        {u"E", 0, 0},
        {u"inf", 0, 0},
        {u"12.5 m", 12.5, 12.5},
        {u"1 234,5", 1, 1234.5},
        {u"1.234,56", 1.234, 1.23456},
        {u"34N", 34, 34},
        {u"Em 12", 0, 12},
        {u"1e999", 0, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(StrToFloatInv(c.text), c.strict) << c.text.toUtf8().constData();
        EXPECT_EQ(StrToFloatLoose(c.text), c.loose) << c.text.toUtf8().constData();
    }
}

TEST(Numbers, AreTold) {
    for (const auto text : {u"1,5", u"-2.5E-3", u"12"}) EXPECT_TRUE(IsFloatText(text));
    for (const auto text : {u"1,234,5", u"", u"12.5 m", u"inf", u"nan"}) EXPECT_FALSE(IsFloatText(text));
    for (const auto text : {u"FF", u"$1A", u"12", u"-2", u"7FFFFFFFFFFFFFFF"}) EXPECT_TRUE(IsIntOrHexText(text));
    for (const auto text : {u"-1", u"G1", u"", u"$", u"-F", u"FFFFFFFFFFFFFFFF", u"12345678901234567"})
        EXPECT_EQ(IsIntOrHexText(text), text == QStringView(u"12345678901234567"))
            << QStringView(text).toUtf8().constData();
}

TEST(Numbers, OfAPointAreRead) {
    EXPECT_EQ(ParseXYZText(u"1.5 2"_qs), (XYZ{1.5, 2, 0}));
    EXPECT_EQ(ParseXYZText(u"1 2 3"_qs), (XYZ{1, 2, 3}));
    EXPECT_EQ(ParseXYZText(u"1  3"_qs), (XYZ{1, 0, 3}));  // an empty part is 0
    EXPECT_EQ(ParseXYZText(u"1 2 3 4"_qs), (XYZ{1, 2, 0}));
    EXPECT_EQ(ParseXYZText(u"1"_qs), std::nullopt);
}

}  // namespace
}  // namespace misc
