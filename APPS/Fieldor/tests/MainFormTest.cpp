#include "APPS/Fieldor/core/shell/MainForm.h"

#include <QMenuBar>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/JobFolders.h"
#include "APPS/Fieldor/core/data/PointBase.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/reports/windows/ReportEditorWindow.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/services/ProgramFiles.h"
#include "APPS/Fieldor/core/shell/CreateJob.h"
#include "APPS/Fieldor/core/shell/ToolPalette.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/ui/Commands.h"

using namespace fieldor;
using namespace Qt::StringLiterals;
using platform::Driver;
using platform::Prompts;

namespace {

constexpr char kCrossing[] = "Po&miary>&Przecięcie prostych";

struct MainForm : TaskFixture {
    TMainForm* main;

    MainForm() {
        qputenv("HOME", fDir.path().toUtf8());
        QDir::setCurrent(fDir.path());  // where the chooser begins
        main = &driver.Open(new TMainForm(session));
    }
    ~MainForm() override { QDir::setCurrent(u"/"_s); }
    QString NewJob(const QString& name) { return CreateJob(fDir.path(), name).value(); }
    void Run(const char* path) {
        main->Command(QString::fromUtf8(path))->trigger();
        driver.Wait();
    }
    void ChoosePoints(const char* nr = nullptr) {  // none: all
        driver.OnDialog(u"TDlgListPkt"_s, [nr](Driver& d) {
            if (nr) d.Choose("SrcList", nr);
            d.Press(nr ? ">" : ">>");
            d.Press("OK");
        });
    }
    void TakePointsOf(const char* job, const char* nr = nullptr) {
        driver.OnDialog(u"TDlgObiekty"_s, [job](Driver& d) {
            d.Choose("Lista", job);
            d.Press("OKBtn");
        });
        ChoosePoints(nr);
        Run("&Punkty>&Import>&Z innego obiektu");
    }
    bool IsEnabled(const char* path) { return main->Command(QString::fromUtf8(path))->isEnabled(); }
    QString OpenJobName() { return QDir(session.Job().Folder()).dirName(); }
    void AddTasks(const QByteArray& values) {
        platform::Query(session.Database(), "insert into MASTER (Type, N1) values " + values).Execute();
    }
};

void Cancel(Driver& dialog) { dialog.Window().close(); }

}  // namespace

TEST_F(MainForm, AWindowThatRefusesKeepsTheJobOpen) {
    const QString other = NewJob(u"inny"_s), before = session.Job().Folder();
    AddPoints({{"1", 1.5, 2, 3, "OSP"}});
    Run(kCrossing);
    bool may = false;
    main->ActiveChild()->OnCloseQuery = [&] { return may; };
    EXPECT_FALSE(main->OpenJob(other));
    EXPECT_EQ(OpenJobName(), "obiekt");
    EXPECT_EQ(main->Children().size(), 1);

    may = true;
    session.Setup().ndig = 4;
    session.Mesg().log("o tym obiekcie");
    EXPECT_TRUE(main->OpenJob(other));
    driver.Wait();
    EXPECT_FALSE(main->findChild<QWidget*>("DlgMsg")->isVisible());
    EXPECT_EQ(OpenJobName(), "inny");
    EXPECT_TRUE(main->Children().isEmpty());
    // The former job was left with a copy of its points and its options.
    QFile backup(before + u"/kopia.pkt"_s);
    ASSERT_TRUE(backup.open(QIODevice::ReadOnly));
    EXPECT_EQ(backup.readAll(), "1 1.5000 2.0000 3.0000 OSP\r\n");
    TSetup stored;
    ReadOptions(stored, before + u'/' + kOptionsFile);
    EXPECT_EQ(stored.ndig, 4);
    EXPECT_EQ(driver.Text("ndig"), "2");  // shown is the new job's option
}

