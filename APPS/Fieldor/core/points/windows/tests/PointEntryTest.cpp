#include <QContextMenuEvent>
#include <QMenu>
#include <QTableView>

#include "APPS/Fieldor/core/points/windows/PickCodeDialog.h"
#include "APPS/Fieldor/core/points/windows/PickPointDialog.h"
#include "APPS/Fieldor/core/points/windows/PointEntryDialog.h"
#include "APPS/Fieldor/core/points/windows/tests/JobFixture.h"
#include "PLATFORM/data/Guard.h"

using namespace fieldor;
using platform::Driver;

namespace {

struct PointEntry : JobFixture {
    PointEntry() {
        QFile codes(dir.filePath("k1.lst"));
        EXPECT_TRUE(codes.open(QIODevice::WriteOnly));
        codes.write("BUD 301  naro\xBFnik budynku\r\n  HYD , 611 hydrant\r\n");
    }
    // Looks the point up as a calculation does; `work` fills the dialog that opens.
    std::optional<Punkt> Enter(const QString& item, std::function<void(Driver&)> work) {
        driver.OnDialog("TDlgChkpkt", std::move(work));
        Punkt point;
        bool found = false;
        platform::RunCommand([&] { found = session.Points().FindPktAsk(item, point); });
        return found ? std::optional(point) : std::nullopt;
    }
};

}  // namespace

TEST_F(PointEntry, AMissingPointIsTypedInAndStored) {
    const auto point = Enter("12,K", [](Driver& d) {
        EXPECT_EQ(d.Text("Nr"), "12");
        d.Fill("X", "5a00,5");
        EXPECT_EQ(d.Text("X"), "500.50");
        d.Fill("Y", "600.1234");
        EXPECT_EQ(d.Text("Y"), "600.1234");  // more digits than the options show
        d.Fill("H", "-1.5");
        d.Choose("Typ", "Do wyrównania");
        d.Check("G5CB");
        d.Fill("STB", "3");
        d.Press("OK");
    });
    ASSERT_TRUE(point);
    EXPECT_EQ(point->typ, -1);
    EXPECT_EQ(point->kod, "K");
    EXPECT_EQ(Stored("12"), "500.5 600.123 -1.5");
    EXPECT_EQ(session.Points().GetPktField(u"12", u"STB"), "3");

    EXPECT_FALSE(Enter("13", [](Driver& d) { d.Press("Anuluj"); }));
    EXPECT_EQ(Stored("13"), "");
    const auto known = Enter("13", [](Driver& d) {
        d.Fill("X", "500");
        d.Fill("Y", "600");
        d.Press("OK");
    });
    EXPECT_EQ(known->typ, 0);
}

TEST_F(PointEntry, WhatIsNoNumberKeepsTheDialogOpen) {
    EXPECT_TRUE(Enter("12", [](Driver& d) {
        d.Type("X", "1-2");
        d.Press("OK");
        EXPECT_TRUE(d.IsOpen());
        EXPECT_EQ(d.Told().size(), 1);
        d.Fill("X", "12");
        d.Fill("Y", "0");
        d.Press("OK");
    }));
    EXPECT_EQ(Stored("12"), "12 0 0");
}

TEST_F(PointEntry, APastedCoordinateTakesThePlaceOfWhatStandsThere) {
    const struct {
        QString pasted;
        std::string X;
    } cases[] = {{"1000.5\t2000\r\n", "1000.5"}, {"7\n8", "7"},
                 {"2 000,25\r\n", "2000.25"},    {u"-1\u00a0234\u00a0567"_qs, "-1234567"},
                 {"5,70E+06", "50.00"},          {"1000.5 2000", "50.00"},
                 {u"\u22125"_qs, "-5"}};
    driver.ReplyInput("Ile cyfr XY podpowiadać?", "2");
    Enter("12", [&](Driver& d) {
        auto& X = d.Find<QLineEdit>("X");
        d.Check("PodpowiadajCB");
        for (const auto& c : cases) {
            d.Fill("X", "50");
            d.Enter("X");
            QGuiApplication::clipboard()->setText(c.pasted);
            d.Key(Qt::Key_V, Qt::ControlModifier);
            EXPECT_EQ(X.text().toStdString(), c.X) << c.pasted.toStdString();
        }
        EXPECT_EQ(d.Told().size(), 2);  // of what is no number

        QGuiApplication::clipboard()->setText("7.5");
        QContextMenuEvent click(QContextMenuEvent::Mouse, {5, 5});
        QApplication::sendEvent(&X, &click);
        for (QAction* item : X.findChild<QMenu*>()->actions())
            if (item->text().startsWith(QLineEdit::tr("&Paste"))) item->trigger();
        EXPECT_EQ(X.text(), "7.5");

        X.clear();
        X.insert("12\t34");  // as the mouse drops it
        EXPECT_EQ(X.text(), "12");
        d.Press("Anuluj");
    });
}

