#include "APPS/Fieldor/core/pointview/windows/PointTableWindow.h"

#include <QClipboard>
#include <QFile>
#include <QListWidget>
#include <QTableWidget>
#include <QTest>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/tests/PolarWindow.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/testing/ScriptedProgress.h"

using namespace fieldor;
using platform::Driver;
using Answer = platform::Prompts::Answer;

namespace {

constexpr char kContinue[] = "Zmiany numerów nie można cofnąć", kAccept[] = "Akceptujesz takie przenumerowanie?",
               kTasks[] = "Przenumerować też numery punktów", kChanged[] = "przenumerowywać też punkty";

int checks = 0;  // whether points are outdated
const KnownRoutine kCheck("ComputeDueTasks", [](const KnownRoutine::Call&) { ++checks; });

struct PointWindow : TaskFixture {
    TFPunkty* window = nullptr;

    PointWindow() { session.Setup().ndig = session.Setup().ndigh = 2; }
    void OpenWindow(std::initializer_list<Punkt> points) {
        AddPoints(points);
        window = &dynamic_cast<TFPunkty&>(driver.Open(KnownWindow::Find("TFPunkty")(session, nullptr)));
    }
    // A task that uses two points.
    void AddTask(const QString& n1, const QString& n2) {
        platform::Query task(session.Database(), "insert into MASTER (Type, N1, N2) values ('OAZ', :n1, :n2)");
        task.Bind("n1", n1).Bind("n2", n2).Execute();
    }
    QString TaskPoints() { return Select("select N1, N2 from MASTER"); }
    QString Select(const QByteArray& sql) {
        QStringList values;
        for (auto& rows = session.Database().Sql(sql); rows.Step();)
            for (int i = 0; i < sqlite3_column_count(rows.Handle()); ++i) values << rows.Text(i);
        return values.join(u' ');
    }
    QString WholeJob() {
        QString all;
        for (const QByteArray table : {"POINTS", "MASTER", "DETAIL", "AREA"}) all += Select("select * from " + table);
        return all;
    }
    QString WriteFile(const QByteArray& text) {
        QFile file(fDir.filePath("plik.txt"));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(text) > 0);
        return file.fileName();
    }

    // Answers in advance
    void StartWith(const char* nr) {
        driver.ReplyInput("Numer początkowy", nr);
        driver.Reply(kContinue, Answer::Yes);
    }
    void Yes(std::initializer_list<const char*> questions) {
        for (const char* question : questions) driver.Reply(question, Answer::Yes);
    }
    void ChoosePoints(const QStringList& numbers) {
        driver.OnDialog("TDlgListPkt", [numbers](Driver& d) {
            for (const QString& nr : numbers) {
                d.Choose("SrcList", nr);
                d.Press("IncludeBtn");
            }
            d.Press("OK");
        });
    }
    void ChooseColumns(const char* from, const char* to, bool exchange, const char* button = "OK") {
        driver.OnDialog("TDlgPkt2Col", [=](Driver& d) {
            d.Choose("List1", from);
            d.Choose("List2", to);
            d.Check("Exchange", exchange);
            d.Press(button);
        });
    }
    void ChooseField(const char* field, const QString& value) {
        driver.OnDialog("TDlgPktColumnData", [=](Driver& d) {
            d.Choose("List", field);
            d.Fill("Value", value);
            d.Press("OK");
        });
    }

    // What the grid shows of a column.
    QString Column(const QString& field) {
        driver.Wait();
        QStringList texts;
        for (int row = 0; row < driver.Rows("Grid"); ++row) texts << driver.Cell("Grid", row, field);
        return texts.join(u' ');
    }
    QString Field(const QString& nr, const QString& field) { return session.Points().GetPktField(nr, field); }
    QStringList Messages() { return session.Mesg().Lines.join(u'\n').split(u'\n'); }
};

}  // namespace

TEST_F(PointWindow, PointsAreTypedAndChanged) {
    OpenWindow({{"11", 1, 2, 3}, {"12", 1, 2, 3}});
    AddTask("12", "11");
    EXPECT_EQ(window->windowTitle(), "Punkty [2]");
    driver.FillRow("Grid", -1, {{"X", "100,5"}, {"Y", "200"}});
    EXPECT_EQ(Stored("13"), "100.5 200 0");
    window->Grid().SelectField(u"H");
    driver.Press("Dodaj");
    EXPECT_EQ(window->Grid().SelectedField(), "Nr");  // a number typed next would be the height of point 14
    window->Ms().Cancel();
    EXPECT_EQ(Field("13", "DATA"), QDate::currentDate().toString(Qt::ISODate));
    EXPECT_EQ(Field("13", "DATA_M"), "");

    driver.Reply(kChanged, Answer::Cancel);  // it was typed by mistake
    driver.FillRow("Grid", 1, {{"Nr", "5"}});
    driver.FillRow("Grid", 1, {{"Nr", "12"}});
    EXPECT_EQ(Column("Nr"), "11 12 13");
    EXPECT_EQ(Field("12", "NR2"), "");
    driver.Reply(kChanged, Answer::Yes);
    driver.FillRow("Grid", 1, {{"Nr", "12 a"}});
    EXPECT_EQ(Column("Nr"), "11 12a 13");
    EXPECT_EQ(Field("12a", "NR2"), "12");
    EXPECT_EQ(TaskPoints(), "12a 11");
    driver.FillRow("Grid", 0, {{"Nr", "10"}});  // not asked again
    EXPECT_EQ(TaskPoints(), "12a 10");
    EXPECT_EQ(session.Mesg().Lines, QStringList());

    session.Database().Execute("update POINTS set MP = 0.02, MH = 0.01");
    driver.Press("RefreshBtn");
    session.Database().Execute("update MASTER set H2 = 3");                          // a levelling
    session.Database().Execute("insert into MASTER (Type, N1) values ('PL1', 13)");  // a plot of this name
    for (const char* column : {"X", "H"})
        for (const int row : {0, 2}) driver.FillRow("Grid", row, {{column, "4"}});
    for (const auto& [nr, errors] : {std::pair{"10", " "}, {"12a", "0.02 0.01"}})
        EXPECT_EQ(Field(nr, "MP") + u' ' + Field(nr, "MH"), errors) << "of the former place";
    session.Mesg().Lines.clear();
    for (const char* nr : {"9", "10"}) driver.FillRow("Grid", 0, {{"Nr", nr}});
    EXPECT_EQ(session.Mesg().Lines, QStringList()) << "the next point is typed first";
}

