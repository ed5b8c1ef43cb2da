#include "PLATFORM/data/Command.h"

#include "PLATFORM/data/AsOneCommand.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/data/tests/TestTables.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

namespace platform {
namespace {

struct CommandTest : TestTables {
    Table ms{db, "MASTER"}, dt{db, "DETAIL"};
    CommandTest() {
        ms.Open();
        dt.Open();
        AddTasks(ms, {"A"});
    }
    // As the user left it: a row half typed.
    void TypeRow() {
        ms.Append();
        ms[u"N1"].Set(QString("typed"));
    }
    void ExpectTyped() {
        EXPECT_EQ(ms.state(), Table::State::Insert);
        EXPECT_EQ(ms[u"N1"].Text(), "typed");
        EXPECT_TRUE(ms[u"F1"].IsNull());
    }
};

TEST_F(CommandTest, WhatIsTakenBackIsTypedTextAgain) {
    TypeRow();
    {
        Command command(db);
        ms[u"F1"].Set(7.0);
        ms.Post();
        Add(dt, {{"Nr", QString("1")}});
        ms.First();
        ms.Delete();
        EXPECT_EQ(Values("select N1 v from MASTER union all select Nr from DETAIL"), "typed 1");
    }
    EXPECT_EQ(Values("select Type v from MASTER union all select Nr from DETAIL"), "A");
    ExpectTyped();
    EXPECT_EQ(dt.Count(), 0);
    ms.Post();
    EXPECT_EQ(Values("select coalesce(Type, N1) v from MASTER"), "A typed");
}

TEST_F(CommandTest, AnInnerOneTakesBackItsOwnWorkOnly) {
    Command batch(db);
    AddTasks(ms, {"B"});
    {
        Command task(db);
        AddTasks(ms, {"C"});
        Add(dt, {{"Nr", QString("1")}});
    }
    EXPECT_EQ(ms[u"Type"].Text(), "B");
    {
        Command task(db);
        AddTasks(ms, {"D"});
        task.Commit();
    }
    batch.Commit();
    EXPECT_EQ(Values("select Type v from MASTER union all select Nr from DETAIL"), "A B D");
}

// Three points, then a question over lunch, then "Przerwij".
TEST_F(CommandTest, AQuestionFindsEverythingStoredAndNobodyLockedOut) {
    ScriptedPrompts prompts;
    prompts.Reply("Dalej", Prompts::Answer::Yes);
    Database other(file);
    sqlite3_busy_timeout(other.Handle(), 0);
    TypeRow();
    {
        Command command(db);
        Add(dt, {{"Nr", QString("1")}});
        Command inner(db);
        Add(dt, {{"Nr", QString("2")}});
        dt.Edit();
        dt[u"F1"].Set(5.0);  // not posted
        EXPECT_EQ(Values(other, "select Nr v from DETAIL"), "");
        EXPECT_TRUE(Prompts::The().AskYesNo("Dalej ?"));
        EXPECT_EQ(Values(other, "select Nr v from DETAIL"), "1 2");
        other.Execute("insert into DETAIL (Nr) values ('3')");
        dt.Post();
        Add(dt, {{"Nr", QString("4")}});
    }
    EXPECT_EQ(Values("select Nr || coalesce(F1, '') v from DETAIL"), "1 2 3");
    EXPECT_EQ(Walk(dt, u"Nr"), "1 2 3");
    ExpectTyped();
}

// The header is stored when the question comes. Taken back, it must not turn into a new row, or it would come twice.
TEST_F(CommandTest, ARowStoredBeforeTheQuestionStaysStored) {
    ScriptedPrompts prompts;
    TypeRow();
    {
        Command command(db);
        ms.Post();
        Prompts::The().Tell("Zapisano");
        ms[u"F1"].Set(7.0);
        ms.Post();
    }
    EXPECT_EQ(ms.state(), Table::State::Browse);
    EXPECT_EQ(ms[u"N1"].Text(), "typed");
    ms[u"F1"].Set(8.0);
    ms.Close();
    EXPECT_EQ(Values("select ID || coalesce(N1, '') || coalesce(F1, '') v from MASTER"), "1 2typed8.0");
}

TEST_F(CommandTest, OneThatMustStayWholeRefusesQuestions) {
    ScriptedPrompts prompts;
    {
        Command command(db, Command::Whole);
        AddTasks(ms, {"B"});
        EXPECT_THROW(Prompts::The().Tell("?"), std::logic_error);
    }
    EXPECT_EQ(Values("select Type v from MASTER"), "A");
}

// The window that a command opens works for itself; what the user stored there is not the command's to take back.
TEST_F(CommandTest, AModalWindowStoresForItself) {
    EXPECT_FALSE(Guard([&] {
        AddTasks(ms, {"B"});
        {
            const Recess window;
            EXPECT_TRUE(Guard([&] { AddTasks(ms, {"C"}); }));
        }
        AddTasks(ms, {"D"});
        throw Abort();
    }));
    EXPECT_EQ(Values("select Type v from MASTER"), "A B C");
    EXPECT_EQ(ms[u"Type"].Text(), "C");
}

TEST_F(CommandTest, FailuresOfPressedButtonsAreTheirCallersExceptInModalWindows) {
    ScriptedPrompts prompts;
    const auto fail = [](const char* why) { Guard([why] { throw std::runtime_error(why); }); };
    EXPECT_FALSE(Guard([&] {
        AsOneCommand([&] {
            {
                const Recess window;
                fail("window");
            }
            AddTasks(ms, {"B"});
            fail("first");
            fail("second");
        });
    }));
    EXPECT_EQ(prompts.Told(), QStringList({"window", "first"}));
    EXPECT_EQ(Values("select Type v from MASTER"), "A");
}

TEST_F(CommandTest, AJobThatACommandClosesKeepsWhatWasPosted) {
    auto closing = std::make_unique<Database>(file);
    auto rows = std::make_unique<Table>(*closing, "DETAIL");
    rows->Open();
    EXPECT_FALSE(Guard([&] {
        Add(*rows, {{"Nr", QString("1")}});
        rows.reset();
        closing.reset();
        throw Abort();
    }));
    EXPECT_EQ(Values("select Nr v from DETAIL"), "1");
}

// On a full disk the engine takes back the whole transaction by itself. The outer command must not claim to have stored
// its part, nor go on without one.
TEST_F(CommandTest, AFullDiskLosesTheCommandAndNothingElse) {
    db.Execute("pragma max_page_count=" +
               QByteArray::fromStdString(Values("select page_count v from pragma_page_count")));
    TypeRow();
    {
        Command batch(db);
        Add(dt, {{"Nr", QString("1")}});
        try {
            Command task(db);
            for (;;) Add(dt, {{"Nr", QString("12345678901234567890")}});
        } catch (const DataError& e) {
            EXPECT_EQ(e.Why(), DataError::Reason::Full) << e.what();
        }
        EXPECT_THROW(Add(dt, {{"Nr", QString("2")}}), DataError);
        EXPECT_THROW(batch.Commit(), DataError);
    }
    EXPECT_EQ(Values("select Type v from MASTER union all select Nr from DETAIL"), "A");
    ExpectTyped();
    db.Execute("pragma max_page_count=1000000");
    ms.Post();
    EXPECT_EQ(Values("select coalesce(Type, N1) v from MASTER"), "A typed");
}

}  // namespace
}  // namespace platform
