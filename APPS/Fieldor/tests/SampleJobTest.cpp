#include "APPS/Fieldor/sample/SampleJob.h"

#include "APPS/Fieldor/core/data/testing/FormerJobs.h"
#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "APPS/Fieldor/network/adjustment/NetworkRun.h"
#include "APPS/Fieldor/tests/RunningProgram.h"
#include "PLATFORM/ui/testing/WillingUser.h"

using namespace fieldor;

struct SampleJob : RunningProgram {
    void CorrectPicket(const char* column, const char* value, bool ofNextStation = false) {
        Run("&Rejestrator>&Edycja pomiarów tachimetrycznych");
        if (ofNextStation) Run("&Okno>Następne zadanie");
        driver.FillRow("Grid", 3, {{column, value}});
        driver.OnDialog("TDlgMsg", [](platform::Driver& d) { d.Press("YesBtn"); });
        driver.Press("SBCalc");
        driver.Close();
    }
};

TEST_F(SampleJob, IsComputedConsistentAndAtRest) {
    const auto made = MakeSampleJob(TEST_DATA "/../sample/Olszynek.txt", dir.filePath("Olszynek"));
    ASSERT_TRUE(made) << made.error().toStdString();
    Start(dir.filePath("Olszynek"));
    EXPECT_NEAR(Point("502").H, 117.948, 1e-6) << "levelled, with the misclosure spread";
    EXPECT_NEAR(Point("610").H, 117.9, 0.1);
    for (const char* nr : {"301", "302", "303", "401", "402", "403", "601", "610"})
        EXPECT_LT(DistPkt(Point(nr), Point("1202")), 120) << nr;
    for (const int nr : {1, 4, 8, 17, 24, 101, 108, 117, 124})  // measured once more from the recorded stations
        EXPECT_LT(DistPkt(Point(QString::number(nr)), Point(QString::number(2000 + nr))), 0.02) << nr;
    EXPECT_EQ(Point("2101").kod, "BUD");
    EXPECT_LT(DistPkt(Point("702"), {{}, 5796331.07, 7483497.52}), 0.02) << "the traverse";
    EXPECT_LT(DistPkt(Point("928"), Point("28")), 0.05) << "the transformation";
    EXPECT_LT(DistPkt(Point("T13"), Point("T2")), 10) << "the route";

    const QStringList before = JobContents();
    {
        const platform::WillingUser user({});  // has the misclosures spread again
        RecalculateAll();
        EXPECT_EQ(user.Told(), QStringList());
    }
    platform::Prompts::Use(&driver);
    ExpectJobContents(before);
    EXPECT_EQ(driver.Told(), QStringList());

    Run("&Rejestrator>&Edycja pomiarów tachimetrycznych");
    driver.Fill("F1", "1.560");
    EXPECT_TRUE(driver.Close()) << "the same height is no change";
    CorrectPicket("F2", "22.156");
    EXPECT_EQ(driver.Told(), QStringList());

    for (const NetworkKind kind : {NetworkKind::Plane, NetworkKind::Levelling}) {
        driver.Reply("Wykonać obliczenia", platform::Prompts::Answer::Yes);
        EXPECT_EQ(RunNetworkAdjustment(*session, kind), RunEnd::Done);
        EXPECT_EQ(session->Mesg().Lines.filter("Uwaga"), QStringList());
    }
}

TEST_F(SampleJob, GivesTheSamePointsWhenAFormerVersionHasStoredIt) {
    // That version kept neither the switches of a task's window nor numbers for the rows of the points.
    const auto contents = [this] {
        return JobContents().replaceInStrings(QRegularExpression("^POINTS ID=\\d+| State=.*"), "");
    };
    const QString job = dir.filePath("Olszynek");
    ASSERT_TRUE(MakeSampleJob(TEST_DATA "/../sample/Olszynek.txt", job));
    Start(job);
    const QStringList before = contents();
    session->CloseJob();
    MakeFormer(job);
    EXPECT_TRUE(main->OpenJob(job));
    EXPECT_EQ(driver.Told().filter("dawna wersja nie otworzy").size(), 1);
    EXPECT_EQ(contents(), before);
    {
        const platform::WillingUser user({});
        RecalculateAll();
        EXPECT_EQ(user.Told(), QStringList());
    }
    platform::Prompts::Use(&driver);
    EXPECT_EQ(contents(), before);
    for (const auto& [number, left, isOfNext] : {std::tuple("7777", "2001", false), {"7778", "2005", true}}) {
        CorrectPicket("Nr", number, isOfNext);
        EXPECT_EQ(session->Mesg().Lines.filter("Usuń te, których nie ma w terenie (1): ").filter(left).size(), 1);
    }
}