// It would be stored with the old number later, and be recalculated from whichever point has that by then. A command
// stores it first; leaving a row doesn't.
TEST_F(PointWindow, NoNumberChangesBesideAnUnsavedTask) {
    OpenWindow({{"a", 1, 1}, {"b", 2, 2}});
    TaskWindow task(session, nullptr, kPolar);
    task.FormCreate();
    task.Show();
    task.Ms[u"N1"].Set(QString("a"));
    Yes({kChanged});
    window->Ms()[u"Nr"].Set(QString("c"));
    platform::Guard([&] { window->Ms().Post(); });
    EXPECT_EQ(driver.Told().filter("Biegunowe").size(), 1);
    EXPECT_EQ(Select("select Nr from POINTS"), "a b");
    window->Ms().Cancel();

    driver.ReplyInput("Dodanie przedrostka", "p");
    Yes({kContinue, kTasks});
    driver.Press("SBPrzedrostek");
    EXPECT_EQ(Select("select Nr from POINTS"), "pa pb");
    EXPECT_EQ(task.Ms[u"N1"].Text(), "pa");
    window->Ms().First();
    window->Ms()[u"Nr"].Set(QString("c"));
    task.Dt.Append();  // a row that is only proposed holds nothing
    window->Ms().Post();
    EXPECT_EQ(task.Ms[u"N1"].Text(), "c");

    task.Ms.NewRecord = [&] { task.Ms[u"N1"].Set(QString("c")); };
    task.Ms.Append();  // a proposed task holds the point that it goes on from
    for (const char* number : {"d", "e"}) {
        window->Ms().GoToRow(*number == 'd' ? 1 : 0);
        window->Ms()[u"Nr"].Set(QString(number));
        platform::Guard([&] { window->Ms().Post(); });
    }
    EXPECT_EQ(driver.Told().filter("Biegunowe").size(), 1);
    EXPECT_EQ(Select("select Nr from POINTS"), "c d");
}

// The user is told, and what was typed stays until it can be stored.
TEST_F(PointWindow, AnEditThatCannotBeStoredKeepsTheWindowOpen) {
    OpenWindow({{"1", 1}, {"2", 2}});
    for (const auto& [typed, word] :
         {std::pair("2", "już jest w bazie"), std::pair("123456789012345678901", "20 znaków"),
          std::pair("1,5", "przecinka"), std::pair("", "Podaj numer")}) {
        auto& grid = window->Grid();
        grid.GoToCell(0, grid.IndexOf(u"Nr"));
        grid.BeginEdit();
        grid.Editor()->selectAll();
        QTest::keyClicks(grid.Editor(), *typed ? typed : " ");
        Yes({"Zapisać zmianę ?"});
        EXPECT_FALSE(driver.Close());
        EXPECT_EQ(driver.Told().filter(word).size(), 1) << word;
        EXPECT_EQ(Stored("1"), "1 0 0");
        driver.Press("Anuluj zmiany");
    }
    window->Grid().GoToCell(0, window->Grid().IndexOf(u"X"));
    window->Grid().BeginEdit("nie liczba");
    driver.Press("Anuluj zmiany");
    EXPECT_TRUE(driver.Close());
}

TEST_F(PointWindow, APointTypedOverAnotherOneIsAskedAbout) {
    const char asks[] = "Punkt 1 zniknie";
    OpenWindow({{"1", 100, 200, 3}, {"2", 1}});
    driver.Reply(asks, Answer::No);
    driver.FillRow("Grid", 0, {{"Nr", "7"}, {"X", "50"}});
    EXPECT_EQ(Stored("1") + Stored("7"), "100 200 3");
    driver.Press("Anuluj zmiany");

    Yes({asks, kChanged});
    driver.FillRow("Grid", 0, {{"Nr", "7"}, {"X", "50"}});
    EXPECT_EQ(Stored("7"), "50 200 3");
    driver.FillRow("Grid", 1, {{"Nr", "8"}, {"X", "50.02"}});  // renamed and corrected
    EXPECT_EQ(Stored("8"), "50.02 200 3");
}

// Once, when all are corrected: the log would lie over the next one.
TEST_F(PointWindow, WhoClosesItHearsWhichTasksStartFromCorrectedPoints) {
    OpenWindow({{"1", 100, 100}, {"2", 200, 100}});
    session.Database().Execute(R"(insert into MASTER (Type, N1, X1, Y1, State)
        values ('WCL', '1', 100, 100, '{"points":{"Nr1":[150,120,0,"9","9",""]}}'))");
    for (const int row : {0, 1}) driver.FillRow("Grid", row, {{"X", "101"}});
    EXPECT_EQ(session.Mesg().Lines, QStringList());
    driver.Close();
    EXPECT_EQ(session.Mesg().Lines.filter("Przelicz je ponownie").size(), 1);
}

