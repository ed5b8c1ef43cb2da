#include <QListView>

#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/pointlist/windows/ColumnValuesDialog.h"
#include "APPS/Fieldor/core/pointlist/windows/PointFilterDialog.h"
#include "APPS/Fieldor/core/points/windows/tests/JobFixture.h"
#include "APPS/Fieldor/core/services/Mesg.h"

using namespace fieldor;
using platform::Driver;

namespace {

struct PointDialogs : JobFixture {
    TDlgListPkt& dialog = session.The<TDlgListPkt>();

    PointDialogs() {
        const Punkt points[] = {{"1", 10, 10, 1, "BUD", 1}, {"2", 20, 20, 2, "BUK"},      {"3a", 30, 30, 3, "KT", 1},
                                {"12", 40, 40, 0, "BUD"},   {"120", 50, 50, 5, "BUD", 3}, {"A", 60, 60, 6}};
        for (const Punkt& point : points) session.Points().SavePkt(point);
    }
    // What stands in the dialog after `work`, and what the caller gets.
    QString Choose(const std::function<void(Driver&)>& work) {
        driver.OnDialog("TDlgListPkt", work);
        return Numbers(dialog.Choose());
    }
    static QString Numbers(const std::vector<Punkt>& points) {
        QStringList numbers;
        for (const Punkt& point : points) numbers << point.Nr;
        return numbers.join(u' ');
    }
    static QString Shown(Driver& d, const QString& list) {
        const auto& items = *d.Find<QListView>(list).model();
        QStringList numbers;
        for (int i = 0; i < items.rowCount(); ++i) numbers << items.index(i, 0).data().toString();
        return numbers.join(u' ');
    }
};

}  // namespace

TEST_F(PointDialogs, PointsAreChosenInManyWays) {
    const struct {
        const char *button, *prompt, *answer;
        QString chosen;
    } cases[] = {{"1-7 ", "Podaj przedział", "12 120,1 3", "1 2 12 120"},
                 {"1-7 ", "Podaj przedział", "12-120,1", "1 12 120"},
                 {"1-7 ", "Podaj przedział", "1- 3,-12", "1 2 12"},
                 {"12*", "Podaj wzorzec", "*2*", "2 12 120"},
                 {"kod", "Podaj kod", "BU?", "1 2 12 120"},
                 {"kod", "Podaj kod", nullptr, ""},
                 {"typ", "Podaj typ", "1", "1 3a"},
                 {"typ", "Podaj typ", nullptr, ""},
                 {">>", nullptr, nullptr, "A 1 2 3a 12 120"}};
    for (const auto& c : cases) {
        dialog.ClearSelection();
        if (c.prompt) driver.ReplyInput(c.prompt, c.answer ? std::optional(QString(c.answer)) : std::nullopt);
        EXPECT_EQ(Choose([&](Driver& d) {
                      d.Press(c.button);
                      d.Press(c.chosen.isEmpty() ? "Anuluj" : "OK");
                  }),
                  c.chosen)
            << c.button;
    }
}

TEST_F(PointDialogs, TheChoiceStaysForTheNextTime) {
    EXPECT_EQ(Choose([&](Driver& d) {
                  EXPECT_FALSE(d.Find("ExcludeBtn").isEnabled());
                  d.Choose("SrcList", "3a");
                  d.Press("OK");  // it is only marked
                  EXPECT_EQ(d.Told(), QStringList("Nic nie wybrano: lista \"Wybrane punkty\" jest pusta"));
                  d.Press(">");
                  d.Key(Qt::Key_Escape);
              }),
              "");
    session.Points().SetPktField(u"3a", u"X", "31");
    dialog.MakeSelected({"2"});
    session.Database().Sql("delete from POINTS where Nr = '2'").Run();
    EXPECT_EQ(Choose([&](Driver& d) {
                  EXPECT_EQ(Shown(d, "DstList"), "3a");
                  d.Choose("SrcList", "120");
                  d.Press(">");
                  EXPECT_EQ(d.Find<QListView>("SrcList").currentIndex().data().toString(), "12");
                  d.Choose("SrcList", "1");
                  d.Press(">");
                  // 1 to the place of 120
                  d.Find<QListView>("DstList").model()->moveRow({}, 2, {}, 1);
                  EXPECT_EQ(Shown(d, "DstList"), "3a 1 120");
                  d.Press("OK");
              }),
              "3a 1 120");
    QString nr, walked;
    for (bool more = dialog.GetFirst(nr); more; more = dialog.GetNext(nr)) walked += nr + u' ';
    EXPECT_EQ(walked, "3a 1 120 ");
    EXPECT_EQ(nr, "120");
    driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
    EXPECT_EQ(dialog.Choose().at(0).X, 31);  // as the job has it now
}

