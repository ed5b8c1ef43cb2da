#include <gmock/gmock.h>

#include <QElapsedTimer>
#include <QProcess>
#include <QThread>
#include <QTimer>

#include "PLATFORM/automation/HostColumn.h"
#include "PLATFORM/automation/testing/ServerThread.h"
#include "PLATFORM/automation/testing/Wine.h"
#include "PLATFORM/testing/Print.h"

namespace platform {
namespace {

std::pair<int, std::string> FailureOf(const std::function<void()>& call) {
    try {
        call();
    } catch (const HostError& error) {
        return {error.kind, error.what()};
    }
    return {-1, ""};
}

const testing::Environment* const wine = testing::AddGlobalTestEnvironment(new Wine);

// thing.exe, a running Windows program, reached through hostlink.exe.
struct HostLink : testing::Test {
    void SetUp() override {
        Start();
        thing = desktop->Running("Thing");
    }
    void TearDown() override {
        program.kill();
        program.waitForFinished();
    }

    void Start() {
        program.start("wine",
                      {Wine::kPrograms + "thing.exe", "AutoCAD 2024 - [Łąka.dwg]", "AfxMDIFrame140u", "AutoCAD.DDE"});
        ASSERT_TRUE(Said("ready"));
    }
    bool Said(const QString& line) {
        while (!said.contains(line) && program.waitForReadyRead(20'000)) said += program.readAllStandardOutput();
        return said.contains(line);
    }

    QProcess program;
    QString said;
    const std::unique_ptr<Automation> desktop = RemoteAutomation("no server");
    HostValue thing;
};

TEST_F(HostLink, ValuesComeBackWithTheirTypes) {
    for (const HostValue& sent : {HostValue(true), HostValue(qint16(1001)), HostValue(-7), HostValue(qint64(1) << 60),
                                  HostValue(7500000.123), HostValue("Łąka\n\""), HostValue("")}) {
        const HostValue back = thing("Echo", sent);
        EXPECT_EQ(back.v.index(), sent.v.index());
        if (!sent.IsEmpty()) EXPECT_EQ(back.Text(), sent.Text());
    }
    const HostArray arrays{HostArray{1.5, 2.5, 3.5}, HostArray{qint16(1001), qint16(1000)},
                           HostArray{"a", 1, HostArray{2.5}}, HostArray()};
    const HostArray back = thing("Echo", arrays).Array();
    ASSERT_EQ(back.size(), 4u);
    EXPECT_EQ(back[0].Array().at(2).Number(), 3.5);
    EXPECT_TRUE(back[1].Array().at(1).If<qint16>());
    EXPECT_EQ(back[2].Array().at(2).Array().at(0).Number(), 2.5);
    EXPECT_EQ(back[3].Array().size(), 0u);

    HostValue filled;
    thing("Double", 21, Out{filled});
    EXPECT_EQ(filled.Number(), 42);
    HostValue picked;
    thing("Pick", Out{picked}, Out{filled});
    EXPECT_EQ(picked("Echo", filled).Number(), 7.5);
    using testing::Pair, testing::HasSubstr;
    EXPECT_THAT(FailureOf([&] { thing("Refuse"); }), Pair(HostError::Refused, "Nie można: żółw"));
    EXPECT_THAT(FailureOf([&] { thing["Missing"]; }), Pair(HostError::Refused, HasSubstr("Missing")));
    EXPECT_NE(FailureOf([&] { desktop->Running("Nobody.Application"); }).first, -1);
    EXPECT_TRUE(desktop->IsRegistered("Thing"));
    EXPECT_FALSE(desktop->IsRegistered("Nobody.Application"));
}

TEST_F(HostLink, ObjectsAreReleased) {
    for (int i = 0; i < 20; ++i) thing("Echo", thing("New"))("Echo", 1);
    { const HostColumn things = HostColumn{thing, std::nullopt, thing}("New"); }
    thing("Echo", 1);
    EXPECT_EQ(thing["Living"].Int(), 1);
}

TEST_F(HostLink, ABusyProgramIsAskedAgain) {
    thing("Refusals", 3);
    EXPECT_EQ(FailureOf([&] { thing("Reluctant"); }).first, HostError::Busy);
    int asked = 0;
    desktop->RetryWhenBusy = [&](qint64) { return ++asked; };
    thing("Reluctant");
    EXPECT_EQ(asked, 2);
    thing("Refusals", 3);
    EXPECT_EQ(HostColumn(5, thing)("Reluctant").Count(), 5u);
}

TEST_F(HostLink, ASlowAnswerIsAwaitedOrGivenUp) {
    int asked = 0, over = 0;
    bool timer = false;
    desktop->WaitIsOver = [&] { ++over; };
    desktop->GoOnWaiting = [&](qint64) { return ++asked; };
    QTimer::singleShot(0, [&] { timer = FailureOf([&] { thing("Echo", 1); }).first == HostError::Busy; });
    thing("Slow", 550);
    EXPECT_GE(asked, 4);
    EXPECT_EQ(over, 1);
    EXPECT_TRUE(timer);

    desktop->GoOnWaiting = [](qint64 milliseconds) { return milliseconds < 300; };
    QElapsedTimer waited;
    waited.start();
    EXPECT_EQ(FailureOf([&] { thing("Slow", 3000); }).first, HostError::Gone);
    EXPECT_LT(waited.elapsed(), 1000);
    EXPECT_EQ(FailureOf([&] { desktop->Running("Thing"); }).first, HostError::Gone);  // left alone for a second
    desktop->GoOnWaiting = nullptr;
    while (waited.elapsed() < 1500) QThread::msleep(50);
    thing = desktop->Running("Thing");
    EXPECT_EQ(thing("Echo", 5).Int(), 5);
}

TEST_F(HostLink, AKilledProgramIsGoneAndItsSuccessorIsFound) {
    EXPECT_EQ(FailureOf([&] { thing("Die"); }).first, HostError::Gone);
    EXPECT_EQ(FailureOf([&] { thing("Echo", 1); }).first, HostError::Gone);
    EXPECT_NE(FailureOf([&] { desktop->Running("Thing"); }).first, -1);
    program.waitForFinished();
    said.clear();
    Start();
    EXPECT_EQ(FailureOf([&] { thing("Echo", 1); }).first, HostError::Gone);
    thing = desktop->Running("Thing");
    EXPECT_EQ(thing("Echo", 1).Int(), 1);
}

struct LinuxProgram : Automation {
    HostValue Running(const QString&) override { return "of Linux"; }
    HostValue Create(const QString&) override { return {}; }
    bool IsRegistered(const QString&) override { return false; }
    HostValue DdeLink(const QString&, const QString&) override { return {}; }
};

TEST_F(HostLink, ProgramsOfWindowsGoBeforeThatOfLinux) {
    const ServerThread<LinuxProgram> other;
    const std::unique_ptr<Automation> both = RemoteAutomation(SocketPath());
    const auto expect = [&](bool isOfWindows) {
        EXPECT_EQ(both->Running("Thing").IsObject(), isOfWindows);
        EXPECT_EQ(both->NameOf("/plan.dwg"), isOfWindows ? R"(Z:\plan.dwg)" : "/plan.dwg");
    };
    expect(true);
    program.kill();
    program.waitForFinished();
    expect(false);
    said.clear();
    Start();
    expect(true);
}

TEST_F(HostLink, DdeAndWindows) {
    const HostValue link = desktop->DdeLink("AutoCAD.DDE", "SYSTEM");
    link("Execute", "first", false);
    link("Execute", "second", true);
    EXPECT_TRUE(said.append(program.readAllStandardOutput()).contains("execute second") || Said("execute second"));
    EXPECT_EQ(FailureOf([&] { link("Execute", "refuse", true); }).first, HostError::Refused);
    EXPECT_NE(FailureOf([&] { desktop->DdeLink("ERROR", "SYSTEM"); }).first, -1);

    HostWindows own;
    const auto windows = RemoteWindows("no server", own);
    const auto window = windows->FindByTitle("AutoCAD", HostWindows::Title::StartsWith);
    ASSERT_TRUE(window);
    EXPECT_EQ(window->title, "AutoCAD 2024 - [Łąka.dwg]");
    EXPECT_EQ(window->className, "AfxMDIFrame140u");
    EXPECT_EQ(window->program, "thing.exe");
    EXPECT_TRUE(windows->BringToForeground(window->id));
    EXPECT_EQ(windows->Foreground().value().id, window->id);
    EXPECT_TRUE(windows->SetStayOnTop(window->id, true));
    EXPECT_TRUE(windows->TypeText(window->id, "\x1b_TEXT łódź\r"));
    EXPECT_TRUE(Said("typed ~_TEXT łódź"));
    EXPECT_EQ(FailureOf([&] { link("Execute", "die", true); }).first, HostError::Gone);
}

// Both ways, for each Linux that has programs of Windows beside it.
TEST(WindowsNames, OfFilesGoBothWays) {
    const struct {
        const char *distribution, *path, *name;
        bool usual = true;  // else only Windows says so
    } cases[] = {
        {"Debian", "/home/jan/plan.dwg", R"(\\wsl.localhost\Debian\home\jan\plan.dwg)"},
        {"Debian", "/mnt/c/Praca/plan.dwg", R"(C:\Praca\plan.dwg)"},
        {"Debian", "/mnt/d", "D:"},
        {"Debian", "/mnt/cd/x", R"(\\wsl.localhost\Debian\mnt\cd\x)"},
        {"Debian", "/home/jan/plan.dwg", R"(\\wsl$\Debian\home\jan\plan.dwg)", false},
        {"Debian", R"(\\serwer\mapy\plan.dwg)", R"(\\serwer\mapy\plan.dwg)"},
        {"Debian", "plan.dwg", "plan.dwg"},
        {"", "/home/jan/plan.dwg", R"(Z:\home\jan\plan.dwg)"},
        {"", "/wine/dosdevices/c:/Praca/plan.dwg", R"(C:\Praca\plan.dwg)"},
        {"", "", ""},
    };
    const auto wineBefore = qgetenv("WINEPREFIX");
    const auto asBefore = qScopeGuard([&] { qputenv("WINEPREFIX", wineBefore), qunsetenv("WSL_DISTRO_NAME"); });
    qputenv("WINEPREFIX", "/wine");
    for (const auto& c : cases) {
        if (*c.distribution)
            qputenv("WSL_DISTRO_NAME", c.distribution);
        else
            qunsetenv("WSL_DISTRO_NAME");
        if (c.usual) {
            EXPECT_EQ(WindowsName(c.path).toStdString(), c.name);
        }
        EXPECT_EQ(LinuxPath(c.name).toStdString(), c.path);
    }
}

// The numbers of an array, and of those in it.
QString Numbers(const HostValue& value) {
    if (!value.If<HostArray>()) return value.Text();
    QStringList texts;
    for (const HostValue& item : value.Array()) texts << Numbers(item);
    return u'[' + texts.join(u' ') + u']';
}

// records.dll takes only records, and hostlink.exe has to make them.
TEST_F(HostLink, RecordsAreArrays) {
    QProcess::execute("wine", {"regsvr32", "/s", Wine::kPrograms + "records.dll"});
    const HostValue host = desktop->Create("Records");
    const HostArray a{1.5, 2.0, 3.0}, b{4, 5, 6};
    EXPECT_EQ(host("CreateLineElement2", nullptr, a, b).Text(), "new: 1.5 2 3 to 4 5 6 ");
    EXPECT_EQ(host("CreateLineElement2", host, a, b).Text(), "like another: 1.5 2 3 to 4 5 6 ");

    const HostValue rotation = host("Rotation");
    EXPECT_EQ(Numbers(rotation), "[0 -1 0 1 0 0 0 0 1]");
    EXPECT_EQ(Numbers(host("Turned", a, rotation)), "[-2 1.5 3]");
    host.Put("Origin", a);
    EXPECT_EQ(Numbers(host["Origin"]), "[1.5 2 3]");
    host.Put("Vertices", HostArray{a, b, a, b});
    EXPECT_EQ(Numbers(host["Vertices"]), "[[1.5 2 3] [4 5 6] [1.5 2 3] [4 5 6]]");
    EXPECT_EQ(host("DLongToString", host["ID"]).Text(), "4294967303");

    HostValue range = host["Range"];
    EXPECT_EQ(Numbers(range), "[1 2 3 4 5 6]");
    host("Grow", Out{range});
    EXPECT_EQ(Numbers(range), "[0 0 0 0 0 1]");

    host("SetXData", "OSKAN", HostArray{HostArray{1000, "Łąka"}, HostArray{1011, a}});
    EXPECT_EQ(Numbers(host("GetXData", "OSKAN")), "[[1000 Łąka] [1011 [1.5 2 3]]]");
    host("SetXData", "OSKAN", HostArray());
    EXPECT_EQ(Numbers(host("GetXData", "OSKAN")), "[]");
    EXPECT_EQ(host("Numbers", a).Text(), "3");
    EXPECT_EQ(host("Join", HostArray{host, host}).Text(), "2");

    host.Put("Refusals", 3);
    const HostColumn columns = HostColumn(2, host)("CreateLineElement2", nullptr, HostColumn{a, b}, HostColumn{b, a});
    ASSERT_EQ(columns.Count(), 2u);
    EXPECT_EQ(columns.at(1)->Text(), "new: 4 5 6 to 1.5 2 3 ");
}

}  // namespace
}  // namespace platform
