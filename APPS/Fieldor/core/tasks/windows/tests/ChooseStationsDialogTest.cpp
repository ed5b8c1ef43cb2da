#include "APPS/Fieldor/core/tasks/windows/ChooseStationsDialog.h"

#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "PLATFORM/data/Query.h"

using namespace fieldor;
using namespace Qt::StringLiterals;
using platform::Driver;

namespace {

struct WyborSt : TaskFixture {
    TDlgWyborSt& dialog = session.The<TDlgWyborSt>();

    WyborSt() {
        Run("insert into MASTER (ID, Type, N1) values (2, 'STN', 'a'), (5, 'STN', 'b'), (6, 'STN', 'c'), (7, 'STN', "
            "'d'), (8, 'PLG', 'e'), (1234, 'STN', 'f')");
    }
    void Run(const QByteArray& sql) { platform::Query(session.Database(), sql).Execute(); }
    // What a caller gets from a showing in which `work` is done.
    std::vector<std::int64_t> Choose(std::function<void(Driver&)> work) {
        driver.OnDialog(u"TDlgWyborSt"_s, std::move(work));
        dialog.ShowModal();
        std::vector<std::int64_t> ids;
        for (int i = 0; i < dialog.GetSelectedCnt(); ++i) ids.push_back(dialog.GetSelected(i));
        return ids;
    }
    void Mark(const QString& list, std::initializer_list<int> rows) {
        auto& box = driver.Find<QAbstractItemView>(list);
        for (int row : rows) box.selectionModel()->select(box.model()->index(row, 0), QItemSelectionModel::Select);
    }
};
using Ids = std::vector<std::int64_t>;

}  // namespace

TEST_F(WyborSt, RangesComeInTheOrderInWhichTheyAreTyped) {
    driver.ReplyInput("Podaj przedział ID", u"5-7,2"_s);
    EXPECT_EQ(Choose([](Driver& d) {
                  d.Press("PrzedzialBtn");
                  d.Press("OK");
              }),
              Ids({5, 6, 7, 2}));
    EXPECT_EQ(dialog.GetSrc(0), 1234);
}

TEST_F(WyborSt, WhatIsGivenBackReturnsToItsPlace) {
    Run("insert into MASTER (ID, Type, N1) values (999, 'STN', 'g')");
    driver.ReplyInput("Podaj przedział ID", u"1234,6"_s);
    EXPECT_EQ(Choose([](Driver& d) {
                  for (const char* button : {"PrzedzialBtn", "ExAllBtn", "IncAllBtn", "OK"}) d.Press(button);
              }),
              Ids({2, 5, 6, 7, 999, 1234}));
}

TEST_F(WyborSt, SeveralMarkedOnesArriveFromTheLastUp) {
    EXPECT_EQ(Choose([this](Driver& d) {
                  EXPECT_FALSE(d.Find("ExcludeBtn").isEnabled());
                  Mark("SrcList", {0, 2});
                  d.Press("IncludeBtn");
                  d.Press("OK");
              }),
              Ids({6, 2}));
}

TEST_F(WyborSt, TheChoiceStaysAsFarAsTheJobStillHasIt) {
    const auto all = [](Driver& d) {
        d.Press("IncAllBtn");
        d.Press("OK");
    };
    EXPECT_EQ(Choose(all).size(), 5u);
    EXPECT_EQ(Choose([](Driver& d) { d.Press("Anuluj"); }), Ids());
    Run("delete from MASTER where ID = 5");
    Run("update MASTER set N1 = 'x' where ID = 6");
    EXPECT_EQ(Choose([](Driver& d) { d.Press("OK"); }), Ids({2, 6, 7, 1234})) << "also with a corrected number";
    Run("insert into MASTER (ID, Type, N1) values (1235, 'STN', 'g')");
    EXPECT_EQ(Choose([](Driver& d) { d.Press("OK"); }), Ids({2, 6, 7, 1234, 1235})) << "all, so also a new one";
    EXPECT_EQ(session.Mesg().Lines, QStringList());
    Run("insert into MASTER (ID, Type, N1) values (1236, 'STN', 'h')");
    driver.OnDialog("TDlgWyborSt", [](Driver& d) { d.Press("OK"); });
    EXPECT_EQ(ChooseStationsToDelete(session), Ids({2, 6, 7, 1234, 1235})) << "the corrected file stays";
    EXPECT_EQ(Choose([](Driver& d) { d.Press("OK"); }), Ids({2, 6, 7, 1234, 1235, 1236})) << "and is computed";
    Run("delete from MASTER where ID = 1236");
    Choose([this](Driver& d) {
        Mark("DstList", {0});
        for (const char* button : {"ExcludeBtn", "OK"}) d.Press(button);
    });
    driver.OnDialog("TDlgWyborSt", [](Driver& d) { d.Press("OK"); });
    ChooseStationsToHandOver(session);
    EXPECT_EQ(session.Mesg().Lines, QStringList("Nie wybrano stanowisk (1): [  2] a"));
    Run("insert into MASTER (ID, Type, N1) values (1236, 'STN', 'h')");  // or all would be chosen
    driver.OnDialog("TDlgWyborSt", [this](Driver& d) {
        Mark("SrcList", {0});
        for (const char* button : {"IncludeBtn", "OK"}) d.Press(button);
    });
    ChooseStationsToHandOver(session);
    EXPECT_EQ(
        session.Mesg().Lines.last(),
        "Wybrano także stanowiska z poprzedniego wyboru. Jeżeli są zbędne, powtórz polecenie bez nich (4): [  6] x "
        "[  7] d [1234] f [1235] g");
    const QTemporaryDir another;
    CreateJobTables(another.path());
    session.OpenJob(another.path());
    for (const char* station : {"1235, 'STN', 'g'", "1236, 'STN', 'h'"})
        Run("insert into MASTER (ID, Type, N1) values (" + QByteArray(station) + ")");
    Choose([](Driver& d) {
        EXPECT_FALSE(d.Find("ExAllBtn").isEnabled()) << "nothing is chosen";
        d.Press("Anuluj");
    });
}

TEST_F(WyborSt, PicketsAreComputedOfAllStationsButThoseLeftOut) {
    Choose([this](Driver& d) {
        Mark("SrcList", {1});
        for (const char* button : {"IncludeBtn", "OK"}) d.Press(button);  // for another command
    });
    const auto choose = [this](std::function<void(Driver&)> work) {
        driver.OnDialog("TDlgWyborSt", std::move(work));
        return ChooseStationsOfPickets(session);
    };
    EXPECT_EQ(choose([](Driver& d) { d.Press("OK"); }), Ids({2, 5, 6, 7, 1234}));
    choose([this](Driver& d) {
        Mark("DstList", {0});
        for (const char* button : {"ExcludeBtn", "OK"}) d.Press(button);
    });
    Run("insert into MASTER (ID, Type, N1) values (1235, 'STN', 'g')");
    EXPECT_EQ(session.Mesg().Lines, QStringList());
    EXPECT_EQ(choose([](Driver& d) { d.Press("OK"); }), Ids({5, 6, 7, 1234, 1235}));
    EXPECT_EQ(session.Mesg().Lines, QStringList("Nie wybrano stanowisk (1): [  2] a"));
}