TEST_F(MainForm, WhatWasTypedIsStoredBeforeTheJobGivesWay) {
    NewJob(u"inny"_s);
    const QString before = session.Job().Folder();
    AddPoints({{"1", 1, 2}});
    const auto stored = [&] {
        Job job(before);
        return platform::ToText(job.TabSt[u"N1"].Get()).toStdString() + " of " + std::to_string(job.TabSt.Count());
    };
    Run(kCrossing);
    driver.Fill("N1", "1");
    driver.OnDialog(u"TDlgObiekty"_s, [](Driver& d) {
        d.Choose("Lista", "inny");
        d.Press("OKBtn");
    });
    Run("&System>&Zmiana obiektu...");
    EXPECT_EQ(OpenJobName(), "inny");
    EXPECT_EQ(stored(), "1 of 1");

    main->OpenJob(before);
    Run(kCrossing);
    driver.Fill("N1", "1");
    driver.Reply("Koniec pracy ?", Prompts::Answer::Yes);
    Run("&System>&Wyjście");
    EXPECT_FALSE(session.HasJob());
    EXPECT_EQ(stored(), "1 of 2");
}

TEST_F(MainForm, ATaskTakesThePointAsItStandsInThePointTable) {
    AddPoints({{"1", 100, 200}});
    Run("&Punkty>&Edycja");
    platform::Form& points = *main->ActiveChild();
    Run("Po&miary>&Domiary");
    platform::Form& task = *main->ActiveChild();
    points.Show();
    auto& grid = *points.findChild<platform::DataGrid*>();
    grid.SelectField(u"X");
    grid.BeginEdit(u"555"_s);
    task.Show();  // no command, only another window
    driver.Wait();
    driver.Use(task);
    driver.Fill("N1", "1");
    EXPECT_EQ(task.findChild<platform::Table*>(u"Ms"_s)->operator[](u"X1").Number(), 555);
}

TEST_F(MainForm, AWindowThatCannotStoreKeepsItsJobOpenUntilTheUserGivesUp) {
    const QString other = NewJob(u"inny"_s);
    AddPoints({{"1", 1, 2}});
    Run(kCrossing);
    driver.Fill("N1", "1");
    // Another program reads on and on.
    sqlite3* reader = nullptr;
    sqlite3_open(session.Database().File().toUtf8(), &reader);
    ASSERT_EQ(sqlite3_exec(reader, "begin; select count(*) from MASTER", nullptr, nullptr, nullptr), SQLITE_OK);
    sqlite3_busy_timeout(session.Database().Handle(), 50);
    driver.Reply("Porzucić je?", Prompts::Answer::No);
    platform::RunAnyway([&] { EXPECT_FALSE(main->OpenJob(other)); });
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_EQ(OpenJobName(), "obiekt");
    ASSERT_EQ(main->Children().size(), 1);
    EXPECT_EQ(driver.Text("N1"), "1");
    driver.Reply("Porzucić je?", Prompts::Answer::Yes);
    platform::RunAnyway([&] { EXPECT_TRUE(main->OpenJob(other)); });
    EXPECT_EQ(driver.Told().size(), 1);
    sqlite3_close(reader);
}

TEST_F(MainForm, WithoutAJobOnlyCommandsThatNeedNoneAreOffered) {
    platform::RunCommand([&] { session.CloseJob(); });  // as the chooser does when it deletes the open one
    EXPECT_TRUE(IsEnabled("&System>&Opcje..."));
    for (const char* path : {"&System>&Archiwizacja", "&Punkty>&Wpis", kCrossing}) EXPECT_FALSE(IsEnabled(path));
}

TEST_F(MainForm, AWindowEndsWithTheJobThatIsDeletedInItsChooser) {
    NewJob(u"inny"_s);
    Run("&Punkty>Porównanie &współrzędnych");
    driver.Reply("Usunąć obiekt [", Prompts::Answer::Yes);
    driver.OnDialog(u"TDlgObiekty"_s, [](Driver& d) {
        d.Choose("Lista", "obiekt");
        d.Press("DelBtn");
        d.Choose("Lista", "inny");
        d.Press("OKBtn");
    });
    driver.Press("ZinnegoSB");
    EXPECT_FALSE(session.HasJob());
    EXPECT_TRUE(main->Children().isEmpty());
    main->FEdytor().FileReport({.title = u"Raport"_s});
    driver.Use(main->FEdytor());
    driver.Press("BuforWczytaj");
    EXPECT_EQ(driver.Told(), QStringList()) << "it is read without a job, too";
}

