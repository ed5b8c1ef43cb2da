#include <QTest>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/JobFolders.h"
#include "APPS/Fieldor/sketch/windows/SketchWindow.h"
#include "APPS/Fieldor/tests/RunningProgram.h"

using namespace fieldor;
using platform::Driver;
using platform::Prompts;

namespace {

struct WholeRoad : RunningProgram {
    // Keys come as the window system sends them, so menus and shortcuts see them first. "\n" is Enter.
    void Key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(QApplication::activeWindow()->windowHandle(), key, modifiers);
        driver.Wait();
    }
    void Type(const QByteArray& text) {
        for (const char letter : text) {
            QWindow* window = QApplication::activeWindow()->windowHandle();
            letter == '\n' ? QTest::keyClick(window, Qt::Key_Return) : QTest::keyClick(window, letter);
            driver.Wait();
        }
    }

    // "number,X,Y,H,kind", each into the dialog, which comes again until it is cancelled.
    void EnterPoints(const QStringList& points) {
        for (const QString& point : points)
            driver.OnDialog("TDlgChkpkt", [values = point.split(u',')](Driver& d) {
                for (int i = 0; const char* edit : {"Nr", "X", "Y", "H"}) d.Fill(edit, values[i++]);
                d.Choose("Typ", values.last());
                d.Press("OK");
            });
        driver.OnDialog("TDlgChkpkt", [](Driver& d) { d.Press("Anuluj"); });
        Run("&Punkty>&Wpis");
    }
    void Fill(const Driver::Cells& edits) {
        for (const auto& [name, text] : edits) driver.Fill(name, text);
    }
    void ExpectPoint(const char* nr, double X, double Y, double H) {
        const Punkt point = Point(nr);
        EXPECT_LT(std::hypot(point.X - X, point.Y - Y, point.H - H), 0.0005)
            << nr << ": " << point.X << ' ' << point.Y << ' ' << point.H;
    }
    void ExpectReported(const QStringList& texts) {
        for (const QString& text : texts)
            EXPECT_TRUE(ReportText().contains(text)) << text.toStdString() << " in " << ReportText().toStdString();
    }
    // Opens a stored task from the task manager and prints it.
    QString ReportOfTask(int row) {
        Run("&System>&Menedżer zadań");
        driver.Find<platform::DataGrid>("Grid").Watched->GoToRow(row);
        driver.Press("OpenZadBtn");
        driver.Use(*main->ActiveChild());
        driver.Press("SBPrint");
        return ReportText();
    }
};

}  // namespace

