#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Driver;

namespace {

struct Srednia : TaskFixture {
    Srednia() { AddPoints({{"1", 0, 0, 100, {}, 1}, {"2", 0.03, 0, 100.01}, {"3", 0.07, 0}, {"4", 8, 9, 7}}); }
    TaskWindow& OpenWith(const QStringList& rows) {
        TaskWindow& window = Open("TFSrednia");
        for (const QString& nr : rows) driver.FillRow("Grid", -1, {{"Nr", nr}});
        return window;
    }
};

}  // namespace

TEST_F(Srednia, MeansWhatIsKnown) {
    OpenWith({"1", "2", "3"});
    driver.Fill("N1", "100");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("100"), "0.033 0 100.005");  // the third point has no height
    EXPECT_EQ(driver.Cell("Grid", 0, "dX") + driver.Cell("Grid", 2, "dX"), "-0.030.04");
    EXPECT_EQ(driver.Cell("Grid", 1, "dH") + driver.Cell("Grid", 2, "dH"), "0.005");
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("|2|0.03|0.00|100.010|0.00|0.00|0.005|"))
        << ReportText().join('\n').toStdString();
    EXPECT_EQ(driver.Told(), QStringList());
}

TEST_F(Srednia, GetsANumberOfItsOwnAfterThatOfOneOfItsPoints) {
    AddPoints({{"a", 100, 200}, {"b", 100.2, 200}});
    session.Points().Questions.Collision = [](const Punkt&, const Punkt& now) {
        return CollisionAnswer{now, false, true};
    };
    for (const int rule : {0, 2, 3}) {  // averaged with its own point, the mean would count that twice
        SCOPED_TRACE(rule);
        OpenWith({"a", "b"});
        session.Setup().kolizja = rule;
        for (const QString& nr : {QString("a"), "m" + QString::number(rule)}) {
            driver.Fill("N1", nr);
            driver.Press("SBCalc");
            EXPECT_EQ(Stored(nr), "100.1 200 0");
        }
        EXPECT_EQ(Stored("a"), "100 200 0");
    }
}

TEST_F(Srednia, ReplacesOneOfItsPointsThatWasKeptAtFirst) {
    AddPoints({{"a", 100, 200}, {"b", 100.2, 200}});
    OpenWith({"a", "b"});
    driver.Fill("N1", "a");
    for (const auto& [rule, stored] : {std::pair{1, "100 200 0"}, {2, "100.1 200 0"}}) {
        session.Setup().kolizja = rule;
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("a"), stored);
    }
}

TEST_F(Srednia, ABatchNamesAPointThatItsFirstMeanDoesNotReplace) {
    session.Points().Questions.Collision = [](const Punkt&, const Punkt& now) { return CollisionAnswer{now}; };
    for (const auto& [point, again, mean] : {std::tuple{Punkt{"a", 100, 200}, Punkt{"a2", 100.04, 200}, "100.02 200 0"},
                                             {{"d", 100, 200, 50}, {"d2", 100, 200, 50.04}, "100 200 50.02"},
                                             {{"R", 0, 0, 50}, {"R2", 0, 0, 50.03}, "0 0 50.015"}}) {
        const QString nr = point.Nr;
        AddPoints({point, again});
        const std::int64_t id = OpenWith({nr, again.Nr}).Ms.Id();
        driver.Fill("N1", nr);
        driver.Close();
        for (int time = 0; time < 2; ++time) {
            EXPECT_TRUE(RunInBatch("SRD", id, "SBCalc"));
            EXPECT_EQ(session.Points().TakeLeft().value(0).section(u' ', 0, 0), nr);
        }
        Open("SRD", id);
        driver.Press("SBCalc");
        EXPECT_EQ(Stored(nr), mean) << "the user has it stored";
        driver.Close();
    }
}

// It never counts itself, and what others make of the point since stays.
TEST_F(Srednia, InThePlaceOfAMemberItStartsFromWhatThatWas) {
    session.Setup().kolizja = kOverwrite;
    AddPoints({{"a", 100, 200}, {"b", 100.2, 200}});
    const std::int64_t id = OpenWith({"a", "b"}).Ms.Id();
    driver.Fill("N1", "a");
    for (int time = 0; time < 2; ++time) {
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("a"), "100.1 200 0");
    }
    driver.Close();
    Open("SRD", id);  // asks nothing
    driver.Close();
    AddPoints({{"b", 100.4, 200}});
    EXPECT_TRUE(RunInBatch("SRD", id, "SBCalc"));
    EXPECT_EQ(Stored("a"), "100.2 200 0");

    AddPoints({{"a", 100.1, 200}});
    driver.Reply("Współrzędne punktu a zmieniły się, odświeżyć ?", platform::Prompts::Answer::Yes);
    Open("SRD", id);
    EXPECT_EQ(Stored("a"), "100.1 200 0");
    EXPECT_EQ(driver.Told(), QStringList("Zadanie nie zmieniło punktów, które mają w bazie inne wartości: a"));
}

TEST_F(Srednia, SaysWhatIsMissing) {
    TaskWindow& window = OpenWith({"1", "2"});
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Pusta nazwa punktu uśrednionego"));
    window.Rows().Last();
    driver.Press("SBWylacz");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Za mało danych"));
    driver.Press("SBWylacz");
    driver.Fill("N1", "100");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("100"), "0.015 0 100.005");
}

TEST_F(Srednia, PointsComeFromTheList) {
    Open("TFSrednia");
    session.The<TDlgListPkt>().MakeSelected({"1", "4"});
    driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
    driver.Press("SBMas1");
    EXPECT_EQ(driver.Cell("Grid", 1, "Y"), "9.00");
}

TEST_F(Srednia, ClosePointsBecomeATaskForEachGroup) {
    Open("TFSrednia");
    const auto search = [&](const char* radius) {
        session.The<TDlgListPkt>().MakeSelected({"1", "2", "3", "4", "5"});
        driver.ReplyInput("Podaj promień wyszukiwania", radius);
        driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
        driver.Press("Porównanie punktów bliskich");
    };
    for (const auto& [radius, rows] : {std::pair{"0,05", 12}, {"0,06", 12}, {"0,08", 123}}) {
        search(radius);
        EXPECT_EQ(Count("select group_concat(Nr, '') from DETAIL"), rows) << radius << ": averaged once";
    }
    EXPECT_EQ(Count("select count(*) from MASTER where N1 = '1'"), 1);

    session.Setup().kolizja = kOverwrite;
    driver.Reply("Chcesz zmienić punkt osnowy 1", platform::Prompts::Answer::Yes);
    driver.Press("SBCalc");
    AddPoints({{"5", 0.04, 0}});
    search("0,08");
    EXPECT_EQ(Count("select group_concat(Nr, '') from DETAIL"), 1235) << "it joins the mean";
    driver.Reply("Zmieniono dane", platform::Prompts::Answer::No);
    driver.Close();
}