TEST_F(MainForm, StartsWithTheJobNamedOrWithOneThatIsChosen) {
    const QString good = NewJob(u"dobry"_s), damaged = NewJob(u"zepsuty"_s);
    EXPECT_TRUE(main->Start(session.Job().Folder()));
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(main->Start(good));
    EXPECT_EQ(OpenJobName(), "dobry");
    const auto recent = main->MainMenus().first()->actions().mid(12);
    ASSERT_EQ(recent.size(), 3);  // behind a line
    EXPECT_TRUE(recent[1]->text().startsWith(u"&0 ") && recent[1]->text().endsWith(u"dobry"));

    QFile points(damaged + u"/POINTS.DB"_s);
    ASSERT_TRUE(points.open(QIODevice::WriteOnly));
    points.write("to nie jest baza danych, tylko zwykły tekst, dłuższy niż nagłówek bazy ... ... ... ... ... ... ...");
    points.close();
    for (const QString& folder : {damaged, fDir.filePath(u"nie ma"_s)}) {
        driver.OnDialog(u"TDlgObiekty"_s, Cancel);
        EXPECT_FALSE(main->Start(folder));
        EXPECT_EQ(driver.Told().size(), 1) << folder.toStdString();
        EXPECT_EQ(OpenJobName(), "dobry");
    }
}

TEST_F(MainForm, FilesCopiedFromACdAreUnlockedOnlyWhenTheUserSaysSo) {
    const QString job = NewJob(u"z CD"_s);
    QFile points(job + u"/POINTS.DB"_s);
    for (const auto answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
        points.setPermissions(QFile::ReadOwner | QFile::ReadUser);
        driver.Reply("odbezpieczyć je?", answer);
        EXPECT_TRUE(main->OpenJob(job));
        EXPECT_EQ(points.permissions().testFlag(QFile::WriteOwner), answer == Prompts::Answer::Yes);
    }
}

TEST_F(MainForm, ClosingAsksTheUserAndEveryWindow) {
    Run(kCrossing);
    bool may = false;
    main->ActiveChild()->OnCloseQuery = [&] { return may; };
    driver.Reply("Koniec pracy ?", Prompts::Answer::No);
    EXPECT_FALSE(driver.Close());
    driver.Reply("Koniec pracy ?", Prompts::Answer::Yes);
    EXPECT_FALSE(driver.Close());
    EXPECT_TRUE(session.HasJob());
    may = true;
    driver.Reply("Koniec pracy ?", Prompts::Answer::Yes);
    EXPECT_TRUE(driver.Close());
    EXPECT_FALSE(session.HasJob());
}

TEST_F(MainForm, TheNavigatorGoesFromTaskToTaskOfOneKind) {
    AddTasks("('PPR', '1'), ('DOM', '2'), ('PPR', '3')");
    Run(kCrossing);  // stands on a new task
    EXPECT_EQ(driver.Text("NavigatorIDLabel"), "");
    driver.Press("SBPrev");
    EXPECT_EQ(driver.Text("NavigatorIDLabel"), "3");
    driver.Press("SBPrev");
    EXPECT_EQ(driver.Text("NavigatorIDLabel"), "1");
    driver.Press("SBPrev");
    EXPECT_EQ(driver.Text("NavigatorIDLabel"), "1");
    EXPECT_FALSE(driver.Find("SBPrev").isEnabled());
    driver.Press("SBNext");
    EXPECT_EQ(driver.Text("NavigatorIDLabel"), "3");
    EXPECT_TRUE(driver.Find("SBPrev").isEnabled());
    EXPECT_TRUE(main->CloseChildren());
    driver.Wait();
    EXPECT_FALSE(driver.Find("MainNavigator").isVisible());
}

TEST_F(MainForm, OptionsOfTheToolBarAreStoredAtOnce) {
    driver.Choose("Kolizja", "Uśrednij");
    driver.Choose("NrStrefy", "lokalny Kraków");
    driver.Fill("ndigh", "4");
    EXPECT_EQ(session.Setup().kolizja, kAverage);
    EXPECT_TRUE(session.Setup().MirrorRows());
    EXPECT_EQ(session.Setup().ndigh, 4);
    QStringList captions;
    for (int i = 0; i < 4; ++i) {
        driver.Press("SBAutonumeracja");
        captions << driver.Text("SBAutonumeracja");
    }
    EXPECT_EQ(captions, QStringList({"2,1", "[ ]", "...", "1,2"}));
}

