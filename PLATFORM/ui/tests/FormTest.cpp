#include <QTemporaryDir>

#include "PLATFORM/ui/testing/Driver.h"
#include "PLATFORM/ui/tests/TaskForm.h"

namespace platform {
namespace {

struct UiTest : testing::Test {
    QTemporaryDir dir;
    Database db{dir.filePath("POINTS.DB")};
    UiTest() {
        db.Sql(
              "create table MASTER(ID integer primary key autoincrement, N1 text, N2 text, F1 real, Typ1 integer, "
              "Comment text)")
            .Run();
        db.Sql(
              "create table DETAIL(ID integer primary key autoincrement, Master integer, Nr text, F1 real, F2 real, "
              "Typ1 integer)")
            .Run();
    }
    // The rows of a table as "1 100a | 2 ...".
    QString Stored(const QByteArray& columns) {
        QStringList rows;
        auto& s = db.Sql("select " + columns);
        while (s.Step()) rows << s.Text(0);
        return rows.join(" | ");
    }
};

TEST_F(UiTest, Picture) {
    Driver driver;
    MdiFrame frame;
    frame.resize(900, 600);
    auto& system = frame.AddMenu("&System");
    system.addAction("Koniec");
    frame.SetWindowMenu(frame.AddMenu("&Okno", 20));
    driver.Open(&frame);
    auto& w = driver.Open(new TFTachim(db, &frame));
    driver.Fill("N1", "1001");
    driver.Fill("N2", "1002");
    driver.Fill("F1", "1,55");
    driver.Press("Skośna");
    for (int i = 0; i < 5; ++i)
        driver.FillRow(
            "Grid", -1,
            {{"Nr", QString::number(200 + i)}, {"F1", "12.3456"}, {"F2", "123,45"}, {"Typ1", i % 2 ? "2" : "1"}});
    driver.Use(frame);
    driver.Picture("/tmp/ui.png");
    EXPECT_EQ(driver.Told(), QStringList());
    w.Close();
}

}  // namespace
}  // namespace platform
