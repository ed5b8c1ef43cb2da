#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "APPS/Fieldor/network/adjustment/NetworkRun.h"

using namespace fieldor;

namespace {

struct EditWyr : TaskFixture {
    EditWyr() {
        TSetup& setup = session.Setup();
        setup.ndig = 3;
        setup.WyrTypBledow = 0;
        setup.md = 0.01;
        setup.m0 = 1.5;
        setup.rows = 10;
        setup.cols = 4;
        AddPoints({{"A", 1000, 1000, 10}, {"B", 1100, 1000, 12}, {"C", 1100, 1000.0015707963}});
    }
    void Open(const char* mode) {
        driver.Open(KnownWindow::Find(QStringLiteral("TFEditWyr:") + mode)(session, &owner));
        driver.Wait();
    }
    QStringList Row(int row, std::initializer_list<const char*> columns) {
        driver.Wait();
        QStringList cells;
        for (const char* column : columns) cells << driver.Cell("Grid", row, column);
        return cells;
    }
};

}  // namespace

TEST_F(EditWyr, ARowShowsHowItFitsThePoints) {
    Open("ShowBoki");
    driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "B"}, {"F2", "100.012"}});
    driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "none"}, {"F2", "100.012"}});
    EXPECT_EQ(Row(0, {"Obl", "V", "Mv", "Vmv"}), QStringList({"100.000", "0.012", "0.012", "1.03"}));
    EXPECT_EQ(Row(1, {"Obl", "V", "Mv", "Vmv"}), QStringList({"", "", "", ""}));
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().join(u'\n').contains("|A|B|100.012|0.010|100.000|"));
    session.Setup().kolizja = kOverwrite;
    session.Points().SavePkt({"B", 1100.012, 1000, 12});  // as an adjustment does
    EXPECT_EQ(Row(0, {"Obl", "V"}), QStringList({"100.012", "0.000"}));
    driver.Close();

    Open("ShowKaty");
    driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "B"}, {"Nr2", "C"}, {"F1", "399.9990"}});
    EXPECT_EQ(Row(0, {"Obl", "V"}), QStringList({"0.0010", "-0.0020"}));
    driver.Close();

    Open("ShowDh");
    driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "B"}, {"F3", "2.5"}, {"H", "4"}});
    EXPECT_EQ(Row(0, {"Obl", "V", "Mv"}), QStringList({"2.000", "0.500", "2.324"}));
    driver.Close();
    Open("ShowBoki");
    EXPECT_EQ(Count("select count(*) from MASTER where Type = '+BK' and DATA is not null"), 1);
    EXPECT_EQ(driver.Rows("Grid"), 2);
}

// It would look wrong against the approximate height from which the adjustment has started.
TEST_F(EditWyr, ARowShowsHowItFitsTheLastAdjustmentBeforeThatIsStored) {
    AddPoints({{.Nr = "N", .H = 11.5, .typ = -1}});
    Open("ShowDh");
    for (const char* dh : {"1.000", "1.004"}) driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "N"}, {"F3", dh}});
    driver.Reply("Wykonać obliczenia", platform::Prompts::Answer::No);
    RunNetworkAdjustment(session, NetworkKind::Levelling);
    EXPECT_EQ(Row(1, {"Obl", "V", "Mv", "Vmv"}), QStringList({"1.002", "0.002", "0.002", "1.00"}));
    session.Points().SetPktField(u"N", u"H", "11.2");
    EXPECT_EQ(Row(1, {"Obl", "V"}), QStringList({"1.200", "-0.196"}));
}

TEST_F(EditWyr, RepeatedSidesAreFoundAndAveraged) {
    Open("ShowBoki");
    for (const char* d : {"100.00", "100.02", "100.04"})
        driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "B"}, {"F2", d}});
    driver.Reply("Uśrednić pomiary?", platform::Prompts::Answer::Yes);
    driver.Press("SBDuplikaty");
    EXPECT_EQ(session.Mesg().Lines.size(), 3);
    EXPECT_EQ(Row(3, {"Nr", "Nr1", "F2"}), QStringList({"A", "B", "100.020"}));
    EXPECT_EQ(Count("select count(*) from DETAIL where Type = -1"), 3);
}

