#include "PLATFORM/system/SerialLink.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <stdlib.h>
#include <unistd.h>

#include "PLATFORM/system/Clock.h"

using namespace platform;
using namespace Qt::StringLiterals;

TEST(SerialLink, TalksToARealPort) {
    const int instrument = posix_openpt(O_RDWR | O_NOCTTY);
    ASSERT_TRUE(instrument >= 0 && grantpt(instrument) == 0 && unlockpt(instrument) == 0);
    const auto link = NewSerialPort();
    qsizetype counted = 0;
    link->OnReceived = [&](qsizetype count) { counted += count; };
    const auto opened = link->Open({.port = QString::fromLatin1(ptsname(instrument)), .baud = 19200, .xonXoff = true});
    ASSERT_TRUE(opened) << opened.error().toStdString();

    ASSERT_TRUE(link->Write("PUT\r\n"));
    char heard[20];
    EXPECT_EQ(read(instrument, heard, sizeof heard), 5);

    ASSERT_EQ(write(instrument, "110001+00000101\r\n", 17), 17);
    EXPECT_TRUE(Clock::The().WaitUntil([&] { return link->received.endsWith('\n'); }, 5000));
    EXPECT_EQ(link->received, "110001+00000101\r\n");
    EXPECT_EQ(counted, 17);
    link->Close();
    close(instrument);

    EXPECT_FALSE(link->Open({.port = u"/no/such/port"_s}));
    EXPECT_FALSE(link->Write("x"));
}

TEST(SerialLink, TheScriptedInstrumentAnswersAndFails) {
    StandingClock clock;
    Clock::Use(&clock);
    ScriptedLink link({{"", "READY"}, {"A?\r", "1"}, {"A?\r", "2"}});
    ASSERT_TRUE(link.Open({.port = u"COM1"_s, .baud = 1200}));
    EXPECT_EQ(link.settings.baud, 1200);
    EXPECT_TRUE(clock.WaitUntil([&] { return link.received == "READY"; }, 100));
    EXPECT_TRUE(link.Write("A?") && link.Write("\r"));
    EXPECT_TRUE(clock.WaitUntil([&] { return link.received == "READY1"; }, 100));
    EXPECT_FALSE(clock.WaitUntil([&] { return link.received.size() > 6; }, 100'000)) << "time passes at once";

    link.breaksAfter = 5;
    EXPECT_FALSE(link.Write("A?\r"));
    EXPECT_EQ(link.sent, "A?\rA?");
    Clock::Use(nullptr);
}