TEST_F(PointWindow, ADoubleClickOnTheButtonDeletesOnePoint) {
    OpenWindow({{"1", 1}, {"2", 2, 0, 55}, {"3", 3}});
    QWidget& button = driver.Find("DeleteBtn");
    const QPoint middle = button.mapTo(button.window(), button.rect().center());
    window->Grid().GoToCell(0, window->Grid().IndexOf(u"H"));
    window->Grid().BeginEdit("100");
    QTest::mouseDClick(button.window()->windowHandle(), Qt::LeftButton, {}, middle);
    driver.Wait();
    EXPECT_EQ(driver.Rows("Grid"), 2);
    QTest::keyClicks(QApplication::focusWidget(), "8");  // into the next point, whose cell isn't open
    driver.Key(Qt::Key_Return);
    EXPECT_EQ(Stored("2"), "2 0 8");
}

TEST_F(PointWindow, FiltersNarrowTheViewAndItsCommands) {
    OpenWindow({{"1", 0, 1, 1, "A"}, {"2", 0, 2, 2, "B"}, {"3", 0, 30, 3, "A"}});
    driver.Press("FilterKodBtn");
    driver.Type("FilterKody", "B");
    driver.Press("RefreshBtn");  // a command counts with it, though it isn't left yet
    EXPECT_EQ(Column("Nr"), "2");
    driver.Type("FilterKody", "A");
    driver.Key(Qt::Key_Return);
    EXPECT_EQ(QApplication::focusWidget(), &driver.Find("Grid"));
    EXPECT_EQ(Column("Nr"), "1 3");
    EXPECT_EQ(window->windowTitle(), "Punkty [2]");
    driver.ReplyInput("Podaj nowy kod", "");
    driver.Reply("Skasować kody punktów (2): 1 3 ?", Answer::No);
    driver.Press("Zmiana kodu");
    EXPECT_EQ(Column("Nr"), "1 3");
    driver.ReplyInput("Podaj nowy typ", "1");
    driver.Press("Zmiana typu");
    driver.ReplyInput("Podaj nowy typ", "0");
    driver.Reply("Skasować typy punktów (2): 1 3 ?", Answer::No);
    driver.Press("Zmiana typu");
    EXPECT_EQ(Column("Type"), "1 1");
    driver.ReplyInput("Podaj nowy kod", "C");
    driver.Press("Zmiana kodu");
    EXPECT_EQ(Column("Nr"), "");
    driver.Press("FilterKodBtn");
    EXPECT_EQ(Column("Code"), "C B C");
    driver.ReplyInput("Podaj nowy kod", "D");
    driver.Reply("Zastąpić kody punktów (3): 1 2 3 ?", Answer::No);
    driver.Press("Zmiana kodu");
    driver.ReplyInput("Podaj nowy kod", "B");  // only point 1 was meant
    driver.Reply("Zastąpić kody punktów (2): 1 3 ?", Answer::No);
    driver.Press("Zmiana kodu");
    EXPECT_EQ(Column("Code"), "C B C");

    driver.Press("FilterNrBtn");
    ChoosePoints({"3", "1"});
    driver.Press("Punktyzlisty1");
    EXPECT_EQ(driver.Text("FilterPrzedzial"), "3,1,");
    EXPECT_EQ(Column("Nr"), "1 3");
    driver.Press("FilterNrBtn");
    driver.Press("FilterNrBtn");
    EXPECT_EQ(driver.Find<QLineEdit>("FilterPrzedzial").selectedText(), "3,1,");  // other numbers replace them
    driver.Press("FilterNrBtn");

    window->Ms().GoToRow(1);
    driver.ReplyInput("Punkty bliskie 2 Podaj promień", std::nullopt);
    driver.Press("PktCloseBtn");
    EXPECT_FALSE(driver.Find<QAbstractButton>("PktCloseBtn").isChecked());
    driver.ReplyInput("Podaj promień", "5");
    driver.Press("PktCloseBtn");
    EXPECT_EQ(Column("Nr"), "1 2");
    window->Ms().First();
    driver.OnDialog("TDlgPrzesiewanie", [](Driver& d) {
        d.Fill("Y1", "10");
        d.Fill("X2", "1");
        d.Fill("Y2", "40");
        d.Press("OK");
    });
    driver.Press("PrzesiewanieBtn");
    EXPECT_FALSE(driver.Find<QAbstractButton>("PktCloseBtn").isChecked());
    EXPECT_EQ(Column("Nr"), "3");
    driver.Press("PrzesiewanieBtn");
    EXPECT_EQ(Column("Nr"), "1 2 3");

    driver.OnDialog("TDlgPktColumnData", [](Driver& d) {
        d.Choose("List", "H");
        d.Choose("Porownanie", "większe niż");
        d.Fill("Value", "2");
        d.Press("OK");
    });
    driver.Press("FilterOtherTypBtn");
    EXPECT_EQ(Column("Nr"), "2 3");
    driver.Reply("Skasujesz bezpowrotnie", Answer::Yes);
    driver.Reply("Skasować wszystkie dane", Answer::Yes);
    driver.Press("SBClear");
    driver.Press("FilterOtherTypBtn");
    EXPECT_EQ(Column("Nr"), "1");
    window->ShowOnly("7,");
    EXPECT_EQ(Column("Nr"), "");
}

TEST_F(PointWindow, RenumberingChangesPointsAndTasksTogetherOrNothing) {
    OpenWindow({{"1", 1, 1, 1, "K"}, {"2", 2}, {"3", 3}});
    AddTask("1", "3");
    StartWith("2");
    driver.Reply(kAccept, Answer::No);
    driver.Press("SBNum");
    EXPECT_EQ(Messages(), QStringList({"1 -> 2", "2 -> 3", "3 -> 4"}));
    EXPECT_EQ(Column("Nr"), "1 2 3");

    StartWith("2");
    driver.Reply(kAccept, Answer::Yes);
    driver.Reply(kTasks, Answer::Yes);
    driver.Press("SBNum");
    EXPECT_EQ(Column("Nr"), "2 3 4");
    EXPECT_EQ(Column("X"), "1.00 2.00 3.00");
    EXPECT_EQ(TaskPoints(), "2 4");

    // In the order of the list; what isn't in view takes no number.
    window->ShowOnly("2,4,");
    ChoosePoints({"4", "3", "2"});
    StartWith("100");
    driver.Reply(kAccept, Answer::Yes);
    driver.Reply(kTasks, Answer::Yes);
    driver.Press("Przenumerowaniezwyborem1");
    EXPECT_EQ(Messages(), QStringList({"4 -> 100", "3 bez zmian: ukrywa go filtr", "2 -> 101"}));
    window->ShowOnly("");
    EXPECT_EQ(Column("Nr"), "3 100 101");
    EXPECT_EQ(TaskPoints(), "101 100");

    session.Setup().autonr = 0;
    driver.ReplyInput("Numer początkowy", "7");
    driver.Press("SBNum");
    EXPECT_EQ(driver.Told(), QStringList("Nie potrafię dodać 1 do numeru typu: 7"));
}

