#include "COMMON/Misc/pointfiles/PointFiles.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "PLATFORM/text/TextFile.h"

using namespace misc;
using namespace Qt::StringLiterals;

TEST(PointFiles, AreReadWholeOrNotAtAll) {
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"p.txt"_s);
    const struct {
        const char* name;
        QByteArray text;
        QString points;  // nothing: refused
    } cases[] = {
        {"blanks", "12  100.5 200.25  99.1 OS\r\n13 1 2", u"12/OS 100.5 200.25 99.1|13/ 1 2 -|"_s},
        {"heading, semicolons, decimal commas, no height", "Nr;X;Y\n12;100,5;200,25\n13;1;2;;K",
         u"12/ 100.5 200.25 -|13/K 1 2 -|"_s},
        {"a code in place of the height", "12 1 2 OS", u"12/OS 1 2 -|"_s},
        {"damaged line", "12 1 2 3\n13 1o 2 3\n14 1 2 3", {}},
        {"no point", "12 1\n", {}},
        {"damaged first line", "12 1.5 2o.5\n13 1 2", {}},
        {"damaged height", "12 1 2\n13 1 2 3.o5", {}},
        {"cut short", "12;1;2\n13;1", {}},
        {"UTF-8 without a mark", "Ż 1 2 3 dąb szypułkowy", u"Ż/dąb szypułkowy 1 2 3|"_s},
        {"commas, and a blank in the code", "12,1.5,2.5,3,a b", u"12/a b 1.5 2.5 3|"_s},
        {"quotes", "\"a;\"\"b\";\"1,5\";\"2\";\"\";\"K\"", u"a;\"b/K 1.5 2 -|"_s},
        {"a numeric code is no height", "12 1.5 2.5  15", u"12/15 1.5 2.5 -|"_s},
        {"only a height", "Rp   3.5 K", u"Rp/K 1e+20 1e+20 3.5|"_s},
        {"no numbers", "500000.1 600000 3\n# end\n---", u"/ 500000 600000 3|"_s},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(platform::WriteFile(file, c.text));
        QString points;
        const auto done = ImportPointBase(file, [&](const BasePoint& p) {
            const QString h = p.H == kEmptyCoordinate ? u"-"_s : QString::number(p.H);
            points += u"%1/%2 %3 %4 %5|"_s.arg(p.number, p.code).arg(p.X).arg(p.Y).arg(h);
        });
        EXPECT_EQ(points, c.points) << c.name;
        EXPECT_EQ(done.has_value(), !c.points.isEmpty()) << c.name;
    }
    EXPECT_EQ(ImportPointBase(u"/none"_s, {}).error(), u"Nie znalazłem bazy punktów /none"_s);

    ImportTxtSetup() = {.automatic = false, .columns = u"PNYX"_s, .separator = u"\t"_s, .joinSeparators = false};
    ASSERT_TRUE(platform::WriteFile(file, "\t7\t2\t1\r\n"));
    EXPECT_TRUE(ImportPointBase(file, [](const BasePoint& p) {
        EXPECT_EQ(p.number, u"7"_s);
        EXPECT_EQ(p.X, 1);
        EXPECT_EQ(p.Y, 2);
    }));
    ImportTxtSetup() = {};
}

TEST(PointFiles, TheCodeOfAPlaceHasManyNames) {
    const QTemporaryDir folder;
    const struct {
        const char *file, *text, *point;
    } cases[] = {
        {"p.geojson", R"({"type": "Feature", "properties": {"nr": "7", "rodzaj": "OSP"},
                          "geometry": {"type": "Point", "coordinates": [20.75, 52.25]}})",
         "7/OSP"},
        {"type.gpx", "<gpx><wpt lat='52' lon='20'><name>7</name><desc>a</desc><type>OSP</type></wpt></gpx>", "7/OSP"},
        {"desc.gpx", "<gpx><wpt lat='52' lon='20'><name>7</name><desc>OSP</desc></wpt></gpx>", "7/OSP"},
        {"none.gpx", "<gpx><wpt lat='52' lon='20'><name>7</name><desc>7</desc></wpt></gpx>", "7/"},
    };
    for (const auto& c : cases) {
        const QString file = folder.filePath(QString::fromLatin1(c.file));
        ASSERT_TRUE(platform::WriteFile(file, c.text));
        EXPECT_TRUE(ImportPointBase(file, [&](const BasePoint& p) {
            EXPECT_EQ(p.number + u'/' + p.code, QString::fromLatin1(c.point)) << c.file;
        }));
    }
}
