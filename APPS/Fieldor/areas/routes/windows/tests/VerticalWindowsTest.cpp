// Heights along a route.
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "PLATFORM/data/DataError.h"

using namespace fieldor;

namespace {

struct Profiles : TaskFixture {
    Profiles() {
        session.Setup().kolizja = kOverwrite;
        AddPoints({{"1", 10, 20, 5}});
    }
    // Its pickets stand 10 m apart from 40 on, and each has a point at the edge of the road. The next straight counts
    // from 0 anew.
    void AddRoute() {
        session.Database().Execute(
            "insert into MASTER (ID, Type) values (7, 'PGL'), (8, 'TRS'); insert into DETAIL (Master, Nr, F1) values "
            "(7, '1', 20), (7, '2,SL', 40), (7, '3', 50), (7, '4', 60), (8, '5', 10);"
            "update DETAIL set X = 0, State = '{\"offsets\":{\"P\":3.5}}';"
            "insert into DETAIL (Master, Nr, F1) values (7, '4a', 65)");  // beyond the route
    }
};

}  // namespace

TEST_F(Profiles, ACurveJoinsTwoSlopes) {
    Open("TFLukPion");
    FillHeader(driver, "H1=100 F1=2000 F2=0.02 F3=-0.01 F4=30 F5=200");
    EXPECT_EQ(driver.Text("Editt") + u' ' + driver.Text("Editws"), "30.00 0.22");
    driver.FillRow("Grid", -1, {{"Nr", "1"}});
    driver.FillRow("Grid", -1, {{"F1", "260"}});  // as proposed
    EXPECT_EQ(Stored("1"), "10 20 100.375");
    EXPECT_EQ(Stored("2"), "0 0 100.3");  // both slopes on from the start
    driver.FillRow("Grid", -1, {{"F1", "280"}});
    EXPECT_EQ(Stored("3"), "0 0 100.1") << "beyond the curve";
    driver.FillRow("Grid", -1, {{"F1", "190"}});
    EXPECT_EQ(Stored("4"), "0 0 99.8") << "before it";
    driver.Fill("F1", "0");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Za mało danych"));
    EXPECT_EQ(Stored("1"), "10 20 100.375");
}

TEST_F(Profiles, ASlopeThatReplacesTheHeightOfACurveIsTold) {
    Open("TFLukPion");
    FillHeader(driver, "H1=100 F1=2000 F2=0.02 F3=-0.01 F5=200");
    driver.FillRow("Grid", -1, {{"Nr", "11"}, {"F1", "240"}});
    driver.FillRow("Grid", -1, {{"Nr", "12"}, {"F1", "280"}});  // on the next slope
    driver.FillRow("Grid", -1, {{"Nr", "13"}, {"F1", "200"}});  // where the slope before ends, with a rounded height
    Open("TFOdcTrPion");
    FillHeader(driver, "H1=96 H2=100.004 F1=200");
    driver.FillRow("Grid", -1, {{"Nr", "13"}, {"F1", "200"}});
    Open("TFOdcTrPion");
    FillHeader(driver, "H1=100.6 H2=99.6 F1=100 F5=230");
    driver.FillRow("Grid", -1, {{"Nr", "12"}, {"F1", "280"}});
    EXPECT_EQ(session.Mesg().Lines, QStringList());
    driver.FillRow("Grid", -1, {{"Nr", "11"}, {"F1", "240"}});
    EXPECT_EQ(session.Mesg().Lines,
              QStringList("Punkt 11 leży na łuku pionowym i miał wysokość 100.400. Jeżeli ma ją zachować, usuń ten "
                          "wiersz"));
}

TEST_F(Profiles, ASlopeInPerCentIsRefused) {
    platform::Field& slope = Open("TFLukPion").Ms[u"F2"];
    slope.TakeTyped("-0,12");
    for (const char* typed : {"2", "-1,5", "0.5"}) EXPECT_THROW(slope.TakeTyped(typed), platform::DataError) << typed;
    EXPECT_EQ(slope.Number(), -0.12);
}

TEST_F(Profiles, ChainagesMayFallAlongACurve) {
    Open("TFLukPion");
    FillHeader(driver, "H1=100 F1=2000 F2=0.02 F3=-0.01 F4=-30 F5=200");
    driver.FillRow("Grid", -1, {{"Nr", "1"}});  // at 170, as proposed
    EXPECT_EQ(Stored("1"), "10 20 100.375");
    EXPECT_EQ(driver.Told(), QStringList());
    driver.FillRow("Grid", -1, {{"F1", "210"}});
    EXPECT_TRUE(driver.Told().value(0).startsWith("Krok jest ujemny, a bieżąca większa niż na początku łuku"));
}

TEST_F(Profiles, ChainagesBeforeACurveAreToldWhereNoStepSaysThatTheyRise) {
    Open("TFLukPion");
    FillHeader(driver, "H1=100 F1=2000 F2=0.02 F3=-0.01 F5=200");
    driver.FillRow("Grid", -1, {{"Nr", "1"}, {"F1", "170"}});
    EXPECT_TRUE(driver.Told().value(0).endsWith("wpisz ujemny krok"));
    driver.Press("SBCalc");
    EXPECT_TRUE(driver.Told().value(0).endsWith("znak kroku (1): 1")) << "older tasks too";
    driver.Fill("F4", "-30");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList());
    EXPECT_EQ(Stored("1"), "10 20 100.375");
}