// Each point is known by its X; the station, its row and the plot must go on meaning the same points.
TEST_F(PointWindow, EveryKindOfRenumberingLeavesEachTaskOnItsOwnPoints) {
    const struct {
        const char* command;
        std::function<void()> answers;
        QString points, tasks;
    } cases[] = {
        {"SBNum",
         [&] {
             StartWith("2"), Yes({kAccept, kTasks});
         },
         "2 3 4 5", "2 3,K,1 4 2,-4,5"},
        {"Przenumerowaniezwyborem1",
         [&] {
             ChoosePoints({"2", "1"}), StartWith("1"), Yes({kAccept, kTasks});
         },
         "2 1 3 11a", "2 1,K,1 3 2,1,3,11a"},
        {"SBPrzedrostek",
         [&] {
             driver.ReplyInput("przedrostka", "P"), Yes({kContinue, kTasks});
         },
         "P1 P2 P3 P11a", "P1 P2,K,1 P3 P1,-P3,P11a"},
        {"Dodanieprzyrostka1",
         [&] {
             driver.ReplyInput("przyrostka", "1a"), Yes({kContinue, kTasks});
         },
         "11a 21a 31a 11a1a", "11a 21a,K,1 31a 11a,21a,31a,11a1a"},
        {"Duelitery1", [&] { Yes({kChanged}); }, "1 2 3 11A", "1 2,K,1 3 1,-3,11A"},
        {"Kopiujnumerydokodw1", [&] { ChooseColumns("Kod", "Nr", false); }, "2 3 1 4", "2 3,K,1 1 2,3,1,4"},
    };
    OpenWindow({});
    for (const auto& c : cases) {
        for (const QByteArray table : {"POINTS", "MASTER", "DETAIL", "AREA"})
            session.Database().Execute("delete from " + table);
        AddPoints({{"1", 1, 0, 0, "2"}, {"2", 2, 0, 0, "3"}, {"3", 3, 0, 0, "1"}, {"11a", 4, 0, 0, "4"}});
        AddTask("1", "2,K,1");
        session.Database().Execute("insert into DETAIL (Master, Nr) select ID, '3' from MASTER");
        session.Database().Execute("insert into AREA (Str) values ('1 -3 11a')");
        c.answers();
        driver.Press(c.command);
        EXPECT_EQ(Select("select Nr from POINTS order by X"), c.points) << c.command;
        EXPECT_EQ(Select("select N1, N2, Nr, Str from MASTER, DETAIL, AREA"), c.tasks) << c.command;
    }
}

// The file refuses the last thing that the command writes; or the user stops it after its first point.
TEST_F(PointWindow, ACommandThatFailsOrIsStoppedChangesNothing) {
    const struct {
        const char *command, *work;
        std::function<void()> answers;
        QByteArray fault = "update on POINTS when old.X = 3";
    } cases[] = {
        {"SBNum", "Przenumerowanie",
         [&] {
             StartWith("2"), Yes({kAccept, kTasks});
         },
         "update on AREA"},
        {"SBPrzedrostek", "Przenumerowanie",
         [&] {
             driver.ReplyInput("", "P"), Yes({kContinue, kTasks});
         },
         "update on MASTER"},
        {"Duelitery1", "Przenumerowanie", [] {}, "update on AREA"},
        {"Dodaniedx1", "Zmiana", [&] { driver.ReplyInput("Podaj dx", "10"); }},
        {"ZmianaznakuX2", "Zmiana", [] {}},
        {"Kopiujnumerydokodw1", "Zmiana", [&] { ChooseColumns("X", "Y", true); }},
        {"Zmianadowolnegopola1", "Zmiana",
         [&] {
             ChooseField("Kod", "Z"), Yes({"Ustawić", "puste też?"});
         }},
        {"Zmianakoduwgplikuprzekodowa1", "Zmiana",
         [&] { driver.ReplyFiles("Otwórz", QStringList(WriteFile("k z"))), Yes({"komentarz?"}); }},
        {"SBClear", "Kasowanie",
         [&] {
             Yes({"Skasujesz", "Skasować"});
         },
         "delete on POINTS when old.X = 1"},
        {"Import1", "Import",
         [&] {
             driver.ReplyFiles("Otwórz", QStringList(WriteFile("7 7 7\n8 8 8\n")));
             driver.OnDialog("TImportDlg", [](Driver& d) { d.Press("Nr X Y"), d.Press("OK"); });
             driver.OnDialog("TImportDlg2", [](Driver& d) { d.Press("OK"); });
         },
         "insert on POINTS when new.X = 8"},
    };
    OpenWindow({{"1a", 1, 0, 0, "k"}, {"2a", 2, 0, 0, "k"}, {"3a", 3, 0, 0, "k"}});
    AddTask("1a", "3a");
    session.Database().Execute("insert into AREA (Str) values ('1a,2a,3a')");
    Yes({kChanged});
    window->TasksFollow({});
    const QString before = WholeJob();
    platform::ScriptedProgress user;
    for (const auto& c : cases) {
        c.answers();
        user.StopAfter(1, c.work);
        driver.Press(c.command);
        EXPECT_EQ(driver.Told(), QStringList("Przerwano. Punkty pozostały bez zmian.")) << c.command;
        EXPECT_EQ(WholeJob(), before) << c.command;

        session.Database().Execute("create trigger Fault before " + c.fault + " begin select raise(abort, 'x'); end");
        c.answers();
        driver.Press(c.command);
        EXPECT_EQ(driver.Told().size(), 1) << c.command;
        EXPECT_EQ(WholeJob(), before) << c.command;
        EXPECT_EQ(Column("X"), "1.00 2.00 3.00") << c.command;
        session.Database().Execute("drop trigger Fault");
    }
}

