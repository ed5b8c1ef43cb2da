#include <QCoreApplication>

#include "PLATFORM/data/Guard.h"
#include "PLATFORM/data/tests/TestTables.h"
#include "PLATFORM/system/Abort.h"

namespace platform {
namespace {

using TableEditTest = TestTables;

TEST_F(TableEditTest, OnlyWhatWasChangedIsWritten) {
    Table window(db, "MASTER"), main(db, "MASTER");
    window.Open();
    main.Open();
    AddTasks(window, {"STN"});
    window.Edit();
    window[u"N1"].Set(QString("100"));
    main.GoTo(window.Id());
    main[u"DATA"].Set(QDate(2024, 5, 31));
    main.Post();
    window.Post();
    EXPECT_EQ(Values("select N1 || ' ' || DATA v from MASTER"), "100 2024-05-31");
    EXPECT_EQ(main[u"N1"].Text(), "100");
    EXPECT_EQ(window[u"DATA"].Text(), "2024-05-31");
}

TEST_F(TableEditTest, AnUntouchedNewRowIsDroppedATouchedOneIsNot) {
    Table t(db, "MASTER");
    t.NewRecord = [&] { t[u"Type"].Set(QString("STN")); };
    t.Open();
    t.Append();
    t.First();
    t.Append();
    t.Close();
    EXPECT_EQ(Values("select count(*) v from MASTER"), "0");
    t.Open();
    t.Append();
    t[u"N1"].Set(QString("1"));
    t.Close();
    EXPECT_EQ(Values("select ID || Type || N1 v from MASTER"), "1STN1");
}

TEST_F(TableEditTest, NumbersDifferByLetterCaseAndNoneComesTwice) {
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
    EXPECT_EQ(t[u"Nr"].Text(), "12a");  // the user may correct it
    t[u"Nr"].Set(QString("12b"));
    t.Post();
    EXPECT_EQ(Walk(t, u"Nr"), "12a 12A 12b");
}

TEST_F(TableEditTest, ChangesOfARowThatIsGoneAreNotLostSilently) {
    Table t(db, "MASTER"), other(db, "MASTER");
    t.Open();
    other.Open();
    AddTasks(t, {"STN"});
    t.Edit();
    t[u"N1"].Set(QString("100"));
    other.Delete();
    EXPECT_THROW(t.Post(), DataError);
    EXPECT_EQ(t[u"N1"].Text(), "100");
}

TEST_F(TableEditTest, EventsComeInOrderAndAnAbortStopsThePost) {
    Table t(db, "MASTER");
    std::string log;
    const auto note = [&](const char* event) { return [&log, event] { (log += event) += ' '; }; };
    t.BeforeInsert = note("BeforeInsert");
    t.NewRecord = note("NewRecord");
    t.BeforeEdit = note("BeforeEdit");
    t.AfterEdit = note("AfterEdit");
    t.BeforePost = note("BeforePost");
    t.AfterPost = note("AfterPost");
    t.BeforeDelete = note("BeforeDelete");
    t.AfterDelete = note("AfterDelete");
    t.Open();
    AddTasks(t, {"STN"});
    t[u"N1"].Set(QString("1"));
    t.Post();
    t.Delete();
    EXPECT_EQ(log,
              "BeforeInsert NewRecord BeforePost AfterPost "
              "BeforeEdit AfterEdit BeforePost AfterPost BeforeDelete AfterDelete ");

    t.BeforePost = [] { throw Abort(); };
    t.Append();
    t[u"N1"].Set(QString("2"));
    EXPECT_THROW(t.Post(), Abort);
    EXPECT_EQ(t.state(), Table::State::Insert);
    EXPECT_EQ(t[u"N1"].Text(), "2");
    EXPECT_EQ(Values("select count(*) v from MASTER"), "0");
}

// What AfterPost stores elsewhere belongs to the post: both, or neither.
TEST_F(TableEditTest, AFailureAfterThePostTakesItBackAndKeepsWhatWasTyped) {
    Table t(db, "MASTER"), rows(db, "DETAIL");
    t.Open();
    rows.Open();
    t.AfterPost = [&] {
        Add(rows, {{"Nr", QString("1")}});
        throw std::runtime_error("no");
    };
    t.Append();
    t[u"N1"].Set(QString("2"));
    EXPECT_THROW(t.Post(), std::runtime_error);
    EXPECT_EQ(Values("select ID v from MASTER union all select ID from DETAIL"), "");
    EXPECT_EQ(t[u"N1"].Text(), "2");
    EXPECT_TRUE(t.Modified());
}

TEST_F(TableEditTest, FieldsCheckAndTellAndMayBeMissingInTheFile) {
    Table t(db, "MASTER");
    for (const char* column : {"N1", "X1", "F1", "DATA", "Typ3"}) t.Stored(column);
    t.Open();
    t.Append();
    Field& n1 = t[u"n1"];
    n1.OnValidate = [&](Field& f) {
        if (f.Text() == "bad") throw DataError(QString("bad"));
        t[u"X1"].Set(f.IsNull() ? std::optional<double>() : 5.0);
    };
    n1.Set(QString("12345678901234567890"));
    for (const char* refused : {"bad", "123456789012345678901"}) {
        EXPECT_THROW(n1.Set(QString(refused)), DataError);
        EXPECT_EQ(n1.Text(), "12345678901234567890");
    }
    EXPECT_EQ(t[u"X1"].Number(), 5);
    n1.Clear();
    EXPECT_TRUE(t[u"X1"].IsNull());

    t[u"F1"].DisplayFormat = "0.00";
    t[u"F1"].SetDisplayText("12,5");
    EXPECT_EQ(t[u"F1"].DisplayText(), "12.50");
    EXPECT_THROW(t[u"F1"].SetDisplayText("12x"), DataError);
    t[u"DATA"].SetDisplayText("31.5.2024");
    t[u"Typ3"].Set(1);  // the file has no such column
    EXPECT_TRUE(t[u"Typ3"].IsNull());
    EXPECT_FALSE(t[u"Typ3"].Visible);
    t.Post();
    EXPECT_EQ(Values("select F1 || ' ' || DATA v from MASTER"), "12.5 2024-05-31");
}

TEST_F(TableEditTest, CalculationsShowAtOnceAndStoreOnlyWithTheNextPost) {
    Table t(db, "MASTER");
    for (const char* column : {"N1", "F1"}) t.Stored(column);
    t.Calculated("X1");  // bears the name of a stored column
    int computed = 0, told = 0;
    t[u"F1"].OnChange = [&](Field&) { ++told; };
    t.CalcFields = [&] {
        ++computed;
        t[u"X1"].Set(t[u"N1"].Number());
        t[u"F1"].Set(10 * t[u"N1"].Number().value_or(0));
    };
    t.Open();
    Add(t, {{"N1", QString("1")}});
    EXPECT_EQ(t[u"X1"].Number(), 1);
    EXPECT_EQ(Values("select F1 || ' ' || count(X1) v from MASTER"), "10.0 0");
    db.Execute("update MASTER set N1 = '2'");
    computed = 0;
    EXPECT_EQ(t[u"X1"].Number(), 2);
    EXPECT_EQ(t[u"F1"].Number(), 20);
    EXPECT_EQ(computed, 1);
    EXPECT_EQ(t.state(), Table::State::Browse);
    EXPECT_EQ(Values("select F1 v from MASTER"), "10");
    t[u"N1"].Set(QString("3"));
    EXPECT_EQ(t[u"X1"].Number(), 3);
    t.Post();
    EXPECT_EQ(Values("select F1 v from MASTER"), "30");
    EXPECT_EQ(told, 0);
}

TEST_F(TableEditTest, WhatAnotherWindowStoresStandsBesideWhatIsTyped) {
    Table t(db, "MASTER"), other(db, "MASTER");
    t.Open();
    other.Open();
    AddTasks(t, {"A"});
    t[u"N1"].Set(QString("1"));
    other[u"F1"].Set(2.5);
    other.Post();
    EXPECT_EQ(t[u"F1"].Number(), 2.5);
    t.Post();
    EXPECT_EQ(Values("select Type || N1 || F1 v from MASTER"), "A12.5");
}

TEST_F(TableEditTest, WatchersHearOncePerEventAndMayGoFirst) {
    struct Control : Table::Watcher {
        int heard = 0;
        void Changed() override { ++heard; }
    };
    auto t = std::make_unique<Table>(db, "MASTER");
    Table other(db, "MASTER");
    t->Open();
    other.Open();
    Control stays;
    stays.Watch(*t);
    {
        Control goes;
        goes.Watch(*t);
    }
    AddTasks(other, {"A", "B", "C"});  // another window writes
    QCoreApplication::processEvents();
    EXPECT_EQ(stays.heard, 1);
    {
        const ControlsDisabled still(*t);
        AddTasks(*t, {"D"});
        QCoreApplication::processEvents();
        EXPECT_EQ(stays.heard, 1);
    }
    QCoreApplication::processEvents();
    EXPECT_EQ(stays.heard, 2);
    t.reset();
    EXPECT_EQ(stays.Watched, nullptr);
}

}  // namespace
}  // namespace platform
