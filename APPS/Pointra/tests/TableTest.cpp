#include "APPS/Pointra/core/Duplicates.h"
#include "APPS/Pointra/core/Renumbering.h"
#include "APPS/Pointra/testing/Viewer.h"
#include "PLATFORM/testing/ScriptedProgress.h"

using namespace pointra;
using platform::Driver;

TEST_F(Viewer, SortsWholeRowsWithTheirMarks) {
    SetRows({"10;2;;;abcdefgZ", "9;-1;;;abcdefgA", "A1;;;;b", ";10"});
    Select({1});
    Give("MenuItemSort");
    EXPECT_EQ(Rows(), QStringList({";10", "A1;;;;b", "9;-1;;;abcdefgA", "10;2;;;abcdefgZ"}));
    EXPECT_EQ(Selected(), RowNumbers{4});
    EXPECT_EQ(SortedRows(Main().Table(), kColX), (RowNumbers{2, 3, 4, 1}));
    EXPECT_EQ(SortedRows(Main().Table(), kColCode), (RowNumbers{1, 3, 4, 2}));
}

TEST(RowsAsText, HoldsTheTableWhateverStandsInIt) {
    for (const char* number : {"", "1", "St 1", "1;2", "1,2", "#5", "X", "100.25", "\"7\"", "-5"})
        for (const char* separator : {" ", ";"}) {
            std::vector<GridRow> rows{GridRow()};
            RowNumbers all;
            for (const char* code : {"", "dąb", "0.30 dąb", "1.5", "-", "a;b", "100.25 200.50", "\"x\""})
                for (int has = *number ? 0 : 1; has < 8; ++has) {
                    all.push_back(int(rows.size()));
                    rows.push_back({"", number, has & 1 ? "5796218,904" : "", has & 2 ? "7483453.27" : "",
                                    has & 4 ? "118.973" : "", code});
                }
            EXPECT_TRUE(IsReadAs(RowsAsText(rows, all, "NXYHK", separator), rows)) << number << separator;
        }
}

TEST_F(Viewer, RowsTakeEveryOrder) {
    RowNumbers order{1, 2, 3, 4};
    do {
        for (const int count : {4, 2}) {
            SetRows({"1", "2", "3", "4"});
            const RowNumbers kept(order.begin(), order.begin() + count);
            Main().StringGrid1.KeepRows(kept);
            QStringList expected;
            for (const int row : kept) expected << QString::number(row);
            EXPECT_EQ(Rows(), expected);
        }
    } while (std::ranges::next_permutation(order).found);
}

TEST_F(Viewer, SelectsByCriteria) {
    SetRows({"5;1;1;0;OP", "7.5;1;1;;op", "P6", "5;2;2;0;X", "ps.2", "aps1", "705"});
    const struct {
        const char *item, *answer;
        RowNumbers rows;
    } cases[] = {
        {"MenuItemByNumbers", "5-10", {1, 2, 3, 4}}, {"MenuItemByWholeNumbers", "5-10", {1, 4}},
        {"MenuItemByNumbers", "10-5", {}},           {"MenuItemByNumberMask", "PS*", {5}},
        {"MenuItemByNumberMask", "7.5", {2}},        {"MenuItemByNumberMask", "(", {}},
        {"MenuItemByCodeMask", "", {3, 5, 6, 7}},    {"MenuItemByOrdinals", "0-3", {1, 2, 3}},
        {"MenuItemSimilarNrH", nullptr, {4}},        {"MenuItemSimilarH", nullptr, {4}},
        {"MenuItemSimilarXY", nullptr, {2}},         {"MenuItemEverySecond", nullptr, {1, 3, 5, 7}},
    };
    for (const auto& c : cases) {
        Select({});
        if (c.answer) driver.ReplyInput("Wybieranie", c.answer);
        Give(c.item);
        EXPECT_EQ(Selected(), c.rows) << c.item;
    }
    Give("MenuItemModeInvert");
    driver.OnDialog("TCoordSelFrm", [](Driver& d) {
        d.Fill("ValEditXmax", "1,5");
        d.Check("CheckBoxY", false);
        d.Press("OK");
    });
    Give("MenuItemByCoordinates");
    EXPECT_EQ(Selected(), (RowNumbers{2, 3, 5, 7}));
    EXPECT_EQ(Main().Status(), "Kryteria spełniło 2 punktów.");
}