TEST_F(EditWyr, WhatCannotBothBeRightIsNotAveraged) {
    Open("ShowBoki");
    for (const char* d : {"100.00", "101.00"}) driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "B"}, {"F2", d}});
    driver.Press("Usrednij1");
    EXPECT_EQ(driver.Told(), QStringList("Nie uśredniono pomiarów, które za bardzo się różnią:\nA B: 1.000"));
    driver.Close();
    Open("ShowKaty");
    for (const auto& [left, right, angle] : {std::tuple("B", "C", "100"), std::tuple("C", "B", "299")})
        driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", left}, {"Nr2", right}, {"F1", angle}});
    driver.Press("Usrednij1");
    EXPECT_EQ(driver.Told(), QStringList("Nie uśredniono pomiarów, które za bardzo się różnią:\nA B C: 1.0000"));
    EXPECT_EQ(Count("select count(*) from DETAIL where Type is null"), 4);
}

TEST_F(EditWyr, ARowWithoutAValueIsNotAveraged) {
    Open("ShowBoki");
    driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "B"}, {"F2", "100.01"}});
    driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "B"}});
    driver.Press("Usrednij1");
    EXPECT_EQ(Count("select count(*) from DETAIL where Type is null and F2 = 100.01"), 1);
    EXPECT_EQ(Count("select count(*) from DETAIL"), 2);
}

TEST_F(EditWyr, PackedDegreesAreNotDividedAsTheyStand) {
    TSetup& setup = session.Setup();
    setup.jk = int(AngleUnit::Dms);
    setup.m0 = 1 / std::sqrt(0.6);  // errors neither grew nor fell
    Open("ShowAzymuty");
    driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "B"}, {"F1", "0.0105"}, {"X", "0.0030"}});
    EXPECT_EQ(Row(0, {"Mv", "Vmv"}), QStringList({"0.0030", "2.17"}));
}

TEST_F(EditWyr, HeightDifferencesAreMerged) {
    Open("ShowDh");
    for (const char* dh : {"1", "1.01", "1.11"}) driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "B"}, {"F3", dh}});
    driver.Press("Usrednij1");
    EXPECT_EQ(Count("select count(*) from DETAIL"), 2);
    EXPECT_EQ(Row(0, {"F3"}), QStringList("1.005"));
    EXPECT_EQ(Row(1, {"F3"}), QStringList("1.110"));
    for (const char* dh : {"0.001", "-0.001"}) driver.FillRow("Grid", -1, {{"Nr", "B"}, {"Nr1", "C"}, {"F3", dh}});
    driver.Press("Usrednij1");
    EXPECT_EQ(Row(2, {"F3"}), QStringList("0.000"));
}

TEST_F(EditWyr, ErrorsMustBePositive) {
    Open("ShowPunkty");
    driver.FillRow("Grid", -1, {{"Nr", "A"}, {"X", "0.01"}, {"Y", "0.02"}});
    EXPECT_EQ(driver.Told(), QStringList());
    driver.Press("Usrednij1");
    EXPECT_EQ(driver.Told(), QStringList("Nie potrafię uśrednić tych danych"));
    driver.FillRow("Grid", -1, {{"Nr", "B"}, {"X", "0.01"}});
    EXPECT_EQ(driver.Told(), QStringList("Wprowadź niezerowe wartości mx i my"));
    EXPECT_EQ(Count("select count(*) from DETAIL"), 2);  // stored all the same
    driver.FillRow("Grid", 0, {{"X", "-1"}});
    EXPECT_EQ(driver.Told().value(0), "Wartośc błędu musi być większa od 0");
}

TEST_F(EditWyr, RowsAreWrittenAsText) {
    Open("ShowBoki");
    driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "B"}, {"F2", "100.02"}});
    const QString path = fDir.filePath("boki.txt");
    driver.ReplyFiles("Zapisz jako", QStringList(path));
    driver.Press("Export1");
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), "A;B;;0.00000;100.02000;0.00000\r\n");
}