TEST_F(MainForm, PointsOfAnotherJobComeWithTheirAttributes) {
    {
        Job other(NewJob(u"inny"_s));
        TSetup setup;
        Points points(other, setup);
        points.SavePktEx({.Nr = u"1"_s, .Nr2 = u"12-34"_s, .X = 10, .Y = 20, .H = 30, .mp = 0.0123, .stb = 3});
        points.SavePkt({u"2"_s, 5, 5, 5});
    }
    AddPoints({{"1", 1, 2, 3}});
    session.Points().SetPktField(u"1", u"COMMENT", u"stary"_s);
    session.Setup().kolizja = kOverwrite;  // the new one goes over it
    TakePointsOf("inny");
    EXPECT_EQ(Stored("1"), "10 20 30");
    EXPECT_EQ(Stored("2"), "5 5 5");
    const std::pair<const char16_t*, const char*> attributes[] = {
        {u"Nr2", "12-34"}, {u"MP", "0.0123"}, {u"STB", "3"}, {u"COMMENT", "stary"}};
    for (const auto& [field, text] : attributes) EXPECT_EQ(session.Points().GetPktField(u"1", field), text);

    session.Setup().kolizja = kKeepOld;
    TakePointsOf("inny");
    EXPECT_EQ(driver.Told(), QStringList("Pominięto punkty, które pozostały bez zmian (2): 1 2"));

    session.Setup().kolizja = kAsk;
    session.Points().Questions.Collision = [](const Punkt&, const Punkt&) -> CollisionAnswer {
        throw platform::Abort();
    };
    TakePointsOf("inny");
    EXPECT_TRUE(driver.Told().value(0).startsWith("Import przerwano,"));
}

// A traverse there ended at point 1, which was corrected since.
TEST_F(MainForm, WhoTakesACorrectedPointAgainHearsOfThoseThatHaveMovedWithIt) {
    AddPoints({{"1", 10.08, 20, 30}, {"2", 40.05, 50, 8}, {"3", 60.004, 70, 8}, {"4", 900, 70, 8}, {"5", 80, 90}});
    const QString own = NewJob(u"moje"_s);
    ASSERT_TRUE(main->OpenJob(own));
    AddPoints({{"1", 10, 20, 30}, {"2", 40, 50, 6}, {"3", 60, 70}, {"4", 60, 70, 8}, {"5", 80, 90, 2}, {"6", 1, 1}});
    session.Setup().kolizja = kKeepOld;
    TakePointsOf("obiekt", "1");  // and leaves it as it is here
    EXPECT_EQ(session.Mesg().Lines.filter("wczytaj je ponownie"), QStringList());
    session.Setup().kolizja = kOverwrite;
    TakePointsOf("obiekt", "1");
    EXPECT_EQ(Stored("1"), "10.08 20 30");
    EXPECT_EQ(session.Mesg().Lines.filter("wczytaj je ponownie").join(u'|').section(u'(', 1), "1): 2");
}

TEST_F(MainForm, PointsAreStillAdjustedWhenAllAreMovedUnlessTheUserFixesThem) {
    session.Setup().kolizja = kOverwrite;
    AddPoints({{"P", 10, 20, 30, {}, -1}});
    const auto type = [this] { return session.Points().GetPktField(u"P", u"Type"); };
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    session.The<TDlgListPkt>().MakeSelected({"P"});
    driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
    driver.OnDialog("TDlgOpcjeTrafo", [](Driver& d) {
        d.Choose("OpcjeNr", "Bez zmiany");
        d.Press("OK");
    });
    driver.Reply("Zastąpić współrzędne punktów (1): P ?", Prompts::Answer::Yes);
    driver.Press("SBMas");
    EXPECT_EQ(Stored("P"), "1010 20 30");
    EXPECT_EQ(type(), "-1");

    Run("&Punkty>&Edycja");
    driver.Use(*main->ActiveChild());
    driver.ReplyInput("Podaj dx", "5");
    driver.Press("Dodaniedx1");
    EXPECT_EQ(Stored("P"), "1015 20 30");
    EXPECT_EQ(type(), "-1");

    driver.ReplyInput("Podaj nowy typ", "0");
    driver.Reply("Skasować typy punktów (1): P ?", Prompts::Answer::Yes);
    driver.Press("ZmianaTypuBtn");
    EXPECT_EQ(type(), "0");
}