TEST_F(Profiles, AnEvenSlopeGoesOnBeforeItsStart) {
    session.Setup().DecimalSeparator = u',';
    Open("TFOdcTrPion");
    FillHeader(driver, "H1=100 H2=101 F1=200 F5=1000");
    EXPECT_EQ(driver.Text("EditSpadek"), "5,00");
    driver.FillRow("Grid", -1, {{"Nr", "1"}, {"F1", "1050"}});
    driver.FillRow("Grid", -1, {{"Nr", "2"}, {"F1", "900"}});
    EXPECT_EQ(Stored("1") + ", " + Stored("2"), "10 20 100.25, 0 0 99.5");
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls,
              QStringList({"Pkt 100 1000 0 0 100.000", "Pkt 100.25 1050 0 0 100.250", "Pkt 99.5 900 0 0 99.500"}));
}

TEST_F(Profiles, ChainagesMayFallAlongASlope) {
    Open("TFOdcTrPion");
    FillHeader(driver, "H1=100 H2=101 F1=200 F4=-50 F5=1000");
    for (const char* nr : {"1", "2"}) driver.FillRow("Grid", -1, {{"Nr", nr}});
    EXPECT_EQ(driver.Cell("Grid", 1, "F1") + ' ' + driver.Cell("Grid", 1, "F2"), "900.00 100.500");
}

TEST_F(Profiles, AHeightThatIsAveragedWithAnotherOneIsTold) {
    session.Setup().kolizja = kAverage;
    for (const char* end : {"101", "101.1"}) {
        Open("TFOdcTrPion");
        FillHeader(driver, QString("H1=100 F1=100 F4=50 H2=") + end);
        driver.FillRow("Grid", -1, {{"Nr", "11"}, {"F1", "50"}});
    }
    EXPECT_EQ(session.Mesg().Lines.join(u'\n').section(u'.', 0, 2),
              "Punkt 11 ma średnią wysokość 100.525, a z trasy wynika 100.550");
}

TEST_F(Profiles, ChainagesBeyondAnEvenSlopeAreToldAndNotProposed) {
    Open("TFOdcTrPion");
    FillHeader(driver, "H1=100 H2=101 F1=100 F4=50");
    for (const char* nr : {"1", "2", "3"}) driver.FillRow("Grid", -1, {{"Nr", nr}});
    EXPECT_EQ(driver.Cell("Grid", 1, "F1") + driver.Cell("Grid", 2, "F1"), "100.00") << "nobody knows the next slope";
    EXPECT_EQ(driver.Told(), QStringList());
    driver.FillRow("Grid", 2, {{"F1", "150"}});
    EXPECT_EQ(driver.Told(), QStringList("Przekroczono długość odcinka"));
    driver.Press("SBCalc");
    EXPECT_TRUE(driver.Told().value(0).endsWith("(1): 3"));
}

// Nobody knows where a slope begins that counts from its own start, nor how far the next element lies.
TEST_F(Profiles, TheNextPicketsAreProposedWhereTheyStand) {
    AddRoute();
    session.Database().Execute("update DETAIL set Nr = '3-PŁ' where Nr = '3'");
    const struct {
        const char* start;
        const char* first;
        QString proposed;
    } cases[] = {{"", "1P", "1P 20.00, 2P 40.00, 3-PŁP 50.00, 4P 60.00, 5P "},
                 {"15", "1P", "1P 20.00, 2P 40.00, 3-PŁP 50.00, 4P 60.00, 5P "},
                 {"45", "", "3-PŁ 50.00, 4 60.00, 5 "},
                 {"", "2", "2 , 3-PŁ "}};
    for (const QString setOutAs : {"PGL", "TRS"})
        for (const auto& c : cases) {
            session.Database().Execute(("update MASTER set Type = '" + setOutAs + "' where ID = 7").toUtf8());
            session.Points().SavePktH(QStringLiteral("4"), 0);  // the slope before came too far
            Open("TFOdcTrPion");
            FillHeader(driver, "H1=100 H2=101 F1=100 F4=10");
            driver.Fill("F5", c.start);
            driver.Enter("Grid");
            if (*c.first) driver.FillRow("Grid", -1, {{"Nr", c.first}});
            for (int enter = 0; enter < 8; ++enter) driver.Key(Qt::Key_Return);
            QStringList proposed;
            for (int row = 0; row < std::min(5, driver.Rows("Grid")); ++row)
                proposed << driver.Cell("Grid", row, "Nr") + u' ' + driver.Cell("Grid", row, "F1");
            EXPECT_EQ(proposed.join(", "), c.proposed) << setOutAs.toStdString() << ' ' << c.start;
            EXPECT_EQ(session.Mesg().Lines, QStringList());
            driver.Close();
        }
}

