#include "APPS/Fieldor/core/tasks/TaskNumbers.h"

#include "APPS/Fieldor/core/tasks/tests/JobOfTasks.h"

using namespace fieldor;

namespace {

struct TaskNumbers : JobOfTasks {
    TaskNumbers() {
        Run("insert into MASTER (ID, Type, N1, N2, N3, N4, Nr1, Nr2) values (1, 'WCL', '1', '2', '12', '1a', '3,gr,1', "
            "'1'),"
            "(2, 'TAH', '1', '2', null, null, '2', null), (3, 'PL1', '1', null, null, null, null, null),"
            "(4, 'PPO', '4', null, null, null, '5', '1'), (5, 'NWT', '1', null, null, null, null, null)");
        Run("insert into DETAIL (Master, Nr, Nr1, Nr2) values (2, '3,gr,1', 'x', null), (2, '33', null, null),"
            "(5, null, '2', '1')");
        Run("insert into AREA (Master, Str) values (3, '1 2, -3,,12'), (3, '***** 1'), (3, '7,-9')");
    }
};

}  // namespace

TEST_F(TaskNumbers, AllChangeAtOnceAndNothingElseDoes) {
    // 1, 2 and 3 change places.
    EXPECT_EQ(RenumberInTasks(db, {{"1", "2"}, {"2", "3"}, {"3", "1"}}), 12);
    EXPECT_EQ(Rows("select N1, N2, N3, N4, Nr1, Nr2 from MASTER"),
              "2 3 12 1a 1,gr,1 1\n"  // Nr2 is no point here
              "2 3 - - 2 -\n"         // Nr1: a target height
              "1 - - - - -\n"         // N1: the number of a plot
              "4 - - - 5 2\n"         // Nr2: the second result
              "2 - - - - -");
    EXPECT_EQ(Rows("select Nr, Nr1, Nr2 from DETAIL"), "1,gr,1 x -\n33 - -\n- 3 1");  // the last: a comment
    EXPECT_EQ(Rows("select Str from AREA"), "2,3,1,12\n***** 1\n7,-9");
}

// A line led through point 8 would go through the one that is called 8 now.
TEST_F(TaskNumbers, ThatATaskKeepsBesideItsColumnsChangeToo) {
    Run(R"(update MASTER set State = '{"setup":"8","through":{"0":[8,"7","8,gr","8"]}}' where ID = 1)");
    Run(R"(update MASTER set State = '{"neighbours":["7",""]}' where ID = 2)");
    Run(R"(update DETAIL set State = '{"through":["8",8]}' where ID = 1)");
    EXPECT_TRUE(PktNrUsedInTasks(db, {2})("8"));
    RenumberInTasks(db, {{"7", "8"}, {"8", "9"}});
    EXPECT_EQ(Rows("select State from MASTER where ID < 3 union all select State from DETAIL where ID = 1"),
              R"({"setup":"8","through":{"0":[8,"8","9,gr","9"]}})"
              "\n"
              R"({"neighbours":["8",""]})"
              "\n"
              R"({"through":["9",8]})");
}

TEST(Outlines, NameTheSamePointsAfterwards) {
    const struct {
        const char* name;
        QString list;
        NewNumbers numbers;
        QString renumbered;
        int count;
    } cases[] = {
        {"the end of a range", "1 -3", {{"3", "30"}}, "1,2,30", 1},
        {"its beginning", "1,-3,7", {{"1", "10"}}, "10,2,3,7", 1},
        {"a point inside it", "5,-1", {{"3", "x"}}, "5,4,x,2,1", 1},
        {"all of it, in step", "1,-3", {{"1", "P11"}, {"2", "P12"}, {"3", "P13"}}, "P11,-P13", 3},
        {"all of it, no longer countable", "1,-2", {{"1", "1a"}, {"2", "2a"}}, "1a,2a", 2},
        {"another point", "1,-3 7", {{"7", "8"}}, "1,-3,8", 1},
        {"none of it", "1 -3", {{"4", "5"}}, "1 -3", 0},
        {"a range that never was one", "1a,-3b", {{"3b", "4b"}}, "1a,-4b", 1},
        {"behind an empty place", "1,2,,3", {{"3", "4"}}, "1,2,4", 1},
    };
    for (auto c : cases) {
        EXPECT_EQ(RenumberInPointList(c.list, c.numbers), c.count) << c.name;
        EXPECT_EQ(c.list.toStdString(), c.renumbered.toStdString()) << c.name;
    }
    QString list = "1,2";
    EXPECT_THROW(RenumberInPointList(list, {{"2", "-5"}}), platform::DataError);
}

TEST_F(TaskNumbers, ALongOutlineIsNeverCut) {
    const QByteArray point = "punkt0123456789,", outline = point.repeated(100) + "1";
    Run("update AREA set Str = '" + outline + "' where ID = 1");
    RenumberInTasks(db, {{"1", "1000"}});
    EXPECT_EQ(Rows("select Str from AREA where ID = 1"), (outline + "000").toStdString());
}

TEST_F(TaskNumbers, KnowsWhichPointsAreUsed) {
    const PktNrUsedInTasks used(db);
    for (const char* nr : {"1", "2", "3", "4", "5", "7", "8", "9", "12", "1a", "33"}) EXPECT_TRUE(used(nr)) << nr;
    for (const char* nr : {"gr", "x", "6", "-3", ""}) EXPECT_FALSE(used(nr)) << nr;
}
