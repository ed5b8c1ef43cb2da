// Points that are known in both systems, from which a transformation finds its parameters.
#include "APPS/Fieldor/measurements/windows/tests/TwoSystems.h"

using namespace fieldor;

TEST_F(PlaneTransformation, FitPointsGiveTheParametersAtOnce) {
    session.Setup().nr_strefy =
        kSystem2000;  // an architect's drawing has its corners on the axes in a national job, too
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1"});
    driver.Press("BitBtn2");
    EXPECT_EQ(driver.Told(), QStringList("Za mało punktów dostosowania"));
    AddFitPoints({"2", "3", "4"});
    Exclude(3);  // a metre off
    driver.Press("BitBtn2");
    EXPECT_EQ(driver.Text("F1") + ' ' + driver.Text("F2") + ' ' + driver.Text("F3"), "1.0000 0.0000 0.0000");
    EXPECT_EQ(driver.Cell("Grid", 3, "F3"), "1.00");
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("Wyłączony z obliczeń: 4  Mp=1.00")) << ReportText().join('\n').toStdString();
    Exclude(3);
    driver.Press("BitBtn2");
    Exclude(3);
    driver.Press("OkBtn");  // without it again, though nobody has pressed "Oblicz"

    GoBackTo(transformation);
    driver.Fill("F4", "0.5");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    driver.FillRow("Grid", -1, {{"Nr", "2"}, {"Nr1", "2n"}});
    EXPECT_EQ(Stored("9w"), "980 10 101.5");
    EXPECT_EQ(Stored("2n"), "1000 100 0");  // without a height as before
    Punkt point;
    ASSERT_TRUE(session.Points().FindPkt(u"9w", point));
    EXPECT_EQ(point.kod, "KB");
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("Transformacja punktów metodą Helmerta"))
        << ReportText().join('\n').toStdString();
}

// Two points always fit. In a national job the corner of a drawing at (0, 0) has no coordinates until they are typed.
TEST_F(PlaneTransformation, AFitPointWithoutCoordinatesIsNamed) {
    AddPoints({{"0", 0, 0}, {"0w", 1000, -500}});
    session.Setup().nr_strefy = kSystem2000;
    OpenBoth();
    AddFitPoints({"1", "2", "0"});
    driver.Press("BitBtn2");
    EXPECT_EQ(driver.Told(), QStringList("Pominięto punkty dostosowania bez kompletu współrzędnych (1): 0"));
    driver.FillRow("Grid", 2, {{"X", "0"}, {"Y", "0"}});
    driver.Press("BitBtn2");
    EXPECT_EQ(driver.Told(), QStringList());
    EXPECT_EQ(driver.Cell("Grid", 2, "F3"), "0.00");
}

// Whoever presses "OK" at once never sees how far they are apart.
TEST_F(PlaneTransformation, APartnerThatBelongsToAnotherPointIsTold) {
    for (const auto& [partner, error] : {std::pair("3w", ""), {"4w", "Punkty dostosowania nie pasują do siebie"}}) {
        SCOPED_TRACE(partner);
        OpenBoth();
        AddFitPoints({"1", "2"});
        driver.FillRow("Grid", -1, {{"Nr", "3"}, {"Nr1", partner}});
        driver.Press("OkBtn");
        const QStringList told = driver.Told();
        EXPECT_EQ(told.size(), *error ? 1 : 0);
        EXPECT_TRUE(told.join(u' ').contains(error));
    }
}

TEST_F(PlaneTransformation, FitPointsThatHaveMovedTakeTheTransformedOnesAlong) {
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.FillRow("Grid", 2, {{"F1", "953"}});  // 3w as an old map has it
    driver.Press("BitBtn2");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    const std::int64_t id = transformation.Ms.Id();
    driver.Close();
    const auto move = [&](double x) {
        AddPoints({{"1w", 1000 + x, 0}, {"2w", 1000 + x, 100}, {"3w", 900, 0}});
        session.Mesg().Lines.clear();
        const MessageMode collected(session.Mesg(), TMsgType::mtWsad);
        RunInBatch("TRF", id, "SBCalc");
    };
    move(3);
    EXPECT_EQ(Stored("9w"), "983 10 101") << "3w was typed";
    EXPECT_EQ(session.Mesg().Lines,
              QStringList("Parametry obliczono z obecnych współrzędnych punktów dostosowania (2): 1w 2w"));

    Open(QStringLiteral("TRF"), id);
    driver.Fill("X2", "0");
    driver.Reply("w bazie są jeszcze punkty", Prompts::Answer::Yes);
    driver.Close();
    move(0);
    EXPECT_EQ(Stored("9w"), "-3.333 10 101") << "typed parameters stay";
}