TEST_F(Profiles, ASlopeBeginsWithTheFirstPicketBehindItsStart) {
    AddRoute();
    session.Database().Execute(
        "insert into MASTER (ID, Type, F3) values (9, 'PGL', 0);"
        "insert into DETAIL (Master, Nr, F1, X) values (9, '11', 6, 0), (9, '12', 30, 0)");
    const struct {
        const char* withHeights;
        const char* last;
        const char* start;
        QString proposed;
        bool isSetOut = false;
    } cases[] = {{"", "", "", "1 20.00"},
                 {"", "4", "25", "2 40.00"},              // the slope before came too far
                 {"1 2 3 5 11 12", "", "25", "2 40.00"},  // the route has become longer
                 {"1 2 3", "4", "", "1 20.00", true},
                 {"1 2 3 4 5", "12", "", "11 6.00", true},  // another one
                 {"1 2 3 5", "12", "", "4 ", true},
                 {"1 2 3 4 5", "4", "", "11 6.00"},
                 {"1 2 3 4 5", "12", "5", "11 6.00"},
                 {"1 2 3 4 5 11 12", "12", "", " "},
                 {"1 2 3 4 5 11 12", "2P", "45", "3P 50.00"},
                 {"1 2 3 4 5 11 12", "2P", "45", "3 50.00", true}};  // no heights were given along the edge
    for (const QString setOutAs : {"PGL", "TRS"})
        for (const auto& c : cases) {
            session.Database().Execute(("update MASTER set Type = '" + setOutAs + "' where ID = 7").toUtf8());
            session.Database().Execute("update POINTS set H = 0");
            for (const QString& nr : QString(c.withHeights).split(' ', Qt::SkipEmptyParts))
                session.Points().SavePktH(nr, 9);
            session.Points().LastSavedPktNr = c.last;
            session.Points().LastSaved.position = c.isSetOut;
            Open("TFOdcTrPion");
            FillHeader(driver, "H1=100 H2=101 F1=100");
            driver.Fill("F5", c.start);
            driver.Enter("Grid");
            driver.Find<platform::Table>("Dt").Append();
            EXPECT_EQ(driver.Cell("Grid", 0, "Nr") + u' ' + driver.Cell("Grid", 0, "F1"), c.proposed)
                << setOutAs.toStdString() << ' ' << c.withHeights << '/' << c.last << '/' << c.start;
            driver.Close();
        }
}

// The chainages of the second slope count from its own start.
TEST_F(Profiles, HeightsThatGoToPicketsElsewhereAreTold) {
    AddRoute();
    const struct {
        const char* numbers;  // the route has no 9
        const char* start;
        const char* chainages[4];
        int told;
    } cases[] = {{"1234", "", {"20", "40", "60", "80"}, 2},   {"1234", "", {"20", "40", "50", "60"}, 0},
                 {"1234", "", {"0", "20", "30", "40"}, 0},    {"1234", "10", {"20", "40", "50", "60"}, 0},
                 {"1234", "10", {"10", "30", "40", "50"}, 1}, {"1923", "", {"20", "40", "60", "70"}, 1},
                 {"9123", "10", {"10", "30", "50", "60"}, 1}};
    for (const QString suffix : {"", "P"})
        for (const auto& c : cases) {
            Open("TFOdcTrPion");
            FillHeader(driver, "H1=100 H2=101 F1=100");
            driver.Fill("F5", c.start);
            for (int i = 0; i < 4; ++i)
                driver.FillRow("Grid", -1, {{"Nr", c.numbers[i] + suffix}, {"F1", c.chainages[i]}});
            EXPECT_EQ(session.Mesg().Lines.filter("Sprawdź ich numery").size(), c.told)
                << c.numbers << ' ' << c.start << ' ' << c.chainages[3] << suffix.toStdString();
            session.Mesg().Lines.clear();
            driver.Close();
        }

    Open("TFOdcTrPion");
    FillHeader(driver, "H1=100 H2=101 F1=100");
    driver.FillRow("Grid", -1, {{"Nr", "2"}, {"F1", "48"}});
    driver.FillRow("Grid", -1, {{"Nr", "3"}, {"F1", "58"}});
    EXPECT_EQ(session.Mesg().Lines, QStringList());
    driver.FillRow("Grid", 0, {{"F1", "40"}});
    EXPECT_TRUE(session.Mesg().Lines.value(0).startsWith("Punkty 2 i 3 dzieli na trasie 10.00 m, a tutaj 18.00 m"));

    Open("TFOdcTrPion");
    FillHeader(driver, "H1=100 H2=101 F1=100 F4=20");
    driver.FillRow("Grid", -1, {{"Nr", "3"}, {"F1", "40"}});
    driver.FillRow("Grid", -1, {{"Nr", "4"}});
    session.Mesg().Lines.clear();
    driver.FillRow("Grid", 0, {{"Nr", "2"}});
    EXPECT_TRUE(session.Mesg().Lines.value(0).startsWith("Punkty 2 i 4 dzieli na trasie 20.00 m, a tutaj 10.00 m"));
}