TEST_F(MainForm, TheToolBarShowsTheSystemIntoWhichAllPointsWereMoved) {
    AddPoints({{"P", 10, 20, 30}});
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=5788000 Y2=7499000 F1=0 F2=1");
    ChoosePoints();
    driver.OnDialog("TDlgOpcjeTrafo", [](Driver& d) {
        d.Choose("OpcjeNr", "Bez zmiany");
        d.Press("OK");
    });
    driver.Reply("Zastąpić współrzędne punktów (1): P ?", Prompts::Answer::Yes);
    driver.Reply("Zmienić układ obiektu", Prompts::Answer::Yes);
    driver.Press("SBMas");
    driver.Use(*main);
    EXPECT_EQ(driver.Text("NrStrefy"), "układ 2000");
}

TEST_F(MainForm, AnAuxiliaryBaseBelongsToTheJob) {
    {
        Job other(NewJob(u"osnowa"_s));
        TSetup setup;
        Points(other, setup).SavePkt({u"77"_s, 7, 8, 9});
    }
    const char item[] = "&Punkty>Dodatkowa &baza";
    const QString job = session.Job().Folder();
    EXPECT_FALSE(main->Command(u"&Punkty>Dodatkowa baza &2"_s)->isVisible());
    driver.OnDialog(u"TDlgObiekty"_s, [](Driver& d) {
        d.Choose("Lista", "osnowa");
        d.Press("OKBtn");
    });
    Run(item);
    EXPECT_EQ(Stored("77"), "7 8 9");
    EXPECT_TRUE(main->Command(QString::fromUtf8(item))->text().endsWith(u"osnowa"));
    EXPECT_TRUE(main->Command(u"&Punkty>Dodatkowa baza &2"_s)->isVisible());

    ASSERT_TRUE(main->OpenJob(job));
    EXPECT_EQ(Stored("77"), "7 8 9");  // remembered
    EXPECT_EQ(session.Mesg().Lines, QStringList());
    ASSERT_TRUE(main->OpenJob(NewJob(u"inny"_s)));
    EXPECT_EQ(Stored("77"), "7 8 9");  // of the job before
    EXPECT_TRUE(session.Mesg().Lines.last().endsWith(u"osnowa"));
    ASSERT_TRUE(main->OpenJob(job));
    // With 77 of the base, the corners enclose 50 m². Nobody has 80.
    AddPoints({{"78", 17, 8}, {"79", 7, 18}});
    session.Database().Execute(
        "delete from MASTER; insert into MASTER (ID, Type, Typ1, Typ2) values (1, 'PLP', 0, 0);"
        "insert into AREA (Master, Name, Str, AreaCalc) values (1, 'a', '77,78,79', 50), (1, 'b', '77,78,79', 70),"
        "(1, 'c', '77,78,80', 70)");
    ASSERT_TRUE(main->OpenJob(job));
    EXPECT_EQ(session.Mesg().Lines.last().section(u'(', 1), "1): b");
    Run(item);  // closes it
    ASSERT_TRUE(main->OpenJob(job));
    EXPECT_EQ(Stored("77"), "");
    EXPECT_FALSE(main->Command(QString::fromUtf8(item))->isChecked());
}

TEST_F(MainForm, ButtonsOfThePaletteReturnToTheirPlaces) {
    {
        auto& palette = driver.Find<ToolPalette>("PanelCustomMenu");
        palette.BindCustomButton(5, main->Command(QString::fromUtf8(kCrossing)));
        palette.BindCustomButton(7, main->Command(u"&System>S&kopiuj nazwę katalogu do schowka"_s));
        palette.BindCustomButton(8, main->Command(u"&Punkty>Ek&sport>GML"_s));  // the import has this caption too
        palette.SaveCustomButtons();
    }
    delete main;
    main = &driver.Open(new TMainForm(session));
    EXPECT_FALSE(driver.Find("CustomButton4").isVisible());
    EXPECT_EQ(driver.Text("CustomButton5"), "P");
    EXPECT_EQ(driver.Text("CustomButton7"), "S");
    driver.Press("CustomButton5");
    EXPECT_EQ(main->Children().size(), 1);
    int exported = 0;
    auto* command = main->Command(u"&Punkty>Ek&sport>GML"_s);
    command->disconnect();
    QObject::connect(command, &QAction::triggered, [&] { ++exported; });
    driver.Press("CustomButton8");
    EXPECT_EQ(exported, 1);
}