// The next day they are opened by themselves.
TEST_F(PlaneTransformation, CorrectedFitPointsTellThatTheirTransformationIsDue) {
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2"});
    const std::int64_t points = dynamic_cast<TaskWindow&>(driver.Window()).Ms.Id();
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9n"}});
    const std::int64_t id = transformation.Ms.Id();
    driver.Close();
    for (const char* Y : {"100", "110"}) {
        Open("TRP", points);
        driver.FillRow("Grid", 1, {{"F2", Y}});
        driver.Press("OkBtn");
        EXPECT_EQ(DueTasks(session.Database()), Y == std::string("110") ? TaskIds{id} : TaskIds()) << Y;
    }
    ASSERT_TRUE(RunInBatch("TRF", id, "SBCalc"));
    EXPECT_EQ(DueTasks(session.Database()), TaskIds());
}

TEST_F(PlaneTransformation, OneOfAnOlderVersionFollowsItsFitPointsToo) {
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    const std::int64_t id = transformation.Ms.Id();
    driver.Close();
    for (const char* sql :
         {"update MASTER set State = null", "update DETAIL set State = null", "pragma user_version = 5"})
        session.Database().Execute(sql);
    const TSetup setup = session.Setup();
    session.OpenJob(session.Job().Folder());
    session.Setup() = setup;

    AddPoints({{"1w", 1003, 0}, {"2w", 1003, 100}, {"3w", 953, 0}});
    driver.Reply("Współrzędne punktów 1w, 2w, 3w zmieniły się, odświeżyć", Prompts::Answer::Yes);
    Open(QStringLiteral("TRF"), id);
    EXPECT_EQ(Stored("9w"), "983 10 101");
}

TEST_F(PlaneTransformation, RowsFollowParametersThatAMassTransformationHasFoundAnew) {
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    AddPoints({{"1w", 1003, 0}, {"2w", 1003, 100}, {"3w", 953, 0}});
    driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("Anuluj"); });
    driver.Press("SBMas");
    EXPECT_EQ(Stored("9w"), "983 10 101");
}

// One system was typed from a list, and its file is read into the job later.
TEST_F(PlaneTransformation, FitPointsMayGetTheirCoordinatesInTheOtherSystem) {
    const std::initializer_list<Punkt> first = {{"1", 500, 0}, {"2", 600, 0}},
                                       second = {{"1", 5500500, 7400000}, {"2", 5500600, 7400000}};
    for (const auto& [inJob, typed, X, Y] : {std::tuple(first, second, "F1", "F2"), {second, first, "X", "Y"}}) {
        SCOPED_TRACE(X);
        AddPoints(inJob);
        TaskWindow& transformation = OpenBoth();
        auto& parameters = dynamic_cast<TaskWindow&>(driver.Window());
        for (const Punkt& p : typed)
            driver.FillRow(
                "Grid", -1,
                {{"Nr", p.Nr}, {"Nr1", p.Nr}, {X, QString::number(p.X, 'f', 0)}, {Y, QString::number(p.Y, 'f', 0)}});
        driver.Press("BitBtn2");
        GoBackTo(transformation);
        driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
        for (const Punkt& p : typed) AddPoints({{p.Nr, p.X + 0.004, p.Y + 0.002}});
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("9w"), "5500510 7400020 101");
        driver.Close();
        GoBackTo(parameters);
        driver.Close();
    }
}

// The register had no coordinates for it, so that it has kept those of the first system.
TEST_F(PlaneTransformation, AFitPointIsCorrectedInTheFirstSystemWhereControlPointsHaveReplacedTheOthers) {
    AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"3", 500, 100}, {"4", 600, 100}, {"9", 550, 50, 101}});
    AddPoints({{"1w", 1500, 0}, {"2w", 1600, 0}, {"3w", 1500, 100}, {"4w", 1600, 100}});
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3", "4"});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    AddPoints({{"1", 500.4, 0}, {"2", 1600, 0}, {"3", 1500, 100}, {"4", 1600, 100}});
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("9w"), "1549.9 50 101");
}

