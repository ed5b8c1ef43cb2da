#include "APPS/Fieldor/areas/Plots.h"

#include "APPS/Fieldor/areas/BoundaryTable.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Prompts;

namespace {

struct Plots : TaskFixture {
    Plots() { AddPoints({{"1", 0, 0}, {"2", 0, 10}, {"3", 10, 10}, {"4", 10, 0}, {"5", 20, 0}}); }
    QString Boundary(const QString& nr) { return FindPlotByNumber(session, nr).value_or(TDzialka{}).obwodnica; }
    double Area(const QString& nr) { return FindPlotByNumber(session, nr).value_or(TDzialka{}).pole; }
    void Measure(const QString& end, double length) {
        session.Database()
            .Sql("update DETAIL set F2 = ?1 where Nr = ?2")
            .Bind(1, length)
            .Bind(2, QStringView(end))
            .Run();
    }
};
const QString kReplace = "Działka 7 już jest w bazie, zamienić ?";

}  // namespace

TEST_F(Plots, NothingOfAStoredPlotGoesUnasked) {
    EXPECT_TRUE(SavePlotRecord(session, {"7", "1,-4", 100}));
    EXPECT_EQ(Boundary("7"), "1 2 3 4");

    driver.Reply(kReplace, Prompts::Answer::No);
    EXPECT_FALSE(SavePlotRecord(session, {"7", "1 2 3", 50}));
    EXPECT_EQ(Boundary("7"), "1 2 3 4");
    EXPECT_EQ(Area("7"), 100);
    EXPECT_EQ(session.Mesg().Lines.filter("Działka 7 ma w bazie inną obwodnicę").size(), 1);

    EXPECT_FALSE(SavePlotRecord(session, {"7", "1 2 3", 50}, {.asks = false})) << "a batch replaces nothing";
    EXPECT_TRUE(driver.Told().join(u' ').startsWith("Działka 7 ma w bazie inną obwodnicę"));

    driver.Reply(kReplace, Prompts::Answer::Yes);
    EXPECT_TRUE(SavePlotRecord(session, {"7", "1 2 3", 50}));
    EXPECT_EQ(Boundary("7"), "1 2 3");
    EXPECT_EQ(Area("7"), 50);

    EXPECT_TRUE(SavePlotRecord(session, {"7", "1 2 3"}));  // the same boundary, its area not known
    EXPECT_EQ(Area("7"), 50);
    EXPECT_FALSE(SavePlotRecord(session, {"8", "P1,-3", 1}));
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_EQ(Count("select count(*) from MASTER"), 1);
}

TEST_F(Plots, AreasKeepTheirUnit) {
    session.Setup().jedn_pol = 2;
    SavePlotRecord(session, {"7", "1,-4", 1235});
    EXPECT_EQ(Count("select F1 * 10000 from MASTER"), 1235);
    session.Setup().jedn_pol = 0;
    EXPECT_DOUBLE_EQ(Area("7"), 1235);
}

TEST_F(Plots, MeasuredSidesStayWithTheirPoints) {
    const std::vector<Punkt> ring = {{"1", 0, 0}, {"2", 0, 10}, {"3", 10, 10}, {"4", 10, 0}};
    SavePlotBoundary(session, "7", ring, 100);
    Measure("3", 10.03);  // side 2-3
    Measure("4", 9.98);   // side 3-4
    driver.Reply(kReplace, Prompts::Answer::Yes);
    SavePlotRecord(session, {"7", "5 3 2 1"});  // turned, with another corner
    const MeasuredFrontages measured(session, "7");
    EXPECT_EQ(measured.FindMeasuredFrontage("2", "3"), 10.03);
    EXPECT_EQ(measured.FindMeasuredFrontage("3", "4"), std::nullopt);
    EXPECT_EQ(measured.FindMeasuredFrontage("5", "3"), std::nullopt);

    session.Report().ReportBegin();
    PrintBoundaryTableWithFrontages(session, ring, measured);
    session.Report().ReportEnd();
    EXPECT_TRUE(ReportText().contains("|3|10.00|10.00|10.00|10.03|-0.03|"));
    EXPECT_TRUE(ReportText().contains("|1|0.00|0.00|10.00|||"));
}

TEST_F(Plots, Descriptions) {
    SavePlotRecord(session, {"7", "1,-4", 100});
    const struct {
        QString description;
        bool good;
        size_t points;
    } cases[] = {{"7: *****", true, 4},
                 {PlotReferenceText("7"), true, 4},
                 {"7 *****", false, 0},
                 {"8: *****", false, 0},
                 {"4 -2", true, 3}};
    for (const auto& c : cases) {
        std::vector<Punkt> boundary;
        EXPECT_EQ(ParseBoundaryDescription(session, c.description, boundary), c.good) << c.description.toStdString();
        EXPECT_EQ(boundary.size(), c.points) << c.description.toStdString();
    }
    EXPECT_EQ(driver.Told(), QStringList({"Brak działki 7 ***** w bazie", "Brak działki 8 w bazie"}));
}

TEST_F(Plots, ALongBoundaryIsTakenByReference) {
    std::vector<Punkt> ring;
    for (int i = 0; i < 40; ++i) ring.push_back({QString("GRANICA%1").arg(i + 100), double(i), double(i * i)});
    SavePlotBoundary(session, "7", ring, 100);
    const TDzialka plot = *FindPlotByNumber(session, "7");
    EXPECT_FALSE(plot.all);
    EXPECT_LE(plot.obwodnica.size(), 254);
    QStringList numbers;
    EXPECT_TRUE(ParseBoundaryNumbers(session, PlotReferenceText("7"), numbers));
    EXPECT_EQ(numbers.size(), 40);
}
