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
        Run("insert into AREA (Master, Str) values (3, '1 2, -3,,12'), (3, '***** 1'), (3, '7,8')");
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
    EXPECT_EQ(Rows("select Str from AREA"), "2,3,-1,12\n***** 1\n7,8");
}

TEST_F(TaskNumbers, ALongOutlineIsNeverCut) {
    const QByteArray point = "punkt0123456789,", outline = point.repeated(100) + "1";
    Run("update AREA set Str = '" + outline + "' where ID = 1");
    RenumberInTasks(db, {{"1", "1000"}});
    EXPECT_EQ(Rows("select Str from AREA where ID = 1"), (outline + "000").toStdString());
}

TEST_F(TaskNumbers, KnowsWhichPointsAreUsed) {
    const PktNrUsedInTasks used(db);
    for (const char* nr : {"1", "2", "3", "4", "5", "7", "8", "12", "1a", "33"}) EXPECT_TRUE(used(nr)) << nr;
    for (const char* nr : {"gr", "x", "6", "-3", ""}) EXPECT_FALSE(used(nr)) << nr;
}
