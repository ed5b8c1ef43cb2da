#include <gmock/gmock.h>

#include <QLocalSocket>
#include <atomic>

#include <QSemaphore>

#include "PLATFORM/automation/HostColumn.h"
#include "PLATFORM/automation/testing/ServerThread.h"
#include "PLATFORM/testing/Print.h"

namespace platform {
namespace {

std::atomic<int> livingObjects = 0, refusalsLeft = 0;
QSemaphore mayAnswer;  // no time limit decides how late a slow answer is

class Thing : public HostObject {
public:
    Thing() { ++livingObjects; }
    ~Thing() override { --livingObjects; }

    HostValue Invoke(Access, const QString& member, HostArray& arguments, unsigned) override {
        if (member == u"Echo") return arguments;
        if (member == u"Double") return arguments.at(1) = arguments.at(0).Number() * 2, HostValue();
        if (member == u"New") return std::shared_ptr<HostObject>(std::make_shared<Thing>());
        if (member == u"IsThis") return &arguments.at(0).Object() == this;
        if (member == u"Slow") return mayAnswer.tryAcquire(1, 60'000);
        if (member == u"Reluctant") return refusalsLeft-- > 0 ? throw HostError("later", HostError::Busy) : 1;
        throw HostError("no " + member);
    }
};

class OtherProgram : public Automation, public HostWindows {
public:
    HostValue Running(const QString& name) override {
        if (!IsRegistered(name)) throw HostError("not running");
        return std::shared_ptr<HostObject>(std::make_shared<Thing>());
    }
    HostValue Create(const QString& name) override { return Running(name); }
    bool IsRegistered(const QString& name) override { return name == u"Thing"; }
    HostValue DdeLink(const QString& service, const QString&) override { return Running(service); }