// The dialog stays open at what is missing or wrong.
TEST_F(PointEntry, APositionIsWholeAndLiesInTheZone) {
    const struct {
        int system;
        const char *X, *Y, *H, *told, *stored;
    } cases[] = {
        {0, "100", "", "", "Podaj współrzędną Y", ""},
        {0, "", "100", "5", "Podaj współrzędną X", ""},
        {0, "", "", "", "Podaj współrzędne punktu", ""},
        {0, "0", "0", "", "", "0 0 0"},
        {7, "", "", "101.5", "", "0 0 101.5"},
        {7, "5800050", "0", "", "Punkt 12: brak współrzędnej Y", ""},
        {7, "7500050", "5800050", "", "Punkt 12: współrzędne X i Y są zamienione", ""},
        {7, "580050", "7500050", "",
         "Punkt 12: współrzędne X, Y nie leżą w układzie obiektu (w obiekcie lokalnym wybierz układ \"Brak redukcji\")",
         ""},
    };
    for (const auto& c : cases) {
        session.Setup().nr_strefy = c.system;
        session.Database().Sql("delete from POINTS").Run();
        Enter("12", [&](Driver& d) {
            for (const auto& [edit, text] : {std::pair{"X", c.X}, {"Y", c.Y}, {"H", c.H}}) d.Fill(edit, text);
            d.Press("OK");
            EXPECT_EQ(d.Told().join(u' '), c.told);
            EXPECT_EQ(d.IsOpen(), *c.told != 0);
            if (d.IsOpen()) d.Press("Anuluj");
        });
        EXPECT_EQ(Stored("12"), c.stored) << c.X << ' ' << c.Y;
    }
}

TEST_F(PointEntry, APositionThatLacksItsZoneOrIsExchangedIsQuestioned) {
    const struct {
        const char *X, *Y, *told;
        double others = 7483562;
    } cases[] = {
        {"7483600", "5796300", "wyglądają na zamienione"},
        {"5796300", "483600", "brakuje numeru strefy"},
        {"5796300", "7483600", "inne nie mają numeru strefy", 483562},
        {"5796300", "7483600", nullptr},
        {"5796300", "6516600", nullptr},
        {"5729300", "7533600", nullptr, 4603000},
        {"1000", "2000", nullptr},
    };
    for (const auto& c : cases) {
        session.Database().Sql("delete from POINTS").Run();
        session.Points().SavePkt({"1", 5796259, c.others, 100});
        Enter("12", [&](Driver& d) {
            d.Fill("X", c.X);
            d.Fill("Y", c.Y);
            if (c.told) d.Reply(c.told, platform::Prompts::Answer::No);
            d.Press("OK");
            EXPECT_EQ(d.IsOpen(), c.told != nullptr) << c.X;
            if (d.IsOpen()) d.Press("Anuluj");
        });
        EXPECT_EQ(Stored("12").empty(), c.told != nullptr);
    }
}

TEST_F(PointEntry, WhatTheUserBreaksOffCanBeTypedAnew) {
    session.Points().SavePkt({"7", 1, 2, 3, {}, 3});
    session.Setup().kolizja = kAsk;
    driver.OnDialog("TDlgChkpkt", [](Driver& d) {
        d.Fill("Nr", "7");
        d.Fill("X", "50");
        d.Fill("Y", "60");
        d.OnDialog("TDlgKolizja", [](Driver& collision) { collision.Press("Przerwij"); });
        d.Press("OK");
        EXPECT_TRUE(d.IsOpen());
        d.OnDialog("TDlgKolizja", [](Driver& collision) { collision.Press("Zapisz nowy"); });
        d.Reply("Chcesz zmienić punkt osnowy 7 ?", platform::Prompts::Answer::No);
        d.Press("OK");
        EXPECT_TRUE(d.IsOpen());
        d.Fill("Nr", "9");
        d.OnDialog("TDlgChkpkt", [](Driver& next) { next.Press("Anuluj"); });
        d.Press("OK");
    });
    platform::RunCommand([&] { session.The<TDlgChkpkt>().EnterMany(); });
    EXPECT_EQ(Stored("7"), "1 2 3");
    EXPECT_EQ(Stored("9"), "50 60 0");
}