TEST_F(MainForm, ButtonsOfThePaletteAreAddedAndRemoved) {
    for (const char* command : {"Domiary", "Tachimetria", "Liniowe"}) {
        driver.OnDialog(u"TDlgPickButton"_s, [command](Driver& d) {
            d.Choose("FormList", "Pomiary");
            d.Choose("ButtonList", command);
            d.Press("OK");
        });
        driver.Press("Dodaj przycisk");
    }
    const auto stored = [] {
        const platform::IniFile options(ProgramDirFile(kOptionsFile));
        QString captions;
        for (const char* key : {"(0)", "(1)", "(2)"}) captions += options.ReadString(u"CustomMenuButton"_s, key);
        return captions;
    };
    EXPECT_EQ(stored(), "&Domiary&Tachimetria&Liniowe");
    emit driver.Find("PanelCustomMenu").customContextMenuRequested(driver.Find("CustomButton1").geometry().center());
    driver.Find("CustomMenuBtnPopup").close();
    driver.Press("Usuń przycisk");
    EXPECT_EQ(stored(), "&Domiary&Liniowe");
    driver.Press("Usuń wszystkie");
    EXPECT_EQ(stored(), "");
}

TEST_F(MainForm, TheArchiveAndTheChooserFindTheJobAsItIsNow) {
    const auto unitIn = [](const QString& folder) {
        TSetup stored;
        ReadOptions(stored, folder + u'/' + kOptionsFile);
        return stored.jk;
    };
    const QString archive = NewJob(u"archiwum"_s);
    session.Setup().jk = int(AngleUnit::Degrees);
    for (const auto answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
        driver.ReplyFiles("Archiwizacja", QStringList(archive));
        driver.Reply(u"Obiekt %1 już istnieje, kontynuować ?"_s.arg(archive), answer);
        Run("&System>&Archiwizacja");
        EXPECT_EQ(unitIn(archive) == 2, answer == Prompts::Answer::Yes);
    }
    EXPECT_EQ(driver.Told(), QStringList(u"Skopiowano obiekt do "_s + archive));
    const QString nowhere = archive + u"/POINTS.DB/x"_s;
    driver.ReplyFiles("Archiwizacja", QStringList(nowhere));
    Run("&System>&Archiwizacja");
    EXPECT_EQ(driver.Told(), QStringList(u"Nie mogę utworzyć katalogu %1 Błąd: %2"_s.arg(nowhere).arg(ENOTDIR)));

    session.Setup().jk = int(AngleUnit::Dms);
    AddPoints({{"1", 1, 2}});
    driver.OnDialog(u"TDlgObiekty"_s, Cancel);
    Run("&System>&Zmiana obiektu...");
    EXPECT_EQ(unitIn(session.Job().Folder()), 0);
    EXPECT_TRUE(QFile::exists(session.Job().File(u"kopia.pkt"_s)));
}

namespace {

// Two instruments that stand 30 m apart on the way between points 1 and 2, each of which sees both and one picket.
struct Stations : MainForm {
    Stations() {
        AddPoints({{"1", 100, 100}, {"2", 100, 200}});
        AddTasks("('STN', '501'), ('STN', '502,OSD'), ('PPR', '3')");
        platform::Query(
            session.Database(),
            "insert into DETAIL (Master, Type, Nr, F1, F2) values (1, 1, '1', 300, 20), (1, 1, '2', 100, 80),"
            "(1, 0, '11', 0, 5), (2, 1, '1', 300, 50), (2, 1, '2', 100, 50), (2, 0, '12', 200, 5)")
            .Execute();
    }
    void RunOnAll(const char* path) {
        driver.OnDialog(u"TDlgWyborSt"_s, [](Driver& d) {
            if (d.Find("IncAllBtn").isEnabled()) d.Press("IncAllBtn");
            d.Press("OK");
        });
        Run(path);
    }
};

}  // namespace

