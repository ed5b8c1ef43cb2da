#include "PLATFORM/system/Shell.h"

#include <gtest/gtest.h>

using namespace platform;
using namespace Qt::StringLiterals;

TEST(Shell, PassesTextsAsArguments) {
    QStringList started;
    UseLauncher([&](const QString& program, const QStringList& arguments) {
        started = QStringList(program) + arguments;
        return true;
    });
    EXPECT_TRUE(OpenAddress(u"https://example.org/a b?x=\"1\";rm"_s));
    EXPECT_EQ(started, QStringList({u"/usr/bin/xdg-open"_s, u"https://example.org/a%20b?x=%221%22;rm"_s}));
    EXPECT_TRUE(ShowInFolder(u"/proc/version"_s));
    EXPECT_EQ(started.last(), u"/proc"_s);
    EXPECT_TRUE(StartProgram(u"/bin/sh"_s, {u"-c \"x\""_s}));
    EXPECT_EQ(started, QStringList({u"/bin/sh"_s, u"-c \"x\""_s}));

    started.clear();
    EXPECT_FALSE(OpenAddress(u"--help"_s));
    EXPECT_FALSE(OpenAddress(u"file:///etc/passwd"_s));
    EXPECT_FALSE(OpenFile(u"/no/such/file"_s));
    EXPECT_FALSE(StartProgram(u"sh"_s, {}));
    EXPECT_TRUE(started.isEmpty());
    UseLauncher({});
    EXPECT_FALSE(StartProgram(u"/proc/version"_s, {})) << "no program";
}
