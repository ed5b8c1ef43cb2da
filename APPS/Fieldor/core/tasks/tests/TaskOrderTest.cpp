#include "APPS/Fieldor/core/tasks/TaskOrder.h"

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/tasks/AdjustmentTasks.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/tests/JobOfTasks.h"

using namespace fieldor;
using platform::Table;

namespace {

// Four tasks; each has a row and a plot that bear its letter. Task 4 was deleted and has left its row.
struct TaskOrders : JobOfTasks {
    TaskOrder order;
    Table Ms{db, "MASTER"};

    TaskOrders() {
        Run("insert into MASTER (ID, Type, Typ3, F1) values (2, 'a', 1, 0.1), (3, 'b', 2, 0.2), (5, 'c', 3, null),"
            "(6, 'd', null, 1e-9)");
        Run("insert into DETAIL (Master, Nr) values (2, 'a'), (3, 'b'), (4, 'x'), (5, 'c'), (6, 'd'), (6, 'd')");
        Run("insert into AREA (Master, Name) values (2, 'a'), (3, 'b'), (5, 'c'), (6, 'd'), (0, 'y')");
        Ms.Open();
    }
    // The tasks in their order, each with its rows and plots.
    std::string Tasks() {
        return Rows(
            "select ifnull(Type, '-') || ifnull(Typ3, '') || ':' ||"
            "ifnull((select group_concat(Nr, '') from DETAIL where Master = MASTER.ID), '') ||"
            "ifnull((select group_concat(Name, '') from AREA where Master = MASTER.ID), '')"
            "from MASTER order by ID");
    }
};

}  // namespace