// Those of the first system were typed from a list.
TEST_F(PlaneTransformation, ACorrectedControlPointMayHaveBothCoordinatesUnderOneNumber) {
    TaskWindow& transformation = OpenBoth();
    for (const auto& [nr, X, Y] : {std::tuple{"1", "499.5", "0"}, {"2", "599.5", "0"}, {"4", "599.5", "100"}})
        driver.FillRow("Grid", -1, {{"Nr", nr}, {"Nr1", nr}, {"X", X}, {"Y", Y}});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    AddPoints({{"1", 500.2, 0}});
    driver.Press("SBCalc");
    EXPECT_NEAR(*transformation.Ms[u"X2"].Number() - *transformation.Ms[u"X1"].Number(), 0.5 + 0.2 / 3, 1e-6);
}

// The own measurement is fitted to the control points, and one of them turns out to be wrong.
TEST_F(PlaneTransformation, AFitPointIsExcludedAfterAllHaveMovedInTheirPlace) {
    for (const bool isMass : {false, true}) {
        SCOPED_TRACE(isMass);
        AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"3", 500, 100}, {"4", 600, 100}, {"9", 510, 20}, {"10", 510, 20}});
        AddPoints({{"1w", 500.2, 0}, {"2w", 600.2, 0}, {"3w", 500.2, 100}, {"4w", 600.7, 100}});
        TaskWindow& transformation = OpenBoth();
        QWidget& parameters = driver.Window();
        AddFitPoints({"1", "2", "3", "4"});
        driver.Press("BitBtn2");
        GoBackTo(transformation);
        if (isMass) {
            TransformInPlace("SBMas", {"1", "2", "3", "4", "9"});
        } else {
            for (const char* nr : {"1", "2", "3", "4", "9"}) driver.FillRow("Grid", -1, {{"Nr", nr}, {"Nr1", nr}});
        }
        AddPoints({{"1", 500.2, 0}});  // as the control point has it
        driver.Use(parameters);
        Exclude(3);
        driver.Press("BitBtn2");
        driver.Close();
        GoBackTo(transformation);
        driver.FillRow("Grid", -1, {{"Nr", "10"}, {"Nr1", "10w"}});
        for (int i = 0; i < 2; ++i) {
            driver.Press("SBCalc");
            EXPECT_EQ(Stored("10w"), "510.2 20 0");
            if (!isMass) EXPECT_EQ(Stored("4") + ' ' + Stored("9"), "600.2 100 0 510.2 20 101");
        }
        driver.Close();
    }
}

// The residuals are as large as what they are moved by.
TEST_F(PlaneTransformation, PointsAreFittedToTheirControlPointsOnce) {
    AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"3", 500, 100}, {"9", 550, 50}});
    AddPoints({{"1w", 500.02, 0}, {"2w", 600.02, 0}, {"3w", 500, 100}});
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    TransformInPlace("SBMas", {"1", "2", "3", "9"});
    const std::string moved = Stored("9");
    EXPECT_NE(moved, "550 50 101");
    for (int time = 0; time < 2; ++time) {
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("9"), moved);
    }
}

// The job has come from another system before. The measurement lies 0.2 m off, and one pair is wrong at first.
TEST_F(PlaneTransformation, FitPointsAreCorrectedAfterAllHaveMovedInTheirPlace) {
    AddPoints({{"1", 500.2, 0}, {"2", 600.2, 0}, {"3", 500.2, 100}, {"4", 600.2, 100}, {"9", 510.2, 20, 101}});
    AddPoints({{"1w", 495, 0}, {"2w", 595, 0}, {"3w", 495, 100}});
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=5 Y2=0 F1=0 F2=1");
    TransformInPlace("SBMas", {"1w", "2w", "3w"});
    driver.Press("SBNowy");
    auto& transformation = dynamic_cast<TaskWindow&>(driver.Window());
    OpenParameters();
    AddFitPoints({"1", "2"});
    driver.FillRow("Grid", -1, {{"Nr", "4"}, {"Nr1", "3w"}});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    TransformInPlace("SBMas", {"1", "2", "3", "4", "9"});
    OpenParameters();
    driver.FillRow("Grid", 2, {{"Nr", "3"}});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("3") + ", " + Stored("9"), "500 100 0, 510 20 101");
    AddPoints({{"1w", 500, 1}, {"2w", 600, 1}, {"3w", 500, 101}});
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("3") + ", " + Stored("9"), "500 101 0, 510 21 101");
    driver.Told();
}

