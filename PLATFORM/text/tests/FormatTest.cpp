#include "PLATFORM/text/Format.h"

#include <gtest/gtest.h>

#include <stdexcept>

using namespace platform;
using namespace Qt::StringLiterals;

TEST(Format, WritesValuesAsTheFormatAsks) {
    const struct {
        const char* name;
        QString format;
        std::vector<FormatArg> args;
        QString expected;
    } cases[] = {
        {"text cut and padded", u"|%-6.3s|%6s|"_s, {u"abcdef"_s, u"ab"_s}, u"|abc   |    ab|"_s},
        {"wider than its width", u"%2s"_s, {u"abc"_s}, u"abc"_s},
        {"integer with leading zeros", u"%2.2d:%3.3d"_s, {qint64(7), qint64(-5)}, u"07:-005"_s},
        {"width among the values", u"%*s|%-*s|"_s, {qint64(4), u"a"_s, qint64(3), u"b"_s}, u"   a|b  |"_s},
        {"number", u"%10.2f%%"_s, {12.345}, u"     12,34%"_s},
        {"two places unless told", u"%f"_s, {1.5}, u"1,50"_s},
        {"gon sign behind", u"%0.4fg"_s, {100.0}, u"100,0000g"_s},
        {"a value is never a format", u"%s"_s, {u"%s%d"_s}, u"%s%d"_s},
    };
    for (const auto& c : cases) EXPECT_EQ(Format(c.format, c.args, {u','}), c.expected) << c.name;
}

TEST(Format, RefusesWhatDoesNotFit) {
    const struct {
        QString format;
        std::vector<FormatArg> args;
    } cases[] = {
        {u"%s %s"_s, {u"a"_s}}, {u"%s"_s, {}},          {u"a"_s, {qint64(1)}},
        {u"%d"_s, {1.0}},       {u"%f"_s, {u"1"_s}},    {u"%x"_s, {qint64(1)}},
        {u"100%"_s, {}},        {u"%5"_s, {qint64(1)}}, {u"%999999999999s"_s, {u"a"_s}},
    };
    for (const auto& c : cases) EXPECT_THROW(Format(c.format, c.args), std::invalid_argument) << c.format.toStdString();
}
