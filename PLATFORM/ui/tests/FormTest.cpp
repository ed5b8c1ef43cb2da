#include <QTemporaryDir>
#include <QVBoxLayout>

#include "PLATFORM/ui/Bound.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/testing/Driver.h"

namespace platform {
namespace {

// A form with one table, two edits, a grid and a button, as small as a task window can be.
struct Window : Form {
    Table Ms;
    int pressed = 0;
    explicit Window(Database& db) : Ms(db, "MASTER", this) {
        for (const char* c : {"ID", "N1", "F1"}) Ms.Stored(c);
        Ms.Open();
        auto* rows = new QVBoxLayout(this);
        rows->addWidget(new BoundEdit(Ms, "N1"));
        rows->addWidget(&(new BoundEdit(Ms, "F1"))->SetNumber());
        auto* grid = new DataGrid(Ms, {{"N1", "Numer", 12}, {.field = "F1", .number = true}});
        grid->setObjectName("Grid");
        rows->addWidget(grid);
        auto* button = new QPushButton("&Oblicz");
        button->setObjectName("SBCalc");
        OnClick(button, [this] {
            ++pressed;
            Ms.PostIfModified();
        });
        rows->addWidget(button);
    }
};

struct UiTest : testing::Test {
    QTemporaryDir dir;
    Database db{dir.filePath("POINTS.DB")};
    UiTest() { db.Sql("create table MASTER(ID integer primary key autoincrement, N1 text, F1 real)").Run(); }
    QString Stored(const char* column, int row = 1) {
        auto& s = db.Sql(QByteArray("select ") + column + " from MASTER where ID=?").Bind(1, std::int64_t(row));
        const QString text = s.Step() ? s.Text(0) : "no row";
        s.Reset();
        return text;
    }
};

TEST_F(UiTest, ACommandStoresWhatIsBeingTyped) {
    Driver driver;
    driver.Open(new Window(db));
    driver.Type("N1", "100a");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("N1"), "100a");
}

TEST_F(UiTest, ARefusedNumberKeepsTextAndFocusAndStopsTheCommand) {
    Driver driver;
    auto& w = driver.Open(new Window(db));
    driver.Type("F1", "12,5x");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("„12,5x” nie jest liczbą"));
    EXPECT_EQ(w.pressed, 0);
    EXPECT_EQ(driver.Text("F1"), "12,5x");
    EXPECT_TRUE(driver.Find("F1").hasFocus());
    driver.Type("F1", "12,5");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("F1"), "12.5");
}

TEST_F(UiTest, RowsAreTypedIntoTheGrid) {
    Driver driver;
    driver.Open(new Window(db));
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"F1", "2,25"}});
    driver.FillRow("Grid", -1, {{"N1", "2"}, {"F1", "3.5"}});
    driver.Close();
    EXPECT_EQ(Stored("N1") + " " + Stored("F1"), "1 2.25");
    EXPECT_EQ(Stored("N1", 2) + " " + Stored("F1", 2), "2 3.5");
    EXPECT_EQ(Stored("N1", 3), "no row");
}

}  // namespace
}  // namespace platform