// As when the whole job goes over from the system 2000 to 1992. The site grid has no place there.
TEST_F(PlaneTransformation, AFitFollowsControlPointsIntoAnotherSystem) {
    AddPoints({{"1w", 5788500, 7499000}, {"2w", 5788600, 7499000}});
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2"});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.Press("SBNowy");
    FillHeader(driver, "X1=5788000 Y1=7499000 X2=486000 Y2=635000 F1=0 F2=1");
    TransformInPlace("SBMas", {"1w", "2w"});
    driver.Close();
    driver.Reply("Współrzędne punktów 1w, 2w zmieniły się, odświeżyć", Prompts::Answer::Yes);
    Open("TRF", 1);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    EXPECT_EQ(Stored("9w"), "486510 635020 101");
}

// A task keeps them as they were before all points moved on, half a metre from their partners.
TEST_F(PlaneTransformation, FitPointsOfBeforeTwoTransformationsGiveNoWarning) {
    AddPoints({{"1w", 500.4, 0}, {"2w", 600.4, 0}, {"3w", 500.4, 50}});
    OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.Press("OkBtn");
    for (const char* shift : {"5", "0.03", "-0.03"}) {
        SCOPED_TRACE(shift);
        Open("TFTransfo");
        FillHeader(driver, QString("X1=0 Y1=0 X2=%1 Y2=0 F1=0 F2=1").arg(shift));
        TransformInPlace("SBMas", {"1", "2", "3", "1w", "2w", "3w"});
        driver.Close();
        ASSERT_TRUE(RunInBatch("TRP", Count("select ID from MASTER where Type = 'TRP'"), "SBCalc"));
        EXPECT_EQ((driver.Told() + session.Mesg().Lines).filter("leżą już w układzie wtórnym"), QStringList());
    }
}

TEST_F(PlaneTransformation, ParametersAreThoseOfThePointsAsTheyAre) {
    TaskWindow& transformation = OpenBoth();
    auto& parameters = dynamic_cast<TaskWindow&>(driver.Window());
    AddFitPoints({"1", "2", "3"});
    driver.Press("BitBtn2");
    driver.FillRow("Grid", 1, {{"F1", "1001"}});
    EXPECT_EQ(driver.Text("F1"), "") << "the parameters are those of other points";
    driver.Press("OkBtn");
    const double X = *transformation.Ms[u"X2"].Number();
    EXPECT_NEAR(X, 2951 / 3.0, 1e-6);

    const std::int64_t copy = CopyTask(session.Database(), transformation.Ms.Id());
    for (const bool isOnlyLook : {true, false}) {
        Open("TRF", copy);
        driver.Press("BtnParam");
        for (QWidget* window : QApplication::topLevelWidgets())
            if (auto* opened = qobject_cast<TFTrafoPar*>(window); opened && opened != &parameters && opened->IsOpen())
                driver.Use(*opened);
        if (isOnlyLook) driver.Press("BitBtn3");
    }
    EXPECT_EQ(Count("select count(*) from MASTER where Type = 'TRP'"), 2);
    driver.FillRow("Grid", 1, {{"F1", "1301"}});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.Press("SBCalc");
    EXPECT_EQ(*transformation.Ms[u"X2"].Number(), X) << "the original has its own fit points";
}

TEST_F(PlaneTransformation, ParametersGoToTheTaskThatAskedForThem) {
    TaskWindow& transformation = OpenBoth();
    QWidget& parameters = driver.Window();
    AddFitPoints({"1", "2", "3"});
    GoBackTo(transformation);
    const std::int64_t id = transformation.Ms.Id();
    driver.Press("SBNowy");
    FillHeader(driver, "X1=0 Y1=0 X2=77 Y2=0 F1=0 F2=1");
    driver.Use(parameters);
    driver.Press("BitBtn2");
    EXPECT_EQ(transformation.Ms[u"X2"].Number(), 77);
    ASSERT_TRUE(transformation.Ms.GoTo(id));
    EXPECT_NEAR(*transformation.Ms[u"X2"].Number(), 2950 / 3.0, 1e-6);
}