TEST_F(Viewer, ChangesLeaveEmptyCellsEmptyAndAStoppedOneNothing) {
    SetRows({"1;0;0;10", "2;0;30;40", "3;0;10", "4;;;5"});
    Select({1, 3, 4});
    Give("MenuItemFillInterpolated");
    driver.OnDialog("TTranslatePointsFrm", [](Driver& d) { d.Fill("VeY", "100"), d.Press("OK"); });
    Give("MenuItemTranslate");
    driver.OnDialog("TRenumberFrm", [](Driver& d) {
        d.Find<QGroupBox>("ChBRenum").setChecked(true);
        d.Fill("Edit1", "100"), d.Fill("Edit2", "10"), d.Fill("Edit3", "P"), d.Press("OK");
    });
    Give("MenuItemRenumber");
    const QStringList changed{"P100;0;100.00;10", "2;0;30;40", "P110;0;110.00;16.000", "P120;;;5"};
    EXPECT_EQ(Rows(), changed);
    EXPECT_TRUE(Main().TableModified());
    platform::ScriptedProgress user;
    user.StopAfter(2);
    Give("MenuItemSwapXH");
    EXPECT_EQ(Rows(), changed);

    for (const char* number : {"2", "P120", "P100"}) driver.ReplyInput("Obliczanie odległości", number);
    driver.ReplyInput("D=70.000 Suma=70.000", std::nullopt);
    Give("MenuItemDistance");
    EXPECT_EQ(driver.Told().size(), 1);
}

TEST_F(Viewer, AFilledColumnIsOverwrittenOnlyWhenTheUserWantsIt) {
    const QStringList rows{"1;5796218.90;7483453.27;118.970", "Rp;;;5"};
    SetRows(rows);
    Main().StringGrid1.GoTo(kColNr, 1);
    for (const char* item : {"MenuItemFillText", "MenuItemFillSheet", "MenuItemFillTerrain"}) {
        driver.Reply("ma już wartości", platform::Prompts::Answer::No);
        Give(item);
        EXPECT_EQ(Rows(), rows) << item;
    }
    Main().StringGrid1.GoTo(kColX, 1);
    Give("MenuItemFillSheet");
    EXPECT_EQ(Rows(), QStringList({rows[0] + ";7.175.18.20.4.3", rows[1]})) << "no sheet is a coordinate";
    driver.Reply("ma już wartości", platform::Prompts::Answer::No);
    Give("MenuItemChangeCodes");
}

TEST(Renumbering, CutsAndChangesCase) {
    using Cut = Renumbering::Cut;
    EXPECT_EQ((Renumbering{.start = Cut{2}, .end = Cut{2}}.Apply("ABC")), "ABC");
    EXPECT_EQ(Renumbering{.start = Cut{2}}.Apply("ABC"), "C");
    EXPECT_EQ((Renumbering{.end = Cut{{}, "."}}.Apply("12.5.7")), "12.");
    EXPECT_EQ((Renumbering{.start = Cut{{}, "/"}}.Apply("AB/12")), "/12");
    EXPECT_EQ(Renumbering{Renumbering::Case::Swapped}.Apply("Aż1"), "aŻ1");
}

TEST_F(Viewer, FindsAndAveragesDuplicates) {
    SetRows({"5;100;7500000.10", "6", "5;100;7500000.15;8;K", "7", "5;100.03;7500000.10", "6"});
    EXPECT_EQ(IdenticalPoints(Main().Table()), (RowGroups{{2, 6}}));
    EXPECT_EQ(NearPoints(Main().Table(), {0.05}), (RowGroups{{1, 3, 5}}));
    EXPECT_EQ(NearPoints(Main().Table(), {0.05, true}), (RowGroups{{1, 3, 5}})) << "a missing height is not 0";
    EXPECT_EQ(NearPoints(Main().Table(), {0.06, false, true}), (RowGroups{{1, 5}}));
    driver.OnDialog("TCheckPointsFrm",
                    [](Driver& d) { d.Press("RadioButtonAv"), d.Check("CheckBoxShowReport"), d.Press("OK"); });
    driver.OnDialog("TtxtreportF", [](Driver& d) {
        EXPECT_TRUE(d.Find<QPlainTextEdit>("Memo1").toPlainText().contains(
            "l.p.=5: 5 100.03 7500000.10  \nNowy: 5 100.01 7500000.12 8.000 K\n"));
        d.Press("OK");
    });
    Give("MenuItemCheckPoints");
    EXPECT_EQ(Rows(), QStringList({"5;100.01;7500000.12;8.000;K", "6", "7"}));
    EXPECT_EQ(Selected(), (RowNumbers{1, 2}));
    EXPECT_EQ(Main().Status(), "Kryteria spełniło 5 punktów w 2 grupach.");

    SetRows({"5;100;200", "5;900;200", "6;1;1;1", "6;1;1"});
    for (const auto& [answer, rows] :
         {std::pair(platform::Prompts::Answer::No, 4), {platform::Prompts::Answer::Yes, 2}}) {
        driver.OnDialog("TCheckPointsFrm", [](Driver& d) { d.Check("CheckBoxShowReport", false), d.Press("OK"); });
        driver.Reply("leżą dalej niż metr od siebie: 5.", answer);
        Give("MenuItemCheckPoints");
        EXPECT_EQ(Rows().size(), rows);
    }
    SetRows({"5;52.1234567;21", "5;52.2234567;21", "6;52.1234567;21;1", "6;52.1234569;21;1"});
    EXPECT_EQ(FarApart(Main().Table(), SameNumbers(Main().Table())), RowNumbers{1}) << "in degrees";
}