TEST_F(PointWindow, CommandsThatOnlyReadCanBeStoppedToo) {
    const QString file = fDir.filePath("punkty.txt");
    const struct {
        const char *command, *work;
        std::function<void()> answers = [] {};
    } cases[] = {
        {"StatisticBtn", "Odczyt"},
        {"Raport1", "Raport"},
        {"Formularz1", "Wykaz"},
        {"Szkic1", "Szkic"},
        {"Usunieuywanepunkty1", "Odczyt"},
        {"FindAnyBtn", "Szukanie", [&] { ChooseField("Kod", "brak"); }},
        {"Raportpunktwbliskich1", "bliskich", [&] { driver.ReplyInput("promień", "1"); }},
        {"Wysrukw2kolumnach1", "Wykaz",
         [&] {
             ChoosePoints({"1", "2"});
         }},
        {"Eksport1", "Eksport", [&] { driver.ReplyFiles("Zapisz", QStringList(file)); }},
    };
    OpenWindow({{"1", 1}, {"2", 2}, {"3", 3}});
    platform::ScriptedProgress user;
    for (const auto& c : cases) {
        c.answers();
        user.StopAfter(1, c.work);
        driver.Press(c.command);
        EXPECT_EQ(driver.Told().filter("Przerwano").size(), 1) << c.command;
    }
    EXPECT_FALSE(QFile::exists(file));
}

TEST_F(PointWindow, AnEditMeetsEveryPointThoughTheGridIsPaintedOnItsWay) {
    OpenWindow({{"1", 1, 0, 0, "A"}, {"2", 2, 0, 0, "A"}, {"3", 3, 0, 0, "A"}, {"4", 4, 0, 0, "A"}});
    driver.Press("FilterKodBtn");
    driver.Fill("FilterKody", "A");
    platform::ScriptedProgress user;
    user.BeforeStep = [&](const platform::Progress&) { window->Grid().Redraw(); };
    driver.ReplyInput("Podaj nowy kod", "B");
    driver.Press("SBKod");
    EXPECT_EQ(Select("select Code from POINTS"), "B B B B");
}

TEST_F(PointWindow, PointsAreFoundByNumberAndByAnyField) {
    OpenWindow({{"1", 1, 0, 0, "A"}, {"2a", 2, 0, 0, "B"}, {"3", 3, 0, 0, "A"}});
    const auto current = [&] { return window->Ms()[u"Nr"].Text(); };
    for (const auto& [nr, told] : {std::pair("2a", ""), std::pair("2A", "Nie znaleziono"), std::pair("", "")}) {
        driver.ReplyInput("Szukaj punktu Podaj nr", nr);
        driver.Press("FindBtn");
        EXPECT_EQ(driver.Told().join(u' '), told);
        EXPECT_EQ(current(), "2a");
    }
    for (const auto& [last, told] : {std::pair(Answer::No, ""), std::pair(Answer::Yes, "Nie znaleziono")}) {
        ChooseField("Kod", "A");
        Yes({"Znaleziono: [A] Szukać dalej?"});
        driver.Reply("Szukać dalej?", last);
        driver.Press("FindAnyBtn");
        EXPECT_EQ(driver.Told().join(u' '), told);
        EXPECT_EQ(current(), "3");
    }
}

TEST_F(PointWindow, PrefixesSuffixesAndLetterCase) {
    const struct {
        const char *item, *text;
        QString before, after, told;
    } cases[] = {
        {"SBPrzedrostek", "P", "1 12", "P1 P12", ""},
        {"SBPrzedrostek", "1", "1 11", "11 111", ""},
        {"Usunicieprzedrostkanr1", "P", "12 P P12 P3", "P P12 3 12",
         "Błąd zapisu punktu 12: punkt o tym nr już jest w bazie"},
        {"Dodanieprzyrostka1", "a", "1 2", "1a 2a", ""},
        {"Usunicieprzyrostka1", "a", "12a 12b a", "a 12 12b", ""},
        {"Duelitery1", nullptr, "12a łx", "łX 12A", ""},
        {"Maelitery1", nullptr, "12a 12A", "12a 12A", "Błąd zapisu punktu 12a: punkt o tym nr już jest w bazie"},
    };
    OpenWindow({});
    for (const auto& c : cases) {
        session.Database().Execute("delete from POINTS");
        for (const QString& nr : c.before.split(u' ')) session.Points().SavePkt({nr, 1});
        if (c.text) {
            driver.ReplyInput("Zmiana numerów", c.text);
            driver.Reply(kContinue, Answer::Yes);
        }
        if (c.before != c.after) driver.Reply(c.text ? kTasks : kChanged, Answer::No);
        driver.Press(c.item);
        EXPECT_EQ(Column("Nr"), c.after) << c.item;
        EXPECT_EQ(driver.Told().join(u' '), c.told) << c.item;
    }
}

