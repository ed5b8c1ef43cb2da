#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;

namespace {

struct Pions : TaskFixture {
    Pions() {
        AddPoints({{"1", 0, 1}, {"2", 10, 1}, {"3", 5, -4}, {"4", 5, 6}, {"5", 0, 3}, {"6", 10, 3}});
        AddPoints({{"S1", 5.004, 0.998}, {"S2", 4.99, 1.01}});
        session.Setup().ndig = 3;
    }
};

}  // namespace

TEST_F(Pions, ComparesTheColumnWithItsAxis) {
    Open("TFPions");
    FillHeader(driver, "N1=1 N2=2 N3=3 N4=4");
    EXPECT_EQ(driver.Text("Xs") + ' ' + driver.Text("Ys"), "5.000 1.000");
    driver.FillRow("Grid", -1, {{"Nr", "S1"}});
    EXPECT_EQ(driver.Cell("Grid", 0, "F1") + ' ' + driver.Cell("Grid", 0, "F2"), "-0.004 0.002");
    driver.FillRow("Grid", -1, {});  // the next number
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Badanie pionowości słupa
Oś 1
	    1  	X=  0.000 	Y=  1.000
	    2  	X= 10.000 	Y=  1.000
Oś 2
	    3  	X=  5.000 	Y= -4.000
	    4  	X=  5.000 	Y=  6.000

|Nr|X|Y|dX|dY|
|S1|5.004|0.998|-0.004|0.002|
|S2|4.990|1.010|0.010|-0.010|

)");
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.join('\n').toStdString(), R"(Pkt 0 1 0 1 1
Pkt 10 1 0 1 2
Pkt 5 -4 0 1 3
Pkt 5 6 0 1 4
Line 0 1 10 1
Line 5 -4 5 6
Pkt 5.004 0.998 0 0 S1
Pkt 4.99 1.01 0 0 S2)");
}

TEST_F(Pions, WithoutAnAxisNothingIsCompared) {
    const struct {
        const char *name, *header, *error;
    } cases[] = {
        {"a point missing", "N1=1 N2=2 N3=3", "Za mało danych"},
        {"one point twice", "N1=1 N2=2 N3=3 N4=3", "Punkty pokrywają się"},
        {"parallel", "N1=1 N2=2 N3=5 N4=6", "Brak punktu przecięcia"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Open("TFPions");
        FillHeader(driver, "N1=1 N2=2 N3=3 N4=4");
        driver.FillRow("Grid", -1, {{"Nr", "S1"}});
        FillHeader(driver, "N4=");
        FillHeader(driver, c.header);
        driver.Press("SBCalc");
        EXPECT_EQ(driver.Told().value(0).toStdString(), c.error);
        EXPECT_EQ(driver.Cell("Grid", 0, "F1"), "");
        driver.Close();
    }
}
