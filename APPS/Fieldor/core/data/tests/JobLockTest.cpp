#include "APPS/Fieldor/core/data/JobLock.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QTemporaryDir>

#include "PLATFORM/testing/ScriptedPrompts.h"
#include "PLATFORM/text/TextFile.h"

using namespace fieldor;
using platform::Prompts;

namespace {

struct JobLockTest : testing::Test {
    QTemporaryDir job;
    platform::ScriptedPrompts user;

    static int InOtherProgram(const std::function<bool()>& works) {
        const pid_t child = fork();
        if (child == 0) _exit(works() ? 0 : 1);  // nothing is tidied up
        int status = 0;
        waitpid(child, &status, 0);
        return WEXITSTATUS(status);
    }
};

}  // namespace

TEST_F(JobLockTest, OneHasIt) {
    JobLock first = LockJob(job.path());
    ASSERT_TRUE(first);
    EXPECT_TRUE(LockJob(job.path()).error().contains(QSysInfo::machineHostName()));
    EXPECT_EQ(InOtherProgram([&] { return !LockJob(job.path()); }), 0);
    first = JobLock();
    EXPECT_TRUE(LockJob(job.path()));
    EXPECT_TRUE(QDir(job.path()).isEmpty());
}

TEST_F(JobLockTest, WhatAKilledProgramLeftHoldsNobodyUp) {
    ASSERT_EQ(InOtherProgram([&] { return new JobLock(LockJob(job.path())) != nullptr; }), 0);
    ASSERT_TRUE(QFile::exists(job.filePath(kJobLock)));
    EXPECT_TRUE(LockJob(job.path()));
}

TEST_F(JobLockTest, ACopiedFolderIsFree) {
    const QTemporaryDir copy;
    const JobLock held = LockJob(job.path());
    ASSERT_TRUE(QFile::copy(job.filePath(kJobLock), copy.filePath(kJobLock)));
    EXPECT_TRUE(LockJob(copy.path()));
    EXPECT_FALSE(LockJob(job.path()));
}

TEST_F(JobLockTest, AnotherComputersIsTakenOverOnlyByTheUser) {
    ASSERT_TRUE(platform::WriteFile(job.filePath(kJobLock), "4711\nfieldor\nBIURO\n\n\n"));
    user.Reply("BIURO", Prompts::Answer::No);
    EXPECT_TRUE(LockJob(job.path()).error().contains("BIURO"));
    user.Reply("BIURO", Prompts::Answer::Yes);
    EXPECT_TRUE(LockJob(job.path()));
}

TEST_F(JobLockTest, AFolderThatCantBeWrittenHasNone) {
    ASSERT_EQ(chmod(qPrintable(job.path()), 0555), 0);
    EXPECT_EQ(InOtherProgram([&] {
                  if (geteuid() == 0 && seteuid(65534) != 0) return false;
                  const JobLock none = LockJob(job.path());
                  return !none && none.error().contains("nie można pisać");
              }),
              0);
    chmod(qPrintable(job.path()), 0700);
}
