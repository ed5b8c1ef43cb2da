#include "PLATFORM/data/Query.h"

#include "PLATFORM/data/tests/TestTables.h"

namespace platform {
namespace {

using QueryTest = TestTables;

TEST_F(QueryTest, ValuesAreBoundNeverPartOfTheStatement) {
    Table ms(db, "MASTER");
    ms.Open();
    Add(ms, {{"Type", QString("STN")}, {"N1", QString("1' or '1'='1")}});
    AddTasks(ms, {"PPR"});
    Query same(db, "select ID from MASTER where N1 = :N1");
    same.Bind("N1", QString("' or 1=1 --")).Open();
    EXPECT_TRUE(same.Eof());
    ms.First();
    same.Bind("N1", ms[u"N1"].Get()).Open();
    EXPECT_EQ(same.Count(), 1);
    EXPECT_EQ(same.Integer(u"id"), 1);

    EXPECT_EQ(Query(db, "update MASTER set N1 = null where Type = :Type").Bind("Type", QString("STN")).Execute(), 1);
    EXPECT_TRUE(ms[u"N1"].IsNull());  // the open table shows it
}

// The rows of all stations in one list, edited at will; the job hears of it when the caller stores them.
TEST_F(QueryTest, AJoinBecomesATableThatTheJobDoesNotFeel) {
    Table ms(db, "MASTER"), dt(db, "DETAIL");
    dt.SetMaster(ms, "Master");
    ms.Open();
    dt.Open();
    for (const char* station : {"100", "200"}) {
        Add(ms, {{"N1", QString(station)}});
        for (const char* nr : {"1", "2"}) Add(dt, {{"Nr", QString(nr)}, {"F1", 0.5}});
    }
    Command command(db);
    auto journal = Query(db,
                         "select M.N1, D.ID as Row, D.Nr, D.F1 from MASTER M join DETAIL D on D.Master = M.ID "
                         "order by M.ID, D.ID")
                       .ToTable();
    journal->Open();
    EXPECT_EQ(Walk(*journal, u"N1"), "100 100 200 200");
    journal->GoToRow(1);
    journal->Delete();
    EXPECT_THROW((*journal)[u"Nr"].Set(QString("123456789012345678901")), DataError);
    (*journal)[u"Nr"].Set(QString("12345678901234567890"));
    journal->Post();
    EXPECT_EQ(Walk(*journal, u"Nr"), "1 12345678901234567890 2");
    EXPECT_EQ((*journal)[u"F1"].type(), Field::Type::Number);
    EXPECT_EQ(Values("select Nr v from DETAIL order by ID"), "1 2 1 2");
}

TEST_F(QueryTest, AScriptStopsAtTheStatementThatFails) {
    EXPECT_THROW(
        RunScript(db, "insert into DETAIL (Nr)\nvalues ('a;b')\n;\r\nnonsense\n;\ninsert into DETAIL (Nr) values (3)"),
        DataError);
    EXPECT_EQ(Values("select Nr v from DETAIL"), "a;b");
    RunScript(db, "delete from DETAIL\n;\ninsert into DETAIL (Nr) values ('last')");
    EXPECT_EQ(Values("select Nr v from DETAIL"), "last");
}

}  // namespace
}  // namespace platform
