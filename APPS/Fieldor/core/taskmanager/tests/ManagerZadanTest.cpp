#include "APPS/Fieldor/core/taskmanager/TManagerZadan.h"

#include <QScopedValueRollback>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/points/windows/DlgObiekty.h"
#include "APPS/Fieldor/core/taskmanager/TaskImport.h"
#include "APPS/Fieldor/core/tasks/windows/tests/PolarWindow.h"
#include "PLATFORM/data/Query.h"

using namespace fieldor;
using platform::Driver;
using platform::Prompts;

namespace {

void FillWithTasks(platform::Database& job) {
    for (const char* sql :
         {"insert into MASTER (Type, N1, X1, Y1, H1, Operat) values ('TAH', '1', 100, 200, 50, 'P.12'),"
          "('PLP', '7', null, null, null, null), ('TAH', '2', 300, 400, null, null), ('XYZ', '1', null, null, null, "
          "'P.9')",
          "insert into DETAIL (Master, Nr, F1, F2) values (1, '10', 100, 10), (1, '11', 200, 20), (3, '12', 0, 30),"
          "(2, '10', null, null)"})
        platform::Query(job, sql).Execute();
}

struct ManagerZadan : PolarWindow {
    platform::DataGrid* grid = nullptr;

    ManagerZadan() {
        FillWithTasks(session.Database());
        driver.Open(new TManagerZadan(session, &owner));
        grid = &driver.Find<platform::DataGrid>("Grid");
        driver.Wait();
    }
    void Mark(const std::vector<std::int64_t>& tasks) { grid->MarkRows(tasks); }
    std::string Listed() {
        QStringList ids;
        for (int row = 0; row < driver.Rows("Grid"); ++row) ids << driver.Cell("Grid", row, "ID");
        return ids.join(u' ').toStdString();
    }
    std::int64_t Current() { return grid->Watched->Id(); }
};

}  // namespace

TEST_F(ManagerZadan, MarkedTasksAreRecalculatedWithoutQuestions) {
    AddPoints({{"10", 1, 1}, {"12", 1, 1}});
    {
        const QScopedValueRollback moved(session.Setup().kolizja, 0);
        AddPoints({{"1", 101, 200}});
    }
    Mark({1, 4});
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("10"), "101 210 0");
    EXPECT_EQ(Stored("11"), "81 200 0");
    EXPECT_EQ(Stored("12"), "1 1 0");
    EXPECT_EQ(driver.Told(), QStringList("Nieznany typ zadania"));
    EXPECT_EQ(session.Setup().kolizja, 3);
    EXPECT_FALSE(session.Setup().RefreshPoints);
}

TEST_F(ManagerZadan, MarkedTasksArePrintedIntoTheBuffer) {
    Mark({1, 3});
    driver.Press("PrintBtn");
    EXPECT_TRUE(ReportText().contains("Stanowisko:\t2")) << ReportText().join('\n').toStdString();
    EXPECT_FALSE(session.Setup().DrukDoBufora);
}

TEST_F(ManagerZadan, OnlyMarkedTasksAreDeletedAndNoneThatIsOpen) {
    Mark({1, 3});
    driver.Reply("Skasować zaznaczone zadania?", Prompts::Answer::No);
    driver.Press("SBClear");
    EXPECT_EQ(Listed(), "1 2 3 4");
    driver.Reply("Skasować zaznaczone zadania?", Prompts::Answer::Yes);
    driver.Press("SBClear");
    EXPECT_EQ(Listed(), "2 4");
}

TEST_F(ManagerZadan, ATaskThatIsOpenStaysWhereItIs) {
    QWidget& manager = driver.Window();
    grid->GoToCell(2, 0);
    Open("TAH", 3);
    driver.Use(manager);
    for (const char* command : {"SBClear", "Wytnijwiersz1", "Wstawwiersz1"}) {
        driver.Press(command);
        EXPECT_EQ(driver.Told(), QStringList("To zadanie jest aktualnie edytowane")) << command;
    }
    EXPECT_EQ(Listed(), "1 2 3 4");
}