TEST_F(PointWindow, ColumnsAreCopiedAndNumbersToo) {
    OpenWindow({{"1", 1, 1, 5, "7"}, {"2", 2, 2, 6, "1"}});
    AddTask("1", "2");
    const auto copy = [&](const char* from, const char* to, bool exchange, const char* button = "OK") {
        ChooseColumns(from, to, exchange, button);
        driver.Press("Kopiujnumerydokodw1");
    };
    copy("H", "H2", true, "Anuluj");
    EXPECT_EQ(Field("1", "H"), "5");
    copy("H", "H2", true);
    EXPECT_EQ(Field("1", "H2") + Field("1", "H"), "5");
    copy("Kod", "SPD słownie", true);
    EXPECT_EQ(driver.Told().filter("jest wyliczana").size(), 1);
    Yes({kChanged});
    window->ShowOnly("1,2,");  // which the first point leaves with its new number
    copy("Kod", "Nr", true);
    window->ShowOnly("");
    EXPECT_EQ(Column("Nr"), "1 7");
    EXPECT_EQ(Column("Code"), "2 1");
    EXPECT_EQ(TaskPoints(), "7 1");
}

TEST_F(PointWindow, OneFieldIsSetEverywhere) {
    OpenWindow({{"1"}, {"2"}});
    session.Points().SetPktField(u"2", u"OPERAT", "stary");
    driver.Check("Inne");
    for (const auto& [all, operats] : {std::pair(Answer::No, "P.1 stary"), std::pair(Answer::Yes, "P.2 P.2")}) {
        ChooseField("Nr operatu", QString(operats).left(3));
        driver.Reply("Ustawić wszystkie pola Nr operatu", Answer::Yes);
        driver.Reply("Pola które nie są puste też?", all);
        driver.Press("Zmianadowolnegopola1");
        EXPECT_EQ(Column("OPERAT"), operats);
    }
}

TEST_F(PointWindow, OnlyPointsWithoutTasksAreProposedForDeletion) {
    OpenWindow({{"1", 1}, {"2", 2}, {"3", 3}});
    AddTask("1", "3,KOD");
    driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
    driver.Reply("Skasować punkty (1): 2 ?", Answer::Yes);
    driver.Press("Usunieuywanepunkty1");
    EXPECT_EQ(Column("Nr"), "1 3");
}

TEST_F(PointWindow, HeightsForThoseWithoutOneAreAskedFor) {
    OpenWindow({{"1", 1, 1, 10}, {"2", 1, 1, 0}, {"3", 1, 1, 0}});
    driver.ReplyInput("Podaj dh", "0.5");
    driver.Reply("z H=0", Answer::Yes);
    driver.Reply("z H=0", Answer::No);
    driver.Press("dHXdH21");
    EXPECT_EQ(Column("H2"), "10.50 0.50 ");
}

TEST_F(PointWindow, CoordinatesGoThroughTheClipboard) {
    OpenWindow({{"1", 100.25, 200.5, 10}});
    session.Setup().DecimalSeparator = u',';
    driver.Press("XYHdoschowka1");
    EXPECT_EQ(QApplication::clipboard()->text(), "100,25 200,50 10,00");
    driver.Press("Dodaj");
    driver.Press("XYHzeschowka1");
    driver.Press("Odśwież");
    EXPECT_EQ(Stored("2"), "100.25 200.5 10");
    QApplication::clipboard()->setText("1 2 3");
    driver.Press("XYHzeschowka1");
    driver.Press("Odśwież");
    EXPECT_EQ(Stored("2"), "100.25 200.5 10");
    driver.Press("Dodaj");
    QApplication::clipboard()->setText("- - 101,50");
    driver.Press("XYHzeschowka1");
    driver.Press("Odśwież");
    EXPECT_EQ(Field("3", "X") + Field("3", "H"), "101.5") << "a height alone";
    driver.Press("Dodaj");
    QApplication::clipboard()->setText("\t200,50\t10,25\r\n");
    driver.Press("XYHzeschowka1");
    EXPECT_EQ(driver.Told(), QStringList("Błędny format liczby []")) << "the copied cell of X was empty";
}

TEST_F(PointWindow, TheJobRemembersItsColumns) {
    OpenWindow({{"1", 1}});
    const auto shown = [&](const char* field) {
        return !window->Grid().isColumnHidden(window->Grid().IndexOf(QString(field)));
    };
    EXPECT_TRUE(shown("Code") && shown("X") && !shown("Type") && !shown("H2"));
    driver.OnDialog("TDlgPktColumns", [](Driver& d) {
        for (QListWidgetItem* item : d.Find<QListWidget>("List").findItems("*", Qt::MatchWildcard))
            item->setCheckState(item->text() == "Y" || item->text() == "mp" ? Qt::Unchecked : Qt::Checked);
        d.Press("OK");
    });
    driver.Press("ShowColumnsSB");
    EXPECT_TRUE(shown("Type") && shown("H2") && !shown("Y"));
    driver.Check("Inne");
    driver.Check("XY", false);
    EXPECT_TRUE(shown("H2") && !shown("MP") && !shown("X"));
    EXPECT_TRUE(driver.Close());
    OpenWindow({});
    EXPECT_TRUE(shown("Type") && shown("H2") && !shown("MP") && !shown("X"));
    driver.Check("XY");
    EXPECT_TRUE(shown("X"));

    window->Grid().SelectField(u"BPP");
    window->Grid().OnDblClick();
    EXPECT_EQ(Messages().mid(1), QStringList({"1 = spełnia)", "2 = nie spełnia"}));
    driver.Press("Ukryj kolumnę");
    EXPECT_FALSE(shown("BPP"));
}

