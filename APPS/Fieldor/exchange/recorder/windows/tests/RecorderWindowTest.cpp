#include "APPS/Fieldor/exchange/recorder/windows/RecorderWindow.h"

#include <QComboBox>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "APPS/Fieldor/exchange/points/PointRecords.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Commands.h"

using namespace fieldor;

namespace {

struct Comm : TaskFixture {
    platform::StandingClock clock;
    TDlgComm& window = Shown();
    bool hasChosen = false;

    Comm() { platform::Clock::Use(&clock); }
    ~Comm() override { platform::Clock::Use(nullptr); }

    TDlgComm& Shown() {
        session.Setup().kolizja = kOverwrite;
        return driver.Open(new TDlgComm(session));
    }
    platform::ScriptedLink& Play(std::vector<platform::ScriptedLink::Step> steps) {
        auto link = std::make_unique<platform::ScriptedLink>(std::move(steps));
        auto& played = *link;
        window.MSComm = std::move(link);
        return played;
    }
    void ChooseInstrument(int place) {
        auto& list = driver.Find<QComboBox>("Rejestrator");
        list.setCurrentIndex(place);
        emit list.activated(place);
    }
    void ChooseAllPoints() {
        driver.OnDialog("TDlgListPkt", [this](platform::Driver& d) {
            if (!std::exchange(hasChosen, true)) d.Press(">>");  // the list remembers them
            d.Press("OK");
        });
    }
    bool Run(const char* routine, const QStringList& arguments = {}) {
        return platform::RunCommand([&] { KnownRoutine::Find(routine)({session, &owner, arguments}); });
    }
    QString Settings() {
        QStringList texts;
        for (const char* list : {"cboBaud", "cboParity", "cboData", "cboStop", "cboFlow"}) texts << driver.Text(list);
        return texts.join(' ');
    }
};

const char kStation[] = "110001+00000012 84..10+00200000 85..10+00100000 w\r\n";
const char kSight[] = "110002+00000007 21.102+10000000 w\r\n";

}  // namespace

TEST_F(Comm, AnInstrumentBringsItsSettings) {
    EXPECT_EQ(Settings(), "9600 (Brak) 8 1 (Brak)");
    ChooseInstrument(48);
    EXPECT_EQ(Settings(), "9600 (Brak) 8 1 XON/XOFF");
    ChooseInstrument(9);
    EXPECT_EQ(Settings(), "2400 Even 7 1 (Brak)");
    for (int place : {48, 9, 48}) {
        driver.Press("PrevSB");
        EXPECT_EQ(driver.Find<QComboBox>("Rejestrator").currentIndex(), place);
    }
    EXPECT_TRUE(driver.Close());
    EXPECT_EQ(session.Setup().rejestratorIndex, 48);
    EXPECT_EQ(session.Setup().rejestratorIndex2, 9);
}

TEST_F(Comm, WhatTheInstrumentSendsIsInTheJob) {
    const QString folder = session.Job().Folder();
    ASSERT_TRUE(platform::WriteTextFile(folder + "/~trans.odb", "former"));
    ChooseInstrument(9);
    auto& link = Play({{"", kStation}, {"?\r\n", kSight}});
    driver.Choose("cboData", "4");
    driver.Press("ImportInstrBtn");
    EXPECT_EQ(Count("select count(*) from DETAIL where Nr = '7'"), 1);
    EXPECT_EQ(Stored("12"), "100 200 0");
    EXPECT_EQ(session.Mesg().Lines, QStringList({"Stanowisko 12", "1 pikieta", "1 punkt", "Koniec"}));
    EXPECT_EQ(link.settings.dataBits, 5);
    EXPECT_TRUE(QFile::exists(folder + "/~trans.0000"));
    EXPECT_EQ(driver.Text("Panel"), "");
}