TEST_F(ManagerZadan, TasksAreMarkedAndFilteredByTheirKinds) {
    Mark({2});
    driver.Press("Zannaczzadaniategotypu1");
    EXPECT_EQ(grid->MarkedRows(), std::vector<std::int64_t>({1, 2, 3}));
    driver.Press("Filtrujpozaznaczonych1");
    EXPECT_EQ(Listed(), "1 2 3");
    driver.Press("Filtrujpotymtypie1");
    EXPECT_EQ(Listed(), "1 3");
    driver.Press("SBSelectAll");
    EXPECT_EQ(grid->MarkedRows(), std::vector<std::int64_t>({1, 3}));
    driver.Press("Usufiltr1");
    EXPECT_EQ(Listed(), "1 2 3 4");
    EXPECT_EQ(grid->MarkedRows(), std::vector<std::int64_t>({1, 3}));
    driver.Press("SBUnselect");
    EXPECT_TRUE(grid->MarkedRows().empty());
}

TEST_F(ManagerZadan, ANumberIsFoundInRowsThenInTheList) {
    const auto next = [this] {
        driver.Press("FindNextSB");
        return Current();
    };
    EXPECT_FALSE(driver.Find("FindNextSB").isVisible());
    driver.ReplyInput("Wprowadź numer pikiety", "10");
    driver.Press("FindSB");
    EXPECT_EQ(Current(), 1);
    EXPECT_EQ(next(), 2);
    driver.ReplyInput("Wprowadź numer pikiety", "1");
    driver.Press("FindSB");
    EXPECT_EQ(Current(), 1);
    EXPECT_EQ(next(), 4);
    EXPECT_EQ(next(), 4);
    EXPECT_EQ(driver.Told(), QStringList("Nie znaleziono"));
    EXPECT_FALSE(driver.Find("FindNextSB").isVisible());
}

TEST_F(ManagerZadan, APointIsRenumberedInAllTasks) {
    driver.ReplyInput("Wprowadź stary numer", "10");
    driver.ReplyInput("Wprowadź nowy numer", "20");
    driver.Press("SBNum");
    EXPECT_EQ(driver.Told(), QStringList("Ilość wymian = 2 (Uwaga - należy wykonać ponowne przeliczenia)"));
    driver.ReplyInput("Wprowadź stary numer", "");
    driver.ReplyInput("Wprowadź nowy numer", "20");
    driver.Press("SBNum");
    EXPECT_EQ(Count("select count(*) from DETAIL where Nr = '20'"), 2);
    EXPECT_EQ(Count("select count(*) from MASTER where N2 = '20'"), 0);
}

TEST_F(ManagerZadan, PointsAreFiledWithTheirTasks) {
    AddPoints({{"10", 1, 1}, {"11", 1, 1}, {"12", 1, 1}});
    grid->GoToCell(2, 0);
    driver.ReplyInput("Wpisz nr operatu", "P'13\"");
    driver.Press("Edydujnroperatu1");
    driver.Press("NadajpikietomnrOperatu1");
    EXPECT_EQ(session.Points().GetPktField(u"10", u"Operat"), "P.12");
    EXPECT_EQ(session.Points().GetPktField(u"12", u"Operat"), "P'13\"");
}

TEST_F(ManagerZadan, MarkedTasksOfAnotherJobAreCopied) {
    const QDir jobs(fDir.path());
    jobs.mkdir("sasiad");
    CreateJobTables(jobs.filePath("sasiad"));
    FillWithTasks(Job(jobs.filePath("sasiad")).Database());
    QDir::setCurrent(jobs.path());
    driver.OnDialog("TDlgObiekty", [](Driver& d) {
        d.Choose("Lista", "sasiad");
        d.Press("OKBtn");
    });
    driver.Press("ImportBtn");
    QDir::setCurrent("/");

    auto* import = owner.findChild<TaskImport*>();
    ASSERT_TRUE(import);
    EXPECT_TRUE(import->windowTitle().endsWith("sasiad]")) << import->windowTitle().toStdString();
    driver.Use(*import);
    driver.Find<platform::DataGrid>("Grid").MarkRows({1, 3});
    driver.Press("Skopiuj zadanie");
    EXPECT_EQ(Count("select count(*) from MASTER"), 6);
    EXPECT_EQ(Count("select count(*) from DETAIL where Master = 5"), 2);
    EXPECT_EQ(Count("select count(*) from DETAIL where Master = 6 and Nr = '12'"), 1);
}