// Its corner is in an auxiliary base, or was deleted.
TEST_F(PointWindow, APointGetsTheNumberOfAnotherCornerOnlyAfterAQuestion) {
    OpenWindow({{"1", 1, 2, 3}, {"2", 1, 2, 3}});
    AddTask("1", "2");
    session.Database().Execute("insert into AREA (Str) values ('2,7')");
    Yes({kChanged});
    driver.Reply("mają już numery: 7.", Answer::No);
    driver.FillRow("Grid", 0, {{"Nr", "7"}});
    driver.FillRow("Grid", 0, {{"Nr", "1"}});
    EXPECT_EQ(Column("Nr") + u' ' + TaskPoints(), "1 2 1 2");
    StartWith("7");
    Yes({kAccept, kTasks});
    driver.Reply("mają już numery: 7.", Answer::No);
    driver.Press("SBNum");
    EXPECT_EQ(Column("Nr") + u' ' + TaskPoints(), "1 2 1 2");
    driver.Told();
}

TEST_F(PointWindow, CommandsWorkOnTheAuxiliaryBaseWhileItIsShown) {
    const QString other = fDir.filePath("osnowa");
    QDir().mkpath(other);
    CreateJobTables(other);
    {
        Job job(other);
        TSetup setup;
        for (const char* nr : {"1", "501"}) Points(job, setup).SavePkt({nr, 5, 5, 5});
    }
    OpenWindow({{"1", 1}});
    driver.Press("TableBtn");
    EXPECT_EQ(driver.Told(), QStringList("Baza dodatkowa nie jest podłączona"));
    session.Job().TablePktOsn = std::make_unique<PointBase>(other);
    driver.Press("TableBtn");
    EXPECT_EQ(Column("Nr"), "1 501");
    driver.ReplyInput("Podaj dh", "1");
    driver.Press("Wprowadizeniedh1");
    EXPECT_EQ(Stored("501") + ", " + Stored("1"), "5 5 6, 1 0 0");

    // The job's task means its own point 1, but the base's 501.
    AddTask("1", "501");
    StartWith("7");
    Yes({kAccept, kTasks});
    driver.Press("SBNum");
    EXPECT_EQ(TaskPoints(), "1 8");
    StartWith("0");  // the job's 1 would hide the second one
    Yes({kAccept, kTasks});
    driver.Press("SBNum");
    session.Job().TablePktOsn.reset();  // closed in the main window meanwhile
    EXPECT_EQ(Column("Nr"), "0 8");
    driver.Press("TableBtn");
    EXPECT_EQ(Column("Nr"), "1");
}

TEST_F(PointWindow, NumbersChangeInABaseThatAnOlderVersionHasStored) {
    const QString other = fDir.filePath("osnowa");
    QDir().mkpath(other);
    CreateJobTables(other);
    platform::Database base(other + "/POINTS.DB");
    for (const char* sql : {"alter table MASTER drop column State", "alter table DETAIL drop column State",
                            "alter table AREA drop column AreaGiven", "pragma user_version = 1",
                            "insert into POINTS (NrNum, Nr) values (7, '7')"})
        base.Execute(sql);
    OpenWindow({});
    session.Job().TablePktOsn = std::make_unique<PointBase>(other);
    driver.Press("TableBtn");
    driver.Reply(kChanged, Answer::No);
    driver.FillRow("Grid", 0, {{"Nr", "8"}});
    EXPECT_EQ(driver.Cell("Grid", 0, "Nr") + driver.Told().join(' '), "8");
}

TEST_F(PointWindow, ReportsAndFiles) {
    OpenWindow({{"1", 1, 10, 100, "BUD"}, {"2", 2, 20, 200, "KT"}, {"3", 3, 30, 0}});
    session.Points().SetPktField(u"1", u"H2", "100.125");
    const auto choose = [](Driver& d) {
        d.Press("IncAllBtn");
        d.Press("OK");
    };
    checks = 0;
    driver.Press("Raport1");
    EXPECT_EQ(ReportText().filter("|1|").size(), 1);
    driver.OnDialog("TDlgListPkt", choose);
    driver.Press("Wysrukw2kolumnach1");
    EXPECT_EQ(ReportText().filter("|3|3.00|"), QStringList("|3|3.00|30.00||||||"));
    session.Setup().ndigh = 3;
    driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });  // the same ones
    driver.Press("RznicaHiH21");
    EXPECT_EQ(ReportText().filter("|1|") + ReportText().filter("|2|"),
              QStringList({"|1|100.000|100.125|0.125|", "|2|200.000|||"}));
    driver.Press("Szkic1");
    EXPECT_EQ(sketch.Calls.value(1), "Pkt 2 20 200 1 2,KT");

    driver.ReplyFiles("Zapisz jako", QStringList(fDir.filePath("punkty.txt")));
    driver.Press("Eksport1");
    QFile file(fDir.filePath("punkty.txt"));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readLine(), "1 BUD 1.00 10.00 100.000 \r\n");
    driver.Told();
    driver.Press("Eksportzpodziaemnabazy1");
    EXPECT_TRUE(QFile::exists(session.Job().File("BDOT.txt")));
    EXPECT_EQ(driver.Told(), QStringList("Kody tych punktów nie należą do żadnej bazy, pominięto je (1): 3"));
    EXPECT_EQ(checks, 6) << "one for each command";
}

