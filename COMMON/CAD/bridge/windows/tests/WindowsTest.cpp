#include <QLabel>
#include <QListWidget>
#include <QTabWidget>

#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/CAD/bridge/Views.h"
#include "COMMON/CAD/bridge/windows/BridgeSession.h"
#include "COMMON/CAD/standin/testing/TestHost.h"
#include "PLATFORM/automation/testing/ServerThread.h"
#include "PLATFORM/ui/testing/Driver.h"

namespace cad::standin {
namespace {

using platform::Driver, platform::Registry;
using testing::ElementsAre;

struct BridgeWindow : testing::Test {
    // Works the next window of that class. With BRIDGE_PICTURES set to a folder, leaves its picture there.
    void On(const QString& className, const std::function<void(Driver&)>& work) {
        driver.OnDialog(className, [this, className, work](Driver& dialog) {
            if (const QString folder = qEnvironmentVariable("BRIDGE_PICTURES"); !folder.isEmpty())
                dialog.Picture(folder + '/' + className + ".png");
            ++worked;
            work(dialog);
        });
    }

    Driver driver;
    BridgeSession session;
    int worked = 0;
};

QStringList Captions(const QTabWidget& pages) {
    QStringList captions;
    for (int i = 0; i < pages.count(); ++i) captions << pages.tabText(i);
    return captions;
}

QString Stored(const QString& subkey, const QString& name) {
    return ReadRegistryString(Registry::Root::CurrentUser, "SOFTWARE\\Norvik\\Tandem" + subkey, name);
}

TEST_F(BridgeWindow, DetectionFindsTheHostAfterASecond) {
    TestHost host(kIcad);
    ChangeBridge() = {};
    On("TTandemdetectFrm", [](Driver& window) {
        EXPECT_EQ(window.Text("Label1"), "Wykrywanie platformy CAD...");
        while (window.IsOpen()) QCoreApplication::processEvents();
    });
    CadEnsureInitialized();
    EXPECT_EQ(Bridge().CadType, kCadIcad);
    EXPECT_EQ(host.Milliseconds(), 1300);  // it is the third to be tried
}

TEST_F(BridgeWindow, UserChoosesAmongTheOfferedPlatforms) {
    TestHost host(kAcad);
    ChangeBridge() = {};
    SetSupportedPlatforms({12, 2});
    On("TTandemdetectFrm", [](Driver& window) { window.Press("BitBtn1"); });
    On("TTandemselectFrm", [](Driver& dialog) {
        EXPECT_EQ(dialog.Find<QListWidget>("ListBox1").count(), 2);
        EXPECT_FALSE(dialog.Find("BitBtn1").isEnabled());
        dialog.Choose("ListBox1", "AutoCAD/BricsCAD");
        dialog.Press("BitBtn1");
    });
    EXPECT_EQ(CadZoomWindow(1, 2, 3, 4), 1);
    EXPECT_EQ(worked, 2);
}

TEST_F(BridgeWindow, MissingHostLeadsToItsSettingsWhichHoldFromTheNextStart) {
    TestHost host(kUstn8);
    host.product.className = "gone";
    ChangeBridge().Settings.UseVbaMacro = false;
    On("TTandemrunerrFrm", [](Driver& window) {
        EXPECT_TRUE(window.Text("Label1").startsWith("Program MicroStation w tej chwili nie jest uruchomiony\n"));
        window.Press("BitBtn2");
    });
    On("TTandemcplFrm", [](Driver& dialog) {
        EXPECT_THAT(Captions(dialog.Find<QTabWidget>("PageControl1")), ElementsAre("Ogólne", "MicroStation V8"));
        EXPECT_EQ(dialog.Text("LabelModeInfo"), "( 2,0,1,0,0,1,0 )");
        EXPECT_FALSE(dialog.Find("BitBtn1").isEnabled());
        dialog.Check("CheckBoxUSTNtdLock");
        dialog.Choose("ListBoxCads", "MicroStation V8/XM");
        EXPECT_FALSE(dialog.Find("ButtonPrefCADup").isEnabled());
        dialog.Press("ButtonPrefCADdown");
        dialog.Press("BitBtn1");
    });
    On("TNvInputQueryFrm", [](Driver& box) { box.Close(); });
    EXPECT_EQ(CadZoomWindow(1, 2, 3, 4), 0);
    EXPECT_EQ(Stored("\\USTN", "tdlock") + Stored("\\USTN", "tdUseVbaMacro") + Stored("", "tdPlatform1") +
                  Stored("", "tdPlatform2"),
              "1112");
    EXPECT_FALSE(Bridge().Settings.KeepConnection || Bridge().Settings.UseVbaMacro);
    EXPECT_EQ(Bridge().CadType, kCadUstn8);
    for (const auto root : {Registry::Root::CurrentUser, Registry::Root::LocalMachine})
        for (const char* name : {"tdPlatform1", "tdPlatform2"})
            WriteRegistryString(root, "SOFTWARE\\Norvik\\Tandem", name, {});
}

// Its window is there, but not its objects.
struct HiddenHost : TestHost {
    HiddenHost() : TestHost(kAcad) { product.className = product.ddeService = "gone"; }
    std::vector<Window> TopWindows() override { return {{1, "AutoCAD", "Afx", "acad.exe", false, true}}; }
    QString BrokenLink() override { return link; }
    QString link;
};

TEST_F(BridgeWindow, WhatKeepsTheProgramFromTheHostIsTold) {
    HiddenHost host;
    for (const char* told : {"Programy acad.exe i ", "hostlink.exe"}) {
        On("TTandemrunerrFrm", [told](Driver& window) {
            EXPECT_THAT(window.Text("Label1").toStdString(), testing::HasSubstr(told));
            window.Press("BitBtn1");
        });
        EXPECT_EQ(CadZoomWindow(1, 2, 3, 4), 0);
        host.link = "/opt/hostlink.exe";
    }
    EXPECT_EQ(worked, 2);
}

TEST_F(BridgeWindow, SettingsAreSavedOnlyByOkAndAlsoForCorel) {
    TestHost host(kCorel);
    for (const char* button : {"BitBtn2", "BitBtn1"}) {
        EXPECT_EQ(Stored("\\CORD", "tdlock"), "");
        On("TTandemcplFrm", [&](Driver& dialog) {
            EXPECT_EQ(dialog.Find<QTabWidget>("PageControl1").currentIndex(), 7);
            dialog.Check("CheckBoxTCADtdLock");
            dialog.Press(button);
        });
        if (QString(button) == "BitBtn1") On("TNvInputQueryFrm", [](Driver& box) { box.Close(); });
        ShowCadSettingsDialog(true);
    }
    EXPECT_EQ(Stored("\\CORD", "tdlock") + Stored("\\TCAD", "tdlock") + Stored("\\USTN7", "useaxauto"), "110");
}

TEST_F(BridgeWindow, LongWaitShowsAfterTwiceItsLimitAndEndsWithTheClickOrTheButton) {
    TestHost host(kUstn7);
    double X = 0, Y = 0, Z = 0;
    On("TWaitFrm", [&](Driver& window) {
        EXPECT_GE(host.Milliseconds(), 29'000);
        EXPECT_EQ(window.Text("Info"), "Czekam na kliknięcie punktu.");
        host.user = {Click(7, 5)};
        while (window.IsOpen()) QCoreApplication::processEvents();
    });
    EXPECT_EQ(CadGetPoint("Punkt", X, Y, Z), 1);
    EXPECT_EQ(X, 5);
    On("TWaitFrm", [](Driver& window) { window.Press("Przerwij"); });
    EXPECT_EQ(CadGetPoint("Punkt", X, Y, Z), 0);
    EXPECT_FALSE(host.AsksUser());
}

// A host behind the socket, whose user takes his time and then cancels.
struct SlowHost : StandIn {
    SlowHost() : StandIn(*FindProduct("acad")) {
        AwaitUser = [this] {
            QThread::msleep(1000);
            FromUser(kEscape);
        };
    }
};

// Its user has a dialog open.
struct BusyHost : StandIn {
    BusyHost() : StandIn(*FindProduct("acad")) {}
    HostValue Running(const QString&) override { throw HostError("a dialog is open", HostError::Busy); }
};

TEST_F(BridgeWindow, ABusyHostIsCalledBusyAndTheWaitForItCanBeBrokenOff) {
    const platform::ServerThread<BusyHost> host;
    ChangeBridge() = {.CadType = kCadAcad};
    session.busyCallMs = 100;
    On("TWaitFrm", [](Driver& window) {
        EXPECT_THAT(window.Text("Info").toStdString(), testing::HasSubstr("jest zajęty"));
        window.Press("Przerwij");
    });
    EXPECT_EQ(CadZoomWindow(1, 2, 3, 4), 0);
    EXPECT_EQ(worked, 1);
}

TEST_F(BridgeWindow, SilentOrKilledHostEndsTheCallAndTheNextWorksWhenItIsBack) {
    std::optional<platform::ServerThread<SlowHost>> host(std::in_place);
    CadApplyCommandLine({"/cad:12"});
    session.lateCallMs = 300;
    double X = 0, Y = 0, Z = 0;
    On("TWaitFrm", [](Driver& window) { window.Press("Przerwij"); });
    EXPECT_EQ(CadGetPoint("Punkt", X, Y, Z), 0);
    EXPECT_EQ(worked, 1);

    session.lateCallMs = 60'000;
    host.reset();
    On("TTandemrunerrFrm", [](Driver& window) { window.Press("Zakończ"); });
    EXPECT_EQ(CadZoomWindow(1, 2, 3, 4), 0);

    host.emplace();
    QThread::msleep(1000);                             // for which a host that was given up is left alone
    ChangeBridge().Settings.UseOleAutomation = false;  // DDE needs the host's window too
    EXPECT_EQ(CadZoomWindow(1, 2, 3, 4), 1);
}

}  // namespace
}  // namespace cad::standin