TEST_F(PointEntry, PointsAreTypedInOneAfterTheOther) {
    session.Setup().autonr = 1;
    session.Setup().kolizja = kKeepOld;
    session.Points().SavePkt({"11", 1.234, 2, 3});
    driver.ReplyInput("Ile cyfr XY podpowiadać?", "3");
    driver.OnDialog("TDlgChkpkt", [](Driver& d) {
        d.Press("OK");  // without a number nothing can be stored
        EXPECT_EQ(d.Told(), QStringList("Podaj numer punktu"));
        d.Check("PodpowiadajCB");
        d.Fill("Nr", "10");
        d.Fill("X", "5551234.50");
        d.Fill("Y", "7771234.50");
        d.Press("OK");
    });
    driver.OnDialog("TDlgChkpkt", [](Driver& d) {
        EXPECT_EQ(d.Find<QLineEdit>("Nr").selectedText(), "11");  // another number replaces it
        EXPECT_EQ(d.Text("X"), "555");
        d.Fill("Nr", "11");
        EXPECT_EQ(d.Window().windowTitle(), "Punkt 11 już jest w bazie !!");
        EXPECT_EQ(d.Text("X"), "1.234");
        d.Fill("Nr", "12");
        EXPECT_EQ(d.Window().windowTitle(), "Nowy punkt");
        EXPECT_EQ(d.Text("X"), "555");  // not the one of point 11
        EXPECT_EQ(d.Text("H"), "");
        d.Fill("X", "5550000");
        d.Press("OK");
        EXPECT_EQ(d.Told(), QStringList("Podaj współrzędną Y"));  // the beginning that stands there is none
        d.Fill("Y", "7770000");
        d.Press("OK");
    });
    driver.OnDialog("TDlgChkpkt", [](Driver& d) {
        EXPECT_EQ(d.Text("Nr"), "13");
        d.Fill("Nr", "11");
        d.Fill("H", "4");
        d.Press("OK");
    });
    driver.OnDialog("TDlgChkpkt", [this](Driver& d) {
        session.Setup().kolizja = kAverage;
        d.Fill("Nr", "12");
        d.Fill("X", "5550000.20");
        d.Fill("H", "5");
        d.Press("OK");
    });
    driver.OnDialog("TDlgChkpkt", [](Driver& d) {
        d.Fill("Nr", "14");
        d.Press("OK");  // the height that stands there is only proposed
        d.Fill("Nr", "13");
        d.Press("OK");  // all are typed
    });
    platform::RunCommand([&] { session.The<TDlgChkpkt>().EnterMany(); });
    EXPECT_EQ(Stored("10"), "5.55123e+06 7.77123e+06 0");
    EXPECT_EQ(session.Points().GetPktField(u"12", u"X"), "5550000.1");
    EXPECT_EQ(Stored("11"), "1.234 2 3");
    EXPECT_EQ(Stored("13"), "");
    const QStringList told = driver.Told();
    EXPECT_EQ(told.filter("Podaj współrzędne punktu").size(), 1);
    EXPECT_EQ(told.filter("Punkt 11 pozostał bez zmian").size(), 1);
    EXPECT_EQ(told.filter("Punkt 12 nie ma wpisanych współrzędnych").size(), 1);

    Session next;  // the settings outlive the program
    driver.OnDialog("TDlgChkpkt", [](Driver& d) {
        EXPECT_TRUE(d.Find<QAbstractButton>("PodpowiadajCB").isChecked());
        d.Press("Anuluj");
    });
    next.The<TDlgChkpkt>().Enter("1", {});
}

TEST_F(PointEntry, TypedDigitsReplaceWhatStandsBehindTheProposedOnes) {
    session.Points().SavePkt({"11", 1234.5, 1250});
    driver.ReplyInput("Ile cyfr XY podpowiadać?", "2");
    driver.OnDialog("TDlgChkpkt", [](Driver& d) {
        for (const char* replaced : {"1234.50", "34.50"}) {
            d.Fill("Nr", "11");
            d.Enter("X");
            EXPECT_EQ(d.Find<QLineEdit>("X").selectedText(), replaced);
            d.Fill("Nr", "12");
            d.Check("PodpowiadajCB");
        }
        d.Press("Anuluj");
    });
    platform::RunCommand([&] { session.The<TDlgChkpkt>().EnterMany(); });
}

