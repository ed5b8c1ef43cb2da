#include "APPS/Fieldor/core/services/Formats.h"

#include <gtest/gtest.h>

using namespace fieldor;

TEST(Formats, NumbersTakeTheDigitsAndTheSeparatorOfTheOptions) {
    TSetup setup;
    setup.ndig = 2;
    setup.ndigh = 3;
    setup.DecimalSeparator = u',';
    const Formats formats(setup);
    EXPECT_EQ(formats.FloatToStrXY(5432123.455), u"5432123,46");
    EXPECT_EQ(formats.FloatToStrH(-0.0004), u"0,000");
    EXPECT_EQ(formats.FloatToStrArea(1234.5), u"1234");
    setup.jk = 0;
    setup.ndigkt = 4;
    EXPECT_EQ(formats.FloatToStrAngle(12.29596), u"12,3000");  // never 60 seconds
    setup.DecimalSeparator = u'.';                             // options change under a running program
    EXPECT_EQ(formats.FloatToStrXY(2.125), u"2.12");
}

TEST(Formats, Masks) {
    TSetup setup;
    setup.DecimalSeparator = u'.';
    const Formats formats(setup);
    const std::pair<QString, QString> cases[] = {
        {u"0.000"_qs, u"1234.568"_qs}, {u"0"_qs, u"1235"_qs}, {u"[0]"_qs, u"[1235]"_qs}, {{}, u"1234.5678"_qs}};
    for (const auto& [mask, text] : cases) EXPECT_EQ(formats.FloatToStrMask(mask, 1234.5678), text);
}

TEST(Formats, NumbersOfInstruments) {
    const std::pair<QString, double> cases[] = {
        {u" 1 234,5\t"_qs, 1234.5}, {u"1.5"_qs, 1.5}, {u"1,234,5"_qs, 0}, {{}, 0}, {u"12m"_qs, 0}};
    for (const auto& [text, number] : cases) EXPECT_EQ(StrToFloatBlank(text), number) << text.toStdString();
}
