#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <map>

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/exchange/points/PointDxf.h"
#include "APPS/Fieldor/exchange/points/PointTables.h"
#include "PLATFORM/testing/Print.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/TextFile.h"

using namespace fieldor;

namespace {

// The entities of a drawing as "TEXT Teksty 20 10 12": type, layer, x, y, and the text, block or height.
QStringList Entities(const QByteArray& dxf) {
    QStringList entities;
    std::map<int, QString> values;
    const QStringList lines = platform::Decode(dxf).split("\r\n");
    for (qsizetype i = lines.indexOf("ENTITIES") + 1; i + 1 < lines.size(); i += 2) {
        const int code = lines[i].toInt();
        if (code == 0 && values.contains(10)) {
            const QString what = values.contains(1) ? values[1] : values.contains(2) ? values[2] : values[30];
            entities << QStringList{values[0], values[8], values[10], values[20], what}.join(' ').remove(".0000");
        }
        if (code == 0) values.clear();
        values[code] = lines[i + 1];
    }
    return entities;
}

struct Drawing : testing::Test {
    TSetup setup;
    Formats formats{setup};
    Drawing() { setup.DecimalSeparator = u','; }
    QStringList Of(const Punkt& point, const DxfSettings& settings, const DxfCodeMap& codes = {}) {
        return Entities(PointsAsDxf({point}, settings, codes, formats));
    }
};

}  // namespace

TEST_F(Drawing, HoldsWhatWasAskedFor) {
    const Punkt tree{"12", 10, 20, 101.5, "DRZEWO"}, bare{"13", 10, 20};
    const DxfCodeMap codes({{"DRZEWO", "A", false}, {"DRZEWO", "Zieleń", true}});
    const DxfSettings all{.withHeights = true, .withCodes = true, .codeAsBlock = true, .textHeight = 2};
    EXPECT_EQ(Of(tree, {}), QStringList({"POINT Punkty 20 10 101.5000", "TEXT Teksty 20 8 12"}));
    EXPECT_EQ(Of(tree, all, codes),
              QStringList({"POINT Punkty 20 10 101.5000", "TEXT Teksty 20 8 12", "TEXT Rzedne 19 12 101,500",
                           "TEXT Kody 20 10 DRZEWO", "INSERT Zieleń 20 10 DRZEWO", "TEXT Rzedne 21 11 101,500"}));
    EXPECT_EQ(Of(bare, {.codeAsBlock = true, .textHeight = 0}, codes), QStringList({"POINT Punkty 20 10 0"}));
    EXPECT_EQ(Of(bare, {.withHeights = true}), QStringList({"POINT Punkty 20 10 0", "TEXT Teksty 20 8 13"}));
    EXPECT_EQ(Of(tree, {.codeAsBlock = true, .textHeight = 0}).last(), "INSERT Punkty 20 10 DRZEWO");
    // A line break would shift all that follows.
    EXPECT_EQ(Of({"1\n2", 1, 2}, {}).last(), "TEXT Teksty 2 -1 1 2");
}

TEST_F(Drawing, NamesItsLayersAsReadersTakeThem) {
    QStringList changed;
    const DxfSettings settings{.points = "Punkty, gr/a|b", .texts = "0", .heights = "0", .codeAsBlock = true};
    const QByteArray dxf = PointsAsDxf({{"120 m^2", 1, 2, 3, "a*b"}}, settings, {}, formats, &changed);
    EXPECT_EQ(changed, QStringList({"Punkty, gr/a|b", "a*b"}));
    EXPECT_EQ(Entities(dxf), QStringList({"POINT Punkty_002C_ gr_002F_a|b 2 1 3", "TEXT 0 2 -1 120 m^ 2",
                                          "INSERT Punkty_002C_ gr_002F_a|b 2 1 a_002A_b"}));
    EXPECT_EQ(dxf.count("\r\nLAYER\r\n"), 3) << "the table and two entries, each once";
    EXPECT_TRUE(dxf.contains("$DWGCODEPAGE\r\n  3\r\nANSI_1250"));
}

TEST(DxfCodeMap, IsReadFromThreeLinesForEachCode) {
    QTemporaryDir dir;
    const QString file = dir.filePath("dxfkod.dat");
    const struct {
        QString text;
        int count;
        const char* error;
    } cases[] = {{"DRZEWO\nZieleń\n1\nSTUDNIA\nWoda\n0\n\n", 2, nullptr},
                 {QString("A\nB\n1\n").repeated(250), 200, nullptr},
                 {"A\nB\n1\nC\nD\nx\n", 0, "Linia 6: "},
                 {"A\nB", 0, "Linia 2: "}};
    EXPECT_EQ(LoadDxfCodeMap(file)->Count(), 0);
    for (const auto& c : cases) {
        ASSERT_TRUE(platform::WriteTextFile(file, c.text));
        const auto codes = LoadDxfCodeMap(file);
        if (codes)
            EXPECT_EQ(codes->Count(), c.count);
        else
            EXPECT_TRUE(c.error && codes.error().Message().startsWith(c.error))
                << codes.error().Message().toStdString();
    }
}

TEST(PointTables, FramesFollowTheLetters) {
    const PointTable table = PrintTableHeader("nkz");
    EXPECT_EQ(table.frame, "+-------------+-------------+-------------+");
    EXPECT_EQ(table.title, "|      Nr     |      Kod    |     SPD     |");
    EXPECT_EQ(table.row, "|%12s |%12s |%12s |");
    EXPECT_EQ(PrintTableHeader("nx", "|%s|%s|").title, "|     N     |     X     |");
    EXPECT_EQ(PrintTableHeader("nx", "%s %s").title, "");
}

TEST(PointTables, SheetsKeepTheOrderOfTheirPoints) {
    // The corner of four sheets of the system 2000.
    const std::vector<Punkt> points = {{"1", 5680001, 8380001},
                                       {"2", 5679999, 8380001},
                                       {"3", 1, 1},
                                       {"4", 5680002, 8380001},
                                       {"5", 5679998, 8380001}};
    QStringList split;
    for (const SheetPoints& sheet : SplitBySheets(7, 500, points)) {
        split << sheet.sheet;
        for (const Punkt& point : sheet.points) split.last() += u' ' + point.Nr;
    }
    ASSERT_EQ(split.size(), 3);
    EXPECT_EQ(split[0], "8.152.06.21.3.3 1 4");
    EXPECT_TRUE(split[1].endsWith(" 2 5"));
    EXPECT_EQ(split[2], " 3");
}