TEST_F(PointEntry, WhatIsMarkedStaysWhileAMenuOrAnotherWindowHasTheFocus) {
    Enter("12", [](Driver& d) {
        d.Fill("X", "5698.25");
        d.Enter("X");
        auto& X = d.Find<QLineEdit>("X");
        for (const Qt::FocusReason reason : {Qt::PopupFocusReason, Qt::ActiveWindowFocusReason})
            for (const QEvent::Type type : {QEvent::FocusOut, QEvent::FocusIn}) {
                QFocusEvent event(type, reason);
                QApplication::sendEvent(&X, &event);
                EXPECT_EQ(X.selectedText(), "5698.25");
            }
        d.Press("Anuluj");
    });
}

TEST_F(PointEntry, OfAStoredPointOnlyWhatIsTypedIsToldAnew) {
    session.Setup().kolizja = kOverwrite;
    session.Points().SavePkt({"7", 1, 2, 3});
    const struct {
        const char *edit, *type;
        std::string told;
    } cases[] = {{"H", "Bez typu", "H"},     {"H", "Osnowa H", "H"},        {"X", "Bez typu", "XY"},
                 {"H", "Osnowa XYH", "XYH"}, {"H", "Do wyrównania", "XYH"}, {"X", "Osnowa H", "XYH"},
                 {"PKod", "Bez typu", "XYH"}};
    for (const auto& c : cases) {
        driver.OnDialog("TDlgChkpkt", [&](Driver& d) {
            d.Fill("Nr", "7");
            d.Choose("Typ", c.type);
            d.Fill(c.edit, "5");
            d.OnDialog("TDlgChkpkt", [](Driver& next) { next.Press("Anuluj"); });
            d.Press("OK");
        });
        platform::RunCommand([&] { session.The<TDlgChkpkt>().EnterMany(); });
        const auto& got = session.Points().LastSaved;
        EXPECT_EQ(std::string(got.position ? "XY" : "") + (got.height ? "H" : ""), c.told) << c.edit << ' ' << c.type;
        EXPECT_EQ(Stored("7"), *c.edit == 'X' ? "5 2 5" : "1 2 5") << c.edit;
        session.Points().SetPktField(u"7", u"X", "1");
        session.Points().SetPktType(u"7", 0);
    }
}

TEST_F(PointEntry, ABenchmarkTypedAfterControlPointsDoesNotLieInTheOrigin) {
    for (const char* type : {"Osnowa XY", "Osnowa XYH"}) {
        driver.OnDialog("TDlgChkpkt", [&](Driver& d) {
            d.Choose("Typ", type);
            d.Fill("Nr", "R1");
            d.Fill("H", "215");
            d.Press("OK");
        });
        driver.OnDialog("TDlgChkpkt", [](Driver& d) { d.Key(Qt::Key_Escape); });
        platform::RunCommand([&] { session.The<TDlgChkpkt>().EnterMany(); });
        Punkt benchmark;
        EXPECT_TRUE(session.Points().FindPkt(u"R1", benchmark));
        EXPECT_FALSE(session.Points().IsPlaced(benchmark)) << type;
    }
}

TEST_F(PointEntry, AControlPointIsABenchmarkOnlyWithAHeight) {
    for (const auto& [H, type] : {std::pair("", 1), {"215", 3}}) {
        driver.OnDialog("TDlgChkpkt", [&](Driver& d) {
            d.Choose("Typ", "Osnowa XYH");
            d.Fill("Nr", QStringLiteral("K%1").arg(type));
            for (const auto& [edit, text] : {std::pair("X", "5"), {"Y", "6"}, {"H", H}}) d.Fill(edit, text);
            d.Press("OK");
        });
        driver.OnDialog("TDlgChkpkt", [](Driver& d) { d.Key(Qt::Key_Escape); });
        platform::RunCommand([&] { session.The<TDlgChkpkt>().EnterMany(); });
        EXPECT_EQ(session.Points().GetPktField(QStringLiteral("K%1").arg(type), u"Type"), QString::number(type));
    }
}