TEST_F(SampleJob, ReportsOfANetworkAreItsOwnWhateverWasAdjustedSince) {
    ASSERT_TRUE(MakeSampleJob(TEST_DATA "/../sample/Olszynek.txt", dir.filePath("Olszynek")));
    Start(dir.filePath("Olszynek"));
    session->Setup().naglowek = 0;
    session->Setup().rap_obiekt = true;
    session->Setup().rap_czas = false;
    const auto adjust = [&](NetworkKind kind) {
        driver.Reply("Wykonać obliczenia", platform::Prompts::Answer::Yes);
        ASSERT_EQ(RunNetworkAdjustment(*session, kind), RunEnd::Done);
    };
    const auto printed = [&](const QStringList& codes) {
        std::string reports;
        for (const QString& code : codes) {
            platform::Table tasks(session->Database(), "MASTER");
            tasks.SetRange("Type", code);
            tasks.Open();
            const std::int64_t id = tasks.Id();
            EXPECT_TRUE(RunStoredTask(*session, code, id, "SBPrint")) << code.toStdString();
            EXPECT_TRUE(ReportText().contains(QString("[%1]").arg(id))) << ReportText().toStdString();
            reports += ReportText().toStdString() + '\n';
        }
        return reports;
    };
    const QStringList plane = {"+PT", "+BK", "+KT"}, levelling = {"+PH", "+DH"};
    adjust(NetworkKind::Plane);
    const std::string ofPlane = printed(plane);
    adjust(NetworkKind::Levelling);
    const std::string ofLevelling = printed(levelling);
    EXPECT_EQ(printed(plane), ofPlane);
    adjust(NetworkKind::Plane);
    EXPECT_EQ(printed(levelling), ofLevelling);

    // The kinds that the sample doesn't use are printed under their own numbers too.
    session->Database().Sql("insert into MASTER (Type) values ('+KR'), ('+AZ'), ('+NP'), ('+GP')").Run();
    printed({"+KR", "+AZ", "+NP", "+GP"});
}

TEST_F(SampleJob, HasAHeapToMeasure) {
    ASSERT_TRUE(MakeSampleJob(TEST_DATA "/../sample/Olszynek.txt", dir.filePath("Olszynek")));
    Start(dir.filePath("Olszynek"));
    Run("Po&miary>Objętość m&as ziemi");
    driver.ReplyInput("Podaj kod", "HAL");
    driver.Press("KodBtn");
    driver.Fill("Obwodnica", "H1,H2,H3,H4,H5,H6,H7,H8,H9,H10,H11,H12");
    driver.Fill("Poziom", "118.40");
    driver.Press("SBCalc");
    EXPECT_EQ(session->Mesg().Lines, QStringList("Objętość = 997.50")) << "as by trying every three points";

    platform::Form& window = *main->ActiveChild();
    driver.Choose("RBTypObliczen", "Różnica poziomów");
    const QString deleted[] = {"H20", "H19"};
    for (const int list : {0, 1}) {  // the heap is chosen in the first one
        driver.Use(window);
        driver.Find<QTabBar>("TabWyborListy").setCurrentIndex(list);
        Run("&Punkty>&Edycja");
        session->Database().Execute(("delete from POINTS where Nr = '" + deleted[list] + "'").toUtf8());
        window.Show();
        EXPECT_TRUE(session->Mesg().Lines.last().endsWith("nie liczą się do objętości (1): " + deleted[list]));
    }
}

TEST_F(SampleJob, IsMadeWholeOrNotAtAll) {
    QFile text(dir.filePath("zly.txt"));
    ASSERT_TRUE(text.open(QIODevice::WriteOnly));
    text.write("punkt 1 10 20 - OSP 1\nwiersz Nr=2\n");
    text.close();
    EXPECT_EQ(MakeSampleJob(text.fileName(), dir.filePath("zly")).error(), "line 2: not understood");
    EXPECT_FALSE(QFileInfo::exists(dir.filePath("zly")));
}