TEST_F(Comm, ATransferIsAloneAndCanBeBrokenOff) {
    ChooseInstrument(9);
    auto& link = Play({{"", kStation}});
    std::function<void(qsizetype)> show;
    QTimer::singleShot(0, &window, [&] {
        EXPECT_FALSE(driver.Find("ImportInstrBtn").isEnabled());
        EXPECT_FALSE(driver.Close());
        QTimer::singleShot(0, &window, [&] { driver.Find<QAbstractButton>("CancelBtn").click(); });
    });
    driver.Press("ImportInstrBtn");
    EXPECT_FALSE(link.isOpen);
    EXPECT_EQ(Count("select count(*) from MASTER"), 0);
    EXPECT_EQ(driver.Told().join("\n").left(28), "Transmisja została przerwana");
    EXPECT_TRUE(driver.Find("ImportInstrBtn").isEnabled());

    driver.ReplyFiles("Otwórz", QStringList(session.Job().Folder() + "/~trans.odb"));
    driver.Press("ImportPlikBtn");
    EXPECT_EQ(Stored("12"), "100 200 0");
}

TEST_F(Comm, SaysWhatAnInstrumentCannotDo) {
    ChooseInstrument(104);
    driver.Press("ImportInstrBtn");
    driver.Press("ExpPktBtn");
    EXPECT_EQ(driver.Told(), QStringList({"Dla tego instrumentu nie ma funkcji transmisji",
                                          "Dla tego instrumentu nie ma funkcji eksportu"}));
}

TEST_F(Comm, PointsGoToTheInstrumentThatTakesThem) {
    AddPoints({{"12", 100, 200, 50}});
    ChooseInstrument(46);
    auto& link = Play({{"LI=7\r\n", ">"}});
    ChooseAllPoints();
    driver.ReplyInput("Nazwa pliku Area", "7");
    driver.Press("ExpPktBtn");
    EXPECT_EQ(link.sent, "LI=7\r\n5=12\r\n37=100.000\r\n38=200.000\r\n39=50.000\r\n>\r\n");
    EXPECT_EQ(link.sent, ReadWholeFile(session.Job().Folder() + "/~export.out"));
    EXPECT_EQ(driver.Told(), QStringList("Koniec"));

    Play({});
    ChooseAllPoints();
    driver.ReplyInput("Nazwa pliku Area", "7");
    driver.Press("ExpPktBtn");
    EXPECT_EQ(driver.Told(), QStringList("Błąd transmisji: instrument nie potwierdził linii 1 z 6"));
    EXPECT_TRUE(driver.Find("ExpPktBtn").isEnabled());
    EXPECT_EQ(driver.Text("Panel"), "");
}

TEST_F(Comm, SendsTheFileOfAnotherWindowWhileItIsClosed) {
    TDlgComm& kept = session.The<TDlgComm>();
    auto link = std::make_unique<platform::ScriptedLink>(std::vector<platform::ScriptedLink::Step>());
    const auto& played = *link;
    kept.MSComm = std::move(link);
    session.Setup().rejestratorIndex = 9;
    driver.OnDialog("TDlgComm", [](platform::Driver& d) {
        EXPECT_FALSE(d.Find("ExpPktBtn").isEnabled());
        d.Window().hide();  // the driver can't wait for its end
    });
    EXPECT_TRUE(Run("ExportGeneric", {"1,2\n\x04\n"}));
    EXPECT_EQ(played.sent, "1,2\r\n\x04\r\n");
    EXPECT_EQ(played.settings.baud, 2400);
    EXPECT_EQ(driver.Told().last(), "Koniec");
}

TEST_F(Comm, TheMenuWritesFilesAndNamesThePointsThatDoNotFit) {
    AddPoints({{"15a", 1, 2, 3}, {"123456", 4, 5, 6}});
    const QString file = fDir.filePath("punkty.xy");
    const auto written = [&](const char* routine) {
        driver.ReplyFiles("Zapisz jako", QStringList(file));
        ChooseAllPoints();
        EXPECT_TRUE(Run(routine));
        return ReadWholeFile(file);
    };
    EXPECT_EQ(written("ExportTabbedXY"), "15a\t1.00\t2.00\r\n123456\t4.00\t5.00\r\n");
    EXPECT_EQ(ReadPointRecords35(written("ExportPointRecords35")).points.at(1).point.H, 6);
    const PointFile short22 = ReadPointRecords22(written("ExportPointRecords22"));
    ASSERT_EQ(short22.points.size(), 1u);
    EXPECT_EQ(short22.points[0].point.Nr, "15a");
    EXPECT_EQ(short22.points[0].point.Y, 2);
    EXPECT_TRUE(driver.Told().value(0).endsWith("(1): 123456"));
}