TEST_F(PlaneTransformation, EachMethodNeedsItsOwnParameters) {
    TaskWindow& transformation = OpenBoth("Afiniczna");
    AddFitPoints({"1", "2"});
    driver.Press("BitBtn2");
    EXPECT_EQ(driver.Told(), QStringList("Zadanie nierozwiązywalne"));  // all on one line
    GoBackTo(transformation);
    FillHeader(driver, "X3=5 Y3=6 H1=1 H2=0 H3=1");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Za mało danych"));
    driver.Fill("H4", "0");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9a"}});
    EXPECT_EQ(Stored("9a"), "515 26 101");
    driver.Choose("EditTYP1", "Helmerta");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Za mało danych"));
}

TEST_F(PlaneTransformation, HausbrandtTakesThePointsOfTheTask) {
    TaskWindow& transformation = OpenBoth("Helmert+Hausbrandt");
    AddFitPoints({"1", "2", "3", "4"});
    driver.Press("BitBtn2");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "4"}, {"Nr1", "4h"}});
    Punkt plain, corrected;
    ASSERT_TRUE(session.Points().FindPkt(u"4h", corrected));
    driver.Choose("EditTYP1", "Helmerta");
    driver.Press("SBCalc");
    ASSERT_TRUE(session.Points().FindPkt(u"4h", plain));
    // A fit point comes nearer to its place in the other system.
    EXPECT_LT(std::hypot(corrected.X - 900, corrected.Y - 101), 0.5 * std::hypot(plain.X - 900, plain.Y - 101));

    driver.Choose("EditTYP1", "Helmert+Hausbrandt");
    session.Database().Execute("delete from MASTER where Type = 'TRP'");
    driver.Press("SBCalc");
    EXPECT_EQ(session.Mesg().Lines.size(), 1);
    EXPECT_TRUE(session.Mesg().Lines.join(' ').startsWith("Nie mogę odnaleźć punktów dostosowania"));
    Punkt uncorrected;
    ASSERT_TRUE(session.Points().FindPkt(u"4h", uncorrected));
    EXPECT_EQ(uncorrected.X, plain.X);
}

TEST_F(PlaneTransformation, FitPointsGoThroughAFile) {
    Open("TFTrafoPar");
    AddFitPoints({"1", "2", "3"});
    Exclude(1);
    AddPoints({{"1", 500.01, 0, 100}});  // corrected meanwhile
    driver.Reply("odświeżyć", Prompts::Answer::Yes);
    const QString path = fDir.filePath("punkty.txt");
    driver.ReplyFiles("Zapisz jako", QStringList(path));
    driver.Press("Zapis do pliku");
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    QByteArray text = file.readAll();
    EXPECT_TRUE(text.startsWith("[Calibration]\r\nType=0\r\nIlePKT=2\r\nNRP1=1\r\nNRW1=1w\r\nPktXP1=500.01\r\n"))
        << text.toStdString();
    file.resize(0);
    file.write(text.replace("NRP1=1\r", "NRR1=7\r").replace("PktXP2=500.00", "PktXP2=5,25"));
    file.close();

    driver.ReplyFiles("Otwórz", QStringList(path));
    driver.Reply("Skasować dane z formularza?", Prompts::Answer::Yes);
    driver.Press("Odczyt z pliku");
    EXPECT_EQ(driver.Rows("Grid"), 2);
    EXPECT_EQ(driver.Cell("Grid", 0, "Nr") + driver.Cell("Grid", 1, "X"), "75.25");

    file.setFileName(path);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    text = file.readAll().replace("PktYW2=0.00", "PktYW2=o");
    file.resize(0);
    file.write(text);
    file.close();
    driver.ReplyFiles("Otwórz", QStringList(path));
    driver.Reply("Skasować dane z formularza?", Prompts::Answer::Yes);
    driver.Press("Odczyt z pliku");
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_EQ(driver.Rows("Grid"), 2);  // as before
}