TEST_F(TaskOrders, ATaskMovesWithItsRowsAndPlots) {
    const struct {
        const char* name;
        int cut, before;
        std::string tasks;
    } cases[] = {
        {"up", 5, 2, "c3:cc\na1:aa\nb2:bb\nd:ddd"},
        {"down", 2, 6, "b2:bb\nc3:cc\na1:aa\nd:ddd"},
        {"the last one", 6, 3, "a1:aa\nd:ddd\nb2:bb\nc3:cc"},
        {"back to its place", 3, 5, "a1:aa\nb2:bb\nc3:cc\nd:ddd"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        platform::Command command(db);  // taken back at the end
        ASSERT_TRUE(Ms.GoTo(c.cut));
        TaskOrder one;
        one.CutTaskRow(Ms);
        ASSERT_TRUE(Ms.GoTo(c.before));
        one.InsertTaskRow(Ms);
        EXPECT_EQ(Tasks(), c.tasks);
        EXPECT_EQ(Ms.Id(), c.before);
        EXPECT_EQ(Rows("select Nr from DETAIL where Master = 4"), "x");
        EXPECT_EQ(Rows("select Name from AREA where Master = 0"), "y");
        EXPECT_EQ(Rows("select F1 from MASTER where Type = 'd'"), "1e-09");
    }
}

TEST_F(TaskOrders, ATransformationKeepsItsParameters) {
    const char parametersOfEach[] = "select p.Type from MASTER t join MASTER p on p.ID = t.F3 where t.Type = 'TRF'";
    Run("update MASTER set Type = 'TRF', F3 = 5 where ID = 3");
    Run("update MASTER set F3 = 5 where ID = 6");  // a measure
    for (const auto& [cut, before] : {std::pair(5, 2), std::pair(6, 2), std::pair(3, 2), std::pair(2, 6)}) {
        platform::Command command(db);  // taken back at the end
        Ms.GoTo(cut);
        order.CutTaskRow(Ms);
        Ms.GoTo(before);
        order.InsertTaskRow(Ms);
        EXPECT_EQ(Rows(parametersOfEach), "c") << cut;
        EXPECT_EQ(Rows("select F3 from MASTER where Type = 'd'"), "5");
    }

    QTemporaryDir folder;
    CreateJobTables(folder.path());
    Job here(folder.path());
    platform::Database& to = here.Database();
    const auto link = [&] { return ReadRows(to, "MASTER", "ID", 1).at(0)["F3"]; };
    MetObservations met;
    std::map<std::int64_t, std::int64_t> copies{{3, CopyTask(db, 3, to, met)}};
    LinkCopies(db, copies, to);
    EXPECT_EQ(link(), platform::Value());
    copies[5] = CopyTask(db, 5, to, met);
    LinkCopies(db, copies, to);
    EXPECT_EQ(link(), platform::Value(2.0));
}

TEST_F(TaskOrders, WhatWasCutIsInsertedAgainWithoutRows) {
    Run(R"(update MASTER set State = '{"handedOver":{"+PT":{"read":["1"]}}}' where ID = 3)");
    Ms.GoTo(3);
    order.CutTaskRow(Ms);
    Ms.GoTo(6);
    order.InsertTaskRow(Ms);
    order.InsertTaskRow(Ms);
    EXPECT_EQ(Tasks(), "a1:aa\nc3:cc\nb2:\nb2:bb\nd:ddd");
    EXPECT_EQ(Rows("select count(*) from MASTER where State like '%handedOver%'"), "1") << "it has no readings";
}

TEST_F(TaskOrders, WithoutACutTheNewTaskIsEmpty) {
    order.InsertTaskRow(Ms);
    EXPECT_EQ(Tasks(), "-:\na1:aa\nb2:bb\nc3:cc\nd:ddd");
}

TEST_F(TaskOrders, ACutTaskIsNeverLost) {
    const std::string all = Tasks();
    for (const int cut : {3, 5}) {  // the second one takes the place of the first
        Ms.GoTo(cut);
        order.CutTaskRow(Ms);
        EXPECT_EQ(Tasks(), all);
    }
    order.InsertTaskRow(Ms);  // before itself
    EXPECT_EQ(Tasks(), all);
}

TEST_F(TaskOrders, TasksAreCopiedFromAnotherJob) {
    QTemporaryDir folder;
    CreateJobTables(folder.path());
    Job here(folder.path());
    platform::Database& to = here.Database();
    const auto rows = [&](int task) { return ReadRows(to, "DETAIL", "Master", task).size(); };
    MetObservations met;

    const QByteArray ledThrough = R"({"through":["5",1]})";  // this job's point 5
    Run("update MASTER set State = '" + ledThrough + "' where ID = 6");
    Run("update DETAIL set State = '" + ledThrough + "' where Master = 6");
    EXPECT_EQ(CopyTask(db, 6, to, met), 1);
    EXPECT_EQ(rows(1), 2u);
    EXPECT_EQ(ReadRows(to, "AREA", "Master", 1).size(), 1u);
    RowContents copy = ReadRows(to, "MASTER", "ID", 1).at(0);
    EXPECT_EQ(copy["F1"], platform::Value(1e-9));
    EXPECT_EQ(copy["DATA"], platform::Value(QDate::currentDate().toString(Qt::ISODate)));
    for (const RowContents& row : {copy, ReadRows(to, "DETAIL", "Master", 1).at(0)})
        EXPECT_FALSE(StateIn(platform::ToText(row.at("State")), kThrough).isValid());
    EXPECT_EQ(CopyTask(db, 99, to, met), 0);

    // A job has one list of measured sides, and one of directions for each station.
    Run("update MASTER set Type = '+BK' where ID in (2, 3)");
    EXPECT_EQ(CopyTask(db, 2, to, met), 2);
    EXPECT_EQ(CopyTask(db, 3, to, met), 2);
    EXPECT_EQ(rows(2), 2u);
    EXPECT_EQ(ReadRows(to, "MASTER", "ID", 2).at(0)["Typ3"], platform::Value(std::int64_t(2)));
    Run("update MASTER set Type = '+KR' where ID in (2, 3)");
    EXPECT_EQ(CopyTask(db, 2, to, met), 3);
    EXPECT_EQ(CopyTask(db, 3, to, met), 4);

    // The results of an adjustment are those of one run: a job keeps its own.
    Run("update MASTER set Type = '+PT' where ID in (2, 3)");
    Run("update DETAIL set Type = 1 where Master = 2");
    EXPECT_EQ(CopyTask(db, 2, to, met), 5);
    EXPECT_FALSE(met.results);
    EXPECT_EQ(ReadRows(to, "DETAIL", "Master", 5).at(0)["Type"], platform::Value()) << "unknown of another matrix";
    Run("update DETAIL set F1 = 7 where Master = 3");
    EXPECT_EQ(CopyTask(db, 3, to, met), 0);
    EXPECT_EQ(rows(5), 1u);
    EXPECT_NE(ReadRows(to, "DETAIL", "Master", 5).at(0)["F1"], platform::Value(7.0));
    EXPECT_TRUE(met.results);
    EXPECT_EQ(met.others, QStringList());
}