// The line gives the station S its height. From there A lies in the north and B in the east; the circle's zero points
// 10 gon west of north. The pickets stand at the corners of 3-4-5 triangles.
TEST_F(WholeRoad, FromANewJobToItsRecalculationOnAnotherDay) {
    driver.OnDialog("TDlgObiekty", [](Driver& d) {
        d.ReplyInput("Nazwa", "Lipowa");
        d.Press("Utworz");
        d.Press("OKBtn");
    });
    Start();
    const QString job = session->Job().Folder();
    EnterPoints({"A,5100,7000,101,Osnowa XYH", "B,5000,7080,99,Osnowa XYH", "S,5000,7000,,Osnowa XY",
                 "Rp1,4950,6990,100,Osnowa H", "Rp2,5040,7110,100.806,Osnowa H"});

    Run("Po&miary>&Niwelacja techniczna");
    Fill({{"N1", "Rp1"}, {"N2", "Rp2"}});
    driver.FillRow("Grid", -1, {{"F1", "1500"}, {"Nr1", "Rp1"}});
    driver.FillRow("Grid", -1, {{"F1", "1700"}, {"F2", "1200"}, {"Nr1", "S"}});
    driver.FillRow("Grid", -1, {{"F3", "1950"}, {"Nr1", "20"}, {"NR2", "właz"}});
    driver.FillRow("Grid", -1, {{"F2", "1200"}, {"Nr1", "Rp2"}});
    driver.Reply("Odchyłka = -0.006", Prompts::Answer::Yes);
    driver.Press("SBCalc");
    ExpectPoint("S", 5000, 7000, 100.303);
    ExpectPoint("20", 0, 0, 100.053);
    driver.Press("SBPrint");
    ExpectReported({"Reper końcowy Rp2 H = 100.806", "Odchyłka -0.006 m", "1950 -0.250 100.053 20 0.000 właz"});
    const QString lineReport = ReportText();

    Run("Po&miary>&Tachimetria");
    Fill({{"N1", "S"}, {"F1", "1.55"}, {"N2", "A"}, {"F2", "10.001"}, {"N3", "B"}, {"F3", "109.999"}});
    driver.FillRow("Grid", -1, {{"Nr", "101,SLO"}, {"F1", "69.0334"}, {"F2", "50"}, {"F3", "100"}, {"F4", "1.6"}});
    driver.FillRow("Grid", -1, {{"F1", "210"}, {"F2", "25"}, {"F3", "59.0334"}, {"F4", "2"}});
    ExpectPoint("101", 5030, 7040, 100.253);
    ExpectPoint("102", 4980, 7000, 114.853);
    driver.Press("SBPrint");
    ExpectReported({"(St. S)", "H=100.303", "Odchyłka nawiązania 0.0020", "5030.00 7040.00 100.253"});
    const QString stationReport = ReportText();

    driver.Press("SBSzkic");
    auto* sketch = dynamic_cast<TFSzkic*>(main->ActiveChild());
    ASSERT_TRUE(sketch);
    for (const char* nr : {"S", "A", "B", "101", "102"}) EXPECT_TRUE(sketch->ObjectList.FindPoint(nr)) << nr;

    const QStringList computed = JobContents();
    Quit();  // with all windows open
    Start(job);
    ExpectJobContents(computed);

    session->Database().Execute(
        "update MASTER set F1 = 9 where Type = 'NWT';"
        "update MASTER set H1 = 9 where Type = 'TAH';"
        "update DETAIL set H = 9 where H is not null;"
        "update DETAIL set X = 9, Y = 9 where X is not null;"
        "update DETAIL set F4 = 9, F5 = 9 where F5 is not null");
    ASSERT_NE(JobContents(), computed);
    RecalculateAll();
    ExpectJobContents(computed);
    EXPECT_EQ(ReportOfTask(0), lineReport);
    EXPECT_EQ(ReportOfTask(1), stationReport);
    EXPECT_EQ(driver.Told(), QStringList());
}

TEST_F(WholeRoad, APageOfALevellingBookNeedsNoMouse) {
    Start(CreateJob(dir.path(), "Lipowa").value());
    session->Points().SavePkt({"Rp1", 0, 0, 100});
    Key(Qt::Key_M, Qt::AltModifier);
    Key(Qt::Key_N);
    ASSERT_TRUE(main->ActiveChild());
    driver.Use(*main->ActiveChild());

    // The start is known; the end and its height are typed, and the length. Enter passes the box for storing heights.
    Type("Rp1\n\nRp2\n100,806\n250\n\n");
    // Back, intermediate and forward sight, number, comment. Numbers go on by themselves.
    Type("1500\n\n\n\n\n");
    Type("\n1650\n\n11\nkrata\n");
    Type("1700\n\n1200\n\n\n");
    Type("\n\n1200\nRp2\n\n");
    // A sight was forgotten: a row is made for it, and filled.
    Key(Qt::Key_Up);
    Key(Qt::Key_Insert, Qt::ControlModifier);
    Type("\n1950\n\n13");
    driver.Reply("Odchyłka = -0.006\r\nOdchyłka dopuszczalna = 0.020", Prompts::Answer::Yes);
    Key(Qt::Key_O, Qt::ControlModifier);  // in the middle of a cell
    ExpectPoint("11", 0, 0, 99.85);
    ExpectPoint("12", 0, 0, 100.303);
    ExpectPoint("13", 0, 0, 100.053);
    ExpectPoint("Rp2", 0, 0, 100.806);

    Key(Qt::Key_R, Qt::ControlModifier);  // the main menu has this key too
    ExpectReported({"Niwelacja geometryczna (Rp1 Rp2)", "1650 -0.150 99.850 11 0.001 krata",
                    "Suma pomiarów: w przód: 2400 ; wstecz: 3200"});
    ASSERT_EQ(QApplication::activeWindow(), &main->FEdytor());
    main->FEdytor().Printer().setOutputFileName(dir.filePath("dziennik.pdf"));
    driver.OnDialog("QPrintDialog", [this](Driver&) { Key(Qt::Key_Return); });
    Key(Qt::Key_P, Qt::ControlModifier);
    EXPECT_GT(QFileInfo(dir.filePath("dziennik.pdf")).size(), 1000);
    EXPECT_EQ(driver.Told(), QStringList());
}