TEST_F(PointEntry, AStoredPositionThatCantLieInTheZoneIsNoObstacle) {
    session.Points().SavePkt({"11", 1, 2});
    session.Setup().nr_strefy = kSystem2000;
    session.Setup().kolizja = kOverwrite;
    driver.OnDialog("TDlgChkpkt", [](Driver& d) {
        d.Fill("Nr", "11");
        d.Fill("H", "5");
        d.Press("OK");
    });
    driver.OnDialog("TDlgChkpkt", [](Driver& d) { d.Key(Qt::Key_Escape); });
    platform::RunCommand([&] { session.The<TDlgChkpkt>().EnterMany(); });
    EXPECT_EQ(Stored("11"), "1 2 5");
}

TEST_F(PointEntry, CodesAreTypedWhereTheFocusIs) {
    QLineEdit edit;
    driver.Open(new QWidget);
    edit.setParent(&driver.Window());
    edit.show();
    auto& codes = session.The<TDlgPickKod>();
    const struct {
        QString part, kind, typed;
    } cases[] = {{"narożnik", "Znakowy", "BUD"}, {"hydrant", "Liczbowy", "611"}};
    for (const auto& c : cases) {
        edit.clear();
        driver.Window().activateWindow();
        driver.Wait();
        edit.setFocus();
        driver.ReplyInput("Podaj fragment kodu", c.part);
        driver.OnDialog("TDlgPickKod", [&](Driver& d) {
            d.Press("FindSB");
            d.Choose("Wstaw", c.kind);
            d.Press("OK");
        });
        codes.PickKod();
        EXPECT_EQ(codes.str, c.typed);
        EXPECT_EQ(edit.text(), c.typed);
    }
    driver.OnDialog("TDlgPickKod", [](Driver& d) { d.Press("Anuluj"); });
    codes.PickKod();
    EXPECT_EQ(codes.str, "");
    edit.setParent(nullptr);
}

TEST_F(PointEntry, APointIsPickedForAField) {
    for (const char* nr : {"9", "10", "12a"}) session.Points().SavePkt({nr, 1, 1, 1});
    auto& task = session.Job().TabSt;
    task.Append();
    driver.OnDialog("TDlgPickPkt", [](Driver& d) { d.Press("Anuluj"); });
    EXPECT_FALSE(TDlgPickPkt(session).PickPkt(task, "N1"));
    EXPECT_TRUE(task[u"N1"].IsNull());

    task[u"N1"].Set(QStringLiteral("10,K"));
    driver.OnDialog("TDlgPickPkt", [](Driver& d) {
        d.Key(Qt::Key_Down);  // from the field's number
        d.Press("OK");
    });
    EXPECT_TRUE(TDlgPickPkt(session).PickPkt(task, "N1"));
    EXPECT_EQ(task[u"N1"].Text(), "12a");
    task.Cancel();
}

// The whole list comes after its first rows, and the chosen one stays where it is.
TEST_F(PointEntry, TheListOfManyPointsIsWhole) {
    platform::Guard([this] {
        for (int nr = 1; nr <= 25'000; ++nr) session.Points().SavePkt({QString::number(nr), 1, 1, 1});
    });
    for (const int nr : {1, 20'000, 25'000, 99'999}) {
        PointList list(session.Database());
        int completed = 0;
        QObject::connect(&list, &PointList::Completed, [&](int rowsBefore) { completed += 1 + rowsBefore; });
        const int row = list.Begin(QString::number(nr));
        const QString shown = list.NrAt(row);
        EXPECT_EQ(shown, QString::number(std::min(nr, 25'000)));
        EXPECT_LE(list.rowCount(), 1000);
        while (!completed) driver.Wait();
        EXPECT_EQ(list.rowCount(), 25'000);
        EXPECT_EQ(list.NrAt(row + completed - 1), shown);
        EXPECT_EQ(list.NrAt(0), "1");
        EXPECT_EQ(list.NrAt(24'999), "25000");
    }

    auto& task = session.Job().TabSt;
    task.Append();
    task[u"N1"].Set(QStringLiteral("20000"));
    driver.OnDialog("TDlgPickPkt", [](Driver& d) {
        const auto& grid = d.Find<QTableView>("Grid");
        const QRect before = grid.visualRect(grid.currentIndex());
        while (grid.model()->rowCount() < 25'000) d.Wait();
        EXPECT_EQ(grid.visualRect(grid.currentIndex()), before) << "another point would come below the mouse";
        d.Press("Anuluj");
    });
    TDlgPickPkt(session).PickPkt(task, "N1");
    task.Cancel();
}