TEST_F(PlaneTransformation, PointsOfAnotherJobAreMatchedByTheirNumbers) {
    const QDir jobs(fDir.path());
    jobs.mkdir("sasiad");
    CreateJobTables(jobs.filePath("sasiad"));
    Job(jobs.filePath("sasiad"))
        .Database()
        .Execute(
            "insert into POINTS (NrNum, Nr, X, Y, H) values (1, '1', 7, 8, 0), (2, '2', 0, 0, 9), (77, '77', 1, 1, 0)");
    TaskWindow& window = Open("TFTrafoPar");
    QDir::setCurrent(jobs.path());
    const auto back = qScopeGuard([] { QDir::setCurrent("/"); });
    const auto take = [this] {
        driver.OnDialog("TDlgObiekty", [](Driver& d) {
            d.Choose("Lista", "sasiad");
            d.Press("OKBtn");
        });
        driver.OnDialog("TDlgListPkt", [](Driver& d) {
            d.Press(">>");
            d.Press("OK");
        });
        driver.Press("&Dopasuj punkty z innego obiektu");
    };
    take();
    ASSERT_EQ(window.Dt.Count(), 1);  // the others have no place in one of the jobs
    EXPECT_EQ(driver.Cell("Grid", 0, "X") + ' ' + driver.Cell("Grid", 0, "F1"), "500.00 7.00");

    Job(jobs.filePath("sasiad")).Database().Execute("update POINTS set Y = 8.1, H = 5 where Nr = '1'");
    window.Dt.GoToRow(0);
    window.Dt[u"Type"].Set(-1);  // the user has left it out
    window.Dt.Post();
    take();
    ASSERT_EQ(window.Dt.Count(), 1);
    EXPECT_EQ(driver.Cell("Grid", 0, "F2") + ' ' + window.Dt[u"Type"].Text(), "8.10 -1");
}

TEST_F(PlaneTransformation, AnAffineFitStaysOne) {
    auto& window = dynamic_cast<TFTrafoPar&>(Open("TFTrafoPar"));
    window.rodzaj = true;
    int copied = 0;
    window.CopyParam = [&](TFTrafoPar&) { ++copied; };
    window.OkBtnClick();
    EXPECT_EQ(copied, 0) << "there are no parameters yet";
    AddFitPoints({"1", "2", "3"});
    driver.Press("SBCalc");
    const auto id = window.Ms.Id();
    driver.Close();
    ASSERT_TRUE(RunInBatch("TRP", id, "SBCalc") && RunInBatch("TRP", id, "SBPrint"));
    EXPECT_TRUE(ReportText().join(' ').contains("a1=0.0000000000  a2=-1.0000000000 a3=0.0000000000 a4=1.0000000000"))
        << ReportText().join('\n').toStdString();
}

TEST_F(PlaneTransformation, WhatAFileKnowsOfAPairHoldsOverTheJob) {
    QFile file(fDir.filePath("para.txt"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(
        "[Calibration]\r\nIlePKT=3\r\nNRP1=1\r\nPktXP1=77\r\nPktYP1=88\r\nPktXW1=99\r\nakt1=1\r\n"
        "NRP2=2\r\n" /* put in by hand */ "NRP3=3\r\nakt3=1\r\n");
    file.close();
    Open("TFTrafoPar");
    driver.ReplyFiles("Otwórz", QStringList(file.fileName()));
    driver.Press("Odczyt z pliku");
    const auto row = [&] {
        return driver.Cell("Grid", 0, "X") + driver.Cell("Grid", 0, "F1") + driver.Cell("Grid", 0, "F2");
    };
    EXPECT_EQ(row(), "77.0099.00");

    for (const char* wrong :
         {"NRP2=123456789012345678901\r\n", "" /* cut */, "akt1=1\r\nNRP2=2\r\nPktXP2=5" /* of 500 */}) {
        SCOPED_TRACE(wrong);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(QByteArray("[Calibration]\r\nIlePKT=2\r\nNRP1=1\r\n") + wrong);
        file.close();
        driver.ReplyFiles("Otwórz", QStringList(file.fileName()));
        driver.Reply("Skasować dane z formularza?", platform::Prompts::Answer::Yes);
        driver.Press("Odczyt z pliku");
        EXPECT_EQ(driver.Told().size(), 1);
        EXPECT_EQ(driver.Rows("Grid"), 3);
        EXPECT_EQ(row(), "77.0099.00") << "a file that can't be read takes no row away";
    }
}
