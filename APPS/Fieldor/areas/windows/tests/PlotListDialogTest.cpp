#include "APPS/Fieldor/areas/windows/PlotListDialog.h"

#include <QTest>

#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;

TEST_F(TaskFixture, PlotsAreChosenFromTheList) {
    AddPoints({{"1", 0, 0}, {"2", 0, 10}, {"3", 10, 10}});
    session.Setup().jedn_pol = 2;
    SavePlotRecord(session, {"7", "1 2 3", 50'000});
    session.Setup().jedn_pol = 1;
    SavePlotRecord(session, {"8", "3 2 1", 60'000});
    const auto choose = [&](std::function<void(platform::Driver&)> work) {
        driver.OnDialog("TDlgArea", std::move(work));
        QStringList numbers;
        for (const TDzialka& plot : TDlgArea(session).Choose()) numbers << plot.nr;
        return numbers.join(' ');
    };
    EXPECT_EQ(choose([](auto& d) {
                  EXPECT_EQ(d.Cell("Grid", 0, "F1") + ' ' + d.Cell("Grid", 1, "F1"), "500 600");  // ares
                  auto& grid = d.template Find<platform::DataGrid>("Grid");
                  QTest::mouseClick(grid.viewport(), Qt::LeftButton, {},
                                    grid.visualRect(grid.model()->index(0, 0)).center());
                  d.ReplyInput("Podaj nr działki", "8");
                  d.Press("FindSB");
                  if (const QString file = qEnvironmentVariable("PICTURES"); !file.isEmpty())
                      d.Picture(file + "/DlgArea.png");
                  d.Press("OK");
              }),
              "8");
    EXPECT_EQ(choose([](auto& d) {
                  d.Press("SBSelectAll");
                  d.Press("OK");
              }),
              "7 8");
    EXPECT_EQ(choose([](auto& d) { d.Press("&Anuluj"); }), "");
}