    std::vector<Window> TopWindows() override { return {{7, fTitle, "Frame", "other"}}; }
    bool TypeText(std::optional<Id> id, const QString& text) override { return fTitle += text, id == 7u; }

private:
    QString fTitle = "Rysunek";
};

int FailureOf(const std::function<void()>& call) {
    try {
        call();
    } catch (const HostError& error) {
        return error.kind;
    }
    return -1;
}

struct Socket : testing::Test {
    std::optional<ServerThread<OtherProgram>> other{std::in_place};
    const std::unique_ptr<Automation> desktop = RemoteAutomation(SocketPath());
    HostValue thing = desktop->Running("Thing");
};

TEST_F(Socket, ValuesComeBackWithTheirTypes) {
    const HostArray sent{
        {}, nullptr, true, qint16(1001), -7, qint64(1) << 60, 7500000.123, "Łąka\n\"", HostArray{1, HostArray()}};
    const HostArray back = thing("Echo", sent).Array().at(0).Array();
    ASSERT_EQ(back.size(), sent.size());
    for (size_t i = 0; i < sent.size(); ++i) EXPECT_EQ(back[i].v.index(), sent[i].v.index()) << i;
    EXPECT_EQ(back[5].Int64(), qint64(1) << 60);
    EXPECT_EQ(back[6].Number(), 7500000.123);
    EXPECT_EQ(back[7].Text(), "Łąka\n\"");

    HostValue filled;
    thing("Double", 21, Out{filled});
    EXPECT_EQ(filled.Int(), 42);
    EXPECT_EQ(FailureOf([&] { thing["Missing"]; }), HostError::Refused);
    EXPECT_EQ(FailureOf([&] { back[5].Int(); }), HostError::Refused);
    EXPECT_EQ(FailureOf([&] { back[7].Number(); }), HostError::Refused);
}

TEST_F(Socket, ObjectsKeepTheirIdentityAndAreReleased) {
    for (int i = 0; i < 50; ++i) EXPECT_FALSE(thing("IsThis", thing("New")).Bool());
    EXPECT_TRUE(thing("IsThis", thing).Bool());
    EXPECT_EQ(livingObjects, 1);
}

TEST_F(Socket, ARefusalInAColumnTouchesOnlyItsRow) {
    {
        const HostColumn things = HostColumn{thing, std::nullopt, thing, thing}("New");
        const HostColumn others{thing, thing, "no object", things.back()};
        const HostColumn same = things("IsThis", others);
        ASSERT_EQ(same.Count(), 2u);
        EXPECT_FALSE(same.front().value().Bool());
        EXPECT_TRUE(same.back().value().Bool());
    }
    thing("Echo");
    EXPECT_EQ(livingObjects, 1);
    other.reset();
    EXPECT_EQ(HostColumn(2, thing)("Echo").Count(), 0u);
}

TEST_F(Socket, ObjectsOfAProgramThatEndedStayDeadWhenItIsBack) {
    other.reset();
    EXPECT_EQ(FailureOf([&] { thing("Echo"); }), HostError::Gone);
    EXPECT_EQ(FailureOf([&] { desktop->Running("Thing"); }), HostError::Gone);
    EXPECT_FALSE(desktop->IsRegistered("Thing"));
    other.emplace();
    const HostValue fresh = desktop->Running("Thing");
    EXPECT_EQ(FailureOf([&] { thing("Echo"); }), HostError::Gone);
    EXPECT_EQ(FailureOf([&] { fresh("IsThis", thing); }), HostError::Gone);
    EXPECT_TRUE(fresh("IsThis", fresh).Bool());
}

TEST_F(Socket, TimersRunWhileAnAnswerIsLateButCannotCall) {
    int nested = -2, waitsOver = 0;
    desktop->WaitIsOver = [&] { ++waitsOver; };
    QTimer::singleShot(0, [&] {
        nested = FailureOf([&] { thing("Echo"); });
        mayAnswer.release();
    });
    EXPECT_TRUE(thing("Slow").Bool());
    EXPECT_EQ(nested, HostError::Busy);
    EXPECT_EQ(waitsOver, 1);
}

TEST_F(Socket, SilentProgramIsGivenUpAndThenLeftAlone) {
    int asked = 0;
    desktop->GoOnWaiting = [&](qint64) { return ++asked, false; };
    EXPECT_EQ(FailureOf([&] { thing("Slow"); }), HostError::Gone);
    EXPECT_EQ(FailureOf([&] { desktop->Running("Thing"); }), HostError::Gone);
    EXPECT_EQ(asked, 1);
    mayAnswer.release();
}

TEST_F(Socket, BusyProgramIsAskedAgainOnlyWhenWanted) {
    refusalsLeft = 4;
    EXPECT_EQ(FailureOf([&] { thing("Reluctant"); }), HostError::Busy);
    desktop->RetryWhenBusy = [](qint64) { return true; };
    EXPECT_EQ(thing("Reluctant").Int(), 1);
}

TEST_F(Socket, WindowsOfTheOtherProgramAreSeenAndTypedInto) {
    HostWindows own;
    const auto windows = RemoteWindows(SocketPath(), own);
    EXPECT_TRUE(windows->TypeText(windows->FindByClass("frame").value().id, " 2"));
    EXPECT_EQ(windows->TopWindows().at(0).title, "Rysunek 2");
    other.reset();
    EXPECT_TRUE(windows->TopWindows().empty());
}

TEST_F(Socket, NeitherRubbishNorASecondServerDisturbsIt) {
    QLocalSocket intruder;
    intruder.connectToServer(SocketPath());
    intruder.write(QByteArray::fromHex("00000006 08ffffffff08"));
    EXPECT_TRUE(intruder.waitForDisconnected(5000));
    OtherProgram second;
    EXPECT_FALSE(AutomationServer(second).Listen(SocketPath()));
    EXPECT_TRUE(thing("IsThis", thing).Bool());
    EXPECT_FALSE(QFileInfo(QFileInfo(SocketPath()).path()).permissions() & (QFile::ExeGroup | QFile::ExeOther));
}

}  // namespace
}  // namespace platform