TEST_F(Stations, AreComputedOneAfterTheOtherUntilTheUserStops) {
    RunOnAll("&Rejestrator>Stanowiska S&wobodne");
    EXPECT_EQ(Stored("501") + ", " + Stored("502"), "100 120 0, 100 150 0");
    EXPECT_EQ(Count("select count(*) from MASTER where round(X1) = 100 and F2 is not null and Nr5 = '0.00'"), 2);
    EXPECT_EQ(session.Mesg().Lines.value(0), "* Obliczam współrzędne stanowiska: 501");

    platform::ScriptedProgress user;
    user.StopAfter(1);
    RunOnAll("&Rejestrator>Oblicz &Pikiety");
    EXPECT_EQ(Stored("11") + ", " + Stored("12"), "105 120 0, ");
}

TEST_F(Stations, AreComputedWithoutAQuestionOnceTheyAreCorrected) {
    for (const char* command : {"&Rejestrator>Stanowiska S&wobodne", "&Rejestrator>Oblicz &Pikiety"}) RunOnAll(command);
    platform::Form* station = OpenFormByType(session, main, u"STN"_s, 1);
    driver.Use(*station);
    driver.FillRow("Grid", 2, {{"F2", "6"}});
    for (const char* command : {"&Rejestrator>Stanowiska S&wobodne", "&Rejestrator>Oblicz &Pikiety"}) RunOnAll(command);
    EXPECT_EQ(Stored("11"), "106 120 0");

    driver.Use(*station);
    driver.FillRow("Grid", 2, {{"F2", "7"}});
    driver.OnDialog(u"TDlgWyborSt"_s, Cancel);
    Run("&Rejestrator>Oblicz &Pikiety");
    Run("&Punkty>&Edycja");
}

TEST_F(Stations, AreExportedAllOrNotAtAll) {
    QFile file(fDir.filePath(u"geonet.txt"_s));
    platform::ScriptedProgress user;
    user.StopAfter(1);
    for (const bool whole : {false, true}) {
        driver.ReplyFiles("Zapisz jako", QStringList(file.fileName()));
        RunOnAll("&Rejestrator>E&ksport tekstowy...>&Geonet");
        ASSERT_EQ(file.open(QIODevice::ReadOnly), whole);
    }
    const QByteArray text = file.readAll();
    EXPECT_TRUE(text.contains("502") && text.endsWith("         0    0          0         0         0\r\n"));
}

TEST_F(Stations, AreDeletedWithTheirRowsUnlessOneIsOpen) {
    OpenFormByType(session, main, u"STN"_s, 2);
    RunOnAll("&Rejestrator>&Usuń stanowiska");
    EXPECT_EQ(driver.Told(), QStringList("To zadanie jest aktualnie edytowane"));
    EXPECT_EQ(Count("select count(*) from MASTER"), 3);
    main->CloseChildren();
    for (const Prompts::Answer answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
        EXPECT_EQ(Count("select count(*) from MASTER"), 3);
        driver.Reply("Skasować stanowiska (2): 501 502 ?", answer);
        RunOnAll("&Rejestrator>&Usuń stanowiska");
    }
    EXPECT_EQ(Count("select count(*) from MASTER") + Count("select count(*) from DETAIL"), 1);
}

TEST_F(MainForm, NamedJobsLieInTheProgramFolderAndNowhereElse) {
    EXPECT_TRUE(CreateNamedJob(u"No wa\tak"_s, u"Ulica Lipowa"_s));
    EXPECT_EQ(JobDescription(fDir.filePath(u"Nowaak"_s)), "Ulica Lipowa");
    for (const char* name : {"Nowaak", "..", "../obok", "a\\b", "/tmp/obcy", "C:x", ""})
        EXPECT_EQ(CreateNamedJob(QString::fromLatin1(name), {}).error(),
                  u"Zła nazwa katalogu %1 lub już istnieje"_s.arg(QLatin1String(name)));
    EXPECT_FALSE(QFileInfo::exists(fDir.filePath(u"../obok"_s)));
}
