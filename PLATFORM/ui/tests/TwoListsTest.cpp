#include "PLATFORM/ui/TwoLists.h"

#include <QClipboard>
#include <QListView>
#include <QTest>

#include "PLATFORM/ui/testing/Driver.h"

using namespace platform;

namespace {

struct TwoListsTest : testing::Test {
    Driver driver;
    TwoLists* lists = nullptr;

    void Open(TwoLists::Description what, const QString& texts) {
        lists = &driver.Open(new TwoLists(std::move(what)));
        lists->Offer(texts.split(u' '));
    }
    void Mark(const QString& name, std::initializer_list<int> rows) {
        auto& list = driver.Find<QListView>(name);
        list.clearSelection();
        for (int row : rows) list.selectionModel()->select(list.model()->index(row, 0), QItemSelectionModel::Select);
    }
    QString Shown() const {
        return lists->Texts(TwoLists::Source).join(u' ') + u'|' + lists->Texts(TwoLists::Chosen).join(u' ');
    }
};

}  // namespace

TEST_F(TwoListsTest, MarkedEntriesMoveAsTheDescriptionSays) {
    const struct {
        const char* name;
        TwoLists::Description what;
        QString chosen, givenBack;
    } cases[] = {
        {"in their order", {"", ""}, "a c e|b d", "a c e b|d"},
        {"back to their places", {.source = "", .chosen = "", .sourceKeepsOrder = true}, "a c e|b d", "a b c e|d"},
        {"the last one first", {.source = "", .chosen = "", .lastFirst = true}, "a c e|d b", "a c e d|b"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Open(c.what, "a b c d e");
        EXPECT_FALSE(driver.Find("ExcludeBtn").isEnabled());
        Mark("SrcList", {3, 1});
        driver.Press("IncludeBtn");
        EXPECT_EQ(Shown(), c.chosen);
        EXPECT_EQ(driver.Find<QListView>("SrcList").currentIndex().data().toString(), "c");
        Mark("DstList", {0});
        driver.Press("ExcludeBtn");
        EXPECT_EQ(Shown(), c.givenBack);
        driver.Press("IncAllBtn");
        EXPECT_FALSE(driver.Find("IncludeBtn").isEnabled());
    }
}

TEST_F(TwoListsTest, CopyingFromAnEmptyListLeavesTheClipboardAlone) {
    Open({"", ""}, "1 2");
    QGuiApplication::clipboard()->setText("7");
    QTest::keyClick(&driver.Find("DstList"), Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "7");
}

TEST_F(TwoListsTest, WhatWasChosenStaysAsLongAsItIsOffered) {
    Open({"", ""}, "1 2 3 4 2");
    lists->Choose({"4", "7", "2", "4"});
    EXPECT_EQ(lists->In(TwoLists::Chosen), TwoLists::Entries({3, 1}));
    lists->Add("*");
    lists->Add("*");
    EXPECT_EQ(Shown(), "1 3 2|4 2 * *");
    lists->Offer({"*", "1", "4", "5"});
    EXPECT_EQ(Shown(), "1 5|4 *");
    EXPECT_EQ(lists->In(TwoLists::Chosen), TwoLists::Entries({2, 0}));
}
