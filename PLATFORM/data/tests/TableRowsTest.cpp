#include "PLATFORM/data/FieldFilter.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/data/tests/TestTables.h"
#include "PLATFORM/system/Abort.h"

namespace platform {
namespace {

using TableRowsTest = TestTables;

TEST_F(TableRowsTest, WalksBothWaysAndStaysOnTheOutermostRow) {
    Table t(db, "MASTER");
    t.Open();
    EXPECT_TRUE(t.Eof() && t.Bof());
    AddTasks(t, {"STN", "PPR", "STN", "WCL"});
    EXPECT_EQ(Walk(t, u"ID"), "1 2 3 4");
    EXPECT_EQ(t.Id(), 4);
    QStringList back;
    for (t.Last(); !t.Bof(); t.Prior()) back << t[u"Type"].Text();
    EXPECT_EQ(back.join(' '), "WCL STN PPR STN");
    t.GoToRow(2);
    EXPECT_EQ(t.Id(), 3);
    t.MoveBy(-2);
    EXPECT_EQ(t.Id(), 1);
}

TEST_F(TableRowsTest, FindsOnlyRowsItShowsAndOtherwiseStays) {
    Table t(db, "MASTER"), even(db, "MASTER"), other(db, "MASTER");
    t.Open();
    AddTasks(t, {"STN", "PPR", "STN", "WCL"});
    t.SetRange("Type", QString("STN"));
    EXPECT_EQ(Walk(t, u"ID"), "1 3");
    EXPECT_TRUE(t.FindKey({{u"type", QString("STN")}, {u"ID", Value(std::int64_t(1))}}));
    EXPECT_FALSE(t.GoTo(2));
    EXPECT_FALSE(t.FindKey({{u"N1", QString("7")}}));
    EXPECT_EQ(t.Id(), 1);
    t.Next();
    EXPECT_EQ(t.Id(), 3);

    even.Open();
    even.SetFilter([&] { return even[u"ID"].Integer() % 2 == 0; });
    EXPECT_EQ(Walk(even, u"ID"), "2 4");
    EXPECT_FALSE(even.GoTo(3));
    other.Open();
    other.GoTo(2);
    EXPECT_TRUE(even.GoTo(other));
    EXPECT_EQ(even[u"Type"].Text(), "PPR");
}

TEST_F(TableRowsTest, TextsStandInPolishOrderAndAMovedRowStaysCurrent) {
    Table t(db, "POINTS");
    t.SetOrder("NrNum, Nr");
    t.Open();
    for (const char* nr : {"Żuk", "ćma", "zez", "Cal", "łan", "lis"}) Add(t, {{"Nr", QString(nr)}, {"NrNum", 0.0}});
    EXPECT_EQ(Walk(t, u"Nr"), "Cal ćma lis łan zez Żuk");
    t.First();
    t[u"NrNum"].Set(99);
    t.Post();
    EXPECT_EQ(t[u"Nr"].Text(), "Cal");
    EXPECT_EQ(t.Row(), 5);
    EXPECT_EQ(Walk(t, u"Nr"), "ćma lis łan zez Żuk Cal");
}

TEST_F(TableRowsTest, AFilterOverManyRowsKeepsTheirOrder) {
    Table t(db, "POINTS");
    for (const char* column : {"NrNum", "Nr", "H"}) t.Stored(column);
    t.Calculated("Twice");
    t.CalcFields = [&] { t[u"Twice"].Set(2 * t[u"H"].Number().value_or(0)); };
    t.SetOrder("NrNum, Nr");
    t.Open();
    const std::tuple<double, const char*, double> rows[] = {
        {2, "2B", 1}, {1, "1b", 1}, {2, "2a", 1}, {1, "1C", 0}, {1, "1A", 1}};
    for (const auto& [key, nr, h] : rows) Add(t, {{"NrNum", key}, {"Nr", QString(nr)}, {"H", h}});
    db.Execute(
        "with recursive n(i) as (select 3 union all select i + 1 from n where i < 2000) "
        "insert into POINTS (NrNum, Nr) select i, i from n");
    for (const QString field : {"H", "Twice"}) {
        t.SetFilter(FieldFilter{{field}, [&t, field] { return t[field].Number() > 0; }});
        EXPECT_EQ(Walk(t, u"Nr"), "1A 1b 2a 2B") << field.toStdString();
    }
}

// The usual pattern of a command: for each row something is stored, added or removed, here and through other cursors.
TEST_F(TableRowsTest, AWalkMeetsEachRowOnceWhateverHappensOnItsWay) {
    Table t(db, "POINTS"), other(db, "POINTS");
    t.SetOrder("NrNum");
    t.Open();
    other.Open();
    for (int i = 1; i <= 9; ++i) Add(t, {{"NrNum", double(i)}, {"Nr", QString::number(i)}});
    std::string met;
    for (t.First(); !t.Eof();) {
        const auto nr = t[u"Nr"].Text();
        met += nr.toStdString();
        if (nr == "2" && other.GoTo(3)) other.Delete();
        if (nr == "4") Add(other, {{"NrNum", 0.0}, {"Nr", QString("0")}});
        if (nr == "5") {
            t[u"NrNum"].Set(7.5);  // it stands behind 7 from now on
            t.Post();
        }
        if (nr == "6" || nr == "9")
            t.Delete();
        else
            t.Next();
    }
    EXPECT_EQ(met, "12456789");
    EXPECT_EQ(Walk(t, u"Nr"), "0 1 2 4 7 5 8");
}

// Changed rows leave the filter or come back, and a command still meets all those with which it began.
TEST_F(TableRowsTest, AFilterLooksAgainAtWhatWasChanged) {
    Table t(db, "POINTS"), other(db, "POINTS");
    t.SetOrder("NrNum");
    t.Open();
    other.Open();
    for (int i = 1; i <= 6; ++i) Add(t, {{"NrNum", double(i)}, {"Nr", QString::number(i)}, {"H", double(i)}});
    int looks = 0;
    t.SetFilter([&] { return ++looks, t[u"H"].Number() > 2; });
    EXPECT_EQ(Walk(t, u"Nr"), "3 4 5 6");
    {
        Command command(db);
        std::string met;
        for (t.First(); !t.Eof(); t.Next()) {
            met += t[u"Nr"].Text().toStdString();
            if (t[u"Nr"].Text() == u"5") continue;
            t[u"H"].Set(0);
            t.Post();
        }
        EXPECT_EQ(met, "3456");
        command.Commit();
    }
    EXPECT_EQ(Walk(t, u"Nr"), "5");
    looks = 0;
    other.GoTo(5);
    other[u"H"].Set(7);
    other.Post();
    EXPECT_EQ(t.Count(), 1);
    EXPECT_EQ(looks, 1);
    other.GoTo(2);
    other[u"H"].Set(7);
    other.Post();
    EXPECT_EQ(Walk(t, u"Nr"), "2 5");
}

TEST_F(TableRowsTest, RowsFollowTheirMasterAndNewOnesInheritIt) {
    Table ms(db, "MASTER"), dt(db, "DETAIL");
    dt.SetMaster(ms, "Master");
    db.Execute("insert into DETAIL (Master, Nr) values (0, 'of nobody')");
    ms.Open();
    dt.Open();
    ms.Append();
    EXPECT_EQ(dt.Count(), 0);
    Add(dt, {{"Nr", QString("7")}});  // posts the new task first
    dt.Append();
    dt[u"Nr"].Set(QString("8"));
    AddTasks(ms, {"PPR"});  // leaving the task posts its row
    EXPECT_EQ(dt.Count(), 0);
    EXPECT_TRUE(dt.Eof());
    Add(dt, {{"Nr", QString("9")}});
    ms.Prior();
    EXPECT_EQ(Walk(dt, u"Nr"), "7 8");
    EXPECT_EQ(Values("select Master || ':' || Nr v from DETAIL"), "0:of nobody 1:7 1:8 2:9");
}

// What is typed next goes there.
TEST_F(TableRowsTest, WhoeverStoodInARowOrANewOneStandsThereAgainAfterAWalk) {
    Table ms(db, "MASTER"), dt(db, "DETAIL");
    dt.SetMaster(ms, "Master");
    ms.Open();
    dt.Open();
    AddTasks(ms, {"A", "B"});
    for (const char* nr : {"1", "2", "3"}) Add(dt, {{"Nr", QString(nr)}});
    const struct {
        const char* name;
        std::function<void()> walk;
    } walks[] = {
        {"over its rows", [&] { Walk(dt, u"Nr"); }},
        {"over the tasks", [&] { Walk(ms, u"Type"); }},
        {"to the first task, which has none", [&] { ms.First(); }},
        {"adding one",
         [&] {
             Add(dt, {{"Nr", QString("4")}});
         }},
        {"nowhere", [] {}},
    };
    for (const auto& [name, walk] : walks)
        for (const bool isNew : {false, true}) {
            SCOPED_TRACE(name);
            dt.GoToRow(1);
            if (isNew) dt.Append();
            {
                const KeptRow here(ms);
                walk();
            }
            EXPECT_EQ(ms.Id(), 2);
            EXPECT_EQ(dt.Id(), isNew ? 0 : 2);
        }
    EXPECT_FALSE(dt.GoTo(99));
    ms.Refresh();
    EXPECT_EQ(dt.Id(), 0);
    Guard([&] {
        const KeptRow here(dt);
        Add(dt, {{"Nr", QString("5")}});
        const Recess question;
        throw Abort();
    });
    EXPECT_EQ(dt.Id(), 0);
    for (dt.Last(); dt.Count() > 0;) dt.Delete();
    {
        const KeptRow here(dt);
        Add(dt, {{"Nr", QString("6")}});
    }
    EXPECT_EQ(dt.Id(), 0);
    {
        const KeptRow here(dt);
        for (ms.Last(); ms.Count() > 0;) ms.Delete();
    }
    EXPECT_EQ(Values("select count(*) v from MASTER"), "0");
}

TEST_F(TableRowsTest, AGridSeesOtherRowsWithoutMovingAndTheNewOneAmongThem) {
    Table t(db, "MASTER");
    for (const char* column : {"ID", "Type", "F1"}) t.Stored(column);
    t.Calculated("Twice");
    t.CalcFields = [&] { t[u"Twice"].Set(2.0 * t[u"ID"].Integer()); };
    t.Open();
    AddTasks(t, {"A", "B", "C"});
    t.GoToRow(1);
    t.Edit();
    t[u"Type"].Set(QString("X"));
    std::string seen;
    for (int row = 0; row < 3; ++row)
        t.Peek(row, [&] { seen += (t[u"Type"].Text() + t[u"Twice"].Text() + ' ').toStdString(); });
    EXPECT_EQ(seen, "A2 X4 C6 ");
    EXPECT_EQ(t.state(), Table::State::Edit);
    EXPECT_EQ(t[u"Type"].Text(), "X");
    t.Insert();
    EXPECT_EQ(t.Row(), 1);
    EXPECT_EQ(t.IdAt(0), 1);
    EXPECT_EQ(t.IdAt(1), 0);
    EXPECT_EQ(t.IdAt(2), 2);
    EXPECT_EQ(t.RowOf(3), 3);
    t.Cancel();
    EXPECT_EQ(t.Id(), 2);

    t.Append();
    t.Peek(0, [&] { seen = std::to_string(t.IdAt(t.Count() - 1)) + t[u"Type"].Text().toStdString(); });
    EXPECT_EQ(seen, "3A");
    EXPECT_EQ(t.Row(), 3);
}

}  // namespace
}  // namespace platform