TEST_F(PointDialogs, WhoNamesTheFormerPointsAnewHearsOnlyOfTheOthers) {
    const auto tell = [&](const char* range) {
        session.Mesg().Lines.clear();
        dialog.ClearSelection();
        dialog.MakeSelected({"1", "12"});
        driver.ReplyInput("Podaj przedział", QString(range));
        Choose([](Driver& d) {
            d.Press("1-7 ");
            d.Press("OK");
        });
        return session.Mesg().Lines.join(' ');
    };
    EXPECT_TRUE(tell("1-3").endsWith("(1): 12"));
    EXPECT_EQ(tell("1-12"), "");
    EXPECT_EQ(tell("1,12"), "");
}

// The next export has them without a look at the lists.
TEST_F(PointDialogs, TheChoiceKeepsACorrectedNumberAndGrowsWithTheJobWhereItWasAll) {
    const auto accept = [](Driver& d) { d.Press("OK"); };
    dialog.MakeSelected({"1", "12"});
    EXPECT_EQ(Choose(accept), "1 12");
    session.Database().Sql("update POINTS set NrNum = 13, Nr = '13' where Nr = '12'").Run();
    session.Points().SavePkt({"7", 70, 70});
    EXPECT_EQ(Choose(accept), "1 13");
    EXPECT_EQ(session.Mesg().Lines.last(), "Nie wybrano punktów (5): A 2 3a 7 120");
    session.Mesg().Lines.clear();
    EXPECT_EQ(Choose(accept), "1 13");
    EXPECT_EQ(session.Mesg().Lines, QStringList()) << "told already";
    driver.OnDialog("TDlgListPkt", accept);
    dialog.ChooseToHandOver();
    EXPECT_EQ(session.Mesg().Lines.size(), 1) << "but not by this command";
    EXPECT_EQ(Choose([](Driver& d) {
                  d.Choose("SrcList", "7");
                  d.Press(">");
                  d.Press("OK");
              }),
              "1 13 7");
    EXPECT_TRUE(session.Mesg().Lines.last().startsWith("Wybrano także punkty z poprzedniego wyboru"));
    EXPECT_TRUE(session.Mesg().Lines.last().endsWith("(2): 1 13"));
    session.Mesg().Lines.clear();
    EXPECT_EQ(Choose([](Driver& d) {
                  d.Press(">>");
                  d.Press("OK");
              }),
              "1 13 7 A 2 3a 120");
    session.Points().SavePkt({"8", 80, 80});
    EXPECT_EQ(Choose(accept), "1 13 7 A 2 3a 120 8");
    EXPECT_EQ(session.Mesg().Lines, QStringList());
    session.Points().SavePkt({"9", 90, 90});
    driver.OnDialog("TDlgListPkt", accept);
    driver.Reply("Skasować punkty (8): 1 13 7 A 2 3a 120 8 ?", platform::Prompts::Answer::No);
    platform::RunCommand([&] { DeletePointList(session); });
    const QString folder = session.Job().Folder();
    session.CloseJob();
    QDir(folder).removeRecursively();
    session.OpenJob(NewJob("obiekt"));
    for (const char* nr : {"8", "9"}) session.Points().SavePkt({nr, 90, 90});
    Choose([](Driver& d) {
        EXPECT_EQ(Shown(d, "DstList"), "");
        d.Press("Anuluj");
    });
}

TEST_F(PointDialogs, ListsAreNarrowedAndChoicesKeptInFiles) {
    const QString file = dir.filePath("wybor.txt");
    dialog.ClearSelection();
    driver.ReplyInput("Podaj minimalne H", "1");
    driver.ReplyInput("Podaj maksymalne H", "6");
    driver.ReplyInput("Podaj minimalne H", "nisko");
    driver.ReplyFiles("Zapisz jako", QStringList(file));
    Choose([&](Driver& d) {
        d.Press("Zakres H");
        EXPECT_EQ(Shown(d, "SrcList"), "2 3a 120");
        d.Press("Zakres H");
        EXPECT_EQ(d.Told(), QStringList("\"nisko\" nie jest liczbą"));
        d.Press(">>");
        d.Press("Zapis wyboru do pliku");
        d.Press("Anuluj");
    });
    session.Database().Sql("delete from POINTS where Nr = '3a'").Run();
    dialog.ClearSelection();
    driver.ReplyFiles("Otwórz", QStringList(file));
    EXPECT_EQ(Choose([&](Driver& d) {
                  d.Press("Odczyt wyboru z pliku");
                  d.Press("OK");
              }),
              "2 120");
}

