#include "PLATFORM/data/Table.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QTemporaryDir>

#include "PLATFORM/data/Query.h"
#include "PLATFORM/data/Script.h"
#include "PLATFORM/system/Prompts.h"

namespace platform {
namespace {

constexpr char kTables[] = R"(
create table POINTS (ID integer primary key autoincrement, NrNum int, Nr text(20), H real, unique (NrNum, Nr))
;
create table MASTER (ID integer primary key autoincrement, Type text(3), N1 text(20), F1 real, DATA date)
;
create table DETAIL (ID integer primary key autoincrement, Master int, Nr text(20), F1 real)
;
)";

struct TableTest : testing::Test {
    QTemporaryDir dir;
    Database db{dir.filePath("POINTS.DB")};
    TableTest() { RunScript(db, kTables); }

    QString All(const char* sql) {
        Query rows(db, sql);
        QStringList all;
        for (rows.Open(); !rows.Eof(); rows.Next()) all << rows.Text(u"v");
        return all.join(' ');
    }
    void Add(Table& table, std::initializer_list<std::pair<const char*, Value>> values) {
        table.Append();
        for (auto& [name, value] : values) table[QString::fromUtf8(name)].Set(value);
        table.Post();
    }
    QString Walk(Table& table, const QString& field) {
        QStringList all;
        for (table.First(); !table.Eof(); table.Next()) all << table[field].Text();
        return all.join(' ');
    }
    void Tasks(Table& master) {
        for (const char* type : {"STN", "PPR", "STN", "WCL"}) Add(master, {{"Type", QString(type)}});
    }
};

TEST_F(TableTest, WalksItsRowsBothWays) {
    Table t(db, "MASTER");
    t.Open();
    EXPECT_TRUE(t.Eof() && t.Bof());
    Tasks(t);
    EXPECT_EQ(Walk(t, "ID"), "1 2 3 4");
    EXPECT_EQ(t.Id(), 4);  // the cursor stays on the last row
    QStringList back;
    for (t.Last(); !t.Bof(); t.Prior()) back << t[u"Type"].Text();
    EXPECT_EQ(back.join(' '), "WCL STN PPR STN");
    t.GoToRow(2);
    EXPECT_EQ(t.Id(), 3);
    t.MoveBy(-2);
    EXPECT_EQ(t.Id(), 1);
    EXPECT_EQ(t.Count(), 4);
}

TEST_F(TableTest, FindsARowByItsKeyAndStaysWhereThereIsNone) {
    Table t(db, "MASTER");
    t.Open();
    Tasks(t);
    t.SetRange("Type", QString("STN"));
    EXPECT_EQ(Walk(t, "ID"), "1 3");
    EXPECT_TRUE(t.FindKey({{u"type", QString("STN")}, {u"ID", Value(std::int64_t(1))}}));
    EXPECT_EQ(t.Id(), 1);
    EXPECT_FALSE(t.GoTo(2)) << "another type";
    EXPECT_FALSE(t.FindKey({{u"N1", QString("7")}}));
    EXPECT_EQ(t.Id(), 1);
    t.Next();
    EXPECT_EQ(t.Id(), 3);
    t.ClearRange();
    t.SetFilter([&] { return t[u"ID"].Integer() % 2 == 0; });
    EXPECT_EQ(Walk(t, "ID"), "2 4");
    EXPECT_FALSE(t.GoTo(3));
    EXPECT_EQ(t.Id(), 4);
    Table other(db, "MASTER");
    other.Open();
    other.GoTo(2);
    EXPECT_TRUE(t.GoTo(other));
    EXPECT_EQ(t[u"Type"].Text(), "PPR");
}

TEST_F(TableTest, OrdersNumbersAndTextsThePolishWayAndKeepsAMovedRowCurrent) {
    Table t(db, "POINTS");
    t.SetOrder("NrNum, Nr");
    t.Open();
    int num = 0;
    for (const char* nr : {"Żuk", "ćma", "zez", "Cal", "łan", "lis"}) Add(t, {{"Nr", QString(nr)}, {"NrNum", 0.0}});
    Add(t, {{"Nr", QString("12")}, {"NrNum", 12.0}});
    EXPECT_EQ(Walk(t, "Nr"), "Cal ćma lis łan zez Żuk 12") << num;
    t.First();
    t[u"NrNum"].Set(99);
    t.Post();
    EXPECT_EQ(t[u"Nr"].Text(), "Cal");
    EXPECT_EQ(t.Row(), 6);
    EXPECT_EQ(Walk(t, "Nr"), "ćma lis łan zez Żuk 12 Cal");
}

TEST_F(TableTest, NumbersDifferByLetterCaseAndNoneComesTwice) {
    Table t(db, "POINTS");
    t.Open();
    Add(t, {{"Nr", QString("12a")}, {"NrNum", 12.0}});
    Add(t, {{"Nr", QString("12A")}, {"NrNum", 12.0}});
    try {
        Add(t, {{"Nr", QString("12a")}, {"NrNum", 12.0}});
        FAIL();
    } catch (const DataError& e) {
        EXPECT_EQ(e.Why(), DataError::Reason::Duplicate);
    }
    EXPECT_EQ(t.state(), Table::State::Insert);
    EXPECT_EQ(t[u"Nr"].Text(), "12a");
    t.Cancel();
    EXPECT_EQ(t.Count(), 2);
}

}  // namespace
}  // namespace platform