// What stands in the job is left alone, and a shift into the zone takes two steps.
TEST_F(PointWindow, ATypedPositionIsWholeAndLiesInTheZone) {
    const QStringList outside{
        "Błąd zapisu punktu 1: współrzędne X, Y nie leżą w układzie obiektu (w obiekcie lokalnym wybierz układ \"Brak "
        "redukcji\")"};
    session.Setup().nr_strefy = kSystem2000;
    OpenWindow({{"1", 107, 200}});
    driver.FillRow("Grid", 0, {{"Code", "A"}});
    driver.FillRow("Grid", 0, {{"X", "5800100"}});
    EXPECT_EQ(driver.Told(), outside);
    window->Ms().Cancel();
    driver.FillRow("Grid", 0, {{"X", "100"}});
    for (const char* axis : {"X", "Y"}) {
        driver.ReplyInput(QString("Podaj d") + QString(axis).toLower(), axis[0] == 'X' ? "5800000" : "7500000");
        driver.Press(axis[0] == 'X' ? "Dodaniedx1" : "Wprowadzeniedy1");
    }
    EXPECT_EQ(driver.Told(), QStringList());
    EXPECT_EQ(session.Points().GetPktField(u"1", u"X") + session.Points().GetPktField(u"1", u"Y"), "58001007500200");

    driver.FillRow("Grid", 0, {{"Y", "7500200.5"}});
    driver.FillRow("Grid", 0, {{"Y", "75002005"}});
    EXPECT_EQ(driver.Told(), outside);
    window->Ms().Cancel();
    driver.FillRow("Grid", -1, {{"Nr", "50"}, {"X", "5800050"}});
    EXPECT_EQ(driver.Told(), QStringList("Błąd zapisu punktu 50: brak współrzędnej Y"));
    window->Ms().Cancel();
    EXPECT_EQ(Column("Nr"), "1");

    session.Setup().nr_strefy = kNoSystem;
    driver.FillRow("Grid", 0, {{"X", "0"}});
    driver.FillRow("Grid", 0, {{"X", ""}});
    EXPECT_EQ(driver.Told(), QStringList("Błąd zapisu punktu 1: brak współrzędnej X"));
    window->Ms().Cancel();
    driver.Press("Typ");
    driver.FillRow("Grid", -1, {{"Nr", "R"}, {"H", "118"}, {"Type", "3"}});
    EXPECT_EQ(Field("R", "Type"), "2") << "a benchmark does not lie in the origin";
}

TEST_F(PointWindow, TypingBeginsInTheGrid) {
    OpenWindow({});
    EXPECT_EQ(window->focusWidget(), &driver.Find("Grid"));
}

TEST_F(PointWindow, TextFilesAreImportedInTheirOrderOfColumns) {
    OpenWindow({{"12", 1, 1, 7, "STARY"}});
    QFile file(fDir.filePath("punkty.txt"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("12 512.12 x 734.34 101.5\r\n13,513.00,x,735.10\r\n\r\n14;5l4;x;736\r\n123456789012345678901 1 x 2\r\n");
    file.write("15 515,15\tx;-737,37 101,5\r\n16,516,0,738\r\n17,SL 517 x 739\r\n18;;x\r\n");
    file.close();
    window->ShowOnly("99,");  // what a filter hides exists all the same
    driver.ReplyFiles("Otwórz", QStringList(file.fileName()));
    driver.OnDialog("TImportDlg", [](Driver& d) {
        d.Press("Nr X Y H");
        d.Press("N1");
        d.Find<QAbstractItemView>("DstList").model()->moveRow({}, 4, {}, 2);
        d.Press("OK");
    });
    driver.OnDialog("TImportDlg2", [](Driver& d) {
        auto& values = d.Find<QTableWidget>("Editor");
        values.item(values.row(values.findItems("Typ", Qt::MatchExactly).value(0)), 1)->setText("1");
        d.Press("OK");
    });
    driver.Reply("Punkt już jest w bazie, zamienić?", Answer::Yes);
    driver.Press("Import1");
    EXPECT_EQ(Column("Nr"), "");
    window->ShowOnly("");
    EXPECT_EQ(Column("Nr"), "12 13 15 16 17") << "no half of a point";
    EXPECT_EQ(Field("17", "Code"), "SL");
    EXPECT_EQ(Stored("12"), "512.12 734.34 101.5");
    EXPECT_EQ(Field("12", "Code") + Field("12", "Type"), "STARY1");
    EXPECT_EQ(Stored("13"), "513 735.1 0");
    EXPECT_EQ(Stored("15"), "515.15 -737.37 101.5") << "decimal commas";
    EXPECT_EQ(Stored("16"), "516 738 0");
    const QStringList told = Messages();
    ASSERT_EQ(told.size(), 3);
    EXPECT_TRUE(told[0].startsWith("Linia 4, pole 2: ") && told[0].contains("5l4")) << told[0].toStdString();
    EXPECT_EQ(told[1], "Linia 9: Błąd zapisu punktu 18: nie ma współrzędnych, a w obiekcie go nie ma");
    EXPECT_TRUE(told[2].startsWith("Linia 5: "));
}

TEST_F(PointWindow, APointThatAFileMovesLosesItsMeanError) {
    OpenWindow({{"1", 100, 100, 10}, {"2", 200, 100, 11}});
    session.Database().Execute("update POINTS set MP = 0.02, MH = 0.01");
    driver.ReplyFiles("Otwórz", QStringList(WriteFile("1 150 100\n2 200 100\n")));
    driver.OnDialog("TImportDlg", [](Driver& d) { d.Press("Nr X Y"), d.Press("OK"); });
    driver.OnDialog("TImportDlg2", [](Driver& d) { d.Press("OK"); });
    Yes({"Punkt już jest w bazie, zamienić?", "Punkt już jest w bazie, zamienić?"});
    driver.Press("Import1");
    for (const auto& [nr, errors] : {std::pair{"1", " 0.01"}, {"2", "0.02 0.01"}})
        EXPECT_EQ(Field(nr, "MP") + u' ' + Field(nr, "MH"), errors) << "of the former place";
}

TEST_F(PointWindow, AFileWithoutTheZoneOfTheOtherPointsIsQuestioned) {
    OpenWindow({{"1", 5796259, 7483562}});
    driver.ReplyFiles("Otwórz", QStringList(WriteFile("7 5796270.31 483569.85\n8 5796281.42 483577.62\n")));
    driver.OnDialog("TImportDlg", [](Driver& d) { d.Press("Nr X Y"), d.Press("OK"); });
    driver.OnDialog("TImportDlg2", [](Driver& d) { d.Press("OK"); });
    driver.Reply("brakuje numeru strefy na początku Y. Wczytać tak wszystkie punkty ?", Answer::No);
    driver.Press("Import1");
    EXPECT_EQ(Column("Nr"), "1");
}