TEST_F(PointDialogs, CallersMaySupplyThePoints) {
    dialog.WybierzListePkt("1 3");
    driver.OnDialog("TDlgListPkt", [&](Driver& d) {
        EXPECT_EQ(Shown(d, "SrcList"), "F1 F2");
        EXPECT_FALSE(d.Find("ScreeningBtn").isVisible());
        d.Press(">>");
        d.Press("OK");
    });
    EXPECT_EQ(Numbers(dialog.ChooseFrom({{"F1", 1, 1}, {"F2", 2, 2}})), "F1 F2");
    EXPECT_EQ(Choose([](Driver& d) { d.Press("OK"); }), "1 2");
}

TEST_F(PointDialogs, ListsAreSortedByNumbers) {
    dialog.MakeSelected({"120", "3a", "A", "12", "2"});
    EXPECT_EQ(Choose([](Driver& d) {
                  d.Press("SortDstList");
                  d.Press("OK");
              }),
              "A 2 3a 12 120");
}

TEST_F(PointDialogs, DeletesWhatWasChosenAndNothingElse) {
    using enum platform::Prompts::Answer;
    for (const auto& [button, answer] : {std::pair("Anuluj", Yes), {"OK", No}, {"OK", Yes}}) {
        dialog.MakeSelected({"12", "A"});
        driver.OnDialog("TDlgListPkt", [&](Driver& d) { d.Press(button); });
        if (QString(button) == "OK") driver.Reply("Skasować punkty (2): 12 A ?", answer);
        platform::RunCommand([&] { DeletePointList(session); });
        EXPECT_EQ(Stored("12").empty(), QString(button) == "OK" && answer == Yes);
        EXPECT_NE(Stored("1"), "");
    }
}

TEST_F(PointDialogs, ScreeningTakesCornersFromPointsAndRefusesWhatIsNoNumber) {
    driver.ReplyInput("Podaj numer punktu", "99");
    driver.ReplyInput("Podaj numer punktu", "Rp");
    driver.ReplyInput("Podaj numer punktu", "2");
    session.Points().SavePkt({"Rp", 0, 0, 100});
    session.Setup().nr_strefy = kSystem2000;
    const auto screen = [](Driver& d) {
        d.Choose("Przesiewanie", "Prostokąt");
        d.Fill("Godlo", "6.135.27.04");
        d.Press("Wylicz XY");
        EXPECT_EQ(d.Text("X2").toDouble() - d.Text("X1").toDouble(), 1000);
        d.Fill("Godlo", "6.135.27.04.7");
        d.Press("Wylicz XY");
        EXPECT_EQ(d.Told(), QStringList("Niepoprawne godło"));
        d.Press("OK");  // it counts with the sheet that was typed
        EXPECT_EQ(d.Told(), QStringList("Niepoprawne godło"));
        d.Choose("Przesiewanie", "Okręgiem");
        EXPECT_FALSE(d.Find("max").isVisible());
        d.Press("Nr");
        EXPECT_EQ(d.Told(), QStringList("Brak punktu"));
        d.Press("Nr");
        EXPECT_EQ(d.Told(), QStringList("Punkt Rp nie ma współrzędnych X, Y"));
        d.Press("Nr");
        EXPECT_EQ(d.Text("X1"), "20.00");
        d.Fill("R", "daleko");
        d.Press("OK");
        EXPECT_EQ(d.Told(), QStringList("\"daleko\" nie jest liczbą"));
        d.Fill("R", "15");
        d.Check("NumOnly");
        d.Press("OK");
    };
    dialog.ClearSelection();
    EXPECT_EQ(Choose([&](Driver& d) {
                  d.OnDialog("TDlgPrzesiewanie", screen);
                  d.Press("Przesiewanie...");
                  d.Press(">>");
                  d.Press("OK");
              }),
              "1 2");
}

TEST_F(PointDialogs, AConditionOnAField) {
    platform::Table points(session.Database(), "POINTS");
    points.Open();
    points[u"NrNum"].Visible = false;
    points[u"H"].DisplayLabel = "Wysokość";
    for (const char* button : {"OK", "Cancel"}) {
        driver.OnDialog("TDlgPktColumnData", [&](Driver& d) {
            EXPECT_EQ(d.Find<QLineEdit>("Value").selectedText(), d.Text("Value"));  // another value replaces it
            d.Choose("List", "Wysokość");
            d.Choose("Porownanie", "większe niż");
            d.Fill("Value", "x");
            if (button == std::string("OK")) {
                d.Press("OK");
                EXPECT_EQ(d.Told(), QStringList("\"x\" nie jest liczbą"));
                d.Fill("Value", "5");
            }
            d.Window().findChild<QPushButton*>()->setFocus();  // as a click does
            d.Press(button);
        });
        const auto condition = session.The<TDlgPktColumnData>().Ask(points);
        ASSERT_EQ(condition.has_value(), button == std::string("OK"));
        if (condition) {
            EXPECT_EQ(condition->field + condition->value, "H5");
        }
    }
}
