#include "COMMON/Misc/text/Csv.h"

#include <gtest/gtest.h>

#include "PLATFORM/testing/Print.h"

using namespace misc;
using namespace Qt::StringLiterals;

TEST(Csv, LinesAreSplitAndJoined) {
    const struct {
        QString line;
        QStringList values;
    } cases[] = {{u"a,b"_s, {u"a"_s, u"b"_s}},
                 {u"a,"_s, {u"a"_s, {}}},
                 {u"\"Polska,Niemcy\",1"_s, {u"Polska,Niemcy"_s, u"1"_s}},
                 {u"\"a \"\"b\"\"\",c"_s, {u"a \"b\""_s, u"c"_s}},
                 {{}, {}}};
    for (const auto& c : cases) {
        EXPECT_EQ(CsvSplitLine(c.line), c.values);
        EXPECT_EQ(CsvJoinLine(c.values), c.line);
    }
    EXPECT_EQ(CsvSplitLine(u"3\" rura\tb", u'\t'), QStringList({u"3\" rura"_s, u"b"_s}));
    EXPECT_EQ(DetectCsvFormating(u"a;b c"), u';');
    EXPECT_EQ(DetectCsvFormating(u"a"), std::nullopt);
}
